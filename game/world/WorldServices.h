#pragma once
#include "game/Game.h"

// What the drivers call of the people beside the road and on motorbikes.
namespace zento {

// A place for a pedestrian.
class CharacterHandler : public Component {
public:
    int characterType = 0; // 0 walks between its children, 1 chats, 2 any of them, 3 lies on the beach, 4 sits
    virtual void AssignCharacters(SceneObject& character);
    void Describe(Fields& fields) override;
};

// The limbs of somebody who can be knocked over.
class RagDollContainer : public Component {
public:
    virtual void EnableRagDollPhysics() {}
};

} // namespace zento
