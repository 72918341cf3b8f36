#pragma once
#include "engine/render/MeshView.h"
#include "engine/ui/WorldText.h"
#include "game/Game.h"

namespace zento {

// A short text beside the local car that praises a stunt. The text turns around once. In the middle of the turn, it can be read for a moment.
class InGameCommentry : public Component {
public:
    static constexpr int frameOrder = 105; // after CameraControls, because the text depends on the camera's direction

    // Raise this event to praise a stunt: 1 drift, 2 jump, 3 top speed, 4 near miss, 5 near miss of a police car.
    static inline Event<int> commentaryType;
    int currentType = 0; // the stunt that is being praised; 0 if there is none

    void Describe(Fields& fields) override;
    void Created() override;
    void LateFrame() override;

private:
    void ShowCommentary(int type);
    void Turn(float seconds);
    bool IsSeenFromFront() const;
    void UpdateOpacity();
    void Hide();

    Ref<WorldText> commentaryText, shadowText;
    Ref<MeshView> bg;
    float fastRotationSpeed = 360, slowRotationSpeed = 14; // degrees per second; slow while the text can be read
    float angle = 0;                                       // degrees; the text can be read at 180
    bool outSoundPlayed = false;
};

} // namespace zento
