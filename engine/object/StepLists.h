#pragma once
#include <cstddef>
#include <map>
#include <vector>

namespace engine {

class Component;
struct ComponentType;

// Who takes part in which step of the frame, in order.
class StepLists {
public:
    static void Add(Component& component, const ComponentType& type, bool needsFirstFrame);
    static void Remove(Component& component, const ComponentType& type);

    enum Step { FirstFrame, FixedStep, Frame, LateFrame, StepCount };

    class List {
    public:
        explicit List(Step step) : step(step) {}
        void Add(Component& component, int order);
        void Remove(Component& component, int order);
        // Those who join during the run wait for the next one.
        template <class Action> void Run(Action action) {
            ++running;
            for (auto& [order, row] : rows) {
                const size_t count = row.members.size();
                for (size_t i = 0; i < count; ++i)
                    if (Component* member = row.members[i]) action(*member);
            }
            if (--running == 0)
                for (auto& [order, row] : rows) CloseGaps(row);
        }

    private:
        struct Row {
            std::vector<Component*> members; // none where someone left
            size_t gaps = 0;
        };
        void CloseGaps(Row& row);
        Step step;
        std::map<int, Row> rows;
        int running = 0;
    };
    static List frame, lateFrame, fixedStep;
    static std::vector<Component*> firstFrames; // none where someone left
};

} // namespace engine
