#pragma once
#include "game/Game.h"
#include "game/core/audio/AudioData.h"

#include <optional>

namespace zento {

// A group of sounds with its switch and level, which come from the player's settings.
class BaseGroupMixer {
public:
    explicit BaseGroupMixer(std::string id) : id(std::move(id)) {}
    virtual ~BaseGroupMixer() = default;
    BaseGroupMixer(const BaseGroupMixer&) = default;
    BaseGroupMixer& operator=(const BaseGroupMixer&) = default;

    const std::string& Id() const { return id; }
    bool IsOn();
    void SetIsOn(bool isOn);
    float Level(); // 0.0001 to 1
    void SetLevel(float level);
    const std::shared_ptr<MixerGroup>& GetAudioMixerGroup() const { return audioMixerGroup; }
    SceneObject* Parent() const { return parentGO; }

    virtual void Init();
    virtual void SetAudioCollection(const Asset<AudioCollection>& collection);
    virtual void OnVolumeChanged() {}
    virtual void OnToggleChanged(bool /*isOn*/) {}
    virtual void SetSouceToThis(AudioSource& source);
    virtual std::shared_ptr<const AudioData> GetAudioDataFor(SoundType type) const; // none when there is none, or it is disabled
    static std::shared_ptr<const AudioClip> LoadClip(const std::string& path);
    void SaveToPrefs() {} // the settings are saved with the player's others

    virtual void Describe(Fields& fields);

protected:
    void WriteVolume(float level); // to the mixer, in decibels

    std::string id; // "MASTER", "BGM", "SFX" or "AMBIENT"
    std::shared_ptr<MixerGroup> audioMixerGroup;
    std::string volumeOfMusicMixer; // under which its volume is set; empty: it is not
    Asset<AudioCollection> audioCollection;
    Ref<SceneObject> parentGO;
    std::vector<std::shared_ptr<AudioData>> audioDataList;
    std::optional<bool> isOn;
    std::optional<float> level;
};

} // namespace zento
