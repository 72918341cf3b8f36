#pragma once
#include "game/Game.h"
#include "game/online/records/CarDetails.h"

// What the core calls of the vehicles. While one is missing, its `instance`, hook or reference is none.
namespace zento {

// Builds one car, and takes it down again.
class CarMaker {
public:
    virtual ~CarMaker() = default;
    static inline std::function<std::shared_ptr<CarMaker>()> Make;

    virtual void SetCarDetails(std::shared_ptr<CarDetails> details) = 0;
    virtual void SetPremiumUser(bool isPremium) = 0;
    virtual void SetRetry(int attempts, float delay) = 0; // seconds
    virtual void SetActioOnComplete(std::function<void(SceneObject& car)> action) = 0;
    virtual void SetActioOnError(std::function<void(const std::string& key, const std::string& message)> action) = 0;
    virtual void RegisterGlobalAction(const std::string& name) = 0;
    virtual void BuildCar() = 0;
    virtual void RemoveCar() = 0; // at any time, also more than once
};

// The local car of a race.
class CarControl : public Component {
public:
    virtual void AddNitrousForPickup(int kind) = 0; // to its tank: 1 a little, else more
};

// The player's controls.
class InputController : public Component {
public:
    static inline Ref<InputController> instance;
    virtual void ResetValues() = 0;
    virtual void SetRaceMapEnabled(bool isEnabled) = 0; // the map "Player" of ZentoControls
};

// The camera pivot of the showroom.
class LandingScreenRotation : public Component {
public:
    virtual void AdjustPostProcessVol(int graphicsQuality) = 0;
};

} // namespace zento
