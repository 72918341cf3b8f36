/*
 * Animates a pedestrian and, for the walking type, moves it between two points. AssignCharacters
 * starts everything: it places the character, fetches its animator and ragdoll, and starts one
 * endless routine that depends on characterType. The routines show their poses in turn through a
 * shared animationIndex. Frame destroys the handler's object once the ragdoll reports that the
 * character is no longer alive.
 */
#include "game/world/CharacterHandler.h"

#include "engine/math/Random.h"
#include "engine/render/Animator.h"
#include "game/world/RagDollContainer.h"

namespace zento {

static const RegisterComponent<CharacterHandler> characterHandler("CharacterHandler");

namespace {

using enum AnimationStats;
constexpr AnimationStats walkAnim[] = {Texting, Idle}; // one of these is shown at each end of the walk
constexpr AnimationStats conversationAnim[] = {Texting, Conversation, Idle};
constexpr AnimationStats beachSide[] = {LayingDown, LayingText};
constexpr AnimationStats sitAnim[] = {SitingIdle, SitingAndTexting};
constexpr AnimationStats animType1[] = {Wave, Texting, ThumbsUp, Idle};
constexpr AnimationStats animType2[] = {Kiss, Jump, Wave};
constexpr AnimationStats animType3[] = {Texting, ThumbsUp, Jump, Wave};

} // namespace

void CharacterHandler::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("characterType", characterType);
}

void CharacterHandler::AssignCharacters(SceneObject& newCharacter) {
    character = &newCharacter;
    Transform& characterTransform = newCharacter.transform;
    if (characterType == CharacterType::WalkOnly) {
        // Without both ends, the character is not placed and no routine starts.
        if (object.ChildCount() < 2) {
            LogError(object.Path(), ": a walking pedestrian needs two child objects, which mark the ends of the walk");
            return;
        }
        targets = {object.Child(0)->transform.Position(), object.Child(1)->transform.Position()};
        characterTransform.SetPosition(targets[0]);
        // The height is left out so that the pedestrian stays upright on a slope. If both ends
        // coincide, there is no direction to face.
        const Vector3 walkDirection{targets[1].x - targets[0].x, 0, targets[1].z - targets[0].z};
        if (walkDirection.Length() > 0) characterTransform.SetRotation(Quaternion::LookRotation(walkDirection));
    } else {
        characterTransform.SetPose(transform.Position(), transform.Rotation());
    }
    controller = newCharacter.Get<Animator>();
    characterRagdoll = newCharacter.Get<RagDollContainer>();
    // This comes last because the routines use the character, its controller and the targets set
    // above.
    StartBehaviour();
}

void CharacterHandler::StartBehaviour() {
    switch (characterType) {
    case CharacterType::WalkOnly: StartRoutine(WalkBackAndForth()); return;
    case CharacterType::ConversationType: StartRoutine(RepeatAnimations(conversationAnim, 2)); return;
    case CharacterType::BeachSide: StartRoutine(RepeatAnimations(beachSide, 2)); return;
    case CharacterType::SitOnly: StartRoutine(RepeatAnimations(sitAnim, 3)); return;
    case CharacterType::Random: break;
    }
    // Each of the three lists has its own maximum start delay.
    switch (Random::Range(0, 3)) {
    case 0: StartRoutine(RepeatAnimations(animType1, 1)); return;
    case 1: StartRoutine(RepeatAnimations(animType2, 1.5f)); return;
    default: StartRoutine(RepeatAnimations(animType3, 2)); return;
    }
}

void CharacterHandler::SetAnimationState(int state) {
    // A character without an Animator still walks, but shows no poses.
    if (controller) controller->SetState(state);
}

void CharacterHandler::ShowNextAnimation(std::span<const AnimationStats> animations) {
    SetAnimationState(int(animations[size_t(animationIndex)]));
    // The index wraps at the length of this list, so a character must keep to one list: an index
    // left over from a longer one could lie outside a shorter one.
    animationIndex = (animationIndex + 1) % int(animations.size());
}

Routine CharacterHandler::RepeatAnimations(std::span<const AnimationStats> animations, float maxStartDelay) {
    // Take the first pose at once. Otherwise, people would be seen sitting or lying down when the race begins.
    SetAnimationState(int(animations.front()));
    // Without a random delay, characters that start together with the same list and animationTime
    // would change their poses in step.
    co_await Seconds(Random::Range(0.0f, maxStartDelay));
    while (true) {
        ShowNextAnimation(animations);
        co_await Seconds(animationTime);
    }
}

static constexpr float minDistance = 1e-5f; // metres; at a smaller distance, the direction to a point is undefined

Routine CharacterHandler::WalkBackAndForth() {
    // AssignCharacters put the character at targets[0], so the first walk leads to the other end.
    size_t targetIndex = 1;
    while (true) {
        moveToPosition = true;
        targetPosition = targets[targetIndex];
        SetAnimationState(int(Walk));
        // StepTowardsTarget ends this loop: on arrival, it calls StopMovement, which clears
        // moveToPosition.
        while (moveToPosition) {
            StepTowardsTarget();
            co_await NextFrame{};
        }
        targetIndex = 1 - targetIndex;

        // Turn around at the end of the break. Otherwise, the pedestrian would slide backwards at the start of the next walk.
        constexpr float secondsToTurn = 1;
        const double endOfBreak = Time::Now() + animationTime;
        // With an animationTime of 5, the pedestrian stands for 4 s and turns during the last one.
        // Half a turn at 200 degrees per second takes 0.9 s, so it fits into that second.
        co_await Seconds(animationTime - secondsToTurn);
        while (Time::Now() < endOfBreak) {
            TurnTowards(targets[targetIndex]);
            co_await NextFrame{};
        }
    }
}

void CharacterHandler::TurnTowards(Vector3 point) {
    constexpr float turnSpeed = 200; // degrees per second
    if (!character) return;
    Transform& walker = character->transform;
    // Only the direction over the ground counts, so a higher or lower point doesn't tilt the
    // character.
    const Vector3 toPoint{point.x - walker.Position().x, 0, point.z - walker.Position().z};
    if (toPoint.Length() < minDistance) return;
    walker.SetRotation(RotateTowards(walker.Rotation(), Quaternion::LookRotation(toPoint), turnSpeed * Time::Delta()));
}

void CharacterHandler::StepTowardsTarget() {
    constexpr float arrivalDistance = 0.25f; // metres
    if (!character) return;
    Transform& walker = character->transform;
    const Vector3 toTarget{targetPosition.x - walker.Position().x, 0, targetPosition.z - walker.Position().z};
    const float distance = toTarget.Length();
    TurnTowards(targetPosition);
    // Dividing by the distance makes the step length depend only on characterSpeed and the frame
    // time. At almost no distance, the step is skipped, as the division would fail.
    if (distance >= minDistance) walker.SetPosition(walker.Position() + toTarget * (characterSpeed * Time::Delta() / distance));
    // The distance is from before this frame's step, so the walk ends one step after the character
    // has come within 0.25 m.
    if (distance < arrivalDistance) StopMovement();
}

void CharacterHandler::StopMovement() {
    moveToPosition = false;
    // Successive stops alternate between the two poses of walkAnim.
    ShowNextAnimation(walkAnim);
}

void CharacterHandler::Frame() {
    // A character without a ragdoll never counts as hit.
    const bool wasHitByCar = characterRagdoll && !characterRagdoll->isCharacterAlive;
    if (wasHitByCar) World::Destroy(&object);
}

} // namespace zento
