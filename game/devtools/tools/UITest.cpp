#include "engine/data/Log.h"
#include "engine/input/Input.h"
#include "engine/object/Layers.h"
#include "engine/ui/Label.h"
#include "engine/ui/Ui.h"
#include "game/Game.h"

#include <algorithm>

namespace zento {

// Tells whether the mouse or a finger is over the interface, and over what.
class UITest : public Component {
public:
    int UILayer = 0;
    Ref<Label> answer;

    void FirstFrame() override { UILayer = LayerIndex("UI"); }
    void Frame() override {
        const std::string text = IsPointerOverUIElement() ? "Is at:: " + place + "\nOver UI" : "Not over UI";
        if (answer->Text() == text) return; // a line a frame would bury the log
        answer->SetText(text);
        Log(text);
    }
    bool IsPointerOverUIElement() {
        const std::vector<SceneObject*> hits = GetEventSystemRaycastResults();
        const auto hit = std::find_if(hits.begin(), hits.end(), [this](const SceneObject* element) { return element->layer == UILayer; });
        place = hit == hits.end() ? "" : (*hit)->name;
        return hit != hits.end();
    }
    static std::vector<SceneObject*> GetEventSystemRaycastResults() {
        const std::vector<Touch>& fingers = Input::Touches();
        return Ui::ObjectsAt(fingers.empty() ? Input::MousePosition() : fingers.front().position);
    }

    void Describe(Fields& fields) override {
        Component::Describe(fields);
        fields("answer", answer);
    }

private:
    std::string place; // the element that was hit last
};
static const RegisterComponent<UITest> uiTest("UITest");

} // namespace zento
