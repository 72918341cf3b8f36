/*
 * Links the socket's race messages with the race scene, in both directions. Handlers bound by
 * ListenUpdatePositionEvent unpack what arrives and pass it to the players controller or the
 * traffic manager, and drop it if that object doesn't exist. In the other direction, the Emit and
 * Send functions pack their arguments into an event, and some add a callback that runs when the
 * server answers. Two members outlive a single call: the last score sent, which holds back
 * repeats, and the lap acknowledgement flag, which the reconnection code reads to decide whether
 * the lap must be reported again.
 */
#include "engine/time/Time.h"
#include "game/combat/pickups/PowerupManager.h"
#include "game/combat/pickups/Powerups.h"
#include "game/core/GameManager.h"
#include "game/core/LoggerUtils.h"
#include "game/drivers/TrafficCarManager.h"
#include "game/multiplayer/MultiplayerPlayersController.h"
#include "game/multiplayer/MySocketManager.h"

#include <algorithm>

// The messages of a running race. They go through the race server, which passes most of them on to the other clients.
namespace zento {

// Returns null outside the race scene.
static MultiplayerPlayersController* PlayersController() { return MultiplayerPlayersController::instance; }

// Does nothing without a socket. ShowResultOfRace calls this again right after it has removed the
// socket's handlers, so messages from opponents who are still driving keep arriving behind the
// result.
void MySocketManager::ListenUpdatePositionEvent() {
    if (!_socket) return;
    Socket& socket = *_socket;
    // This function can be called more than once in a race. Each message must have only one handler.
    for (const Name event : {EVENT_UPDATEPOSITION, EVENT_UPDATEPOSITION_ELIMINATION, EVENT_OPPONENT_STARTED_RACE, EVENT_POWERUP, EVENT_POLICETARGET,
                             EVENT_I_CAR_FX, EVENT_EMOJI, EVENT_WEAPON_FIRED, EVENT_WEAPON_IMPACT, EVENT_RESPAWN})
        socket.Off(event);
    // An event that gets a handler here must also be in the list above. Otherwise, a second call
    // would leave it with two handlers, and each message would be processed twice.
    socket.On(EVENT_UPDATEPOSITION, Bind(&MySocketManager::OnOpponentPosition));
    socket.On(EVENT_UPDATEPOSITION_ELIMINATION, Bind(&MySocketManager::OnOpponentPositionInElimination));
    socket.On(EVENT_POWERUP, Bind(&MySocketManager::OnOpponentPowerUp));
    socket.On(EVENT_OPPONENT_STARTED_RACE, Bind(&MySocketManager::OnOpponentStarted));
    socket.On(EVENT_POLICETARGET, Bind(&MySocketManager::OnPoliceTarget));
    socket.On(EVENT_I_CAR_FX, Bind(&MySocketManager::OnOpponentCarEffect));
    socket.On(EVENT_EMOJI, Bind(&MySocketManager::OnEmoji));
    socket.On(EVENT_WEAPON_FIRED, Bind(&MySocketManager::OnOpponentFired));
    socket.On(EVENT_WEAPON_IMPACT, Bind(&MySocketManager::OnCarHit));
    socket.On(EVENT_RESPAWN, Bind(&MySocketManager::OnCarRespawned));
}

// ---- positions ----

void MySocketManager::SendPositionData(const std::string& record) { SendVolatile(EVENT_UPDATEPOSITION, {record}); }
// Sends one distance, that of the local car, while the handler for the same event receives a list
// of distances.
void MySocketManager::SendPositionDataElimination(const std::string& record, float distance) {
    SendVolatile(EVENT_UPDATEPOSITION_ELIMINATION, {record, distance});
}

// The null pointer tells the controller that this message came without distances, unlike the
// elimination variant below.
void MySocketManager::OnOpponentPosition(const std::string& record) {
    if (PlayersController()) PlayersController()->OnReceivePositionsData(SplitFields(record), nullptr);
}
// The controller gets a pointer to this handler's argument, so the pointer must not be kept after
// the call.
void MySocketManager::OnOpponentPositionInElimination(const std::string& record, const std::vector<float>& distances) {
    if (PlayersController()) PlayersController()->OnReceivePositionsData(SplitFields(record), &distances);
}

void MySocketManager::OnOpponentStarted(int joinOrder) {
    if (!PlayersController()) return;
    LoggerUtils::Log(&object, {"Opponent Started Race :: ", joinOrder});
    PlayersController()->checkAndPushUserPositionAfterRaceComplete_Delay();
}

// ---- power-ups and weapons ----

void MySocketManager::EmitOnPowerUpCollection(PowerUpType type, int listIndex, int slotId) {
    // The enum value is the index into the name table, so the table must be in the order of the
    // enum. The message carries the name, which OnOpponentPowerUp converts back to a value.
    const char* typeName = NamesOf(type)[size_t(type)].name;
    LoggerUtils::Log(&object, {"Send PowerUp :: ", typeName, listIndex, slotId});
    // `grantedIndex` is negative if the player doesn't get the power-up, for example because another racer was faster.
    const auto onAnswer = [](int grantedIndex) {
        // Looked up when the answer arrives, because the race scene may have gone since the
        // message was sent. Index 0 is a valid grant.
        PowerupManager* powerUps = PowerupManager::instance;
        if (grantedIndex >= 0 && powerUps) powerUps->OnPlayerCollectPowerUpMultiplayer(grantedIndex);
    };
    Send(EVENT_POWERUP, {typeName, listIndex, slotId}, onAnswer);
}

void MySocketManager::OnOpponentPowerUp(int joinOrder, int listIndex, const std::string& type, int slotId) {
    const std::optional<int> typeNumber = EnumValue(NamesOf(PowerUpType{}), type);
    // Handlers are bound again after the result, so pick-ups have to be stopped here. A type name
    // that this client doesn't know has no value and is dropped too.
    if (GameManager::_gameStatus == GameStatus::Result || !typeNumber) return;
    LoggerUtils::Log(&object, {"Opponent powerUp :: ", joinOrder, type, slotId});
    if (PlayersController()) PlayersController()->OnOpponentCollectedPowerUp(listIndex, joinOrder, PowerUpType(*typeNumber), slotId);
}

// While this client is disconnected, its shots and hits don't count. The opponents can't see its car and would be hit out of nowhere.
void MySocketManager::EmitOnWeaponFire(const std::string& data) {
    if (isUserDisconnected()) return;
    const auto onAnswer = [](const std::string& json) {
        WeaponProperties weapon;
        // The controller is checked first, so an answer that arrives after the scene has gone
        // isn't even parsed. An unreadable answer is dropped, and the ammunition stays as it is.
        const bool isReadable = PlayersController() && ReadRecord(ParseJson(json).value, weapon, "weapon_emit");
        if (isReadable) PlayersController()->ValidataWeaponData(weapon.b_inmag, weapon.avl_ammo);
    };
    Send(EVENT_WEAPON_EMIT, {data}, onAnswer);
}
// Names only the car that was hit. The health that OnCarHit receives under the same event is not
// calculated here.
void MySocketManager::EmitOnWeaponImpact(const std::string& playerId) {
    if (!isUserDisconnected()) Send(EVENT_WEAPON_IMPACT, {playerId});
}

void MySocketManager::OnOpponentFired(int joinOrder, const std::string& data) {
    if (PlayersController()) PlayersController()->OnReceiveWeaponFire(joinOrder, SplitFields(data));
}
void MySocketManager::OnCarHit(int joinOrder, float health) {
    if (PlayersController()) PlayersController()->OnReceiveWeaponImpact(joinOrder, health);
}
void MySocketManager::OnCarRespawned(int joinOrder, float health) {
    if (PlayersController()) PlayersController()->ShowCarShieldEffect(joinOrder, health);
}

// ---- other actions ----

void MySocketManager::EmitPoliceTarget(int policeId, int joinOrder, float maxSpeed) { Send(EVENT_POLICETARGET, {policeId, joinOrder, maxSpeed}); }
// Neither this message nor the emoji contains the sender's join order, although their handlers
// receive one as the first value. It is added on the way.
void MySocketManager::EmitICarFX(int kind, int isOn) { Send(EVENT_I_CAR_FX, {kind, isOn}); }
void MySocketManager::EmitEmojiData(int emojiId) { Send(EVENT_EMOJI, {emojiId}); }
void MySocketManager::EmitGeneralMessage(const std::string& message) { Send(EVENT_GENERAL_MESSAGE, {player_JoinOrder, message}); }
void MySocketManager::SendOpponentCloseConnectionEvent(int joinOrder) { Send(EVENT_CLOSED_CONNECTION, {joinOrder}); }
void MySocketManager::SendAbilityUsageData(const std::string& data) {
    Send(EVENT_ABILITY_USAGE, {player_JoinOrder, data}, [](int) {});
}

void MySocketManager::OnPoliceTarget(int policeId, int joinOrder, float maxSpeed) {
    LoggerUtils::Log(&object, {"updatePolicetarget :: ", policeId, joinOrder, maxSpeed});
    if (TrafficCarManager* traffic = TrafficCarManager::instance) traffic->AssignPoliceAndChaseTarget(policeId, joinOrder, maxSpeed);
}
void MySocketManager::OnOpponentCarEffect(int joinOrder, int kind, int isOn) {
    if (!PlayersController()) return;
    LoggerUtils::Log(&object, {"updateImmortalCarFX :: ", joinOrder, kind, isOn});
    PlayersController()->OpponentImmortalCarFX(joinOrder, kind, isOn);
}
void MySocketManager::OnEmoji(int joinOrder, int emojiId) {
    if (PlayersController()) PlayersController()->tauntEmojis.Raise(joinOrder, emojiId);
}

// ---- the player's progress ----

void MySocketManager::EmitExtraScorePercentages(float drift, float airborne, float nearMiss, int trackPointIndex) {
    const GameManager& game = *GameManager::instance;
    const std::array<float, 6> score{drift, airborne, nearMiss, float(trackPointIndex), game.bodyDamage, game.tyreDamage};
    // Skips the message only if all six values are unchanged. With the same scores and damage, a
    // second call at track point 42 sends nothing, but a call at point 43 does.
    if (score == previousExtraScore) return;
    previousExtraScore = score;
    Send(EVENT_EXTRASCORE, {drift, airborne, nearMiss, trackPointIndex, game.bodyDamage, game.tyreDamage});
}

void MySocketManager::EmitMissionsSync(const std::string& json, Action onAcknowledged) {
    LoggerUtils::Log(&object, {"Missions Server Sync :: ", json});
    Send(EVENT_MISSIONS_SYNC, {json}, [onAcknowledged](int) {
        // The callback may be empty: EmitToServerAfterRaceComplete passes none after an
        // elimination race.
        if (onAcknowledged) onAcknowledged();
    });
}

void MySocketManager::EmitFinalAchievementData(const std::string& json) { Send(EVENT_ACHIEVEMENTS, {json}); }

void MySocketManager::EmitAfterLapCompletion(int currentLap) {
    const std::vector<int>& lapTimes = GameManager::instance->lapsCompletedTime;
    const size_t completedLapIndex = size_t(std::max(currentLap - 2, 0)); // laps count from 1, and `currentLap` has just begun
    // If `currentLap` is 3, the index is 1, which is the time of lap 2. If it is 1, the index is
    // held at 0 instead of becoming negative. A time that isn't recorded yet is sent as 0.
    const int lapTime = completedLapIndex < lapTimes.size() ? lapTimes[completedLapIndex] : 0;
    // Stays false until the server answers. If the connection is lost before that,
    // OnReconnectAcknowledged sees the flag and calls this function again with the lap that is
    // current by then.
    lapCompletionAckReceived = false;
    LoggerUtils::Log(&object, {"EmitAfterLapCompletion", currentLap});
    Send(EVENT_LAPCOMPLETION, {currentLap, lapTime}, [this](int) {
        lapCompletionAckReceived = true;
        LoggerUtils::Log(&object, {"Lap completion acknowledged"});
    });
}

// ---- traffic ----

// A racer who returns to the race has to see the traffic in the same places as the other racers. The server therefore asks this client for the
// positions. Without traffic, the client doesn't answer.
void MySocketManager::OnTrafficRequested(const Value&, const SocketReply& reply) {
    LoggerUtils::Log(&object, {"Traffic Data Requested"});
    const TrafficCarManager* traffic = TrafficCarManager::instance;
    trafficSendData.d = traffic ? traffic->GetTrafficCurrentPositionData() : std::vector<std::string>();
    if (trafficSendData.d.empty()) return;
    LoggerUtils::Log(&object, {"Traffic Data Sent :: ", WriteRecord(trafficSendData.d)});
    reply(trafficSendData);
    // Clear the list only after the reply, which is made from this member.
    trafficSendData.d.clear();
}

} // namespace zento
