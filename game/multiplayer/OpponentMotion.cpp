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

// The positions of the cars in a multiplayer race: sends the local car's position and moves the opponents' cars according to the records that arrive.
namespace zento {

static constexpr float UPDATE_POS_SYNC_TIME = 0.15f, PLOTTING_SYNC_TIME = 0.5f; // s

// ---- the record ----

// A car's position, as the clients send it to each other:
//
//     jo|x,y,z|x,y,z|speed|track point|track point of the ranking|ping|lap|finished|distance
//
// Positions and angles are in thousandths of a metre and of a degree. All fields after the sixth are optional.
struct MultiplayerPlayersController::PositionRecord {
    int jo = 0;
    Vector3 position, rotation; // m, degrees
    float speed = 0;            // km/h
    int trackPoint = 0, rankingPoint = 0;
    std::optional<int> ping; // ms
    int lap = 0;             // current lap; 0: not in the record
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
    constexpr float farthest = 10000, fullTurn = 360, fastest = 1000; // m, degrees, km/h; larger values cannot be true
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
        if (gameHud_Multiplayer) gameHud_Multiplayer->CheckAndUpdatePlayersTrackPoint(); // the HUD is hidden during a recovery and doesn't do this itself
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

// ---- sending the local car's position ----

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
    if (!gameHud_Multiplayer || isElimination) return; // in an elimination, the server sends the distances of all cars together
    gameHud_Multiplayer->GetDistanceFromStart(_car->distanceFromStart, playerJoinOrder);
    gameHud_Multiplayer->CorrectProgress(playerJoinOrder, gameHud_Multiplayer->playersTrackPointIndex, game.currentLap);
}

void MultiplayerPlayersController::checkAndPushUserPositionAfterRaceComplete() {
    const bool isOver = GameManager::_gameStatus == GameStatus::Result;
    if (!raceEndedResultShown && (isOver || GameManager::IsRaceUnderWay())) SendMyPositionData(true);
}

void MultiplayerPlayersController::checkAndPushUserPositionAfterRaceComplete_Delay() {
    CallAfter(0.5f, [this] { checkAndPushUserPositionAfterRaceComplete(); });
}

// Records the position of the local car and the second of the race: "x|y|z|s".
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

// ---- receiving an opponent's position ----

void MultiplayerPlayersController::IgnoreRecord(const std::vector<std::string>& fields) {
    if (std::exchange(hasIgnoredRecord, true)) return; // only logs the first one of a race
    std::string text;
    for (const std::string& field : fields) text += (text.empty() ? "" : "|") + field;
    constexpr size_t shown = 100;
    for (char& letter : text)
        if (uint8_t(letter) < ' ') letter = ' ';
    LogWarning("Ignored a record of a racer's place that cannot be true: ", text.substr(0, shown));
}

// The server knows the local car's distance from this client. If the server's distance is some laps longer, the game was restarted during the race, and
// these laps are added here.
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
    if (!racer || !racer->_car) return; // the car is still being built
    if (gameHud_Multiplayer && record->ping) gameHud_Multiplayer->PlayersPingVisualization(jo, *record->ping);
    const bool isPlaced = TakeRecord(*racer, *record);
    if (!gameHud_Multiplayer) return;
    if (isPlaced) gameHud_Multiplayer->AddToTrackPointsRetrieveList(jo);
    gameHud_Multiplayer->CheckAndUpdateTrackPointIndexAfterUpdatePosition(jo, isPlaced ? record->rankingPoint : -1);
    gameHud_Multiplayer->CorrectProgress(jo, record->rankingPoint, isWithDistance || record->isHome ? 0 : record->lap);
    if (!isWithDistance) return;
    for (size_t racing = 0; racing < distances->size(); ++racing) gameHud_Multiplayer->GetDistanceFromStart((*distances)[racing] / 1000, int(racing));
    if (_car && size_t(playerJoinOrder) < distances->size()) TakeUnknownLaps(_car->transform.Position(), (*distances)[size_t(playerJoinOrder)] / 1000);
}

// Estimates an opponent's pedals and drifting. `way` is the movement since the previous record, in the car's local space.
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

// Until the next record, the car is assumed to keep its velocity. When a record differs from that prediction, the usual reason is that the network has
// delivered it early or late. Only a part of the difference is therefore applied to the car's position.
static void PredictFrom(NetworkIdentity& racer, Vector3 oldPosition, Vector3 oldRotation, float sinceLast, bool hasHit) {
    constexpr float believed = 0.2f, farthest = 10; // part of the difference; m, beyond which the network cannot be the reason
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
    if (isAtTheFinish) racer.opponentCarMovementSyncExtraDelayFactor = 1; // less delay, so that the finish is seen sooner
    const Vector3 oldPosition = std::exchange(racer._pos, record.position), oldRotation = std::exchange(racer._rot, record.rotation);
    const float oldSpeed = car.speed, newSpeed = record.speed;
    racer._actualSpeed = car.speed = newSpeed;
    const float yawRate = std::abs(DeltaAngle(oldRotation.y, racer._rot.y)) / UPDATE_POS_SYNC_TIME;
    GuessDriving(racer, Quaternion::FromEuler(oldRotation).Inverse() * (racer._pos - oldPosition), oldSpeed, newSpeed, yawRate);

    const double now = Time::RealNow();
    const float silence = float(now - racer.startTime);
    constexpr float longestSilence = 2, longestJump = 75, longestWayBack = 10; // s, m, m
    const Vector3 ahead = racer.heading == Vector3() ? Quaternion::FromEuler(oldRotation) * Vector3::Forward() : racer.heading.Normalized();
    const bool isPutBack = Dot(racer._pos - oldPosition, ahead) < -longestWayBack; // the car was respawned and must not be seen flying back
    const bool isPlaced =
        silence > longestSilence || isPutBack || GameManager::DistanceBetweenTwoVectorsXZ(racer._car->transform.Position(), racer._pos) > longestJump;
    if (isPlaced) {
        PutOpponent(racer);
        racer.driftIntensity = 0;
    } else {
        const bool hasHit = oldSpeed > 80 && newSpeed < oldSpeed * 0.25f; // the car has hit an obstacle and doesn't drive on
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

// ---- name plates above the opponents ----

namespace {
// The name, rank and health bar above an opponent's car.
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
    const float ahead = std::max(camera.WorldToScreen(name.Position()).z, 0.1f); // distance in metres; almost 0 for a car beside the camera
    constexpr float readableTo = 9, largest = 7;                                 // m; maximum scale
    const float scale = std::min(ahead / readableTo, largest);                   // legible from afar, but not in the way close by
    name.SetLocalScale(scale);
    if (racer->healthBarHandler) {
        constexpr float overName = 0.95f; // m above the name at scale 1, since a weapon's crosshair covers the area below
        racer->healthBarHandler->transform.SetLocalScale(scale);
        racer->healthBarHandler->transform.SetLocalPosition(name.LocalPosition() + Vector3{0, overName * scale, 0});
    }
    constexpr float width = 1.8f, height = 1.15f; // m at scale 1
    const Vector3 foot = camera.WorldToScreen(name.Position()), head = camera.WorldToScreen(name.Position() + Vector3{0, height * scale, 0});
    const float pixels = std::abs(head.y - foot.y);
    isAhead = foot.z > 0;
    centre = {foot.x, (foot.y + head.y) / 2};
    size = {pixels * width / height, pixels};
}

// Shows the name plates of the opponents. Where plates would overlap, only the nearest one is shown.
// `watched`: the racer whom the camera follows after the finish. Their plate is hidden, since the screen already shows their name.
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
        const float reach = name.IsActiveSelf() ? 0.8f : 1.1f; // two thresholds, so that plates side by side don't flicker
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
    // A car that has stopped drives the rest of the way if it is short. Otherwise it is placed there, but only after a moment: a car that was fast until now
    // may still be on its way.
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
    const float smoothTime = speed > 1 ? std::min(racer.smoothTime, 2 * left / speed) : racer.smoothTime; // otherwise it would overshoot and stop abruptly
    place.SetPose(SmoothDamp(place.Position(), expected, racer._vel, smoothTime, seconds), Quaternion::FromEuler(rotation));
    car.myRigidbody->kinematicVelocity = racer._vel;
    car.steer = MoveTowards(car.steer, racer.targetSteer, 2 * seconds);
}

// ---- wheels and effects ----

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
    constexpr float fastest = 3; // turns per second; a faster wheel would seem to turn backwards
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

// Makes an opponent's car transparent when it is so close that it would block the view.
void MultiplayerPlayersController::FadeNearOpponent(NetworkIdentity& racer) const {
    if (!_car || racer.isInvisible) return;
    constexpr float fadesFrom = 8, faintest = 0.8f; // m
    const float distance = GameManager::DistanceBetweenTwoVectorsXZ(_car->transform.Position(), racer._car->transform.Position());
    if (distance >= fadesFrom || _car->raceCompleted) return racer.EndGhostMode();
    racer.StartGhostMode();
    for (const NetworkIdentity::GhostMaterial& part : racer._rendMats) part.SetAlpha(part.colour.a * std::max(distance, faintest) / fadesFrom);
}

// ---- coming back to a race ----

void MultiplayerPlayersController::UpdatePlayerCarPosition(const std::string& record) {
    Vector3 place, turn; // m, degrees; not in thousandths as in `PositionRecord::Read`
    int trackPoint = -1;
    const int read = std::sscanf(record.c_str(), "%*d|%f,%f,%f|%f,%f,%f|%*[^|]|%d", &place.x, &place.y, &place.z, &turn.x, &turn.y, &turn.z, &trackPoint);
    if (read != 7 || !place.IsFinite() || !turn.IsFinite() || trackPoint < 0) return LogWarning("The place where the race goes on cannot be read.");
    // If the position is off the track, `IsCarInitialPositionIsInTrack` has already placed the car on the track.
    if (!_car || !trackManager || !trackManager->IsCarInitialPositionIsInTrack(trackPoint, _car->object, place)) return;
    _car->myRigidbody->Stop();
    _car->myRigidbody->Teleport(place, Quaternion::FromEuler(turn));
}

} // namespace zento
