#include "engine/audio/AudioMixer.h"

#include "engine/content/Assets.h"
#include "engine/data/Log.h"

#include <algorithm>
#include <cmath>

namespace engine {

constexpr float loudest = 20; // dB

float DecibelsToGain(float decibels) { return decibels <= silentDecibels ? 0 : std::pow(10.0f, std::min(decibels, loudest) / 20); }
float GainToDecibels(float gain) { return gain <= 0 ? silentDecibels : std::clamp(20 * std::log10(gain), silentDecibels, loudest); }

float MixerGroup::Gain() const { return DecibelsToGain(volume) * current.gain * (parent ? parent->Gain() : 1); }
float MixerGroup::Muffling() const { return std::max(current.muffling, parent ? parent->Muffling() : 0); }

// ---- loading ----

struct AudioMixer::GroupRecord {
    std::string name, volumeName;
    float volume = 0;
    std::vector<GroupRecord> groups;
    void Describe(Fields& fields) { fields("name", name)("volumeName", volumeName)("volume", volume)("groups", groups); }
};

// They keep their volumes, whoever holds them.
static std::map<std::string, std::shared_ptr<AudioMixer>>& LoadedMixers() {
    static std::map<std::string, std::shared_ptr<AudioMixer>> mixers;
    return mixers;
}

std::shared_ptr<AudioMixer> AudioMixer::Load(const std::string& path) {
    const auto known = LoadedMixers().find(path);
    if (known != LoadedMixers().end()) return known->second;
    const auto bytes = AssetFiles::Read(path);
    if (!bytes) {
        LogError("There is no asset \"", path, "\".");
        return nullptr;
    }
    return LoadedMixers()[path] = FromJson(*bytes, path);
}

std::shared_ptr<MixerGroup> AudioMixer::LoadGroup(const std::string& path) {
    const size_t mark = path.find('#');
    const auto mixer = mark == std::string::npos ? nullptr : Load(path.substr(0, mark));
    return mixer ? mixer->FindGroup(path.substr(mark + 1)) : nullptr;
}

std::shared_ptr<AudioMixer> AudioMixer::FromJson(std::string_view json, const std::string& source) {
    struct Record {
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
    if (!record.output.empty() && !record.output.starts_with(source + "#")) output = LoadGroup(record.output);
    if (!record.output.empty() && !output) reader.Fail("there is no mixer group \"" + record.output + "\" to send this to");
    mixer->AddGroups(record.groups, output);
    for (const MixerSnapshot& snapshot : record.snapshots)
        for (const auto& [group, level] : snapshot.groups)
            if (!mixer->FindGroup(group)) reader.Fail("snapshot \"" + snapshot.name + "\": there is no group \"" + group + "\"");
    LogReadErrors(reader);
    if (!reader.errors.empty()) return nullptr;
    if (!mixer->snapshots.empty()) mixer->TransitionTo(mixer->snapshots.front().name, 0);
    return mixer;
}

void AudioMixer::AddGroups(const std::vector<GroupRecord>& records, const std::shared_ptr<MixerGroup>& parent) {
    for (const GroupRecord& record : records) {
        const auto group = std::make_shared<MixerGroup>(MixerGroup{record.name, record.volumeName, record.volume, parent, {}});
        groups.push_back(group);
        AddGroups(record.groups, group);
    }
}

std::shared_ptr<MixerGroup> AudioMixer::FindGroup(std::string_view name) const {
    const auto found = std::find_if(groups.begin(), groups.end(), [&](const auto& group) { return group->name == name; });
    return found == groups.end() ? nullptr : *found;
}

// ---- volumes and snapshots ----

bool AudioMixer::SetVolume(std::string_view volumeName, float decibels) {
    for (const auto& group : groups) {
        if (group->volumeName != volumeName || volumeName.empty()) continue;
        group->volume = std::isnan(decibels) ? silentDecibels : std::clamp(decibels, silentDecibels, loudest);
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

const MixerSnapshot* AudioMixer::FindSnapshot(std::string_view name) const {
    for (const MixerSnapshot& snapshot : snapshots)
        if (snapshot.name == name) return &snapshot;
    return nullptr;
}

void AudioMixer::TransitionTo(std::string_view snapshot, float seconds) { Blend({{std::string(snapshot), 1.0f}}, seconds); }

void AudioMixer::Blend(const std::vector<std::pair<std::string, float>>& weights, float seconds) {
    float sum = 0;
    for (const auto& [name, weight] : weights) {
        if (!FindSnapshot(name)) return LogError("AudioMixer: there is no snapshot \"", name, "\".");
        sum += std::max(weight, 0.0f);
    }
    if (!(sum > 0)) return;
    movements.clear();
    for (const auto& group : groups) {
        MixerGroup::Level target{0, 0};
        for (const auto& [name, weight] : weights) {
            const auto& levels = FindSnapshot(name)->groups;
            const auto level = levels.find(group->name);
            const float share = std::max(weight, 0.0f) / sum;
            target.gain += share * (level == levels.end() ? 1 : DecibelsToGain(level->second.volume));
            target.muffling += share * (level == levels.end() ? 0 : std::clamp(level->second.muffling, 0.0f, 1.0f));
        }
        movements.push_back({group, group->current, target});
    }
    elapsed = 0;
    duration = seconds;
    Update(0);
}

void AudioMixer::Update(float seconds) {
    if (movements.empty()) return;
    elapsed += seconds;
    const float fraction = duration > 0 ? std::min(elapsed / duration, 1.0f) : 1;
    for (const Movement& movement : movements) {
        movement.group->current.gain = movement.from.gain + (movement.to.gain - movement.from.gain) * fraction;
        movement.group->current.muffling = movement.from.muffling + (movement.to.muffling - movement.from.muffling) * fraction;
    }
    if (fraction >= 1) movements.clear();
}

void AudioMixer::UpdateAll(float seconds) {
    for (const auto& [path, mixer] : LoadedMixers())
        if (mixer) mixer->Update(seconds);
}

} // namespace engine
