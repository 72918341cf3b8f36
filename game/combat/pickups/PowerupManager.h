#pragma once
#include "game/Game.h"
#include "game/core/RaceState.h"
#include "game/multiplayer/RaceRecords.h"

#include <map>

namespace zento {

class Powerups;
class SlotReferenceContainer;

// Places the pickups and pads of a race on the track. Hides those that are far away from the camera. Pushes the local car while a pad or
// ramp affects it.
class PowerupManager : public Component {
public:
    static inline Ref<PowerupManager> instance;

    // All pickups and pads. The race server identifies a pickup by its index in this list, so the order must be the same on all clients.
    // Null entries are reserved for a mystery box and its content.
    std::vector<Ref<Powerups>> allPowerups;
    std::vector<int> allPowerupsActiveState; // one entry for each pickup; 1 if it is shown, 0 if it is hidden

    // ---- dynamic pickups (each racer has their own) ----
    int dynamicPowerUpsStartIndex = 0;                 // dynamic pickups are stored in allPowerups from this index on
    int activePlayersJoinOrder = -1;                   // join order of the racer whose dynamic pickups are shown
    std::map<int, PowerUps> opponentPowerUpDict;       // the pickups that each opponent can still collect, by join order
    std::map<std::string, Ref<Powerups>> powerUpsPool; // pickups that can be used again; the key contains the kind and the slot

    bool hasInstantiationEnded = false;                 // true when all pickups have been placed
    Vector3 teleportExitPosition, teleportExitRotation; // position in the world, local rotation in degrees
    Ref<SlotReferenceContainer> slotReference;
    float updateTimer = 0;     // seconds since shouldUpdate was last true
    bool shouldUpdate = false; // true if this frame checks which pickups are near the camera

    // ---- pads that push the local car ----
    Ref<Powerups> lastPad, lastRamp;                              // the pad and the ramp that the car drove onto last
    bool boostOrDragStarted = false, rampBoostStarted = false;    // true while the pad or the ramp pushes the car
    float boostMultiplier = 0, rampMultiplier = 0;                // the car's speed as a fraction of its top speed
    float boostPower = 7, boostRampPower = 9, draggerPower = -30; // m/s²; acceleration at top speed; less at lower speeds
    void BoostOrDragAndRampFunctionality();                       // pushes the car; called in each physics step

    void EnablePowerups();                 // places the pickups of a single-player race
    static PowerupManager* FindOrCreate(); // returns null if the manager can't be created

    // ---- multiplayer races (joinOrder identifies a racer, serverIndex is the pickup's index in the server's list) ----
    void EnablePowerupsMultiplayer(const PowerUps& powerups);         // places the pickups of a multiplayer race
    void AddDynamicPowerUps(int joinOrder, const PowerUps& powerups); // replaces the dynamic pickups with those of this racer
    void RemoveExistingDynamicPowerUps();
    void OnPlayerCollectPowerUpMultiplayer(int index); // called when the server has granted a pickup to the local player
    void OnOpponentCollectedPowerUp(int index, int joinOrder, PowerUpType type, int serverIndex);
    void OnStartSpectatingOpponent(int joinOrder);
    static void GetOpponentsDynamicPowerUpsData(const std::string& data); // reads opponentPowerUpDict from JSON

    // ---- icons in the HUD ----
    void ShowCurrentPowerupIcon();
    void ShowPowerUpIcon(int joinOrder, PowerUpType type);
    // Hides the icon of a pickup after `delay` seconds. If shouldDestroy is true, the pickup is hidden, too.
    void ResetCurrentState(float delay, SceneObject* object, bool shouldDestroy, PowerUpType type);

    // ---- for pickups that create others ----
    static Powerups* InstantiatePickup(PowerUpType type, SceneObject& slot, bool isShown); // returns null if the template is missing
    void FillReservedEntry(size_t index, Powerups& pickup);                                // stores a visible pickup in a reserved entry of allPowerups

    void Describe(Fields& fields) override;
    void Created() override;
    void Frame() override { CheckDistance(); }

private:
    struct Placement {
        int serverIndex = 0;  // index in the server's list of this kind
        int slotIndex = 0;    // index in the track's slots for this kind
        int content = -1;     // content of a mystery box; see Powerups::mysteryBoxInternalPowerUpIndex
        bool isShown = false; // if false, the pickup appears when the camera is near
    };
    void AppendPickup(Powerups* pickup, const Placement& placement); // adds a pickup to allPowerups; adds a null entry if pickup is null
    void ReserveEntries(int count);                                  // adds null entries to allPowerups
    Powerups* PlacePickup(PowerUpType type, SceneObject* slot, const Placement& placement);
    void PlacePadsRampsAndBombs(bool isMultiplayer);
    void PlacePickupOnEachSlot(PowerUpType type, const std::vector<Ref<SceneObject>>& slots, bool isMultiplayer);
    void PlaceRandomSpecialPickup();
    void RemoveExplodedBombs(const std::vector<int>& bombStates);
    void PlaceKeyOrMysteryBox(const std::optional<MysteryBoxElements>& box);
    void PlaceMysteryBoxKey(const MysteryBoxElements& box);
    void PlaceDynamicPickup(const std::string& poolKey, PowerUpType type, SceneObject* slot, const Placement& placement);
    void PlaceDynamicPickupsOfType(const std::string& keyPrefix, PowerUpType type, const std::vector<int>& slotIndices,
                                   const std::vector<Ref<SceneObject>>& slots);
    Powerups* FindCollectedPickup(int index, int joinOrder, PowerUpType type, int serverIndex) const;
    void MarkCollectedByOpponent(int joinOrder, PowerUpType type, int serverIndex); // updates opponentPowerUpDict
    void AddUsefulPadsToAiTargets();
    static void SetSpecialAiTarget(Powerups* pickup);
    void CheckDistance();
    void UpdatePickupVisibility(size_t listIndex, Vector3 cameraPosition); // shows the pickup when the camera is near, otherwise hides it
    Routine ResetCurrentPowerupState(float delay, Ref<SceneObject> object, bool shouldDestroy, PowerUpType type);
    Routine ResetTheOpponentsPowerUp(int positionIndex, int joinOrder);
};

} // namespace zento
