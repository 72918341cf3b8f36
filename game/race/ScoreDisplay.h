#pragma once
#include "engine/ui/WorldText.h"
#include "game/Game.h"

#include <array>

namespace zento {

enum class ScoreDisplayStatus : int { None = 0, Drift = 1, Airborne = 2, NearMiss = 3 };

// The running time of a drift or flight, beside the car: left of it or right of it.
class ScoreDisplay : public Component {
public:
    static constexpr int frameOrder = 105; // after the camera, which it faces
    struct DisplayObjects {
        Ref<SceneObject> parent;
        Ref<WorldText> name, value;
        void Describe(Fields& fields) { fields("parent", parent)("name", name)("value", value); }
    };
    int activeIndex = -1;
    std::array<DisplayObjects, 2> displayObj;
    ScoreDisplayStatus displayStatus = ScoreDisplayStatus::None;

    void IsDrifting(bool isDrifting, float driftTimer);
    void isAirborne(bool isAirborne, float airborneTimer);
    void IsNearMissed(int nearMissCount);
    void StopDisplayImmediately();

    void Describe(Fields& fields) override;
    void Created() override;
    void LateFrame() override;

private:
    Routine StopDisplay(float seconds);
    void Show(int index, const std::string& title, const std::string& text);
    void HideAll();
    void EndAfter(float seconds);
    RoutineHandle ending;
};

} // namespace zento
