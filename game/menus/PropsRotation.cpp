/*
 * Fills the menu background with randomly chosen props and moves them every frame.
 * InstantiateProps draws the turbine speeds, a plane with its route and the number of balloons,
 * clears what an earlier call left, and then draws for each kind of prop whether it appears. Frame
 * turns the turbines and the flock and advances the plane, which is removed at the end of its
 * route. DestroyProps reads the spawn values to decide what is left to remove.
 */
#include "game/menus/PropsRotation.h"

#include "engine/math/Random.h"
#include "engine/math/Scalar.h"
#include "engine/time/Time.h"
#include "game/core/ui/ScreensManager.h"

#include <numeric>

namespace zento {

static const RegisterComponent<PropsRotation> propsRotation("PropsRotation");

// Values of spawnPlane, spawnBirds and spawnBalloons.
static constexpr int present = 0, removed = -1;

static constexpr float planeAndBalloonYaw = 180; // degrees

// ---- creating the props ----

void PropsRotation::InstantiateProps() {
    isSetUp = true;
    ChooseTurbineSpeeds();
    ChoosePlaneAndRoute();
    // The upper bound of an integer range is excluded, so five balloon templates give 2 to 5
    // balloons.
    airBalloonCount = Random::Range(2, int(hotAirBalloons.size()) + 1);

    // Remove the old props first. They still exist if InstantiateProps is called twice without DestroyProps.
    RemoveBirds();
    RemovePlane();
    RemoveBalloons();

    // These draws must follow the removals, because RemoveBirds and RemovePlane set their spawn
    // values to -1. Drawn earlier, a 0 would be overwritten and no bird or plane would appear.
    spawnPlane = Random::Range(0, 3);
    spawnBirds = Random::Range(0, 3);
    spawnBalloons = Random::Range(0, 3);
    if (spawnBirds == present) CreateBirds();
    if (spawnPlane == present) CreatePlane();
    if (spawnBalloons == present) CreateBalloons();
}

void PropsRotation::ChooseTurbineSpeeds() {
    windMillRotateSpeed.resize(turbineFan.size());
    for (float& speed : windMillRotateSpeed) speed = Random::Range(windMillRotateMinSpeed, windMillRotateMaxSpeed);
}

void PropsRotation::ChoosePlaneAndRoute() {
    constexpr int thirdRoute = 2;
    constexpr int planesForThirdRoute = 2;
    planePositionIndex = Random::Range(0, int(planeStartPos.size()));
    const int planeCount = int(planes.size());
    // With five planes, otherPlaneCount is 3: the third route draws index 3 or 4, the other routes
    // draw 0 to 2.
    const int otherPlaneCount = std::max(planeCount - planesForThirdRoute, 0);
    if (planePositionIndex == thirdRoute) planeIndex = Random::Range(otherPlaneCount, planeCount);
    else planeIndex = Random::Range(0, otherPlaneCount);
}

SceneObject* PropsRotation::CreateProp(const Asset<Template>& propTemplate, Vector3 position, float yaw) {
    return propTemplate ? propTemplate->Instantiate(position, Quaternion::FromEuler(0, yaw, 0), &object) : nullptr;
}

void PropsRotation::CreateBirds() {
    if (birdsGO.empty()) return;
    const int flockCount = std::min(int(birdsGO.size()), 4);
    _birds = CreateProp(birdsGO[size_t(Random::Range(0, flockCount))], {}, 0);
    isBirdAlive = bool(_birds);
}

void PropsRotation::CreatePlane() {
    const size_t route = size_t(planePositionIndex);
    const bool hasStart = route < planeStartPos.size() && planeStartPos[route];
    const bool hasEnd = route < planeEndPos.size() && planeEndPos[route];
    // A negative index becomes a huge number in the cast, so this check rejects it as well.
    // MovePlane relies on the end being checked here.
    if (size_t(planeIndex) >= planes.size() || !hasStart || !hasEnd) return;
    _planes = CreateProp(planes[size_t(planeIndex)], planeStartPos[route]->transform.Position(), planeAndBalloonYaw);
    isPlaneAlive = bool(_planes);
}

void PropsRotation::CreateBalloons() {
    // One index selects both a balloon and its position, so two balloons never share an entry.
    // Five balloons and three positions give the indices 0 to 2; if airBalloonCount is 4, all
    // three are used.
    std::vector<size_t> balloonIndices(std::min(hotAirBalloons.size(), hotAirBalloonPos.size()));
    std::iota(balloonIndices.begin(), balloonIndices.end(), size_t(0));
    Random::Shuffle(balloonIndices);
    balloonIndices.resize(std::min(balloonIndices.size(), size_t(airBalloonCount)));
    for (const size_t i : balloonIndices) {
        if (!hotAirBalloonPos[i]) continue;
        _hotAirBalloons.emplace_back(CreateProp(hotAirBalloons[i], hotAirBalloonPos[i]->transform.Position(), planeAndBalloonYaw));
    }
}

// ---- removing the props ----

void PropsRotation::DestroyProps() {
    isSetUp = false;
    isBirdAlive = false;
    if (spawnBirds == present) RemoveBirds();
    if (spawnPlane == present) RemovePlane();
    // Unlike the other two functions, RemoveBalloons leaves its spawn value alone, so it is set
    // here.
    if (spawnBalloons == present) {
        spawnBalloons = removed;
        RemoveBalloons();
    }
}

void PropsRotation::RemoveBirds() {
    isBirdAlive = false;
    spawnBirds = removed;
    if (_birds) World::Destroy(_birds);
    _birds = {};
}

void PropsRotation::RemovePlane() {
    isPlaneAlive = false;
    spawnPlane = removed;
    if (_planes) World::Destroy(_planes);
    _planes = {};
}

void PropsRotation::RemoveBalloons() {
    for (const Ref<SceneObject>& balloon : _hotAirBalloons)
        if (balloon) World::Destroy(balloon);
    _hotAirBalloons.clear();
}

// ---- movement ----

void PropsRotation::Frame() {
    const ScreensManager* screens = ScreensManager::instance;
    if (!screens || screens->currentScreen != ScreenName::MainMenu) return;
    const float seconds = Time::Delta();
    // The speeds are empty until InstantiateProps has run, so the turbines stand still before
    // that. DestroyProps keeps the speeds, and the turbines go on turning.
    for (size_t i = 0; i < windMillRotateSpeed.size(); ++i)
        if (turbineFan[i]) turbineFan[i]->transform.Rotate({0, 0, -windMillRotateSpeed[i] * seconds});

    constexpr float flockSpeed = 1; // degrees per second
    if (isBirdAlive && _birds) _birds->transform.Rotate({0, -flockSpeed * seconds, 0});
    if (isPlaneAlive && _planes) MovePlane();
}

void PropsRotation::MovePlane() {
    const Vector3 end = planeEndPos[size_t(planePositionIndex)]->transform.Position();
    // At 10 m/s, a frame of 0.02 s moves the plane by 0.2 m. The exact comparison below needs
    // MoveTowards to return end itself in the last step.
    _planes->transform.SetPosition(MoveTowards(_planes->transform.Position(), end, planeSpeed * Time::Delta()));
    const bool hasArrived = _planes->transform.Position() == end;
    if (hasArrived) RemovePlane();
}

void PropsRotation::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("turbineFan", turbineFan)("windMillRotateMinSpeed", windMillRotateMinSpeed)("windMillRotateMaxSpeed", windMillRotateMaxSpeed);
    fields("planeStartPos", planeStartPos)("planeEndPos", planeEndPos)("planes", planes)("planeSpeed", planeSpeed);
    fields("birdsGO", birdsGO)("hotAirBalloons", hotAirBalloons)("hotAirBalloonPos", hotAirBalloonPos);
}

} // namespace zento
