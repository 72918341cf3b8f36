/*
 * Shows daily missions and achievements on two tabs, each with its own list from the server. Show
 * puts everything back to the daily tab and, once the popup has come in, switches that toggle on;
 * OnToggleChange then asks for the list, OnReply stores it and Fill puts it into rows. isHeld
 * tells for each tab whether its list has arrived, and clearing it is how a fresh request is
 * brought about. Daily missions also have a countdown, at whose end a refresh button appears.
 */
#include "game/economy/MissionsPopup.h"

#include "engine/ui/Label.h"
#include "engine/ui/Toggle.h"
#include "engine/ui/UiTweens.h"
#include "game/core/EventTimer.h"
#include "game/core/GameDataManager.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/content/AddressableManager.h"
#include "game/core/ui/CustomToggle.h"
#include "game/core/ui/ScreensManager.h"
#include "game/economy/AchievementsRefContainer.h"
#include "game/economy/MissionsReferenceContainer.h"
#include "game/economy/ResetTimes.h"
#include "game/online/rest/NetworkManager.h"

namespace zento {

static const RegisterComponent<MissionsPopup> missionsPopup("MissionsPopup");

static constexpr float chosenScale = 1.1f, otherScale = 0.9f; // of the tabs

// ---- coming and going ----

void MissionsPopup::Show() {
    Forget();
    PlaySfx(SoundType::PopupOpen);
    GameDataManager::instance->_alertsData.missions = "N";
    // Set before the base class starts the animation. Forget has switched all toggles off, so this
    // switching on is a real change and leads to the first request. Only with one toggle on may
    // the group forbid having none.
    _showAnimComplete = [this] {
        panels[daily].toggle->SetIsOn(true);
        tglGroup->SetAllowsNone(false);
    };
    Screen_Base_Anim::Show();
}

void MissionsPopup::DeviceBack() {
    PlaySfx(SoundType::PopupClose);
    Screen_Base_Anim::DeviceBack();
}

void MissionsPopup::Hide(Action OnAnimComplete) {
    // Otherwise the countdown would go on writing to a hidden popup. The next reply for the daily
    // tab starts it again.
    if (EventTimer::instance) EventTimer::instance->RemoveEvent(TimerKey(TimerEventType::DailyMissions));
    Forget();
    Screen_Base_Anim::Hide(std::move(OnAnimComplete));
}

// Clearing isHeld means that both lists are asked for again after the next Show, while the rows
// already made are kept for reuse.
void MissionsPopup::Forget() {
    SelectTab(daily);
    ResetToggleSwitch();
    std::ranges::fill(isHeld, false);
}

void MissionsPopup::Destroyed() {
    if (EventTimer::instance) EventTimer::instance->RemoveEvent(TimerKey(TimerEventType::DailyMissions));
    // The row templates are loaded once and held across hiding and showing, so this is where they
    // are given back.
    for (Panel& panel : panels) panel.row.Release();
    Screen_Base_Anim::Destroyed();
}

// ---- tabs ----

void MissionsPopup::ResetToggleSwitch() {
    tglGroup->SetAllowsNone(true);
    // Done without notice, so that switching off sets no OnToggleChange going.
    for (const Panel& panel : panels) panel.toggle->SetOnWithoutNotify(false);
}

void MissionsPopup::SelectTab(int tab) {
    missionType = tab;
    for (int each = 0; each < tabs; ++each) {
        // A tween still running from OnToggleChange would overwrite the scale that is set at once
        // below.
        Tweens::StopTweensOf(panels[size_t(each)].buttonRect->transform);
        panels[size_t(each)].buttonRect->transform.SetLocalScale(each == tab ? chosenScale : otherScale);
        panels[size_t(each)].missionGO->SetActive(each == tab);
    }
}

void MissionsPopup::OnToggleChange(int tab) {
    constexpr float seconds = 0.3f;
    // The toggle that goes off can report a change too; only the one that is on does the work.
    // AskAgain relies on this as well: a tab that isn't chosen merely stays unheld and is asked
    // for when the player turns to it.
    if (!panels[size_t(tab)].toggle->isOn()) return;
    for (int each = 0; each < tabs; ++each) {
        TweenScale(panels[size_t(each)].buttonRect->transform, each == tab ? chosenScale : otherScale, seconds);
        panels[size_t(each)].missionGO->SetActive(each == tab);
    }
    missionType = tab;
    if (!isHeld[tab]) MissionsAPI();
}

// ---- the lists ----

void MissionsPopup::MissionsAPI() {
    ScreensManager::instance->ShowLoading(true);
    NetworkManager& network = *NetworkManager::instance;
    network.RegisterTimeOutErrorCallbacks(
        this, [this] { MissionsAPI(); },
        [this] {
            ScreensManager::instance->HideLoading();
            DeviceBack();
        });
    // The tab is copied when asking, as the player may have turned to the other one before the
    // reply is there and missionType then names the wrong list.
    const auto onReply = [this, tab = missionType](const ResponseData* reply) {
        ScreensManager::instance->HideLoading();
        // A reply to a hidden popup is dropped and its tab stays unheld.
        if (object.IsActive()) OnReply(tab, reply->jObject);
    };
    ScreensManager::instance->SetCancellableRequest(network.GetApiData(this, "get_missions", {{"mission_type", std::to_string(missionType)}}, onReply));
}

void MissionsPopup::OnReply(int tab, const Value& reply) {
    isHeld[tab] = true;
    UiRect& rows = *panels[size_t(tab)].rows;
    // Scrolls the list back to its top.
    rows.SetAnchoredPosition({rows.AnchoredPosition().x, 0});
    if (tab == achievements) {
        std::vector<Achievements> received;
        ReadRecord(reply["achievements"], received, "get_missions: achievements");
        achievementsData = CategorizeAchievementsOrder(received);
    } else {
        // Emptied first, so that missions of the last reply are not left standing beside the new
        // ones.
        dailyMissionData.clear();
        ReadRecord(reply["missions"], dailyMissionData, "get_missions: missions");
        end_time = reply["end_time"].ToInt();
        refreshBtn_GO->SetActive(false);
        StopRefreshIcon(*refreshBtn_Rect);
        DailyCountdown();
    }
    Fill(tab);
}

void MissionsPopup::Fill(int tab) {
    Panel& panel = panels[size_t(tab)];
    if (!panel.row.IsValid()) panel.row = AddressableManager::instance->LoadAssetHandler<Template>(panel.rowKey);
    panel.row.WhenDone(this, [this, tab](const AssetHandle<Template>& done) {
        if (!done.HasSucceeded()) return done.Release();
        // The rows are filled from the members as they are when the template is ready, not from a
        // copy made when loading began.
        if (tab == achievements) FillAchievements();
        else FillMissions();
    });
}

template <class Row> Row* MissionsPopup::RowAt(std::vector<Ref<Row>>& rows, size_t index, const Panel& panel) {
    // Adds at most one row, so callers must count up from 0 without gaps. Rows made earlier are
    // used again: after five missions, a reply with three sets up rows 0 to 2 anew and HideFrom
    // switches off 3 and 4.
    if (index == rows.size()) rows.push_back(panel.row.Result()->Instantiate(&panel.rows->object)->template Get<Row>());
    rows[index]->object.SetActive(true);
    return rows[index];
}
template <class Row> static void HideFrom(size_t index, const std::vector<Ref<Row>>& rows) {
    for (; index < rows.size(); ++index) rows[index]->object.SetActive(false);
}

void MissionsPopup::FillMissions() {
    for (size_t i = 0; i < dailyMissionData.size(); ++i)
        RowAt(dailyMissionItemRows, i, panels[daily])->init(dailyMissionData[i], target_RectTransform, WhileAlive(this, [this] { AskAgain(daily); }));
    HideFrom(dailyMissionData.size(), dailyMissionItemRows);
}

void MissionsPopup::FillAchievements() {
    for (size_t i = 0; i < achievementsData.size(); ++i)
        RowAt(achievementsItemRows, i, panels[achievements])->init(achievementsData[i], targetLI_RectTransform, WhileAlive(this, [this] {
                                                                       AskAgain(achievements);
                                                                   }));
    HideFrom(achievementsData.size(), achievementsItemRows);
}

void MissionsPopup::AskAgain(int tab) {
    // Cleared even while the popup is hidden; a visible one asks at once if this tab is the chosen
    // one.
    isHeld[tab] = false;
    if (object.IsActive()) OnToggleChange(tab);
}

// Those to claim lead, the last of them first; those that are complete end it.
std::vector<Achievements> MissionsPopup::CategorizeAchievementsOrder(const std::vector<Achievements>& received) {
    constexpr int complete = 3, claimable = 1;
    std::vector<Achievements> ordered, ended;
    // With A claimable, B open, C complete and D claimable, the order becomes D, A, B, C: each
    // claimable one goes to the very front, ahead of those before it. Completeness is tested
    // first, so a complete one goes to the end whatever its button status.
    for (const Achievements& one : received)
        if (one.level == complete) ended.push_back(one);
        else if (one.btn_status == claimable) ordered.insert(ordered.begin(), one);
        else ordered.push_back(one);
    ordered.insert(ordered.end(), ended.begin(), ended.end());
    return ordered;
}

// ---- until there are new missions ----

void MissionsPopup::DailyCountdown() {
    const std::string key = TimerKey(TimerEventType::DailyMissions);
    // A countdown from an earlier reply goes before the new one is registered under the same key,
    // even when there is no time left to count.
    EventTimer::instance->RemoveEvent(key);
    if (end_time <= 0) return;
    // end_time is a number of seconds still to go. Whether hours are shown is settled at the
    // start, so the form of the text doesn't change midway: 3601 has hours, 3600 has none.
    const auto show = [this, hasHours = end_time > 3600](int left) { dailyMissionsRemainingtime_Text->SetText(ClockText(left, hasHours)); };
    EventTimer::instance->RegisterForTimer(
        key, end_time, show,
        [this] {
            refreshBtn_GO->SetActive(true);
            // Turns the icon back to its resting angle, from which OnClick_RefreshBtn sets it
            // going.
            TweenRotation(refreshBtn_Rect->transform, {}, 0.5f).Eased(Ease::Linear);
        },
        this);
}

void MissionsPopup::OnClick_RefreshBtn() {
    TurnRefreshIcon(*refreshBtn_Rect);
    isHeld[daily] = false;
    // Switching on a toggle that is on already would change nothing and ask for nothing, so the
    // request is made directly. From the other tab, the switch itself leads to it through
    // OnToggleChange.
    if (panels[daily].toggle->isOn()) MissionsAPI();
    else panels[daily].toggle->SetIsOn(true);
}

void MissionsPopup::Panel::Describe(Fields& fields) {
    fields("missionGO", missionGO)("toggle", toggle)("buttonRect", buttonRect)("rows", rows)("rowKey", rowKey);
}

void MissionsPopup::Describe(Fields& fields) {
    Screen_Base_Anim::Describe(fields);
    fields("panels", panels)("tglGroup", tglGroup)("target_RectTransform", target_RectTransform)("targetLI_RectTransform", targetLI_RectTransform);
    fields("dailyMissionsRemainingtime_Text", dailyMissionsRemainingtime_Text)("refreshBtn_GO", refreshBtn_GO)("refreshBtn_Rect", refreshBtn_Rect);
    fields.Operation("OnToggleChange", &MissionsPopup::OnToggleChange, this).Operation("OnClick_RefreshBtn", &MissionsPopup::OnClick_RefreshBtn, this);
    fields.Operation("ResetToggleSwitch", &MissionsPopup::ResetToggleSwitch, this);
}

} // namespace zento
