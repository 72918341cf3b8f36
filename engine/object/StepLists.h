#pragma once
#include <cstddef>
#include <map>
#include <unordered_map>
#include <vector>

namespace engine {

class Component;
struct ComponentType;

// Who takes part in which step of the frame, in order.
class StepLists {
public:
    static void Add(Component& component, const ComponentType& type, bool needsFirstFrame);
    static void Remove(Component& component, const ComponentType& type);

    class List {
    public:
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
            if (--running == 0) Compact();
        }

    private:
        struct Row {
            std::vector<Component*> members; // none where someone left
            std::unordered_map<const Component*, size_t> places;
            size_t gaps = 0;
        };
        void Compact();
        std::map<int, Row> rows;
        int running = 0;
    };
    static List frame, lateFrame, fixedStep;
    static std::vector<Component*> firstFrames;
};

} // namespace engine
