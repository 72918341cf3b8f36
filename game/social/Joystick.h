#pragma once
#include "engine/ui/OnScreenStick.h"
#include "game/Game.h"

namespace zento {

// The stick that the player selects emojis with during a race. While it is held, a ring of emojis appears around it. Pushing the stick
// towards an emoji selects the emoji. Releasing the stick sends it to the other racers.
class Joystick : public OnScreenStick {
public:
    Joystick() { control.clear(); } // the stick doesn't act as a gamepad stick

    void OnPointerDown(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;
    void OnPointerUp(PointerEvent& event) override;
    void Deactivated() override;
    void Describe(Fields& fields) override;

private:
    void EmojiSelection(); // selects the emoji that the stick points at
    void EmojiSelected();  // sends the selected emoji
    void RotateHighlighter(float angle);
    void EnableEmojiGlow(int newIndex, int previousIndex);
    void SetIconGlow(int index, bool isGlowing);
    void SetRingVisible(bool isVisible);

    Ref<SceneObject> group;               // the ring of emojis
    Ref<SceneObject> highlight;           // marks the selected part of the ring
    std::vector<Ref<SceneObject>> slider; // pictures of the knob: first released, then pressed
    Ref<Picture> sliderBackground;
    std::vector<Ref<SceneObject>> emojiIcons; // the normal icons of all emojis, followed by the glowing icons
    float highlighterAngle = 0;               // degrees
    int previousEmojiIndex = 0, emojiIndex = 0;
};

} // namespace zento
