/*
 * Samples the player's pedals, drift and position across the road, and files the samples by type
 * of bend. Each update measures the distance into the current zone, fills the samples up to that
 * point, and then checks for the next waypoint. If that waypoint starts a new zone, the record is
 * completed, moved into tempZoneData and replaced by a fresh one. SetListSize must have filled
 * currentRecord first, or nothing is recorded. Saving passes the collected zones through the
 * waypoints handler and writes the result to disk.
 */
#include "engine/data/Files.h"
#include "engine/math/Scalar.h"
#include "game/core/GameData.h"
#include "game/drivers/AI_InputController.h"
#include "game/drivers/WaypointsDataHandler.h"
#include "game/vehicle/CarControl.h"

#include <cmath>

// Records how the player drives. There is a record for each zone of the track, with one sample for each percent of the zone.
namespace zento {

// Appends to the lists instead of resizing them, so currentRecord must be empty beforehand. A
// second call would double their length.
void AI_InputController::SetListSize() {
    constexpr size_t count = WaypointsDataHandler::samples;
    const auto appendSamples = [](auto& list, auto value) { list.insert(list.end(), count, value); };
    appendSamples(currentRecord.accel, 1);
    appendSamples(currentRecord.brake, 0);
    appendSamples(currentRecord.drift, 0);
    appendSamples(currentRecord.segmentIndex, 5);
    appendSamples(currentRecord.offset, 0.0f);
}

void AI_InputController::ReadUserGameplay() {
    if (!HasZones() || currentRecord.accel.empty()) return;
    // The order matters: the progress needs the new distance, and the waypoint check comes last
    // because it may close the record and switch zones.
    FindCurrentTurnDistance();
    FindTurnProgress();
    IsWaypointCrossed();
}

void AI_InputController::FindCurrentTurnDistance() {
    const SceneObject& passedWaypoint = *waypoints->waypointsTransform[size_t(newpreviousWaypointIndex)];
    const int startIndex = waypoints->splitTrack[size_t(currentTurnIndex)].startWaypointIndex;
    const float distanceSinceWaypoint = passedWaypoint.transform.ToLocalPoint(transform.Position()).z;
    currentTurnDistance = waypoints->FindZoneDistance(startIndex, newpreviousWaypointIndex) + distanceSinceWaypoint;
}

void AI_InputController::FindTurnProgress() {
    const float zoneLength = totalZoneDistance[size_t(currentTurnIndex)];
    const float percent = zoneLength > 0 ? Clamp(currentTurnDistance * 100 / zoneLength, 0.0f, 100.0f) : 0;
    currentCompletionOfTurn = int(RoundHalfToEven(percent));
    const int endIndex = std::min(currentCompletionOfTurn, WaypointsDataHandler::samples);
    // Gives all samples passed since the last update the car's present state, so a fast car leaves
    // no gaps. At 50 m in a zone of 200 m the progress is 25; if it was 22 before, samples 22, 23
    // and 24 are written.
    for (int i = previousCompletionOfTurn; i < endIndex; ++i) StoreTurnData(i);
    // If the player drives backwards, this part of the zone is recorded again when they drive forwards.
    previousCompletionOfTurn = currentCompletionOfTurn;
}

void AI_InputController::IsWaypointCrossed() {
    if (!HasPassedWaypoint(newwaypointIndex, newnextWaypointIndex)) return;
    const int waypointCount = int(waypoints->waypointsTransform.size());
    const int zoneCount = int(waypoints->splitTrack.size());
    newpreviousWaypointIndex = newwaypointIndex;
    newwaypointIndex = (newwaypointIndex + 1) % waypointCount;
    newnextWaypointIndex = (newwaypointIndex + 1) % waypointCount;
    nextTurnIndex = (currentTurnIndex + 1) % zoneCount;
    previousTurnIndex = (currentTurnIndex + zoneCount - 1) % zoneCount;

    const bool hasReachedNextZone = newpreviousWaypointIndex == waypoints->splitTrack[size_t(nextTurnIndex)].startWaypointIndex;
    if (!hasReachedNextZone) return;
    // These samples are measured from the waypoint just crossed, but currentTurnIndex still names
    // the old zone. SaveTurnData needs that old index too, so it changes last.
    for (int i = previousCompletionOfTurn; i < WaypointsDataHandler::samples; ++i) StoreTurnData(i); // the rest of the zone
    SaveTurnData();
    previousCompletionOfTurn = currentCompletionOfTurn = 0;
    currentTurnDistance = 0;
    currentTurnIndex = nextTurnIndex;
}

int AI_InputController::FindSegmentIndex(float offset) {
    constexpr float segmentWidth = WaypointsDataHandler::segmentWidth;
    // If segments were 0.25 wide, an offset of 0.4 would give 1.4 / 0.25 = 5.6, less the remainder
    // 0.15, which is cut to 5.
    return int(std::abs((offset + 1) / segmentWidth) - std::abs(std::fmod(offset + 1, segmentWidth)));
}

void AI_InputController::StoreTurnData(int index) {
    const size_t sample = size_t(index);
    currentRecord.drift[sample] = car->carWheels.setting.isDrifting;
    currentRecord.brake[sample] = car->brake;
    currentRecord.accel[sample] = car->accel > 0;

    // Offsets are stored as if all bends were right turns. A positive offset is on the inside of the bend.
    const size_t waypointIndex = size_t(newpreviousWaypointIndex);
    const float range = waypoints->waypointsRange[waypointIndex];
    const float metresToTheRight = waypoints->waypointsTransform[waypointIndex]->transform.ToLocalPoint(transform.Position()).x;
    // With a range of 8 m, 2 m to the right gives 0.25, which is stored as -0.25 in a left turn.
    const float offset = range > 0 ? Clamp(metresToTheRight / range, -1.0f, 1.0f) : 0;
    const bool isRightTurn = waypoints->splitTrack[size_t(currentTurnIndex)].isRightTurn;
    currentRecord.offset[sample] = WaypointsDataHandler::CutToTwoDecimals(isRightTurn ? offset : -offset);
    currentRecord.segmentIndex[sample] = FindSegmentIndex(currentRecord.offset[sample]);
}

void AI_InputController::SaveTurnData() {
    const auto turnTypeOf = [this](int zoneIndex) { return int(waypoints->splitTrack[size_t(zoneIndex)].turnType); };
    currentRecord.previousZoneType = turnTypeOf(previousTurnIndex);
    currentRecord.nextZoneType = turnTypeOf(nextTurnIndex);
    tempZoneData[turnTypeOf(currentTurnIndex)].push_back(std::move(currentRecord));
    // The moved record must be replaced and refilled at once, because StoreTurnData writes by
    // index into lists of full length.
    currentRecord = {};
    SetListSize();
}

void AI_InputController::SplitSavedDataIntoCategories(PlaystyleRecording& dataFile) {
    // Without waypoints dataFile stays unchanged, and SaveDataToLocalFile then writes a default
    // recording.
    if (!waypoints) return;
    waypoints->SplitSavedDataIntoCategories(tempZoneData);
    tempZoneData.clear();
    dataFile = waypoints->zoneCatagoricalData;
}

void AI_InputController::SaveDataToLocalFile() {
    PlaystyleRecording recording;
    SplitSavedDataIntoCategories(recording);
    const std::string& folder = GameData::playstyleDataDirectory;
    const size_t fileNumber = Files::List(folder).size();
    SaveRecord(folder + "/PlayerPlaystyleAIData" + std::to_string(fileNumber) + ".txt", recording);
}

} // namespace zento
