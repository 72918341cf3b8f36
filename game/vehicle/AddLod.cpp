/*
 * Gives the LodGroup on this object three levels of detail, gathered from the Lod_Reference parts
 * below it. FirstFrame starts a routine that waits until the car is built or its maker is gone; in
 * the first case Build fills the levels.
 */
#include "game/vehicle/AddLod.h"

#include "engine/render/LodGroup.h"
#include "game/vehicle/CarMaker.h"
#include "game/vehicle/CarSettings.h"
#include "game/world/Lod_Reference.h"

namespace zento {

static const RegisterComponent<AddLod> addLod("AddLod");

void AddLod::FirstFrame() { StartRoutine(WaitForCar()); }

Routine AddLod::WaitForCar() {
    // The settings go when a race takes the car over; the builder knows more by then.
    const CarSettings* settings = object.GetInParents<CarSettings>();
    // Held weakly, so that the wait doesn't keep the maker alive. If it expires, the routine ends
    // without building.
    const std::weak_ptr<CarMaker> maker = settings ? settings->carMaker : std::weak_ptr<CarMaker>();
    const auto isDecided = [&maker] {
        const auto car = maker.lock();
        return !car || car->isCarBuilt;
    };
    co_await Until(isDecided);
    if (const auto car = maker.lock()) Build(car->carDetails->rim.rimLiningColor != "NONE");
}

void AddLod::Build(bool hasStrip) {
    constexpr std::array<float, 3> heights{0.35f, 0.25f, 0.05f}; // shares of the picture's height
    std::vector<LodGroup::Level> levels;
    for (size_t level = 0; level < heights.size(); ++level) {
        levels.push_back({heights[level], {}});
        for (const Lod_Reference* part : object.GetAllInChildren<Lod_Reference>()) {
            const auto& views = part->Level(int(level));
            // Without a strip, four views become three. An empty list stays at 0, since taking one
            // off would wrap the unsigned count round.
            const size_t count = views.size() - (hasStrip || views.empty() ? 0 : 1); // the strip is the last one
            levels.back().views.insert(levels.back().views.end(), views.begin(), views.begin() + std::ptrdiff_t(count));
        }
    }
    auto* group = object.Get<LodGroup>();
    if (!group) return;
    group->SetLevels(std::move(levels));
    group->reach = CarMaker::lodDistanceFactor;
}

} // namespace zento
