/*
 * Reads the layout of the race's controls from JSON and completes it. Whatever the text holds,
 * Parse returns modes 0 and 1, each with an entry for every id asked for; usable entries are kept
 * with their numbers mended, and the gaps get defaults.
 */
#include "game/vehicle/UIRectData.h"

#include "engine/data/Log.h"
#include "engine/math/Scalar.h"

#include <algorithm>
#include <cmath>

namespace zento {

using namespace engine;

static void Mend(UIRectData& rect) {
    constexpr float smallest = 0.1f, largest = 3;
    const UIRectData standard;
    if (!std::isfinite(rect.PosX)) rect.PosX = standard.PosX;
    if (!std::isfinite(rect.PosY)) rect.PosY = standard.PosY;
    // Clamp alone would not reliably catch a NaN, so finiteness is tested first. Positions get
    // that test only and have no range.
    rect.Size = std::isfinite(rect.Size) ? Clamp(rect.Size, smallest, largest) : standard.Size;
    rect.Alpha = std::isfinite(rect.Alpha) ? Clamp(rect.Alpha, 0.0f, 1.0f) : standard.Alpha;
}

UIRectDataInputUtiltity UIRectDataInputUtiltity::Parse(const std::string& text, const std::vector<int>& controlIds) {
    UIRectDataInputUtiltity stored, whole;
    if (!text.empty()) {
        const ParsedJson parsed = ParseJson(text);
        if (parsed) ReadRecord(parsed.value, stored, "the layout of the race's controls");
        else LogWarning("The layout of the race's controls cannot be read: ", parsed.error);
    }
    for (const int mode : {0, 1}) {
        UIRectDataInputModes layout{mode, {}};
        // The first layout of a mode counts; repeated ones and modes other than 0 and 1 are
        // dropped.
        const auto found = std::ranges::find(stored.uIRectDataInputModes, mode, &UIRectDataInputModes::inputIndex);
        if (found != stored.uIRectDataInputModes.end()) layout.uIRectDatas = found->uIRectDatas;
        // Must come before Mend and Find, which both dereference each entry.
        std::erase(layout.uIRectDatas, nullptr);
        for (const auto& rect : layout.uIRectDatas) Mend(*rect);
        // Added before the gaps are filled, because Find searches whole and would otherwise miss
        // the entries just read.
        whole.uIRectDataInputModes.push_back(std::move(layout));
        for (const int id : controlIds)
            if (!whole.Find(mode, id)) whole.uIRectDataInputModes.back().uIRectDatas.push_back(std::make_shared<UIRectData>(UIRectData{id}));
    }
    return whole;
}

std::string UIRectDataInputUtiltity::ToText() const { return WriteJson(WriteRecord(*this)); }

std::shared_ptr<UIRectData> UIRectDataInputUtiltity::Find(int mode, int id) const {
    for (const UIRectDataInputModes& layout : uIRectDataInputModes) {
        if (layout.inputIndex != mode) continue;
        // The first entry with the id wins. The result is shared, so changing it changes this
        // layout.
        for (const auto& rect : layout.uIRectDatas)
            if (rect->id == id) return rect;
    }
    return nullptr;
}

} // namespace zento
