#pragma once
#include "engine/time/Tween.h"
#include "game/core/ui/Screen_Base.h"
#include "game/multiplayer/RaceRecords.h"

namespace zento {

class FriendsListPanel;

// The waiting room before a multiplayer race. It shows who has joined and how much time is left. For a private race, it also shows the room's
// ID, and the host can invite friends. MySocketManager opens this screen and provides the data.
class MatchMakingScreen : public Screen_Base {
public:
    void Show() override;
    void Hide(Action OnAnimComplete = {}) override;
    void DeviceBack() override {}                              // does nothing, since the player already has a seat in the race
    void OnReceiveMessage(const Parameters& _params) override; // [MMData]; called before the screen is shown
    void OnPlayersJoin(const MMData& record);
    void StartCountdown(int seconds); // seconds until the search for a match ends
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
    void ListenForPlayers();
    void ShowTip();
    void ShowCarToRaceWith();
    void InAnimation();
    void SetSeatTaken(int seat, bool isTaken);
    Routine ShuffleNameUpdate(); // shows random names in the next free seat
    // Returns up to `count` random indices below `length`, without those in `usedNameIndices`.
    std::vector<int> GenerateRandom(int length, int count) const;
    void OnMatchFound();
    void MatchFoundAnimation();
    Routine DummyMatchingFill(); // fills the free seats on the screen, one after another
    Routine GiveUpSearch();
    void DisconnectAndGoBack();
    void TryAgain();
    void HideFriendsList();

    int timer = 60;         // seconds that the search may take
    int maxPlayers = 5;     // size of the room
    int tempMaxPlayers = 0; // number of seats on the screen
    std::string roomEntryFeeText, privateRaceRoomId;
    MMData mmData;                         // the players who have joined
    std::vector<std::string> shuffleNames; // names that the next free seat shows at random, as if more players were about to join
    std::vector<int> usedNameIndices;      // one entry for each player who has joined: the index of their name in `shuffleNames`, or -1
    Sequence bannerAnimation, stripeSq;
    RoutineHandle nameShuffling, givingUp;

    Ref<Label> titleText, modetitleText, tipsTitleTxt, tipsDescTxt, timerText, playersCountText, roomEntryText;
    std::vector<Ref<Label>> playersNameListsText; // the name on each seat's card; each label is a child of its card
    std::vector<Ref<SceneObject>> takenSeats;     // the part of each seat's card that is shown while the seat is taken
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
