#pragma once
#include "game/Game.h"
#include "game/core/RaceState.h"
#include "game/multiplayer/RaceRecords.h"

#include <map>

namespace zento {

class Powerups;
class SlotReferenceContainer;

// All pickups of a race: places them on the track's slots, shows those near the camera, and keeps what acts on the local car.
class PowerupManager : public Component {
public:
    static inline Ref<PowerupManager> instance;

    std::vector<Ref<Powerups>> allPowerups;      // in order of placement; some places are kept free for what comes later
    std::vector<int> allPowerupsActiveState;     // of each: 1 shown, 0 hidden by distance
    std::map<int, PowerUps> opponentPowerUpDict; // what is left for each opponent, by join order
    std::map<std::string, Ref<Powerups>> powerUpsPool;
    bool hasInstantiationEnded = false;
    Vector3 teleportExitPosition, teleportExitRotation; // degrees
    Ref<SlotReferenceContainer> slotReference;
    int dynamicPowerUpsStartIndex = 0; // from there on each racer has pickups of its own
    int activePlayersJoinOrder = -1;   // whose are shown
    float updateTimer = 0;             // s since the last look at the distances
    bool shouldUpdate = false;

    // ---- what acts on the local car ----
    Ref<Powerups> pushingPad, pushingRamp; // the last ones that were taken
    bool boostOrDragStarted = false, rampBoostStarted = false;
    float boostMultiplier = 0, rampMultiplier = 0;                // the car's speed as a share of its limit
    float boostPower = 7, boostRampPower = 9, draggerPower = -30; // m/s² at the limit
    void BoostOrDragAndRampFunctionality();                       // pushes it, in every physics step

    void EnablePowerups();         // of a race by oneself
    static PowerupManager* Make(); // that of this race; none when it cannot be made

    // ---- races against others ----
    void EnablePowerupsMultiplayer(const PowerUps& powerups);
    void AddDynamicPowerUps(int jo, const PowerUps& powerups);
    void RemoveExistingDynamicPowerUps();
    void OnPlayerCollectPowerUpMultiplayer(int index); // the server has granted it
    void OnOpponentCollectedPowerUp(int index, int jo, PowerUpType powerUpType, int sid);
    void OnStartSpectatingOpponent(int jo);
    static void GetOpponentsDynamicPowerUpsData(const std::string& data); // JSON: PowerUps by join order

    // ---- their icons ----
    void ShowCurrentPowerupIcon();
    void ShowPowerUpIcon(int jo, PowerUpType powerUpType);
    void ResetCurrentState(float delay, SceneObject* object, bool shouldDestroy, PowerUpType type);

    // ---- places in the list ----
    static Powerups* Instantiate(PowerUpType kind, SceneObject& slot, bool isShown);
    void PutAt(size_t index, Powerups& powerup); // shown

    void Describe(Fields& fields) override;
    void Created() override;
    void Frame() override { CheckDistance(); }

private:
    struct Indices {
        int server = 0, slot = 0, content = -1;
    };
    void Append(Powerups* powerup, const Indices& indices, bool isShown);
    Powerups* Place(PowerUpType kind, SceneObject* slot, const Indices& indices, bool isShown = false);
    void PlacePads(bool isMultiplayer);
    void PlaceMysteryBox(const std::optional<MysteryBoxElements>& box);
    void PlaceDynamic(const std::string& key, PowerUpType kind, SceneObject* slot, const Indices& indices);
    Powerups* FindTaken(int index, int jo, PowerUpType kind, int sid) const; // by a racer, as the server tells it
    void TellDriver();
    static void MakeSpecialTarget(Powerups* powerup);
    void CheckDistance();
    Routine ResetCurrentPowerupState(float delay, Ref<SceneObject> object, bool shouldDestroy, PowerUpType type);
    Routine ResetTheOpponentsPowerUp(int positionIndex, int jo);
};

} // namespace zento
