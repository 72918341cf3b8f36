#include "engine/time/Time.h"
#include "game/combat/PowerupManager.h"
#include "game/combat/Powerups.h"
#include "game/core/GameManager.h"
#include "game/core/LoggerUtils.h"
#include "game/drivers/TrafficCarManager.h"
#include "game/multiplayer/MultiplayerPlayersController.h"
#include "game/multiplayer/MySocketManager.h"

#include <algorithm>

// The messages that the clients exchange while they are racing.
namespace zento {

void MySocketManager::ListenUpdatePositionEvent() {
    if (!_socket) return;
    Socket& socket = *_socket;
    for (const Name event : {EVENT_UPDATEPOSITION, EVENT_UPDATEPOSITION_ELIMINATION, EVENT_OPPONENT_STARTED_RACE, EVENT_POWERUP, EVENT_POLICETARGET,
                             EVENT_I_CAR_FX, EVENT_EMOJI, EVENT_WEAPON_FIRED, EVENT_WEAPON_IMPACT, EVENT_RESPAWN})
        socket.Off(event);
    // Wraps a handler that needs the controller of the race. Without a race, the message is ignored.
    const auto toRace = [](auto action) {
        return [action](auto&&... values) {
            if (MultiplayerPlayersController* players = MultiplayerPlayersController::instance) action(*players, std::forward<decltype(values)>(values)...);
        };
    };
    using Race = MultiplayerPlayersController;
    socket.On(EVENT_UPDATEPOSITION, To(&MySocketManager::OnPositions));
    socket.On(EVENT_UPDATEPOSITION_ELIMINATION, To(&MySocketManager::OnPositionsElimination));
    socket.On(EVENT_POWERUP, To(&MySocketManager::OnOpponentPowerUp));
    socket.On(EVENT_OPPONENT_STARTED_RACE, std::function<void(int)>(toRace([this](Race& race, int joinOrder) {
                  LoggerUtils::Log(&object, {"Opponent Started Race :: ", joinOrder});
                  race.checkAndPushUserPositionAfterRaceComplete_Delay();
              })));
    socket.On(EVENT_POLICETARGET, [this](int policeId, int joinOrder, float maxSpeed) {
        LoggerUtils::Log(&object, {"updatePolicetarget :: ", policeId, joinOrder, maxSpeed});
        if (TrafficCarManager* traffic = TrafficCarManager::instance) traffic->AssignPoliceAndChaseTarget(policeId, joinOrder, maxSpeed);
    });
    socket.On(EVENT_I_CAR_FX, std::function<void(int, int, int)>(toRace([this](Race& race, int joinOrder, int kind, int isOn) {
                  LoggerUtils::Log(&object, {"updateImmortalCarFX :: ", joinOrder, kind, isOn});
                  race.OpponentImmortalCarFX(joinOrder, kind, isOn);
              })));
    socket.On(EVENT_EMOJI, std::function<void(int, int)>(toRace([](Race& race, int joinOrder, int emoji) { race.tauntEmojis.Raise(joinOrder, emoji); })));
    socket.On(EVENT_WEAPON_FIRED, std::function<void(int, std::string)>(
                                      toRace([](Race& race, int joinOrder, const std::string& data) { race.OnReceiveWeaponFire(joinOrder, Split(data)); })));
    socket.On(EVENT_WEAPON_IMPACT,
              std::function<void(int, float)>(toRace([](Race& race, int joinOrder, float health) { race.OnReceiveWeaponImpact(joinOrder, health); })));
    socket.On(EVENT_RESPAWN,
              std::function<void(int, float)>(toRace([](Race& race, int joinOrder, float health) { race.ShowCarShieldEffect(joinOrder, health); })));
}

// ---- positions ----

void MySocketManager::SendPositionData(const std::string& record) { SendVolatile(EVENT_UPDATEPOSITION, {record}); }
void MySocketManager::SendPositionDataElimination(const std::string& record, float distance) {
    SendVolatile(EVENT_UPDATEPOSITION_ELIMINATION, {record, distance});
}

void MySocketManager::OnPositions(const std::string& record) {
    if (MultiplayerPlayersController* players = MultiplayerPlayersController::instance) players->OnReceivePositionsData(Split(record), nullptr);
}
void MySocketManager::OnPositionsElimination(const std::string& record, const std::vector<float>& distances) {
    if (MultiplayerPlayersController* players = MultiplayerPlayersController::instance) players->OnReceivePositionsData(Split(record), &distances);
}

// ---- power-ups and weapons ----

void MySocketManager::EmitOnPowerUpCollection(PowerUpType type, int listIndex, int slotId) {
    const char* name = NamesOf(type)[size_t(type)].name;
    LoggerUtils::Log(&object, {"Send PowerUp :: ", name, listIndex, slotId});
    Send(EVENT_POWERUP, {name, listIndex, slotId}, [](int granted) {
        PowerupManager* powerUps = PowerupManager::instance;
        if (granted >= 0 && powerUps) powerUps->OnPlayerCollectPowerUpMultiplayer(granted);
    });
}

void MySocketManager::OnOpponentPowerUp(int joinOrder, int listIndex, const std::string& type, int slotId) {
    const std::optional<int> known = EnumValue(NamesOf(PowerUpType{}), type);
    if (GameManager::_gameStatus == GameStatus::Result || !known) return;
    LoggerUtils::Log(&object, {"Opponent powerUp :: ", joinOrder, type, slotId});
    if (MultiplayerPlayersController* players = MultiplayerPlayersController::instance)
        players->OnOpponentCollectedPowerUp(listIndex, joinOrder, PowerUpType(*known), slotId);
}

// Shots and hits don't count while this client is disconnected: the other players can't see its car and would be hit out of nowhere.
void MySocketManager::EmitOnWeaponFire(const std::string& data) {
    if (isUserDisconnected()) return;
    Send(EVENT_WEAPON_EMIT, {data}, [](const std::string& json) {
        WeaponProperties weapon;
        MultiplayerPlayersController* players = MultiplayerPlayersController::instance;
        if (players && ReadRecord(ParseJson(json).value, weapon, "weapon_emit")) players->ValidataWeaponData(weapon.b_inmag, weapon.avl_ammo);
    });
}
void MySocketManager::EmitOnWeaponImpact(const std::string& playerId) {
    if (!isUserDisconnected()) Send(EVENT_WEAPON_IMPACT, {playerId});
}

// ---- other actions of a car ----

void MySocketManager::EmitPoliceTarget(int policeId, int joinOrder, float maxSpeed) { Send(EVENT_POLICETARGET, {policeId, joinOrder, maxSpeed}); }
void MySocketManager::EmitICarFX(int kind, int isOn) { Send(EVENT_I_CAR_FX, {kind, isOn}); }
void MySocketManager::EmitEmojiData(int emojiId) { Send(EVENT_EMOJI, {emojiId}); }
void MySocketManager::EmitGeneralMessage(const std::string& message) { Send(EVENT_GENERAL_MESSAGE, {player_JoinOrder, message}); }
void MySocketManager::SendOpponentCloseConnectionEvent(int joinOrder) { Send(EVENT_CLOSED_CONNECTION, {joinOrder}); }
void MySocketManager::SendAbilityUsageData(const std::string& data) {
    Send(EVENT_ABILITY_USAGE, {player_JoinOrder, data}, [](int) {});
}

// ---- progress in the race ----

void MySocketManager::EmitExtraScorePercentages(float drift, float airborne, float nearMiss, int trackPointIndex) {
    const GameManager& game = *GameManager::instance;
    const std::array<float, 6> score{drift, airborne, nearMiss, float(trackPointIndex), game.bodyDamage, game.tyreDamage};
    if (std::exchange(previousExtraScore, score) == score) return;
    Send(EVENT_EXTRASCORE, {drift, airborne, nearMiss, trackPointIndex, game.bodyDamage, game.tyreDamage});
}

void MySocketManager::EmitMissionsSync(const std::string& json, Action onAcknowledged) {
    LoggerUtils::Log(&object, {"Missions Server Sync :: ", json});
    Send(EVENT_MISSIONS_SYNC, {json}, [onAcknowledged](int) {
        if (onAcknowledged) onAcknowledged();
    });
}

void MySocketManager::EmitFinalAchievementData(const std::string& json) { Send(EVENT_ACHIEVEMENTS, {json}); }

// `currentLap` is the lap that is just starting.
void MySocketManager::EmitAfterLapCompletion(int currentLap) {
    const std::vector<int>& times = GameManager::instance->lapsCompletedTime;
    const size_t finished = size_t(std::max(currentLap - 2, 0));
    lapCompletionAckReceived = false;
    LoggerUtils::Log(&object, {"EmitAfterLapCompletion", currentLap});
    Send(EVENT_LAPCOMPLETION, {currentLap, finished < times.size() ? times[finished] : 0}, [this](int) {
        lapCompletionAckReceived = true;
        LoggerUtils::Log(&object, {"Lap completion acknowledged"});
    });
}

// The server passes the traffic on to racers who come back to the race. It gets no answer if there is no traffic.
void MySocketManager::OnTrafficRequested(const Value&, const SocketReply& reply) {
    LoggerUtils::Log(&object, {"Traffic Data Requested"});
    const TrafficCarManager* traffic = TrafficCarManager::instance;
    trafficSendData.d = traffic ? traffic->GetTrafficCurrentPositionData() : std::vector<std::string>();
    if (trafficSendData.d.empty()) return;
    LoggerUtils::Log(&object, {"Traffic Data Sent :: ", WriteRecord(trafficSendData.d)});
    reply(trafficSendData);
    trafficSendData.d.clear();
}

} // namespace zento
