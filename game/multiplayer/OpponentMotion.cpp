#include "engine/data/Log.h"
#include "engine/math/Scalar.h"
#include "game/core/EventTimer.h"
#include "game/core/GameManager.h"
#include "game/multiplayer/MultiplayerPlayersController.h"
#include "game/multiplayer/MySocketManager.h"
#include "game/multiplayer/NetworkIdentity.h"
#include "game/race/MissionsTrackingScript.h"
#include "game/race/ScoreManager.h"
#include "game/race/TrackpointsManager.h"
#include "game/race/hud/GameHUD_Multiplayer.h"
#include "game/race/result/WaitingForResultScreen.h"
#include "game/vehicle/CarControl.h"
#include "game/vehicle/camera/CameraControls.h"
#include "game/vehicle/effects/GamePlayVFX.h"
#include "game/vehicle/effects/Skidmarks.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <cmath>
#include <numeric>

// The positions of the cars in a multiplayer race. Sends the local car's position to the server, and moves the opponents' cars according to the
// records that arrive.
namespace zento {

static constexpr float UPDATE_POS_SYNC_TIME = 0.15f; // seconds between two position records
static constexpr float PLOTTING_SYNC_TIME = 0.5f;    // seconds between two samples in `plotData`

// ---- the position record ----

// A car's position, as the clients send it to each other:
//
//     join order|x,y,z|x,y,z|speed|track point|checkpoint|ping|lap|finished|distance
//
// Position and distance are in millimetres, and the rotation is in thousandths of a degree. For the race server, only the distance is optional. Read
// also accepts records that end after the checkpoint.
struct MultiplayerPlayersController::PositionRecord {
    int jo = 0;                 // join order
    Vector3 position, rotation; // metres, degrees
    float speed = 0;            // km/h
    int trackPoint = 0;         // index of the track point that the car is heading for
    int checkPoint = 0;         // index of the checkpoint that the car is heading for; decides the ranking
    std::optional<int> ping;    // ms
    int lap = 0;                // current lap, from 1; 0: not in the record
    bool hasFinished = false;

    static std::optional<PositionRecord> Read(const std::vector<std::string>& fields); // returns nothing if the record is invalid
};

template <class Number> static std::optional<Number> ParseNumber(std::string_view text) {
    Number number{};
    const char* textEnd = text.data() + text.size();
    const auto [numberEnd, error] = std::from_chars(text.data(), textEnd, number);
    const bool isNumber = error == std::errc() && numberEnd == textEnd;
    return isNumber ? std::optional(number) : std::nullopt;
}

// Reads "x,y,z" in thousandths. Returns nothing if the text is malformed or a value is larger than `maximum`.
static std::optional<Vector3> ParseThousandths(std::string_view text, float maximum) {
    std::array<float, 3> values{};
    for (size_t i = 0; i < values.size(); ++i) {
        const size_t comma = text.find(',');
        const bool hasComma = comma != std::string_view::npos;
        const bool isLast = i + 1 == values.size();
        if (hasComma == isLast) return std::nullopt; // too few or too many values
        const std::optional<int> thousandths = ParseNumber<int>(text.substr(0, comma));
        if (!thousandths) return std::nullopt;
        values[i] = float(*thousandths) * 0.001f;
        if (std::abs(values[i]) > maximum) return std::nullopt;
        if (hasComma) text.remove_prefix(comma + 1);
    }
    return Vector3{values[0], values[1], values[2]};
}

auto MultiplayerPlayersController::PositionRecord::Read(const std::vector<std::string>& fields) -> std::optional<PositionRecord> {
    // A record with larger values is corrupt.
    constexpr float maxCoordinate = 10000; // metres
    constexpr float maxAngle = 360;        // degrees
    constexpr float maxSpeed = 1000;       // km/h

    if (fields.size() < 6) return std::nullopt;
    const std::optional<int> jo = ParseNumber<int>(fields[0]);
    const std::optional<Vector3> position = ParseThousandths(fields[1], maxCoordinate);
    const std::optional<Vector3> rotation = ParseThousandths(fields[2], maxAngle);
    const std::optional<float> speed = ParseNumber<float>(fields[3]);
    const std::optional<int> trackPoint = ParseNumber<int>(fields[4]);
    const std::optional<int> checkPoint = ParseNumber<int>(fields[5]);
    if (!jo || !position || !rotation || !speed || !trackPoint || !checkPoint) return std::nullopt;
    const bool isSpeedValid = *speed >= 0 && *speed <= maxSpeed; // false for "nan"
    if (!isSpeedValid) return std::nullopt;

    PositionRecord record{.jo = *jo, .position = *position, .rotation = *rotation, .speed = *speed, .trackPoint = *trackPoint, .checkPoint = *checkPoint};
    if (fields.size() > 6) record.ping = ParseNumber<int>(fields[6]);
    if (fields.size() > 7) record.lap = ParseNumber<int>(fields[7]).value_or(0);
    if (fields.size() > 8) record.hasFinished = fields[8] == "1";
    return record;
}

// ---- each frame ----

void MultiplayerPlayersController::UpdateMultiplayerRace() {
    using enum GameStatus;
    switch (GameManager::_gameStatus) {
    case Intro: UpdateIntro(); break;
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
        if (gameHud_Multiplayer) gameHud_Multiplayer->CheckAndUpdatePlayersTrackPoint(); // the HUD is hidden and doesn't do this itself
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

// Sends the position if it has changed since the last record. In an elimination race, or with `forceSend`, always sends it.
void MultiplayerPlayersController::SendMyPositionData(bool forceSend) {
    MySocketManager* server = MySocketManager::instance;
    if (!server || !_car) return;
    const GameManager& game = *GameManager::instance;
    const bool isElimination = GameManager::_gameMode == GameMode::ELIMINATION;
    const int trackPoint = ScoreManager::instance ? ScoreManager::instance->currentTrackpointIndex : 0;
    const int checkPoint = gameHud_Multiplayer ? gameHud_Multiplayer->playersTrackPointIndex : 0;
    std::string record = Join(playerJoinOrder, "|", InThousandths(_car->transform.Position()), "|", InThousandths(_car->transform.Euler()), "|",
                              int(_car->speed), "|", trackPoint, "|", checkPoint);
    if (gameHud_Multiplayer) gameHud_Multiplayer->PlayersPingVisualization(playerJoinOrder, game.currentAveragePing);

    const bool hasChanged = record != lastSyncedData;
    if (!hasChanged && !forceSend && !isElimination) return;
    lastSyncedData = record;
    record += Join("|", game.currentAveragePing, "|", game.currentLap, "|", int(_car->raceCompleted));
    const float distance = _car->distanceFromStart * 1000;
    if (isElimination) server->SendPositionDataElimination(record, distance);
    else server->SendPositionData(Join(record, "|", distance));

    if (!gameHud_Multiplayer || isElimination) return; // in an elimination race, the server sends the distances of all cars
    gameHud_Multiplayer->GetDistanceFromStart(_car->distanceFromStart, playerJoinOrder);
    gameHud_Multiplayer->CorrectProgress(playerJoinOrder, gameHud_Multiplayer->playersTrackPointIndex, game.currentLap);
}

void MultiplayerPlayersController::checkAndPushUserPositionAfterRaceComplete() {
    const bool hasRaceBegun = GameManager::IsRaceUnderWay() || GameManager::_gameStatus == GameStatus::Result;
    if (hasRaceBegun && !raceEndedResultShown) SendMyPositionData(true);
}

void MultiplayerPlayersController::checkAndPushUserPositionAfterRaceComplete_Delay() {
    CallAfter(0.5f, [this] { checkAndPushUserPositionAfterRaceComplete(); });
}

void MultiplayerPlayersController::CheckAndAddTrackPlottingData() {
    if (!SAVE_PLOT_DATA || !_car || !MySocketManager::instance || Time::Now() - plottingLastSyncTime < PLOTTING_SYNC_TIME) return;
    plottingLastSyncTime = Time::Now();
    const auto withOneDecimal = [](float metres) { return std::trunc(metres * 10) / 10; };
    const Vector3 position = _car->transform.Position();
    const std::string sample = Join(withOneDecimal(position.x), "|", withOneDecimal(position.y), "|", withOneDecimal(position.z));
    if (sample == plottingLastSyncedData) return;
    plottingLastSyncedData = sample;
    const std::string raceClockKey = TimerKey(TimerEventType::MultiplayerRaceCompletionTimer);
    const int secondsLeft = EventTimer::instance ? EventTimer::instance->RemainingTime(raceClockKey) : 0;
    plotData.push_back(Join(sample, "|", MySocketManager::instance->maxRaceTime - secondsLeft));
}

// ---- receiving an opponent's position ----

// Only logs the first invalid record of a race.
void MultiplayerPlayersController::LogInvalidRecord(const std::vector<std::string>& fields) {
    if (hasLoggedInvalidRecord) return;
    hasLoggedInvalidRecord = true;
    std::string text;
    for (const std::string& field : fields) text += (text.empty() ? "" : "|") + field;
    for (char& letter : text) {
        const bool isControlCharacter = uint8_t(letter) < ' ';
        if (isControlCharacter) letter = ' ';
    }
    constexpr size_t maxLength = 100;
    LogWarning("Ignored an invalid position record: ", text.substr(0, maxLength));
}

// After a restart of the game, this client doesn't know how many laps the local car had driven before. The server does. If the server's distance
// is longer by whole laps, adds these laps.
static void AddLapsBeforeRestart(Vector3 carPosition, float distanceOnServer) {
    PerfectRacerScript* track = ScoreManager::instance ? ScoreManager::instance->racerScript.Get() : nullptr;
    if (!track || track->trackpointDistance.empty()) return;
    const float lapLength = std::accumulate(track->trackpointDistance.begin(), track->trackpointDistance.end(), 0.0f);
    const Transform& previousPoint = track->trackpoints[size_t(track->previousTrackpointIndex)]->transform;
    const float distance = track->peviousTrackpointDistanceFromStart + previousPoint.ToLocalPoint(carPosition).z;
    const float missingLaps = std::max(std::round((distanceOnServer - distance) / lapLength), 0.0f);
    track->peviousTrackpointDistanceFromStart += lapLength * missingLaps;
}

// In an elimination race, `distances` contains how far each racer has driven, in millimetres, by join order. In other races, it is null.
void MultiplayerPlayersController::OnReceivePositionsData(const std::vector<std::string>& fields, const std::vector<float>* distances) {
    const std::optional<PositionRecord> record = PositionRecord::Read(fields);
    const bool isFromOpponent = record && record->jo != playerJoinOrder && MySocketManager::instance->_playersData.contains(record->jo);
    const bool hasValidDistances = !distances || (record && record->jo >= 0 && size_t(record->jo) < distances->size());
    if (!isFromOpponent || !hasValidDistances) return LogInvalidRecord(fields);

    const int jo = record->jo;
    NetworkIdentity* racer = FindRacer(jo);
    if (!racer || !racer->_car) return; // the car is still loading
    if (gameHud_Multiplayer && record->ping) gameHud_Multiplayer->PlayersPingVisualization(jo, *record->ping);
    const bool isPlacedAtOnce = ApplyRecord(*racer, *record);
    if (!gameHud_Multiplayer) return;
    if (isPlacedAtOnce) gameHud_Multiplayer->AddToTrackPointsRetrieveList(jo);
    constexpr int unknownCheckPoint = -1;
    gameHud_Multiplayer->CheckAndUpdateTrackPointIndexAfterUpdatePosition(jo, isPlacedAtOnce ? record->checkPoint : unknownCheckPoint);
    constexpr int unknownLap = 0;
    const bool isLapUsable = !distances && !record->hasFinished;
    gameHud_Multiplayer->CorrectProgress(jo, record->checkPoint, isLapUsable ? record->lap : unknownLap);

    if (!distances) return;
    for (size_t i = 0; i < distances->size(); ++i) gameHud_Multiplayer->GetDistanceFromStart((*distances)[i] / 1000, int(i));
    const bool isLocalCarListed = _car && size_t(playerJoinOrder) < distances->size();
    if (isLocalCarListed) AddLapsBeforeRestart(_car->transform.Position(), (*distances)[size_t(playerJoinOrder)] / 1000);
}

// Estimates how an opponent uses the pedals, and whether the car drifts. The records don't contain this information.
// `movement` is the movement since the previous record in metres, in the car's local space. `yawRate` is in degrees per second.
static void EstimatePedalsAndDrift(NetworkIdentity& racer, Vector3 movement, float oldSpeed, float newSpeed, float yawRate) {
    CarControlBase& car = *racer._carControlBase;
    constexpr float minMovement = 1e-5f;
    const Vector3 direction = movement.Length() > minMovement ? movement.Normalized() : Vector3();
    car.carLocalVelocity = direction * (newSpeed / racer.wheelCircumference);

    const bool isReversing = movement.z < 0;
    const float sidewaysMovement = std::abs(movement.x);
    const bool startsDrifting = sidewaysMovement > 0.3f && yawRate > 70;
    const bool stopsDrifting = sidewaysMovement < 0.1f || newSpeed <= 20 || oldSpeed < newSpeed;
    if (isReversing) racer.driftIntensity = 0;
    else if (startsDrifting) racer.driftIntensity = newSpeed / 100;
    else if (stopsDrifting) racer.driftIntensity = 0;

    const float pedal = isReversing ? -1 : 1;
    const bool isAccelerating = newSpeed > 2 && newSpeed - oldSpeed > -2; // also true at constant speed
    car.brake = isAccelerating && car.accel != pedal;
    car.accel = isAccelerating ? pedal : 0;
}

// Returns true if the car must jump to the new position instead of driving there.
static bool MustBePlacedAtOnce(const NetworkIdentity& racer, Vector3 oldPosition, float secondsSinceLastRecord) {
    constexpr float maxSilence = 2;           // seconds without a record
    constexpr float maxDistance = 75;         // metres
    constexpr float maxBackwardDistance = 10; // metres; a longer jump backwards means that the car was put back onto the track
    const bool wasPutBack = Dot(racer._pos - oldPosition, racer.prediction.Direction()) < -maxBackwardDistance;
    const float distance = GameManager::DistanceBetweenTwoVectorsXZ(racer._car->transform.Position(), racer._pos);
    return secondsSinceLastRecord > maxSilence || wasPutBack || distance > maxDistance;
}

// Returns the average time from sending a record to using it here, in seconds. Each client's ping is the time to the server and back, in milliseconds.
static float EstimateNetworkDelay(int opponentPing) {
    constexpr float maxDelay = 0.45f; // seconds; after a longer time, the prediction would often be wrong
    const float bothPings = (float(opponentPing) + float(GameManager::instance->currentAveragePing)) / 1000;
    const float waitForNextFrame = Time::RealDelta() / 2;
    return Clamp(bothPings / 2 + waitForNextFrame, 0.0f, maxDelay);
}

bool MultiplayerPlayersController::ApplyRecord(NetworkIdentity& racer, const PositionRecord& record) {
    // When a player loses the connection while driving, the server repeats their last record. Their car must not drive back to it.
    const bool isRepeated = record.position == racer._pos && record.rotation == racer._rot && record.speed == racer._actualSpeed;
    if (isRepeated && record.speed > 0 && racer.startTime > 0) return false;

    CarControlBase& car = *racer._carControlBase;
    const double now = Time::RealNow();
    const float secondsSinceLastRecord = float(now - racer.startTime);
    const Vector3 oldPosition = racer._pos, oldRotation = racer._rot;
    const float oldSpeed = car.speed, newSpeed = record.speed;
    racer._pos = record.position;
    racer._rot = record.rotation;
    racer._actualSpeed = car.speed = newSpeed;
    const Vector3 localMovement = Quaternion::FromEuler(oldRotation).Inverse() * (racer._pos - oldPosition);
    const float yawRate = std::abs(DeltaAngle(oldRotation.y, racer._rot.y)) / UPDATE_POS_SYNC_TIME;
    EstimatePedalsAndDrift(racer, localMovement, oldSpeed, newSpeed, yawRate);
    racer.SwitchBrakeLight(car.accel <= 0); // also for a car that reverses or has stopped

    const float exactSpeed = newSpeed > 0 ? newSpeed + 0.5f : 0; // on average; the records only contain whole km/h, which are rounded down
    const OpponentPath::CarState state{.position = racer._pos, .rotation = racer._rot, .speed = exactSpeed / 3.6f};
    const float networkDelay = EstimateNetworkDelay(record.ping.value_or(0));
    const bool isPlacedAtOnce = MustBePlacedAtOnce(racer, oldPosition, secondsSinceLastRecord);
    if (isPlacedAtOnce) {
        racer.prediction.PlaceAtOnce(state, networkDelay, racer._car->transform);
        racer.driftIntensity = 0;
    } else {
        racer.prediction.AddRecord(state, networkDelay, racer._car->transform);
    }
    if (newSpeed > 0) racer.smoothTime = racer.opponentCarMovementSyncExtraDelayFactor * UPDATE_POS_SYNC_TIME;
    if (racer.skidMarks) racer.skidMarks->driftIntensity = racer.driftIntensity;
    car.isDrifting = racer.driftIntensity > 0;
    constexpr float turnRateAtFullSteer = 125; // degrees per second
    racer.targetSteer = Clamp(racer.prediction.TurnRate() / turnRateAtFullSteer, -1.0f, 1.0f);
    racer.startTime = now;
    return isPlacedAtOnce;
}

void MultiplayerPlayersController::PlaceAtRecord(NetworkIdentity& racer) {
    racer.ResetToStandstill(racer._pos, racer._rot);
    racer._car->transform.SetPose(racer._pos, Quaternion::FromEuler(racer._rot));
}

// ---- name plates above the opponents ----

namespace {

// The name plate and the health bar above an opponent's car, as they appear on the screen.
struct NamePlate {
    NetworkIdentity* racer;
    float distance; // metres from the camera to the car
    bool isAhead;   // true if the plate is in front of the camera
    Vector2 centre; // pixels
    Vector2 size;   // pixels

    // Returns true if this plate covers the other one. `sizeFactor` enlarges or shrinks both plates for this test.
    bool Covers(const NamePlate& other, float sizeFactor) const {
        const Vector2 gap = centre - other.centre;
        const Vector2 minGap = (size + other.size) * (sizeFactor / 2);
        return isAhead && std::abs(gap.x) < minGap.x && std::abs(gap.y) < minGap.y;
    }
};

// Scales an opponent's name plate and health bar, and returns the scale. They stay legible from afar, but don't block the view close by.
float ScaleNamePlate(NetworkIdentity& racer, const Camera& camera) {
    Transform& plate = racer._nameTransform->transform;
    constexpr float minDepth = 0.1f;   // metres; the depth of a car beside the camera is almost 0
    constexpr float depthAtScale1 = 9; // metres
    constexpr float maxScale = 7;
    const float depth = std::max(camera.WorldToScreen(plate.Position()).z, minDepth); // metres in front of the camera
    const float scale = std::min(depth / depthAtScale1, maxScale);
    plate.SetLocalScale(scale);
    if (racer.healthBarHandler) {
        constexpr float heightAbovePlate = 0.95f; // metres at scale 1; the space below the plate is needed for a weapon's crosshair
        racer.healthBarHandler->transform.SetLocalScale(scale);
        racer.healthBarHandler->transform.SetLocalPosition(plate.LocalPosition() + Vector3{0, heightAbovePlate * scale, 0});
    }
    return scale;
}

NamePlate MeasureNamePlate(NetworkIdentity& racer, const Camera& camera, float scale) {
    constexpr float width = 1.8f, height = 1.15f; // metres at scale 1
    const Vector3 bottomPosition = racer._nameTransform->transform.Position();
    const Vector3 bottom = camera.WorldToScreen(bottomPosition);
    const Vector3 top = camera.WorldToScreen(bottomPosition + Vector3{0, height * scale, 0});
    const float heightInPixels = std::abs(top.y - bottom.y);
    return {
        .racer = &racer,
        .distance = Distance(camera.transform.Position(), racer._car->transform.Position()),
        .isAhead = bottom.z > 0,
        .centre = {bottom.x, (bottom.y + top.y) / 2},
        .size = {heightInPixels * width / height, heightInPixels},
    };
}

// Returns true if the opponent is between the camera and the car that the camera follows. Their name plate would float over the road ahead.
bool IsBehindFollowedCar(const NetworkIdentity& racer, const CameraControls& camera) {
    if (!camera.car) return false;
    const auto depthOf = [&](const SceneObject& car) { return camera.cam->WorldToScreen(car.transform.Position()).z; }; // metres in front of the camera
    const float minDistance = racer._nameTransform->IsActiveSelf() ? 1.5f : 1.0f; // metres; two values, so that the plate doesn't flicker
    return depthOf(*racer._car) < depthOf(*camera.car) - minDistance;
}

// Shows the name plates of the opponents. Where plates would overlap, only the nearest one is shown.
// `watchedCar` is the car that the camera follows after the finish, or null. The screen already shows the name of its racer.
void ShowNamePlates(const std::vector<NetworkIdentity*>& opponents, const CarControlBase* watchedCar) {
    const CameraControls* camera = CameraControls::instance;
    if (!camera || !camera->cam) return;
    std::vector<NamePlate> plates;
    for (NetworkIdentity* racer : opponents) {
        const float scale = ScaleNamePlate(*racer, *camera->cam);
        plates.push_back(MeasureNamePlate(*racer, *camera->cam, scale));
    }
    std::ranges::sort(plates, {}, &NamePlate::distance);

    constexpr float maxDistance = 250; // metres
    const bool canShowPlates = GameManager::IsRaceUnderWay() && GameManager::_gameStatus != GameStatus::RaceCountDown;
    std::vector<const NamePlate*> shownPlates;
    for (const NamePlate& plate : plates) {
        SceneObject& plateObject = *plate.racer->_nameTransform;
        const float sizeFactor = plateObject.IsActiveSelf() ? 0.8f : 1.1f; // two values, so that a plate beside another one doesn't flicker
        const bool isCovered = std::ranges::any_of(shownPlates, [&](const NamePlate* nearerPlate) { return nearerPlate->Covers(plate, sizeFactor); });
        const bool isWatched = watchedCar && plate.racer->_carControlBase.Get() == watchedCar;
        const bool mustHide = plate.distance >= maxDistance || IsBehindFollowedCar(*plate.racer, *camera);
        if (canShowPlates || mustHide) plateObject.SetActive(!mustHide && !isCovered && !isWatched);
        if (plate.racer->healthBarHandler) plate.racer->healthBarHandler->object.SetActive(plateObject.IsActiveSelf());
        if (plateObject.IsActiveSelf()) shownPlates.push_back(&plate);
    }
}

} // namespace

// ---- moving the opponents ----

void MultiplayerPlayersController::MoveOpponents() {
    for (const auto& [jo, racer] : _playersNetwork) {
        if (jo == playerJoinOrder || !racer->_car || !racer->_carControlBase) continue;
        MoveOpponent(*racer);
        UpdateOpponentEffects(*racer);
    }
    areNamePlatesOutdated = true;
}

// Called after the camera has moved. With the camera's old position, the plate of a car beside the player would change its size all the time.
void MultiplayerPlayersController::UpdateNamePlates() {
    if (!areNamePlatesOutdated) return;
    areNamePlatesOutdated = false;
    std::vector<NetworkIdentity*> opponentsWithPlates;
    for (const auto& [jo, racer] : _playersNetwork)
        if (jo != playerJoinOrder && racer->_car && racer->_nameTransform) opponentsWithPlates.push_back(racer.get());
    ShowNamePlates(opponentsWithPlates, spectatingPlayerCarControl.Get());
}

void MultiplayerPlayersController::MoveOpponent(NetworkIdentity& racer) {
    CarControlBase& car = *racer._carControlBase;
    Transform& carTransform = racer._car->transform;
    car.speed = racer._actualSpeed;
    const float secondsSinceRecord = float(Time::RealNow() - racer.startTime);

    // The opponent has stopped, but the car on this client has not arrived yet.
    const float distanceToRecord = GameManager::DistanceBetweenTwoVectorsXZ(carTransform.Position(), racer._pos);
    const bool mustCatchUp = distanceToRecord > 0.1f && car.speed < 1;
    if (mustCatchUp) {
        constexpr float maxDrivingDistance = 7;    // metres
        constexpr float drivingSpeed = 15;         // km/h
        constexpr float delayBeforePlacing = 0.5f; // seconds; until then, the car may still arrive by itself
        if (distanceToRecord < maxDrivingDistance) {
            car.speed = drivingSpeed;
            const bool isStillFast = racer._vel.Length() > drivingSpeed / 3.6f; // a long smooth time would let the car pass the record
            if (!isStillFast) racer.smoothTime = distanceToRecord / (drivingSpeed / 3.6f) * racer.opponentCarMovementSyncExtraDelayFactor;
        } else if (secondsSinceRecord > delayBeforePlacing) {
            PlaceAtRecord(racer);
            return;
        }
    }
    racer.prediction.Move(carTransform, racer.smoothTime);
    racer._vel = racer.prediction.Velocity();
    racer._rotVel = racer.prediction.AngularVelocity();
    car.myRigidbody->kinematicVelocity = racer._vel;
    car.steer = MoveTowards(car.steer, racer.targetSteer, 2 * Time::Delta());
}

// ---- wheels and effects of the opponents' cars ----

void MultiplayerPlayersController::UpdateOpponentEffects(NetworkIdentity& racer) {
    const CameraControls* camera = CameraControls::instance;
    if (!camera) return;
    CarControlBase& car = *racer._carControlBase;
    const Vector3 carPosition = car.transform.Position();
    const float distance = Distance(camera->transform.Position(), carPosition);
    constexpr float detailDistance = 25; // metres
    constexpr float maxDistance = 100;   // metres
    constexpr float minDepth = -5;       // metres; a car that is a little behind the camera still needs its effects
    const bool isInView = camera->transform.ToLocalPoint(carPosition).z > minDepth && distance < maxDistance;
    float smokeIntensity = 0;
    if (isInView) {
        if (distance < detailDistance) TurnWheels(racer);
        UpdateGroundContact(racer);
        smokeIntensity = racer.driftIntensity * 0.5f;
    }
    FadeNearOpponent(racer); // also for a car far away, which may have been close and transparent a moment ago
    if (!car.gVfx) return;
    constexpr float speedOfFullSmoke = 187, speedOfFullTrails = 165; // km/h
    car.gVfx->TyreSmoke(car.floor, smokeIntensity, TyreSmokeKind::drift, car.speed / speedOfFullSmoke);
    car.gVfx->CarTrails(car.speed / speedOfFullTrails);
}

void MultiplayerPlayersController::TurnWheels(const NetworkIdentity& racer) {
    const CarControlBase& car = *racer._carControlBase;
    constexpr float maxTurnsPerSecond = 3; // a faster wheel would seem to turn backwards
    const float turnsPerSecond = std::min(car.speed / 3.6f / racer.wheelCircumference, maxTurnsPerSecond);
    const bool isReversing = racer._car->transform.ToLocalDirection(racer.prediction.Direction()).z < 0;
    const float degrees = turnsPerSecond * 360 * Time::Delta() * (isReversing ? -1 : 1);
    for (size_t wheel = 0; wheel < 4; ++wheel) {
        const bool isRightWheel = wheel % 2 == 0; // the wheel models on the left and right face opposite ways
        SceneObject* rim = racer._wheelReferences.rotatingObjects[wheel];
        if (rim) rim->transform.Rotate({isRightWheel ? -degrees : degrees, 0, 0});
    }
    const float steerAngle = car.steer * 25; // degrees
    if (SceneObject* frontRight = racer._wheelReferences.parent[2]) frontRight->transform.SetLocalEuler({0, steerAngle + 180, 0});
    if (SceneObject* frontLeft = racer._wheelReferences.parent[3]) frontLeft->transform.SetLocalEuler({180, steerAngle, 0});
}

void MultiplayerPlayersController::UpdateGroundContact(NetworkIdentity& racer) {
    CarControlBase& car = *racer._carControlBase;
    bool isGrounded = false;
    for (const WheelComponent& wheel : racer._wheelComponents) {
        wheel.PlaceModel();
        const bool isFirstOnGround = !isGrounded && wheel.collider && wheel.collider->IsGrounded();
        if (!isFirstOnGround) continue;
        isGrounded = true;
        car.hit = *wheel.collider->GroundContact();
        uint8_t contact = 0;
        car.GroundCollision_FloorCheck(contact, true);
        if (car._floorTypeUpdate) car._floorTypeUpdate(car.floor);
    }
    car.isAirborne = !isGrounded;
    if (isGrounded) {
        if (car.airborneTimer > 0) car.prevAirBorneTime = car.airborneTimer;
        car.airborneTimer = 0;
    } else {
        car.airborneTimer += Time::Delta();
    }
}

// Makes an opponent's car transparent while it is close to the car that the camera follows. Otherwise, it would block the view.
void MultiplayerPlayersController::FadeNearOpponent(NetworkIdentity& racer) const {
    if (!_car || racer.isInvisible) return;
    constexpr float fadeDistance = 8;   // metres at which the car begins to fade
    constexpr float minDistance = 0.8f; // metres at which the car stops fading
    const CarControlBase* followedCar = spectatingPlayerCarControl ? spectatingPlayerCarControl.Get() : _car.Get();
    const bool isFollowed = racer._carControlBase.Get() == followedCar;
    const float distance = GameManager::DistanceBetweenTwoVectorsXZ(followedCar->transform.Position(), racer._car->transform.Position());
    if (distance >= fadeDistance || isFollowed) return racer.EndGhostMode();
    racer.StartGhostMode();
    for (const NetworkIdentity::GhostMaterial& part : racer._rendMats) part.SetAlpha(part.colour.a * std::max(distance, minDistance) / fadeDistance);
}

// ---- returning to a race ----

// Puts the local car back to where it was when the player left the race. The record has the same fields as `PositionRecord`, but position and
// rotation are in metres and degrees.
void MultiplayerPlayersController::UpdatePlayerCarPosition(const std::string& record) {
    Vector3 position, rotation;
    int trackPoint = -1;
    const int readValues = std::sscanf(record.c_str(), "%*d|%f,%f,%f|%f,%f,%f|%*[^|]|%d", &position.x, &position.y, &position.z, &rotation.x, &rotation.y,
                                       &rotation.z, &trackPoint);
    const bool isValid = readValues == 7 && position.IsFinite() && rotation.IsFinite() && trackPoint >= 0;
    if (!isValid) {
        LogWarning("Ignored an invalid position for the return to the race.");
        return;
    }
    if (!_car || !trackManager) return;
    const bool isOnTrack = trackManager->IsCarInitialPositionIsInTrack(trackPoint, _car->object, position);
    if (!isOnTrack) return; // IsCarInitialPositionIsInTrack has placed the car on the track
    _car->myRigidbody->Stop();
    _car->myRigidbody->Teleport(position, Quaternion::FromEuler(rotation));
}

} // namespace zento
