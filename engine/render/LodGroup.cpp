#include "engine/render/LodGroup.h"

#include <algorithm>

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
    isMeasured = false;
}

void LodGroup::Deactivated() {
    running.Remove(*this);
    Release();
}

void LodGroup::Release() {
    for (const Level& level : levels)
        for (const Ref<MeshView>& view : level.views)
            if (view) view->detail.reset();
}

void LodGroup::SetLevels(std::vector<Level> newLevels) {
    Release();
    levels = std::move(newLevels);
    isMeasured = false;
}

void LodGroup::RecalculateBounds() { isMeasured = false; }

static bool IsInFinerLevel(const std::vector<LodGroup::Level>& levels, size_t level, const MeshView* view) {
    return std::any_of(levels.begin(), levels.begin() + std::ptrdiff_t(level), [&](const LodGroup::Level& finer) {
        return std::any_of(finer.views.begin(), finer.views.end(), [&](const Ref<MeshView>& other) { return other.Get() == view; });
    });
}

void LodGroup::Update() {
    if (!isMeasured) {
        std::optional<Bounds> bounds;
        for (const Level& level : levels)
            for (const Ref<MeshView>& view : level.views)
                if (view && view->Mesh()) bounds ? bounds->Include(view->WorldBounds()) : void(bounds = view->WorldBounds());
        if (!bounds) return;
        const Vector3 scale = transform.Scale();
        centre = transform.ToLocalPoint(bounds->centre);
        size = 2 * std::max({bounds->extents.x, bounds->extents.y, bounds->extents.z}) / std::max({scale.x, scale.y, scale.z, 1e-6f});
        isMeasured = true;
        shownFor = {};
    }
    const State state{transform.Version(), bias, reach};
    if (levels.empty() || shownFor == state) return;
    shownFor = state;
    const Vector3 place = transform.ToWorldPoint(centre), scale = transform.Scale();
    const float end = levels.back().height * bias / std::max(reach, 1e-6f);
    float most = 1e9f;
    for (size_t i = 0; i < levels.size(); ++i) {
        const Level& level = levels[i];
        const float least = i + 1 == levels.size() ? end : level.height;
        const auto detail = std::make_shared<const MeshView::Detail>(
            MeshView::Detail{place, size * std::max({scale.x, scale.y, scale.z}) * bias, least, most, end});
        for (const Ref<MeshView>& view : level.views) {
            if (!view) continue;
            if (!IsInFinerLevel(levels, i, view.Get())) {
                view->detail = detail;
                continue;
            }
            MeshView::Detail joint = *view->detail;
            joint.least = least;
            view->detail = std::make_shared<const MeshView::Detail>(joint);
        }
        most = level.height;
    }
}

void LodGroup::UpdateAll() {
    for (LodGroup* group : running.All()) group->Update();
}

} // namespace engine
