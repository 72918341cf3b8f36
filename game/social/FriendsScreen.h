#pragma once
#include "game/core/ui/Screen_Base_Anim.h"
#include "game/multiplayer/FriendRecords.h"

#include <array>

// Overview of game/social/: friends, private chats, emojis during a race, leaderboards and community features.
//
// Friends: FriendsConnectFloatingScript is the friends button that floats above the menus. It opens the FriendsScreen. A FriendsListPanel
// shows the list of the selected tab, and each of its rows is a FriendDetails. Tapping a row opens the player's profile,
// Opponent_playerInfo, or the private chat. ChatScreen loads and sends the messages, and ChatBoxSB draws them. MySocketManager
// sends the requests to the friends server. ConnectionBox.h contains the message boxes for failed requests. GameManager receives the
// notifications about friends, and passes them on to the FriendsScreen.
//
// Emojis: the player selects an emoji with the Joystick, and EmojiTaunt shows the emojis of all racers.
//
// Other screens: LeaderBoardCotroller (leaderboards of events), ReferralPopup (referral codes), CommunityPopup (social media links) and
// CreatorCode (supporting a content creator). They send their requests to the REST backend through NetworkManager.
//
// To get to know the code, start with FriendsScreen and then read FriendsListPanel and FriendDetails.
namespace zento {

class ChatScreen;
class CustomButton;
class CustomToggle;
class FriendsListPanel;

// The screen with the player's friends, other players, notifications and private chats. It is a panel next to the floating friends button.
class FriendsScreen : public Screen_Base_Anim {
public:
    void OnClick_Tab(int index); // called when a tab is switched on or off
    void OnClick_FindFriends();  // opens the tab FIND FRIENDS
    void OnClick_SearchButton();
    void OnValueChangeInSearchInputField();
    void OnClick_Hide_Search(); // closes the search results and clears the input field
    void OnClickChatButton(const FriendInfo& info);
    void OnClickChatCloseButton();
    bool IsShowingChatWith(int userId) const;
    bool IsPanelOnTheRight() const; // true if the panel is in the right half of the screen
    void UpdateNotificationsCountText(int count);
    void UpdateDataReceivedFromNotification(const FriendInfo& info);
    void GetChat(int userId, Friends_ListData<ChatMessageDetails>& chat) const; // see ChatScreen::GetChat
    // Prevents the player from typing a space at the start of the text or next to another space.
    static void RejectExtraSpaces(InputField& field);

    void Created() override;
    void Show() override;
    void ShowAgain(ScreenName prevScreen) override;
    void Hide(Action OnAnimComplete = {}) override;
    void DeviceBack() override;
    bool CanLeaveWhileLoading() const override;                // true if the player is only waiting for data, not for a change
    void OnReceiveMessage(const Parameters& _params) override; // parameters: position of the friends button in pixels, index of the tab
    void Activated() override;
    void Deactivated() override;
    void Describe(Fields& fields) override;

private:
    void PlacePanelBesideButton(Vector3 buttonPosition); // the position is in pixels
    void ResetSearch();
    void OnSocialConnectionChange(bool isConnected);

    static constexpr std::array Titles{"FRIEND LIST", "FIND FRIENDS", "NOTIFICATIONS", "PRIVATE CHAT", "BLOCKED LIST"};
    static constexpr int findFriendsTab = 1;
    std::vector<Ref<CustomToggle>> toggles; // the tabs
    Ref<FriendsListPanel> friendsListPanel;
    Ref<ChatScreen> chatScreen;
    int previousSelectedIndex = -1; // the open tab; -1 before the first tab is opened
    int deepLinkTabIndex = 0;       // the tab that opens with the screen
    bool isSearchActive = false;    // true while search results are shown
    bool isChatActive = false;      // true while a chat is shown instead of the list
    Ref<SceneObject> searchFriendsInputFieldObj, notificationsCountBGObj;
    Ref<InputField> searchInputField;
    Ref<CustomButton> searchButton;
    std::string previousSearchedName;
    Ref<Label> titleText_, notificationsCountText;
    Ref<UiRect> playersListBGRect, floaterBGRect;
};

} // namespace zento
