#pragma once
#include "engine/data/Fields.h"

#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace engine {

class AudioMixer;

// Volumes are given in decibels (dB) or as a gain. A gain is a factor for the samples: 1 (0 dB) doesn't change them, and 0 is silent.
inline constexpr float silentDecibels = -80; // the lowest volume; counts as a gain of 0
float DecibelsToGain(float decibels);
float GainToDecibels(float gain);

// A group of sounds that can be made louder, softer or muffled together. Groups can contain other groups.
class MixerGroup {
public:
    std::string name;
    std::string volumeName; // name for AudioMixer::SetVolume; empty if the volume can't be changed
    float volume = 0;       // dB
    std::shared_ptr<MixerGroup> parent;

    // Both include the effects of the current snapshot and of all parent groups.
    float Gain() const;
    float Muffling() const; // 0: clear; 1: as if heard through a wall

    struct Level {
        float gain = 1;
        float muffling = 0;
    };
    Level snapshotLevel; // set by the mixer's current snapshot
};

// Levels for the groups of a mixer, for example while the game is paused. Groups that aren't listed are at full volume and clear.
struct MixerSnapshot {
    struct GroupLevel {
        float volume = 0; // dB
        float muffling = 0;
        void Describe(Fields& fields) { fields("volume", volume)("muffling", muffling); }
    };
    std::string name;
    std::map<std::string, GroupLevel> groups; // levels by the name of the group
    void Describe(Fields& fields) { fields("name", name)("groups", groups); }
};

// A set of groups and snapshots that is loaded from a JSON file:
//
//     {"groups": [{"name": "Master", "groups": [{"name": "Music", "volumeName": "MusicVolume", "volume": -3}]}],
//      "snapshots": [{"name": "Pause", "groups": {"Music": {"volume": -9, "muffling": 0.5}}}]}
//
// The first snapshot is used at the start. With `"output": "audio/other.json#Group"`, all groups of this mixer belong to a group of another
// mixer.
class AudioMixer {
public:
    // Loads each mixer only once. Further calls return the same object, with the volumes and the snapshot that it has by then. Returns null
    // if the file is missing or has errors.
    static std::shared_ptr<AudioMixer> Load(const std::string& path);
    static std::shared_ptr<AudioMixer> FromJson(std::string_view json, const std::string& source);
    static std::shared_ptr<MixerGroup> LoadGroup(const std::string& path); // "audio/mixer.json#Music"

    std::shared_ptr<MixerGroup> FindGroup(std::string_view name) const;
    bool SetVolume(std::string_view volumeName, float decibels); // returns false if there is no such volume
    float Volume(std::string_view volumeName) const;             // dB

    const MixerSnapshot* FindSnapshot(std::string_view name) const;
    // Both functions change the levels gradually. The duration is in real time, so it also works while the game is paused.
    void TransitionTo(std::string_view snapshot, float seconds);
    void Blend(const std::vector<std::pair<std::string, float>>& weights, float seconds); // mixes several snapshots; the weights needn't add up to 1

    static void UpdateAll(float seconds); // continues the transitions of all loaded mixers

private:
    struct GroupRecord;
    void AddGroups(const std::vector<GroupRecord>& records, const std::shared_ptr<MixerGroup>& parent);
    MixerGroup::Level BlendedLevel(const std::string& groupName, const std::vector<std::pair<std::string, float>>& weights, float weightSum) const;
    void Update(float seconds);

    struct Transition {
        std::shared_ptr<MixerGroup> group;
        MixerGroup::Level start, target;
    };
    std::vector<std::shared_ptr<MixerGroup>> groups; // all groups, including groups within other groups
    std::vector<MixerSnapshot> snapshots;
    std::vector<Transition> transitions; // empty if the levels aren't changing
    float transitionTime = 0;            // seconds since the start of the transitions
    float transitionDuration = 0;        // seconds
};

// In JSON files, a mixer group is written as "audio/mixer.json#Group".
template <> struct FieldCodec<std::shared_ptr<MixerGroup>> {
    static void Read(const Value& value, std::shared_ptr<MixerGroup>& target, FieldReader& reader) {
        if (value.IsNull()) return;
        const std::string path = value.ToText();
        target = path.empty() ? nullptr : AudioMixer::LoadGroup(path);
        if (!target && !path.empty()) reader.Fail("there is no mixer group \"" + path + "\"");
    }
    static Value Write(const std::shared_ptr<MixerGroup>& source) { return source ? Value(source->name) : Value(); }
};

} // namespace engine
