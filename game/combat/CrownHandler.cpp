/*
 * Lays crowns from a shared pool on random free places in three lists of falling priority.
 * FirstFrame fills the pool before it loads the lists and lays the first crowns, since laying
 * takes them from the pool. A place leaves its free list when a crown is put there, and
 * SetIsCrownPicked puts it back once the crown is collected.
 */
#include "game/combat/CrownHandler.h"

#include "engine/input/Input.h"
#include "engine/math/Random.h"
#include "game/combat/CrownPickUp.h"
#include "game/core/SimplePool.h"
#include "game/core/content/BuiltIn.h"

namespace zento {

static const RegisterComponent<CrownHandler> crownHandler("CrownHandler");

void CrownHandler::FirstFrame() {
    InitializeCrown();
    positions = LoadBuiltIn<CrownSO>("CrownPosition");
    if (!positions || positions->positionList.size() < 3) return LogError(object.Path(), ": there are no three lists of places for crowns");
    crownSet1 = positions->positionList[0].positionNodeIndex;
    crownSet2 = positions->positionList[1].positionNodeIndex;
    crownSet3 = positions->positionList[2].positionNodeIndex;
    SetCrownPosition();
}

void CrownHandler::Frame() {
    if (Input::WasKeyPressed("c")) SetCrownPosition();
}

void CrownHandler::InitializeCrown() {
    auto& pool = SimplePoolHelper::GetPool<CrownPickUp>("Crown");
    pool.Clear(); // of an earlier scene
    // CrownPickUp also relies on this: an inactive crown counts as collected.
    pool.OnPush = [](const Ref<CrownPickUp>& item) { item->object.SetActive(false); };
    // The pool can outlast this handler's scene, so the function checks that the handler still
    // exists.
    pool.CreateFunction = [self = Ref(this)](const Ref<CrownPickUp>&) -> Ref<CrownPickUp> {
        if (!self || !self->crown) return nullptr;
        CrownPickUp* made = World::Copy(*self->crown, &self->object).Get<CrownPickUp>();
        if (made) made->Init(*self);
        return made;
    };
    pool.Populate(crownSpawnCount);
}

// Lays up to 15 crowns. With enough places the split is 6, 5 and 4. If the first list has only 4
// free, the second may take 7, and 4 are still left for the third.
void CrownHandler::SetCrownPosition() {
    int remaining = 15;
    constexpr int mostOfFirst = 6, keptForThird = 4;
    PopulateCrownPos(CrownPriority::First, crownSet1, mostOfFirst, remaining);
    PopulateCrownPos(CrownPriority::Second, crownSet2, remaining - keptForThird, remaining);
    PopulateCrownPos(CrownPriority::Third, crownSet3, remaining, remaining);
}

void CrownHandler::PopulateCrownPos(CrownPriority tier, std::vector<PositionNodeIndex>& free, int count, int& remaining) {
    for (count = std::min(count, int(free.size())); count > 0; --count) {
        const Ref<CrownPickUp> one = SimplePoolHelper::Pop<CrownPickUp>("Crown");
        if (!one) return;
        const auto place = free.begin() + Random::Range(0, int(free.size()));
        one->transform.SetLocalPosition(place->position);
        one->object.SetActive(true);
        one->SetSlotPriority(tier, place->index);
        // Erasing makes the iterator invalid, so the position and index must be read before this.
        free.erase(place);
        --remaining;
    }
}

// The slot counts in the full loaded list, not in the shrinking free one. Second maps to list 1,
// and a slot out of range is ignored.
void CrownHandler::SetIsCrownPicked(CrownPriority tier, int slot) {
    if (!positions || tier == CrownPriority::None) return;
    const auto& all = positions->positionList[size_t(tier) - 1].positionNodeIndex;
    std::vector<PositionNodeIndex>* const free[] = {&crownSet1, &crownSet2, &crownSet3};
    if (slot >= 0 && size_t(slot) < all.size()) free[size_t(tier) - 1]->push_back(all[size_t(slot)]);
}

void CrownHandler::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("crown", crown)("crownSpawnCount", crownSpawnCount);
}

} // namespace zento
