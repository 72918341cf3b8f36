#include "engine/render/LodGroup.h"

#include <algorithm>
#include <map>

namespace engine {

Roster<LodGroup> LodGroup::running;
float LodGroup::bias = 1;
static const RegisterComponent<LodGroup> registration("LodGroup");

void LodGroup::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("levels", levels)("reach", reach);
}

void LodGroup::Activated() {
    running.Add(*this);
    isSetUp = false;
}

void LodGroup::Deactivated() {
    running.Remove(*this);
    ClearLodRanges();
}

void LodGroup::ClearLodRanges() {
    for (const Level& level : levels)
        for (const Ref<MeshView>& view : level.views)
            if (view) view->lodRange.reset();
}

void LodGroup::SetLevels(std::vector<Level> newLevels) {
    ClearLodRanges();
    levels = std::move(newLevels);
    isSetUp = false;
}

void LodGroup::RecalculateBounds() { isSetUp = false; }

static float LargestComponent(Vector3 vector) { return std::max({vector.x, vector.y, vector.z}); }

void LodGroup::SetUp() {
    const std::optional<Bounds> bounds = MeasureMeshes();
    if (!bounds) return;
    centre = transform.ToLocalPoint(bounds->centre);
    size = 2 * LargestComponent(bounds->extents) / std::max(LargestComponent(transform.Scale()), 1e-6f);
    CreateSharedRanges();
    isSetUp = true;
    lastInputs = {};
}

// Returns the world bounds of all meshes, or nothing if there are no meshes.
std::optional<Bounds> LodGroup::MeasureMeshes() const {
    std::optional<Bounds> bounds;
    for (const Level& level : levels)
        for (const Ref<MeshView>& view : level.views) {
            if (!view || !view->Mesh()) continue;
            if (bounds) bounds->Include(view->WorldBounds());
            else bounds = view->WorldBounds();
        }
    return bounds;
}

void LodGroup::CreateSharedRanges() {
    struct LevelRange {
        size_t first, last;
    };
    std::map<MeshView*, LevelRange> levelRanges;
    for (size_t level = 0; level < levels.size(); ++level)
        for (const Ref<MeshView>& view : levels[level].views) {
            if (!view) continue;
            const auto entry = levelRanges.try_emplace(view.Get(), LevelRange{level, level}).first;
            entry->second.last = level;
        }

    sharedRanges.clear();
    for (const auto& [view, range] : levelRanges) {
        const auto hasSameLevels = [&range](const SharedRange& other) { return other.firstLevel == range.first && other.lastLevel == range.last; };
        auto shared = std::ranges::find_if(sharedRanges, hasSameLevels);
        if (shared == sharedRanges.end()) shared = sharedRanges.insert(shared, {range.first, range.last, {}, std::make_shared<MeshView::LodRange>()});
        shared->views.push_back(view);
    }
}

void LodGroup::Update() {
    if (!isSetUp) SetUp();
    const Inputs inputs{transform.PoseVersion(), bias, reach};
    if (!isSetUp || lastInputs == inputs) return;
    lastInputs = inputs;

    const Vector3 worldCentre = transform.ToWorldPoint(centre);
    // The bias changes the size that is compared with the heights of the levels. The height at which the object disappears is multiplied by the
    // bias, too, so that the object still disappears at the same distance.
    const float biasedSize = size * LargestComponent(transform.Scale()) * bias;
    const float hiddenBelow = levels.back().height * bias / std::max(reach, 1e-6f);
    for (const SharedRange& shared : sharedRanges) {
        const bool includesLastLevel = shared.lastLevel + 1 == levels.size();
        const bool includesFirstLevel = shared.firstLevel == 0;
        MeshView::LodRange& lodRange = *shared.lodRange;
        lodRange.centre = worldCentre;
        lodRange.size = biasedSize;
        lodRange.minHeight = includesLastLevel ? hiddenBelow : levels[shared.lastLevel].height;
        lodRange.maxHeight = includesFirstLevel ? 1e9f : levels[shared.firstLevel - 1].height;
        lodRange.hiddenBelow = hiddenBelow;
        // A mesh can belong to two groups. For example, a wheel has its own group and is also part of its car's group. The group that is
        // updated last decides when the mesh is drawn.
        for (const Ref<MeshView>& view : shared.views)
            if (view) view->lodRange = shared.lodRange;
    }
}

void LodGroup::UpdateAll() {
    for (LodGroup* group : running.All()) group->Update();
}

} // namespace engine
