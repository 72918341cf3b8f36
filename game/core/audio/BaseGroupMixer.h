#pragma once
#include "game/Game.h"
#include "game/core/audio/AudioData.h"

#include <optional>

namespace zento {

// A group of sounds that share a volume and an on/off switch. The player changes both in the settings.
class BaseGroupMixer {
public:
    explicit BaseGroupMixer(std::string id) : id(std::move(id)) {}
    virtual ~BaseGroupMixer() = default;
    BaseGroupMixer(const BaseGroupMixer&) = default;
    BaseGroupMixer& operator=(const BaseGroupMixer&) = default;

    const std::string& Id() const { return id; }
    bool IsOn();
    void SetIsOn(bool isOn);
    float Level(); // returns the volume, from 0.0001 to 1
    void SetLevel(float level);
    const std::shared_ptr<MixerGroup>& GetAudioMixerGroup() const { return audioMixerGroup; }
    SceneObject* Parent() const { return parentGO; }

    virtual void Init();
    virtual void SetAudioCollection(const Asset<AudioCollection>& collection); // replaces the sounds of the group, unless the collection is empty
    virtual void OnVolumeChanged() {}
    virtual void OnToggleChanged(bool /*isOn*/) {}
    virtual void SetSouceToThis(AudioSource& source);                               // plays the source through this group
    virtual std::shared_ptr<const AudioData> GetAudioDataFor(SoundType type) const; // returns null if the group has no such sound
    static std::shared_ptr<const AudioClip> LoadClip(const std::string& path);
    void SaveToPrefs() {} // does nothing: GameDataManager saves the settings

    virtual void Describe(Fields& fields);

protected:
    void ApplyVolume(float volume); // changes the volume in the mixer

    std::string id; // "MASTER", "BGM", "SFX" or "AMBIENT"
    std::shared_ptr<MixerGroup> audioMixerGroup;
    std::string volumeOfMusicMixer; // the mixer's name for the volume of this group; if empty, the volume can't be changed
    Asset<AudioCollection> audioCollection;
    Ref<SceneObject> parentGO;
    std::vector<std::shared_ptr<AudioData>> audioDataList; // copies of the sounds in the current collection
    std::optional<bool> isOn;                              // empty until the value is read from the player's settings
    std::optional<float> level;                            // empty until the value is read from the player's settings
};

} // namespace zento
