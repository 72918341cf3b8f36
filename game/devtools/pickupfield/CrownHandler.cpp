/*
 * Keeps a pool of crowns and three lists of free positions, one for each priority. Placing a crown
 * takes it from the pool and removes a random position from its list. When the crown is collected,
 * CrownPickUp returns it to the pool and calls SetIsCrownPicked, which puts the position back. The
 * pool is shared by name with ExplodeCrown, which takes crowns from it too.
 */
#include "game/devtools/pickupfield/CrownHandler.h"

#include "engine/input/Input.h"
#include "engine/math/Random.h"
#include "game/core/SimplePool.h"
#include "game/core/content/BuiltIn.h"
#include "game/devtools/pickupfield/CrownPickUp.h"

namespace zento {

static const RegisterComponent<CrownHandler> crownHandler("CrownHandler");

void CrownHandler::FirstFrame() {
    // Comes before the check of the asset, so the pool is filled for ExplodeCrown even if this
    // component can't place crowns itself.
    InitializeCrown();
    positionAsset = LoadBuiltIn<CrownSO>("CrownPosition");
    if (!positionAsset || positionAsset->positionList.size() < 3) {
        LogError(object.Path(), ": the asset with the crowns' positions is missing, or has fewer than three lists");
        return;
    }
    // These are copies, because the lists shrink and grow during play while the asset must keep
    // every position.
    crownSet1 = positionAsset->positionList[0].positionNodeIndex;
    crownSet2 = positionAsset->positionList[1].positionNodeIndex;
    crownSet3 = positionAsset->positionList[2].positionNodeIndex;
    SetCrownPosition();
}

void CrownHandler::Frame() {
    if (Input::WasKeyPressed("c")) SetCrownPosition();
}

void CrownHandler::InitializeCrown() {
    auto& pool = SimplePoolHelper::GetPool<CrownPickUp>("Crown");
    pool.Clear(); // all scenes share this pool, so it may contain crowns of an earlier scene
    pool.OnPush = [](const Ref<CrownPickUp>& returnedCrown) { returnedCrown->object.SetActive(false); };
    pool.CreateFunction = [self = Ref(this)](const Ref<CrownPickUp>&) -> Ref<CrownPickUp> {
        // The pool can outlive this scene, so the function holds a Ref and creates nothing once
        // the handler is gone.
        if (!self || !self->crown) return nullptr;
        CrownPickUp* newCrown = World::Copy(*self->crown, &self->object).Get<CrownPickUp>();
        if (newCrown) newCrown->Init(*self);
        return newCrown;
    };
    pool.Populate(crownSpawnCount);
}

void CrownHandler::SetCrownPosition() {
    constexpr int crownCount = 15;
    constexpr int maxFirstPriority = 6;         // maximum number of crowns with the first priority
    constexpr int reservedForThirdPriority = 4; // number of crowns that are reserved for the third priority
    int crownsLeft = crownCount;
    crownsLeft -= PopulateCrownPos(CrownPriority::First, crownSet1, maxFirstPriority);
    // If the first list has ten positions, 6 crowns go there and 9 are left, so the second list
    // gets at most 5 and the third at least 4 if it has room. If the first list has only 2, the
    // second may get 9.
    crownsLeft -= PopulateCrownPos(CrownPriority::Second, crownSet2, crownsLeft - reservedForThirdPriority);
    PopulateCrownPos(CrownPriority::Third, crownSet3, crownsLeft);
}

int CrownHandler::PopulateCrownPos(CrownPriority priority, std::vector<PositionNodeIndex>& freePositions, int maxCount) {
    const int crownCount = std::min(maxCount, int(freePositions.size()));
    for (int placedCount = 0; placedCount < crownCount; ++placedCount) {
        const Ref<CrownPickUp> crownPickup = SimplePoolHelper::Pop<CrownPickUp>("Crown");
        if (!crownPickup) return placedCount;
        const auto chosenPosition = freePositions.begin() + Random::Range(0, int(freePositions.size()));
        crownPickup->transform.SetLocalPosition(chosenPosition->position);
        crownPickup->object.SetActive(true);
        crownPickup->SetSlotPriority(priority, chosenPosition->index);
        // Must come last, because erasing makes the iterator invalid.
        freePositions.erase(chosenPosition);
    }
    return std::max(crownCount, 0);
}

void CrownHandler::SetIsCrownPicked(CrownPriority priority, int slot) {
    if (!positionAsset || priority == CrownPriority::None) return;
    // First has the value 1 but its list is at index 0. The slot is then looked up in the asset's
    // full list, so each stored index must equal the position's place there.
    const size_t listIndex = size_t(priority) - 1;
    const std::vector<PositionNodeIndex>& allPositions = positionAsset->positionList[listIndex].positionNodeIndex;
    std::vector<PositionNodeIndex>* const freePositions[] = {&crownSet1, &crownSet2, &crownSet3};
    if (slot >= 0 && size_t(slot) < allPositions.size()) freePositions[listIndex]->push_back(allPositions[size_t(slot)]);
}

void CrownHandler::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("crown", crown)("crownSpawnCount", crownSpawnCount);
}

} // namespace zento
