#include "engine/object/StepLists.h"

#include "engine/object/Component.h"

namespace engine {

StepLists::List StepLists::frame(Frame), StepLists::lateFrame(LateFrame), StepLists::fixedStep(FixedStep);
std::vector<Component*> StepLists::firstFrames;

void StepLists::Add(Component& component, const ComponentType& type, bool needsFirstFrame) {
    if (needsFirstFrame) {
        component.stepPlaces[FirstFrame] = firstFrames.size();
        firstFrames.push_back(&component);
    }
    if (type.hasFrame) frame.Add(component, type.frameOrder);
    if (type.hasLateFrame) lateFrame.Add(component, type.frameOrder);
    if (type.hasFixedStep) fixedStep.Add(component, type.frameOrder);
}

void StepLists::Remove(Component& component, const ComponentType& type) {
    const size_t firstFrame = component.stepPlaces[FirstFrame];
    if (firstFrame < firstFrames.size() && firstFrames[firstFrame] == &component) firstFrames[firstFrame] = nullptr;
    if (type.hasFrame) frame.Remove(component, type.frameOrder);
    if (type.hasLateFrame) lateFrame.Remove(component, type.frameOrder);
    if (type.hasFixedStep) fixedStep.Remove(component, type.frameOrder);
}

void StepLists::List::Add(Component& component, int order) {
    Row& row = rows[order];
    component.stepPlaces[step] = row.members.size();
    row.members.push_back(&component);
}

void StepLists::List::Remove(Component& component, int order) {
    Row& row = rows[order];
    row.members[component.stepPlaces[step]] = nullptr;
    ++row.gaps;
    if (running == 0) CloseGaps(row);
}

void StepLists::List::CloseGaps(Row& row) {
    if (row.gaps <= row.members.size() / 2) return; // not worth moving everyone for
    std::erase(row.members, nullptr);
    for (size_t i = 0; i < row.members.size(); ++i) row.members[i]->stepPlaces[step] = i;
    row.gaps = 0;
}

} // namespace engine
