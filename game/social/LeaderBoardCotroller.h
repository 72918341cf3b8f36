#pragma once
#include "engine/time/Tween.h"
#include "game/core/ui/Screen_Base_Anim.h"
#include "game/menus/LbEventsReference.h"
#include "game/menus/PooledRows.h"
#include "game/online/records/LeaderboardRecords.h"
#include "game/social/LbReferenceContainer.h"

#include <optional>

namespace zento {

class CustomButton;
class SponsorStrip;

// The leaderboard screen. It shows either the best players of an event or the players around the local player's rank. The player can choose
// another event from a list, and switch between daily and mega events.
class LeaderBoardCotroller : public Screen_Base_Anim {
public:
    void OnReceiveMessage(const Parameters& params) override; // parameter: ID of the event to show first

    void LBTypeLeftArrowBtnOnClick();
    void LBTypeRightArrowBtnOnClick();
    void EventDropDownBtnOnClick();
    void EventDropDownClose();
    void LeaderBoardPlayerArrowBtnOnClick();
    void OnClick_RefreshBtn();

    void Created() override;
    void Show() override;
    void Hide(Action OnAnimComplete = {}) override;
    void DeviceBack() override;
    void Destroyed() override;
    void Describe(Fields& fields) override;

private:
    void LeaderBoardType(); // shows whether daily or mega events are selected
    void ChangeType(int mode);
    void LeaderBoardDataUpdates(); // requests the leaderboard of the selected event
    void OnReply(const Value& reply);

    // ---- the list of events ----
    void GenerateToggleEvents();
    void UpdateEventIcon(LbEventsReference& cell, int eventState);
    void OnEventToggled(LbEventsReference& cell, int index, bool isOn);
    void HighlightCurrentEvent();
    void FetchSponsersData();

    // ---- the remaining time ----
    void StartCountdown(); // shows a text instead if the event isn't running
    void StopTimer();
    void HideRefreshButton();

    // ---- the rows ----
    enum class RowReveal { AtOnce, OneByOne };
    void ShowWinners();
    void ShowContentWithoutUser(RowReveal rowReveal); // shows the best players
    void ShowContentWithUser();                       // shows the players around the local player
    void FillRows(const std::vector<Winner>& entries, RowReveal rowReveal);
    // Puts the local player's row into the list, or below it if the player isn't listed. Then scrolls the list to `contentY`.
    void PlacePlayerRow(float contentY);
    Routine DelayAndEnableUserPosition(); // makes the rows visible one after another

    LeaderBoardData leaderBoardData;
    std::optional<EventNames> selectedEventNames; // empty until the first leaderboard has been loaded
    std::optional<EventNames> tempRaceEventNames; // the event from OnReceiveMessage; used for the first request
    int index_ = 0;                               // index of the shown event in the list; -1 if the list doesn't contain it
    int lbType = 0;                               // type of the leaderboard; only sent to the backend
    int playerPosition = -1;                      // index of the local player's row in the list; -1 if it is below the list
    bool isUserHighlightInContent = false;        // true while the players around the local player are shown
    bool isEventOpend = false;                    // true while the list of events is open
    PooledRows<LbReferenceContainer> LbListItems;
    PooledRows<LbEventsReference> LbEventsListItems;
    std::vector<Ref<SceneObject>> playerSlot_GO; // all rows of the list from top to bottom, including the local player's row
    RoutineHandle rowRevealRoutine;
    Tween refreshTurn, contentMove, rowMove;

    Ref<LbReferenceContainer> LbRefContainerPrefab, playerRow;
    Ref<LbEventsReference> LbEventsRefContainerPrefab;
    Ref<SceneObject> prePoolTrans, dailyIcon, megaIcon, eventCloseCatcher, playerArrow, eventsParent;
    Ref<ToggleGroup> eventsGroup;
    Ref<UiRect> contentRect, viewPortRect, eventsPanelRect;
    Ref<Label> eventTitle_Text, note_Text, remainingTime_Text, duration_Text, noParticipants_Text;
    Ref<Picture> eventArrow_Img, refreshIcon_Img;
    Ref<CustomButton> leftArrowBtn, rightArrowBtn, eventBtn, refreshBtn;
    Ref<SponsorStrip> sponsers;
    Asset<Sprite> dotIcon_Sprite, completedIcon_Sprite;
};

} // namespace zento
