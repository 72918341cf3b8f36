/*
 * Keeps two impact sounds ready and plays them when the player's car touches the object. Each
 * sound goes through a cycle: it is chosen, gets an effect when the object comes into view or at
 * the latest on a hit, plays, and is then reset and chosen anew. Leaving the view gives back
 * effects that were not used.
 */
#include "game/world/sounds/HitSoundManager.h"

#include "engine/math/Random.h"
#include "engine/physics/Collider.h"
#include "engine/render/MeshView.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/audio/SoundEffect.h"

namespace zento {

static const RegisterComponent<HitSoundManager> hitSoundManager("HitSoundManager");

std::span<const EnumName> NamesOf(AIcarType) {
    static constexpr EnumName names[] = {{0, "None"}, {1, "policeCar"}, {2, "obstacle"}, {3, "trafficCar"}};
    return names;
}

void HitSoundManager::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("soundPrimary", primary.sounds)("soundSecondary", secondary.sounds);
    fields("customTrans", customTrans)("SetParentToCollider", SetParentToCollider)("aicarType", aicarType);
}

void HitSoundManager::FirstFrame() {
    primary.ChooseNext();
    secondary.ChooseNext();
    if (MeshView* view = object.GetInChildren<MeshView>()) view->visibilityChanged.Add(this, &HitSoundManager::OnVisibilityChanged);
}

void HitSoundManager::Destroyed() {
    primary.Stop();
    secondary.Stop();
}

// ---- preparing the sounds ----

void HitSoundManager::OnVisibilityChanged(bool isVisible) {
    const bool isInRace = GameManager::_gameStatus == GameStatus::Race;
    // Coming into view outside a race isn't recorded, so leaving the view afterwards changes
    // nothing either. The sounds are then prepared by the first hit.
    if (isVisible == _isVisible || (isVisible && !isInRace)) return;
    _isVisible = isVisible;
    for (ImpactSound* sound : {&primary, &secondary}) {
        if (isVisible) Prepare(*sound);
        else ReleaseUnlessPlaying(*sound);
    }
}

void HitSoundManager::Prepare(ImpactSound& sound) {
    AudioManager* audio = AudioManager::Instance();
    // An existing effect is kept, so this can be called both on sight and on each hit. Without a
    // chosen sound, for example because the list is empty, the hit stays silent.
    if (sound.effect || !sound.nextSound || !audio) return;
    const bool getsParentWhenPlayed = customTrans || SetParentToCollider;
    constexpr bool isAutoPlay = false;
    // The position isn't needed here, because Play() attaches the effect to another object.
    if (getsParentWhenPlayed) sound.effect = audio->ambientGrp.PlaySFX(sound.nextSound, isAutoPlay);
    else sound.effect = audio->ambientGrp.GetSoundEffectFor(sound.nextSound, transform.Position());
}

void HitSoundManager::ReleaseUnlessPlaying(ImpactSound& sound) {
    SoundEffect* effect = sound.effect;
    if (!effect || effect->IsPlaying()) return;
    // The chosen sound is kept, so the next Prepare() creates an effect for the same one.
    sound.effect = nullptr;
    effect->StopSource();
}

// ---- hits ----

// Only some hits of police cars and traffic cars make a sound. Expects a random number from 0 to 99.
static bool IsHitAudible(AIcarType type, int randomNumber) {
    // The numbers 0 to 70 pass, which is 71 of 100 hits. For traffic cars it is 51 of 100.
    if (type == AIcarType::policeCar) return randomNumber <= 70;
    if (type == AIcarType::trafficCar) return randomNumber <= 50;
    return true;
}

void HitSoundManager::ContactEntered(const Contact& contact) {
    if (contact.other.object.tag != "Player") return;
    const int randomNumber = Random::Range(0, 100);
    // The random choice is made once for both sounds, so they are heard together or not at all.
    // Triggers skip it.
    if (IsHitAudible(aicarType, randomNumber)) PlayAll(contact.other.object);
}

void HitSoundManager::TriggerEntered(Collider& other) {
    if (other.object.tag == "Player") PlayAll(other.object);
}

void HitSoundManager::PlayAll(SceneObject& car) {
    Play(primary, car);
    const GameDataManager* data = GameDataManager::instance;
    const bool hasSecondarySound = data && data->userSettings->graphicsQuality > 0;
    if (hasSecondarySound) Play(secondary, car);
}

void HitSoundManager::Play(ImpactSound& sound, SceneObject& car) {
    Prepare(sound);
    // A hit during playback doesn't restart the sound.
    if (!sound.effect || sound.effect->IsPlaying()) return;
    // The car takes precedence over `customTrans` if both are set.
    SceneObject* parent = SetParentToCollider ? &car : customTrans.Get();
    if (parent) sound.effect->object.SetParent(parent, SceneObject::KeepPose::Local);

    const auto onFinished = WhileAlive(this, [&sound](SoundEffect&) {
        // The reset must come first, because ChooseNext() keeps a sound that is already chosen.
        sound.Reset();
        sound.ChooseNext(); // the next hit may sound different
    });
    sound.effect->Play(onFinished);
}

} // namespace zento
