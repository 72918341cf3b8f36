#include "engine/input/Input.h"
#include "engine/ui/DropDown.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Label.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/UiRect.h"
#include "game/core/GameManager.h"
#include "game/core/ui/CustomButton.h"
#include "game/core/ui/PopupManager.h"
#include "game/social/ChatScreen.h"
#include "game/social/FriendDetails.h"
#include "game/social/FriendsConnectFloatingScript.h"
#include "game/social/FriendsListPanel.h"
#include "game/social/FriendsScreen.h"
#include "game/social/Opponent_playerInfo.h"
#include "tests/support/LandingWorld.h"

#include <set>

namespace zento {

using Status = FriendConnectionStatus;

class FriendsTest : public LandingWorld {
public:
    FriendsScreen* screen = nullptr;
    SceneObject* panel = nullptr; // content of the friends screen

    // Adds friends to the player's account. The chat with the first of them gets `messageCount` messages.
    void AddFriends(int count, int messageCount = 0) {
        Ask("/admin/friends", {{"name", "Ann"}, {"count", std::to_string(count)}, {"messages", std::to_string(messageCount)}});
    }
    void OpenScreen(FriendsListType tab) {
        ScreensManager::instance->ShowScreen(ScreenName::FriendsScreen, {Vector3{100, 100, 0}, int(tab)});
        screen = FindScreen<FriendsScreen>(ScreenName::FriendsScreen);
        panel = screen->object.Find("Body/Panel");
        WaitForLoading();
    }
    void OpenChat(const FriendInfo& friendInfo) {
        screen->OnClickChatButton(friendInfo);
        WaitForLoading();
    }
    void WaitForLoading() {
        EXPECT_TRUE(StepUntil([] { return !ScreensManager::instance->isLoadingOpened; }));
    }

    // ---- the list of players ----
    FriendsListPanel& PlayerList() { return *panel->Find("Lists/Players")->Get<FriendsListPanel>(); }
    void SwitchListTo(FriendsListType type) {
        PlayerList().OnEnable_Custom(type);
        WaitForLoading();
    }
    std::vector<FriendInfo> ListedPlayers() {
        struct RecordingCell : ICell {
            FriendInfo info;
            void ConfigureCell(int, const Parameter& entry, Action) override { info = **entry.Get<std::shared_ptr<FriendInfo>>(); }
        } cell;
        std::vector<FriendInfo> players;
        for (int i = 0; i < PlayerList().GetItemCount(); ++i) {
            PlayerList().SetCellData(cell, i);
            players.push_back(cell.info);
        }
        return players;
    }
    std::vector<FriendDetails*> Rows() { return PlayerList().object.Find("Items/Viewport/Content")->GetAllInChildren<FriendDetails>(); }

    // ---- the profile of another player ----
    static Opponent_playerInfo* ProfileCard() { return FindScreen<Opponent_playerInfo>(ScreenName::OpponentProfileInfoPopup); }
    bool OpenProfileOf(FriendDetails& row) {
        row.OnClick_ViewProfile();
        return StepUntil([] { return ProfileCard() && ProfileCard()->isActive; });
    }
    bool CloseProfile() {
        ScreensManager::instance->ManualDeviceBack();
        return StepUntil([] { return !ProfileCard()->isActive; });
    }

    // Returns the messages that the client has loaded, from newest to oldest.
    std::vector<ChatMessageDetails> LoadedMessages(const FriendInfo& friendInfo) {
        Friends_ListData<ChatMessageDetails> chat;
        screen->GetChat(friendInfo.user_id, chat);
        return chat.data;
    }
};

TEST_F(FriendsTest, AllPagesOfFriendsAreListedAndNotificationsUpdateTheLists) {
    AddFriends(45);
    OpenScreen(FriendsListType::MyFriends);
    auto& scrollList = *PlayerList().object.Find("Items")->Get<PaginatedResueScrollList>();
    for (int page = 0; page < 3; ++page) {
        scrollList.FetchContentToRight();
        WaitForLoading();
        Step(10);
    }
    const std::vector<FriendInfo> friends = ListedPlayers();
    std::set<int> userIds;
    for (const FriendInfo& info : friends) userIds.insert(info.user_id);
    EXPECT_EQ(friends.size(), 45u);
    EXPECT_EQ(userIds.size(), 45u);

    const struct {
        const char* description;
        Status status;
        int isBlocked;
        size_t friendCount, blockedCount; // after the notification
    } notifications[] = {
        {"the friend is blocked", Status::None, 1, 44, 1},
        {"blocking also ends an invitation", Status::Invitation_Rejected, 1, 44, 1},
        {"the player is unblocked, but no friend any more", Status::None, 0, 44, 0},
        {"the player is a friend again", Status::Friend, 0, 45, 0},
    };
    SwitchListTo(FriendsListType::BlockedList);
    for (const auto& notification : notifications) {
        FriendInfo info = friends[3];
        info.connection_status = notification.status;
        info.is_b = notification.isBlocked;
        GameManager::instance->AddToNotificationsList(info);
        SwitchListTo(FriendsListType::MyFriends);
        EXPECT_EQ(ListedPlayers().size(), notification.friendCount) << notification.description;
        SwitchListTo(FriendsListType::BlockedList);
        EXPECT_EQ(ListedPlayers().size(), notification.blockedCount) << notification.description;
    }

    // If a player sends a friend request and an invitation to a race, both are listed. The invitation comes first.
    SwitchListTo(FriendsListType::Notifications);
    for (const Status status : {Status::RequestReceived, Status::Receive_Invite}) {
        FriendInfo info = friends[5];
        info.connection_status = status;
        GameManager::instance->AddToNotificationsList(info);
    }
    ASSERT_EQ(ListedPlayers().size(), 2u);
    EXPECT_EQ(ListedPlayers().front().connection_status, Status::Receive_Invite);
}

TEST_F(FriendsTest, ProfileCardStaysWithItsPlayerWhenTheListChanges) {
    AddFriends(3);
    OpenScreen(FriendsListType::MyFriends);
    const std::vector<FriendInfo> friends = ListedPlayers();
    ASSERT_TRUE(StepUntil([&] { return Rows().size() == 3; }));
    ASSERT_TRUE(OpenProfileOf(*Rows()[1]));
    const int shownUserId = ProfileCard()->info.user_id;

    // Another friend is removed, so the rows move up.
    FriendInfo removedFriend = shownUserId == friends[0].user_id ? friends[1] : friends[0];
    removedFriend.connection_status = Status::None;
    GameManager::instance->AddToNotificationsList(removedFriend);
    PlayerList().RefreshUI();
    ProfileCard()->OnClick_Block_Or_Unblock();
    WaitForLoading();
    EXPECT_EQ(ProfileCard()->info.is_b, 1);
    ASSERT_TRUE(CloseProfile());
    SwitchListTo(FriendsListType::BlockedList);
    ASSERT_EQ(ListedPlayers().size(), 1u);
    EXPECT_EQ(ListedPlayers().front().user_id, shownUserId);

    // The player closes the friends screen while a profile is loading. No message about the cancelled request may follow.
    SwitchListTo(FriendsListType::MyFriends);
    Ask("/admin/lines", {{"delay", "60000"}});
    Rows()[0]->OnClick_ViewProfile();
    Step();
    EXPECT_TRUE(ScreensManager::instance->isLoadingOpened);
    const Vector2 closeButton = UiRect::On(*panel->Find("Close"))->ScreenRect().Centre();
    for (const Touch::Phase phase : {Touch::Phase::Began, Touch::Phase::Ended}) {
        Input::SimulateTouch(0, phase, closeButton);
        Step();
    }
    EXPECT_FALSE(ScreensManager::instance->isLoadingOpened);
    Step(40, 0.5f);
    EXPECT_FALSE(screen->isActive);
    EXPECT_FALSE(PopupManager::instance->isActive());
}

// If the row still had the button ADD, pressing this button would decline the request.
TEST_F(FriendsTest, FriendRequestThatArrivesBehindAProfileCardIsShownInTheList) {
    AddFriends(2);
    OpenScreen(FriendsListType::FindFriends);
    PlayerList().UpdateSearchText("Zoë");
    SwitchListTo(FriendsListType::SearchList);
    ASSERT_TRUE(StepUntil([&] { return Rows().size() == 1; }));
    ASSERT_TRUE(OpenProfileOf(*Rows()[0]));

    FriendInfo request = ListedPlayers().front();
    request.connection_status = Status::RequestReceived;
    GameManager::instance->AddToNotificationsList(request);
    ASSERT_TRUE(CloseProfile());

    EXPECT_TRUE(Rows()[0]->object.Find("Request")->IsActive());
    EXPECT_FALSE(Rows()[0]->object.Find("Add")->IsActive());
}

TEST_F(FriendsTest, NotificationsThatAreOutOfDateAreNotShown) {
    AddFriends(3);
    OpenScreen(FriendsListType::MyFriends);
    const std::vector<FriendInfo> friends = ListedPlayers();
    const auto receiveChatMessage = [&](FriendInfo info, const std::string& text) {
        info.connection_status = Status::Friend;
        info.msg = text;
        info.msg_type = Friend_Message_Types::ChatMessage;
        GameManager::instance->AddToNotificationsList(info);
    };
    const auto receiveInvitation = [&](FriendInfo info, Status status, const std::string& room) {
        info.connection_status = status;
        info.roomid = room;
        GameManager::instance->AddToNotificationsList(info);
    };
    const SceneObject* notificationCard = GameManager::instance->object.Find("Overlay/FriendNews");

    // While a message box is open, notifications have to wait. Meanwhile, all of them become out of date.
    ShowMessageBox("Are you there?", "ALERT", "YES");
    receiveChatMessage(friends[0], "Race?");
    receiveInvitation(friends[1], Status::Receive_Invite, "CLOSED");
    receiveInvitation(friends[2], Status::Receive_Invite, "UNKNOWN");     // the server doesn't know this room
    screen->OnClickChatButton(friends[0]);                                // the player reads the chat message
    receiveInvitation(friends[1], Status::Invitation_Rejected, "CLOSED"); // the invitation has ended
    ASSERT_TRUE(CloseConnectionsAndWaitUntil([&] { return !client->isFriendsSocketActive; }));
    ASSERT_TRUE(StepUntil([&] { return client->isFriendsSocketActive; }));
    // After reconnecting, the client asks the server for the current invitations. The server answers requests in their order. So when this request
    // is answered, the client's own request has been answered, too.
    bool isAnswered = false;
    client->GetFriendsList<FriendInfo>("notifications", [&](const Friends_ListData<FriendInfo>&) { isAnswered = true; }, {}, {0});
    ASSERT_TRUE(StepUntil([&] { return isAnswered; }));
    PopupManager::instance->OnClick_Yes();
    Step(40, 0.05f);
    EXPECT_FALSE(notificationCard->IsActive());

    receiveInvitation(friends[1], Status::Receive_Invite, "OPEN");
    EXPECT_TRUE(StepUntil([&] { return notificationCard->IsActive(); }));
    notificationCard->Get<FriendDetails>()->OnClick_InviteReject();
    // The card would close by itself after 4 s. At this frame length, these are 8000 frames, which take longer than 8 s of real time.
    EXPECT_TRUE(StepUntil([&] { return !notificationCard->IsActive(); }, 8, 0.0005f));
}

TEST_F(FriendsTest, ChatMessageIsSentOnlyOnceIfTheReplyIsLate) {
    AddFriends(1, 120);
    OpenScreen(FriendsListType::Chat);
    const FriendInfo chatPartner = ListedPlayers().front();
    OpenChat(chatPartner);
    auto& chat = *panel->Find("Chat")->Get<ChatScreen>();
    EXPECT_EQ(LoadedMessages(chatPartner).size(), 50u);

    auto& inputField = *panel->Find("Chat/Write/Message")->Get<InputField>();
    const std::string text = "One <b>race</b>?";
    inputField.SetText(text);
    Ask("/admin/lines", {{"delay", "800"}});
    chat.OnClick_SendMessageButton();
    Step(40, 0.5f); // 20 s of game time, so the request times out before the server has answered
    EXPECT_TRUE(PopupManager::instance->isActive());
    EXPECT_EQ(inputField.Text(), text);

    // Wait 2 s of real time, until the delayed message has reached the server. The client loads this message after reconnecting, and must not
    // send it again when the player retries.
    StepUntil([] { return false; }, 2);
    Ask("/admin/reset", {});
    ASSERT_TRUE(CloseConnectionsAndWaitUntil([&] { return !client->isFriendsSocketActive; }));
    ASSERT_TRUE(StepUntil([&] {
        const std::vector<ChatMessageDetails> messages = LoadedMessages(chatPartner);
        return messages.size() == 51 && messages.front().m == text;
    }));
    PopupManager::instance->object.Find("Panel/Buttons/Yes")->Get<CustomButton>()->OnClick();
    ASSERT_TRUE(StepUntil([&] { return inputField.Text().empty(); }));

    // The new message has shifted the server's list by one. The older pages must still follow without gaps or duplicates.
    for (int page = 0; page < 2; ++page) {
        chat.GetNewLoadedChatData();
        WaitForLoading();
    }
    const std::vector<ChatMessageDetails> allMessages = LoadedMessages(chatPartner);
    ASSERT_EQ(allMessages.size(), 121u);
    EXPECT_EQ(allMessages.front().m, text);
    for (size_t i = 1; i < allMessages.size(); ++i) {
        const std::string numberAtEnd = "(" + std::to_string(121 - i) + ")";
        EXPECT_TRUE(allMessages[i].m.ends_with(numberAtEnd)) << allMessages[i].m;
    }
}

TEST_F(FriendsTest, PhraseIsSentFromTheMenuAndNewFriendsAppearAfterReconnecting) {
    AddFriends(2);
    GameDataManager::instance->chatMessages = {"Good luck!", "Well driven!"};
    OpenScreen(FriendsListType::Chat);
    const FriendInfo chatPartner = ListedPlayers().front();
    OpenChat(chatPartner);
    auto& phrasesMenu = *panel->Find("Chat/Write/Phrases")->Get<DropDown>();
    phrasesMenu.SetValue(2);
    WaitForLoading();
    EXPECT_EQ(phrasesMenu.Value(), 0);
    ASSERT_EQ(LoadedMessages(chatPartner).size(), 1u);
    EXPECT_EQ(LoadedMessages(chatPartner).front().m, "Well driven!");

    // The backend returns the chat as the friend sees it.
    const Value friendsView = Ask("/admin/chat", {{"name", "Ann"}, {"friend", std::to_string(chatPartner.user_id)}});
    EXPECT_EQ(friendsView["data"][0]["m"].ToText(), "Well driven!");
    EXPECT_EQ(friendsView["data"][0]["mine"].ToInt(), 0);

    screen->OnClickChatCloseButton();
    ASSERT_TRUE(CloseConnectionsAndWaitUntil([&] { return !client->isFriendsSocketActive; }));
    AddFriends(1);
    EXPECT_TRUE(StepUntil([&] { return ListedPlayers().size() == 3; }));
}

TEST_F(FriendsTest, FriendsButtonShowsNotificationsAndLostConnection) {
    using State = FloaterIconState;
    FriendsConnectFloatingScript& friendsButton = *ScreensManager::instance->friendsConnectFloaterIconScript;
    friendsButton.Show(true);
    const struct {
        State requestedState, resultingState;
    } steps[] = {
        {State::Show, State::Show}, {State::Enable, State::Show},  {State::Disable, State::Disable},
        {State::Hide, State::Hide}, {State::Disable, State::Hide}, {State::Enable, State::Enable},
    };
    for (const auto& step : steps) {
        friendsButton.SetToggleIconState(step.requestedState);
        EXPECT_EQ(friendsButton.ToggleIconState(), step.resultingState) << int(step.requestedState);
    }

    friendsButton.SetToggleIconState(State::Show);
    const SceneObject* countBadge = friendsButton.object.Find("Count");
    for (const int notificationCount : {3, 0}) {
        GameManager::instance->SetFriendNotiCount(notificationCount);
        EXPECT_EQ(countBadge->IsActive(), notificationCount > 0);
    }

    const SceneObject* offlineMark = friendsButton.object.Find("Offline");
    ASSERT_TRUE(CloseConnectionsAndWaitUntil([&] { return offlineMark->IsActive(); }));
    ASSERT_TRUE(StepUntil([&] { return !offlineMark->IsActive(); }));
}

} // namespace zento
