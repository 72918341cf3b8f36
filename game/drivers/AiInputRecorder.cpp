#include "engine/data/Files.h"
#include "engine/math/Scalar.h"
#include "game/core/GameData.h"
#include "game/drivers/AI_InputController.h"
#include "game/drivers/WaypointsDataHandler.h"
#include "game/vehicle/CarControl.h"

#include <cmath>

// Samples how the player drives, a hundred times in each zone of the track.
namespace zento {

void AI_InputController::SetListSize() {
    constexpr size_t count = WaypointsDataHandler::samples;
    const auto add = [](auto& list, auto value) { list.insert(list.end(), count, value); };
    add(sampled.accel, 1);
    add(sampled.brake, 0);
    add(sampled.drift, 0);
    add(sampled.segmentIndex, 5);
    add(sampled.offset, 0.0f);
}

void AI_InputController::ReadUserGameplay() {
    if (!HasZones() || sampled.accel.empty()) return;
    FindCurrentTurnDistance();
    FindTurnProgress();
    IsWaypointCrossed();
}

void AI_InputController::FindCurrentTurnDistance() {
    const SceneObject& passed = *waypoints->waypointsTransform[size_t(newpreviousWaypointIndex)];
    const int start = waypoints->splitTrack[size_t(currentTurnIndex)].startWaypointIndex;
    currentTurnDistance = waypoints->FindZoneDistance(start, newpreviousWaypointIndex) + passed.transform.ToLocalPoint(transform.Position()).z;
}

// Who drives back lowers the mark, and is sampled again on the way forward.
void AI_InputController::FindTurnProgress() {
    const float length = totalZoneDistance[size_t(currentTurnIndex)];
    currentCompletionOfTurn = length > 0 ? int(RoundHalfToEven(Clamp(currentTurnDistance * 100 / length, 0.0f, 100.0f))) : 0;
    for (int i = previousCompletionOfTurn; i < std::min(currentCompletionOfTurn, WaypointsDataHandler::samples); ++i) StoreTurnData(i);
    previousCompletionOfTurn = currentCompletionOfTurn;
}

void AI_InputController::IsWaypointCrossed() {
    if (!IsPast(newwaypointIndex, newnextWaypointIndex)) return;
    const int count = int(waypoints->waypointsTransform.size()), zoneCount = int(waypoints->splitTrack.size());
    newpreviousWaypointIndex = newwaypointIndex;
    newwaypointIndex = (newwaypointIndex + 1) % count;
    newnextWaypointIndex = (newwaypointIndex + 1) % count;
    nextTurnIndex = (currentTurnIndex + 1) % zoneCount;
    previousTurnIndex = (currentTurnIndex + zoneCount - 1) % zoneCount;
    if (newpreviousWaypointIndex != waypoints->splitTrack[size_t(nextTurnIndex)].startWaypointIndex) return;
    for (int i = previousCompletionOfTurn; i < WaypointsDataHandler::samples; ++i) StoreTurnData(i); // what it drove since the last frame
    SaveTurnData();
    previousCompletionOfTurn = currentCompletionOfTurn = 0;
    currentTurnDistance = 0;
    currentTurnIndex = nextTurnIndex;
}

int AI_InputController::FindSegmentIndex(float offset) {
    constexpr float width = 0.2f;
    return int(std::abs((offset + 1) / width) - std::abs(std::fmod(offset + 1, width)));
}

void AI_InputController::StoreTurnData(int index) {
    const size_t i = size_t(index), passed = size_t(newpreviousWaypointIndex);
    sampled.drift[i] = car->carWheels.setting.isDrifting;
    sampled.brake[i] = car->brake;
    sampled.accel[i] = car->accel > 0;
    const float range = waypoints->waypointsRange[passed];
    const float aside = range > 0 ? waypoints->waypointsTransform[passed]->transform.ToLocalPoint(transform.Position()).x / range : 0;
    const float inside = Clamp(aside, -1.0f, 1.0f) * (waypoints->splitTrack[size_t(currentTurnIndex)].isRightTurn ? 1.0f : -1.0f);
    sampled.offset[i] = inside - std::fmod(100 * inside, 1.0f) / 100; // two decimals
    sampled.segmentIndex[i] = FindSegmentIndex(sampled.offset[i]);
}

void AI_InputController::SaveTurnData() {
    const auto typeOf = [this](int zone) { return int(waypoints->splitTrack[size_t(zone)].turnType); };
    PlayerPlaystyleAIData record = std::exchange(sampled, {});
    record.previousZoneType = typeOf(previousTurnIndex);
    record.nextZoneType = typeOf(nextTurnIndex);
    tempZoneData[typeOf(currentTurnIndex)].push_back(std::move(record));
    SetListSize();
}

void AI_InputController::SplitSavedDataIntoCategories(PlaystyleRecording& dataFile) {
    if (!waypoints) return;
    waypoints->SplitSavedDataIntoCategories(std::exchange(tempZoneData, {}));
    dataFile = waypoints->zoneCatagoricalData;
}

void AI_InputController::SaveDataToLocalFile() {
    PlaystyleRecording recording;
    SplitSavedDataIntoCategories(recording);
    const std::string& folder = GameData::playstyleDataDirectory;
    SaveRecord(folder + "/PlayerPlaystyleAIData" + std::to_string(Files::List(folder).size()) + ".txt", recording);
}

} // namespace zento
