#include "game/world/CharacterHandler.h"

#include "engine/math/Random.h"
#include "engine/render/Animator.h"
#include "game/world/RagDollContainer.h"

namespace zento {

static const RegisterComponent<CharacterHandler> characterHandler("CharacterHandler");

namespace {

using enum AnimationStats;
constexpr AnimationStats walkAnim[] = {Texting, Idle}, conversationAnim[] = {Texting, Conversation, Idle};
constexpr AnimationStats beachSide[] = {LayingDown, LayingText}, sitAnim[] = {SitingIdle, SitingAndTexting};
constexpr AnimationStats animType1[] = {Wave, Texting, ThumbsUp, Idle}, animType2[] = {Kiss, Jump, Wave}, animType3[] = {Texting, ThumbsUp, Jump, Wave};

} // namespace

void CharacterHandler::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("characterType", characterType);
}

void CharacterHandler::AssignCharacters(SceneObject& newCharacter) {
    character = &newCharacter;
    Transform& place = newCharacter.transform;
    if (characterType == CharacterType::WalkOnly) {
        if (object.ChildCount() < 2) return LogError(object.Path(), ": who strolls here needs two ends to go to");
        targets = {object.Child(0)->transform.Position(), object.Child(1)->transform.Position()};
        place.SetPosition(targets[0]);
        const Vector3 way{targets[1].x - targets[0].x, 0, targets[1].z - targets[0].z};
        if (way.Length() > 0) place.SetRotation(Quaternion::LookRotation(way));
    } else {
        place.SetPose(transform.Position(), transform.Rotation());
    }
    controller = newCharacter.Get<Animator>();
    characterRagdoll = newCharacter.Get<RagDollContainer>();
    StartBehaviour();
}

void CharacterHandler::StartBehaviour() {
    switch (characterType) {
    case CharacterType::WalkOnly: StartRoutine(Stroll()); return;
    case CharacterType::ConversationType: StartRoutine(Animate(conversationAnim, 2)); return;
    case CharacterType::BeachSide: StartRoutine(Animate(beachSide, 2)); return;
    case CharacterType::SitOnly: StartRoutine(Animate(sitAnim, 3)); return;
    case CharacterType::Random: break;
    }
    switch (Random::Range(0, 3)) {
    case 0: StartRoutine(Animate(animType1, 1)); return;
    case 1: StartRoutine(Animate(animType2, 1.5f)); return;
    default: StartRoutine(Animate(animType3, 2)); return;
    }
}

void CharacterHandler::SetAnimationState(int state) {
    if (controller) controller->SetState(state);
}

void CharacterHandler::ShowNext(std::span<const AnimationStats> animations) {
    SetAnimationState(int(animations[size_t(animationIndex)]));
    animationIndex = (animationIndex + 1) % int(animations.size());
}

Routine CharacterHandler::Animate(std::span<const AnimationStats> animations, float longestDelay) {
    SetAnimationState(int(animations.front())); // nobody sits down on the sand when the race begins
    co_await Seconds(Random::Range(0.0f, longestDelay));
    while (true) {
        ShowNext(animations);
        co_await Seconds(animationTime);
    }
}

Routine CharacterHandler::Stroll() {
    for (size_t target = 1;; target = 1 - target) {
        moveToPosition = true;
        targetPosition = targets[target];
        SetAnimationState(int(Walk));
        while (moveToPosition) {
            Step();
            co_await NextFrame{};
        }
        co_await Seconds(animationTime);
    }
}

void CharacterHandler::Step() {
    constexpr float degreesPerSecond = 200, near = 0.25f; // m
    if (!character) return;
    Transform& walker = character->transform;
    const Vector3 way{targetPosition.x - walker.Position().x, 0, targetPosition.z - walker.Position().z};
    const float distance = way.Length();
    if (distance >= 1e-5f) {
        const Quaternion rotation = RotateTowards(walker.Rotation(), Quaternion::LookRotation(way), degreesPerSecond * Time::Delta());
        walker.SetPose(walker.Position() + way * (characterSpeed * Time::Delta() / distance), rotation);
    }
    if (distance < near) StopMovement();
}

void CharacterHandler::StopMovement() {
    moveToPosition = false;
    ShowNext(walkAnim);
}

void CharacterHandler::Frame() {
    if (characterRagdoll && !characterRagdoll->isCharacterAlive) World::Destroy(&object);
}

} // namespace zento
