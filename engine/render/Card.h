#pragma once

namespace engine {

// What the renderer keeps for a texture, a material or a component. It goes with its owner, or before it when the
// renderer stops; then it can be made again.
class OnCard {
public:
    OnCard();
    virtual ~OnCard();
    OnCard(const OnCard&) = delete;
    OnCard& operator=(const OnCard&) = delete;
    virtual void Release() = 0;
    static void ReleaseAll();

private:
    // A chain, which outlives everything else at the end of the program.
    OnCard* previous = nullptr;
    OnCard* next = nullptr;
    static OnCard* first;
};

} // namespace engine
