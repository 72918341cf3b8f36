#pragma once
#include "game/core/audio/BaseSFSGroupMixer.h"

namespace zento {

// Sounds of the world, one collection for the menus and one for races.
class AmbientGroupMixer : public BaseSFSGroupMixer {
public:
    AmbientGroupMixer() : BaseSFSGroupMixer("AMBIENT") {}
    void Init() override;
    void SetMainMenuCollection();
    void SetInGameCollection();
    const std::shared_ptr<MixerGroup>& CarEngineMixerGroup() const { return m_CarEngineMixerGroup; }
    void Describe(Fields& fields) override;

private:
    void ReleaseDownloads();
    void Download(const AudioData& data);
    Asset<AudioCollection> inGameCollection;
    std::shared_ptr<MixerGroup> m_CarEngineMixerGroup;
};

} // namespace zento
