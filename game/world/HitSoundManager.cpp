/*
 * Sounds up to two impacts when the player's car touches this object. Each goes round a cycle:
 * data is chosen early, a source is prepared on coming into view or at the latest on the hit, and
 * the callback given to Play forgets both and chooses again. Solid contacts depend on chance,
 * triggers don't.
 */
#include "game/world/HitSoundManager.h"

#include "engine/math/Random.h"
#include "engine/physics/Collider.h"
#include "engine/render/MeshView.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/audio/SoundEffect.h"

namespace zento {

static const RegisterComponent<HitSoundManager> hitSoundManager("HitSoundManager");

// The numbers must match the enum's values, so a new kind needs an entry here too.
std::span<const EnumName> NamesOf(AIcarType) {
    static constexpr EnumName names[] = {{0, "None"}, {1, "policeCar"}, {2, "obstacle"}, {3, "trafficCar"}};
    return names;
}

void HitSoundManager::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("soundPrimary", primary.sounds)("soundSecondary", secondary.sounds)("customTrans", customTrans)("SetParentToCollider",
                                                                                                           SetParentToCollider)("aicarType", aicarType);
}

void HitSoundManager::FirstFrame() {
    primary.Choose();
    secondary.Choose();
    if (MeshView* view = object.GetInChildren<MeshView>()) view->visibilityChanged.Add(this, &HitSoundManager::OnVisibilityChanged);
}

void HitSoundManager::Destroyed() {
    primary.Stop();
    secondary.Stop();
}

// ---- ready before it is needed ----

void HitSoundManager::OnVisibilityChanged(bool isVisible) {
    // Coming into view outside a race isn't recorded, so a later call can still prepare; until
    // then Play does it.
    if (isVisible == _isVisible || (isVisible && GameManager::_gameStatus != GameStatus::Race)) return;
    _isVisible = isVisible;
    for (ImpactSound* sound : {&primary, &secondary}) {
        if (isVisible) Prepare(*sound);
        else if (sound->fx && !sound->fx->IsPlaying()) std::exchange(sound->fx, nullptr)->StopSource();
    }
}

void HitSoundManager::Prepare(ImpactSound& sound) {
    AudioManager* audio = AudioManager::Instance();
    if (sound.fx || !sound.data || !audio) return;
    sound.fx = customTrans || SetParentToCollider ? audio->ambientGrp.PlaySFX(sound.data, false)
                                                  : audio->ambientGrp.GetSoundEffectFor(sound.data, transform.Position());
}

// ---- a hit ----

void HitSoundManager::ContactEntered(const Contact& contact) {
    if (contact.other.object.tag != "Player") return;
    const int chance = Random::Range(0, 100);
    // Range leaves out its upper end, so chance is 0 to 99: police cars sound in 71 of 100 hits,
    // traffic cars in 51, other kinds in all.
    if (aicarType == AIcarType::policeCar ? chance <= 70 : aicarType != AIcarType::trafficCar || chance <= 50) PlayAll(contact.other.object);
}

void HitSoundManager::TriggerEntered(Collider& other) {
    if (other.object.tag == "Player") PlayAll(other.object);
}

void HitSoundManager::PlayAll(SceneObject& car) {
    Play(primary, car);
    const GameDataManager* data = GameDataManager::instance;
    if (data && data->userSettings->graphicsQuality > 0) Play(secondary, car);
}

void HitSoundManager::Play(ImpactSound& sound, SceneObject& car) {
    Prepare(sound);
    // A hit while the sound still plays is dropped, not restarted.
    if (!sound.fx || sound.fx->IsPlaying()) return;
    if (SceneObject* place = SetParentToCollider ? &car : customTrans.Get()) sound.fx->object.SetParent(place, SceneObject::KeepPose::Local);
    sound.fx->Play(WhileAlive(this, [&sound](SoundEffect&) {
        // Forget must come first, since Choose does nothing while data is set.
        sound.Forget();
        sound.Choose(); // so that each impact can sound different
    }));
}

} // namespace zento
