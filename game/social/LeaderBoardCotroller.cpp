/*
 * Requests a leaderboard from the backend and shows it as rows, with a list of events and a
 * countdown. Opening the screen, changing the type, choosing an event and refreshing all lead to
 * LeaderBoardDataUpdates. Its reply goes to OnReply, which replaces leaderBoardData and updates
 * the parts that depend on it. index_ is the place of the shown event in the list, while
 * selectedEventNames decides which event is requested next. The local player has one row of their
 * own, which moves between the list and the space below it, so FillRows must run before
 * PlacePlayerRow.
 */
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
constexpr int daily = 1, mega = 2;                            // values of GameManager::leaderBoardModeType
enum EventState { notStarted = 1, running = 2 };              // with any other value, the event has ended
constexpr float eventsSlideTime = 0.3f, rowsSlideTime = 0.2f; // seconds
constexpr int winnersListLength = 10;                         // number of the best players that the backend sends
constexpr float closedEventsY = 450;                          // y position of the list of events while it is closed
constexpr float contentYAtEnd = 159;                          // y position of the ten rows when the last one is in view

const Colour lightGrey{0.698f, 0.698f, 0.698f, 1}, gold{0.898f, 0.678f, 0.059f, 1}, green{0.055f, 0.608f, 0.027f, 1}, orange{0.945f, 0.478f, 0, 1};

// Starting and removing the countdown must use the same key, so both take it from here.
std::string TimerName() { return TimerKey(TimerEventType::LeaderBoardRemainingTimer); }
} // namespace

// ---- opening and closing ----

void LeaderBoardCotroller::Created() {
    Screen_Base_Anim::Created();
    constexpr int initialRowCount = 10;
    LbListItems.Prepare(LbRefContainerPrefab, &contentRect->object, prePoolTrans, initialRowCount);
    LbEventsListItems.Prepare(LbEventsRefContainerPrefab, eventsParent, prePoolTrans, initialRowCount);

    const bool isInRace = ManageScenes::CurrentScene == Scenes::Game_Play;
    constexpr float backgroundAlpha = 128 / 255.0f; // darkens the race behind the leaderboard
    if (isInRace) object.Add<Picture>().SetColour(Colour::Black().WithAlpha(backgroundAlpha));
}

void LeaderBoardCotroller::OnReceiveMessage(const Parameters& params) {
    // Without parameters no event is set, and the first request leaves the choice to the backend.
    // The event is dropped again by the first reply or when the screen closes.
    if (!params.empty()) tempRaceEventNames = EventNames{.event_ID = ParameterAt<int>(params, 0)};
}

void LeaderBoardCotroller::Show() {
    PlaySfx(SoundType::PopupOpen);
    index_ = 0;
    // Clear the texts about the previous leaderboard.
    for (const Ref<Label>& text : {eventTitle_Text, note_Text, remainingTime_Text, duration_Text}) text->SetText("");
    sponsers->Clear();
    playerRow->object.SetActive(false);
    playerArrow->SetActive(false);
    noParticipants_Text->object.SetActive(false);
    // The list of events can't be opened until a reply has brought at least one event.
    eventBtn->SetInteractable(false);
    EventDropDownClose();
    LeaderBoardType();
    // Set before the base class starts the animation, so that the first request goes out once the
    // screen has opened.
    _showAnimComplete = [this] { LeaderBoardDataUpdates(); };
    Screen_Base_Anim::Show();
}

void LeaderBoardCotroller::Hide(Action OnAnimComplete) {
    // The next opening starts without a selected event. The choice between daily and mega is kept,
    // because it is stored in GameManager.
    selectedEventNames.reset();
    tempRaceEventNames.reset();
    // The countdown stops at once, but the rows are cleared after the animation, so that the list
    // doesn't turn empty while the screen is still closing.
    StopTimer();
    const auto onHidden = [this, OnAnimComplete = std::move(OnAnimComplete)]() mutable {
        sponsers->Clear();
        LbListItems.Clear();
        LbEventsListItems.Clear();
        // The slots refer to the objects of the cleared rows, so they have to go together with
        // them.
        playerSlot_GO.clear();
        CallOnce(OnAnimComplete);
    };
    Screen_Base_Anim::Hide(onHidden);
}

void LeaderBoardCotroller::DeviceBack() {
    PlaySfx(SoundType::PopupClose);
    Screen_Base_Anim::DeviceBack();
}

void LeaderBoardCotroller::Destroyed() {
    // The countdown is held by EventTimer and its callbacks use this screen, so it must not
    // outlast the screen.
    StopTimer();
    Screen_Base_Anim::Destroyed();
}

// ---- daily or mega ----

void LeaderBoardCotroller::LeaderBoardType() {
    const bool isDaily = GameManager::instance->leaderBoardModeType == daily;
    dailyIcon->SetActive(isDaily);
    megaIcon->SetActive(!isDaily);
    // Just the arrow that leads to the other type can be pressed. A mode other than 1 is shown as
    // mega.
    leftArrowBtn->SetInteractable(!isDaily);
    rightArrowBtn->SetInteractable(isDaily);
}

void LeaderBoardCotroller::LBTypeLeftArrowBtnOnClick() { ChangeType(daily); }
void LeaderBoardCotroller::LBTypeRightArrowBtnOnClick() { ChangeType(mega); }

void LeaderBoardCotroller::ChangeType(int mode) {
    GameManager::instance->leaderBoardModeType = mode;
    index_ = 0;
    // The events belong to the previous type. The selection is dropped so that the request doesn't
    // ask for one of them, and the rows are cleared below because GenerateToggleEvents doesn't
    // rebuild a list that still has rows.
    selectedEventNames.reset();
    LeaderBoardType();
    EventDropDownClose();
    LbEventsListItems.Clear();
    LeaderBoardDataUpdates();
}

// ---- loading the leaderboard ----

void LeaderBoardCotroller::LeaderBoardDataUpdates() {
    ScreensManager::instance->ShowLoading(true);
    // A retry builds the request anew, from the event and type that are selected at that moment.
    const Action onRetry = [this] { LeaderBoardDataUpdates(); };
    const Action onCancel = [this] {
        ScreensManager::instance->HideLoading();
        DeviceBack();
    };
    const auto onReply = [this](const ResponseData* reply) {
        // The screen may have been closed while the request was under way. The reply is ignored
        // then, but the loading display still has to go.
        if (object.IsActive()) OnReply(reply->jObject);
        ScreensManager::instance->HideLoading();
    };

    constexpr int defaultEvent = 0; // the backend chooses the event
    // An event chosen in the list comes before the one passed by the opener. If 12 is selected and
    // 7 was passed, lb_id is 12; with neither, it is 0.
    const auto& event = selectedEventNames ? selectedEventNames : tempRaceEventNames;
    const FormFields fields{{"lb_id", std::to_string(event ? event->event_ID : defaultEvent)},
                            {"lb_type", std::to_string(lbType)},
                            {"mode", std::to_string(GameManager::instance->leaderBoardModeType)}};
    NetworkManager& network = *NetworkManager::instance;
    network.RegisterTimeOutErrorCallbacks(this, onRetry, onCancel);
    ScreensManager::instance->SetCancellableRequest(network.GetApiData(this, "get_leaderboard", fields, onReply));
}

void LeaderBoardCotroller::OnReply(const Value& reply) {
    // The opener's event has served its purpose once a reply is there. From now on the selection
    // decides.
    tempRaceEventNames.reset();
    // Copied before the data is overwritten, because the comparison below needs the old list.
    const std::vector<EventNames> previousEvents = leaderBoardData.event_names;
    // Starts from empty data, so that nothing from the previous leaderboard remains where the
    // reply has no value.
    leaderBoardData = {};
    ReadRecord(reply, leaderBoardData, "get_leaderboard");

    const std::vector<EventNames>& events = leaderBoardData.event_names;
    const LB& leaderboard = leaderBoardData.lb;
    const auto shownEvent = std::ranges::find(events, leaderboard.lb_event_id, &EventNames::event_ID);
    // The value -1 means that the shown event isn't in the list. The countdown and the highlight
    // check for this before they use index_.
    index_ = shownEvent == events.end() ? -1 : int(shownEvent - events.begin());
    eventTitle_Text->SetText(leaderboard.lb_EventTitle);
    note_Text->SetText(leaderboard.note_txt);
    HideRefreshButton();

    // Titles don't count as a change, but states do: when event 7 goes from running to ended, the
    // list is rebuilt and the event gets its new icon.
    const auto isSame = [](const EventNames& a, const EventNames& b) { return a.event_ID == b.event_ID && a.t_state == b.t_state; };
    const bool haveEventsChanged = !std::ranges::equal(previousEvents, events, isSame);
    if (haveEventsChanged) {
        selectedEventNames.reset();
        LbEventsListItems.Clear();
    }
    // With a selection the rows and their highlight are kept. After a change of events or type the
    // selection is empty, and the cleared list is filled here.
    if (!selectedEventNames) GenerateToggleEvents();
    StartCountdown();
    ShowWinners();
    eventBtn->SetInteractable(!events.empty());

    const bool hasEvent = selectedEventNames || index_ >= 0;
    if (!hasEvent) return;
    FetchSponsersData();
    // A kept selection is already highlighted in the list, so nothing is left to do.
    if (selectedEventNames) return;
    // index_ is valid here: with an empty selection, the check of hasEvent lets through no
    // negative index.
    selectedEventNames = events[size_t(index_)];
    constexpr float delay = 0.1f; // seconds; new rows in the list of events can't be highlighted before they are initialized
    CallAfter(delay, [this] { HighlightCurrentEvent(); });
}

// ---- the list of events ----

void LeaderBoardCotroller::EventDropDownBtnOnClick() {
    if (isEventOpend) {
        EventDropDownClose();
        return;
    }
    isEventOpend = true;
    // Puts the list at the closed position first, so that it slides the whole way from 450 to 0.
    eventsPanelRect->SetAnchoredPosition({eventsPanelRect->AnchoredPosition().x, closedEventsY});
    TweenAnchoredPosition(*eventsPanelRect, Axis::Y, 0, eventsSlideTime).InRealTime();
    eventArrow_Img->transform.SetLocalEuler({0, 0, -90});
    eventCloseCatcher->SetActive(true);
}

void LeaderBoardCotroller::EventDropDownClose() {
    isEventOpend = false;
    // Also called when the list is closed already, as in Show and ChangeType. It then moves to the
    // position where it is.
    TweenAnchoredPosition(*eventsPanelRect, Axis::Y, closedEventsY, eventsSlideTime).InRealTime();
    eventArrow_Img->transform.SetLocalEuler({0, 0, 90});
    eventCloseCatcher->SetActive(false);
}

void LeaderBoardCotroller::GenerateToggleEvents() {
    // A list with rows is left alone, to keep its toggles and highlight. Callers that need new
    // rows clear the list first.
    if (!LbEventsListItems.VisibleRows().empty()) return;
    eventsGroup->SetAllowsNone(false);
    for (const EventNames& event : leaderBoardData.event_names) {
        LbEventsReference* cell = LbEventsListItems.Add();
        if (!cell) return;
        // The new row is already counted, so the first one gets index 0. This index must match the
        // place in event_names, since OnEventToggled looks the event up with it.
        const int index = int(LbEventsListItems.VisibleRows().size()) - 1;
        cell->object.name = "EventButton_" + std::to_string(index);
        cell->event_Text->SetText(event.event_Names);
        cell->event_Text->SetColour(lightGrey);
        UpdateEventIcon(*cell, event.t_state);

        CustomToggle& toggle = *cell->_LbEventsRefContainerPrefab;
        // A reused row can still have the listener for its earlier index. It is removed before the
        // toggle is set up, and the new one is added last, so that filling the list doesn't start
        // a request.
        toggle.onValueChanged.Clear();
        toggle.SetOnWithoutNotify(false);
        toggle.SetInteractable(true);
        toggle.GetToggle()->SetGroup(eventsGroup);
        toggle.onValueChanged.Add(this, [this, cell = Ref(cell), index](bool isOn) { OnEventToggled(*cell, index, isOn); });
    }
}

void LeaderBoardCotroller::UpdateEventIcon(LbEventsReference& cell, int eventState) {
    // State 1 gives an orange dot and state 2 a green dot. A state such as 3 gives the icon for
    // completed events in white.
    const bool hasEnded = eventState != notStarted && eventState != running;
    cell.eventIcon_Image->SetSprite(hasEnded ? completedIcon_Sprite.value : dotIcon_Sprite.value);
    Colour colour = Colour::White();
    if (eventState == notStarted) colour = orange;
    else if (eventState == running) colour = green;
    cell.eventIcon_Image->SetColour(colour);
}

void LeaderBoardCotroller::OnEventToggled(LbEventsReference& cell, int index, bool isOn) {
    // The selected event can't be tapped again, which would load the same leaderboard once more.
    // It becomes tappable when another event takes its place.
    cell._LbEventsRefContainerPrefab->SetInteractable(!isOn);
    cell.event_Text->SetColour(isOn ? gold : lightGrey);
    // Switching off changes just the look of the row. A row beyond the current events is ignored.
    if (!isOn || index >= int(leaderBoardData.event_names.size())) return;
    PlayClickSound(SoundType::ButtonClick_Light);
    index_ = index;
    // Must be set before LeaderBoardDataUpdates, which reads the event for the request from it.
    selectedEventNames = leaderBoardData.event_names[size_t(index)];
    EventDropDownClose();
    LeaderBoardDataUpdates();
}

void LeaderBoardCotroller::HighlightCurrentEvent() {
    const auto& cells = LbEventsListItems.VisibleRows();
    // Checked again because this runs after a delay, in which the list may have been cleared or
    // the type changed.
    if (index_ < 0 || index_ >= int(cells.size())) return;
    const Ref<LbEventsReference>& cell = cells[size_t(index_)];
    // No notification here: OnEventToggled would request the leaderboard that has just arrived.
    cell->_LbEventsRefContainerPrefab->SetOnWithoutNotify(true);
    cell->_LbEventsRefContainerPrefab->SetInteractable(false);
    cell->event_Text->SetColour(gold);
}

void LeaderBoardCotroller::FetchSponsersData() { sponsers->Show(leaderBoardData.lb.sponsors); }

// ---- the remaining time ----

void LeaderBoardCotroller::StartCountdown() {
    // index_ can be -1 here. The leaderboard then shows its duration text and has no countdown.
    const bool isRunning = index_ >= 0 && leaderBoardData.event_names[size_t(index_)].t_state == running;
    remainingTime_Text->object.SetActive(isRunning);
    duration_Text->object.SetActive(!isRunning);
    duration_Text->SetText(leaderBoardData.lb.lb_duration);
    // Comes before the return, so that the countdown of the previous event also ends when the new
    // one isn't running.
    StopTimer();
    if (!isRunning) return;

    constexpr int secondsPerHour = 3600;
    const int duration = leaderBoardData.lb.lb_Endtime; // seconds
    // The format depends on the full duration and is kept to the end. A countdown from 5000
    // seconds still uses the format with hours at 3000 seconds left, while one from 1800 never
    // does.
    const bool hasHours = duration >= secondsPerHour;
    const auto onTick = [this, hasHours](int secondsLeft) { remainingTime_Text->SetText(RemainingTimeText(secondsLeft, hasHours)); };
    // The event has ended. The player can press the refresh button to load the final result.
    const auto onEnd = [this] {
        refreshBtn->object.SetActive(true);
        // HideRefreshButton has left the icon at 180 degrees, so this is half a turn that draws
        // attention to the button.
        refreshTurn = TweenRotation(refreshIcon_Img->transform, {0, 0, 0}, 0.5f).Eased(Ease::Linear).InRealTime();
    };
    EventTimer::instance->RegisterForTimer(TimerName(), duration, onTick, onEnd, this);
}

void LeaderBoardCotroller::StopTimer() {
    // EventTimer may already be gone when the screen is destroyed.
    if (EventTimer::instance) EventTimer::instance->RemoveEvent(TimerName());
}

void LeaderBoardCotroller::OnClick_RefreshBtn() {
    refreshTurn.Stop();
    // Half a turn in 0.5 seconds, repeated without end. It stops when OnReply calls
    // HideRefreshButton.
    refreshTurn = TweenRotationBy(refreshIcon_Img->transform, {0, 0, -180}, 0.5f).Eased(Ease::Linear).Repeat(endless).InRealTime();
    LeaderBoardDataUpdates();
}

void LeaderBoardCotroller::HideRefreshButton() {
    refreshTurn.Stop();
    refreshIcon_Img->transform.SetLocalEuler({0, 0, 180});
    refreshBtn->object.SetActive(false);
}

// ---- the rows ----

void LeaderBoardCotroller::ShowWinners() {
    const currentplayer& player = leaderBoardData._currentplayer;
    const bool hasWinners = !leaderBoardData.winnersList.empty();
    // Position 0 means that the player has no rank. Their row is hidden then and not filled.
    const bool hasRank = player.position != 0;
    noParticipants_Text->object.SetActive(!hasWinners);
    noParticipants_Text->SetText(leaderBoardData.lb.lb_Info);

    // The arrow switches to the players around the local player. It isn't needed if the player is among the best.
    const bool isBelowWinners = player.position > winnersListLength;
    // With rank 25 and entries in both lists the arrow is shown. With rank 10 it isn't, since the
    // player is already among the winners.
    playerArrow->SetActive(hasWinners && isBelowWinners && !leaderBoardData.positionList.empty());
    // The row must be shown or hidden before the content is placed, because PlacePlayerRow reads
    // this state to decide how much space the list gets.
    playerRow->object.SetActive(hasWinners && hasRank);
    // The player's row gets its content here. FillRows just reserves a place for it.
    if (hasRank) playerRow->Init(player.position, player.name, player.league, player.batch_id, player.score, player.rewardType, player.rewardValue);
    ShowContentWithoutUser(RowReveal::OneByOne);
}

void LeaderBoardCotroller::LeaderBoardPlayerArrowBtnOnClick() {
    PlaySfx(SoundType::ButtonClick_Light);
    // The arrow switches between the two lists from the last reply, without a new request.
    if (isUserHighlightInContent) ShowContentWithoutUser(RowReveal::AtOnce);
    else ShowContentWithUser();
}

void LeaderBoardCotroller::ShowContentWithoutUser(RowReveal rowReveal) {
    isUserHighlightInContent = false;
    FillRows(leaderBoardData.winnersList, rowReveal);
    constexpr float contentYWithPlayer = 0, contentYWithoutPlayer = -106;
    // playerPosition was set by FillRows in the line above, so it already refers to the winners.
    const bool isPlayerListed = playerPosition >= 0;
    PlacePlayerRow(isPlayerListed ? contentYWithPlayer : contentYWithoutPlayer);
    playerArrow->transform.SetLocalEuler({0, 0, 0});

    // The last rows are out of view. If the local player is in one of them, scroll there after a second.
    constexpr int firstRankOutOfView = 8;
    const int rank = leaderBoardData._currentplayer.position;
    // Ranks 8 to 10 need the scroll. A player with rank 3 is in view from the start.
    const bool isInLastRows = rank >= firstRankOutOfView && rank <= winnersListLength;
    if (!isInLastRows) return;
    const auto scrollToEnd = [this] { contentMove = TweenAnchoredPosition(*contentRect, Axis::Y, contentYAtEnd, rowsSlideTime).DelayedBy(1).InRealTime(); };
    // Chained to the movement that PlacePlayerRow has just started, so this must come after it.
    // Ten rows take 0.5 seconds to appear, and the scroll starts after about 1.2 seconds. It is
    // stored in contentMove too, so a later PlacePlayerRow can stop it.
    contentMove.Then(scrollToEnd);
}

void LeaderBoardCotroller::ShowContentWithUser() {
    isUserHighlightInContent = true;
    FillRows(leaderBoardData.positionList, RowReveal::AtOnce);
    constexpr float contentYAtMiddle = 100; // the last row is still out of view there
    // In the last of ten slots, playerPosition is 9 and the list moves to its end. In an earlier
    // slot the middle position is used.
    const bool isPlayerLast = playerPosition == int(playerSlot_GO.size()) - 1;
    PlacePlayerRow(isPlayerLast ? contentYAtEnd : contentYAtMiddle);
    playerArrow->transform.SetLocalEuler({0, -180, 0});
}

void LeaderBoardCotroller::FillRows(const std::vector<Winner>& entries, RowReveal rowReveal) {
    // The routine walks through playerSlot_GO, so it has to stop before the slots are cleared.
    rowRevealRoutine.Stop();
    LbListItems.Clear();
    playerSlot_GO.clear();
    playerPosition = -1;
    const int playerRank = leaderBoardData._currentplayer.position;
    for (const Winner& entry : entries) {
        const bool isLocalPlayer = playerRank != 0 && entry.position == playerRank;
        // The player's entry takes no row from the pool: playerRow stands in its slot. With rank 3
        // among winners 1 to 10, playerPosition becomes 2. Rank 0 matches no entry.
        if (isLocalPlayer) {
            playerPosition = int(playerSlot_GO.size());
            playerSlot_GO.push_back(&playerRow->object);
            continue;
        }
        LbReferenceContainer* row = LbListItems.Add();
        if (!row) break;
        row->Init(entry.position, entry.name, std::to_string(entry.league), entry.batch_id, entry.score, entry.rewardType, entry.rewardValue);
        // For a gradual reveal the rows start hidden, and the routine below shows them.
        row->object.SetActive(rowReveal == RowReveal::AtOnce);
        playerSlot_GO.push_back(&row->object);
    }
    if (rowReveal == RowReveal::OneByOne) rowRevealRoutine = StartRoutine(DelayAndEnableUserPosition());
}

void LeaderBoardCotroller::PlacePlayerRow(float contentY) {
    const bool isListed = playerPosition >= 0;
    SceneObject& row = playerRow->object;
    // Inside the content the row scrolls with the others. Under the viewport it stays in place
    // while the list scrolls.
    row.SetParent(isListed ? &contentRect->object : &viewPortRect->object, SceneObject::KeepPose::Local);
    // An earlier slide to the place below the list must not go on moving the row once it is part
    // of the list.
    rowMove.Stop();
    if (isListed) {
        // The slot number is also the row's place among the children of the content, which is why
        // the other rows have to exist already.
        row.SetSiblingIndex(playerPosition);
    } else {
        constexpr float rowYBelowList = -507;
        rowMove = TweenAnchoredPosition(*UiRect::On(row), Axis::Y, rowYBelowList, rowsSlideTime).InRealTime();
    }
    // This also cancels a scroll to the end that is still waiting for its delay.
    contentMove.Stop();
    contentMove = TweenAnchoredPosition(*contentRect, Axis::Y, contentY, rowsSlideTime).InRealTime();

    // Without a row below it, the list can use that space.
    constexpr float rowHeight = 60;
    // A player without a rank has a hidden row, so the list grows by 60 in that case as well.
    const bool isRowBelowList = !isListed && row.IsActiveSelf();
    viewPortRect->SetSizeOffset({0, isRowBelowList ? 0 : rowHeight});
}

Routine LeaderBoardCotroller::DelayAndEnableUserPosition() {
    constexpr double interval = 0.05; // seconds
    const double startTime = Time::RealNow();
    for (size_t i = 0; i < playerSlot_GO.size(); ++i) {
        // Calculate the time from the start, so that a long frame shows several rows. All rows must be visible before the list scrolls.
        const double revealTime = startTime + interval * double(i + 1);
        while (Time::RealNow() < revealTime) co_await NextFrame();
        // The player's row takes its turn in the timing, but ShowWinners has already decided
        // whether it is visible. The third slot, with i = 2, is due 0.15 seconds after the start.
        const bool isPlayerRow = int(i) == playerPosition;
        if (!isPlayerRow) playerSlot_GO[i]->SetActive(true);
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
