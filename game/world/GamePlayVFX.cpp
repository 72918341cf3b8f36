/*
 * Turns events of a car, such as driving, pickups and collisions, into calls on its
 * ParticlesController, and handles its blinking lights and invisibility. One of the two Initialize
 * variants for player and opponent must run first: it sets carcontrol, the controller and the
 * parents that the effects hang on. Many methods do nothing until then. The methods decide whether
 * and how strongly an effect shows, by speed, race phase or tag; the controller carries it out. In
 * multiplayer, nitrous and invisibility of the local car are also reported to the others.
 */
#include "game/world/GamePlayVFX.h"

#include "engine/input/Input.h"
#include "engine/render/Decal.h"
#include "engine/render/ParticleEffect.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/multiplayer/MySocketManager.h"
#include "game/vehicle/CarControl.h"
#include "game/vehicle/CarMaker.h"
#include "game/world/LEDStripsOffseter.h"

#include <algorithm>
#include <string_view>

namespace zento {

static const RegisterComponent<GamePlayVFX> gamePlayVFX("GamePlayVFX");

namespace {

// These numbers are sent as they are, so the receiving side must use the same ones.
enum class Report { Invisibility = 0, NitrousMin = 2, NitrousMax = 3 };

void TellOthers(Report kind, int value) {
    if (GameManager::instance && GameManager::instance->Is_Multiplayer && MySocketManager::instance) MySocketManager::instance->EmitICarFX(int(kind), value);
}

bool IsOneOf(std::string_view tag, std::initializer_list<std::string_view> tags) { return std::find(tags.begin(), tags.end(), tag) != tags.end(); }

bool CanHide() { // the local car
    const GameDataManager* data = GameDataManager::instance;
    return data && data->selectedCarDetails && data->selectedCarDetails->invisibility == 1;
}

CarMaker* LocalCarMaker() {
    const GameManager* game = GameManager::instance;
    return game && game->carControl ? game->carControl->carMaker.get() : nullptr;
}

} // namespace

// ---- setting up ----

void GamePlayVFX::Initialize(const ConnectWheel& wheels, int baseCarId, ParticleEffect* carTrails) {
    _carName = baseCarId;
    SceneObject* baseCar = object.Find("BaseCar");
    carParticleParent = &World::CreateObject("CarParticles", baseCar ? baseCar : &object);
    // Has no parent, unlike carParticleParent, so what is made under it doesn't travel with the
    // car.
    gameVfxParent = &World::CreateObject("GameParticles");
    particleController = object.Get<ParticlesController>();
    if (!particleController) particleController = &object.Add<ParticlesController>();
    // Reads carcontrol, which is why both callers set it before they call Initialize. A controller
    // that already has one keeps it.
    if (!particleController->carcontrol) particleController->carcontrol = carcontrol;

    const auto below = [this](const Ref<SceneObject>& wheel) {
        // A wheel that isn't set is replaced by the car's own position, so the smoke still has a
        // place.
        return (wheel ? wheel->transform.Position() : transform.Position()) - Vector3{0, tyreSmokeOffset, 0};
    };
    particleController->InstantiateCarTrails(_carName, carTrails);
    particleController->InstantiateTyreSmoke(carParticleParent, {below(wheels.frontLeft), below(wheels.frontRight)},
                                             {below(wheels.backLeft), below(wheels.backRight)});
}

void GamePlayVFX::InitializePlayerCar(const ConnectWheel& wheels, int carName, ParticleEffect* carTrails) {
    if (GameManager::instance) carcontrol = GameManager::instance->carControl;
    // The car's own control serves when the manager is absent or has none.
    if (!carcontrol) carcontrol = object.Get<CarControlBase>();
    Initialize(wheels, carName, carTrails);
    // Made out of sight, so that the first crash doesn't wait for them.
    const Vector3 outOfSight{0, -1000, 0};
    particleController->ObstacleCrash(carParticleParent, outOfSight, {});
    particleController->CrashInContact(carParticleParent, outOfSight, {}, true);
    particleController->CrashInContact(carParticleParent, outOfSight, {}, false);
    particleController->Landing(carParticleParent, outOfSight, 1, FloorType::Road);
    if (CarMaker* carMaker = LocalCarMaker(); carMaker && CanHide()) carMaker->AnimateTransitionForInvisibleCar(1); // it counts as hidden from the start
}

void GamePlayVFX::InitializeOpponentCar(RigidBody&, CarControlBase& carControlBase, const ConnectWheel& wheels, int baseCarId, ParticleEffect* carTrails) {
    carcontrol = &carControlBase;
    Initialize(wheels, baseCarId, carTrails);
}

// ---- driving ----

void GamePlayVFX::DustParticle(FloorType floor, float percent) {
    // The flag is true from 70 percent of full strength on.
    if (particleController) particleController->DustParticles(floor, carParticleParent, percent, percent >= 0.7f);
}

void GamePlayVFX::CarTrails(float percent) {
    if (particleController) particleController->CarTrails(percent >= 0.8f);
}

void GamePlayVFX::SpeedLines(float speed) {
    constexpr float shownFrom = 80; // km/h on the display
    // The limit applies to the displayed speed, while the controller gets the unconverted one. It
    // is called below the limit too, with false.
    if (particleController) particleController->SpeedLines(carParticleParent, speed, speed * CarControlBase::SPEEDCONSTANTMULTIPLIER >= shownFrom);
}

// A maximum of 0 gives 0 instead of a division by zero; a speed of 30 with a maximum of 60 gives
// 0.5.
static float ShareOf(float speed, float maximum) { return maximum > 0 ? speed / maximum : 0; }

void GamePlayVFX::BoosterVfx(float carSpeed, float carMaxSpeed, bool status) {
    if (particleController) particleController->Boost(carParticleParent, _carName, ShareOf(carSpeed, carMaxSpeed), status);
}

void GamePlayVFX::DraggerVfx() {
    if (particleController) particleController->Drag(carParticleParent, _carName);
}

void GamePlayVFX::AirborneVfx(float carSpeed, float carMaxSpeed, bool status) {
    if (particleController) particleController->AirBorne(carParticleParent, _carName, status, ShareOf(carSpeed, carMaxSpeed));
}

void GamePlayVFX::NitrousMinVfx(float speed, bool status) {
    // Only the start is reported, not the end. The effect itself is left to the opponent variant,
    // which sends nothing and so can also serve cars driven by others.
    if (status) TellOthers(Report::NitrousMin, 1);
    OpponentMinNitrous(speed, status);
}

void GamePlayVFX::NitrousMaxVfx(float speed, bool status) {
    if (status) TellOthers(Report::NitrousMax, 1);
    OpponentMaxNitrous(speed, status);
}

void GamePlayVFX::OpponentMinNitrous(float, bool status) {
    if (particleController) particleController->NitrousMin(carParticleParent, _carName, status);
}

void GamePlayVFX::OpponentMaxNitrous(float, bool status) {
    if (particleController) particleController->NitrousMax(carParticleParent, _carName, status);
}

// ---- pickups ----

void GamePlayVFX::RechargeVfx(Colour colour) {
    if (particleController) particleController->Recharge(carParticleParent, _carName, colour);
}

void GamePlayVFX::RepairVfx(const std::shared_ptr<Material>& bodyMat) {
    if (!particleController) return;
    particleController->RepairPickup(carParticleParent);
    particleController->Repair(bodyMat);
}

void GamePlayVFX::UT() {
    if (particleController) particleController->UTPickup(carParticleParent);
}

void GamePlayVFX::QP() {
    if (particleController) particleController->QPPickup(carParticleParent);
}

void GamePlayVFX::ActivationCode() {
    if (particleController) particleController->CodePickup(carParticleParent);
}

void GamePlayVFX::OpponentTeleportVfx() {
    if (particleController) particleController->OpponentTeleportPickUp(carParticleParent);
}

// ---- tyres ----

bool GamePlayVFX::ShowsTyreEffects() {
    using enum GameStatus;
    // Besides the race itself, the phases after the finish and a reconnection count, so the
    // effects don't break off there.
    const GameStatus status = GameManager::_gameStatus;
    return status == Race || status == Result || status == WaitingForResult || status == MultiplayerInGameReconnecting;
}

void GamePlayVFX::TyreSmoke(FloorType floor, float intensity, TyreSmokeKind kind, float speedFactor) {
    const bool ends = intensity == 0; // in any phase: a recovery takes the car out of its smoke
    if (particleController && (ends || ShowsTyreEffects())) particleController->TyreSmoke(floor, intensity, speedFactor, kind);
}

void GamePlayVFX::RoadFlame(const std::vector<Ref<ParticleEffect>>& wheelSmoke, const std::vector<Ref<ParticleEffect>>& wheelFlames, float intensity) {
    if (particleController && ShowsTyreEffects()) particleController->RoadFlames(wheelSmoke, wheelFlames, intensity);
}

// Doesn't check the race phase, unlike RoadFlame for the local car.
void GamePlayVFX::RoadFlameOpponent(int isActive, const CarMaker& carMaker) {
    if (particleController) particleController->RoadFlamesOpponent(carMaker.roadSmoke, carMaker.wheelFlames, isActive != 0);
}

void GamePlayVFX::RoadFlameDirection(ParticleEffect* wheelFlame, float intensity, int i) {
    if (particleController && ShowsTyreEffects()) particleController->RoadFlameDirection(wheelFlame, intensity, i);
}

void GamePlayVFX::SandSmoke(FloorType floor, bool status) {
    constexpr float shownAbove = 30; // km/h
    // Passes false at 30 km/h or less, or without a carcontrol, instead of leaving out the call,
    // so the controller learns that the smoke has to end.
    if (particleController) particleController->SandSmoke(floor, status && carcontrol && carcontrol->speed > shownAbove);
}

void GamePlayVFX::BurnOutSmoke(FloorType, bool status) {
    if (particleController) particleController->BurnOut(status);
}

void GamePlayVFX::BrakeSmoke(FloorType, bool status) {
    if (particleController) particleController->TyreSmokeBrake(status);
}

// ---- start and finish ----

void GamePlayVFX::Celebration(Vector3 position, const Quaternion& rotation, SceneObject*) {
    if (particleController) particleController->Celebration(position, rotation);
}

void GamePlayVFX::StartCelebration(Vector3 position, const Quaternion& rotation, SceneObject*) {
    if (particleController) particleController->StartCelebration(position, rotation);
}

// ---- what the car touches ----

void GamePlayVFX::ContactEntered(const Contact& contact) {
    if (!particleController || contact.points.empty()) return;
    const std::string& tag = contact.other.object.tag;
    // Hard things share one crash effect. Arrows have their own, under the parent that stays
    // behind, and touching the ground may count as a landing. Other tags show nothing.
    if (IsOneOf(tag, {"Walls", "TopWalls", "Obstacle", "Static_Vehicles", "AIVehicle", "Bot"}))
        particleController->ObstacleCrash(carParticleParent, contact.Point(), transform.Rotation());
    else if (tag == "Arrows") particleController->ArrowCrash(gameVfxParent, contact.Point(), transform.Rotation());
    else if (tag == "Road" || tag == "Sand") OnCarLand(contact.Point(), false);
}

void GamePlayVFX::OnCarLand(Vector3 position, bool isOnWheels) {
    using enum GameStatus;
    const GameStatus status = GameManager::_gameStatus;
    if (status == Intro || status == RaceCountDown || status == Recovery) return;
    constexpr float shortestJump = 0.3f; // s
    const float flight = carcontrol ? carcontrol->prevAirBorneTime : 0;
    // One landing can bring several contacts. After a jump of 0.8 s the first contact stores 0.8
    // and shows the effect; the next finds the same 0.8 and is skipped. With isOnWheels the
    // comparison doesn't count, but the time is stored all the same.
    const bool isShown = std::exchange(landedAfter, flight) == flight && !isOnWheels; // another jump may last as long
    if (flight < shortestJump || isShown) return;
    // carcontrol is set here: without it flight is 0 and the method has already returned.
    particleController->Landing(carParticleParent, position, flight, carcontrol->floor);
}

// Fewer tags than in ContactEntered: obstacles, standing vehicles and bots give a crash but no
// scraping.
static bool Scrapes(const Contact& contact) { return IsOneOf(contact.other.object.tag, {"Walls", "TopWalls", "AIVehicle"}); }

void GamePlayVFX::ContactStayed(const Contact& contact) {
    if (!particleController || !carcontrol || contact.points.empty() || !Scrapes(contact)) return;
    constexpr float sparksFrom = 40; // km/h
    const bool isFast = carcontrol->speed >= sparksFrom;
    // Also called below 40 km/h, with false, so that the controller learns when the car slows down
    // while still touching. The sparks sit at the last contact point, which is why an empty list
    // returns above.
    particleController->CrashInContact(carParticleParent, isFast ? contact.points.back().point : transform.Position(), transform.Rotation(), isFast);
}

void GamePlayVFX::ContactLeft(const Contact& contact) {
    // The parent is tested because its rotation is read here.
    if (particleController && carParticleParent && Scrapes(contact))
        particleController->CrashInContact(carParticleParent, transform.Position(), carParticleParent->transform.Rotation(), false);
}

void GamePlayVFX::OnBladesCollisionStay(Collider& other, SceneObject& blade, SceneObject& root, bool inContact) {
    // The effect hangs on the thing that was hit, not on this car as in the other contacts.
    if (particleController) particleController->CrashInContact(&other.object, blade.transform.Position(), root.transform.Rotation(), inContact);
}

// ---- lights of the car ----

void GamePlayVFX::UnderGlowEffects(Decal* glowLight, int effect, int id) {
    constexpr int blinking = 2;
    if (id != blinking || !glowLight) return;
    // The flag lets this be called repeatedly with the same effect: without it each call would
    // start another blinking routine, and Blink would hold only the newest.
    if (effect == 1 && !isChangedLightGlowEffects) {
        isChangedLightGlowEffects = true;
        Blink = StartRoutine(BlinkLight(glowLight));
    } else if (effect == 0 && isChangedLightGlowEffects) {
        // The routine may be stopped in a dark moment, so the light is switched on explicitly.
        glowLight->SetEnabled(true);
        Blink.Stop();
        isChangedLightGlowEffects = false;
    }
}

Routine GamePlayVFX::BlinkLight(Ref<Decal> light) {
    while (light) {
        co_await Seconds(0.2f);
        // Tested again, as the light may have gone during the wait. One full blink, on and off,
        // takes 0.4 s.
        if (light) light->SetEnabled(!light->IsEnabled());
    }
}

void GamePlayVFX::LedEffects(SceneObject* led, int effect, const std::shared_ptr<Material>& ledMat, LEDStripsOffseter* ledOffseter) {
    if (!led) return;
    // Both effects share one flag, so changing from 2 to 1 or back needs an effect 0 in between.
    // That one undoes both: texture scale 1 and offset 0.8.
    if (effect == 2 && !isChangedLedEffects) {
        isChangedLedEffects = true;
        if (ledOffseter) ledOffseter->offsetValue = 2;
    } else if (effect == 1 && !isChangedLedEffects) {
        isChangedLedEffects = true;
        if (ledMat) ledMat->SetTextureScale({0, 1});
    } else if (effect == 0 && isChangedLedEffects) {
        isChangedLedEffects = false;
        if (ledMat) ledMat->SetTextureScale({1, 1});
        if (ledOffseter) ledOffseter->offsetValue = 0.8f;
    }
}

// ---- invisibility ----

void GamePlayVFX::ToggleSpecialEffects(bool isOn, bool canTransBack) {
    CarMaker* carMaker = LocalCarMaker();
    if (!carMaker || !CanHide()) return;
    // Showing works only while the car counts as hidden, and hiding only while it doesn't.
    // Repeated calls with the same wish therefore neither restart the transition nor send another
    // report.
    if (isOn != isHidden) return;
    // The values run opposite ways: the transition takes 1 for hidden, the report 1 for visible.
    carMaker->AnimateTransitionForInvisibleCar(isOn ? 0 : 1);
    TellOthers(Report::Invisibility, isOn ? 1 : 0);
    if (!isOn) {
        isHidden = true;
        return;
    }
    // Starts the wait anew. After a second pickup at 3 s the car hides at 8 s; the old routine
    // would have hidden it at 5 s.
    hidingAgain.Stop();
    // Without the way back the flag is cleared at once, so a later call with isOn false can hide
    // the car.
    if (canTransBack) hidingAgain = StartRoutine(HideAgain());
    else isHidden = false;
}

// Until its end the car counts as hidden, so that another pickup shows it anew.
Routine GamePlayVFX::HideAgain() {
    co_await Seconds(5);
    // Looked up again after the wait, since the car may have gone meanwhile.
    if (CarMaker* carMaker = LocalCarMaker()) carMaker->AnimateTransitionForInvisibleCar(1);
    isHidden = false; // the next frame of ordinary driving tells the others
}

void GamePlayVFX::ToggleSpecialEffectsOpponent(int isOn, CarMaker& carMakerOpp) {
    // Takes the value that ToggleSpecialEffects reports: 1 shows the car, and other values hide
    // it.
    isHidden = isOn != 1;
    carMakerOpp.AnimateTransitionForInvisibleCar(isHidden ? 1 : 0);
}

void GamePlayVFX::Frame() {
    const GameManager* game = GameManager::instance;
    // Opponents' cars have this component too, so the key must act only on the one whose control
    // is the manager's.
    const bool isLocal = game && carcontrol && carcontrol == game->carControl;
    if (isLocal && Input::WasKeyPressed("u")) ToggleSpecialEffects(true, true);
}

} // namespace zento
