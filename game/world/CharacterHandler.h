#pragma once
#include "game/Game.h"

#include <array>
#include <span>

namespace engine {
class Animator;
}

namespace zento {

class RagDollContainer;

// What a pedestrian does.
enum class CharacterType {
    WalkOnly,         // walks back and forth
    ConversationType, // stands and talks
    Random,           // stands and makes gestures
    BeachSide,        // lies on the beach
    SitOnly,
};

// The animations of a pedestrian. The clips in people/movements.json must have the same order.
enum class AnimationStats { Walk, Run, Idle, Jump, Wave, Conversation, Kiss, Texting, ThumbsUp, LayingDown, LayingText, SitingIdle, SitingAndTexting, Death_1 };

// A place for a pedestrian beside the track. Controls what the pedestrian does there. SpawnVehicles creates the pedestrians.
class CharacterHandler : public Component {
public:
    CharacterType characterType = CharacterType::WalkOnly;
    std::array<Vector3, 2> targets; // a walking pedestrian moves between these points; the first two child objects mark them
    Ref<Animator> controller;       // of the pedestrian
    Ref<RagDollContainer> characterRagdoll;
    Vector3 targetPosition;      // the pedestrian is walking to this point
    bool moveToPosition = false; // true while the pedestrian is walking
    float characterSpeed = 2;    // m/s
    float animationTime = 8;     // seconds; duration of each animation, and of the rest at each end of a walk
    int animationIndex = 0;      // index of the next animation

    void AssignCharacters(SceneObject& character); // moves the pedestrian here and starts the behaviour
    void SetAnimationState(int state);             // an AnimationStats value
    void StopMovement();                           // ends the walk to the current target; the pedestrian then texts or stands

    void Describe(Fields& fields) override;
    void Frame() override;

private:
    void StartBehaviour();
    void ShowNextAnimation(std::span<const AnimationStats> animations);
    void StepTowardsTarget();
    void TurnTowards(Vector3 point); // turns the pedestrian by as much as they can turn in one frame
    Routine RepeatAnimations(std::span<const AnimationStats> animations, float maxStartDelay); // seconds
    Routine WalkBackAndForth();
    Ref<SceneObject> character;
};

} // namespace zento
