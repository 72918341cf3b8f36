/*
 * Fills allPowerups when a race is set up, through EnablePowerups or EnablePowerupsMultiplayer,
 * and works on that list afterwards. The front of the list holds fixed entries that are addressed
 * by index, so a pickup that doesn't exist can still take a null entry. In a multiplayer race, the
 * entries from dynamicPowerUpsStartIndex on belong to one racer and are exchanged when another
 * racer is spectated. CheckDistance does nothing until hasInstantiationEnded is set.
 * OnOpponentCollectedPowerUp updates the shown pickup, the icon and the stored record of the
 * racer.
 */
#include "game/combat/pickups/PowerupManager.h"

#include "engine/math/Random.h"
#include "engine/physics/RigidBody.h"
#include "engine/time/Time.h"
#include "game/combat/pickups/Powerups.h"
#include "game/combat/pickups/SlotReferenceContainer.h"
#include "game/core/GameManager.h"
#include "game/core/content/BuiltIn.h"
#include "game/core/ui/ScreensManager.h"
#include "game/drivers/AI_InputController.h"
#include "game/multiplayer/MultiplayerPlayersController.h"
#include "game/race/hud/GameHUD_Multiplayer.h"
#include "game/race/hud/GameHud_Training.h"
#include "game/vehicle/CarControl.h"
#include "game/vehicle/camera/CameraControls.h"
#include "game/vehicle/effects/GamePlayVFX.h"

namespace zento {

static const RegisterComponent<PowerupManager> powerupManager("PowerupManager");

namespace {

const char* TemplateKeyOf(PowerUpType type) {
    // There is no default case, so a compiler can warn if a new PowerUpType has no template here.
    switch (type) {
    case PowerUpType::Boost: return "PowerUps/Boost";
    case PowerUpType::Drag: return "PowerUps/Dragger";
    case PowerUpType::Changer: return "PowerUps/Changer";
    case PowerUpType::Ramp: return "PowerUps/Ramp Base";
    case PowerUpType::Bomb: return "PowerUps/Bomb";
    case PowerUpType::Key: return "PowerUps/Mystery Box Key";
    case PowerUpType::Box: return "PowerUps/Mystery Box";
    case PowerUpType::Charge: return "PowerUps/Charge";
    case PowerUpType::Repair: return "PowerUps/Repair";
    case PowerUpType::Teleport: return "PowerUps/Teleport";
    case PowerUpType::ZC: return "PowerUps/UT";
    case PowerUpType::Code: return "PowerUps/ActivationCode";
    case PowerUpType::QP: return "PowerUps/QP";
    case PowerUpType::None: break;
    }
    return "";
}

// The result is null for an empty list. PlacePickup accepts that and adds a null entry.
SceneObject* FirstSlot(const SlotReferenceContainer::Slots& slots) { return slots.empty() ? nullptr : slots.front().Get(); }

// InstantiatePickup makes each pickup a child of its slot, so the parent tells which slot a pickup
// stands on.
bool IsOnSlot(const Powerups& pickup, const SceneObject* slot) { return slot && pickup.object.Parent() == slot; }

} // namespace

void PowerupManager::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("boostPower", boostPower)("boostRampPower", boostRampPower)("draggerPower", draggerPower);
}

void PowerupManager::Created() { instance = this; }

PowerupManager* PowerupManager::FindOrCreate() {
    if (instance) return instance;
    const auto managerTemplate = LoadBuiltIn<Template>("PowerUps/PowerupManager");
    if (managerTemplate) managerTemplate->Instantiate(); // this sets `instance`
    return instance;
}

// ---- placing ----

Powerups* PowerupManager::InstantiatePickup(PowerUpType type, SceneObject& slot, bool isShown) {
    const auto pickupTemplate = LoadBuiltIn<Template>(TemplateKeyOf(type));
    if (!pickupTemplate) return nullptr;
    // The new pickup doesn't start before this function returns. If it is hidden here, it starts when it is first shown.
    const World::ConstructionScope constructionScope;
    SceneObject* pickupObject = pickupTemplate->Instantiate(slot.transform.Position(), slot.transform.Rotation(), &slot);
    if (!pickupObject) return nullptr;
    pickupObject->SetActive(isShown);
    return pickupObject->Get<Powerups>();
}

// Both lists must grow together, because allPowerupsActiveState[i] describes allPowerups[i]. The
// index is taken before the entry is added and therefore equals its position: with 12 entries in
// the list, the new pickup gets index 12. The state must match what InstantiatePickup did with
// isShown, since UpdatePickupVisibility trusts it instead of asking the object.
void PowerupManager::AppendPickup(Powerups* pickup, const Placement& placement) {
    if (pickup) {
        pickup->AssignPowerUpIndex(int(allPowerups.size()), placement.slotIndex, placement.serverIndex);
        pickup->mysteryBoxInternalPowerUpIndex = placement.content;
    }
    const bool isShown = pickup && placement.isShown;
    allPowerups.emplace_back(pickup);
    allPowerupsActiveState.push_back(isShown ? 1 : 0);
}

void PowerupManager::ReserveEntries(int count) {
    for (int i = 0; i < count; ++i) AppendPickup(nullptr, {});
}

Powerups* PowerupManager::PlacePickup(PowerUpType type, SceneObject* slot, const Placement& placement) {
    // A missing slot or template still leads to an entry, so it doesn't shift the indices of the
    // pickups that follow.
    Powerups* pickup = slot ? InstantiatePickup(type, *slot, placement.isShown) : nullptr;
    AppendPickup(pickup, placement);
    return pickup;
}

// Puts a pickup into an entry that ReserveEntries has added. The pickup must already be visible:
// with state 1, UpdatePickupVisibility wouldn't show it when the camera is near.
// AssignPowerUpIndex isn't called here, so the caller has to take care of the pickup's own index.
void PowerupManager::FillReservedEntry(size_t index, Powerups& pickup) {
    if (index >= allPowerups.size()) return;
    allPowerups[index] = &pickup;
    allPowerupsActiveState[index] = 1;
}

// Don't change the order of the kinds. It determines the pads' indices in allPowerups, and these must be the same on all clients.
void PowerupManager::PlacePadsRampsAndBombs(bool isMultiplayer) {
    // On track slot 0 of a multiplayer race, the boosts don't even get null entries. The drag pads
    // then come first in the list.
    const bool hasBoosts = !isMultiplayer || GameManager::instance->trackSlot != 0;
    if (hasBoosts) PlacePickupOnEachSlot(PowerUpType::Boost, slotReference->boosts, isMultiplayer);
    PlacePickupOnEachSlot(PowerUpType::Drag, slotReference->draggers, isMultiplayer);
    PlacePickupOnEachSlot(PowerUpType::Changer, slotReference->changers, isMultiplayer);
    PlacePickupOnEachSlot(PowerUpType::Ramp, slotReference->ramps, isMultiplayer);
    PlacePickupOnEachSlot(PowerUpType::Bomb, slotReference->bombs, isMultiplayer);
}

void PowerupManager::PlacePickupOnEachSlot(PowerUpType type, const std::vector<Ref<SceneObject>>& slots, bool isMultiplayer) {
    for (size_t i = 0; i < slots.size(); ++i) {
        const int index = int(i);
        const bool isRamp = type == PowerUpType::Ramp; // ramps are always visible
        Powerups* pickup = PlacePickup(type, slots[i], {.serverIndex = isMultiplayer ? index : 0, .slotIndex = index, .isShown = isRamp});
        const bool startsAtRandom = !isMultiplayer; // all clients of a multiplayer race must start with the same state
        // The upper bound of Random::Range is exclusive, so this draws 0 or 1.
        if (pickup && type == PowerUpType::Changer) pickup->changerID = startsAtRandom ? Random::Range(0, 2) : 0;
    }
}

void PowerupManager::EnablePowerups() {
    slotReference = World::FindComponent<SlotReferenceContainer>();
    if (!slotReference) return;
    constexpr bool isMultiplayer = false;
    // The order matters: the pads must be in allPowerups before AddUsefulPadsToAiTargets searches
    // it, and all of them need slotReference.
    PlacePadsRampsAndBombs(isMultiplayer);
    PlaceRandomSpecialPickup();
    hasInstantiationEnded = true;
    AddUsefulPadsToAiTargets();
}

// Places a repair, a key or a teleport. The other special pickups are only for multiplayer races, because they change the player's account.
void PowerupManager::PlaceRandomSpecialPickup() {
    enum { repair = 2, key = 3, teleport = 4 }; // parameter values of SlotReferenceContainer::Resetter
    constexpr int bombOrRepair[] = {0, 3};      // possible contents of the mystery box; see Powerups::mysteryBoxInternalPowerUpIndex
    // This draws 2, 3 or 4. The teleport has no case label of its own and is handled by the
    // default branch.
    const int drawnPickup = Random::Range(repair, teleport + 1);
    Powerups* specialPickup = nullptr;
    switch (drawnPickup) {
    case repair: specialPickup = PlacePickup(PowerUpType::Repair, FirstSlot(slotReference->repair), {}); break;
    case key:
        specialPickup = PlacePickup(PowerUpType::Key, slotReference->mysteryBoxKey, {.content = bombOrRepair[Random::Range(0, 2)]});
        if (specialPickup) specialPickup->spawnPoint = slotReference->mysteryBox;
        // If the key has index 20, then 21 is kept for the box and 22 for its content.
        ReserveEntries(2); // for the box and its content
        break;
    default:
        specialPickup = PlacePickup(PowerUpType::Teleport, slotReference->teleportsEnterance, {});
        if (specialPickup) specialPickup->teleportExit = slotReference->teleportsExit;
        break;
    }
    SetSpecialAiTarget(specialPickup);
    slotReference->Resetter(drawnPickup);
}

// ---- pickups that an AI-driven car steers for ----

void PowerupManager::SetSpecialAiTarget(Powerups* pickup) {
    AI_InputController* driver = AI_InputController::instance;
    // A null pickup leaves the current target as it is. If several pickups are placed one after
    // another, the last one stays the target.
    if (driver && pickup && GameManager::instance->isAiControlled) driver->specialPowerup = pickup;
}

void PowerupManager::AddUsefulPadsToAiTargets() {
    AI_InputController* driver = AI_InputController::instance;
    if (!driver || !GameManager::instance->isAiControlled) return;
    // The slots are the outer loop, so the driver gets its targets in the order of
    // advantageousPowerupsInOrder and not in that of allPowerups. Drag pads and bombs on these
    // slots are left out.
    for (const Ref<SceneObject>& slot : slotReference->advantageousPowerupsInOrder) {
        for (Powerups* pickup : allPowerups) {
            if (!pickup || !IsOnSlot(*pickup, slot)) continue;
            const PowerUpType type = pickup->powerupType;
            const bool isUseful = type == PowerUpType::Boost || type == PowerUpType::Changer || type == PowerUpType::Ramp;
            if (isUseful) driver->normalPowerups.emplace_back(pickup);
        }
    }
}

// ---- multiplayer races ----

void PowerupManager::EnablePowerupsMultiplayer(const PowerUps& powerups) {
    slotReference = World::FindComponent<SlotReferenceContainer>();
    if (!slotReference) return;
    constexpr bool isMultiplayer = true;
    PlacePadsRampsAndBombs(isMultiplayer);
    // The bombs are placed first and removed afterwards. This way each of them keeps its entry,
    // and the indices behind it stay the same.
    RemoveExplodedBombs(powerups.bo_c);
    PlaceKeyOrMysteryBox(powerups.m);
    // Take this value after the last fixed entry and before the first dynamic one. With 30 fixed
    // entries it is 30, and everything from index 30 on can be exchanged later.
    dynamicPowerUpsStartIndex = int(allPowerups.size());
    powerUpsPool.clear();
    const MultiplayerPlayersController* players = MultiplayerPlayersController::instance;
    AddDynamicPowerUps(players ? players->PlayerJoinOrder() : 0, powerups);
    AddUsefulPadsToAiTargets();
    hasInstantiationEnded = true;
}

// Removes the bombs that have already exploded. bombStates has one entry for each bomb slot. The entry is 0 if the bomb has exploded.
void PowerupManager::RemoveExplodedBombs(const std::vector<int>& bombStates) {
    for (const Powerups* pickup : allPowerups) {
        if (!pickup || pickup->powerupType != PowerUpType::Bomb) continue;
        const size_t slot = size_t(pickup->indexInThisSlot);
        // A bomb without an entry in bombStates stays on the track.
        const bool hasExploded = slot < bombStates.size() && bombStates[slot] == 0;
        if (hasExploded) World::Destroy(&pickup->object);
    }
}

// Adds the key, the mystery box and its content to allPowerups, in this order. If one of them doesn't exist now, its entry is null.
void PowerupManager::PlaceKeyOrMysteryBox(const std::optional<MysteryBoxElements>& box) {
    if (!box) {
        slotReference->DestroyMysteryBox();
        return;
    }
    // The state of the box only matters once the key is gone. Until then, the box exists just as a
    // reserved entry.
    const bool isKeyCollected = box->k_c == 1;
    const bool isBoxCollected = box->b_c != 0;
    if (!isKeyCollected) {
        PlaceMysteryBoxKey(*box);
        ReserveEntries(2); // for the box and its content
        return;
    }
    ReserveEntries(1); // instead of the key
    if (isBoxCollected) ReserveEntries(1);
    else PlacePickup(PowerUpType::Box, slotReference->mysteryBox, {.content = box->pType, .isShown = true});
    ReserveEntries(1); // for the content
    ReserveEntries(1); // never used, but all clients count this entry in the indices of later pickups
}

void PowerupManager::PlaceMysteryBoxKey(const MysteryBoxElements& box) {
    Powerups* key = PlacePickup(PowerUpType::Key, slotReference->mysteryBoxKey, {.content = box.pType});
    if (!key) return;
    key->spawnPoint = slotReference->mysteryBox;
    // CheckDistance skips a key that isn't active, so the key is neither shown by distance nor
    // updated until isActive becomes true.
    key->isActive = box.i_p != 0;
    SetSpecialAiTarget(key);
}

void PowerupManager::RemoveExistingDynamicPowerUps() {
    const size_t start = size_t(dynamicPowerUpsStartIndex);
    // The objects are hidden and not destroyed, because powerUpsPool still refers to them and
    // PlaceDynamicPickup may use them again.
    for (size_t i = start; i < allPowerups.size(); ++i)
        if (allPowerups[i]) allPowerups[i]->object.SetActive(false);
    // Without std::min, a list shorter than start would grow by null entries. With 35 entries and
    // a start of 30, the entries 0 to 29 remain.
    allPowerups.resize(std::min(start, allPowerups.size()));
    allPowerupsActiveState.resize(allPowerups.size());
}

void PowerupManager::PlaceDynamicPickup(const std::string& poolKey, PowerUpType type, SceneObject* slot, const Placement& placement) {
    if (!slot) return;
    // This is a reference into the pool, so a pickup that is created below is stored there at
    // once. A new key starts with a null entry.
    Ref<Powerups>& pooledPickup = powerUpsPool[poolKey];
    if (pooledPickup) {
        pooledPickup->PrepareForReuse();
        pooledPickup->object.SetParent(slot, SceneObject::KeepPose::Local);
        pooledPickup->transform.SetPose(slot->transform.Position(), slot->transform.Rotation());
    } else {
        pooledPickup = InstantiatePickup(type, *slot, placement.isShown);
    }
    // Unlike PlacePickup, this adds no null entry. Dynamic pickups are found by type and
    // serverIndex, so a gap in the list does no harm. The pool entry stays null, and the next call
    // with the same key tries again.
    if (!pooledPickup) return;
    AppendPickup(pooledPickup, placement);
    if (type == PowerUpType::Teleport) pooledPickup->teleportExit = slotReference->teleportsExit;
    SetSpecialAiTarget(pooledPickup);
}

void PowerupManager::AddDynamicPowerUps(int joinOrder, const PowerUps& powerups) {
    // If this racer's pickups are already shown, they stay as they are. Otherwise the old ones
    // must be removed before new ones are added, or the pickups of two racers would be in the list
    // together.
    if (joinOrder == activePlayersJoinOrder || !slotReference) return;
    activePlayersJoinOrder = joinOrder;
    RemoveExistingDynamicPowerUps();
    if (const SceneObject* exit = slotReference->teleportsExit) {
        // HideUntilTeleported later needs this position to notice that an opponent's car has
        // arrived.
        teleportExitPosition = exit->transform.Position();
        teleportExitRotation = exit->transform.LocalEuler();
    }
    if (powerups.t == 1) PlaceDynamicPickup("t_0", PowerUpType::Teleport, slotReference->teleportsEnterance, {});
    PlaceDynamicPickupsOfType("zc_", PowerUpType::ZC, powerups.zc, slotReference->utilityToken);
    PlaceDynamicPickupsOfType("qp_", PowerUpType::QP, powerups.qp, slotReference->qPToken);
    PlaceDynamicPickupsOfType("cr_", PowerUpType::Charge, powerups.cr, slotReference->charge);
    PlaceDynamicPickupsOfType("rp_", PowerUpType::Repair, powerups.rp, slotReference->repair);
    PlaceDynamicPickupsOfType("ac_", PowerUpType::Code, powerups.ac, slotReference->code);
}

void PowerupManager::PlaceDynamicPickupsOfType(const std::string& keyPrefix, PowerUpType type, const std::vector<int>& slotIndices,
                                               const std::vector<Ref<SceneObject>>& slots) {
    for (size_t i = 0; i < slotIndices.size(); ++i) {
        const int slotIndex = slotIndices[i]; // negative if the pickup was collected
        const bool isValidSlot = slotIndex >= 0 && size_t(slotIndex) < slots.size();
        if (!isValidSlot) continue;
        const std::string poolKey = keyPrefix + std::to_string(slotIndex);
        // The position in slotIndices identifies the pickup in messages, while the value says
        // where it stands. For {4, -1, 2} and the prefix "zc_", this places "zc_4" with
        // serverIndex 0 and "zc_2" with serverIndex 2. The collected entry in between is skipped
        // but still counted.
        PlaceDynamicPickup(poolKey, type, slots[size_t(slotIndex)], {.serverIndex = int(i), .slotIndex = slotIndex});
    }
}

void PowerupManager::OnPlayerCollectPowerUpMultiplayer(int index) {
    if (index < 0 || size_t(index) >= allPowerups.size()) return;
    if (Powerups* pickup = allPowerups[size_t(index)]) pickup->OnPlayerCollectPowerUpMultiplayer();
}

// Finds a pickup that a racer has collected. The indices of dynamic pickups differ between the clients, so these pickups are found by type
// and serverIndex. All other pickups are found by their index.
Powerups* PowerupManager::FindCollectedPickup(int index, int joinOrder, PowerUpType type, int serverIndex) const {
    // This relies on the order of PowerUpType: all dynamic types must come at or after Charge, and
    // all fixed ones before it.
    const bool isDynamicType = type >= PowerUpType::Charge;
    const bool isOtherRacerShown = joinOrder != activePlayersJoinOrder;
    // The list holds the dynamic pickups of one racer only. Without this check, the same type and
    // serverIndex could match a pickup that belongs to somebody else.
    if (isDynamicType && isOtherRacerShown) return nullptr;

    const auto isSearched = [&](const Powerups& pickup) {
        // Both searches also check the part of the list. A fixed index therefore can't match a
        // dynamic pickup that happens to have the same number on this client.
        const bool isStoredAsDynamic = pickup.positionListIndex >= dynamicPowerUpsStartIndex;
        if (isDynamicType) return isStoredAsDynamic && pickup.powerupType == type && pickup.indexInServerList == serverIndex;
        return !isStoredAsDynamic && pickup.positionListIndex == index;
    };
    for (const Ref<Powerups>& pickup : allPowerups)
        if (pickup && isSearched(*pickup)) return pickup;
    return nullptr;
}

// Hides the car of an opponent who is driving through a teleport. On the opponent's own device, the car shrinks and drives on for half a second before
// it jumps to the exit.
static Routine HideUntilTeleported(Ref<SceneObject> car, Vector3 exit) {
    constexpr float hiddenScale = 0.01f;
    constexpr float maxDistance = 40; // metres from the exit to a car that has jumped there; the entrance is at least 80 m away
    constexpr double timeLimit = 1;   // seconds; if the car has entered the teleport backwards, it doesn't jump
    const double startTime = Time::Now();
    // At the entrance, the distance is at least 80 m, so the loop goes on. After the jump it falls
    // below 40 m and the loop ends. The car gets its full size back in either case, also after the
    // time limit, unless it was destroyed during the wait.
    car->transform.SetLocalScale(hiddenScale);
    while (car && Time::Now() - startTime < timeLimit && Distance(car->transform.Position(), exit) > maxDistance) co_await NextFrame();
    if (car) car->transform.SetLocalScale(1);
}

void PowerupManager::OnOpponentCollectedPowerUp(int index, int joinOrder, PowerUpType type, int serverIndex) {
    // A null result is normal here: the pickup may belong to a racer whose pickups aren't shown.
    // The icon and the record are still updated below.
    Powerups* pickup = FindCollectedPickup(index, joinOrder, type, serverIndex);
    const bool isApplied = pickup && pickup->OnOpponentCollectPowerUp(pickup->positionListIndex, joinOrder);
    ShowPowerUpIcon(joinOrder, type);

    // Only players who spectate this opponent see the teleport. All other players see an effect on the opponent's car.
    const MultiplayerPlayersController* players = MultiplayerPlayersController::instance;
    const bool isSpectated = players && joinOrder == players->spectatingPlayersJoinOrder;
    if (type == PowerUpType::Teleport && !isApplied && players && !isSpectated) {
        const CarControlBase* car = players->thisCarControl(joinOrder);
        if (car && car->gVfx) car->gVfx->OpponentTeleportVfx();
        if (car) StartRoutine(HideUntilTeleported(&car->object, teleportExitPosition));
    }
    StartRoutine(ResetTheOpponentsPowerUp(index, joinOrder));
    // The record is changed even if the pickup isn't on this track now. Otherwise it would appear
    // again when the player starts to spectate this opponent.
    MarkCollectedByOpponent(joinOrder, type, serverIndex);
}

static void MarkEntryCollected(std::vector<int>& slotIndices, int serverIndex) {
    constexpr int collected = -1; // don't erase the entry, because the other entries must keep their index
    // For example, serverIndex 1 turns {4, 7, 2} into {4, -1, 2}. PlaceDynamicPickupsOfType skips
    // negative values.
    if (serverIndex >= 0 && size_t(serverIndex) < slotIndices.size()) slotIndices[size_t(serverIndex)] = collected;
}

void PowerupManager::MarkCollectedByOpponent(int joinOrder, PowerUpType type, int serverIndex) {
    const auto record = opponentPowerUpDict.find(joinOrder);
    if (record == opponentPowerUpDict.end()) return;
    PowerUps& pickups = record->second;
    // A racer has at most one teleport, so its record is a flag and not a list. Fixed pickups have
    // no entry in this record.
    switch (type) {
    case PowerUpType::Charge: MarkEntryCollected(pickups.cr, serverIndex); break;
    case PowerUpType::Repair: MarkEntryCollected(pickups.rp, serverIndex); break;
    case PowerUpType::ZC: MarkEntryCollected(pickups.zc, serverIndex); break;
    case PowerUpType::Code: MarkEntryCollected(pickups.ac, serverIndex); break;
    case PowerUpType::QP: MarkEntryCollected(pickups.qp, serverIndex); break;
    case PowerUpType::Teleport: pickups.t = 0; break;
    default: break;
    }
}

void PowerupManager::OnStartSpectatingOpponent(int joinOrder) {
    const auto record = opponentPowerUpDict.find(joinOrder);
    if (record == opponentPowerUpDict.end()) {
        RemoveExistingDynamicPowerUps();
        // This value also keeps AddDynamicPowerUps from returning early. If the player goes back
        // to the racer who was shown before, that racer's pickups must be placed again.
        activePlayersJoinOrder = -1; // no dynamic pickups are shown now
        return;
    }
    // A player can start to spectate before EnablePowerupsMultiplayer has found the slots. For the
    // same reason, hasInstantiationEnded is set below, or CheckDistance would ignore the new
    // pickups.
    if (!slotReference) slotReference = World::FindComponent<SlotReferenceContainer>();
    AddDynamicPowerUps(joinOrder, record->second);
    hasInstantiationEnded = true;
}

void PowerupManager::GetOpponentsDynamicPowerUpsData(const std::string& data) {
    PowerupManager* manager = FindOrCreate();
    if (!manager) return;
    // The new map replaces the old one as a whole, so a racer who isn't in the data loses the old
    // record. A record that can't be read is skipped, and the others are still used.
    std::map<int, PowerUps> records;
    const Value allRecords = ParseJson(data).value;
    for (const Value::Member& member : allRecords.Entries()) {
        PowerUps record;
        if (!ReadRecord(member.value, record, "the racers' power-ups")) continue;
        const int joinOrder = Value(member.key).ToInt();
        records[joinOrder] = std::move(record);
    }
    manager->opponentPowerUpDict = std::move(records);
}

// ---- each frame ----

void PowerupManager::CheckDistance() {
    const bool isResultShown = GameManager::_gameStatus == GameStatus::Result; // pads can still push the car while the result is shown
    const bool needsUpdate = hasInstantiationEnded && (isResultShown || GameManager::IsRaceUnderWay());
    if (!needsUpdate) return;
    constexpr float checkInterval = 0.1f; // s
    const CameraControls* camera = CameraControls::instance;
    updateTimer += Time::Delta();
    // Without a camera, the timer keeps running and isn't reset, so the check follows in the first
    // frame that has one.
    shouldUpdate = updateTimer >= checkInterval && camera;
    for (size_t i = 0; i < allPowerups.size(); ++i) { // use an index, because the calls below may change the list
        Powerups* pickup = allPowerups[i];
        if (!pickup || !pickup->isActive) continue;
        if (shouldUpdate) UpdatePickupVisibility(i, camera->transform.Position());
        // A pickup that has been hidden since its creation hasn't started yet and must not be
        // updated. One that has started is updated in each frame, even while it is hidden by
        // distance.
        if (pickup->hasStarted) pickup->UpdateSwitch();
    }
    if (shouldUpdate) updateTimer = 0;
}

void PowerupManager::UpdatePickupVisibility(size_t listIndex, Vector3 cameraPosition) {
    Powerups& pickup = *allPowerups[listIndex];
    const bool isNear = Distance(pickup.transform.Position(), cameraPosition) <= pickup.distanceRequiredToActivate;
    const bool isShown = allPowerupsActiveState[listIndex] == 1;
    // A ramp that has been shown once is never hidden here, however far away the camera is.
    const bool staysVisible = isShown && pickup.powerupType == PowerUpType::Ramp;
    if (isNear == isShown || staysVisible) return;
    allPowerupsActiveState[listIndex] = isNear ? 1 : 0;
    pickup.object.SetActive(isNear);
}

void PowerupManager::BoostOrDragAndRampFunctionality() {
    const CameraControls* camera = CameraControls::instance;
    const CarControl* car = GameManager::instance->carControl;
    if (!camera || !car || !car->myRigidbody) return;
    const auto accelerateCar = [car](float acceleration) { car->myRigidbody->AddForce(car->transform.Forward() * acceleration, ForceMode::Acceleration); };
    // If the camera reports both states or neither of them, the pad doesn't push.
    const bool isPadPushing = boostOrDragStarted && camera->isBoosted != camera->isDragged;
    if (isPadPushing) {
        const float power = camera->isDragged ? draggerPower : boostPower;
        accelerateCar(power * boostMultiplier);
    }
    // The push of a ramp is added to that of a pad if both are active at the same time.
    if (rampBoostStarted) accelerateCar(boostRampPower * rampMultiplier);
}

// ---- icons ----

void PowerupManager::ShowCurrentPowerupIcon() {
    const MultiplayerPlayersController* players = MultiplayerPlayersController::instance;
    ShowPowerUpIcon(players ? players->PlayerJoinOrder() : 0, GameManager::instance->currentPowerupType);
}

void PowerupManager::ShowPowerUpIcon(int joinOrder, PowerUpType type) {
    // The training HUD gets no type, only the join order. If the HUD isn't found, nothing is
    // shown.
    if (GameManager::instance->Is_Multiplayer) {
        if (auto* hud = FindScreen<GameHUD_Multiplayer>(ScreenName::GameHudMultiplayer)) hud->PowerUpsIconDisplayer(joinOrder, type);
    } else if (auto* hud = FindScreen<GameHud_Training>(ScreenName::GameHudTraining)) {
        hud->PowerUpsIconDisplayer(joinOrder);
    }
}

void PowerupManager::ResetCurrentState(float delay, SceneObject* object, bool shouldDestroy, PowerUpType type) {
    StartRoutine(ResetCurrentPowerupState(delay, object, shouldDestroy, type));
}

Routine PowerupManager::ResetCurrentPowerupState(float delay, Ref<SceneObject> object, bool shouldDestroy, PowerUpType type) {
    co_await Seconds(delay);
    // The player may have collected something else during the delay. If a boost with a delay of 3
    // s is followed by a bomb after 2 s, the type is Bomb when the boost's routine wakes up, and
    // the bomb's icon stays.
    if (GameManager::instance->currentPowerupType == type) {
        GameManager::instance->currentPowerupType = PowerUpType::None;
        ShowCurrentPowerupIcon();
    }
    // The object is only deactivated, whatever the parameter's name says, so entries that refer to
    // it stay valid. It may have been destroyed during the delay, which is why it is checked
    // again.
    if (shouldDestroy && object) object->SetActive(false);
}

Routine PowerupManager::ResetTheOpponentsPowerUp(int /*positionIndex*/, int joinOrder) {
    co_await Seconds(3);
    // This touches only the opponent's icon. The currentPowerupType in GameManager isn't changed,
    // because it describes the local player.
    ShowPowerUpIcon(joinOrder, PowerUpType::None);
}

} // namespace zento
