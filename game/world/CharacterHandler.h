#pragma once
#include "game/Game.h"

#include <array>
#include <span>

namespace engine {
class Animator;
}

namespace zento {

class RagDollContainer;

enum class CharacterType { WalkOnly, ConversationType, Random, BeachSide, SitOnly };

// The clips of people/movements.json, in their order.
enum class AnimationStats { Walk, Run, Idle, Jump, Wave, Conversation, Kiss, Texting, ThumbsUp, LayingDown, LayingText, SitingIdle, SitingAndTexting, Death_1 };

// A place for somebody beside the track, and what they do there. Who strolls does so between its first two children.
class CharacterHandler : public Component {
public:
    CharacterType characterType = CharacterType::WalkOnly;
    std::array<Vector3, 2> targets;
    Ref<Animator> controller;
    Ref<RagDollContainer> characterRagdoll;
    Vector3 targetPosition;
    bool moveToPosition = false;
    float characterSpeed = 2; // m/s
    float animationTime = 8;  // s, until they do something else
    int animationIndex = 0;

    void AssignCharacters(SceneObject& character);
    void SetAnimationState(int state);
    void StopMovement();

    void Describe(Fields& fields) override;
    void Frame() override;

private:
    void StartBehaviour();
    void ShowNext(std::span<const AnimationStats> animations);
    void Step();
    Routine Animate(std::span<const AnimationStats> animations, float longestDelay);
    Routine Stroll();
    Ref<SceneObject> character;
};

} // namespace zento
