/*
 * Prepares the line that an AI car drives through the zones of a track, and combines recordings of
 * players into typical records. When the component is created, it reads the waypoints from the
 * child objects, chooses a record for each zone and turns the record's offsets into metres for
 * each waypoint. The tools work in the other direction: SplitSavedDataIntoCategories collects new
 * records, SaveFinalPlayerData appends them to overallFile, and ProcessFinalData condenses them
 * into finalFile, which is read when a later race chooses its records.
 */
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
    // The table is static because the returned span only points to it.
    static constexpr EnumName names[] = {{0, "Straight"},         {1, "Kink"},    {2, "ConstantRadius"}, {3, "IncreasingRadius"},
                                         {4, "DecreasingRadius"}, {5, "Hairpin"}, {6, "Sweeper"},        {7, "RightAngle"},
                                         {8, "DualApex"},         {9, "Chicane"}, {10, "MildBend"}};
    return names;
}

void WaypointsDataHandler::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("splitTrack", splitTrack);
    fields.Property(
        "gizmos", [this] { return hasGizmos; }, [this](bool areShown) { SetGizmos(areShown); });
    fields.Operation("SaveFinalPlayerData", &WaypointsDataHandler::SaveFinalPlayerData, this);
    fields.Operation("ProcessFinalData", &WaypointsDataHandler::ProcessFinalData, this);
}

// The order matters. GetWaypointsData sizes waypointsOffset and removes invalid zones,
// GetPlayerPlaystyleData then adds one record for each remaining zone, and SetWaypointsOffset
// needs both. Without AI control or zones, the offsets stay 0.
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

// ---- waypoints ----

void WaypointsDataHandler::GetWaypointsData() {
    waypointsTransform.clear();
    waypointsScanRadius.clear();
    waypointsRange.clear();
    for (SceneObject* waypoint : object.Children()) {
        constexpr size_t endingLength = 7; // "w14_r20"
        const std::string& name = waypoint->name;
        // The minimum keeps the start position from wrapping around if the name is shorter than
        // the ending.
        const std::string ending = name.substr(name.size() - std::min(name.size(), endingLength));
        int scanRadius = 0, range = 0;
        if (std::sscanf(ending.c_str(), "w%2d_r%2d", &scanRadius, &range) != 2)
            LogError(waypoint->Path(), ": the name should end with the scan radius and the range, for example w14_r20");
        // A waypoint with a wrong name is still added, so that the indices in splitTrack keep
        // matching the order of the children. A number that couldn't be read stays 0, and a range
        // of 0 keeps the car on the waypoint itself.
        waypointsTransform.push_back(waypoint);
        waypointsScanRadius.push_back(float(scanRadius));
        waypointsRange.push_back(float(range));
    }
    waypointsOffset.assign(waypointsTransform.size(), 0);

    const int count = int(waypointsTransform.size());
    // Later code uses the indices of a zone without checking them. With 20 waypoints, the last
    // valid index is 19. A zone can't run across the end of the list: one from 18 to 2 is removed
    // too.
    const auto isInvalid = [count](const TrackSplitTurnData& zone) {
        return zone.startWaypointIndex < 0 || zone.endWaypointIndex < zone.startWaypointIndex || zone.endWaypointIndex >= count;
    };
    if (std::erase_if(splitTrack, isInvalid) > 0) LogError(object.Path(), ": a zone has waypoint indices that don't exist");
}

void WaypointsDataHandler::SetGizmos(bool areShown) {
    hasGizmos = areShown;
    if (!areShown) {
        TrackGizmos::Clear(object);
        return;
    }
    std::vector<Vector3> positions;
    for (const SceneObject* waypoint : waypointsTransform) positions.push_back(waypoint->transform.Position());
    const Colour black{0, 0, 0};
    TrackGizmos(object).DrawLoop(std::move(positions), black, black);
}

// Adds up the straight lines between neighbouring waypoints. The result is 0 if endIndex isn't
// greater than startIndex. Indices beyond the last waypoint continue at waypoint 0.
float WaypointsDataHandler::FindZoneDistance(int startIndex, int endIndex) const {
    const size_t count = waypointsTransform.size();
    float length = 0;
    for (int i = startIndex; i < endIndex; ++i) {
        const SceneObject& waypoint = *waypointsTransform[size_t(i) % count];
        const SceneObject& nextWaypoint = *waypointsTransform[size_t(i + 1) % count];
        length += Distance(waypoint.transform.Position(), nextWaypoint.transform.Position());
    }
    return length;
}

// Adding the size first keeps the unsigned index from going below 0. With 5 zones, the one before
// zone 0 is (0 + 5 - 1) % 5 = 4. There must be at least one zone.
const TrackSplitTurnData& WaypointsDataHandler::PreviousZone(size_t zoneIndex) const {
    return splitTrack[(zoneIndex + splitTrack.size() - 1) % splitTrack.size()];
}

const TrackSplitTurnData& WaypointsDataHandler::NextZone(size_t zoneIndex) const { return splitTrack[(zoneIndex + 1) % splitTrack.size()]; }

// ---- the record for each zone ----

void WaypointsDataHandler::SetCurrentZoneData(int zoneIndex) {
    // For an index without a record, the samples of the last zone stay in use.
    if (zoneIndex < 0 || zoneIndex >= int(currentTrackData.size())) return;
    const PlayerPlaystyleAIData& data = currentTrackData[size_t(zoneIndex)];
    waypointsDrift = data.drift;
    waypointsBrake = data.brake;
    waypointsAccel = data.accel;
}

static const PlayerPlaystyleAIData& DefaultRecord(TurnTypes type) {
    // Drives at full speed in the middle of the road.
    static const PlayerPlaystyleAIData simplestRecord{.segmentIndex = std::vector<int>(100, 4),
                                                      .drift = std::vector<int>(100),
                                                      .accel = std::vector<int>(100, 1),
                                                      .brake = std::vector<int>(100),
                                                      .offset = std::vector<float>(100)};
    const GameDataManager* data = GameDataManager::instance;
    // The configured records are indexed by the number of the turn type, so Hairpin (5) needs a
    // list of at least 6 entries. Shorter lists fall back to simplestRecord.
    const bool isConfigured = data && size_t(type) < data->playerPlaystyleAIData.size();
    return isConfigured ? data->playerPlaystyleAIData[size_t(type)] : simplestRecord;
}

// Returns false if samples are missing, which can happen if the file was edited or damaged.
static bool IsComplete(const PlayerPlaystyleAIData& data) {
    constexpr size_t minCount = WaypointsDataHandler::samples;
    return data.segmentIndex.size() >= minCount && data.drift.size() >= minCount && data.accel.size() >= minCount && data.brake.size() >= minCount &&
           data.offset.size() >= minCount;
}

// Puts the next zone first: a hairpin (5) after a straight (0) and before a kink (1) has the key
// "0100". The limits keep each part at two digits, because ChooseRecord compares the halves of the
// key separately.
std::string WaypointsDataHandler::ZoneKey(int nextZoneType, int previousZoneType) {
    char key[16];
    std::snprintf(key, sizeof key, "%02d%02d", Clamp(nextZoneType, 0, 99), Clamp(previousZoneType, 0, 99));
    return key;
}

void WaypointsDataHandler::GetPlayerPlaystyleData() {
    finalPlaystyleResult = LoadRecord(finalFile, finalPlaystyleResult);
    const auto isIncomplete = [](const auto& entry) { return !IsComplete(entry.second); };
    // A turn type can be left with no records here. ChooseRecord then finds too few of them and
    // returns the default.
    for (auto& [type, records] : finalPlaystyleResult)
        if (std::erase_if(records, isIncomplete) > 0) LogWarning(finalFile, ": ignored incomplete records");
    // Both lists get one entry for each zone in the order of splitTrack, so they share its
    // indices.
    currentTrackData.clear();
    hasDefaultData.clear();
    for (size_t zoneIndex = 0; zoneIndex < splitTrack.size(); ++zoneIndex) {
        ZoneRecord record = ChooseRecord(zoneIndex);
        currentTrackData.push_back(std::move(record.data));
        hasDefaultData.push_back(record.isDefault);
    }
}

// Chooses a record for the same turn type between the same neighbouring zones. If there is none, combines the most similar records.
WaypointsDataHandler::ZoneRecord WaypointsDataHandler::ChooseRecord(size_t zoneIndex) const {
    const TurnTypes type = splitTrack[zoneIndex].turnType;
    const ZoneRecord defaultRecord{.data = DefaultRecord(type), .isDefault = true};
    const auto recordsOfType = finalPlaystyleResult.find(int(type));
    if (recordsOfType == finalPlaystyleResult.end()) return defaultRecord;

    const std::string key = ZoneKey(int(NextZone(zoneIndex).turnType), int(PreviousZone(zoneIndex).turnType));
    const auto exactRecord = recordsOfType->second.find(key);
    if (exactRecord != recordsOfType->second.end()) return {.data = exactRecord->second};

    // The lists are tried from the most to the least similar. For the key "0500", a record "0503"
    // has the same next zone and "0100" has the same previous zone. A list needs 3 records, so
    // that one unusual player doesn't decide the line.
    std::vector<PlayerPlaystyleAIData> withSameNextZone, withSamePreviousZone, allRecords;
    for (const auto& [otherKey, record] : recordsOfType->second) {
        if (otherKey.substr(0, 2) == key.substr(0, 2)) withSameNextZone.push_back(record);
        if (otherKey.ends_with(key.substr(2))) withSamePreviousZone.push_back(record);
        allRecords.push_back(record);
    }
    constexpr size_t minCount = 3;
    for (auto* records : {&withSameNextZone, &withSamePreviousZone, &allRecords})
        if (records->size() >= minCount) return {.data = FindHeatMapData(std::move(*records))};
    return defaultRecord;
}

void WaypointsDataHandler::SetWaypointsOffset() {
    for (size_t zoneIndex = 0; zoneIndex < splitTrack.size(); ++zoneIndex) {
        const TrackSplitTurnData& zone = splitTrack[zoneIndex];
        // This is a copy, because the sign changes below must not alter the record in
        // currentTrackData.
        std::vector<float> offsets = currentTrackData[zoneIndex].offset;
        const bool isPlainStraight = zone.turnType == TurnTypes::Straight && hasDefaultData[zoneIndex];
        if (isPlainStraight) {
            // The setter already gives the offsets their final signs, so they aren't mirrored
            // afterwards.
            StraightZoneDataSetter(offsets, int(zoneIndex));
        } else if (!zone.isRightTurn) {
            for (float& offset : offsets) offset = -offset; // records are stored as if all bends were right turns
        }
        const float length = FindZoneDistance(zone.startWaypointIndex, zone.endWaypointIndex);
        for (int i = zone.startWaypointIndex; i <= zone.endWaypointIndex; ++i) {
            // In a zone of 200 m, a waypoint after 50 m uses sample 25. With a range of 4 m and an
            // offset of 0.5, the car passes 2 m to the right. The last waypoint is at 100 percent
            // and uses sample 99. If two zones share a waypoint, the later zone in splitTrack sets
            // its offset.
            const float progress = length > 0 ? FindZoneDistance(zone.startWaypointIndex, i) / length : 0;
            const int percent = int(RoundHalfToEven(Clamp(100 * progress, 0.0f, 100.0f)));
            waypointsOffset[size_t(i)] = waypointsRange[size_t(i)] * offsets[size_t(std::min(percent, samples - 1))];
        }
    }
}

void WaypointsDataHandler::StraightZoneDataSetter(std::vector<float>& offsets, int currentZoneIndex) const {
    const TrackSplitTurnData& previousZone = PreviousZone(size_t(currentZoneIndex));
    const TrackSplitTurnData& nextZone = NextZone(size_t(currentZoneIndex));
    // Takes the last sample of the previous bend and the first sample of the next one. Default
    // records are used for both, even if the car follows recordings of players there. An offset of
    // 0.4 counts as -0.4 for a left turn.
    const float startOffset = DefaultRecord(previousZone.turnType).offset[samples - 1] * (previousZone.isRightTurn ? 1.0f : -1.0f);
    const float endOffset = DefaultRecord(nextZone.turnType).offset[0] * (nextZone.isRightTurn ? 1.0f : -1.0f);
    // The loop below writes every sample by index, so the list needs its full length whatever the
    // record contained.
    offsets.resize(samples);
    // The end offset is already reached in the middle of the straight.
    for (int i = 0; i < samples; ++i) offsets[size_t(i)] = Lerp(startOffset, endOffset, float(i) / (samples / 2));
}

// ---- recordings ----

void WaypointsDataHandler::SplitSavedDataIntoCategories(const std::map<int, std::vector<PlayerPlaystyleAIData>>& recorded) {
    for (const auto& [type, records] : recorded) {
        auto& recordsByKey = zoneCatagoricalData[type];
        std::vector<std::string>& keys = alteredKeys[type];
        for (const PlayerPlaystyleAIData& record : records) {
            const std::string key = ZoneKey(record.nextZoneType, record.previousZoneType);
            recordsByKey[key].push_back(record);
            // ProcessFinalData combines the records again for each listed key, so a key is listed
            // once even if many records share it.
            const bool isNewKey = std::ranges::find(keys, key) == keys.end();
            if (isNewKey) keys.push_back(key);
        }
    }
}

// The remainder has the sign of the offset, so the cut goes towards 0: 0.456 becomes 0.45, and
// -0.456 becomes -0.45.
float WaypointsDataHandler::CutToTwoDecimals(float offset) { return offset - std::fmod(100 * offset, 1.0f) / 100; }

namespace {

using Records = std::vector<PlayerPlaystyleAIData>;

constexpr int segmentCount = 10;

// The limits keep a damaged segment number from becoming an index outside the array of counts.
int SegmentOf(const PlayerPlaystyleAIData& record, size_t sample) { return Clamp(record.segmentIndex[sample], 0, segmentCount - 1); }

// If two segments are equally common, returns the one that was counted last.
int MostCommonSegment(const Records& records, size_t sample) {
    std::array<int, segmentCount> counts{};
    int mostCommonSegment = 0;
    for (const PlayerPlaystyleAIData& record : records) {
        const int segment = SegmentOf(record, sample);
        ++counts[size_t(segment)];
        // For the segments 3, 4, 4, 3, the result changes from 3 to 4 and, with the last record,
        // back to 3, because an equal count is enough.
        if (counts[size_t(segment)] >= counts[size_t(mostCommonSegment)]) mostCommonSegment = segment;
    }
    return mostCommonSegment;
}

// Returns true if the sample is 1 in at least half of the records. `list` is one of the lists of a record, for example its brake samples.
bool IsUsuallyOn(const Records& records, std::vector<int> PlayerPlaystyleAIData::*list, size_t sample) {
    const auto isOn = [&](const PlayerPlaystyleAIData& record) { return (record.*list)[sample] == 1; };
    const auto onCount = size_t(std::count_if(records.begin(), records.end(), isOn));
    // Doubling the count avoids rounding: 2 of 4 records are enough, but 2 of 5 are not.
    return 2 * onCount >= records.size();
}

// Returns the average offset within a segment that all records share.
float AverageOffset(const Records& records, int segment, size_t sample) {
    constexpr float segmentWidth = WaypointsDataHandler::segmentWidth;
    float sum = 0;
    // The edges of the segments are multiples of the width, so the remainder is the position
    // within the segment. In segment 7, which starts at 0.4, offsets of 0.45 and 0.55 leave 0.05
    // and 0.15, and the result is about 0.5.
    for (const PlayerPlaystyleAIData& record : records) sum += std::fmod(record.offset[sample], segmentWidth);
    const float average = sum / float(records.size());
    // Left of the middle, the remainders are negative and count from the right edge of the
    // segment. Adding the width makes them count from the left: in segment 3, -0.35 leaves -0.15,
    // which becomes 0.05.
    const float offsetInSegment = average < 0 ? average + segmentWidth : average;
    const float offset = float(segment) * segmentWidth - 1 + offsetInSegment;
    return WaypointsDataHandler::CutToTwoDecimals(Clamp(offset, -1.0f, 1.0f));
}

} // namespace

// Takes the records by value because it removes some of them on the way. At least one record has
// the most common segment, so the list doesn't run empty in the loop. If no record is complete,
// the result has no samples, and GetPlayerPlaystyleData ignores it after loading.
PlayerPlaystyleAIData WaypointsDataHandler::FindHeatMapData(std::vector<PlayerPlaystyleAIData> records) {
    std::erase_if(records, [](const PlayerPlaystyleAIData& record) { return !IsComplete(record); });
    PlayerPlaystyleAIData result;
    if (records.empty()) return result;
    for (size_t sample = 0; sample < size_t(samples); ++sample) {
        // From here on, ignore the players who have left the most common line.
        const int segment = MostCommonSegment(records, sample);
        std::erase_if(records, [&](const PlayerPlaystyleAIData& record) { return SegmentOf(record, sample) != segment; });

        result.segmentIndex.push_back(segment);
        result.accel.push_back(IsUsuallyOn(records, &PlayerPlaystyleAIData::accel, sample));
        result.brake.push_back(IsUsuallyOn(records, &PlayerPlaystyleAIData::brake, sample));
        result.drift.push_back(IsUsuallyOn(records, &PlayerPlaystyleAIData::drift, sample));
        result.offset.push_back(AverageOffset(records, segment, sample));
    }
    return result;
}

// Has to run before ProcessFinalData, which reads the new records from overallFile and clears
// zoneCatagoricalData at its end.
void WaypointsDataHandler::SaveFinalPlayerData() {
    PlaystyleRecording overallRecords = LoadRecord(overallFile, PlaystyleRecording{});
    for (const auto& [type, recordsByKey] : zoneCatagoricalData) {
        for (const auto& [key, newRecords] : recordsByKey) {
            std::vector<PlayerPlaystyleAIData>& records = overallRecords[type][key];
            records.insert(records.end(), newRecords.begin(), newRecords.end());
        }
    }
    SaveRecord(overallFile, overallRecords);
}

void WaypointsDataHandler::ProcessFinalData() {
    if (!Files::Exists(overallFile)) return;
    PlaystyleRecording overallRecords = LoadRecord(overallFile, PlaystyleRecording{});
    finalPlaystyleResult = LoadRecord(finalFile, finalPlaystyleResult);
    // Only keys with new records are combined again, from old and new recordings together. The
    // other results in finalFile stay as they were loaded.
    for (const auto& [type, keys] : alteredKeys)
        for (const std::string& key : keys) finalPlaystyleResult[type][key] = FindHeatMapData(overallRecords[type][key]);
    SaveRecord(finalFile, finalPlaystyleResult);
    alteredKeys.clear();
    finalPlaystyleResult.clear();
    zoneCatagoricalData.clear();
}

} // namespace zento
