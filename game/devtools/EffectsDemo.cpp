#include "engine/input/Input.h"
#include "engine/time/Time.h"
#include "game/core/GameManager.h"
#include "game/devtools/testdrive/SampleCar.h"
#include "game/vehicle/CarControlBase.h"
#include "game/vehicle/Skidmarks.h"
#include "game/world/GamePlayVFX.h"

namespace zento::effectsdemo {

using testdrive::SampleCar;

// Gives the sample car the effects of a race car. They follow how it drives; those of pickups and power-ups answer keys.
class EffectsDemo : public Component {
public:
    Ref<SampleCar> car;
    Ref<Skidmarks> marks;
    float topSpeed = 120; // km/h, at which smoke and lines are fullest
    FloorType floor = FloorType::Road;

    void Describe(Fields& fields) override {
        Component::Describe(fields);
        fields("car", car)("marks", marks)("topSpeed", topSpeed);
    }

    void FirstFrame() override {
        if (!car || car->wheels.size() != 4) return;
        GameManager::_gameStatus = GameStatus::Race;
        control = &car->object.Add<CarControlBase>();
        effects = &car->object.Add<GamePlayVFX>();
        const auto wheel = [this](size_t i) { return Ref<SceneObject>(&car->wheels[i]->object); };
        effects->InitializePlayerCar({wheel(1), wheel(0), wheel(3), wheel(2)}, 1, nullptr);
        std::vector<WheelComponent> wheels(4);
        for (size_t i = 0; i < 4; ++i) wheels[i].collider = car->wheels[i];
        if (marks) marks->Initialize(wheels);
    }

    void FixedStep() override {
        if (!effects) return;
        control->speed = car->object.Get<RigidBody>()->Velocity().Length() * 3.6f;
        const bool isInAir = !car->wheels[2]->IsGrounded() && !car->wheels[3]->IsGrounded();
        if (isInAir) control->prevAirBorneTime = control->airborneTimer += Time::Delta();
        else if (control->speed > 1 && control->airborneTimer > 0 && (landedFor += Time::Delta()) > 0.2f) control->airborneTimer = landedFor = 0;
        const float drift = car->IsSliding() && control->speed > 15 ? 1.0f : 0.0f;
        for (int i = 0; i < 4; ++i) effects->TyreSmoke(floor, drift, TyreSmokeKind::drift, control->speed / topSpeed);
    }

    void Frame() override {
        if (!effects) return;
        effects->SpeedLines(control->speed);
        const auto isToggled = [](const char* key, bool& isOn) {
            if (!Input::WasKeyPressed(key)) return false;
            isOn = !isOn;
            return true;
        };
        const auto isPressed = [](const char* key) { return Input::WasKeyPressed(key); };
        if (isToggled("1", isOn[1])) effects->NitrousMinVfx(control->speed, isOn[1]);
        if (isToggled("2", isOn[2])) effects->NitrousMaxVfx(control->speed, isOn[2]);
        if (isToggled("3", isOn[3])) effects->BoosterVfx(control->speed, topSpeed, isOn[3]);
        isToggled("4", isOn[4]);
        if (isOn[4]) effects->DraggerVfx();
        if (isToggled("5", isOn[5])) effects->AirborneVfx(control->speed, topSpeed, isOn[5]);
        if (isToggled("6", isOn[6])) effects->BurnOutSmoke(floor, isOn[6]);
        if (isToggled("7", isOn[7])) effects->BrakeSmoke(floor, isOn[7]);
        if (isToggled("8", isOn[8])) floor = isOn[8] ? FloorType::Sand : FloorType::Road;
        if (marks) marks->UpdateFloorType(floor);
        if (isOn[8]) effects->DustParticle(floor, control->speed / topSpeed);
        if (!isOn[6]) effects->SandSmoke(floor, isOn[8]);
        if (isPressed("z")) effects->RechargeVfx({0, 1, 0, 1});
        if (isPressed("x")) effects->RepairVfx(nullptr);
        if (isPressed("c")) effects->UT();
        if (isPressed("v")) effects->QP();
        if (isPressed("b")) effects->ActivationCode();
        if (isPressed("n")) effects->OpponentTeleportVfx();
        const Vector3 ahead = car->transform.Position() + car->transform.Forward() * 4;
        if (isPressed("m")) effects->Celebration(ahead, car->transform.Rotation(), nullptr);
        if (isPressed("l")) effects->StartCelebration(ahead, car->transform.Rotation(), nullptr);
        if (isPressed("k"))
            effects->particleController->ObstacleCrash(effects->carParticleParent, car->transform.ToWorldPoint({0.9f, 0.6f, 1}), car->transform.Rotation());
        if (isPressed("j")) effects->particleController->Landing(effects->carParticleParent, car->transform.Position(), 1, floor);
        if (isPressed("h"))
            effects->particleController->ArrowCrash(effects->gameVfxParent, car->transform.ToWorldPoint({0, 0.6f, 2.2f}), car->transform.Rotation());
    }

private:
    Ref<CarControlBase> control;
    Ref<GamePlayVFX> effects;
    float landedFor = 0;
    std::array<bool, 9> isOn{};
};
const RegisterComponent<EffectsDemo> effectsDemo("EffectsDemo");

} // namespace zento::effectsdemo
