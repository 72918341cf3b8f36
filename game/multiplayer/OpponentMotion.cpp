#include "engine/data/Log.h"
#include "engine/math/Scalar.h"
#include "game/core/EventTimer.h"
#include "game/core/GameManager.h"
#include "game/multiplayer/MultiplayerPlayersController.h"
#include "game/multiplayer/MySocketManager.h"
#include "game/multiplayer/NetworkIdentity.h"
#include "game/race/GameHUD_Multiplayer.h"
#include "game/race/MissionsTrackingScript.h"
#include "game/race/ScoreManager.h"
#include "game/race/TrackpointsManager.h"
#include "game/race/WaitingForResultScreen.h"
#include "game/vehicle/CameraControls.h"
#include "game/vehicle/CarControl.h"
#include "game/vehicle/Skidmarks.h"
#include "game/world/GamePlayVFX.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <numeric>

// Where the racers are: the local car tells the others, and the opponents' cars follow what was heard of them.
namespace zento {

static constexpr float UPDATE_POS_SYNC_TIME = 0.15f, PLOTTING_SYNC_TIME = 0.5f; // s

// ---- the record ----

// "jo|x,y,z|x,y,z|speed|track point|track point of the ranking|ping|lap|finished|distance", places and angles in
// thousandths. What follows the sixth field may be missing.
struct MultiplayerPlayersController::PositionRecord {
    int jo = 0;
    Vector3 position, rotation; // m, degrees
    float speed = 0;            // km/h
    int trackPoint = 0, rankingPoint = 0;
    std::optional<int> ping; // ms
    int lap = 0;             // 0: not told
    bool isHome = false;

    static std::optional<PositionRecord> Read(const std::vector<std::string>& fields);
};

template <class Number> static bool ReadNumber(std::string_view text, Number& number) {
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    return error == std::errc() && end == text.data() + text.size();
}

static bool ReadThousandths(std::string_view text, Vector3& result, float largest) {
    for (float* part : {&result.x, &result.y, &result.z}) {
        const size_t comma = text.find(',');
        int thousandths = 0;
        if ((comma == std::string_view::npos) != (part == &result.z) || !ReadNumber(text.substr(0, comma), thousandths)) return false;
        *part = float(thousandths) * 0.001f;
        if (std::abs(*part) > largest) return false;
        text.remove_prefix(comma == std::string_view::npos ? text.size() : comma + 1);
    }
    return true;
}

auto MultiplayerPlayersController::PositionRecord::Read(const std::vector<std::string>& fields) -> std::optional<PositionRecord> {
    constexpr float farthest = 10000, fullTurn = 360, fastest = 1000; // m, degrees, km/h: no race has more
    PositionRecord record;
    const bool isSound = fields.size() >= 6 && ReadNumber(fields[0], record.jo) && ReadThousandths(fields[1], record.position, farthest) &&
                         ReadThousandths(fields[2], record.rotation, fullTurn) && ReadNumber(fields[3], record.speed) && record.speed >= 0 &&
                         record.speed <= fastest && ReadNumber(fields[4], record.trackPoint) && ReadNumber(fields[5], record.rankingPoint);
    if (!isSound) return std::nullopt;
    int ping = 0;
    if (fields.size() > 6 && ReadNumber(fields[6], ping)) record.ping = ping;
    if (fields.size() > 7 && !ReadNumber(fields[7], record.lap)) record.lap = 0;
    record.isHome = fields.size() > 8 && fields[8] == "1";
    return record;
}

// ---- each frame ----

void MultiplayerPlayersController::RunRace() {
    using enum GameStatus;
    switch (GameManager::_gameStatus) {
    case Intro: return RunIntro();
    case RaceCountDown:
    case Race:
        MoveOpponents();
        if (trackManager) trackManager->UpdateMethod();
        CheckAndSendMyPositionData();
        CheckAndAddTrackPlottingData();
        if (const auto missions = MissionsTrackingScript::instance) missions->CheckAndSyncMissionsToServer();
        break;
    case Recovery:
        MoveOpponents();
        if (gameHud_Multiplayer) gameHud_Multiplayer->CheckAndUpdatePlayersTrackPoint(); // it is hidden meanwhile
        CheckAndSendMyPositionData();
        break;
    case Result:
        if (raceEndedResultShown) break;
        MoveOpponents();
        if (_waitingForResultScreen) _waitingForResultScreen->UpdateMethod();
        break;
    case WaitingForResult:
        MoveOpponents();
        if (_endSyncTime > 0) {
            CheckAndSendMyPositionData();
            _endSyncTime -= Time::Delta();
        }
        if (_waitingForResultScreen) _waitingForResultScreen->UpdateMethod();
        break;
    case MultiplayerInGameReconnecting:
        if (trackManager) trackManager->UpdateMethod();
        break;
    default: break;
    }
}

// ---- telling the others ----

void MultiplayerPlayersController::CheckAndSendMyPositionData() {
    if (Time::Now() - lastSyncTime <= UPDATE_POS_SYNC_TIME) return;
    lastSyncTime = Time::Now();
    SendMyPositionData(false);
}

static std::string InThousandths(Vector3 vector) { return Join(int(vector.x * 1000), ",", int(vector.y * 1000), ",", int(vector.z * 1000)); }

void MultiplayerPlayersController::SendMyPositionData(bool forceSend) {
    MySocketManager* server = MySocketManager::instance;
    if (!server || !_car) return;
    const GameManager& game = *GameManager::instance;
    const bool isElimination = GameManager::_gameMode == GameMode::ELIMINATION;
    std::string record = Join(playerJoinOrder, "|", InThousandths(_car->transform.Position()), "|", InThousandths(_car->transform.Euler()), "|",
                              int(_car->speed), "|", ScoreManager::instance ? ScoreManager::instance->currentTrackpointIndex : 0, "|",
                              gameHud_Multiplayer ? gameHud_Multiplayer->playersTrackPointIndex : 0);
    if (gameHud_Multiplayer) gameHud_Multiplayer->PlayersPingVisualization(playerJoinOrder, game.currentAveragePing);
    if (!forceSend && !isElimination && record == lastSyncedData) return;
    lastSyncedData = record;
    record += Join("|", game.currentAveragePing, "|", game.currentLap, "|", int(_car->raceCompleted));
    const float distance = _car->distanceFromStart * 1000;
    if (isElimination) server->SendPositionDataElimination(record, distance);
    else server->SendPositionData(Join(record, "|", distance));
    if (!gameHud_Multiplayer || isElimination) return; // there the server tells it, with all others' by the same clock
    gameHud_Multiplayer->GetDistanceFromStart(_car->distanceFromStart, playerJoinOrder);
    gameHud_Multiplayer->CatchUp(playerJoinOrder, gameHud_Multiplayer->playersTrackPointIndex, game.currentLap);
}

void MultiplayerPlayersController::checkAndPushUserPositionAfterRaceComplete() {
    const bool isOver = GameManager::_gameStatus == GameStatus::Result;
    if (!raceEndedResultShown && (isOver || GameManager::IsRaceUnderWay())) SendMyPositionData(true);
}

void MultiplayerPlayersController::checkAndPushUserPositionAfterRaceComplete_Delay() {
    CallAfter(0.5f, [this] { checkAndPushUserPositionAfterRaceComplete(); });
}

// "x|y|z|s": where the local car was at which second of the race.
void MultiplayerPlayersController::CheckAndAddTrackPlottingData() {
    if (!SAVE_PLOT_DATA || !_car || !MySocketManager::instance || Time::Now() - plottingLastSyncTime < PLOTTING_SYNC_TIME) return;
    plottingLastSyncTime = Time::Now();
    const auto rounded = [](float metres) { return std::trunc(metres * 10) / 10; };
    const Vector3 place = _car->transform.Position();
    const std::string sample = Join(rounded(place.x), "|", rounded(place.y), "|", rounded(place.z));
    if (sample == plottingLastSyncedData) return;
    plottingLastSyncedData = sample;
    const int left = EventTimer::instance ? EventTimer::instance->RemainingTime(TimerKey(TimerEventType::MultiplayerRaceCompletionTimer)) : 0;
    plotData.push_back(Join(sample, "|", MySocketManager::instance->maxRaceTime - left));
}

// ---- hearing of an opponent ----

void MultiplayerPlayersController::IgnoreRecord(const std::vector<std::string>& fields) {
    if (std::exchange(hasIgnoredRecord, true)) return; // one line a race, however many there are
    std::string text;
    for (const std::string& field : fields) text += (text.empty() ? "" : "|") + field;
    constexpr size_t shown = 100;
    for (char& letter : text)
        if (uint8_t(letter) < ' ') letter = ' ';
    LogWarning("Ignored a record of a racer's place that cannot be true: ", text.substr(0, shown));
}

// The server learns from this client how far its car has come. It knows of more laps only when the game was started anew since.
static void TakeUnknownLaps(Vector3 place, float knownDistance) {
    PerfectRacerScript* racer = ScoreManager::instance ? ScoreManager::instance->racerScript.Get() : nullptr;
    if (!racer || racer->trackpointDistance.empty()) return;
    const float lap = std::accumulate(racer->trackpointDistance.begin(), racer->trackpointDistance.end(), 0.0f);
    float& toPoint = racer->peviousTrackpointDistanceFromStart;
    const float distance = toPoint + racer->trackpoints[size_t(racer->previousTrackpointIndex)]->transform.ToLocalPoint(place).z;
    toPoint += lap * std::max(std::round((knownDistance - distance) / lap), 0.0f);
}

void MultiplayerPlayersController::OnReceivePositionsData(const std::vector<std::string>& fields, const std::vector<float>* distances) {
    const std::optional<PositionRecord> record = PositionRecord::Read(fields);
    const bool isWithDistance = record && distances && record->jo >= 0 && size_t(record->jo) < distances->size();
    if (!record || record->jo == playerJoinOrder || !MySocketManager::instance->_playersData.contains(record->jo) || (distances && !isWithDistance))
        return IgnoreRecord(fields);
    const int jo = record->jo;
    NetworkIdentity* racer = Racer(jo);
    if (!racer || !racer->_car) return; // still being built
    if (gameHud_Multiplayer && record->ping) gameHud_Multiplayer->PlayersPingVisualization(jo, *record->ping);
    const bool isPlaced = TakeRecord(*racer, *record);
    if (!gameHud_Multiplayer) return;
    if (isPlaced) gameHud_Multiplayer->AddToTrackPointsRetrieveList(jo);
    gameHud_Multiplayer->CheckAndUpdateTrackPointIndexAfterUpdatePosition(jo, isPlaced ? record->rankingPoint : -1);
    gameHud_Multiplayer->CatchUp(jo, record->rankingPoint, isWithDistance || record->isHome ? 0 : record->lap);
    if (!isWithDistance) return;
    for (size_t racing = 0; racing < distances->size(); ++racing) gameHud_Multiplayer->GetDistanceFromStart((*distances)[racing] / 1000, int(racing));
    if (_car && size_t(playerJoinOrder) < distances->size()) TakeUnknownLaps(_car->transform.Position(), (*distances)[size_t(playerJoinOrder)] / 1000);
}

// In the frame of the place before.
static void GuessDriving(NetworkIdentity& racer, Vector3 way, float oldSpeed, float newSpeed, float yawRate) {
    CarControlBase& car = *racer._carControlBase;
    constexpr float shortestWay = 1e-5f;
    const Vector3 direction = way.Length() > shortestWay ? way.Normalized() : Vector3();
    car.carLocalVelocity = direction * (newSpeed / racer.wheelCircumference);
    const float pedal = way.z < 0 ? -1 : 1;
    if (pedal < 0) racer.driftIntensity = 0;
    else if (std::abs(way.x) > 0.3f && yawRate > 70) racer.driftIntensity = newSpeed / 100;
    else if (std::abs(way.x) < 0.1f || newSpeed <= 20 || oldSpeed < newSpeed) racer.driftIntensity = 0;
    const bool isDriven = newSpeed > 2 && newSpeed - oldSpeed > -2;
    car.brake = isDriven && car.accel != pedal;
    car.accel = isDriven ? pedal : 0;
}

// What is heard comes in steps and not evenly. Between two records the car is taken to go on as it did; and how much
// sooner or later than the others a record came is only slowly believed, since that is the line's doing.
static void PredictFrom(NetworkIdentity& racer, Vector3 oldPosition, Vector3 oldRotation, float sinceLast, bool hasHit) {
    constexpr float believed = 0.2f, farthest = 10; // m along the way: beyond it something has happened
    const Vector3 way = racer._pos - oldPosition, direction = way.Normalized();
    const float late = Dot(racer._pos - racer.ExpectedPosition(sinceLast), direction);
    const bool goesOn = !hasHit && racer.heading != Vector3() && racer._actualSpeed > 1 && std::abs(late) < farthest;
    racer.steadyPos = racer._pos - direction * (goesOn ? late * (1 - believed) : 0);
    racer.heading = direction * (racer._actualSpeed / 3.6f);
    const float seconds = std::max(sinceLast, UPDATE_POS_SYNC_TIME);
    racer.turning =
        Vector3{DeltaAngle(oldRotation.x, racer._rot.x), DeltaAngle(oldRotation.y, racer._rot.y), DeltaAngle(oldRotation.z, racer._rot.z)} / seconds;
}

bool MultiplayerPlayersController::TakeRecord(NetworkIdentity& racer, const PositionRecord& record) {
    CarControlBase& car = *racer._carControlBase;
    const PerfectRacerScript* track = ScoreManager::instance ? ScoreManager::instance->racerScript.Get() : nullptr;
    const bool isAtTheFinish = GameManager::instance->totalLap == 1 && track && record.trackPoint == int(track->trackpoints.size()) - 2;
    if (isAtTheFinish) racer.opponentCarMovementSyncExtraDelayFactor = 1; // the end is seen sooner
    const Vector3 oldPosition = std::exchange(racer._pos, record.position), oldRotation = std::exchange(racer._rot, record.rotation);
    const float oldSpeed = car.speed, newSpeed = record.speed;
    racer._actualSpeed = car.speed = newSpeed;
    const float yawRate = std::abs(DeltaAngle(oldRotation.y, racer._rot.y)) / UPDATE_POS_SYNC_TIME;
    GuessDriving(racer, Quaternion::FromEuler(oldRotation).Inverse() * (racer._pos - oldPosition), oldSpeed, newSpeed, yawRate);

    const double now = Time::RealNow();
    const float silence = float(now - racer.startTime);
    constexpr float longestSilence = 2, longestJump = 75, longestWayBack = 10; // s, m, m
    const Vector3 ahead = racer.heading == Vector3() ? Quaternion::FromEuler(oldRotation) * Vector3::Forward() : racer.heading.Normalized();
    const bool isPutBack = Dot(racer._pos - oldPosition, ahead) < -longestWayBack; // it must not be seen to fly there
    const bool isPlaced =
        silence > longestSilence || isPutBack || GameManager::DistanceBetweenTwoVectorsXZ(racer._car->transform.Position(), racer._pos) > longestJump;
    if (isPlaced) {
        PutOpponent(racer);
        racer.driftIntensity = 0;
    } else {
        const bool hasHit = oldSpeed > 80 && newSpeed < oldSpeed * 0.25f; // something that stands where it is now
        if (newSpeed > 0) racer.smoothTime = racer.opponentCarMovementSyncExtraDelayFactor * UPDATE_POS_SYNC_TIME;
        PredictFrom(racer, oldPosition, oldRotation, silence, hasHit);
    }
    if (racer.skidMarks) racer.skidMarks->driftIntensity = racer.driftIntensity;
    car.isDrifting = racer.driftIntensity > 0;
    racer.targetSteer = Clamp(DeltaAngle(racer._car->transform.Euler().y, racer._rot.y) / 25, -1.0f, 1.0f);
    racer.startTime = now;
    return isPlaced;
}

void MultiplayerPlayersController::PutOpponent(NetworkIdentity& racer) {
    racer.SetPlace(racer._pos, racer._rot);
    racer._car->transform.SetPose(racer._pos, Quaternion::FromEuler(racer._rot));
}

// ---- what stands over the opponents ----

namespace {
// Name, place and health over an opponent's car.
struct Plate {
    NetworkIdentity* racer;
    float distance; // m, from the camera
    bool isAhead;
    Vector2 centre, size; // pixels

    Plate(NetworkIdentity& its, const Camera& camera);
    bool LiesOver(const Plate& other, float reach) const {
        const Vector2 apart = centre - other.centre, room = (size + other.size) * (reach / 2);
        return isAhead && std::abs(apart.x) < room.x && std::abs(apart.y) < room.y;
    }
};

Plate::Plate(NetworkIdentity& its, const Camera& camera) : racer(&its), distance(Distance(camera.transform.Position(), its._car->transform.Position())) {
    Transform& name = racer->_nameTransform->transform;
    const float ahead = std::max(camera.WorldToScreen(name.Position()).z, 0.1f); // m: near 0 for a car beside the camera
    constexpr float readableTo = 9, largest = 7;                                 // m, times its size
    const float scale = std::min(ahead / readableTo, largest);                   // legible from afar, and not in the way close by
    name.SetLocalScale(scale);
    if (racer->healthBarHandler) {
        constexpr float overName = 0.95f; // m of the plate, since a weapon's sight covers what is below
        racer->healthBarHandler->transform.SetLocalScale(scale);
        racer->healthBarHandler->transform.SetLocalPosition(name.LocalPosition() + Vector3{0, overName * scale, 0});
    }
    constexpr float width = 1.8f, height = 1.15f; // m, before it is scaled
    const Vector3 foot = camera.WorldToScreen(name.Position()), head = camera.WorldToScreen(name.Position() + Vector3{0, height * scale, 0});
    const float pixels = std::abs(head.y - foot.y);
    isAhead = foot.z > 0;
    centre = {foot.x, (foot.y + head.y) / 2};
    size = {pixels * width / height, pixels};
}

// Where the field drives far ahead, only the nearest of those that would lie over each other are shown.
// `watched`: the screen names him already.
void ShowPlates(const std::vector<NetworkIdentity*>& opponents, const CarControlBase* watched) {
    const CameraControls* camera = CameraControls::instance;
    if (!camera || !camera->cam) return;
    std::vector<Plate> plates;
    for (NetworkIdentity* racer : opponents) plates.emplace_back(*racer, *camera->cam);
    std::ranges::sort(plates, {}, &Plate::distance);

    constexpr float seenTo = 250; // m
    const bool isLive = GameManager::IsRaceUnderWay() && GameManager::_gameStatus != GameStatus::RaceCountDown;
    std::vector<const Plate*> shown;
    for (const Plate& plate : plates) {
        SceneObject& name = *plate.racer->_nameTransform;
        const float reach = name.IsActiveSelf() ? 0.8f : 1.1f; // else two side by side would come and go
        const bool isCovered = std::ranges::any_of(shown, [&](const Plate* nearer) { return nearer->LiesOver(plate, reach); });
        const bool isWatched = watched && plate.racer->_carControlBase.Get() == watched;
        if (isLive || plate.distance >= seenTo) name.SetActive(plate.distance < seenTo && !isCovered && !isWatched);
        if (plate.racer->healthBarHandler) plate.racer->healthBarHandler->object.SetActive(name.IsActiveSelf());
        if (name.IsActiveSelf()) shown.push_back(&plate);
    }
}
} // namespace

// ---- moving an opponent ----

void MultiplayerPlayersController::MoveOpponents() {
    for (const auto& [jo, racer] : _playersNetwork) {
        if (jo == playerJoinOrder || !racer->_car || !racer->_carControlBase) continue;
        MoveOpponent(*racer);
        DressOpponent(*racer);
    }
    std::vector<NetworkIdentity*> opponents;
    for (const auto& [jo, racer] : _playersNetwork)
        if (jo != playerJoinOrder && racer->_car && racer->_nameTransform) opponents.push_back(racer.get());
    ShowPlates(opponents, spectatingPlayerCarControl.Get());
}

void MultiplayerPlayersController::MoveOpponent(NetworkIdentity& racer) {
    CarControlBase& car = *racer._carControlBase;
    Transform& place = racer._car->transform;
    car.speed = racer._actualSpeed;
    const float sinceRecord = float(Time::RealNow() - racer.startTime);
    // One who stands is driven to the place, or put there; but one who was fast until now is still on the way.
    const float way = GameManager::DistanceBetweenTwoVectorsXZ(place.Position(), racer._pos);
    if (way > 0.1f && car.speed < 1) {
        constexpr float farthest = 7, speed = 15, patience = 0.5f; // m, km/h, s
        if (way < farthest) {
            car.speed = speed;
            racer.smoothTime = way / (speed / 3.6f) * racer.opponentCarMovementSyncExtraDelayFactor;
        } else if (sinceRecord > patience) {
            return PutOpponent(racer);
        }
    }
    const float seconds = Time::Delta();
    const Vector3 from = place.Euler(), to = racer.ExpectedRotation(sinceRecord);
    const auto turned = [&](float Vector3::*axis) { return SmoothDampAngle(from.*axis, to.*axis, racer._rotVel.*axis, racer.smoothTime, seconds); };
    const Vector3 rotation{turned(&Vector3::x), turned(&Vector3::y), turned(&Vector3::z)};
    const Vector3 expected = racer.ExpectedPosition(sinceRecord);
    const float speed = racer._vel.Length(), left = Distance(place.Position(), expected);
    const float smoothTime = speed > 1 ? std::min(racer.smoothTime, 2 * left / speed) : racer.smoothTime; // else it would pass the place, and stop dead
    place.SetPose(SmoothDamp(place.Position(), expected, racer._vel, smoothTime, seconds), Quaternion::FromEuler(rotation));
    car.myRigidbody->carriedVelocity = racer._vel;
    car.steer = MoveTowards(car.steer, racer.targetSteer, 2 * seconds);
}

// ---- how it looks ----

void MultiplayerPlayersController::DressOpponent(NetworkIdentity& racer) {
    const CameraControls* camera = CameraControls::instance;
    if (!camera) return;
    CarControlBase& car = *racer._carControlBase;
    const Vector3 place = car.transform.Position();
    const float distance = Distance(camera->transform.Position(), place);
    constexpr float closeTo = 25, visibleTo = 100, behind = -5; // m
    const bool isInView = camera->transform.ToLocalPoint(place).z > behind;
    float smoke = 0;
    if (isInView && distance < visibleTo) {
        if (distance < closeTo) {
            TurnWheels(racer);
            FadeNearOpponent(racer);
        }
        TouchGround(racer);
        smoke = racer.driftIntensity * 0.5f;
    }
    constexpr float fullSmokeAt = 187, topSpeed = 165; // km/h
    if (!car.gVfx) return;
    car.gVfx->TyreSmoke(car.floor, smoke, TyreSmokeKind::drift, car.speed / fullSmokeAt);
    car.gVfx->CarTrails(car.speed / topSpeed);
}

void MultiplayerPlayersController::TurnWheels(const NetworkIdentity& racer) {
    const CarControlBase& car = *racer._carControlBase;
    const bool isBackwards = racer._car->transform.ToLocalDirection(racer.heading).z < 0;
    constexpr float fastest = 3; // turns a second: beyond it a wheel seems to turn backwards
    const float degrees = std::min(car.speed / 3.6f / racer.wheelCircumference, fastest) * 360 * Time::Delta() * (isBackwards ? -1 : 1);
    for (size_t i = 0; i < 4; ++i)
        if (SceneObject* rim = racer._wheelReferences.rotatingObjects[i]) rim->transform.Rotate({i % 2 == 0 ? -degrees : degrees, 0, 0});
    const float steer = car.steer * 25;
    if (SceneObject* right = racer._wheelReferences.parent[2]) right->transform.SetLocalEuler({0, steer + 180, 0});
    if (SceneObject* left = racer._wheelReferences.parent[3]) left->transform.SetLocalEuler({180, steer, 0});
}

void MultiplayerPlayersController::TouchGround(NetworkIdentity& racer) {
    CarControlBase& car = *racer._carControlBase;
    bool isGrounded = false;
    for (const WheelComponent& wheel : racer._wheelComponents) {
        wheel.PlaceModel();
        if (!wheel.collider || !wheel.collider->IsGrounded() || isGrounded) continue;
        isGrounded = true;
        car.hit = *wheel.collider->GroundContact();
        uint8_t contact = 0;
        car.GroundCollision_FloorCheck(contact, true);
        if (car._floorTypeUpdate) car._floorTypeUpdate(car.floor);
    }
    car.isAirborne = !isGrounded;
    if (isGrounded && car.airborneTimer > 0) car.prevAirBorneTime = car.airborneTimer;
    car.airborneTimer = isGrounded ? 0 : car.airborneTimer + Time::Delta();
}

// So close that it would hide the way, it is seen through.
void MultiplayerPlayersController::FadeNearOpponent(NetworkIdentity& racer) const {
    if (!_car || racer.isInvisible) return;
    constexpr float fadesFrom = 8, faintest = 0.8f; // m
    const float distance = GameManager::DistanceBetweenTwoVectorsXZ(_car->transform.Position(), racer._car->transform.Position());
    if (distance >= fadesFrom || _car->raceCompleted) return racer.EndGhostMode();
    racer.StartGhostMode();
    for (const NetworkIdentity::GhostMaterial& part : racer._rendMats)
        part.SetAlpha(part.colour.a * std::max(distance, faintest) / fadesFrom);
}

// ---- back in a race ----

void MultiplayerPlayersController::UpdatePlayerCarPosition(const std::string& record) {
    Vector3 place, turn; // here in metres and degrees
    int trackPoint = -1;
    const int read = std::sscanf(record.c_str(), "%*d|%f,%f,%f|%f,%f,%f|%*[^|]|%d", &place.x, &place.y, &place.z, &turn.x, &turn.y, &turn.z, &trackPoint);
    if (read != 7 || !place.IsFinite() || !turn.IsFinite() || trackPoint < 0) return LogWarning("The place where the race goes on cannot be read.");
    if (!_car || !trackManager || !trackManager->IsCarInitialPositionIsInTrack(trackPoint, _car->object, place)) return; // it has been put onto the track
    _car->myRigidbody->Stop();
    _car->myRigidbody->Teleport(place, Quaternion::FromEuler(turn));
}

} // namespace zento
