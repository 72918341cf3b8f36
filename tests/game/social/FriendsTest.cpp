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

    // ---- notifications from the friends server ----
    static void ReceiveChatMessage(FriendInfo sender, const std::string& text) {
        sender.connection_status = Status::Friend;
        sender.msg = text;
        sender.msg_type = Friend_Message_Types::ChatMessage;
        GameManager::instance->AddToNotificationsList(sender);
    }
    static void ReceiveInvitation(FriendInfo sender, Status status, const std::string& room) {
        sender.connection_status = status;
        sender.roomid = room;
        GameManager::instance->AddToNotificationsList(sender);
    }
    static void ReceiveStatus(FriendInfo player, Status status) {
        player.connection_status = status;
        GameManager::instance->AddToNotificationsList(player);
    }

    // Returns the messages that the client has loaded, from newest to oldest.
    std::vector<ChatMessageDetails> LoadedMessages(const FriendInfo& friendInfo) {
        Friends_ListData<ChatMessageDetails> chat;
        screen->GetChat(friendInfo.user_id, chat);
        return chat.data;
    }
};

TEST_F(FriendsTest, AllPagesOfFriendsAreListed) {
    AddFriends(45);
    OpenScreen(FriendsListType::MyFriends);
    auto& scrollList = *PlayerList().object.Find("Items")->Get<PaginatedResueScrollList>();
    for (int page = 0; page < 3; ++page) {
        scrollList.FetchContentToRight();
        WaitForLoading();
        Step(10); // the list ignores further requests for a moment
    }
    const std::vector<FriendInfo> friends = ListedPlayers();
    std::set<int> userIds;
    for (const FriendInfo& info : friends) userIds.insert(info.user_id);
    EXPECT_EQ(friends.size(), 45u);
    EXPECT_EQ(userIds.size(), 45u) << "some friends are listed twice";
}

TEST_F(FriendsTest, NotificationsMovePlayersBetweenTheLists) {
    AddFriends(5);
    OpenScreen(FriendsListType::MyFriends);
    const FriendInfo player = ListedPlayers()[3];
    const struct {
        const char* description;
        Status status;
        int isBlocked;
        size_t friendCount, blockedCount; // after the notification
    } notifications[] = {
        {.description = "the friend is blocked", .status = Status::None, .isBlocked = 1, .friendCount = 4, .blockedCount = 1},
        {.description = "blocking also ends an invitation", .status = Status::Invitation_Rejected, .isBlocked = 1, .friendCount = 4, .blockedCount = 1},
        {.description = "the player is unblocked, but no friend any more", .status = Status::None, .isBlocked = 0, .friendCount = 4, .blockedCount = 0},
        {.description = "the player is a friend again", .status = Status::Friend, .isBlocked = 0, .friendCount = 5, .blockedCount = 0},
    };
    SwitchListTo(FriendsListType::BlockedList);
    for (const auto& notification : notifications) {
        SCOPED_TRACE(notification.description);
        FriendInfo info = player;
        info.is_b = notification.isBlocked;
        ReceiveStatus(info, notification.status);
        SwitchListTo(FriendsListType::MyFriends);
        EXPECT_EQ(ListedPlayers().size(), notification.friendCount);
        SwitchListTo(FriendsListType::BlockedList);
        EXPECT_EQ(ListedPlayers().size(), notification.blockedCount);
    }
}

TEST_F(FriendsTest, InvitationToARaceIsListedBeforeTheFriendRequestOfTheSamePlayer) {
    AddFriends(1);
    OpenScreen(FriendsListType::MyFriends);
    const FriendInfo player = ListedPlayers().front();
    SwitchListTo(FriendsListType::Notifications);
    ReceiveStatus(player, Status::RequestReceived);
    ReceiveStatus(player, Status::Receive_Invite);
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
    const auto isAnotherFriend = [&](const FriendInfo& info) { return info.user_id != shownUserId; };
    const FriendInfo removedFriend = *std::ranges::find_if(friends, isAnotherFriend);
    ReceiveStatus(removedFriend, Status::None);
    PlayerList().RefreshUI();

    ProfileCard()->OnClick_Block_Or_Unblock();
    WaitForLoading();
    EXPECT_EQ(ProfileCard()->info.is_b, 1);
    ASSERT_TRUE(CloseProfile());
    SwitchListTo(FriendsListType::BlockedList);
    ASSERT_EQ(ListedPlayers().size(), 1u);
    EXPECT_EQ(ListedPlayers().front().user_id, shownUserId);
}

TEST_F(FriendsTest, ClosingTheScreenCancelsTheRequestForAProfile) {
    AddFriends(1);
    OpenScreen(FriendsListType::MyFriends);
    ScreensManager::instance->previousScreen = ScreenName::MainMenu; // the close button needs a screen to return to
    ASSERT_TRUE(StepUntil([&] { return Rows().size() == 1; }));
    Ask("/admin/lines", {{"delay", "60000"}}); // ms; the server doesn't answer during this test
    Rows()[0]->OnClick_ViewProfile();
    Step();
    EXPECT_TRUE(ScreensManager::instance->isLoadingOpened);

    const Vector2 closeButton = UiRect::On(*panel->Find("Close"))->ScreenRect().Centre();
    for (const Touch::Phase phase : {Touch::Phase::Began, Touch::Phase::Ended}) {
        Input::SimulateTouch(0, phase, closeButton);
        Step();
    }
    EXPECT_FALSE(ScreensManager::instance->isLoadingOpened);
    Step(40, 0.5f); // 20 s, so the request would time out
    EXPECT_FALSE(screen->isActive);
    EXPECT_FALSE(PopupManager::instance->isActive()) << "no message about the cancelled request may follow";
}

// If the row still had the button ADD, the player could only accept the request, but not decline it.
TEST_F(FriendsTest, FriendRequestThatArrivesBehindAProfileCardIsShownInTheList) {
    AddFriends(2);
    OpenScreen(FriendsListType::FindFriends);
    PlayerList().UpdateSearchText("Zoë");
    SwitchListTo(FriendsListType::SearchList);
    ASSERT_TRUE(StepUntil([&] { return Rows().size() == 1; }));
    ASSERT_TRUE(OpenProfileOf(*Rows()[0]));

    ReceiveStatus(ListedPlayers().front(), Status::RequestReceived);
    ASSERT_TRUE(CloseProfile());

    EXPECT_TRUE(Rows()[0]->object.Find("Request")->IsActive());
    EXPECT_FALSE(Rows()[0]->object.Find("Add")->IsActive());
}

TEST_F(FriendsTest, InvitationIsShownInTheSearchResultsUntilItEnds) {
    AddFriends(2);
    OpenScreen(FriendsListType::FindFriends);
    PlayerList().UpdateSearchText("Zoë");
    SwitchListTo(FriendsListType::SearchList);
    ASSERT_TRUE(StepUntil([&] { return Rows().size() == 1; }));
    const FriendInfo player = ListedPlayers().front();

    ReceiveInvitation(player, Status::Receive_Invite, "OPEN");
    EXPECT_EQ(ListedPlayers().front().connection_status, Status::Receive_Invite);
    EXPECT_TRUE(Rows()[0]->object.Find("Invitation")->IsActive());
    ReceiveInvitation(player, Status::Invitation_Rejected, "OPEN");
    EXPECT_EQ(ListedPlayers().front().connection_status, player.connection_status);
    EXPECT_FALSE(Rows()[0]->object.Find("Invitation")->IsActive());
}

TEST_F(FriendsTest, NotificationsThatAreOutOfDateAreNotShown) {
    AddFriends(3);
    OpenScreen(FriendsListType::MyFriends);
    const std::vector<FriendInfo> friends = ListedPlayers();
    const SceneObject* notificationCard = GameManager::instance->object.Find("Overlay/FriendNews");

    // While a message box is open, notifications have to wait. Meanwhile, all of them become out of date.
    ShowMessageBox("Are you there?", "ALERT", "YES");
    ReceiveChatMessage(friends[0], "Race?");
    ReceiveInvitation(friends[1], Status::Receive_Invite, "CLOSED");
    ReceiveInvitation(friends[2], Status::Receive_Invite, "UNKNOWN");     // the server doesn't know this room
    screen->OnClickChatButton(friends[0]);                                // the player reads the chat message
    ReceiveInvitation(friends[1], Status::Invitation_Rejected, "CLOSED"); // the invitation has ended
    ASSERT_TRUE(CloseConnectionsAndWaitUntil([&] { return !client->isFriendsSocketActive; }));
    ASSERT_TRUE(StepUntil([&] { return client->isFriendsSocketActive; }));

    // After reconnecting, the client asks the server for the current invitations. The server answers requests in their order. So when this request
    // is answered, the client's own request has been answered, too.
    bool isAnswered = false;
    client->GetFriendsList<FriendInfo>("notifications", [&](const Friends_ListData<FriendInfo>&) { isAnswered = true; }, {}, {0});
    ASSERT_TRUE(StepUntil([&] { return isAnswered; }));

    // The message box closes, but no notification appears.
    PopupManager::instance->OnClick_Yes();
    Step(40, 0.05f); // 2 s
    EXPECT_FALSE(notificationCard->IsActive());
}

TEST_F(FriendsTest, RejectingAnInvitationClosesItsCard) {
    AddFriends(1);
    OpenScreen(FriendsListType::MyFriends);
    const SceneObject* notificationCard = GameManager::instance->object.Find("Overlay/FriendNews");
    ReceiveInvitation(ListedPlayers().front(), Status::Receive_Invite, "OPEN");
    EXPECT_TRUE(StepUntil([&] { return notificationCard->IsActive(); }));
    notificationCard->Get<FriendDetails>()->OnClick_InviteReject();

    // The card would close by itself after 4 s. At this frame length, these are 8000 frames, which take longer than 8 s of real time.
    constexpr float frameLength = 0.0005f; // s
    EXPECT_TRUE(StepUntil([&] { return !notificationCard->IsActive(); }, 8, frameLength));
}

TEST_F(FriendsTest, ChatMessageIsSentOnlyOnceIfTheReplyIsLate) {
    constexpr size_t oldMessageCount = 120, messagesPerPage = 50;
    AddFriends(1, oldMessageCount);
    OpenScreen(FriendsListType::Chat);
    const FriendInfo chatPartner = ListedPlayers().front();
    OpenChat(chatPartner);
    auto& chat = *panel->Find("Chat")->Get<ChatScreen>();
    EXPECT_EQ(LoadedMessages(chatPartner).size(), messagesPerPage);

    // The request times out before the server has answered.
    auto& inputField = *panel->Find("Chat/Write/Message")->Get<InputField>();
    const std::string text = "One <b>race</b>?";
    inputField.SetText(text);
    Ask("/admin/lines", {{"delay", "800"}}); // ms of real time
    chat.OnClick_SendMessageButton();
    Step(40, 0.5f); // 20 s of game time, which only take a moment in real time
    EXPECT_TRUE(PopupManager::instance->isActive());
    EXPECT_EQ(inputField.Text(), text);

    // Wait 2 s of real time, until the delayed message has reached the server. The client loads this message after reconnecting, and must not
    // send it again when the player retries.
    StepUntil([] { return false; }, 2);
    Ask("/admin/reset", {});
    ASSERT_TRUE(CloseConnectionsAndWaitUntil([&] { return !client->isFriendsSocketActive; }));
    const auto hasLoadedNewMessage = [&] {
        const std::vector<ChatMessageDetails> messages = LoadedMessages(chatPartner);
        return messages.size() == messagesPerPage + 1 && messages.front().m == text;
    };
    ASSERT_TRUE(StepUntil(hasLoadedNewMessage));
    PopupManager::instance->object.Find("Panel/Buttons/Yes")->Get<CustomButton>()->OnClick();
    ASSERT_TRUE(StepUntil([&] { return inputField.Text().empty(); }));

    // The new message has shifted the server's list by one. The older pages must still follow without gaps or duplicates.
    for (int page = 0; page < 2; ++page) {
        chat.GetNewLoadedChatData();
        WaitForLoading();
    }
    const std::vector<ChatMessageDetails> allMessages = LoadedMessages(chatPartner);
    ASSERT_EQ(allMessages.size(), oldMessageCount + 1);
    EXPECT_EQ(allMessages.front().m, text);
    for (size_t i = 1; i < allMessages.size(); ++i) {
        const size_t number = oldMessageCount + 1 - i; // the old messages are numbered, and the newest of them comes first
        EXPECT_TRUE(allMessages[i].m.ends_with(Join("(", number, ")"))) << allMessages[i].m;
    }
}

TEST_F(FriendsTest, PhraseIsSentFromTheMenu) {
    AddFriends(2);
    GameDataManager::instance->chatMessages = {"Good luck!", "Well driven!"};
    OpenScreen(FriendsListType::Chat);
    const FriendInfo chatPartner = ListedPlayers().front();
    OpenChat(chatPartner);
    auto& phrasesMenu = *panel->Find("Chat/Write/Phrases")->Get<DropDown>();
    phrasesMenu.SetValue(2); // the second phrase; 0 is the title of the menu
    WaitForLoading();
    EXPECT_EQ(phrasesMenu.Value(), 0);
    ASSERT_EQ(LoadedMessages(chatPartner).size(), 1u);
    EXPECT_EQ(LoadedMessages(chatPartner).front().m, "Well driven!");

    // The backend returns the chat as the friend sees it.
    const Value friendsView = Ask("/admin/chat", {{"name", "Ann"}, {"friend", std::to_string(chatPartner.user_id)}});
    EXPECT_EQ(friendsView["data"][0]["m"].ToText(), "Well driven!");
    EXPECT_EQ(friendsView["data"][0]["mine"].ToInt(), 0);
}

TEST_F(FriendsTest, NewFriendsAppearAfterReconnecting) {
    AddFriends(2);
    OpenScreen(FriendsListType::Chat);
    EXPECT_EQ(ListedPlayers().size(), 2u);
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
        {.requestedState = State::Show, .resultingState = State::Show},
        {.requestedState = State::Enable, .resultingState = State::Show}, // the button is still shown, so nothing changes
        {.requestedState = State::Disable, .resultingState = State::Disable},
        {.requestedState = State::Hide, .resultingState = State::Hide},
        {.requestedState = State::Disable, .resultingState = State::Hide}, // the button is still hidden, so nothing changes
        {.requestedState = State::Enable, .resultingState = State::Enable},
    };
    for (const auto& step : steps) {
        friendsButton.SetToggleIconState(step.requestedState);
        EXPECT_EQ(friendsButton.ToggleIconState(), step.resultingState) << int(step.requestedState);
    }

    // The badge shows the number of notifications, if there are any.
    friendsButton.SetToggleIconState(State::Show);
    const SceneObject* countBadge = friendsButton.object.Find("Count");
    GameManager::instance->SetFriendNotiCount(3);
    EXPECT_TRUE(countBadge->IsActive());
    GameManager::instance->SetFriendNotiCount(0);
    EXPECT_FALSE(countBadge->IsActive());

    // The mark is visible until the client has reconnected.
    const SceneObject* offlineMark = friendsButton.object.Find("Offline");
    ASSERT_TRUE(CloseConnectionsAndWaitUntil([&] { return offlineMark->IsActive(); }));
    ASSERT_TRUE(StepUntil([&] { return !offlineMark->IsActive(); }));
}

} // namespace zento
