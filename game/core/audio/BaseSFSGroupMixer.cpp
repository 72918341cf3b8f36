#include "game/core/audio/AudioManager.h"
#include "game/core/audio/SoundEffect.h"

namespace zento {

SoundEffect* BaseSFSGroupMixer::CreateSoundFx() {
    AudioManager* manager = AudioManager::Instance();
    if (!manager) return nullptr;
    SoundEffect* effect = nullptr;
    while (!effect && !manager->audioPool.empty()) {
        effect = manager->audioPool.front();
        manager->audioPool.pop_front();
    }
    if (!effect) effect = manager->CreateNewAudioSource();
    SetSouceToThis(*effect->audioSource);
    SetParentToThis(*effect);
    return effect;
}

SoundEffect* BaseSFSGroupMixer::GetSoundEffectFor(SoundType type, Vector3 position) {
    const auto data = GetAudioDataFor(type);
    return data ? GetSoundEffectFor(data, position) : nullptr;
}

SoundEffect* BaseSFSGroupMixer::GetSoundEffectFor(std::shared_ptr<const AudioData> data, Vector3 position) {
    SoundEffect* effect = PlaySFX(std::move(data), false);
    if (effect) effect->transform.SetPosition(position);
    return effect;
}

SoundEffect* BaseSFSGroupMixer::GetSoundEffectFor(SoundType type, SceneObject& parent) {
    const auto data = GetAudioDataFor(type);
    return data ? GetSoundEffectFor(data, parent) : nullptr;
}

SoundEffect* BaseSFSGroupMixer::GetSoundEffectFor(std::shared_ptr<const AudioData> data, SceneObject& parent) {
    SoundEffect* effect = PlaySFX(std::move(data), false);
    if (effect) effect->object.SetParent(&parent, SceneObject::KeepPose::Local);
    return effect;
}

SoundEffect* BaseSFSGroupMixer::PlaySFX(SoundType type, bool isAutoPlay) { return PlaySFX(GetAudioDataFor(type), isAutoPlay); }

SoundEffect* BaseSFSGroupMixer::PlaySFX(std::shared_ptr<const AudioData> data, bool isAutoPlay) {
    SoundEffect* effect = CreateSoundFx();
    if (!effect) return nullptr;
    effect->audioSource->loop = false;
    effect->musicPaused = false; // it may have been in use when the group was paused
    audiosActive.push_back(effect);
    effect->PlaySource(
        std::move(data), [this](SoundEffect& done) { OnCompleteSource(done); }, isAutoPlay);
    return effect;
}

SoundEffect* BaseSFSGroupMixer::RepeatSFX(SoundType type) {
    SoundEffect* effect = PlaySFX(type, true);
    if (effect) effect->audioSource->loop = true;
    return effect;
}

void BaseSFSGroupMixer::PlayClipAtPoint(SoundType type, const Transform& place) {
    const auto data = GetAudioDataFor(type);
    if (!data || !data->audioClip) return;
    AudioSource& source = AudioSource::PlayAt(data->audioClip.value, place.Position(), Level());
    SetSouceToThis(source);
    SetDistances(source, *data);
    source.pitch = data->pitch;
}

void BaseSFSGroupMixer::DropDestroyed() {
    std::erase_if(audiosActive, [](const Ref<SoundEffect>& effect) { return !effect; });
}

void BaseSFSGroupMixer::PauseAllSFX() {
    DropDestroyed();
    for (const Ref<SoundEffect>& effect : audiosActive) effect->ToggleAudioPause(true);
}

void BaseSFSGroupMixer::ResumeAllSFX() {
    DropDestroyed();
    for (const Ref<SoundEffect>& effect : audiosActive) effect->ToggleAudioPause(false);
}

void BaseSFSGroupMixer::StopAllSFX() {
    DropDestroyed();
    const auto all = audiosActive; // those that stop leave the list
    for (const Ref<SoundEffect>& effect : all)
        if (effect) effect->StopSource();
}

// The source goes back with a new effect, so that whoever still refers to this one cannot stop what is played next.
void BaseSFSGroupMixer::OnCompleteSource(SoundEffect& effect) {
    AudioManager* manager = AudioManager::Instance();
    if (!manager) return;
    SetParentToThis(effect);
    SoundEffect& next = effect.object.Add<SoundEffect>();
    next.SetAudioSource(effect.audioSource);
    effect.SetAudioSource(nullptr);
    World::Destroy(&effect);
    manager->audioPool.push_back(&next);
    std::erase_if(audiosActive, [&](const Ref<SoundEffect>& active) { return active.Get() == &effect; });
}

void BaseSFSGroupMixer::SetParentToThis(SoundEffect& effect) {
    AudioManager* manager = AudioManager::Instance();
    if (!manager) return;
    effect.object.SetParent(parentGO ? parentGO.Get() : &manager->object);
    effect.transform.SetLocalPosition({});
    effect.transform.SetLocalScale(1);
}

void BaseSFSGroupMixer::OnToggleChanged(bool on) {
    if (on) ResumeAllSFX();
    else PauseAllSFX();
}

} // namespace zento
