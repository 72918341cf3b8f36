#include "engine/ui/Label.h"
#include "game/drivers/WaypointCircuit.h"

namespace zento {

// Shows what the tools for whoever lays out a track have made of it: the names of its way points, and the loop through
// them of the circuit whose turn it is.
class TrackDemo : public Component {
public:
    Ref<SceneObject> points;
    Ref<Circuit> turns;
    Ref<Label> names;

    void ShowLoop() {
        if (loop) World::DestroyNow(loop);
        WaypointCircuit* circuit = turns->GetWaypointCircuit();
        circuit->CachePositionsAndDistances();
        circuit->DrawGizmos(true);
        loop = circuit->object.Find("Gizmos");
        loop->SetParent(&turns->object); // the tools take all children for way points
    }
    void NextLoop() {
        turns->UpdateCircuitIndex();
        ShowLoop();
    }

    void Describe(Fields& fields) override {
        Component::Describe(fields);
        fields("points", points)("turns", turns)("names", names);
        fields.Operation("ShowLoop", &TrackDemo::ShowLoop, this).Operation("NextLoop", &TrackDemo::NextLoop, this);
    }
    void FirstFrame() override { ShowLoop(); }
    void Frame() override {
        std::string text;
        for (const SceneObject* point : points->Children()) text += point->name + "\n";
        names->SetText(text);
    }

private:
    Ref<SceneObject> loop; // as it is drawn
};
static const RegisterComponent<TrackDemo> trackDemo("TrackDemo");

} // namespace zento
