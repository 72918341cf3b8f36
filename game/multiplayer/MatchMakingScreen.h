#pragma once
#include "engine/time/Tween.h"
#include "game/core/ui/Screen_Base.h"
#include "game/multiplayer/RaceRecords.h"

namespace zento {

class FriendsListPanel;

// The waiting room before a multiplayer race. Shows who has joined, how much time is left and, for a private race, the room's code. The data comes from
// `MySocketManager`.
class MatchMakingScreen : public Screen_Base {
public:
    void Show() override;
    void Hide(Action OnAnimComplete = {}) override;
    void DeviceBack() override {}                              // does nothing, since the player already has a seat in the race
    void OnReceiveMessage(const Parameters& _params) override; // [MMData], sent before the screen is shown
    void OnPlayersJoin(const MMData& record);
    void StartCountdown(int seconds); // until the search for racers ends
    void UpdatePrivateRaceRoomId(const std::string& roomID, bool isHost);
    void UpdatePrivateRaceHost(bool isHost);
    void OnClick_PrivateRaceShareRoomID();
    void OnClick_PrivateRaceCopyRoomID();

    void Describe(Fields& fields) override;
    void ApplicationPaused(bool paused) override;
    void LateFrame() override;
    void Deactivated() override;
    void Destroyed() override;

private:
    void ShowTip();
    void ShowCarToRaceWith();
    void InAnimation();
    void OnMatchFound();
    void MatchFoundAnimation();
    Routine DummyMatchingFill();
    Routine ShuffleNameUpdate();
    std::vector<int> GenerateRandom(int length, int count) const;
    void FollowPlayers();
    void SetTaken(int seat, bool isTaken);
    Routine EndSearch();
    void DisconnectAndGoBack();
    void TryAgain();
    void HideFriendsList();

    int timer = 60;         // s
    int maxPlayers = 5;     // size of the room
    int tempMaxPlayers = 0; // number of seats on the screen
    std::string roomEntryFeeText, privateRaceRoomId;
    MMData mmData;                         // who has joined
    std::vector<std::string> shuffleNames; // shown one after another in the next free seat
    std::vector<int> usedNameIndices;      // index in `shuffleNames` for each player who has joined; -1: not in the list
    Sequence sq, stripeSq;
    RoutineHandle shuffle, ending;

    Ref<Label> titleText, modetitleText, tipsTitleTxt, tipsDescTxt, timerText, playersCountText, roomEntryText;
    std::vector<Ref<Label>> playersNameListsText; // by seat; each is a child of the seat's card
    std::vector<Ref<SceneObject>> takenSeats;     // by seat; shown while the seat is taken
    Ref<SceneObject> privateRaceplayersHostIcon_GO;
    Ref<Label> _matchFoundText;
    Ref<SceneObject> _matchFoundText_Obj, _matchFoundBGObj, _matchMakingBGObj, _circleMiniLoaderObj;
    Ref<UiRect> _matchFoundBG_Rect, _matchMakingBG_Rect, mmTitleText_Rect, mmPlayersText_Rect, leftStripe1_Rect, leftStripe2_Rect;
    Ref<SceneObject> privateRaceRoomIDObj, shareButtonsObj;
    Ref<Label> privateRaceRoomIDText;
    Ref<UiRect> roomIdBGRect, roomIdBorderBGRect;
    Ref<SceneObject> friendsListBGObj;
    Ref<FriendsListPanel> myFriendsListScript, onlinePlayersListScript;
};

} // namespace zento
