/*
 * Loads mixers from JSON and computes how loud and how muffled each group is. FromJson turns the
 * nested groups into one flat list in which a group knows its parent but not its children; Gain
 * and Muffling walk up these parents, even into another mixer. SetVolume changes a group's own
 * volume, while transitions change its separate snapshot level. Blend sets up the transitions, and
 * UpdateAll must run each frame to move them on. Load keeps its mixers in a shared map, which
 * UpdateAll goes through.
 */
#include "engine/audio/AudioMixer.h"

#include "engine/content/Assets.h"
#include "engine/data/Log.h"

#include <algorithm>
#include <cmath>

namespace engine {

constexpr float maxDecibels = 20;

// -20 dB gives a gain of 0.1, and 20 dB gives 10, which is also the result for higher values. At
// -80 dB the gain is exactly 0 instead of 0.0001, so the lowest volume is really silent.
float DecibelsToGain(float decibels) { return decibels <= silentDecibels ? 0 : std::pow(10.0f, std::min(decibels, maxDecibels) / 20); }
float GainToDecibels(float gain) { return gain <= 0 ? silentDecibels : std::clamp(20 * std::log10(gain), silentDecibels, maxDecibels); }

float MixerGroup::Gain() const { return DecibelsToGain(volume) * snapshotLevel.gain * (parent ? parent->Gain() : 1); }
// The strongest muffling on the way up applies; the values don't add up. With 0.5 here and 0.3 in
// the parent, the result is 0.5.
float MixerGroup::Muffling() const { return std::max(snapshotLevel.muffling, parent ? parent->Muffling() : 0); }

// ---- loading ----

struct AudioMixer::GroupRecord {
    std::string name, volumeName;
    float volume = 0;
    std::vector<GroupRecord> groups;
    void Describe(Fields& fields) { fields("name", name)("volumeName", volumeName)("volume", volume)("groups", groups); }
};

// Returns all mixers that AudioMixer::Load has loaded, by path. A mixer is null if it couldn't be loaded.
static std::map<std::string, std::shared_ptr<AudioMixer>>& LoadedMixers() {
    static std::map<std::string, std::shared_ptr<AudioMixer>> mixers;
    return mixers;
}

// A mixer with errors stays in the map as null, so its errors are logged once and later calls
// return null at once. A missing file isn't entered in the map, so each call looks for it again.
std::shared_ptr<AudioMixer> AudioMixer::Load(const std::string& path) {
    const auto loadedMixer = LoadedMixers().find(path);
    if (loadedMixer != LoadedMixers().end()) return loadedMixer->second;
    const auto json = AssetFiles::Read(path);
    if (!json) {
        LogError("There is no asset \"", path, "\".");
        return nullptr;
    }
    // While a mixer is being loaded, it counts as missing. So two mixers that send their sound to each other can't be loaded. Without this line, they would
    // load each other until the program crashes.
    LoadedMixers()[path] = nullptr;
    const std::shared_ptr<AudioMixer> mixer = FromJson(*json, path);
    LoadedMixers()[path] = mixer;
    return mixer;
}

std::shared_ptr<MixerGroup> AudioMixer::LoadGroup(const std::string& path) {
    const size_t separator = path.find('#');
    if (separator == std::string::npos) return nullptr;
    const std::shared_ptr<AudioMixer> mixer = Load(path.substr(0, separator));
    return mixer ? mixer->FindGroup(path.substr(separator + 1)) : nullptr;
}

std::shared_ptr<AudioMixer> AudioMixer::FromJson(std::string_view json, const std::string& source) {
    struct MixerRecord {
        std::string output;
        std::vector<GroupRecord> groups;
        std::vector<MixerSnapshot> snapshots;
        void Describe(Fields& fields) { fields("output", output)("groups", groups)("snapshots", snapshots); }
    } record;
    FieldReader reader(source);
    reader.ReadStrictJson(json, record);

    const auto mixer = std::make_shared<AudioMixer>();
    mixer->snapshots = record.snapshots;
    std::shared_ptr<MixerGroup> output;
    if (!record.output.empty()) {
        output = LoadGroup(record.output);
        if (!output) reader.Fail("there is no mixer group \"" + record.output + "\" to send this to");
    }
    mixer->AddGroups(record.groups, output);
    for (const MixerSnapshot& snapshot : record.snapshots)
        for (const auto& [groupName, level] : snapshot.groups)
            if (!mixer->FindGroup(groupName)) reader.Fail("snapshot \"" + snapshot.name + "\": there is no group \"" + groupName + "\"");
    LogReadErrors(reader);
    if (!reader.errors.empty()) return nullptr;
    // Needs the finished groups, because Blend creates one transition per group. With a duration
    // of 0, the first snapshot applies before the caller receives the mixer.
    if (!mixer->snapshots.empty()) mixer->TransitionTo(mixer->snapshots.front().name, 0);
    return mixer;
}

// Enters each parent before its children in the same list. So FindGroup reaches nested groups with
// a plain loop and, if a name occurs twice, returns the group that was entered first.
void AudioMixer::AddGroups(const std::vector<GroupRecord>& records, const std::shared_ptr<MixerGroup>& parent) {
    for (const GroupRecord& record : records) {
        const auto group = std::make_shared<MixerGroup>();
        group->name = record.name;
        group->volumeName = record.volumeName;
        group->volume = record.volume;
        group->parent = parent;
        groups.push_back(group);
        AddGroups(record.groups, group);
    }
}

std::shared_ptr<MixerGroup> AudioMixer::FindGroup(std::string_view name) const {
    for (const std::shared_ptr<MixerGroup>& group : groups)
        if (group->name == name) return group;
    return nullptr;
}

// ---- volumes ----

bool AudioMixer::SetVolume(std::string_view volumeName, float decibels) {
    for (const auto& group : groups) {
        if (group->volumeName != volumeName || volumeName.empty()) continue;
        // std::clamp would let NaN through, since comparisons with NaN are false, and the gain
        // would then be NaN as well.
        group->volume = std::isnan(decibels) ? silentDecibels : std::clamp(decibels, silentDecibels, maxDecibels);
        return true;
    }
    LogError("AudioMixer: there is no volume \"", volumeName, "\".");
    return false;
}

float AudioMixer::Volume(std::string_view volumeName) const {
    for (const auto& group : groups)
        if (group->volumeName == volumeName) return group->volume;
    return silentDecibels;
}

// ---- snapshots ----

const MixerSnapshot* AudioMixer::FindSnapshot(std::string_view name) const {
    for (const MixerSnapshot& snapshot : snapshots)
        if (snapshot.name == name) return &snapshot;
    return nullptr;
}

void AudioMixer::TransitionTo(std::string_view snapshot, float seconds) { Blend({{std::string(snapshot), 1.0f}}, seconds); }

// All names are checked before anything changes, so an unknown snapshot leaves a running
// transition as it is. BlendedLevel relies on this check, because it uses the result of
// FindSnapshot without testing for null.
void AudioMixer::Blend(const std::vector<std::pair<std::string, float>>& weights, float seconds) {
    float weightSum = 0;
    for (const auto& [snapshotName, weight] : weights) {
        if (!FindSnapshot(snapshotName)) {
            LogError("AudioMixer: there is no snapshot \"", snapshotName, "\".");
            return;
        }
        weightSum += std::max(weight, 0.0f);
    }
    // Written with ! so that a sum of NaN also ends here.
    if (!(weightSum > 0)) return;

    transitions.clear();
    // The start is the level of this moment. A transition that replaces an unfinished one
    // therefore continues without a jump.
    for (const auto& group : groups) transitions.push_back({group, group->snapshotLevel, BlendedLevel(group->name, weights, weightSum)});
    transitionTime = 0;
    transitionDuration = seconds;
    Update(0); // if the duration is 0, the new levels apply immediately
}

// Mixes gains, not decibels. With weights 3 and 1 for a full and a silent level, the shares are
// 0.75 and 0.25, and the gain is 0.75. Negative weights count as 0.
MixerGroup::Level AudioMixer::BlendedLevel(const std::string& groupName, const std::vector<std::pair<std::string, float>>& weights, float weightSum) const {
    MixerGroup::Level blended{0, 0};
    for (const auto& [snapshotName, weight] : weights) {
        MixerGroup::Level level; // full volume and clear, if the snapshot doesn't list the group
        const auto& groupLevels = FindSnapshot(snapshotName)->groups;
        if (const auto listed = groupLevels.find(groupName); listed != groupLevels.end()) {
            level.gain = DecibelsToGain(listed->second.volume);
            level.muffling = std::clamp(listed->second.muffling, 0.0f, 1.0f);
        }
        const float share = std::max(weight, 0.0f) / weightSum;
        blended.gain += share * level.gain;
        blended.muffling += share * level.muffling;
    }
    return blended;
}

void AudioMixer::Update(float seconds) {
    if (transitions.empty()) return;
    transitionTime += seconds;
    // After 0.5 of 2 seconds, the progress is 0.25, and a gain on its way from 1 to 0.2 is at 0.8.
    // The limit of 1 keeps a long frame from overshooting the target.
    const float progress = transitionDuration > 0 ? std::min(transitionTime / transitionDuration, 1.0f) : 1;
    for (const Transition& transition : transitions) {
        const MixerGroup::Level& start = transition.start;
        const MixerGroup::Level& target = transition.target;
        transition.group->snapshotLevel.gain = start.gain + (target.gain - start.gain) * progress;
        transition.group->snapshotLevel.muffling = start.muffling + (target.muffling - start.muffling) * progress;
    }
    if (progress >= 1) transitions.clear();
}

// A mixer that was created with FromJson alone isn't in this map, so its transitions don't move on
// here.
void AudioMixer::UpdateAll(float seconds) {
    for (const auto& [path, mixer] : LoadedMixers())
        if (mixer) mixer->Update(seconds);
}

} // namespace engine
