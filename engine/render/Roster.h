#pragma once
#include <cstddef>
#include <vector>

namespace engine {

// A list of all running components of one type. The components add themselves in Activated and remove themselves in Deactivated. The renderer
// draws everything that is in these lists.
template <class T> class Roster {
public:
    void Add(T& component) {
        component.rosterIndex = components.size();
        components.push_back(&component);
    }
    // The last component of the list moves into the gap, so the order can change.
    void Remove(T& component) {
        T* last = components.back();
        components[component.rosterIndex] = last;
        last->rosterIndex = component.rosterIndex;
        components.pop_back();
    }
    const std::vector<T*>& All() const { return components; }

private:
    std::vector<T*> components;
};

} // namespace engine
