// The missions tracker's fold-out panel in the race's HUD.
#include "engine/ui/Selectable.h"
#include "engine/ui/UiTweens.h"
#include "engine/ui/Label.h"
#include "game/race/MissionsTrackingScript.h"

#include <algorithm>

namespace zento {

constexpr float rowHeight = 70, panelWidth = 400, margins = 80, firstRow = -40; // units
constexpr float slide = 0.5f, shownFor = 5;                                     // s

void MissionsTrackingScript::ShowMissionsInUI(SceneObject& row) {
    if (std::ranges::all_of(missionsData, [](const auto& mission) { return mission.empty(); })) return;
    SceneObject* panel = row.Parent() ? row.Parent()->Parent() : nullptr;
    missionsUIBGRect = panel ? UiRect::On(*panel) : nullptr;
    if (!missionsUIBGRect) return LogError(row.Path(), ": the missions need a panel round their rows");

    bgHeightWithOffset = rowHeight * float(missionsData.size()) + margins;
    missionsUIBGRect->SetSize({panelWidth, bgHeightWithOffset});
    missionsUIList.clear();
    for (size_t i = 0; i < missionsData.size(); ++i) {
        SceneObject& one = i == 0 ? row : World::Copy(row, row.Parent());
        one.SetActive(true);
        UiRect* rect = UiRect::On(one);
        rect->SetAnchoredPosition({rect->AnchoredPosition().x, firstRow - rowHeight * float(i)});
        enum { text = 0, fill = 3, tick = 4 };
        missionsUIList.push_back({uint8_t(i), rect, one.Child(text)->Get<Label>(), one.Child(fill)->Get<Picture>(), one.Child(tick)});
        one.Child(tick)->SetActive(false);
        SetFill(uint8_t(i), 0);
    }
    for (size_t i = 0; i < missionsData.size(); ++i) FillMissionValuesInUI(uint8_t(i));

    if (SceneObject* fold = panel->Child(0)) {
        if (Button* button = fold->Get<Button>())
            button->clicked.Add(panel, [] {
                if (instance) instance->ToggleMissionsUI();
            });
        missionsUIArrowRect = fold->Child(0) ? fold->Child(0)->Child(0) : nullptr;
    }
    panel->SetActive(true);
    visibleStatus = false;
    ToggleMissionsUI();
}

void MissionsTrackingScript::ToggleMissionsUI() {
    if (!missionsUIBGRect) return;
    visibleStatus = !visibleStatus;
    sq.Stop();
    sq = TweenSequence(missionsUIBGRect);
    sq.Append(TweenAnchoredPosition(*missionsUIBGRect, Axis::Y, visibleStatus ? 0 : bgHeightWithOffset, slide));
    if (missionsUIArrowRect) missionsUIArrowRect->transform.SetLocalEuler({0, 0, visibleStatus ? 0.0f : 180.0f});
    if (visibleStatus) sq.Wait(shownFor).Call([this] { ToggleMissionsUI(); });
    sq.InRealTime();
}

void MissionsTrackingScript::ShowMissionsUIToSetAsComplete(uint8_t index) {
    if (!missionsUIBGRect) return;
    visibleStatus = true;
    sq.Stop();
    sq = TweenSequence(missionsUIBGRect);
    sq.Append(TweenAnchoredPosition(*missionsUIBGRect, Axis::Y, 0, slide));
    if (missionsUIArrowRect) missionsUIArrowRect->transform.SetLocalEuler({});
    constexpr float untilTicked = 0.5f;
    sq.Wait(untilTicked).Call([this] { // with all that were completed meanwhile
        for (const MissionsUIPrefab& row : missionsUIList)
            if (std::ranges::any_of(missionsData[row.sortIndex], [](const auto& kind) { return kind.second.co == 1; })) EnableCompletedUI(row.sortIndex);
    });
    sq.Wait(shownFor).Call([this] { ToggleMissionsUI(); });
    sq.InRealTime();
    SetFill(index, 1);
}

void MissionsTrackingScript::EnableCompletedUI(uint8_t index) {
    constexpr float faded = 0.4f;
    const MissionsUIPrefab& row = missionsUIList[index];
    if (row.missionCompletedImage) row.missionCompletedImage->SetActive(true);
    if (row.missionTypeText) row.missionTypeText->SetAlpha(faded);
    if (row.missionValueFiller) row.missionValueFiller->SetAlpha(faded);
}

void MissionsTrackingScript::SetFill(uint8_t index, float amount) {
    if (index < missionsUIList.size() && missionsUIList[index].missionValueFiller) missionsUIList[index].missionValueFiller->SetFillAmount(amount);
}

// A race that is driven again goes on with what was reached.
void MissionsTrackingScript::FillMissionValuesInUI(uint8_t index) {
    const auto& mission = missionsData[index];
    if (Label* text = missionsUIList[index].missionTypeText) text->SetText(TextOf(mission));
    for (const auto& [type, values] : mission) {
        const bool isHits = type == MissionsType::obs || type == MissionsType::near_miss;
        const int whole = isHits ? values.c : type == MissionsType::play ? 0 : values.t;
        if (values.co == 1) {
            SetFill(index, 1);
            EnableCompletedUI(index);
        } else if (whole > 0) {
            SetFill(index, std::clamp(values.progress / float(whole), 0.0f, 1.0f));
        }
    }
}

// ---- what a mission is called ----

std::string MissionsTrackingScript::AppendTimeText(int n) {
    const int hours = n / 3600, minutes = n / 60 % 60, seconds = n % 60;
    std::string text;
    if (hours > 0) text = std::to_string(hours) + " hr[s]";
    if (minutes > 0) text += (hours == 0 ? "" : seconds == 0 ? " & " : ", ") + std::to_string(minutes) + " min[s]";
    if (text.empty()) return std::to_string(seconds) + " secs";
    if (seconds > 0) text += " & " + std::to_string(seconds) + " secs";
    return text;
}

static std::string TextOfKind(MissionsType type, const MissionTrackValues& v) {
    const auto time = [&](const char* before) { return v.t > 0 ? before + MissionsTrackingScript::AppendTimeText(v.t) : std::string(); };
    const auto laps = [&](const char* before, const char* after) { return v.inlap > 0 ? before + std::to_string(v.inlap) + after : std::string(); };
    const auto times = [&](int more) { return v.c > more ? " for " + std::to_string(v.c) + " times" : std::string(); };
    const bool isContinuous = v.cs == 1;
    switch (type) {
    case MissionsType::drift:
    case MissionsType::air_borne:
        return (type == MissionsType::drift ? "DRIFT" : "AirBorne") + std::string(isContinuous ? " (continuously)" : "") + time(" for ") +
               laps(" in ", " Laps") + times(1);
    case MissionsType::speed: {
        const std::string speed = std::to_string(v.s) + " KMPH";
        std::string text = "REACH SPEED of " + speed;
        if (isContinuous) text = "MAINTAIN SPEED of " + speed + " for " + MissionsTrackingScript::AppendTimeText(v.t);
        if (v.s == 0) text = "Play for " + MissionsTrackingScript::AppendTimeText(v.t);
        return text + laps(" in ", " Laps");
    }
    case MissionsType::play: {
        std::string text = "Finish a race";
        if (v.inlap > 0) text = "Finish " + std::to_string(v.inlap) + (isContinuous ? " continuous" : "") + " laps";
        return text + (v.fd == 1 ? " with drift" : "") + time(" in less than ") + times(0);
    }
    case MissionsType::obs: {
        std::string text = "Knockdown " + std::to_string(v.c);
        if (v.o.empty() || (v.o.size() == 1 && v.o[0] == int(Interactables::Any))) text += " obstacles";
        else
            for (size_t i = 0; i < v.o.size(); ++i) {
                const auto names = NamesOf(Interactables{});
                text +=
                    (i == 0 ? " " : "/") + (v.o[i] >= 0 && size_t(v.o[i]) < names.size() ? std::string(names[size_t(v.o[i])].name) : std::to_string(v.o[i]));
            }
        return text + time(" in ") + laps(" for ", " laps");
    }
    case MissionsType::pos:
        return (v.r == 1 ? "Maintain in 1st position" : "Maintain in top #" + std::to_string(v.r)) + (v.t > 0 && isContinuous ? " continuously " : "") +
               time(" for ") + laps(" in ", " laps");
    case MissionsType::near_miss: return "Near Miss " + std::to_string(v.c) + " vehicles" + time(" in ") + laps(" for ", " laps");
    }
    return {};
}

std::string MissionsTrackingScript::TextOf(const std::map<MissionsType, MissionTrackValues>& mission) {
    std::string text;
    for (const auto& [type, values] : mission) text += (text.empty() ? "" : " + ") + TextOfKind(type, values);
    return text;
}

} // namespace zento
