#pragma once
#include "engine/ui/WorldText.h"
#include "game/Game.h"

#include <array>

namespace zento {

enum class ScoreDisplayStatus : int { None = 0, Drift = 1, Airborne = 2, NearMiss = 3 };

// A text beside the local car that shows the duration of a drift or jump. It stays visible for a moment afterwards.
class ScoreDisplay : public Component {
public:
    static constexpr int frameOrder = 105; // after CameraControls, because the text turns towards the camera

    struct DisplayObjects {
        Ref<SceneObject> parent;    // contains the two texts
        Ref<WorldText> name, value; // for example "DRIFT" and "1.50 SEC"
        void Describe(Fields& fields) { fields("parent", parent)("name", name)("value", value); }
    };
    std::array<DisplayObjects, 2> displayObj; // the texts on the left and on the right of the car
    int activeIndex = -1;                     // index of the visible text in displayObj; -1: no text is visible
    ScoreDisplayStatus displayStatus = ScoreDisplayStatus::None;

    void IsDrifting(bool isDrifting, float driftTimer);    // called in each frame during a drift, and with false after the drift
    void isAirborne(bool isAirborne, float airborneTimer); // called in each frame during a jump, and with false after the jump
    void IsNearMissed(int nearMissCount);
    void StopDisplayImmediately();

    void Describe(Fields& fields) override;
    void Created() override;
    void LateFrame() override;

private:
    void ShowText(int index, const std::string& title, const std::string& value); // index: 0 is left of the car, 1 is right of the car
    void HideTexts();
    void HideAfter(float seconds);
    Routine StopDisplay(float seconds);
    RoutineHandle stopping; // the running StopDisplay routine
};

} // namespace zento
