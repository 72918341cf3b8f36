/*
 * Converts the control layouts between JSON text and records. Parse repairs whatever was stored,
 * so that its callers get a complete set of entries with usable numbers. Find shares these entries
 * instead of copying them, so changes made through its result end up in ToText.
 */
#include "game/vehicle/controls/UIRectData.h"

#include "engine/data/Log.h"
#include "engine/math/Scalar.h"

#include <algorithm>
#include <cmath>

namespace zento {

using namespace engine;

// Out-of-range sizes and opacities move to the nearest limit, so a Size of 5 becomes 3, but NaN
// and infinity give the default. A position that is too far out returns to 0, separately for each
// axis.
static void ReplaceInvalidValues(UIRectData& rect) {
    constexpr float minSize = 0.1f, maxSize = 3;
    constexpr float maxDistance = 10000; // several times the size of a screen
    const UIRectData defaults;
    for (float* position : {&rect.PosX, &rect.PosY}) {
        const bool isValid = std::abs(*position) < maxDistance; // false for NaN, too
        if (!isValid) *position = 0;
    }
    rect.Size = std::isfinite(rect.Size) ? Clamp(rect.Size, minSize, maxSize) : defaults.Size;
    rect.Alpha = std::isfinite(rect.Alpha) ? Clamp(rect.Alpha, 0.0f, 1.0f) : defaults.Alpha;
}

// Returns the layouts as they are stored. They can be incomplete.
static UIRectDataInputUtiltity ReadStoredLayouts(const std::string& text) {
    UIRectDataInputUtiltity stored;
    if (text.empty()) return stored;
    const ParsedJson parsed = ParseJson(text);
    if (parsed) ReadRecord(parsed.value, stored, "the layout of the race's controls");
    else LogWarning("The layout of the race's controls cannot be read: ", parsed.error);
    return stored;
}

// Returns layout 0 and then layout 1, each with an entry for every id in `controlIds`. If only
// layout 0 is stored and has just id 3, the ids {3, 7} add a default 7 there and default entries
// for both ids in layout 1. Empty or unreadable text gives default entries throughout.
UIRectDataInputUtiltity UIRectDataInputUtiltity::Parse(const std::string& text, const std::vector<int>& controlIds) {
    const UIRectDataInputUtiltity stored = ReadStoredLayouts(text);
    UIRectDataInputUtiltity complete;
    for (const int mode : {0, 1}) {
        UIRectDataInputModes layout{mode, {}};
        const auto found = std::ranges::find(stored.uIRectDataInputModes, mode, &UIRectDataInputModes::inputIndex);
        if (found != stored.uIRectDataInputModes.end()) layout.uIRectDatas = found->uIRectDatas;
        // Null entries have to go first, because the loop below and Find dereference each pointer.
        std::erase(layout.uIRectDatas, nullptr);
        for (const auto& rect : layout.uIRectDatas) ReplaceInvalidValues(*rect);
        // The layout is added before the ids are checked, because Find searches `complete`.
        complete.uIRectDataInputModes.push_back(std::move(layout));
        for (const int id : controlIds)
            if (!complete.Find(mode, id)) complete.uIRectDataInputModes.back().uIRectDatas.push_back(std::make_shared<UIRectData>(UIRectData{id}));
    }
    return complete;
}

std::string UIRectDataInputUtiltity::ToText() const { return WriteJson(WriteRecord(*this)); }

// Returns the first match if an id occurs twice, and null if the mode or the id is missing.
std::shared_ptr<UIRectData> UIRectDataInputUtiltity::Find(int mode, int id) const {
    for (const UIRectDataInputModes& layout : uIRectDataInputModes) {
        if (layout.inputIndex != mode) continue;
        for (const auto& rect : layout.uIRectDatas)
            if (rect->id == id) return rect;
    }
    return nullptr;
}

} // namespace zento
