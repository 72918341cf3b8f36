#pragma once
#include "game/Game.h"

#include <cstdint>

// What the others call of the tours for new players. While there is none, GameManager's reference to it is none.
namespace zento {

enum class OnBoardingCoreFlow : uint8_t { None = 0, LandingScreenFlow = 1, GameScreenFlow = 2, ResultScreenFlow = 3, GarageScreenFlow = 4 };

class OnBoardingController : public Component {
public:
    virtual void ResetValues() = 0;
    virtual void SetOnBoardingCore(OnBoardingCoreFlow /*flow*/) {} // starts that tour
    virtual void UpdateToRaceModeScreenRaceButtonPosition(Transform& /*pos*/) {} // points at it
};

} // namespace zento
