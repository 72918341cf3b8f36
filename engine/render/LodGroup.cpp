#include "engine/render/LodGroup.h"

#include <algorithm>
#include <map>
#include <optional>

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

void LodGroup::Measure() {
    std::optional<Bounds> bounds;
    std::map<MeshView*, std::pair<size_t, size_t>> shown; // from which level to which
    for (size_t i = 0; i < levels.size(); ++i)
        for (const Ref<MeshView>& view : levels[i].views) {
            if (!view) continue;
            shown.try_emplace(view.Get(), i, i).first->second.second = i;
            if (view->Mesh()) bounds ? bounds->Include(view->WorldBounds()) : void(bounds = view->WorldBounds());
        }
    if (!bounds) return;
    const Vector3 scale = transform.Scale();
    centre = transform.ToLocalPoint(bounds->centre);
    size = 2 * std::max({bounds->extents.x, bounds->extents.y, bounds->extents.z}) / std::max({scale.x, scale.y, scale.z, 1e-6f});
    spans.clear();
    for (const auto& [view, range] : shown) {
        auto span = std::ranges::find_if(spans, [&](const Span& known) { return known.first == range.first && known.last == range.second; });
        if (span == spans.end()) span = spans.insert(span, {range.first, range.second, {}, std::make_shared<MeshView::Detail>()});
        span->views.push_back(view);
    }
    isMeasured = true;
    shownFor = {};
}

void LodGroup::Update() {
    if (!isMeasured) Measure();
    const State state{transform.PoseVersion(), bias, reach};
    if (!isMeasured || shownFor == state) return;
    shownFor = state;
    const Vector3 place = transform.ToWorldPoint(centre), scale = transform.Scale();
    const float end = levels.back().height * bias / std::max(reach, 1e-6f);
    for (const Span& span : spans) {
        const float least = span.last + 1 == levels.size() ? end : levels[span.last].height;
        const float most = span.first == 0 ? 1e9f : levels[span.first - 1].height;
        *span.detail = {place, size * std::max({scale.x, scale.y, scale.z}) * bias, least, most, end};
        for (const Ref<MeshView>& view : span.views) // a wheel is in its car's group too
            if (view) view->detail = span.detail;
    }
}

void LodGroup::UpdateAll() {
    for (LodGroup* group : running.All()) group->Update();
}

} // namespace engine
