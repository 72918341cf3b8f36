#include "game/social/LeaderBoardCotroller.h"

#include "engine/time/Time.h"
#include "engine/ui/Toggle.h"
#include "engine/ui/UiTweens.h"
#include "game/core/EventTimer.h"
#include "game/core/GameManager.h"
#include "game/core/ManageScenes.h"
#include "game/core/audio/ClickSound.h"
#include "game/core/ui/CustomButton.h"
#include "game/core/ui/CustomToggle.h"
#include "game/core/ui/LayoutParts.h"
#include "game/core/ui/ScreensManager.h"
#include "game/menus/TableParts.h"
#include "game/online/rest/NetworkManager.h"

#include <algorithm>

namespace zento {

static const RegisterComponent<LeaderBoardCotroller> leaderBoardCotroller("LeaderBoardCotroller");

namespace {
constexpr int daily = 1, mega = 2;
enum EventState { coming = 1, running = 2 }; // others are over
constexpr float slide = 0.3f, glide = 0.2f;  // s
constexpr float eventsOutside = 450;         // y of their panel while it is closed

const Colour lightGrey{0.698f, 0.698f, 0.698f, 1}, gold{0.898f, 0.678f, 0.059f, 1}, green{0.055f, 0.608f, 0.027f, 1}, orange{0.945f, 0.478f, 0, 1};

std::string TimerName() { return TimerKey(TimerEventType::LeaderBoardRemainingTimer); }
} // namespace

// ---- coming and going ----

void LeaderBoardCotroller::Created() {
    Screen_Base_Anim::Created();
    constexpr int madeAtOnce = 10;
    LbListItems.Prepare(LbRefContainerPrefab, &contentRect->object, prePoolTrans, madeAtOnce);
    LbEventsListItems.Prepare(LbEventsRefContainerPrefab, eventsParent, prePoolTrans, madeAtOnce);
    if (ManageScenes::CurrentScene == Scenes::Game_Play) object.Add<Picture>().SetColour(Colour::Black().WithAlpha(128 / 255.0f));
}

void LeaderBoardCotroller::OnReceiveMessage(const Parameters& params) {
    if (!params.empty()) tempRaceEventNames = EventNames{.event_ID = ParameterAt<int>(params, 0)};
}

void LeaderBoardCotroller::Show() {
    PlaySfx(SoundType::PopupOpen);
    index_ = 0;
    sponsers->Clear();
    playerRow->object.SetActive(false);
    playerArrow->SetActive(false);
    noParticipants_Text->object.SetActive(false);
    eventBtn->SetInteractable(false);
    EventDropDownClose();
    LeaderBoardType();
    _showAnimComplete = [this] { LeaderBoardDataUpdates(); };
    Screen_Base_Anim::Show();
}

void LeaderBoardCotroller::Hide(Action OnAnimComplete) {
    selectedEventNames.reset();
    tempRaceEventNames.reset();
    StopTimer();
    Screen_Base_Anim::Hide([this, OnAnimComplete = std::move(OnAnimComplete)]() mutable {
        sponsers->Clear();
        LbListItems.Clear();
        LbEventsListItems.Clear();
        playerSlot_GO.clear();
        CallOnce(OnAnimComplete);
    });
}

void LeaderBoardCotroller::DeviceBack() {
    PlaySfx(SoundType::PopupClose);
    Screen_Base_Anim::DeviceBack();
}

void LeaderBoardCotroller::Destroyed() {
    StopTimer();
    Screen_Base_Anim::Destroyed();
}

// ---- daily or mega ----

void LeaderBoardCotroller::LeaderBoardType() {
    const bool isDaily = GameManager::instance->leaderBoardModeType == daily;
    dailyIcon->SetActive(isDaily);
    megaIcon->SetActive(!isDaily);
    leftArrowBtn->SetInteractable(!isDaily);
    rightArrowBtn->SetInteractable(isDaily);
}

void LeaderBoardCotroller::LBTypeLeftArrowBtnOnClick() { ChangeType(daily); }
void LeaderBoardCotroller::LBTypeRightArrowBtnOnClick() { ChangeType(mega); }

void LeaderBoardCotroller::ChangeType(int mode) {
    GameManager::instance->leaderBoardModeType = mode;
    index_ = 0;
    selectedEventNames.reset();
    LeaderBoardType();
    EventDropDownClose();
    LbEventsListItems.Clear();
    LeaderBoardDataUpdates();
}

// ---- what the backend says ----

void LeaderBoardCotroller::LeaderBoardDataUpdates() {
    ScreensManager::instance->ShowLoading(true);
    NetworkManager& network = *NetworkManager::instance;
    network.RegisterTimeOutErrorCallbacks(
        this, [this] { LeaderBoardDataUpdates(); },
        [this] {
            ScreensManager::instance->HideLoading();
            DeviceBack();
        });
    const auto& event = selectedEventNames ? selectedEventNames : tempRaceEventNames;
    const FormFields fields{{"lb_id", std::to_string(event ? event->event_ID : 0)},
                            {"lb_type", std::to_string(lbType)},
                            {"mode", std::to_string(GameManager::instance->leaderBoardModeType)}};
    const auto onReply = [this](const ResponseData* reply) {
        if (object.IsActive()) OnReply(reply->jObject);
        ScreensManager::instance->HideLoading();
    };
    ScreensManager::instance->SetCancellableRequest(network.GetApiData(this, "get_leaderboard", fields, onReply));
}

void LeaderBoardCotroller::OnReply(const Value& reply) {
    tempRaceEventNames.reset();
    const auto before = std::exchange(leaderBoardData, {}).event_names;
    ReadRecord(reply, leaderBoardData, "get_leaderboard");
    const auto& [events, lb] = std::tie(leaderBoardData.event_names, leaderBoardData.lb);
    const auto shown = std::ranges::find(events, lb.lb_event_id, &EventNames::event_ID);
    index_ = shown == events.end() ? -1 : int(shown - events.begin());
    eventTitle_Text->SetText(lb.lb_EventTitle);
    note_Text->SetText(lb.note_txt);
    EndRefresh();
    const auto isSame = [](const EventNames& a, const EventNames& b) { return a.event_ID == b.event_ID && a.t_state == b.t_state; };
    if (!std::ranges::equal(before, events, isSame)) { // a new round has begun
        selectedEventNames.reset();
        LbEventsListItems.Clear();
    }
    if (!selectedEventNames) GenerateToggleEvents();
    ShowTime();
    ShowWinners();
    eventBtn->SetInteractable(!events.empty());
    if (!selectedEventNames && index_ < 0) return;
    FetchSponsersData();
    if (selectedEventNames) return;
    selectedEventNames = events[size_t(index_)];
    constexpr float moment = 0.1f; // s, in which the new cells come to life
    CallAfter(moment, [this] { LightCurrentEvent(); });
}

// ---- the events ----

void LeaderBoardCotroller::EventDropDownBtnOnClick() {
    if (isEventOpend) return EventDropDownClose();
    isEventOpend = true;
    eventsPanelRect->SetAnchoredPosition({eventsPanelRect->AnchoredPosition().x, eventsOutside});
    TweenAnchoredPosition(*eventsPanelRect, Axis::Y, 0, slide).InRealTime();
    eventArrow_Img->transform.SetLocalEuler({0, 0, -90});
    eventCloseCatcher->SetActive(true);
}

void LeaderBoardCotroller::EventDropDownClose() {
    isEventOpend = false;
    TweenAnchoredPosition(*eventsPanelRect, Axis::Y, eventsOutside, slide).InRealTime();
    eventArrow_Img->transform.SetLocalEuler({0, 0, 90});
    eventCloseCatcher->SetActive(false);
}

void LeaderBoardCotroller::GenerateToggleEvents() {
    if (!LbEventsListItems.VisibleRows().empty()) return;
    eventsGroup->SetAllowsNone(false);
    for (const EventNames& event : leaderBoardData.event_names) {
        LbEventsReference* cell = LbEventsListItems.Add();
        if (!cell) return;
        const int index = int(LbEventsListItems.VisibleRows().size()) - 1;
        cell->object.name = "EventButton_" + std::to_string(index);
        cell->event_Text->SetText(event.event_Names);
        cell->event_Text->SetColour(lightGrey);
        cell->eventIcon_Image->SetSprite(event.t_state == coming || event.t_state == running ? dotIcon_Sprite.value : completedIcon_Sprite.value);
        cell->eventIcon_Image->SetColour(event.t_state == coming ? orange : event.t_state == running ? green : Colour::White());
        CustomToggle& toggle = *cell->_LbEventsRefContainerPrefab;
        toggle.onValueChanged.Clear();
        toggle.SetOnWithoutNotify(false);
        toggle.SetInteractable(true);
        toggle.GetToggle()->SetGroup(eventsGroup);
        toggle.onValueChanged.Add(this, [this, cell = Ref(cell), index](bool isOn) { OnEventToggled(*cell, index, isOn); });
    }
}

void LeaderBoardCotroller::OnEventToggled(LbEventsReference& cell, int index, bool isOn) {
    cell._LbEventsRefContainerPrefab->SetInteractable(!isOn);
    cell.event_Text->SetColour(isOn ? gold : lightGrey);
    if (!isOn || index >= int(leaderBoardData.event_names.size())) return;
    PlayClickSound(SoundType::ButtonClick_Light);
    index_ = index;
    selectedEventNames = leaderBoardData.event_names[size_t(index)];
    EventDropDownClose();
    LeaderBoardDataUpdates();
}

void LeaderBoardCotroller::LightCurrentEvent() {
    const auto& cells = LbEventsListItems.VisibleRows();
    if (index_ < 0 || index_ >= int(cells.size())) return;
    const Ref<LbEventsReference>& cell = cells[size_t(index_)];
    cell->_LbEventsRefContainerPrefab->SetOnWithoutNotify(true);
    cell->_LbEventsRefContainerPrefab->SetInteractable(false);
    cell->event_Text->SetColour(gold);
}

void LeaderBoardCotroller::FetchSponsersData() { sponsers->Show(leaderBoardData.lb.sponsors); }

// ---- the time that is left ----

void LeaderBoardCotroller::ShowTime() {
    const bool isRunning = index_ >= 0 && leaderBoardData.event_names[size_t(index_)].t_state == running;
    remainingTime_Text->object.SetActive(isRunning);
    duration_Text->object.SetActive(!isRunning);
    duration_Text->SetText(leaderBoardData.lb.lb_duration);
    StopTimer();
    if (!isRunning) return;
    const int seconds = leaderBoardData.lb.lb_Endtime;
    const auto tick = [this, hasHours = seconds >= 3600](int left) { remainingTime_Text->SetText(RemainingTimeText(left, hasHours)); };
    const auto end = [this] {
        refreshBtn->object.SetActive(true);
        refreshTurn = TweenRotation(refreshIcon_Img->transform, {0, 0, 0}, 0.5f).Eased(Ease::Linear).InRealTime();
    };
    EventTimer::instance->RegisterForTimer(TimerName(), seconds, tick, end, this);
}

void LeaderBoardCotroller::StopTimer() {
    if (EventTimer::instance) EventTimer::instance->RemoveEvent(TimerName());
}

void LeaderBoardCotroller::OnClick_RefreshBtn() {
    refreshTurn.Stop();
    refreshTurn = TweenRotationBy(refreshIcon_Img->transform, {0, 0, -180}, 0.5f).Eased(Ease::Linear).Repeat(endless).InRealTime();
    LeaderBoardDataUpdates();
}

void LeaderBoardCotroller::EndRefresh() {
    refreshTurn.Stop();
    refreshIcon_Img->transform.SetLocalEuler({0, 0, 180});
    refreshBtn->object.SetActive(false);
}

// ---- the rows ----

void LeaderBoardCotroller::ShowWinners() {
    const currentplayer& player = leaderBoardData._currentplayer;
    const bool hasWinners = !leaderBoardData.winnersList.empty();
    noParticipants_Text->object.SetActive(!hasWinners);
    noParticipants_Text->SetText(leaderBoardData.lb.lb_Info);
    constexpr int listed = 10;
    playerArrow->SetActive(hasWinners && player.position > listed && !leaderBoardData.positionList.empty());
    playerRow->object.SetActive(hasWinners && player.position != 0);
    if (player.position != 0)
        playerRow->Init(player.position, player.name, player.league, player.batch_id, player.score, player.rewardType, player.rewardValue);
    ShowContentWithoutUser(true);
}

void LeaderBoardCotroller::LeaderBoardPlayerArrowBtnOnClick() {
    PlaySfx(SoundType::ButtonClick_Light);
    if (isUserHighlightInContent) ShowContentWithoutUser(false);
    else ShowContentWithUser();
}

void LeaderBoardCotroller::ShowContentWithoutUser(bool isFirstTime) {
    isUserHighlightInContent = false;
    Fill(leaderBoardData.winnersList, isFirstTime);
    constexpr float top = 0, fromAbove = -106, end = 159;
    PlacePlayerRow(playerPosition >= 0, playerPosition >= 0 ? top : fromAbove);
    playerArrow->transform.SetLocalEuler({0, 0, 0});
    const int place = leaderBoardData._currentplayer.position;
    if (place >= 8 && place <= 10)
        contentMove.Then([this] { contentMove = TweenAnchoredPosition(*contentRect, Axis::Y, end, glide).DelayedBy(1).InRealTime(); }); // to the own row
}

void LeaderBoardCotroller::ShowContentWithUser() {
    isUserHighlightInContent = true;
    Fill(leaderBoardData.positionList, false);
    constexpr float middle = 100;
    PlacePlayerRow(playerPosition >= 0, middle);
    playerArrow->transform.SetLocalEuler({0, -180, 0});
}

void LeaderBoardCotroller::Fill(const std::vector<Winner>& entries, bool isStaggered) {
    reveal.Stop();
    LbListItems.Clear();
    playerSlot_GO.clear();
    playerPosition = -1;
    const int own = leaderBoardData._currentplayer.position;
    for (const Winner& entry : entries) {
        if (own != 0 && entry.position == own) {
            playerPosition = int(playerSlot_GO.size());
            playerSlot_GO.push_back(&playerRow->object);
            continue;
        }
        LbReferenceContainer* row = LbListItems.Add();
        if (!row) break;
        row->Init(entry.position, entry.name, std::to_string(entry.league), entry.batch_id, entry.score, entry.rewardType, entry.rewardValue);
        row->object.SetActive(!isStaggered);
        playerSlot_GO.push_back(&row->object);
    }
    if (isStaggered) reveal = StartRoutine(DelayAndEnableUserPosition());
}

// Into the list, or below it.
void LeaderBoardCotroller::PlacePlayerRow(bool isListed, float contentY) {
    SceneObject& row = playerRow->object;
    UiRect& rect = *UiRect::On(row);
    row.SetParent(isListed ? &contentRect->object : &viewPortRect->object, SceneObject::KeepPose::Local);
    constexpr float below = -507, spaceOfRow = 60;
    rowMove.Stop();
    if (isListed) row.SetSiblingIndex(playerPosition);
    else rowMove = TweenAnchoredPosition(rect, Axis::Y, below, glide).InRealTime();
    contentMove.Stop();
    contentMove = TweenAnchoredPosition(*contentRect, Axis::Y, contentY, glide).InRealTime();
    const bool needsSpace = !isListed && row.IsActiveSelf();
    viewPortRect->SetSizeOffset({0, needsSpace ? 0 : spaceOfRow});
}

Routine LeaderBoardCotroller::DelayAndEnableUserPosition() {
    constexpr double step = 0.05; // s
    const double start = Time::RealNow();
    for (size_t i = 0; i < playerSlot_GO.size(); ++i) {
        // Several in a long frame: the list has to be whole before it moves.
        while (Time::RealNow() < start + step * double(i + 1)) co_await NextFrame();
        if (int(i) != playerPosition) playerSlot_GO[i]->SetActive(true);
    }
}

void LeaderBoardCotroller::Describe(Fields& fields) {
    Screen_Base_Anim::Describe(fields);
    fields("lbType", lbType)("LbRefContainerPrefab", LbRefContainerPrefab)("LbEventsRefContainerPrefab", LbEventsRefContainerPrefab);
    fields("prePoolTrans", prePoolTrans)("contentRect", contentRect)("viewPortRect", viewPortRect)("playerRow", playerRow)("playerArrow", playerArrow);
    fields("dailyIcon", dailyIcon)("megaIcon", megaIcon)("leftArrowBtn", leftArrowBtn)("rightArrowBtn", rightArrowBtn);
    fields("eventBtn", eventBtn)("eventArrow_Img", eventArrow_Img)("eventsPanelRect", eventsPanelRect)("eventsParent", eventsParent);
    fields("eventsGroup", eventsGroup)("eventCloseCatcher", eventCloseCatcher)("dotIcon_Sprite", dotIcon_Sprite);
    fields("completedIcon_Sprite", completedIcon_Sprite)("eventTitle_Text", eventTitle_Text)("note_Text", note_Text);
    fields("remainingTime_Text", remainingTime_Text)("duration_Text", duration_Text)("noParticipants_Text", noParticipants_Text);
    fields("refreshBtn", refreshBtn)("refreshIcon_Img", refreshIcon_Img)("sponsers", sponsers);
    fields.Operation("LBTypeLeftArrowBtnOnClick", &LeaderBoardCotroller::LBTypeLeftArrowBtnOnClick, this);
    fields.Operation("LBTypeRightArrowBtnOnClick", &LeaderBoardCotroller::LBTypeRightArrowBtnOnClick, this);
    fields.Operation("EventDropDownBtnOnClick", &LeaderBoardCotroller::EventDropDownBtnOnClick, this);
    fields.Operation("EventDropDownClose", &LeaderBoardCotroller::EventDropDownClose, this);
    fields.Operation("LeaderBoardPlayerArrowBtnOnClick", &LeaderBoardCotroller::LeaderBoardPlayerArrowBtnOnClick, this);
    fields.Operation("OnClick_RefreshBtn", &LeaderBoardCotroller::OnClick_RefreshBtn, this);
}

} // namespace zento
