#pragma once
#include <cstddef>
#include <map>
#include <vector>

namespace engine {

class Component;
struct ComponentType;

// Lists of the running components, one list for each step of a frame. `World` goes through them to call the steps.
class StepLists {
public:
    static void Add(Component& component, const ComponentType& type, bool needsFirstFrame);
    static void Remove(Component& component, const ComponentType& type);

    enum Step { FirstFrame, FixedStep, Frame, LateFrame, StepCount };

    // The components that take part in one step.
    class List {
    public:
        explicit List(Step step) : step(step) {}
        void Add(Component& component, int frameOrder);
        void Remove(Component& component, int frameOrder);

        // Calls the action for each component. Lower values of `frameOrder` come first. The action may add and remove components. An added
        // component is left out until the next call, unless its `frameOrder` is higher than the current one.
        template <class Action> void ForEach(Action action) {
            ++activeLoopCount;
            for (auto& [frameOrder, row] : rows) {
                const size_t count = row.members.size();
                for (size_t i = 0; i < count; ++i)
                    if (Component* member = row.members[i]) action(*member);
            }
            --activeLoopCount;
            if (activeLoopCount > 0) return;
            for (auto& [frameOrder, row] : rows) RemoveGapsIfMany(row);
        }

    private:
        // Components with the same `frameOrder`. A removed component leaves a null entry, so that the others keep their index.
        struct Row {
            std::vector<Component*> members;
            size_t gapCount = 0; // number of null entries
        };
        void RemoveGapsIfMany(Row& row);

        Step step;
        std::map<int, Row> rows; // by `frameOrder`
        int activeLoopCount = 0; // calls of ForEach that are running; gaps can't be removed then
    };
    static List frame, lateFrame, fixedStep;
    static std::vector<Component*> awaitingFirstFrame; // null where a component was removed
};

} // namespace engine
