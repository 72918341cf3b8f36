#include "engine/ui/Label.h"
#include "engine/ui/UiTweens.h"
#include "game/core/ui/CustomMenuButton.h"
#include "game/core/ui/ProgressAnimButton.h"
#include "game/core/ui/ReuseScrollList.h"

namespace zento {

// Responds to the buttons in scenes/controls_demo.json, which shows the controls of the user interface.
class ControlsDemo : public Component {
public:
    Ref<Label> clicks;             // shows the name of the button that was clicked last
    Ref<Label> cells;              // shows the number of cells that the list has created
    Ref<ProgressAnimButton> claim; // shows its progress for a moment when it is clicked
    Ref<CustomMenuButton> news;    // has a notification icon
    Ref<ReuseScrollList> list;

    void Describe(Fields& fields) override {
        Component::Describe(fields);
        fields("clicks", clicks)("cells", cells)("claim", claim)("news", news)("list", list);
    }
    void FirstFrame() override {
        for (auto* button : object.GetAllInChildren<CustomButtonNormal>()) {
            const bool isListCell = button->object.Get<ICell>();
            if (!isListCell) button->onClick.Add(this, [this, name = button->object.name] { ShowClick(name); });
        }
        news->ToggleNotificationIcon(true);
        claim->onClick.Add(this, [this] { StartRoutine(ShowClaiming()); });
    }
    void Frame() override {
        if (!list->IsRunning()) return;
        const int cellCount = list->mContainerRT()->object.ChildCount();
        cells->SetText(std::to_string(cellCount) + " cells");
    }

private:
    void ShowClick(const std::string& buttonName) {
        ++clickCount;
        clicks->SetText(buttonName + ", click " + std::to_string(clickCount));
    }
    Routine ShowClaiming() {
        constexpr float duration = 1.2f; // seconds
        const auto showProgress = [this](float progress) { claim->ShowFilledProgress(progress); };
        claim->ToggleFillAnim(true, "Claiming");
        co_await TweenBetween(0.0f, 1.0f, duration, showProgress, claim);
        claim->ToggleFillAnim(false);
    }
    int clickCount = 0;
};
static const RegisterComponent<ControlsDemo> controlsDemo("ControlsDemo");

} // namespace zento
