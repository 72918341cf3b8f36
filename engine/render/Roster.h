#pragma once
#include <cstddef>
#include <vector>

namespace engine {

// The running components of a type, for the renderer to go through. They join in Activated and leave in Deactivated.
template <class T> class Roster {
public:
    void Add(T& member) {
        member.rosterPlace = members.size();
        members.push_back(&member);
    }
    void Remove(T& member) {
        members[member.rosterPlace] = members.back();
        members[member.rosterPlace]->rosterPlace = member.rosterPlace;
        members.pop_back();
    }
    const std::vector<T*>& All() const { return members; }

private:
    std::vector<T*> members;
};

} // namespace engine
