/*
 * Switches the ambient sounds between the menu's and the race's collection. Downloaded clips live
 * in AudioManager's cacheAudios, one per sound type, and each switch releases them before the new
 * collection is set.
 */
#include "game/core/audio/AudioManager.h"

namespace zento {

void AmbientGroupMixer::Describe(Fields& fields) {
    BaseSFSGroupMixer::Describe(fields);
    fields("inGameCollection", inGameCollection)("CarEngineMixerGroup", m_CarEngineMixerGroup);
}

void AmbientGroupMixer::Init() {
    audiosActive.clear();
    if (audioDataList.empty()) SetAudioCollection(audioCollection);
    isOn = true;
}

void AmbientGroupMixer::ReleaseDownloadedClips() {
    AudioManager* manager = AudioManager::Instance();
    if (!manager) return;
    // Empty the shared cache before releasing, so that no clip can be found there once it's
    // released.
    const auto downloadedClips = std::exchange(manager->cacheAudios, {});
    for (const auto& [type, clip] : downloadedClips) AudioManager::ReleaseClip(clip);
}

void AmbientGroupMixer::SetMainMenuCollection() {
    ReleaseDownloadedClips();
    SetAudioCollection(audioCollection);
}

void AmbientGroupMixer::SetInGameCollection() {
    ReleaseDownloadedClips();
    SetAudioCollection(inGameCollection);
    if (!inGameCollection) return;
    for (const AudioData& data : inGameCollection->audioEntities)
        if (data.preDownloadClip) DownloadClip(data);
}

void AmbientGroupMixer::DownloadClip(const AudioData& data) {
    AddressableManager* content = AddressableManager::Instance();
    if (!content || !data.audioClipAssetRef) return;
    const auto storeClip = [type = data.soundType](const AssetHandle<AudioClip>& clip) {
        AudioManager* manager = AudioManager::Instance();
        // try_emplace keeps a clip that is already stored, so each type holds one handle. The
        // surplus handle, or one that arrives after the manager is gone, is released below.
        const bool isStored = manager && manager->cacheAudios.try_emplace(type, clip).second;
        if (!isStored) AudioManager::ReleaseClip(clip); // a sound effect may have downloaded the same clip in the meantime
    };
    content->LoadAssetHandler<AudioClip>(data.audioClipAssetRef).WhenDone(storeClip);
}

} // namespace zento
