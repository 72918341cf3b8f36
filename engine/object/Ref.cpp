#include "engine/object/Ref.h"

#include <memory>
#include <vector>

namespace engine {

namespace {

struct SlotTable {
    std::vector<uint32_t> generations{0}; // one for each slot; slot 0 is never used
    std::vector<uint32_t> freeSlots;
};

SlotTable& Slots() {
    // The table is never destroyed, because static objects still use it while the program exits.
    static SlotTable& table = *std::make_unique<SlotTable>().release();
    return table;
}

} // namespace

Object::Object() {
    SlotTable& table = Slots();
    if (table.freeSlots.empty()) {
        slot = uint32_t(table.generations.size());
        table.generations.push_back(1);
    } else {
        slot = table.freeSlots.back();
        table.freeSlots.pop_back();
    }
    generation = table.generations[slot];
}

Object::~Object() {
    InvalidateReferences();
    Slots().freeSlots.push_back(slot);
}

void Object::InvalidateReferences() {
    if (IsAlive(slot, generation)) ++Slots().generations[slot];
}

bool Object::IsAlive(uint32_t slot, uint32_t generation) { return Slots().generations[slot] == generation; }

} // namespace engine
