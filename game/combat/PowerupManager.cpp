/*
 * Builds the list of a race's pickups, shows and hides them by their distance to the camera, and
 * pushes the local car while a pad or ramp acts on it. EnablePowerups or EnablePowerupsMultiplayer
 * fills the list from the track's slots; after that CheckDistance works on it each frame. A
 * pickup's place in the list is also its number in messages to the server, so places are reserved
 * with null entries and not closed up. Behind the shared pickups lies a tail that belongs to one
 * racer, which AddDynamicPowerUps swaps when another racer is watched.
 */
#include "game/combat/PowerupManager.h"

#include "engine/math/Random.h"
#include "engine/physics/RigidBody.h"
#include "engine/time/Time.h"
#include "game/combat/Powerups.h"
#include "game/combat/SlotReferenceContainer.h"
#include "game/core/GameManager.h"
#include "game/core/content/BuiltIn.h"
#include "game/core/ui/ScreensManager.h"
#include "game/drivers/AI_InputController.h"
#include "game/multiplayer/MultiplayerPlayersController.h"
#include "game/race/GameHUD_Multiplayer.h"
#include "game/race/GameHud_Training.h"
#include "game/vehicle/CameraControls.h"
#include "game/vehicle/CarControl.h"
#include "game/world/GamePlayVFX.h"

namespace zento {

static const RegisterComponent<PowerupManager> powerupManager("PowerupManager");

namespace {

const char* ResourceOf(PowerUpType kind) {
    switch (kind) {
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

SceneObject* FirstOf(const SlotReferenceContainer::Slots& slots) { return slots.empty() ? nullptr : slots.front().Get(); }

bool IsFor(const Powerups& powerup, const SceneObject* slot) { return slot && powerup.object.Parent() == slot; }

constexpr int taken = -1; // in place of a slot, so that the others keep their places

} // namespace

void PowerupManager::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("boostPower", boostPower)("boostRampPower", boostRampPower)("draggerPower", draggerPower);
}

void PowerupManager::Created() { instance = this; }

// Loads the manager on first use and relies on Created to set `instance` during Instantiate. The
// result is null when loading fails, so callers must check it.
PowerupManager* PowerupManager::Make() {
    if (!instance)
        if (const auto built = LoadBuiltIn<Template>("PowerUps/PowerupManager")) built->Instantiate();
    return instance;
}

// ---- placing ----

Powerups* PowerupManager::Instantiate(PowerUpType kind, SceneObject& slot, bool isShown) {
    const auto built = LoadBuiltIn<Template>(ResourceOf(kind));
    if (!built) return nullptr;
    const World::Construction construction; // a hidden one doesn't wake
    SceneObject* made = built->Instantiate(slot.transform.Position(), slot.transform.Rotation(), &slot);
    if (!made) return nullptr;
    made->SetActive(isShown);
    return made->Get<Powerups>();
}

// Both lists grow together, even for null, because CheckDistance reads them by the same index. The
// number given out is the size before the entry joins: with 12 entries the next pickup gets 12.
// The content number is set last, as AssignPowerUpIndex resets it to -1.
void PowerupManager::Append(Powerups* powerup, const Indices& indices, bool isShown) {
    if (powerup) {
        powerup->AssignPowerUpIndex(int(allPowerups.size()), indices.slot, indices.server);
        powerup->mysteryBoxInternalPowerUpIndex = indices.content;
    }
    allPowerups.emplace_back(powerup);
    allPowerupsActiveState.push_back(isShown ? 1 : 0);
}

// A missing slot or a failed load still uses up a place, as a hidden null, so that later numbers
// don't shift.
Powerups* PowerupManager::Place(PowerUpType kind, SceneObject* slot, const Indices& indices, bool isShown) {
    Powerups* powerup = slot ? Instantiate(kind, *slot, isShown) : nullptr;
    Append(powerup, indices, isShown && powerup);
    return powerup;
}

// Fills a place that was reserved earlier and never grows the list; an index past the end is
// ignored. The state becomes 1, so the pickup has to be visible already.
void PowerupManager::PutAt(size_t index, Powerups& powerup) {
    if (index >= allPowerups.size()) return;
    allPowerups[index] = &powerup;
    allPowerupsActiveState[index] = 1;
}

// The order of `kinds` and of the slots decides each pad's number, so changing either changes what
// a number in a multiplayer message points to. Ramps start visible, the others wait for
// CheckDistance to find them near.
void PowerupManager::PlacePads(bool isMultiplayer) {
    const std::pair<PowerUpType, const SlotReferenceContainer::Slots*> kinds[] = {
        {PowerUpType::Boost, &slotReference->boosts}, {PowerUpType::Drag, &slotReference->draggers}, {PowerUpType::Changer, &slotReference->changers},
        {PowerUpType::Ramp, &slotReference->ramps},   {PowerUpType::Bomb, &slotReference->bombs},
    };
    for (const auto& [kind, slots] : kinds) {
        if (isMultiplayer && kind == PowerUpType::Boost && GameManager::instance->trackSlot == 0) continue;
        for (size_t i = 0; i < slots->size(); ++i) {
            Powerups* pad = Place(kind, (*slots)[i], {.server = isMultiplayer ? int(i) : 0, .slot = int(i)}, kind == PowerUpType::Ramp);
            // The upper end is left out, so this draws 0 or 1, and 0 begins as a boost. In
            // multiplayer it is fixed, so that the changers begin in the same phase for all
            // racers.
            if (pad && kind == PowerUpType::Changer) pad->changerID = isMultiplayer ? 0 : Random::Range(0, 2);
        }
    }
}

void PowerupManager::EnablePowerups() {
    slotReference = World::FindComponent<SlotReferenceContainer>();
    if (!slotReference) return;
    PlacePads(false);

    // By Resetter's numbers. What others bring an account, coins or a charge, would bring nothing here.
    enum { repair = 2, key = 3, teleport = 4 };
    // Numbers from the `contents` table in Powerups::SetRandomPowerUpsForMysteryBox: 0 is the
    // bomb, 3 the repair.
    constexpr int bombOrRepair[] = {0, 3}; // in the box
    const int drawn = Random::Range(2, 5);
    Powerups* special = nullptr;
    switch (drawn) {
    case repair: special = Place(PowerUpType::Repair, FirstOf(slotReference->repair), {}); break;
    case key:
        special = Place(PowerUpType::Key, slotReference->mysteryBoxKey, {.content = bombOrRepair[Random::Range(0, 2)]});
        if (special) special->spawnPoint = slotReference->mysteryBox;
        // One place for the box and one for its content. With the key at 20, SpawnMysteryBox puts
        // the box at 21, and the box puts its content at 22; without these entries PutAt would
        // ignore both.
        for (int free = 0; free < 2; ++free) Append(nullptr, {}, false);
        break;
    default:
        special = Place(PowerUpType::Teleport, slotReference->teleportsEnterance, {});
        if (special) special->teleportExit = slotReference->teleportsExit;
        break;
    }
    MakeSpecialTarget(special);
    slotReference->Resetter(drawn);
    hasInstantiationEnded = true;
    TellDriver();
}

// ---- what an AI-driven car goes for ----

void PowerupManager::MakeSpecialTarget(Powerups* powerup) {
    if (AI_InputController* driver = AI_InputController::instance; driver && powerup && GameManager::instance->isAiControlled) driver->specialPowerup = powerup;
}

// Fills the driver's list in the order of advantageousPowerupsInOrder, not of placement, hence the
// slots in the outer loop. Pads are found by their parent slot, so they must be placed before this
// runs. Nothing is cleared first.
void PowerupManager::TellDriver() {
    AI_InputController* driver = AI_InputController::instance;
    if (!driver || !GameManager::instance->isAiControlled) return;
    for (const Ref<SceneObject>& slot : slotReference->advantageousPowerupsInOrder)
        for (Powerups* powerup : allPowerups) {
            if (!powerup || !IsFor(*powerup, slot)) continue;
            const PowerUpType kind = powerup->powerupType;
            if (kind == PowerUpType::Boost || kind == PowerUpType::Changer || kind == PowerUpType::Ramp) driver->normalPowerups.emplace_back(powerup);
        }
}

// ---- races against others ----

void PowerupManager::EnablePowerupsMultiplayer(const PowerUps& powerups) {
    slotReference = World::FindComponent<SlotReferenceContainer>();
    if (!slotReference) return;
    PlacePads(true);
    for (const Powerups* pad : allPowerups) {
        const bool isBomb = pad && pad->powerupType == PowerUpType::Bomb && size_t(pad->indexInThisSlot) < powerups.bo_c.size();
        // The list entry isn't erased, so the numbers behind it still hold.
        if (isBomb && powerups.bo_c[size_t(pad->indexInThisSlot)] == 0) World::Destroy(&pad->object); // it has exploded
    }
    PlaceMysteryBox(powerups.m);
    // Marks the end of what the racers share. It must be set before AddDynamicPowerUps, which cuts
    // the list back to this size.
    dynamicPowerUpsStartIndex = int(allPowerups.size());
    powerUpsPool.clear();
    const MultiplayerPlayersController* players = MultiplayerPlayersController::instance;
    AddDynamicPowerUps(players ? players->PlayerJoinOrder() : 0, powerups);
    TellDriver();
    hasInstantiationEnded = true;
}

// Lays out key, box and content in places that follow each other, as SpawnMysteryBox and the box
// itself count on. If the list has 30 entries and the key is gone, 30 stays empty, the box takes
// 31 and its content later finds 32 free. Without a mystery box no places are kept.
void PowerupManager::PlaceMysteryBox(const std::optional<MysteryBoxElements>& box) {
    if (!box) return slotReference->DestroyMysteryBox();
    const auto keepFree = [this](int places) {
        for (int i = 0; i < places; ++i) Append(nullptr, {}, false);
    };
    if (box->k_c == 1) {
        keepFree(1);
        if (box->b_c == 0) Place(PowerUpType::Box, slotReference->mysteryBox, {.content = box->pType}, true);
        else keepFree(1);
        keepFree(2);
        return;
    }
    Powerups* key = Place(PowerUpType::Key, slotReference->mysteryBoxKey, {.content = box->pType});
    if (key) {
        key->spawnPoint = slotReference->mysteryBox;
        // An inactive key stays hidden, as CheckDistance passes over it.
        key->isActive = box->i_p != 0;
        MakeSpecialTarget(key);
    }
    keepFree(2);
}

// Hides the tail and cuts it off but destroys nothing, since powerUpsPool keeps the objects for
// the next time. The min covers a start beyond the end, where a plain resize would add empty
// entries.
void PowerupManager::RemoveExistingDynamicPowerUps() {
    const size_t start = size_t(dynamicPowerUpsStartIndex);
    for (size_t i = start; i < allPowerups.size(); ++i)
        if (allPowerups[i]) allPowerups[i]->object.SetActive(false);
    allPowerups.resize(std::min(start, allPowerups.size()));
    allPowerupsActiveState.resize(allPowerups.size());
}

// Takes the pickup of this kind and slot from the pool, or makes it on first use; `key` joins the
// two, as in cr_3 for slot 3. A pooled one may be shrunken and marked as taken, which PlaceAgain
// undoes. It is appended as hidden, and CheckDistance shows it once the camera is near.
void PowerupManager::PlaceDynamic(const std::string& key, PowerUpType kind, SceneObject* slot, const Indices& indices) {
    if (!slot) return;
    Ref<Powerups>& pooled = powerUpsPool[key];
    if (pooled) {
        pooled->PlaceAgain();
        pooled->object.SetParent(slot, SceneObject::Keep::Local);
        pooled->transform.SetPose(slot->transform.Position(), slot->transform.Rotation());
    } else {
        pooled = Instantiate(kind, *slot, false);
    }
    if (!pooled) return;
    Append(pooled, indices, false);
    if (kind == PowerUpType::Teleport) pooled->teleportExit = slotReference->teleportsExit;
    MakeSpecialTarget(pooled);
}

// Replaces the tail with what is left for racer `jo`. A call for the racer already shown does
// nothing, even with other data; activePlayersJoinOrder has to be -1 or another racer's for a
// rebuild.
void PowerupManager::AddDynamicPowerUps(int jo, const PowerUps& powerups) {
    if (jo == activePlayersJoinOrder || !slotReference) return;
    activePlayersJoinOrder = jo;
    RemoveExistingDynamicPowerUps();
    if (const SceneObject* exit = slotReference->teleportsExit) {
        teleportExitPosition = exit->transform.Position();
        teleportExitRotation = exit->transform.LocalEuler();
    }
    if (powerups.t == 1) PlaceDynamic("t_0", PowerUpType::Teleport, slotReference->teleportsEnterance, {});
    struct Kind {
        const char* key;
        PowerUpType type;
        const std::vector<int>& left;
        const SlotReferenceContainer::Slots& slots;
    };
    for (const Kind& kind : {Kind{"zc_", PowerUpType::ZC, powerups.zc, slotReference->utilityToken},
                             {"qp_", PowerUpType::QP, powerups.qp, slotReference->qPToken},
                             {"cr_", PowerUpType::Charge, powerups.cr, slotReference->charge},
                             {"rp_", PowerUpType::Repair, powerups.rp, slotReference->repair},
                             {"ac_", PowerUpType::Code, powerups.ac, slotReference->code}})
        for (size_t i = 0; i < kind.left.size(); ++i) {
            // The value is the track's slot, its position in `left` the server's index. With 2,
            // -1, 5 the first goes to slot 2 as index 0 and the last to slot 5 as index 2; the -1
            // keeps that index from becoming 1.
            const int slot = kind.left[i];
            if (slot < 0 || size_t(slot) >= kind.slots.size()) continue; // taken, or not of this track
            PlaceDynamic(kind.key + std::to_string(slot), kind.type, kind.slots[size_t(slot)], {.server = int(i), .slot = slot});
        }
}

void PowerupManager::OnPlayerCollectPowerUpMultiplayer(int index) {
    if (index < 0 || size_t(index) >= allPowerups.size()) return;
    if (Powerups* powerup = allPowerups[size_t(index)]) powerup->OnPlayerCollectPowerUpMultiplayer();
}

// What is there once for each racer has another place in the list of who watches: all is left out there that was taken before.
Powerups* PowerupManager::FindTaken(int index, int jo, PowerUpType kind, int sid) const {
    // Relies on the order of the enum: kinds from Charge on lie in the tail, the earlier ones in
    // the shared part.
    const bool isForEach = kind >= PowerUpType::Charge;
    for (const Ref<Powerups>& powerup : allPowerups) {
        if (!powerup || isForEach != (powerup->positionListIndex >= dynamicPowerUpsStartIndex)) continue;
        // Shared pickups are matched by their place. Those of the tail are matched by kind and
        // server index, and only while the tail is that of `jo`; otherwise nothing is found.
        const bool isIt =
            isForEach ? jo == activePlayersJoinOrder && powerup->powerupType == kind && powerup->indexInServerList == sid : powerup->positionListIndex == index;
        if (isIt) return powerup;
    }
    return nullptr;
}

// Deals with the track and the icon first and with the opponent's record last, so that whoever
// watches this opponent later finds the pickup gone. The part for the record returns early when
// there is none, so steps needed in any case belong before it.
void PowerupManager::OnOpponentCollectedPowerUp(int index, int jo, PowerUpType powerUpType, int sid) {
    Powerups* powerup = FindTaken(index, jo, powerUpType, sid);
    const bool isAccepted = powerup && powerup->OnOpponentCollectPowerUp(powerup->positionListIndex, jo);
    ShowPowerUpIcon(jo, powerUpType);
    if (const MultiplayerPlayersController* players = MultiplayerPlayersController::instance;
        !isAccepted && players && powerUpType == PowerUpType::Teleport && jo != players->spectatingPlayersJoinOrder) {
        const CarControlBase* car = players->thisCarControl(jo);
        if (car && car->gVfx) car->gVfx->OpponentTeleportVfx();
    }
    StartRoutine(ResetTheOpponentsPowerUp(index, jo));

    const auto record = opponentPowerUpDict.find(jo);
    if (record == opponentPowerUpDict.end()) return;
    PowerUps& left = record->second;
    const auto take = [sid](std::vector<int>& slots) {
        // Marked and not erased, because `sid` counts entries: once entry 1 of three is taken, the
        // third must still answer to 2.
        if (sid >= 0 && size_t(sid) < slots.size()) slots[size_t(sid)] = taken;
    };
    switch (powerUpType) {
    case PowerUpType::Charge: return take(left.cr);
    case PowerUpType::Repair: return take(left.rp);
    case PowerUpType::ZC: return take(left.zc);
    case PowerUpType::Code: return take(left.ac);
    case PowerUpType::QP: return take(left.qp);
    case PowerUpType::Teleport: left.t = 0; return;
    default: return;
    }
}

void PowerupManager::OnStartSpectatingOpponent(int jo) {
    const auto record = opponentPowerUpDict.find(jo);
    if (record == opponentPowerUpDict.end()) {
        RemoveExistingDynamicPowerUps();
        activePlayersJoinOrder = -1; // whoever had them shown gets them again
        return;
    }
    // This may be the first use of the track's slots, hence the lookup here and the flag below,
    // without which CheckDistance would show nothing.
    if (!slotReference) slotReference = World::FindComponent<SlotReferenceContainer>();
    AddDynamicPowerUps(jo, record->second);
    hasInstantiationEnded = true;
}

// Replaces the records of all opponents at once. An entry that can't be read is left out and the
// others still count. The tail now on the track isn't rebuilt.
void PowerupManager::GetOpponentsDynamicPowerUpsData(const std::string& data) {
    PowerupManager* manager = Make();
    if (!manager) return;
    std::map<int, PowerUps> records;
    const Value all = ParseJson(data).value;
    for (const Value::Member& member : all.Entries())
        if (PowerUps record; ReadRecord(member.value, record, "the racers' power-ups")) records[Value(member.key).ToInt()] = std::move(record);
    manager->opponentPowerUpDict = std::move(records);
}

// ---- each frame ----

void PowerupManager::CheckDistance() {
    const bool isOver = GameManager::_gameStatus == GameStatus::Result; // a pad may still push
    if (!hasInstantiationEnded || (!isOver && !GameManager::IsRaceUnderWay())) return;
    const CameraControls* camera = CameraControls::instance;
    updateTimer += Time::Delta();
    // Distances are checked about ten times a second, while the pickups' own timers run each
    // frame. Without a camera the timer keeps growing, so the first frame that has one checks at
    // once.
    shouldUpdate = updateTimer >= 0.1f && camera;
    for (size_t i = 0; i < allPowerups.size(); ++i) { // a box may join them
        Powerups* powerup = allPowerups[i];
        if (!powerup || !powerup->isActive) continue;
        if (shouldUpdate) {
            const bool isNear = Distance(powerup->transform.Position(), camera->transform.Position()) <= powerup->distanceRequiredToActivate;
            int& state = allPowerupsActiveState[i];
            // Acts only when the state differs. A ramp is shown when near but not hidden again by
            // distance.
            if (isNear != (state == 1) && (isNear || powerup->powerupType != PowerUpType::Ramp)) {
                state = isNear ? 1 : 0;
                powerup->object.SetActive(isNear);
            }
        }
        // Also runs for those hidden by distance: a boost or a cooldown has to go on after the car
        // has left the pad behind.
        if (powerup->hasStarted) powerup->UpdateSwitch();
    }
    if (shouldUpdate) updateTimer = 0;
}

// The camera's flags choose between boost and drag; with both or neither set, a pad gives no push.
// The multipliers follow the speed: at half the limit the default boost gives 7 * 0.5 = 3.5 m/s²
// and the dragger -15. A ramp adds its own 4.5, whatever the flags say.
void PowerupManager::BoostOrDragAndRampFunctionality() {
    const CameraControls* camera = CameraControls::instance;
    const CarControl* car = GameManager::instance->carControl;
    if (!camera || !car || !car->myRigidbody) return;
    const auto push = [car](float acceleration) { car->myRigidbody->AddForce(car->transform.Forward() * acceleration, ForceMode::Acceleration); };
    if (boostOrDragStarted && camera->isBoosted != camera->isDragged) push((camera->isDragged ? draggerPower : boostPower) * boostMultiplier);
    if (rampBoostStarted) push(boostRampPower * rampMultiplier);
}

// ---- icons ----

void PowerupManager::ShowCurrentPowerupIcon() {
    const MultiplayerPlayersController* players = MultiplayerPlayersController::instance;
    ShowPowerUpIcon(players ? players->PlayerJoinOrder() : 0, GameManager::instance->currentPowerupType);
}

void PowerupManager::ShowPowerUpIcon(int jo, PowerUpType powerUpType) {
    if (GameManager::instance->Is_Multiplayer) {
        if (auto* hud = FindScreen<GameHUD_Multiplayer>(ScreenName::GameHudMultiplayer)) hud->PowerUpsIconDisplayer(jo, powerUpType);
    } else if (auto* hud = FindScreen<GameHud_Training>(ScreenName::GameHudTraining)) {
        hud->PowerUpsIconDisplayer(jo);
    }
}

void PowerupManager::ResetCurrentState(float delay, SceneObject* object, bool shouldDestroy, PowerUpType type) {
    StartRoutine(ResetCurrentPowerupState(delay, object, shouldDestroy, type));
}

// Clears the icon only if the current kind is still the one this wait was started for, so the end
// of a Boost doesn't wipe out a Key taken meanwhile. The object is held by Ref because
// PlayAnimation may have destroyed it before the delay is over.
Routine PowerupManager::ResetCurrentPowerupState(float delay, Ref<SceneObject> object, bool shouldDestroy, PowerUpType type) {
    co_await Seconds(delay);
    if (GameManager::instance->currentPowerupType == type) {
        GameManager::instance->currentPowerupType = PowerUpType::None;
        ShowCurrentPowerupIcon();
    }
    if (shouldDestroy && object) object->SetActive(false);
}

Routine PowerupManager::ResetTheOpponentsPowerUp(int /*positionIndex*/, int jo) {
    co_await Seconds(3);
    ShowPowerUpIcon(jo, PowerUpType::None);
}

} // namespace zento
