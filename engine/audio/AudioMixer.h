#pragma once
#include "engine/data/Fields.h"

#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace engine {

class AudioMixer;

inline constexpr float silentDecibels = -80; // dB; as low as volumes go, and nothing is heard there

// Volume and brightness of everything that plays through it, and through the groups below it.
class MixerGroup {
public:
    std::string name;
    std::string volumeName; // under which the volume can be set from outside; empty: it can't
    float volume = 0;       // dB, as set from outside
    std::shared_ptr<MixerGroup> parent;

    float Gain() const;     // of the whole way up, with the snapshot; 0 to some
    float Muffling() const; // 0 clear, 1 as through a wall
    struct Level {
        float gain = 1, muffling = 0;
    };
    Level current; // by the snapshot
};

// One set of levels for the groups of a mixer. Groups that it doesn't name are open and clear.
struct MixerSnapshot {
    struct GroupLevel {
        float volume = 0; // dB
        float muffling = 0;
        void Describe(Fields& fields) { fields("volume", volume)("muffling", muffling); }
    };
    std::string name;
    std::map<std::string, GroupLevel> groups;
    void Describe(Fields& fields) { fields("name", name)("groups", groups); }
};

// A tree of groups from a JSON asset, with snapshots to move between:
//
//     {"groups": [{"name": "Master", "groups": [{"name": "Music", "volumeName": "MusicVolume", "volume": -3}]}],
//      "snapshots": [{"name": "Pause", "groups": {"Music": {"volume": -9, "muffling": 0.5}}}]}
//
// The first snapshot holds at the start. `"output": "audio/other.json#Group"` sends one mixer through another.
class AudioMixer {
public:
    static std::shared_ptr<AudioMixer> Load(const std::string& path); // one for all; stays as it was left
    static std::shared_ptr<AudioMixer> FromJson(std::string_view json, const std::string& source);
    static std::shared_ptr<MixerGroup> LoadGroup(const std::string& path); // "audio/mixer.json#Music"

    std::shared_ptr<MixerGroup> FindGroup(std::string_view name) const;
    bool SetVolume(std::string_view volumeName, float decibels); // false, with an error: no such name
    float Volume(std::string_view volumeName) const;

    const MixerSnapshot* FindSnapshot(std::string_view name) const;
    void TransitionTo(std::string_view snapshot, float seconds); // of real time
    // Weights count by their share; those below 0 as 0.
    void Blend(const std::vector<std::pair<std::string, float>>& weights, float seconds);

    static void UpdateAll(float seconds);

private:
    struct GroupRecord;
    void AddGroups(const std::vector<GroupRecord>& records, const std::shared_ptr<MixerGroup>& parent);
    void Update(float seconds);

    struct Movement {
        std::shared_ptr<MixerGroup> group;
        MixerGroup::Level from, to;
    };
    std::vector<std::shared_ptr<MixerGroup>> groups;
    std::vector<MixerSnapshot> snapshots;
    std::vector<Movement> movements;
    float elapsed = 0, duration = 0;
};

// Authored as "audio/mixer.json#Group".
template <> struct FieldCodec<std::shared_ptr<MixerGroup>> {
    static void Read(const Value& value, std::shared_ptr<MixerGroup>& target, FieldReader& reader) {
        if (value.IsNull()) return;
        target = value.ToText().empty() ? nullptr : AudioMixer::LoadGroup(value.ToText());
        if (!target && !value.ToText().empty()) reader.Fail("there is no mixer group \"" + value.ToText() + "\"");
    }
    static Value Write(const std::shared_ptr<MixerGroup>& source) { return source ? Value(source->name) : Value(); }
};

float DecibelsToGain(float decibels);
float GainToDecibels(float gain);

} // namespace engine
