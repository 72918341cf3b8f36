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

// The ranking of one event: its best, or the places around the player's own. Events can be chosen from a list, and the
// daily ones changed for the mega ones.
class LeaderBoardCotroller : public Screen_Base_Anim {
public:
    void OnReceiveMessage(const Parameters& params) override; // the number of the event to begin with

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
    void LeaderBoardType();
    void ChangeType(int mode);
    void LeaderBoardDataUpdates();
    void OnReply(const Value& reply);

    // ---- the events ----
    void GenerateToggleEvents();
    void OnEventToggled(LbEventsReference& cell, int index, bool isOn);
    void LightCurrentEvent();
    void FetchSponsersData();

    // ---- the time that is left ----
    void ShowTime();
    void StopTimer();
    void EndRefresh();

    // ---- the rows ----
    void ShowWinners();
    void ShowContentWithoutUser(bool isFirstTime);
    void ShowContentWithUser();
    void Fill(const std::vector<Winner>& entries, bool isStaggered);
    void PlacePlayerRow(bool isListed, float contentY);
    Routine DelayAndEnableUserPosition();

    LeaderBoardData leaderBoardData;
    std::optional<EventNames> selectedEventNames, tempRaceEventNames; // the latter came by message, for the next request
    int index_ = 0;                                                   // of the shown event; -1: it is not on the list
    int lbType = 0;
    int playerPosition = -1;               // where the player's row is in the list; -1: below it
    bool isUserHighlightInContent = false; // the places around the player are shown
    bool isEventOpend = false;
    PooledRows<LbReferenceContainer> LbListItems;
    PooledRows<LbEventsReference> LbEventsListItems;
    std::vector<Ref<SceneObject>> playerSlot_GO; // all rows, in their order
    RoutineHandle reveal;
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
