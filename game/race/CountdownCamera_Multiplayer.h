#pragma once
#include "engine/render/Camera.h"
#include "game/Game.h"

namespace zento {

// The rig on the local car that flies the camera over the start, counts down and hands over to the race.
class CountdownCamera_Multiplayer : public Component {
public:
    static constexpr int frameOrder = 110; // after the race camera
    bool isMoving = true;        // over the start
    bool reachedFinalPos = false;
    bool skipIntro = false;      // the intro has ended

    void CinematicIntro(); // each frame
    void SkipIntro();

    void Describe(Fields& fields) override;
    void Created() override;
    void LateFrame() override;

private:
};

} // namespace zento
