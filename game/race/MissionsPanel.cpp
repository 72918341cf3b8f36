// The part of MissionsTrackingScript that shows the missions in a panel of the HUD.
#include "engine/ui/Selectable.h"
#include "engine/ui/UiTweens.h"
#include "engine/ui/Label.h"
#include "game/race/MissionsTrackingScript.h"

#include <algorithm>

namespace zento {

constexpr float openSeconds = 5; // the panel closes by itself after this time

// Builds one row for each mission and opens the panel. `row` is the template and becomes the first
// row itself. If no mission has a task, nothing is touched; otherwise an empty mission gets a row
// too, so that a row's index stays the index in missionsData.
void MissionsTrackingScript::ShowMissionsInUI(SceneObject& row) {
    const bool hasTasks = std::ranges::any_of(missionsData, [](const auto& mission) { return !mission.empty(); });
    if (!hasTasks) return;
    SceneObject* panel = row.Parent() ? row.Parent()->Parent() : nullptr;
    // A null rect stands for "no panel": ToggleMissionsUI and ShowMissionsUIToSetAsComplete return
    // on it.
    missionsUIBGRect = panel ? UiRect::On(*panel) : nullptr;
    if (!missionsUIBGRect) {
        LogError(row.Path(), ": the parent of this row's parent must be the missions panel");
        return;
    }

    constexpr float panelWidth = 400, rowHeight = 70, margins = 80, firstRowY = -40; // UI units
    // Three missions give 70 * 3 + 80 = 290. SlidePanel uses the same height as the distance by
    // which the closed panel is moved away.
    bgHeightWithOffset = rowHeight * float(missionsData.size()) + margins;
    missionsUIBGRect->SetSize({panelWidth, bgHeightWithOffset});
    missionsUIList.clear();
    for (size_t i = 0; i < missionsData.size(); ++i) {
        const uint8_t index = uint8_t(i);
        SceneObject& rowObject = i == 0 ? row : World::Copy(row, row.Parent());
        missionsUIList.push_back(CreateRow(rowObject, index));
        UiRect& rect = *missionsUIList.back().missionBGRect;
        // The first row is at -40, the second at -110, the third at -180.
        rect.SetAnchoredPosition({rect.AnchoredPosition().x, firstRowY - rowHeight * float(i)});
        // Only works after the row is in missionsUIList, because SetProgressBar ignores an index
        // beyond its end.
        SetProgressBar(index, 0);
    }
    // Fill the rows only now, because the loop above copies the first row for all other missions.
    for (size_t i = 0; i < missionsData.size(); ++i) FillMissionValuesInUI(uint8_t(i));

    SetUpFoldButton(*panel);
    panel->SetActive(true);
    // Starting from "closed" makes the toggle open the panel, which also starts the time until it
    // closes.
    visibleStatus = false;
    ToggleMissionsUI();
}

// The template must have children at these three places, and they are found by position alone:
// reordering them in the template means changing the numbers here.
MissionsTrackingScript::MissionsUIPrefab MissionsTrackingScript::CreateRow(SceneObject& rowObject, uint8_t index) {
    enum { Text = 0, ProgressBar = 3, Tick = 4 }; // children of a row in the template
    rowObject.SetActive(true);
    rowObject.Child(Tick)->SetActive(false);
    return {.sortIndex = index,
            .missionBGRect = UiRect::On(rowObject),
            .missionTypeText = rowObject.Child(Text)->Get<Label>(),
            .missionValueFiller = rowObject.Child(ProgressBar)->Get<Picture>(),
            .missionCompletedImage = rowObject.Child(Tick)};
}

// The first child of the panel is the button that opens and closes it. The button contains an arrow.
void MissionsTrackingScript::SetUpFoldButton(SceneObject& panel) {
    SceneObject* foldButton = panel.Child(0);
    if (!foldButton) return;
    // Goes through `instance` when clicked instead of keeping `this`, so a click after TearDown
    // has dropped the instance does nothing.
    const auto togglePanel = [] {
        if (instance) instance->ToggleMissionsUI();
    };
    if (Button* button = foldButton->Get<Button>()) button->clicked.Add(&panel, togglePanel);
    missionsUIArrowRect = foldButton->Child(0) ? foldButton->Child(0)->Child(0) : nullptr;
}

// ---- opening and closing the panel ----

// Replaces the current animation. The caller can add more steps to `sq`.
void MissionsTrackingScript::SlidePanel(bool isOpening) {
    constexpr float slideSeconds = 0.5f;
    // Set when the slide begins, not when it ends, so a toggle in the middle of a slide turns it
    // round.
    visibleStatus = isOpening;
    sq.Stop();
    sq = TweenSequence(missionsUIBGRect);
    // Open is at 0; closed is a whole panel height away, 290 for three missions.
    sq.Append(TweenAnchoredPosition(*missionsUIBGRect, Axis::Y, isOpening ? 0 : bgHeightWithOffset, slideSeconds));
    if (missionsUIArrowRect) missionsUIArrowRect->transform.SetLocalEuler({0, 0, isOpening ? 0.0f : 180.0f});
}

void MissionsTrackingScript::ToggleMissionsUI() {
    if (!missionsUIBGRect) return;
    SlidePanel(!visibleStatus);
    // SlidePanel has already changed visibleStatus, so this asks for the new state. Only an opened
    // panel gets the delayed toggle, which then closes it. If the player closes it earlier,
    // SlidePanel replaces the sequence and the delayed toggle goes with it.
    if (visibleStatus) sq.Wait(openSeconds).Call([this] { ToggleMissionsUI(); });
    sq.InRealTime();
}

void MissionsTrackingScript::ShowMissionsUIToSetAsComplete(uint8_t index) {
    if (!missionsUIBGRect) return;
    constexpr float secondsUntilMarked = 0.5f;
    // Opens the panel, or keeps it open with a fresh sequence. The slide takes 0.5 s, the rows are
    // marked at 1 s, and the panel closes from 6 s on. The last step may be a toggle because
    // visibleStatus is true from here.
    SlidePanel(true);
    sq.Wait(secondsUntilMarked).Call([this] { MarkCompletedRows(); });
    sq.Wait(openSeconds).Call([this] { ToggleMissionsUI(); });
    sq.InRealTime();
    // The bar fills at once, while the tick follows when the panel can be seen.
    SetProgressBar(index, 1);
}

// ---- the rows ----

void MissionsTrackingScript::MarkCompletedRows() {
    // Goes through all rows, not just the one that was completed last: a second completion
    // replaces the sequence, and with it a marking step that was still waiting.
    const auto isCompleted = [](const auto& typeAndTask) { return typeAndTask.second.co == 1; };
    for (const MissionsUIPrefab& row : missionsUIList)
        if (std::ranges::any_of(missionsData[row.sortIndex], isCompleted)) EnableCompletedUI(row.sortIndex);
}

void MissionsTrackingScript::EnableCompletedUI(uint8_t index) {
    constexpr float fadedAlpha = 0.4f;
    const MissionsUIPrefab& row = missionsUIList[index];
    if (row.missionCompletedImage) row.missionCompletedImage->SetActive(true);
    if (row.missionTypeText) row.missionTypeText->SetAlpha(fadedAlpha);
    if (row.missionValueFiller) row.missionValueFiller->SetAlpha(fadedAlpha);
}

void MissionsTrackingScript::SetProgressBar(uint8_t index, float progress) {
    // The trackers call this whether or not a panel was built. Without one the list is empty, and
    // the check on the index makes the call do nothing.
    if (index < missionsUIList.size() && missionsUIList[index].missionValueFiller) missionsUIList[index].missionValueFiller->SetFillAmount(progress);
}

// Shows the mission's text and progress. If the player repeats a race, the missions already have some progress.
void MissionsTrackingScript::FillMissionValuesInUI(uint8_t index) {
    const auto& mission = missionsData[index];
    if (Label* text = missionsUIList[index].missionTypeText) text->SetText(MissionText(mission));
    for (const auto& [type, task] : mission) {
        const bool countsHits = type == MissionsType::obs || type == MissionsType::near_miss;
        // Hits are measured against a number, other tasks against seconds: 1 of 4 near misses
        // fills a quarter. Tasks of type play are left out below, because their progress can hold
        // the seconds of the race. The tasks of a mission share one bar, so the last one to set it
        // decides.
        const int target = countsHits ? task.c : task.t;
        if (task.co == 1) {
            SetProgressBar(index, 1);
            EnableCompletedUI(index);
        } else if (target > 0 && type != MissionsType::play) {
            SetProgressBar(index, std::clamp(task.progress / float(target), 0.0f, 1.0f));
        }
    }
}

// ---- the texts of the missions ----

std::string MissionsTrackingScript::AppendTimeText(int totalSeconds) {
    const int hours = totalSeconds / 3600, minutes = totalSeconds / 60 % 60, seconds = totalSeconds % 60;
    std::vector<std::string> parts;
    if (hours > 0) parts.push_back(std::to_string(hours) + " hr[s]");
    if (minutes > 0) parts.push_back(std::to_string(minutes) + " min[s]");
    // A time of 0 becomes "0 secs", so there is at least one part and front() is valid below.
    if (seconds > 0 || parts.empty()) parts.push_back(std::to_string(seconds) + " secs");

    std::string text = parts.front();
    for (size_t i = 1; i < parts.size(); ++i) {
        // 3725 seconds become "1 hr[s], 2 min[s] & 5 secs", and 3600 just "1 hr[s]".
        const bool isLastPart = i + 1 == parts.size();
        text += (isLastPart ? " & " : ", ") + parts[i];
    }
    return text;
}

namespace {

// Each of these functions returns a part of the text. The part is empty if the task doesn't have this condition.

std::string TimeConditionText(const char* prefix, const MissionTrackValues& task) {
    return task.t > 0 ? prefix + MissionsTrackingScript::AppendTimeText(task.t) : "";
}

std::string LapsConditionText(const char* prefix, const MissionTrackValues& task, const char* suffix) {
    return task.inlap > 0 ? prefix + std::to_string(task.inlap) + suffix : "";
}

// minCount sets from which number on the count is mentioned: stunts pass 2, so a single one isn't
// spelled out, while finish tasks pass 1.
std::string CountConditionText(const MissionTrackValues& task, int minCount) { return task.c >= minCount ? " for " + std::to_string(task.c) + " times" : ""; }

// One function for each type of task.

std::string StuntText(const char* stunt, const MissionTrackValues& task) {
    const std::string continuity = task.cs == 1 ? " (continuously)" : "";
    // A continuous drift with t = 10, inlap = 2 and c = 3 reads "DRIFT (continuously) for 10 secs
    // in 2 Laps for 3 times".
    return stunt + continuity + TimeConditionText(" for ", task) + LapsConditionText(" in ", task, " Laps") + CountConditionText(task, 2);
}

std::string SpeedText(const MissionTrackValues& task) {
    const std::string speed = std::to_string(task.s) + " KMPH";
    const std::string time = MissionsTrackingScript::AppendTimeText(task.t);
    // The later tests overrule the earlier ones, so their order matters: with a speed of 0 the
    // text is "Play for", even if the task is continuous.
    std::string text = "REACH SPEED of " + speed;
    if (task.cs == 1) text = "MAINTAIN SPEED of " + speed + " for " + time;
    if (task.s == 0) text = "Play for " + time;
    return text + LapsConditionText(" in ", task, " Laps");
}

std::string FinishText(const MissionTrackValues& task) {
    std::string text = "Finish a race";
    // With inlap = 3, cs = 1 and t = 90 the result is "Finish 3 continuous laps in less than 1
    // min[s] & 30 secs".
    if (task.inlap > 0) text = "Finish " + std::to_string(task.inlap) + (task.cs == 1 ? " continuous" : "") + " laps";
    if (task.fd == 1) text += " with drift";
    return text + TimeConditionText(" in less than ", task) + CountConditionText(task, 1);
}

std::string ObstacleNames(const std::vector<int>& kinds) {
    const bool isAnyKind = kinds.empty() || (kinds.size() == 1 && kinds[0] == int(Interactables::Any));
    if (isAnyKind) return "obstacles";
    const auto names = NamesOf(Interactables{});
    std::string text;
    for (const int kind : kinds) {
        // A kind without a name is shown as its number, so 4, 6 and 99 give
        // "TrafficCone/Crate/99".
        const bool hasName = kind >= 0 && size_t(kind) < names.size();
        if (!text.empty()) text += "/";
        text += hasName ? std::string(names[size_t(kind)].name) : std::to_string(kind);
    }
    return text;
}

std::string HitText(const MissionTrackValues& task) {
    return "Knockdown " + std::to_string(task.c) + " " + ObstacleNames(task.o) + TimeConditionText(" in ", task) + LapsConditionText(" for ", task, " laps");
}

std::string RankText(const MissionTrackValues& task) {
    std::string text = task.r == 1 ? "Maintain in 1st position" : "Maintain in top #" + std::to_string(task.r);
    if (task.t > 0 && task.cs == 1) text += " continuously ";
    return text + TimeConditionText(" for ", task) + LapsConditionText(" in ", task, " laps");
}

std::string NearMissText(const MissionTrackValues& task) {
    return "Near Miss " + std::to_string(task.c) + " vehicles" + TimeConditionText(" in ", task) + LapsConditionText(" for ", task, " laps");
}

std::string TaskText(MissionsType type, const MissionTrackValues& task) {
    switch (type) {
    case MissionsType::drift: return StuntText("DRIFT", task);
    case MissionsType::air_borne: return StuntText("AirBorne", task);
    case MissionsType::speed: return SpeedText(task);
    case MissionsType::play: return FinishText(task);
    case MissionsType::obs: return HitText(task);
    case MissionsType::pos: return RankText(task);
    case MissionsType::near_miss: return NearMissText(task);
    }
    return {};
}

} // namespace

std::string MissionsTrackingScript::MissionText(const std::map<MissionsType, MissionTrackValues>& mission) {
    std::string text;
    // The parts come in the order of the map's keys, whatever order the tasks were given in.
    for (const auto& [type, task] : mission) {
        if (!text.empty()) text += " + ";
        text += TaskText(type, task);
    }
    return text;
}

} // namespace zento
