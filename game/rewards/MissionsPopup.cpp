/*
 * Runs a popup with two tabs, each backed by a list that is requested from the backend when its
 * tab is selected and the list isn't loaded yet. Control goes from a toggle to OnToggleChange,
 * MissionsAPI, OnListReceived and LoadRowAndFillList, which fills the rows once their template has
 * arrived. missionType says which list to request, and isListLoaded whether a request is needed.
 * Rows are given a callback to ReloadList, so that they can have their list requested again. The
 * daily list also starts a countdown that ends by showing the refresh button.
 */
#include "game/rewards/MissionsPopup.h"

#include "engine/ui/Label.h"
#include "engine/ui/Toggle.h"
#include "engine/ui/UiTweens.h"
#include "game/core/ClockText.h"
#include "game/core/EventTimer.h"
#include "game/core/GameDataManager.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/content/AddressableManager.h"
#include "game/core/ui/CustomMenuToggle.h"
#include "game/core/ui/ScreensManager.h"
#include "game/online/rest/NetworkManager.h"
#include "game/rewards/AchievementsRefContainer.h"
#include "game/rewards/MissionsReferenceContainer.h"
#include "game/rewards/RefreshIcon.h"

namespace zento {

static const RegisterComponent<MissionsPopup> missionsPopup("MissionsPopup");

// Shared by the instant and the animated tab change, so that both end at the same sizes.
static constexpr float selectedTabScale = 1.1f, otherTabScale = 0.9f;

// ---- opening and closing ----

void MissionsPopup::Show() {
    ResetTabsAndLists();
    PlaySfx(SoundType::PopupOpen);
    // This is a reference, so the "N" below changes the shared alert data. The old value must be
    // read before that.
    std::string& alert = GameDataManager::instance->_alertsData.missions;
    hasRewardToClaim = alert == "Y";
    alert = "N";
    // Set before the base class starts the animation. The first request thus waits until the popup
    // has opened.
    _showAnimComplete = [this] {
        panels[daily].toggle->SetIsOn(true); // this calls OnToggleChange, which requests the missions
        tglGroup->SetAllowsNone(false);
    };
    Screen_Base_Anim::Show();
}

void MissionsPopup::DeviceBack() {
    PlaySfx(SoundType::PopupClose);
    Screen_Base_Anim::DeviceBack();
}

void MissionsPopup::Hide(Action OnAnimComplete) {
    // The next opening loads the daily list again, which starts a new countdown. The timer may
    // already be gone here, hence the check.
    if (EventTimer::instance) EventTimer::instance->RemoveEvent(TimerKey(TimerEventType::DailyMissions));
    ResetTabsAndLists();
    Screen_Base_Anim::Hide(std::move(OnAnimComplete));
}

// Used both on opening and on closing. Because all lists are marked as not loaded, each opening
// requests fresh data.
void MissionsPopup::ResetTabsAndLists() {
    SelectTabWithoutAnimation(daily);
    ResetToggleSwitch();
    std::ranges::fill(isListLoaded, false);
}

void MissionsPopup::Destroyed() {
    if (EventTimer::instance) EventTimer::instance->RemoveEvent(TimerKey(TimerEventType::DailyMissions));
    for (Panel& panel : panels) panel.row.Release();
    Screen_Base_Anim::Destroyed();
}

// ---- tabs ----

void MissionsPopup::ResetToggleSwitch() {
    // Must come first: while the group insists on a selected tab, the toggles can't all be off.
    // Show ends this state after it has switched the daily tab on.
    tglGroup->SetAllowsNone(true);
    for (const Panel& panel : panels) panel.toggle->SetOnWithoutNotify(false);
}

void MissionsPopup::SelectTabWithoutAnimation(int tab) {
    missionType = tab;
    for (int i = 0; i < tabCount; ++i) {
        const Panel& panel = panels[size_t(i)];
        // A tween that is still running would overwrite the scale set on the next line.
        Tweens::StopTweensOf(panel.buttonRect->transform);
        panel.buttonRect->transform.SetLocalScale(i == tab ? selectedTabScale : otherTabScale);
        panel.missionGO->SetActive(i == tab);
    }
}

void MissionsPopup::OnToggleChange(int tab) {
    constexpr float seconds = 0.3f;
    // Moving to another tab switches one toggle off and another on. Only the call for the toggle
    // that is now on may continue.
    if (!panels[size_t(tab)].toggle->isOn()) return;
    for (int i = 0; i < tabCount; ++i) {
        const Panel& panel = panels[size_t(i)];
        TweenScale(panel.buttonRect->transform, i == tab ? selectedTabScale : otherTabScale, seconds);
        panel.missionGO->SetActive(i == tab);
    }
    // Must be set before MissionsAPI, which reads it to choose the list.
    missionType = tab;
    if (!isListLoaded[tab]) MissionsAPI();
}

// ---- lists ----

void MissionsPopup::MissionsAPI() {
    ScreensManager::instance->ShowLoading(true);
    NetworkManager& network = *NetworkManager::instance;
    const auto retry = [this] { MissionsAPI(); };
    const auto leave = [this] {
        ScreensManager::instance->HideLoading();
        DeviceBack();
    };
    network.RegisterTimeOutErrorCallbacks(this, retry, leave);
    // The tab is captured by value, so a reply is stored under the tab it was requested for, even
    // if missionType has changed since.
    const auto onReply = [this, tab = missionType](const ResponseData* reply) {
        ScreensManager::instance->HideLoading();
        // A reply that arrives after the popup was closed is dropped. Its list stays marked as not
        // loaded.
        if (object.IsActive()) OnListReceived(tab, reply->jObject);
    };
    // The number of the tab is sent as it is: 0 for daily missions and 1 for achievements.
    // Reordering Tab would therefore request the wrong lists.
    const RoutineHandle request = network.GetApiData(this, "get_missions", {{"mission_type", std::to_string(missionType)}}, onReply);
    ScreensManager::instance->SetCancellableRequest(request);
}

void MissionsPopup::OnListReceived(int tab, const Value& reply) {
    isListLoaded[tab] = true;
    UiRect& rows = *panels[size_t(tab)].rows;
    rows.SetAnchoredPosition({rows.AnchoredPosition().x, 0}); // scrolls to the first row
    if (tab == achievements) {
        std::vector<Achievements> received;
        ReadRecord(reply["achievements"], received, "get_missions: achievements");
        achievementsData = CategorizeAchievementsOrder(received);
    } else {
        dailyMissionData.clear();
        ReadRecord(reply["missions"], dailyMissionData, "get_missions: missions");
        end_time = reply["end_time"].ToInt();
        refreshBtn_GO->SetActive(false);
        StopRefreshIcon(*refreshBtn_Rect);
        StartDailyCountdown();
        PointToAchievements();
    }
    LoadRowAndFillList(tab);
}

// If the player has a reward to claim and it isn't for a mission, it must be for an achievement. Shows a red dot on that tab.
void MissionsPopup::PointToAchievements() {
    const auto canClaim = [](const Mission& mission) { return mission.btn_status == int(MissionsClaimStatusEnum::Claimable); };
    const bool isRewardForMission = std::ranges::any_of(dailyMissionData, canClaim);
    if (hasRewardToClaim && !isRewardForMission) panels[achievements].toggle->ToggleNotificationIcon(true);
    hasRewardToClaim = false; // later lists don't show this, because the player may have claimed rewards
}

void MissionsPopup::LoadRowAndFillList(int tab) {
    Panel& panel = panels[size_t(tab)];
    // The handle is kept between lists, so a template that loaded once is reused until Destroyed
    // releases it. The data must already be in the members, because the fill methods read it from
    // there when the template is ready.
    if (!panel.row.IsValid()) panel.row = AddressableManager::instance->LoadAssetHandler<Template>(panel.rowKey);
    panel.row.WhenDone(this, [this, tab](const AssetHandle<Template>& row) {
        if (!row.HasSucceeded()) row.Release(); // it is loaded again for the next list
        else if (tab == achievements) FillAchievements();
        else FillMissions();
    });
}

// Creates the row if there is none at this index. `index` may be at most the number of rows.
template <class Row> Row* MissionsPopup::ShowRow(std::vector<Ref<Row>>& rows, size_t index, const Panel& panel) {
    if (index == rows.size()) {
        SceneObject* newRow = panel.row.Result()->Instantiate(&panel.rows->object);
        rows.push_back(newRow->Get<Row>());
    }
    rows[index]->object.SetActive(true);
    return rows[index];
}
template <class Row> static void HideRowsFrom(size_t firstIndex, const std::vector<Ref<Row>>& rows) {
    for (size_t i = firstIndex; i < rows.size(); ++i) rows[i]->object.SetActive(false);
}

void MissionsPopup::FillMissions() {
    const Action reload = WhileAlive(this, [this] { ReloadList(daily); });
    for (size_t i = 0; i < dailyMissionData.size(); ++i) {
        MissionsReferenceContainer* row = ShowRow(dailyMissionItemRows, i, panels[daily]);
        row->init(dailyMissionData[i], target_RectTransform, reload);
    }
    HideRowsFrom(dailyMissionData.size(), dailyMissionItemRows);
}

void MissionsPopup::FillAchievements() {
    const Action reload = WhileAlive(this, [this] { ReloadList(achievements); });
    for (size_t i = 0; i < achievementsData.size(); ++i) {
        AchievementsRefContainer* row = ShowRow(achievementsItemRows, i, panels[achievements]);
        row->init(achievementsData[i], targetLI_RectTransform, reload);
    }
    HideRowsFrom(achievementsData.size(), achievementsItemRows);
}

// If another tab is selected, OnToggleChange returns early, and the cleared flag causes the
// request when the player comes back to this tab.
void MissionsPopup::ReloadList(int tab) {
    isListLoaded[tab] = false;
    if (object.IsActive()) OnToggleChange(tab); // requests the list now if its tab is selected
}

// Returns the achievements that can be claimed, then those in progress, and finally the completed ones. The claimable ones are in reverse order.
std::vector<Achievements> MissionsPopup::CategorizeAchievementsOrder(const std::vector<Achievements>& received) {
    // Achievements number their button status differently from missions, where claimable is 2.
    constexpr int lastStage = 3, claimable = 1;
    std::vector<Achievements> ordered, completed;
    for (const Achievements& achievement : received) {
        // The level is tested first, so an achievement at the last stage goes to the end whatever
        // its button status is. For example, A (claimable), B (in progress), C (level 3) and D
        // (claimable) become D, A, B, C.
        if (achievement.level == lastStage) completed.push_back(achievement);
        else if (achievement.btn_status == claimable) ordered.insert(ordered.begin(), achievement);
        else ordered.push_back(achievement);
    }
    ordered.insert(ordered.end(), completed.begin(), completed.end());
    return ordered;
}

// ---- time until there are new missions ----

void MissionsPopup::StartDailyCountdown() {
    const std::string key = TimerKey(TimerEventType::DailyMissions);
    // Done before the check below, so that an earlier countdown stops even if the new list has no
    // time left.
    EventTimer::instance->RemoveEvent(key);
    if (end_time <= 0) return;
    // Decided once from the full time, so the format doesn't change during the countdown. 3601
    // seconds count as having hours, 3600 don't.
    const bool hasHours = end_time > 3600;
    const auto showSecondsLeft = [this, hasHours](int secondsLeft) { dailyMissionsRemainingtime_Text->SetText(ClockText(secondsLeft, hasHours)); };
    const auto offerRefresh = [this] {
        refreshBtn_GO->SetActive(true);
        TweenRotation(refreshBtn_Rect->transform, {}, 0.5f).Eased(Ease::Linear);
    };
    EventTimer::instance->RegisterForTimer(key, end_time, showSecondsLeft, offerRefresh, this);
}

void MissionsPopup::OnClick_RefreshBtn() {
    AnimateRefreshIcon(*refreshBtn_Rect);
    // Without this, OnToggleChange would consider the list loaded and skip the request. If the
    // daily tab is already on, the request is made directly.
    isListLoaded[daily] = false;
    if (panels[daily].toggle->isOn()) MissionsAPI();
    else panels[daily].toggle->SetIsOn(true); // this calls OnToggleChange, which requests the missions
}

void MissionsPopup::Panel::Describe(Fields& fields) {
    fields("missionGO", missionGO)("toggle", toggle)("buttonRect", buttonRect)("rows", rows)("rowKey", rowKey);
}

// The names in quotes tie the members to the template, so changing one here means changing it
// there too.
void MissionsPopup::Describe(Fields& fields) {
    Screen_Base_Anim::Describe(fields);
    fields("panels", panels)("tglGroup", tglGroup)("target_RectTransform", target_RectTransform)("targetLI_RectTransform", targetLI_RectTransform);
    fields("dailyMissionsRemainingtime_Text", dailyMissionsRemainingtime_Text)("refreshBtn_GO", refreshBtn_GO)("refreshBtn_Rect", refreshBtn_Rect);
    fields.Operation("OnToggleChange", &MissionsPopup::OnToggleChange, this).Operation("OnClick_RefreshBtn", &MissionsPopup::OnClick_RefreshBtn, this);
    fields.Operation("ResetToggleSwitch", &MissionsPopup::ResetToggleSwitch, this);
}

} // namespace zento
