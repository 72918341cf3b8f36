/*
 * Records which running components take part in which step. Each component remembers its index in
 * each list, so it can be removed without a search. Removal leaves a null entry instead of moving
 * the others, which keeps their indices and any running loop valid.
 */
#include "engine/object/StepLists.h"

#include "engine/object/Component.h"

namespace engine {

StepLists::List StepLists::frame(Frame), StepLists::lateFrame(LateFrame), StepLists::fixedStep(FixedStep);
std::vector<Component*> StepLists::awaitingFirstFrame;

void StepLists::Add(Component& component, const ComponentType& type, bool needsFirstFrame) {
    if (needsFirstFrame) {
        component.stepListIndices[FirstFrame] = awaitingFirstFrame.size();
        awaitingFirstFrame.push_back(&component);
    }
    if (type.hasFrame) frame.Add(component, type.frameOrder);
    if (type.hasLateFrame) lateFrame.Add(component, type.frameOrder);
    if (type.hasFixedStep) fixedStep.Add(component, type.frameOrder);
}

void StepLists::Remove(Component& component, const ComponentType& type) {
    const size_t firstFrameIndex = component.stepListIndices[FirstFrame];
    // The stored index may be out of date if the component isn't waiting, so the entry must really
    // be this component.
    const bool isAwaitingFirstFrame = firstFrameIndex < awaitingFirstFrame.size() && awaitingFirstFrame[firstFrameIndex] == &component;
    if (isAwaitingFirstFrame) awaitingFirstFrame[firstFrameIndex] = nullptr;
    if (type.hasFrame) frame.Remove(component, type.frameOrder);
    if (type.hasLateFrame) lateFrame.Remove(component, type.frameOrder);
    if (type.hasFixedStep) fixedStep.Remove(component, type.frameOrder);
}

void StepLists::List::Add(Component& component, int frameOrder) {
    Row& row = rows[frameOrder];
    component.stepListIndices[step] = row.members.size();
    row.members.push_back(&component);
}

void StepLists::List::Remove(Component& component, int frameOrder) {
    Row& row = rows[frameOrder];
    row.members[component.stepListIndices[step]] = nullptr;
    ++row.gapCount;
    // During a loop, closing gaps would move entries past its index. `ForEach` does it when the
    // outermost loop ends.
    if (activeLoopCount == 0) RemoveGapsIfMany(row);
}

void StepLists::List::RemoveGapsIfMany(Row& row) {
    // With 5 entries, 2 gaps stay and the third triggers the cleanup.
    const bool areMostEntriesGaps = row.gapCount > row.members.size() / 2;
    if (!areMostEntriesGaps) return; // moving the other entries takes longer than skipping the gaps
    std::erase(row.members, nullptr);
    // The entries have moved, so `Remove` would clear the wrong ones without new indices.
    for (size_t i = 0; i < row.members.size(); ++i) row.members[i]->stepListIndices[step] = i;
    row.gapCount = 0;
}

} // namespace engine
