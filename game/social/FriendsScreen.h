#pragma once
#include "game/core/ui/Screen_Base_Anim.h"
#include "game/multiplayer/FriendRecords.h"

#include <array>

namespace zento {

class ChatScreen;
class CustomButton;
class CustomToggle;
class FriendsListPanel;

// Friends, other players, news and chats, in a panel that opens beside the floating friends button.
class FriendsScreen : public Screen_Base_Anim {
public:
    void OnClick_Tab(int index); // a tab was switched on or off
    void OnClick_FindFriends();
    void OnClick_SearchButton();
    void OnValueChangeInSearchInputField();
    void OnClick_Hide_Search();
    void OnClickChatButton(const FriendInfo& info);
    void OnClickChatCloseButton();
    bool IsShowingChatWith(int userId) const;
    bool IsPanelOnTheRight() const;
    void UpdateNotificationsCountText(int count);
    void UpdateDataReceivedFromNotification(const FriendInfo& info);
    void GetChat(int userId, Friends_ListData<ChatMessageDetails>& chat) const; // adds what is known of it
    static void RemoveSpaces(InputField& field);                                // that stand first or after another, while they are typed

    void Created() override;
    void Show() override;
    void ShowAgain(ScreenName prevScreen) override;
    void Hide(Action OnAnimComplete = {}) override;
    void DeviceBack() override;
    bool CanLeaveWhileLoading() const override;                // not while something is changed
    void OnReceiveMessage(const Parameters& _params) override; // where the icon is, and the tab
    void Activated() override;
    void Deactivated() override;
    void Describe(Fields& fields) override;

private:
    void PlaceBeside(Vector3 icon);
    void EndSearch();
    void OnSocialConnectionChange(bool isConnected);

    static constexpr std::array Titles{"FRIEND LIST", "FIND FRIENDS", "NOTIFICATIONS", "PRIVATE CHAT", "BLOCKED LIST"};
    static constexpr int findFriends = 1;
    std::vector<Ref<CustomToggle>> toggles;
    Ref<FriendsListPanel> friendsListPanel;
    Ref<ChatScreen> chatScreen;
    int previousSelectedIndex = -1, deepLinkTabIndex = 0;
    bool isSearchActive = false, isChatActive = false;
    Ref<SceneObject> searchFriendsInputFieldObj, notificationsCountBGObj;
    Ref<InputField> searchInputField;
    Ref<CustomButton> searchButton;
    std::string previousSearchedName;
    Ref<Label> titleText_, notificationsCountText;
    Ref<UiRect> playersListBGRect, floaterBGRect;
};

} // namespace zento
