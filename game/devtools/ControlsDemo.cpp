#include "engine/ui/Label.h"
#include "engine/ui/UiTweens.h"
#include "game/core/ui/CustomMenuButton.h"
#include "game/core/ui/ProgressAnimButton.h"
#include "game/core/ui/ReuseScrollList.h"

namespace zento {

// Makes the controls of the demo scene answer.
class ControlsDemo : public Component {
public:
    Ref<Label> clicks, cells;
    Ref<ProgressAnimButton> claim;
    Ref<CustomMenuButton> news;
    Ref<ReuseScrollList> list;

    void Describe(Fields& fields) override {
        Component::Describe(fields);
        fields("clicks", clicks)("cells", cells)("claim", claim)("news", news)("list", list);
    }
    void FirstFrame() override {
        for (auto* button : object.GetAllInChildren<CustomButtonNormal>())
            if (!button->object.Get<ICell>())
                button->onClick.Add(this, [this, name = button->object.name] { clicks->SetText(name + ", click " + std::to_string(++count)); });
        news->ToggleNotificationIcon(true);
        claim->onClick.Add(this, [this] { StartRoutine(Claim()); });
    }
    void Frame() override {
        if (list->IsRunning()) cells->SetText(std::to_string(list->mContainerRT()->object.ChildCount()) + " cells");
    }

private:
    Routine Claim() {
        claim->ToggleFillAnim(true, "Claiming");
        co_await TweenBetween(
            0.0f, 1.0f, 1.2f, [this](float part) { claim->ShowFilledProgress(part); }, claim);
        claim->ToggleFillAnim(false);
    }
    int count = 0;
};
static const RegisterComponent<ControlsDemo> controlsDemo("ControlsDemo");

} // namespace zento
