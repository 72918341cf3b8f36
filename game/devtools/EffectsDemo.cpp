#include "engine/input/Input.h"
#include "engine/time/Time.h"
#include "game/core/GameManager.h"
#include "game/devtools/testdrive/SampleCar.h"
#include "game/vehicle/CarControlBase.h"
#include "game/vehicle/effects/GamePlayVFX.h"
#include "game/vehicle/effects/Skidmarks.h"

namespace zento::effectsdemo {

using testdrive::SampleCar;

// Shows the visual effects of a race car on the sample car. Speed lines and tyre smoke depend on how the car drives. All other effects are shown
// with keys: the keys 1 to 8 switch an effect on and off, and letters show an effect once.
class EffectsDemo : public Component {
public:
    Ref<SampleCar> car;
    Ref<Skidmarks> marks;
    float topSpeed = 120; // km/h; the effects that depend on the speed are strongest at this speed
    FloorType floor = FloorType::Road;

    void Describe(Fields& fields) override {
        Component::Describe(fields);
        fields("car", car)("marks", marks)("topSpeed", topSpeed);
    }

    void FirstFrame() override {
        if (!car || car->wheels.size() != 4) return;
        GameManager::_gameStatus = GameStatus::Race; // some effects are only shown during a race
        control = &car->object.Add<CarControlBase>();
        effects = &car->object.Add<GamePlayVFX>();

        const auto wheelObject = [this](size_t index) { return Ref<SceneObject>(&car->wheels[index]->object); };
        const ConnectWheel wheelObjects{.frontRight = wheelObject(1), .frontLeft = wheelObject(0), .backRight = wheelObject(3), .backLeft = wheelObject(2)};
        constexpr int carName = 1;
        effects->InitializePlayerCar(wheelObjects, carName, nullptr);

        std::vector<WheelComponent> wheels(4);
        for (size_t i = 0; i < 4; ++i) wheels[i].collider = car->wheels[i];
        if (marks) marks->Initialize(wheels);
    }

    void FixedStep() override {
        if (!effects) return;
        control->speed = car->object.Get<RigidBody>()->Velocity().Length() * 3.6f;
        UpdateAirborneTimer();
        const bool isDrifting = car->IsSliding() && control->speed > 15;
        const float smokeIntensity = isDrifting ? 1.0f : 0.0f;
        constexpr int wheelCount = 4;
        for (int i = 0; i < wheelCount; ++i) effects->TyreSmoke(floor, smokeIntensity, TyreSmokeKind::drift, control->speed / topSpeed);
    }

    void Frame() override {
        if (!effects) return;
        effects->SpeedLines(control->speed);
        UpdateSwitchedEffects();
        ShowEffectsOfPressedKeys();
    }

private:
    // An effect that a key switches on and off.
    struct Switch {
        const char* key;
        bool isOn = false;
        bool hasChanged = false; // true in the frame in which the key was pressed

        void Update() {
            hasChanged = Input::WasKeyPressed(key);
            if (hasChanged) isOn = !isOn;
        }
    };

    void UpdateAirborneTimer() {
        const bool isInAir = !car->wheels[2]->IsGrounded() && !car->wheels[3]->IsGrounded();
        if (isInAir) {
            control->airborneTimer += Time::Delta();
            control->prevAirBorneTime = control->airborneTimer;
            return;
        }
        const bool isLanding = control->speed > 1 && control->airborneTimer > 0;
        if (!isLanding) return;
        // A short contact with the ground doesn't end the jump.
        secondsOnGround += Time::Delta();
        if (secondsOnGround <= 0.2f) return;
        control->airborneTimer = 0;
        secondsOnGround = 0;
    }

    void UpdateSwitchedEffects() {
        for (Switch* effect : {&shortNitrous, &longNitrous, &booster, &dragger, &airborne, &burnOut, &brakeSmoke, &sand}) effect->Update();
        const float speed = control->speed;
        if (shortNitrous.hasChanged) effects->NitrousMinVfx(speed, shortNitrous.isOn);
        if (longNitrous.hasChanged) effects->NitrousMaxVfx(speed, longNitrous.isOn);
        if (booster.hasChanged) effects->BoosterVfx(speed, topSpeed, booster.isOn);
        if (dragger.isOn) effects->DraggerVfx();
        if (airborne.hasChanged) effects->AirborneVfx(speed, topSpeed, airborne.isOn);
        if (burnOut.hasChanged) effects->BurnOutSmoke(floor, burnOut.isOn);
        if (brakeSmoke.hasChanged) effects->BrakeSmoke(floor, brakeSmoke.isOn);

        if (sand.hasChanged) floor = sand.isOn ? FloorType::Sand : FloorType::Road;
        if (marks) marks->UpdateFloorType(floor);
        if (sand.isOn) effects->DustParticle(floor, speed / topSpeed);
        if (!burnOut.isOn) effects->SandSmoke(floor, sand.isOn);
    }

    void ShowEffectsOfPressedKeys() {
        const auto isPressed = [](const char* key) { return Input::WasKeyPressed(key); };
        const Transform& carTransform = car->transform;
        const Quaternion rotation = carTransform.Rotation();

        // pickups
        if (isPressed("z")) effects->RechargeVfx({0, 1, 0, 1});
        if (isPressed("x")) effects->RepairVfx(nullptr);
        if (isPressed("c")) effects->UT();
        if (isPressed("v")) effects->QP();
        if (isPressed("b")) effects->ActivationCode();
        if (isPressed("n")) effects->OpponentTeleportVfx();

        // start and finish
        const Vector3 aheadOfCar = carTransform.Position() + carTransform.Forward() * 4;
        if (isPressed("m")) effects->Celebration(aheadOfCar, rotation, nullptr);
        if (isPressed("l")) effects->StartCelebration(aheadOfCar, rotation, nullptr);

        // crashes and landings
        const Ref<ParticlesController> particles = effects->particleController;
        const Vector3 frontRightCorner = carTransform.ToWorldPoint({0.9f, 0.6f, 1});
        const Vector3 frontBumper = carTransform.ToWorldPoint({0, 0.6f, 2.2f});
        if (isPressed("k")) particles->ObstacleCrash(effects->carParticleParent, frontRightCorner, rotation);
        if (isPressed("j")) particles->Landing(effects->carParticleParent, carTransform.Position(), 1, floor);
        if (isPressed("h")) particles->ArrowCrash(effects->gameVfxParent, frontBumper, rotation);
    }

    Ref<CarControlBase> control;
    Ref<GamePlayVFX> effects;
    float secondsOnGround = 0;
    Switch shortNitrous{"1"}, longNitrous{"2"}, booster{"3"}, dragger{"4"}, airborne{"5"}, burnOut{"6"}, brakeSmoke{"7"};
    Switch sand{"8"}; // the car drives on sand instead of a road
};
const RegisterComponent<EffectsDemo> effectsDemo("EffectsDemo");

} // namespace zento::effectsdemo
