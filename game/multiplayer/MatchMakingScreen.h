#pragma once
#include "engine/time/Tween.h"
#include "game/core/ui/Screen_Base.h"
#include "game/multiplayer/RaceRecords.h"

namespace zento {

class FriendsListPanel;

// The waiting room before a race against others: who has joined, how long it may still take, and in a private race the
// room's code. The race socket feeds it.
class MatchMakingScreen : public Screen_Base {
public:
    void Show() override;
    void Hide(Action OnAnimComplete = {}) override;
    void DeviceBack() override {}                              // whoever waits has a seat
    void OnReceiveMessage(const Parameters& _params) override; // [MMData], before it is shown
    void OnPlayersJoin(const MMData& record);
    void StartCountdown(int seconds); // to the end of the search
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
    int maxPlayers = 5;     // of the room
    int tempMaxPlayers = 0; // seats that are shown
    std::string roomEntryFeeText, privateRaceRoomId;
    MMData mmData;                         // who has joined
    std::vector<std::string> shuffleNames; // that pass by in the next free seat
    std::vector<int> usedNameIndices;      // the joined players' among them; -1: not there
    Sequence sq, stripeSq;
    RoutineHandle shuffle, ending;

    Ref<Label> titleText, modetitleText, tipsTitleTxt, tipsDescTxt, timerText, playersCountText, roomEntryText;
    std::vector<Ref<Label>> playersNameListsText; // by seat; each stands in the seat's card
    std::vector<Ref<SceneObject>> takenSeats;     // what lights up there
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
