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

using Type = FriendsListType;
using Status = FriendConnectionStatus;

class FriendsTest : public LandingWorld {
public:
    FriendsScreen* screen = nullptr;
    SceneObject* panel = nullptr;

    void Befriend(int count, int messages) {
        Ask("/admin/friends", {{"name", "Ann"}, {"count", std::to_string(count)}, {"messages", std::to_string(messages)}});
    }
    void Open(int tab) {
        ScreensManager::instance->ShowScreen(ScreenName::FriendsScreen, {Vector3{100, 100, 0}, tab});
        screen = FindScreen<FriendsScreen>(ScreenName::FriendsScreen);
        panel = screen->object.Find("Body/Panel");
        Settle();
    }
    void Settle() {
        EXPECT_TRUE(StepUntil([] { return !ScreensManager::instance->isLoadingOpened; }));
    }
    FriendsListPanel& Players() { return *panel->Find("Lists/Players")->Get<FriendsListPanel>(); }
    std::vector<FriendInfo> Listed() {
        struct Cell : ICell {
            FriendInfo info;
            void ConfigureCell(int, const Parameter& entry, Action) override { info = **entry.Get<std::shared_ptr<FriendInfo>>(); }
        } cell;
        std::vector<FriendInfo> all;
        for (int i = 0; i < Players().GetItemCount(); ++i) {
            Players().SetCellData(cell, i);
            all.push_back(cell.info);
        }
        return all;
    }
    Friends_ListData<ChatMessageDetails> Chat(int friendNumber) {
        Friends_ListData<ChatMessageDetails> chat;
        screen->GetChat(friendNumber, chat);
        return chat;
    }
};

TEST_F(FriendsTest, ListsAllFriendsPageByPageAndFollowsTheNews) {
    Befriend(45, 0);
    Open(0);
    auto& pages = *Players().object.Find("Items")->Get<PaginatedResueScrollList>();
    for (int page = 0; page < 3; ++page) {
        pages.FetchContentToRight();
        Settle();
        Step(10);
    }
    const std::vector<FriendInfo> friends = Listed();
    std::set<int> numbers;
    for (const FriendInfo& info : friends) numbers.insert(info.user_id);
    EXPECT_EQ(friends.size(), 45u);
    EXPECT_EQ(numbers.size(), 45u);

    const struct {
        const char* what;
        Status status;
        int isBlocked;
        size_t friends, blocked; // afterwards
    } news[] = {{"blocked", Status::None, 1, 44, 1},
                {"with that his invitation is over", Status::Invitation_Rejected, 1, 44, 1},
                {"no friend any more", Status::None, 0, 44, 0},
                {"friend again", Status::Friend, 0, 45, 0}};
    const auto countIn = [&](Type list) {
        Players().OnEnable_Custom(list);
        Settle();
        return Listed().size();
    };
    countIn(Type::BlockedList);
    for (const auto& [what, status, isBlocked, friendCount, blockedCount] : news) {
        FriendInfo info = friends[3];
        info.connection_status = status;
        info.is_b = isBlocked;
        GameManager::instance->AddToNotificationsList(info);
        EXPECT_EQ(countIn(Type::MyFriends), friendCount) << what;
        EXPECT_EQ(countIn(Type::BlockedList), blockedCount) << what;
    }

    // Somebody may ask to be a friend and invite to a race at once; the invitation comes first.
    countIn(Type::Notifications);
    for (const Status status : {Status::RequestReceived, Status::Receive_Invite}) {
        FriendInfo info = friends[5];
        info.connection_status = status;
        GameManager::instance->AddToNotificationsList(info);
    }
    ASSERT_EQ(Listed().size(), 2u);
    EXPECT_EQ(Listed().front().connection_status, Status::Receive_Invite);
}

TEST_F(FriendsTest, TheCardOfAPlayerIsAboutThatPlayerWhateverTheListDoes) {
    Befriend(3, 0);
    Open(int(Type::MyFriends));
    const std::vector<FriendInfo> friends = Listed();
    const auto rows = [&] { return Players().object.Find("Items/Viewport/Content")->GetAllInChildren<FriendDetails>(); };
    ASSERT_TRUE(StepUntil([&] { return rows().size() == 3; }));
    const auto card = [] { return FindScreen<Opponent_playerInfo>(ScreenName::OpponentProfileInfoPopup); };
    rows()[1]->OnClick_ViewProfile();
    ASSERT_TRUE(StepUntil([&] { return card() && card()->isActive; }));
    const int shown = card()->info.user_id;

    FriendInfo gone = shown == friends[0].user_id ? friends[1] : friends[0];
    gone.connection_status = Status::None;
    GameManager::instance->AddToNotificationsList(gone);
    Players().RefreshUI(); // the rows move up
    card()->OnClick_Block_Or_Unblock();
    Settle();
    EXPECT_EQ(card()->info.is_b, 1);
    ScreensManager::instance->ManualDeviceBack();
    ASSERT_TRUE(StepUntil([&] { return !card()->isActive; }));
    Players().OnEnable_Custom(Type::BlockedList);
    Settle();
    ASSERT_EQ(Listed().size(), 1u);
    EXPECT_EQ(Listed().front().user_id, shown);

    // The cross works through the loading cover, and nobody is told of a request that they have turned away from.
    Players().OnEnable_Custom(Type::MyFriends);
    Settle();
    Ask("/admin/lines", {{"delay", "60000"}});
    rows()[0]->OnClick_ViewProfile();
    Step();
    EXPECT_TRUE(ScreensManager::instance->isLoadingOpened);
    const Rect cross = UiRect::On(*panel->Find("Close"))->ScreenRect();
    for (const Touch::Phase phase : {Touch::Phase::Began, Touch::Phase::Ended}) {
        Input::SimulateTouch(0, phase, {cross.x + cross.width / 2, cross.y + cross.height / 2});
        Step();
    }
    EXPECT_FALSE(ScreensManager::instance->isLoadingOpened);
    Step(40, 0.5f);
    EXPECT_FALSE(screen->isActive);
    EXPECT_FALSE(PopupManager::instance->isActive());
}

// ADD would answer it, and did so by declining.
TEST_F(FriendsTest, ARequestThatCameUnderACardIsInTheListAfterIt) {
    Befriend(2, 0);
    Open(int(Type::FindFriends));
    Players().UpdateSearchText("Zoë");
    Players().OnEnable_Custom(Type::SearchList);
    Settle();
    const auto rows = [&] { return Players().object.Find("Items/Viewport/Content")->GetAllInChildren<FriendDetails>(); };
    ASSERT_TRUE(StepUntil([&] { return rows().size() == 1; }));
    const auto card = [] { return FindScreen<Opponent_playerInfo>(ScreenName::OpponentProfileInfoPopup); };
    rows()[0]->OnClick_ViewProfile();
    ASSERT_TRUE(StepUntil([&] { return card() && card()->isActive; }));
    FriendInfo request = Listed().front();
    request.connection_status = Status::RequestReceived;
    GameManager::instance->AddToNotificationsList(request);
    ScreensManager::instance->ManualDeviceBack();
    ASSERT_TRUE(StepUntil([&] { return !card()->isActive; }));
    EXPECT_TRUE(rows()[0]->object.Find("Request")->IsActive());
    EXPECT_FALSE(rows()[0]->object.Find("Add")->IsActive());
}

TEST_F(FriendsTest, ShowsNoCardForNewsThatAreOverMeanwhile) {
    Befriend(3, 0);
    Open(int(Type::MyFriends));
    const std::vector<FriendInfo> friends = Listed();
    const auto news = [&](size_t by, Status status, const char* room, const char* message = "") {
        FriendInfo info = friends[by];
        info.connection_status = status;
        info.roomid = room;
        info.msg = message;
        if (*message) info.msg_type = Friend_Message_Types::ChatMessage;
        GameManager::instance->AddToNotificationsList(info);
    };
    const SceneObject* card = GameManager::instance->object.Find("Overlay/FriendNews");
    ShowMessageBox("Are you there?", "ALERT", "YES");
    news(0, Status::Friend, "", "Race?");
    news(1, Status::Receive_Invite, "CLOSED");
    news(2, Status::Receive_Invite, "UNKNOWN"); // to the server, when the line is back
    screen->OnClickChatButton(friends[0]);
    news(1, Status::Invitation_Rejected, "CLOSED");
    ASSERT_TRUE(CutLines([&] { return !client->isFriendsSocketActive; }));
    ASSERT_TRUE(StepUntil([&] { return client->isFriendsSocketActive; }));
    bool isAnswered = false; // as is before it what the game has asked about them
    client->GetFriendsList<FriendInfo>("notifications", [&](const Friends_ListData<FriendInfo>&) { isAnswered = true; }, {}, {0});
    ASSERT_TRUE(StepUntil([&] { return isAnswered; }));
    PopupManager::instance->OnClick_Yes();
    Step(40, 0.05f);
    EXPECT_FALSE(card->IsActive());
    news(1, Status::Receive_Invite, "OPEN");
    EXPECT_TRUE(StepUntil([&] { return card->IsActive(); }));
    card->Get<FriendDetails>()->OnClick_InviteReject();
    EXPECT_TRUE(StepUntil([&] { return !card->IsActive(); }, 8, 0.0005f)); // before its time is up: 4 s, which are 8000 frames
}

TEST_F(FriendsTest, SendsAMessageOnceThoughItsAnswerIsLost) {
    Befriend(1, 120);
    Open(int(Type::Chat));
    const FriendInfo ben = Listed().front();
    screen->OnClickChatButton(ben);
    Settle();
    auto& chat = *panel->Find("Chat")->Get<ChatScreen>();
    EXPECT_EQ(Chat(ben.user_id).data.size(), 50u);

    auto& input = *panel->Find("Chat/Write/Message")->Get<InputField>();
    const std::string text = "One <b>race</b>?";
    input.SetText(text);
    Ask("/admin/lines", {{"delay", "800"}});
    chat.OnClick_SendMessageButton();
    Step(40, 0.5f); // nobody waits so long
    EXPECT_TRUE(PopupManager::instance->isActive());
    EXPECT_EQ(input.Text(), text);
    StepUntil([] { return false; }, 2);
    Ask("/admin/reset", {});
    ASSERT_TRUE(CutLines([&] { return !client->isFriendsSocketActive; })); // and then it stands above what was there
    ASSERT_TRUE(StepUntil([&] { return Chat(ben.user_id).data.size() == 51 && Chat(ben.user_id).data.front().m == text; }));
    PopupManager::instance->object.Find("Panel/Buttons/Yes")->Get<CustomButton>()->OnClick();
    ASSERT_TRUE(StepUntil([&] { return input.Text().empty(); }));

    // Older pages follow without a gap or a double, though the list has shifted meanwhile.
    for (int page = 0; page < 2; ++page) {
        chat.GetNewLoadedChatData();
        Settle();
    }
    const std::vector<ChatMessageDetails> all = Chat(ben.user_id).data;
    ASSERT_EQ(all.size(), 121u);
    EXPECT_EQ(all.front().m, text);
    for (size_t i = 1; i < all.size(); ++i) EXPECT_TRUE(all[i].m.ends_with("(" + std::to_string(121 - i) + ")")) << all[i].m;
}

TEST_F(FriendsTest, OffersPhrasesAndCatchesUpAfterALostLine) {
    Befriend(2, 0);
    GameDataManager::instance->chatMessages = {"Good luck!", "Well driven!"};
    Open(int(Type::Chat));
    const FriendInfo ben = Listed().front();
    screen->OnClickChatButton(ben);
    Settle();
    auto& phrases = *panel->Find("Chat/Write/Phrases")->Get<DropDown>();
    phrases.SetValue(2);
    Settle();
    EXPECT_EQ(phrases.Value(), 0);
    ASSERT_EQ(Chat(ben.user_id).data.size(), 1u);
    EXPECT_EQ(Chat(ben.user_id).data.front().m, "Well driven!");
    const Value held = Ask("/admin/chat", {{"name", "Ann"}, {"friend", std::to_string(ben.user_id)}});
    EXPECT_EQ(held["data"][0]["m"].ToText(), "Well driven!");
    EXPECT_EQ(held["data"][0]["mine"].ToInt(), 0) << "as the friend sees it";

    screen->OnClickChatCloseButton();
    ASSERT_TRUE(CutLines([&] { return !client->isFriendsSocketActive; }));
    Befriend(1, 0);
    EXPECT_TRUE(StepUntil([&] { return Listed().size() == 3; }));
}

TEST_F(FriendsTest, FloatsOverTheMenusOnly) {
    FriendsConnectFloatingScript& floater = *ScreensManager::instance->friendsConnectFloaterIconScript;
    floater.Show(true);
    using State = FloaterIconState;
    const struct {
        State set, then;
    } steps[] = {{State::Show, State::Show}, {State::Enable, State::Show},  {State::Disable, State::Disable},
                 {State::Hide, State::Hide}, {State::Disable, State::Hide}, {State::Enable, State::Enable}};
    for (const auto& [set, then] : steps) {
        floater.SetToggleIconState(set);
        EXPECT_EQ(floater.ToggleIconState(), then) << int(set);
    }
    floater.SetToggleIconState(State::Show);
    const SceneObject* count = floater.object.Find("Count");
    for (const int news : {3, 0}) {
        GameManager::instance->SetFriendNotiCount(news);
        EXPECT_EQ(count->IsActive(), news > 0);
    }
    const SceneObject* offline = floater.object.Find("Offline");
    ASSERT_TRUE(CutLines([&] { return offline->IsActive(); }));
    ASSERT_TRUE(StepUntil([&] { return !offline->IsActive(); }));
}

} // namespace zento
