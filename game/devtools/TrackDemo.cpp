#include "engine/ui/Label.h"
#include "game/drivers/WaypointCircuit.h"

namespace zento {

// Shows the way points of a track as the track design tools have set them up: a list of their names, and a line through them.
class TrackDemo : public Component {
public:
    Ref<SceneObject> points; // parent of the way points in the list
    Ref<Circuit> turns;      // has several circuits; one of them is shown at a time
    Ref<Label> names;        // the list

    void ShowLoop() {
        if (loopLine) World::DestroyNow(loopLine);
        WaypointCircuit* circuit = turns->GetWaypointCircuit();
        circuit->CachePositionsAndDistances();
        circuit->DrawGizmos(true);
        loopLine = circuit->object.Find("Gizmos");
        loopLine->SetParent(&turns->object); // the design tools treat all children of the circuit as way points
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
    Ref<SceneObject> loopLine; // the line through the way points
};
static const RegisterComponent<TrackDemo> trackDemo("TrackDemo");

} // namespace zento
