#pragma once
#include "engine/ui/OnScreenStick.h"
#include "game/Game.h"

namespace zento {

// A stick in a ring of emojis: it is pushed towards one, and sends it when it is let go.
class Joystick : public OnScreenStick {
public:
    Joystick() { control.clear(); }

    void OnPointerDown(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;
    void OnPointerUp(PointerEvent& event) override;
    void Deactivated() override;
    void Describe(Fields& fields) override;

private:
    void EmojiSelection();
    void EmojiSelected();
    void RotateHighlighter(float angle);
    void EnableEmojiGlow(int newIndex, int previous);
    void ShowIcon(int index, bool isGlowing);
    void ShowRing(bool isShown);

    Ref<SceneObject> group, highlight;
    std::vector<Ref<SceneObject>> slider; // at rest, and pressed
    Ref<Picture> sliderBackground;
    std::vector<Ref<SceneObject>> emojiIcons; // the plain ones, and then the glowing ones
    float highlighterAngle = 0;               // degrees
    int previousEmojiIndex = 0, emojiIndex = 0;
};

} // namespace zento
