#include "game/vehicle/appearance/AddLod.h"

#include "engine/render/LodGroup.h"
#include "game/vehicle/CarSettings.h"
#include "game/vehicle/appearance/CarMaker.h"
#include "game/vehicle/appearance/Lod_Reference.h"

namespace zento {

static const RegisterComponent<AddLod> addLod("AddLod");

void AddLod::FirstFrame() { StartRoutine(SetUpWhenCarIsBuilt()); }

Routine AddLod::SetUpWhenCarIsBuilt() {
    // Get the builder now: in a race, the settings are removed before this routine continues.
    const CarSettings* settings = object.GetInParents<CarSettings>();
    const std::weak_ptr<CarMaker> maker = settings ? settings->carMaker : std::weak_ptr<CarMaker>();
    const auto isBuiltOrRemoved = [&maker] {
        const auto existingMaker = maker.lock();
        return !existingMaker || existingMaker->isCarBuilt;
    };
    co_await Until(isBuiltOrRemoved);
    const auto builtCar = maker.lock();
    if (builtCar) SetUpLodGroup(builtCar->carDetails->rim.rimLiningColor != "NONE");
}

void AddLod::SetUpLodGroup(bool hasRimStrip) {
    constexpr std::array<float, 3> minHeights{0.35f, 0.25f, 0.05f}; // minimum height of the wheel for each level, as a fraction of the screen's height
    std::vector<LodGroup::Level> levels;
    for (size_t i = 0; i < minHeights.size(); ++i) {
        LodGroup::Level level{minHeights[i], {}};
        for (const Lod_Reference* part : object.GetAllInChildren<Lod_Reference>()) {
            const std::vector<Ref<MeshView>>& meshes = part->Level(int(i));
            const bool skipsLastMesh = !hasRimStrip && !meshes.empty(); // the last mesh is the rim strip, which this car doesn't have
            level.views.insert(level.views.end(), meshes.begin(), skipsLastMesh ? meshes.end() - 1 : meshes.end());
        }
        levels.push_back(level);
    }
    auto* group = object.Get<LodGroup>();
    if (!group) return;
    group->SetLevels(std::move(levels));
    group->reach = CarMaker::lodDistanceFactor;
}

} // namespace zento
