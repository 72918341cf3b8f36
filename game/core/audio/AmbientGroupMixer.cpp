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

void AmbientGroupMixer::ReleaseDownloads() {
    AudioManager* manager = AudioManager::Instance();
    if (!manager) return;
    for (const auto& [type, clip] : std::exchange(manager->cacheAudios, {})) AudioManager::ReleaseClip(clip);
}

void AmbientGroupMixer::SetMainMenuCollection() {
    ReleaseDownloads();
    SetAudioCollection(audioCollection);
}

void AmbientGroupMixer::SetInGameCollection() {
    ReleaseDownloads();
    SetAudioCollection(inGameCollection);
    if (!inGameCollection) return;
    for (const AudioData& data : inGameCollection->audioEntities)
        if (data.preDownloadClip) Download(data);
}

void AmbientGroupMixer::Download(const AudioData& data) {
    AddressableManager* content = AddressableManager::Instance();
    if (!content || !data.audioClipAssetRef) return;
    content->LoadAssetHandler<AudioClip>(data.audioClipAssetRef).WhenDone([type = data.soundType](const AssetHandle<AudioClip>& clip) {
        AudioManager* manager = AudioManager::Instance();
        if (!manager || !manager->cacheAudios.try_emplace(type, clip).second) AudioManager::ReleaseClip(clip);
    });
}

} // namespace zento
