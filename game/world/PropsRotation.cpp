/*
 * Fills the background of the main menu with turning windmills, birds, a plane and balloons.
 * InstantiateProps clears what an earlier set-up left, draws at random what is to appear and
 * spawns it; Frame moves it while the main menu is the current screen; DestroyProps takes it down.
 * The spawn fields carry the draw from one to the next, and the alive flags tell Frame what to
 * move.
 */
#include "game/world/PropsRotation.h"

#include "engine/math/Random.h"
#include "engine/math/Scalar.h"
#include "engine/time/Time.h"
#include "game/core/ui/ScreensManager.h"

#include <numeric>

namespace zento {

static const RegisterComponent<PropsRotation> propsRotation("PropsRotation");

// Each draw gives 0, 1 or 2, and only 0 means present, so a prop appears about once in three
// times.
static constexpr int isThere = 0, isGone = -1;
static constexpr float turnedRound = 180;

SceneObject* PropsRotation::Spawn(const Asset<Template>& made, Vector3 position, float turn) {
    return made ? made->Instantiate(position, Quaternion::FromEuler(0, turn, 0), &object) : nullptr;
}

void PropsRotation::InstantiateProps() {
    isSetUp = true;
    // One speed for each fan, which lets Frame use the same index for both lists.
    windMillRotateSpeed.resize(turbineFan.size());
    for (float& speed : windMillRotateSpeed) speed = Random::Range(windMillRotateMinSpeed, windMillRotateMaxSpeed);

    constexpr int thirdWay = 2, onlyThere = 2; // the templates for it are the last
    planePositionIndex = Random::Range(0, int(planeStartPos.size()));
    const int others = std::max(int(planes.size()) - onlyThere, 0);
    // The last two planes belong to the third place. Of five planes, that place draws number 3 or
    // 4, the other places 0 to 2.
    planeIndex = planePositionIndex == thirdWay ? Random::Range(others, int(planes.size())) : Random::Range(0, others);
    airBalloonCount = Random::Range(2, int(hotAirBalloons.size()) + 1);
    if (_birds) World::Destroy(std::exchange(_birds, {})); // of a set-up that nobody took down
    RemovePlane();
    RemoveBalloons();

    // Drawn after RemovePlane, which sets spawnPlane to gone and would wipe out the result.
    spawnPlane = Random::Range(0, 3);
    spawnBirds = Random::Range(0, 3);
    spawnBalloons = Random::Range(0, 3);
    if (spawnBirds == isThere && !birdsGO.empty()) {
        _birds = Spawn(birdsGO[size_t(Random::Range(0, std::min(int(birdsGO.size()), 4)))], {}, 0);
        isBirdAlive = bool(_birds);
    }
    const auto isPlace = [this](const auto& places) { return size_t(planePositionIndex) < places.size() && places[size_t(planePositionIndex)]; };
    // The end place is checked here as well, because Frame uses it without a check.
    if (spawnPlane == isThere && size_t(planeIndex) < planes.size() && isPlace(planeStartPos) && isPlace(planeEndPos)) {
        _planes = Spawn(planes[size_t(planeIndex)], planeStartPos[size_t(planePositionIndex)]->transform.Position(), turnedRound);
        isPlaneAlive = bool(_planes);
    }
    if (spawnBalloons == isThere) SpawnBalloons();
}

void PropsRotation::SpawnBalloons() {
    std::vector<size_t> places(std::min(hotAirBalloons.size(), hotAirBalloonPos.size()));
    std::iota(places.begin(), places.end(), size_t(0));
    // Shuffles indices, not balloons: each balloon keeps the place with its own number, and none
    // is picked twice.
    Random::Shuffle(places);
    places.resize(std::min(places.size(), size_t(airBalloonCount)));
    for (const size_t place : places)
        if (hotAirBalloonPos[place]) _hotAirBalloons.emplace_back(Spawn(hotAirBalloons[place], hotAirBalloonPos[place]->transform.Position(), turnedRound));
}

void PropsRotation::RemovePlane() {
    isPlaneAlive = false;
    spawnPlane = isGone;
    // The member is emptied as the plane is handed over, so it cannot be destroyed twice.
    if (_planes) World::Destroy(std::exchange(_planes, {}));
}

void PropsRotation::RemoveBalloons() {
    for (const Ref<SceneObject>& balloon : std::exchange(_hotAirBalloons, {}))
        if (balloon) World::Destroy(balloon);
}

void PropsRotation::DestroyProps() {
    isSetUp = isBirdAlive = false;
    if (spawnBirds == isThere) {
        spawnBirds = isGone;
        if (_birds) World::Destroy(std::exchange(_birds, {}));
    }
    if (spawnPlane == isThere) RemovePlane();
    if (spawnBalloons == isThere) {
        spawnBalloons = isGone;
        RemoveBalloons();
    }
}

void PropsRotation::Frame() {
    const ScreensManager* screens = ScreensManager::instance;
    if (!screens || screens->currentScreen != ScreenName::MainMenu) return;
    const float seconds = Time::Delta();
    for (size_t i = 0; i < windMillRotateSpeed.size(); ++i)
        if (turbineFan[i]) turbineFan[i]->transform.Rotate({0, 0, -windMillRotateSpeed[i] * seconds});
    constexpr float flockSpeed = 1; // degrees a second
    if (isBirdAlive && _birds) _birds->transform.Rotate({0, -flockSpeed * seconds, 0});
    if (!isPlaneAlive || !_planes) return;
    const Vector3 end = planeEndPos[size_t(planePositionIndex)]->transform.Position();
    _planes->transform.SetPosition(MoveTowards(_planes->transform.Position(), end, planeSpeed * seconds));
    // The exact comparison relies on MoveTowards stopping on the end point itself.
    if (_planes->transform.Position() == end) RemovePlane();
}

void PropsRotation::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("turbineFan", turbineFan)("windMillRotateMinSpeed", windMillRotateMinSpeed)("windMillRotateMaxSpeed", windMillRotateMaxSpeed);
    fields("planeStartPos", planeStartPos)("planeEndPos", planeEndPos)("planes", planes)("planeSpeed", planeSpeed);
    fields("birdsGO", birdsGO)("hotAirBalloons", hotAirBalloons)("hotAirBalloonPos", hotAirBalloonPos);
}

} // namespace zento
