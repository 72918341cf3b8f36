#include "game/drivers/WaypointsDataHandler.h"

#include "engine/data/Files.h"
#include "engine/data/Log.h"
#include "engine/math/Scalar.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/drivers/TrackGizmos.h"

#include <array>
#include <cmath>

namespace zento {

static const RegisterComponent<WaypointsDataHandler> waypointsDataHandler("WaypointsDataHandler");

std::span<const EnumName> NamesOf(TurnTypes) {
    static constexpr EnumName names[] = {{0, "Straight"},         {1, "Kink"},    {2, "ConstantRadius"}, {3, "IncreasingRadius"},
                                         {4, "DecreasingRadius"}, {5, "Hairpin"}, {6, "Sweeper"},        {7, "RightAngle"},
                                         {8, "DualApex"},         {9, "Chicane"}, {10, "MildBend"}};
    return names;
}

void WaypointsDataHandler::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("splitTrack", splitTrack)
        .Property(
            "gizmos", [this] { return hasGizmos; }, [this](bool areShown) { SetGizmos(areShown); });
    fields.Operation("SaveFinalPlayerData", &WaypointsDataHandler::SaveFinalPlayerData, this);
    fields.Operation("ProcessFinalData", &WaypointsDataHandler::ProcessFinalData, this);
}

void WaypointsDataHandler::Created() {
    GetWaypointsData();
    if (!GameManager::instance || !GameManager::instance->isAiControlled || splitTrack.empty()) return;
    GetPlayerPlaystyleData();
    SetWaypointsOffset();
    SetCurrentZoneData(0);
}

void WaypointsDataHandler::Destroyed() {
    waypointsTransform.clear();
    zoneCatagoricalData.clear();
    finalPlaystyleResult.clear();
}

// ---- the way points ----

void WaypointsDataHandler::GetWaypointsData() {
    waypointsTransform.clear();
    waypointsScanRadius.clear();
    waypointsRange.clear();
    for (SceneObject* point : object.Children()) {
        const std::string& name = point->name;
        int radius = 0, range = 0;
        const size_t at = name.size() - std::min<size_t>(name.size(), 7);
        if (std::sscanf(name.c_str() + at, "w%2d_r%2d", &radius, &range) != 2)
            LogError(point->Path(), ": its name should end in radius and range, such as w14_r20");
        waypointsTransform.push_back(point);
        waypointsScanRadius.push_back(float(radius));
        waypointsRange.push_back(float(range));
    }
    waypointsOffset.assign(waypointsTransform.size(), 0);
    const int count = int(waypointsTransform.size());
    const auto isBroken = [count](const TrackSplitTurnData& zone) {
        return zone.startWaypointIndex < 0 || zone.endWaypointIndex < zone.startWaypointIndex || zone.endWaypointIndex >= count;
    };
    if (std::erase_if(splitTrack, isBroken) > 0) LogError(object.Path(), ": a zone lies outside of its way points");
}

void WaypointsDataHandler::SetGizmos(bool areShown) {
    hasGizmos = areShown;
    if (!areShown) return TrackGizmos::Clear(object);
    std::vector<Vector3> places;
    for (const SceneObject* point : waypointsTransform) places.push_back(point->transform.Position());
    const Colour black{0, 0, 0};
    TrackGizmos(object).DrawLoop(std::move(places), black, black);
}

float WaypointsDataHandler::FindZoneDistance(int startIndex, int endIndex) const {
    float sum = 0;
    const size_t count = waypointsTransform.size();
    for (int i = startIndex; i < endIndex; ++i)
        sum += Distance(waypointsTransform[size_t(i) % count]->transform.Position(), waypointsTransform[size_t(i + 1) % count]->transform.Position());
    return sum;
}

const TrackSplitTurnData& WaypointsDataHandler::ZoneBeside(size_t zone, int step) const {
    const size_t count = splitTrack.size();
    return splitTrack[(zone + count + size_t(step)) % count];
}

// ---- how each zone is driven ----

void WaypointsDataHandler::SetCurrentZoneData(int zoneIndex) {
    if (zoneIndex < 0 || zoneIndex >= int(currentTrackData.size())) return;
    const PlayerPlaystyleAIData& data = currentTrackData[size_t(zoneIndex)];
    waypointsDrift = data.drift;
    waypointsBrake = data.brake;
    waypointsAccel = data.accel;
}

static const PlayerPlaystyleAIData& DefaultRecord(TurnTypes type) {
    static const PlayerPlaystyleAIData none{.segmentIndex = std::vector<int>(100, 4),
                                            .drift = std::vector<int>(100),
                                            .accel = std::vector<int>(100, 1),
                                            .brake = std::vector<int>(100),
                                            .offset = std::vector<float>(100)};
    const GameDataManager* data = GameDataManager::instance;
    return data && size_t(type) < data->playerPlaystyleAIData.size() ? data->playerPlaystyleAIData[size_t(type)] : none;
}

// Files may come from elsewhere.
static bool IsComplete(const PlayerPlaystyleAIData& data) {
    constexpr size_t least = WaypointsDataHandler::samples;
    return data.segmentIndex.size() >= least && data.drift.size() >= least && data.accel.size() >= least && data.brake.size() >= least &&
           data.offset.size() >= least;
}

std::string WaypointsDataHandler::ZoneKey(int nextZoneType, int previousZoneType) {
    char key[16];
    std::snprintf(key, sizeof key, "%02d%02d", Clamp(nextZoneType, 0, 99), Clamp(previousZoneType, 0, 99));
    return key;
}

void WaypointsDataHandler::GetPlayerPlaystyleData() {
    finalPlaystyleResult = LoadRecord(finalFile, finalPlaystyleResult);
    for (auto& [type, records] : finalPlaystyleResult)
        if (std::erase_if(records, [](const auto& entry) { return !IsComplete(entry.second); }) > 0) LogWarning(finalFile, ": left out incomplete records");
    currentTrackData.clear();
    hasDefaultData.clear();
    for (size_t zone = 0; zone < splitTrack.size(); ++zone) {
        bool isDefault = false;
        currentTrackData.push_back(ChooseRecord(zone, isDefault));
        hasDefaultData.push_back(isDefault);
    }
}

// That of the same situation or, where it is not known, what is common to those most like it.
PlayerPlaystyleAIData WaypointsDataHandler::ChooseRecord(size_t zone, bool& isDefault) const {
    constexpr size_t enough = 3;
    const TurnTypes type = splitTrack[zone].turnType;
    const std::string key = ZoneKey(int(ZoneBeside(zone, 1).turnType), int(ZoneBeside(zone, -1).turnType));
    if (const auto known = finalPlaystyleResult.find(int(type)); known != finalPlaystyleResult.end()) {
        if (const auto same = known->second.find(key); same != known->second.end()) return same->second;
        std::array<std::vector<PlayerPlaystyleAIData>, 3> alike; // same next zone, same previous one, any
        for (const auto& [other, record] : known->second) {
            if (other.substr(0, 2) == key.substr(0, 2)) alike[0].push_back(record);
            if (other.ends_with(key.substr(2))) alike[1].push_back(record);
            alike[2].push_back(record);
        }
        for (auto& records : alike)
            if (records.size() >= enough) return FindHeatMapData(std::move(records));
    }
    isDefault = true;
    return DefaultRecord(type);
}

void WaypointsDataHandler::SetWaypointsOffset() {
    for (size_t zone = 0; zone < splitTrack.size(); ++zone) {
        const TrackSplitTurnData& split = splitTrack[zone];
        std::vector<float> offsets = currentTrackData[zone].offset;
        if (split.turnType == TurnTypes::Straight && hasDefaultData[zone]) StraightZoneDataSetter(offsets, int(zone));
        else if (!split.isRightTurn)
            for (float& offset : offsets) offset = -offset;
        const float length = FindZoneDistance(split.startWaypointIndex, split.endWaypointIndex);
        for (int i = split.startWaypointIndex; i <= split.endWaypointIndex; ++i) {
            const float part = length > 0 ? FindZoneDistance(split.startWaypointIndex, i) / length : 0;
            const int percent = int(RoundHalfToEven(Clamp(100 * part, 0.0f, 100.0f)));
            waypointsOffset[size_t(i)] = waypointsRange[size_t(i)] * offsets[size_t(std::min(percent, samples - 1))];
        }
    }
}

void WaypointsDataHandler::StraightZoneDataSetter(std::vector<float>& offsets, int currentZoneIndex) const {
    const TrackSplitTurnData &before = ZoneBeside(size_t(currentZoneIndex), -1), &after = ZoneBeside(size_t(currentZoneIndex), 1);
    const float start = DefaultRecord(before.turnType).offset[samples - 1] * (before.isRightTurn ? 1.0f : -1.0f);
    const float end = DefaultRecord(after.turnType).offset[0] * (after.isRightTurn ? 1.0f : -1.0f);
    offsets.resize(samples);
    for (int i = 0; i < samples; ++i) offsets[size_t(i)] = Lerp(start, end, float(i) / (samples / 2));
}

// ---- what players have shown ----

void WaypointsDataHandler::SplitSavedDataIntoCategories(const std::map<int, std::vector<PlayerPlaystyleAIData>>& recorded) {
    for (const auto& [type, records] : recorded) {
        auto& byKey = zoneCatagoricalData[type];
        auto& keys = alteredKeys[type];
        for (const PlayerPlaystyleAIData& record : records) {
            const std::string key = ZoneKey(record.nextZoneType, record.previousZoneType);
            byKey[key].push_back(record);
            if (std::ranges::find(keys, key) == keys.end()) keys.push_back(key);
        }
    }
}

static float CutToTwoDecimals(float value) { return value - std::fmod(100 * value, 1.0f) / 100; }

PlayerPlaystyleAIData WaypointsDataHandler::FindHeatMapData(std::vector<PlayerPlaystyleAIData> records) {
    constexpr float segmentWidth = 0.2f;
    std::erase_if(records, [](const PlayerPlaystyleAIData& record) { return !IsComplete(record); });
    PlayerPlaystyleAIData result;
    for (size_t i = 0; !records.empty() && i < size_t(samples); ++i) {
        std::array<int, 10> counts{};
        size_t leader = 0; // of two as frequent ones, the one counted last
        for (const PlayerPlaystyleAIData& record : records) {
            const size_t segment = size_t(Clamp(record.segmentIndex[i], 0, int(counts.size()) - 1));
            if (++counts[segment] >= counts[leader]) leader = segment;
        }
        // From here on only those count who took the way that most took so far.
        std::erase_if(records, [&](const PlayerPlaystyleAIData& record) { return Clamp(record.segmentIndex[i], 0, int(counts.size()) - 1) != int(leader); });

        int accel = 0, brake = 0, drift = 0;
        float remainders = 0;
        for (const PlayerPlaystyleAIData& record : records) {
            accel += record.accel[i] == 1 ? 1 : -1;
            brake += record.brake[i] == 1 ? 1 : -1;
            drift += record.drift[i] == 1 ? 1 : -1;
            remainders += std::fmod(record.offset[i], segmentWidth);
        }
        const float mean = remainders / float(records.size());
        result.segmentIndex.push_back(int(leader));
        result.accel.push_back(accel >= 0);
        result.brake.push_back(brake >= 0);
        result.drift.push_back(drift >= 0);
        const float offset = float(leader) * segmentWidth - 1 + (mean < 0 ? mean + segmentWidth : mean);
        result.offset.push_back(CutToTwoDecimals(Clamp(offset, -1.0f, 1.0f)));
    }
    return result;
}

void WaypointsDataHandler::SaveFinalPlayerData() {
    PlaystyleRecording overall = LoadRecord(overallFile, PlaystyleRecording{});
    for (const auto& [type, byKey] : zoneCatagoricalData)
        for (const auto& [key, records] : byKey) {
            auto& all = overall[type][key];
            all.insert(all.end(), records.begin(), records.end());
        }
    SaveRecord(overallFile, overall);
}

void WaypointsDataHandler::ProcessFinalData() {
    if (!Files::Exists(overallFile)) return;
    PlaystyleRecording overall = LoadRecord(overallFile, PlaystyleRecording{});
    finalPlaystyleResult = LoadRecord(finalFile, finalPlaystyleResult);
    for (const auto& [type, keys] : alteredKeys)
        for (const std::string& key : keys) finalPlaystyleResult[type][key] = FindHeatMapData(overall[type][key]);
    SaveRecord(finalFile, finalPlaystyleResult);
    alteredKeys.clear();
    finalPlaystyleResult.clear();
    zoneCatagoricalData.clear();
}

} // namespace zento
