#include "engine/data/Log.h"
#include "engine/input/Input.h"
#include "engine/object/Layers.h"
#include "engine/ui/Label.h"
#include "engine/ui/Ui.h"
#include "game/Game.h"

#include <algorithm>

namespace zento {

// Shows and logs whether the mouse or a finger is over the user interface, and the name of the element there.
class UITest : public Component {
public:
    int UILayer = 0;
    Ref<Label> answer; // shows the result

    void FirstFrame() override { UILayer = LayerIndex("UI"); }
    void Frame() override {
        const std::string text = IsPointerOverUIElement() ? "Is at:: " + elementName + "\nOver UI" : "Not over UI";
        if (answer->Text() == text) return; // only log changes
        answer->SetText(text);
        Log(text);
    }
    // Also stores the name of the element.
    bool IsPointerOverUIElement() {
        const std::vector<SceneObject*> objects = GetEventSystemRaycastResults();
        const auto isInUiLayer = [this](const SceneObject* candidate) { return candidate->layer == UILayer; };
        const auto element = std::find_if(objects.begin(), objects.end(), isInUiLayer);
        const bool isFound = element != objects.end();
        elementName = isFound ? (*element)->name : "";
        return isFound;
    }
    // Returns the objects below the first finger, or below the mouse if no finger touches the screen. The topmost object comes first.
    static std::vector<SceneObject*> GetEventSystemRaycastResults() {
        const std::vector<Touch>& fingers = Input::Touches();
        const Vector2 pointerPosition = fingers.empty() ? Input::MousePosition() : fingers.front().position;
        return Ui::ObjectsAt(pointerPosition);
    }

    void Describe(Fields& fields) override {
        Component::Describe(fields);
        fields("answer", answer);
    }

private:
    std::string elementName; // name of the element below the pointer; empty if there is none
};
static const RegisterComponent<UITest> uiTest("UITest");

} // namespace zento
