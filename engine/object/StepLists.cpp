#include "engine/object/StepLists.h"

#include "engine/object/Component.h"

#include <algorithm>

namespace engine {

StepLists::List StepLists::frame, StepLists::lateFrame, StepLists::fixedStep;
std::vector<Component*> StepLists::firstFrames;

void StepLists::Add(Component& component, const ComponentType& type, bool needsFirstFrame) {
    if (needsFirstFrame) firstFrames.push_back(&component);
    if (type.hasFrame) frame.Add(component, type.frameOrder);
    if (type.hasLateFrame) lateFrame.Add(component, type.frameOrder);
    if (type.hasFixedStep) fixedStep.Add(component, type.frameOrder);
}

void StepLists::Remove(Component& component, const ComponentType& type) {
    std::replace(firstFrames.begin(), firstFrames.end(), &component, static_cast<Component*>(nullptr));
    if (type.hasFrame) frame.Remove(component, type.frameOrder);
    if (type.hasLateFrame) lateFrame.Remove(component, type.frameOrder);
    if (type.hasFixedStep) fixedStep.Remove(component, type.frameOrder);
}

void StepLists::List::Add(Component& component, int order) {
    Row& row = rows[order];
    row.places[&component] = row.members.size();
    row.members.push_back(&component);
}

void StepLists::List::Remove(Component& component, int order) {
    Row& row = rows[order];
    const auto place = row.places.find(&component);
    if (place == row.places.end()) return;
    row.members[place->second] = nullptr;
    row.places.erase(place);
    ++row.gaps;
    if (running == 0 && row.gaps > row.members.size() / 2) Compact();
}

void StepLists::List::Compact() {
    for (auto& [order, row] : rows) {
        if (row.gaps == 0) continue;
        std::erase(row.members, nullptr);
        for (size_t i = 0; i < row.members.size(); ++i) row.places[row.members[i]] = i;
        row.gaps = 0;
    }
}

} // namespace engine
