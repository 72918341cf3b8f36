#include "engine/object/Ref.h"

#include <memory>
#include <vector>

namespace engine {

namespace {
struct SlotTable {
    std::vector<uint32_t> generations{0}; // slot 0 is none
    std::vector<uint32_t> free;
};
SlotTable& Slots() {
    static SlotTable& table = *std::make_unique<SlotTable>().release(); // outlives every static object that holds a Ref
    return table;
}
} // namespace

Object::Object() {
    SlotTable& table = Slots();
    if (table.free.empty()) {
        slot = uint32_t(table.generations.size());
        table.generations.push_back(1);
    } else {
        slot = table.free.back();
        table.free.pop_back();
    }
    generation = table.generations[slot];
}

Object::~Object() {
    InvalidateReferences();
    Slots().free.push_back(slot);
}

void Object::InvalidateReferences() {
    if (Slots().generations[slot] == generation) ++Slots().generations[slot];
}

bool IsAlive(uint32_t slot, uint32_t generation) { return Slots().generations[slot] == generation; }

} // namespace engine
