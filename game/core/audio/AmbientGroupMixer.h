#pragma once
#include "game/core/audio/BaseSFSGroupMixer.h"

namespace zento {

// Plays the sounds of the world, such as explosions, crashes, engines and the background noise of a place. The menus and races use different collections.
class AmbientGroupMixer : public BaseSFSGroupMixer {
public:
    AmbientGroupMixer() : BaseSFSGroupMixer("AMBIENT") {}
    void Init() override;
    void SetMainMenuCollection();
    void SetInGameCollection(); // switches to the sounds for races, and starts to download those that aren't part of the game
    const std::shared_ptr<MixerGroup>& CarEngineMixerGroup() const { return m_CarEngineMixerGroup; }
    void Describe(Fields& fields) override;

private:
    void ReleaseDownloadedClips();
    void DownloadClip(const AudioData& data);
    Asset<AudioCollection> inGameCollection;
    std::shared_ptr<MixerGroup> m_CarEngineMixerGroup;
};

} // namespace zento
