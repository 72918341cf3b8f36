/*
 * Plays sounds with effects borrowed from the pool in AudioManager. PlaySFX() takes an effect,
 * lists it in audiosActive and gives it a callback; when the sound ends, OnCompleteSource()
 * removes it from the list and puts its audio source back into the pool. Since the pool isn't tied
 * to one group, the output, parent and position are set anew each time an effect is taken. Pausing
 * and stopping work on audiosActive, so they don't reach sounds from PlayClipAtPoint().
 */
#include "game/core/audio/AudioManager.h"
#include "game/core/audio/SoundEffect.h"

namespace zento {

SoundEffect* BaseSFSGroupMixer::CreateSoundFx() {
    AudioManager* manager = AudioManager::Instance();
    if (!manager) return nullptr;
    SoundEffect* effect = nullptr;
    while (!effect && !manager->audioPool.empty()) { // skips sound effects that were destroyed
        effect = manager->audioPool.front();
        manager->audioPool.pop_front();
    }
    if (!effect) effect = manager->CreateNewAudioSource();
    SetSouceToThis(*effect->audioSource);
    SetParentToThis(*effect);
    return effect;
}

// ---- preparing a sound ----

SoundEffect* BaseSFSGroupMixer::GetSoundEffectFor(SoundType type, Vector3 position) {
    // Looking up the data first means that no effect leaves the pool for a sound that the group
    // doesn't have.
    const auto data = GetAudioDataFor(type);
    return data ? GetSoundEffectFor(data, position) : nullptr;
}

SoundEffect* BaseSFSGroupMixer::GetSoundEffectFor(std::shared_ptr<const AudioData> data, Vector3 position) {
    SoundEffect* effect = PlaySFX(std::move(data), false);
    // The position must be set after PlaySFX(), because taking an effect from the pool resets it.
    if (effect) effect->transform.SetPosition(position);
    return effect;
}

SoundEffect* BaseSFSGroupMixer::GetSoundEffectFor(SoundType type, SceneObject& parent) {
    const auto data = GetAudioDataFor(type);
    return data ? GetSoundEffectFor(data, parent) : nullptr;
}

SoundEffect* BaseSFSGroupMixer::GetSoundEffectFor(std::shared_ptr<const AudioData> data, SceneObject& parent) {
    SoundEffect* effect = PlaySFX(std::move(data), false);
    // SetParentToThis() has set the local position to zero, and keeping the local pose puts the
    // sound at the origin of the new parent.
    if (effect) effect->object.SetParent(&parent, SceneObject::KeepPose::Local);
    return effect;
}

// ---- playing a sound ----

SoundEffect* BaseSFSGroupMixer::PlaySFX(SoundType type, bool isAutoPlay) { return PlaySFX(GetAudioDataFor(type), isAutoPlay); }

SoundEffect* BaseSFSGroupMixer::PlaySFX(std::shared_ptr<const AudioData> data, bool isAutoPlay) {
    SoundEffect* effect = CreateSoundFx();
    if (!effect) return nullptr;
    // The source may still be set to loop from an earlier RepeatSFX().
    effect->audioSource->loop = false;
    effect->musicPaused = false; // the effect may come from a group that was paused
    // Listed before PlaySource(), so that OnCompleteSource() can find the effect even if the sound
    // ends at once.
    audiosActive.push_back(effect);
    const auto onEnded = [this](SoundEffect& endedEffect) { OnCompleteSource(endedEffect); };
    effect->PlaySource(std::move(data), onEnded, isAutoPlay);
    return effect;
}

SoundEffect* BaseSFSGroupMixer::RepeatSFX(SoundType type) {
    SoundEffect* effect = PlaySFX(type, true);
    // This has to follow PlaySFX(), which switches looping off.
    if (effect) effect->audioSource->loop = true;
    return effect;
}

void BaseSFSGroupMixer::PlayClipAtPoint(SoundType type, const Transform& emitter) {
    const auto data = GetAudioDataFor(type);
    if (!data || !data->audioClip) return;
    AudioSource& source = AudioSource::PlayAt(data->audioClip.value, emitter.Position(), Level() * data->volumeScale);
    SetSouceToThis(source);
    ApplySpatialSettings(source, *data);
    source.pitch = data->pitch;
}

// ---- pausing and stopping ----

void BaseSFSGroupMixer::RemoveDestroyedEffects() {
    std::erase_if(audiosActive, [](const Ref<SoundEffect>& effect) { return !effect; });
}

void BaseSFSGroupMixer::PauseAllSFX() {
    RemoveDestroyedEffects();
    for (const Ref<SoundEffect>& effect : audiosActive) effect->ToggleAudioPause(true);
}

void BaseSFSGroupMixer::ResumeAllSFX() {
    RemoveDestroyedEffects();
    for (const Ref<SoundEffect>& effect : audiosActive) effect->ToggleAudioPause(false);
}

void BaseSFSGroupMixer::StopAllSFX() {
    RemoveDestroyedEffects();
    const auto effects = audiosActive; // a copy, because effects are removed from the list when they stop
    for (const Ref<SoundEffect>& effect : effects)
        if (effect) effect->StopSource();
}

void BaseSFSGroupMixer::OnCompleteSource(SoundEffect& effect) {
    AudioManager* manager = AudioManager::Instance();
    if (!manager) return;
    // The effect may be attached to another object. It goes back under the group, so that the
    // pooled source doesn't stay with that object.
    SetParentToThis(effect);
    // Return the audio source to the pool with a new SoundEffect, and destroy the old one. Other objects may still refer to the old SoundEffect, and must not
    // stop the next sound that uses this source.
    SoundEffect& nextEffect = effect.object.Add<SoundEffect>();
    // Hand the source over before clearing it in the old effect; in the other order, the new
    // effect would get null.
    nextEffect.SetAudioSource(effect.audioSource);
    effect.SetAudioSource(nullptr);
    World::Destroy(&effect);
    manager->audioPool.push_back(&nextEffect);
    std::erase_if(audiosActive, [&effect](const Ref<SoundEffect>& activeEffect) { return activeEffect.Get() == &effect; });
}

void BaseSFSGroupMixer::SetParentToThis(SoundEffect& effect) {
    AudioManager* manager = AudioManager::Instance();
    if (!manager) return;
    // Without a parent of its own, the group keeps its effects under the AudioManager.
    effect.object.SetParent(parentGO ? parentGO.Get() : &manager->object);
    effect.transform.SetLocalPosition({});
    effect.transform.SetLocalScale(1);
}

void BaseSFSGroupMixer::OnToggleChanged(bool newIsOn) {
    if (newIsOn) ResumeAllSFX();
    else PauseAllSFX();
}

} // namespace zento
