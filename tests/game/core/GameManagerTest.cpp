/*
 * Drives a GameManager through the tasks that it has outside the race itself: presets for the game
 * mode, the ping display, toasts, review requests, friend notifications and garage pictures. The
 * manager is instantiated from a small JSON template whose children stand in for the real
 * interface, and the tests read those children to see what the player would see. Timed behaviour
 * is advanced in fixed steps with Wait(), and the current screen of the ScreensManager decides
 * whether a card or request may appear. Pictures and review prompts go to recording doubles.
 */
#include "game/core/GameManager.h"

#include "engine/device/Device.h"
#include "engine/object/Template.h"
#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "engine/ui/UiRect.h"
#include "game/core/ManageScenes.h"
#include "game/core/ui/ScreensManager.h"
#include "game/menus/PropsRotation.h"
#include "game/online/OnlineServices.h"
#include "game/social/FriendDetails.h"
#include "tests/support/TestWorld.h"

#include <ctime>

namespace zento {

// Records the friend notifications that the card shows.
struct TestNotificationCard : FriendDetails {
    std::vector<std::pair<int, Friend_Message_Types>> shownNotifications; // user IDs and kinds of the notifications
    void NotificationReceived(const FriendInfo&) override {}
    void Notification_ConfigureCell(const FriendInfo& info) override { shownNotifications.emplace_back(info.user_id, info.msg_type); }
};
// Makes the type known by name, so that the JSON template below can create the card. This static
// object is initialised before the tests run.
static const RegisterComponent<TestNotificationCard> testNotificationCard("TestNotificationCard");

// Stores the requests for pictures, so that a test can answer them.
struct TestPictureServer : NetworkManager {
    struct Request {
        std::string url;
        TextureDone callback;
    };
    std::vector<Request> requests;
    // The callback is kept and not called, so a test decides when the picture arrives and whether
    // the download fails. Several callers can thus wait for the same picture.
    void GetTexture(const std::string& url, TextureDone callback, bool) override { requests.push_back({url, std::move(callback)}); }
    void RegisterTimeOutErrorCallbacks(Action, Action) override {}
    RoutineHandle GetApiData(const std::string&, FormFields, Response, Options) override { return {}; }
    void UploadAFile(const std::string&, const std::string&, const std::string&, const std::string&, std::function<void(bool)>) override {}
};

struct TestReviewScreen : Screen_Base {
    int showCount = 0;
    // Replaces the inherited behaviour with nothing, so the test registers the screen itself.
    void Created() override {}
    void Show() override { ++showCount; }
};

class GameManagerTest : public TestWorld {
protected:
    // Not const, because the review test destroys the manager and creates another one.
    GameManager* manager = nullptr;

    GameManagerTest() {
        AssetFiles::SetBuiltInFolder("build/content/files");
        // These are static and could still hold the scene of an earlier test, so they are set
        // before the manager is created.
        ManageScenes::CurrentScene = ManageScenes::PreviousScene = Scenes::Skydashrs_X;
        manager = MakeManager();
        Step();
    }
    ~GameManagerTest() override { Device::OverrideInfo({}); }

    // Builds the manager together with its interface. A field such as "pingImage" names a child,
    // and the field's type decides which component of it is used, so three fields can refer to
    // "Ping". The children start inactive, so an active one must have been shown by the manager.
    static GameManager* MakeManager() {
        constexpr const char* json = R"({
            "name": "GameManager",
            "components": [{
                "type": "GameManager",
                "pingBgObj": "Ping", "pingImage": "Ping", "pingValueText": "Ping",
                "toastBGObj": "Toast", "toastMsgText": "Toast",
                "notify_FriendInfoTab": "News", "notify_FriendInfoTabRect": "News"
            }],
            "children": [
                {"name": "Ping", "active": false, "components": [{"type": "Picture"}, {"type": "Label"}]},
                {"name": "Toast", "active": false, "components": [{"type": "Label"}]},
                {"name": "News", "active": false, "components": [{"type": "UiRect", "position": [0, 100]}, {"type": "TestNotificationCard"}]}
            ]
        })";
        SceneObject* object = Template::FromJson(json, "the game manager of a test")->Instantiate();
        // Null if the template can't be instantiated.
        return object ? object->Get<GameManager>() : nullptr;
    }
    ScreensManager& MakeScreensManager() {
        ScreensManager& screens = World::CreateObject("Screens").Add<ScreensManager>();
        Step(); // it starts now, while there are no screens
        return screens;
    }
    // The name must be one of the template's children, because the result is dereferenced without
    // a check.
    SceneObject& Find(const char* name) { return *manager->object.Find(name); }
    // The additional step makes up for the fraction that the conversion to int cuts off, so at
    // least the requested time passes. Wait(1) takes about 21 steps of 0.05 s, which is 1.05 s.
    void Wait(float seconds) { Step(int(seconds / 0.05f) + 1, 0.05f); }
};

TEST_F(GameManagerTest, RaceSettingsFollowTheGameMode) {
    const struct {
        GameMode mode;
        SinglePlayerMode singlePlayerMode; // only matters if the mode is SINGLERACE
        bool isMultiplayer, isFreeRoam;
    } cases[] = {
        {.mode = GameMode::QUICKRACE, .singlePlayerMode = SinglePlayerMode::FreeRoam, .isMultiplayer = true, .isFreeRoam = false},
        {.mode = GameMode::ELIMINATION, .singlePlayerMode = SinglePlayerMode::Training, .isMultiplayer = true, .isFreeRoam = false},
        {.mode = GameMode::SINGLERACE, .singlePlayerMode = SinglePlayerMode::Training, .isMultiplayer = false, .isFreeRoam = false},
        {.mode = GameMode::SINGLERACE, .singlePlayerMode = SinglePlayerMode::FreeRoam, .isMultiplayer = false, .isFreeRoam = true},
        {.mode = GameMode::SINGLERACE, .singlePlayerMode = SinglePlayerMode::Story, .isMultiplayer = false, .isFreeRoam = false},
        {.mode = GameMode(9), .singlePlayerMode = SinglePlayerMode::FreeRoam, .isMultiplayer = false, .isFreeRoam = false}, // an invalid mode
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(Join("mode ", int(test.mode), ", single-player mode ", int(test.singlePlayerMode)));
        GameManager::_gameMode = test.mode;
        manager->singlePlayerMode = int(test.singlePlayerMode);
        // The flags are derived once and don't follow the mode by themselves, so this is called
        // after each change. The later cases also show that flags set by earlier ones are cleared
        // again.
        manager->SetGameModePresets();
        EXPECT_EQ(manager->Is_Multiplayer, test.isMultiplayer);
        EXPECT_EQ(manager->Enable_BodyDamage, test.isMultiplayer); // cars are only damaged in multiplayer races
        EXPECT_EQ(manager->Enable_TyreDamage, test.isMultiplayer);
        EXPECT_EQ(manager->isFreeRoamRace, test.isFreeRoam);
    }
    // The mode is static and outlives the manager of this test.
    GameManager::_gameMode = GameMode::QUICKRACE; // as before the test
}

TEST_F(GameManagerTest, TracksOfTheCityComeFirstInTheListOfAllTracks) {
    constexpr int cityTrackCount = 4;
    manager->trackID = 2;
    manager->map_name = "CITY";
    // The city is the first map, so the index within the map is also the index in the whole list.
    // For the other map below, the four tracks of the city are added: 4 + 2 = 6.
    EXPECT_EQ(manager->FindTrackID(), 2);
    manager->map_name = "city"; // names are case-sensitive, so this isn't the city
    EXPECT_EQ(manager->FindTrackID(), cityTrackCount + 2);
}

TEST_F(GameManagerTest, NegativeCountOfFriendNotificationsIsIgnored) {
    std::vector<int> reportedCounts;
    manager->OnFriendNotificationCountChange.Add([&](int count) { reportedCounts.push_back(count); });
    // Zero is a valid count and must be reported, since it tells the listeners that no
    // notifications are left. Just the -1 is dropped.
    for (const int count : {3, -1, 0}) manager->SetFriendNotiCount(count);
    EXPECT_EQ(reportedCounts, (std::vector<int>{3, 0}));
}

TEST_F(GameManagerTest, SecondGameManagerIsRemoved) {
    // A Ref notices when its object is destroyed, which a plain pointer wouldn't. The second
    // manager must already be gone when MakeManager() returns, because no step follows.
    const Ref<GameManager> secondManager = MakeManager(); // happens each time the landing scene is loaded again
    EXPECT_FALSE(secondManager);
    EXPECT_EQ(GameManager::instance.Get(), manager);
}

TEST_F(GameManagerTest, SceneryOfTheMainMenuIsFoundWhileItIsHidden) {
    EXPECT_EQ(manager->landingSetGO(), nullptr);
    SceneObject& scenery = World::CreateObject("Quay");
    scenery.Add<PropsRotation>(); // only the scenery of the main menu has this component
    // The lookup must include inactive objects, which is the point of this test.
    scenery.SetActive(false);
    EXPECT_EQ(manager->landingSetGO(), &scenery);
}

TEST_F(GameManagerTest, TabletsAreRecognisedByTheSizeAndShapeOfTheirScreen) {
    const struct {
        int width, height; // pixels
        float diagonalInches;
        bool isTablet;
    } cases[] = {
        {.width = 2048, .height = 1536, .diagonalInches = 9.7f, .isTablet = true},
        {.width = 1536, .height = 2048, .diagonalInches = 9.7f, .isTablet = true},
        {.width = 2400, .height = 1080, .diagonalInches = 6.7f, .isTablet = false}, // too narrow
        {.width = 1280, .height = 800, .diagonalInches = 6, .isTablet = false},     // too small
    };
    for (const auto& test : cases) {
        DeviceInfo device;
        device.width = test.width;
        device.height = test.height;
        // Derives the pixel density that belongs to the given diagonal. 2048 x 1536 pixels have a
        // diagonal of 2560 pixels, so 9.7 inches give about 264 dots per inch.
        device.dotsPerInch = std::hypot(float(test.width), float(test.height)) / test.diagonalInches;
        Device::OverrideInfo(device);
        EXPECT_EQ(manager->GetDeviceType(), test.isTablet) << test.width << "x" << test.height;
    }
}

TEST_F(GameManagerTest, PingIsShownWithItsColour) {
    manager->ShowPing(true);
    EXPECT_TRUE(Find("Ping").IsActive());
    // A dash is shown until the first value arrives.
    EXPECT_EQ(Find("Ping").Get<Label>()->Text(), "-");

    // The colour is green below 150 ms, yellow below 400 ms, and red above. Within each of these ranges, the bar gets shorter in four equal steps
    // while the ping rises. The red range ends at 700 ms.
    const Colour red{1, 0, 0, 0.28f}, yellow{1, 0.9215686f, 0.0156863f, 0.28f}, green{0, 1, 0, 0.28f};
    // The yellow range has steps of 250 / 4 = 62.5 ms. A ping of 200 ms is 50 ms above its start
    // and thus in the first step. Green has steps of 37.5 ms, so 100 ms is in the third. Red has
    // steps of 75 ms, so 500 ms, which is 100 ms above its start, is in the second.
    constexpr float firstStep = 1, secondStep = 0.722f, thirdStep = 0.5f;
    const struct {
        // The manager gets seconds but shows milliseconds. Negative values count as 0.
        float ping; // s
        Colour colour;
        float fillAmount;
        const char* text;
    } cases[] = {
        {.ping = 0.2f, .colour = yellow, .fillAmount = firstStep, .text = "200 ms"},
        {.ping = 0.1f, .colour = green, .fillAmount = thirdStep, .text = "100 ms"},
        {.ping = 0.5f, .colour = red, .fillAmount = secondStep, .text = "500 ms"},
        {.ping = 0.9f, .colour = red, .fillAmount = 1, .text = "900 ms"}, // above all ranges
        {.ping = 15, .colour = red, .fillAmount = 1, .text = ""},         // the connection is lost
        {.ping = -1, .colour = green, .fillAmount = firstStep, .text = "0 ms"},
    };
    const Picture& bar = *Find("Ping").Get<Picture>();
    const Label& label = *Find("Ping").Get<Label>();
    for (const auto& test : cases) {
        manager->FillPingValue(test.ping);
        EXPECT_FLOAT_EQ(bar.FillAmount(), test.fillAmount) << test.ping;
        // The green component alone identifies the colour: 0 for red, about 0.92 for yellow and 1
        // for green.
        EXPECT_FLOAT_EQ(bar.GetColour().g, test.colour.g) << test.ping;
        EXPECT_FLOAT_EQ(bar.GetColour().a, test.colour.a) << test.ping;
        EXPECT_EQ(label.Text(), test.text);
    }
}

// A toast is visible for 2 s.
TEST_F(GameManagerTest, NewToastReplacesTheOldOneAndContentErrorsAreShownOnce) {
    manager->ShowToastMessage("first");
    Wait(1.5f);
    // Appears after about 1.5 s, so it must restart the time. With the timer of the first toast,
    // it would disappear after half a second.
    manager->ShowAddressableException("second");
    // Further content errors are ignored and don't replace the text of the first one.
    manager->ShowAddressableException("not shown");
    Wait(1.5f);
    EXPECT_TRUE(Find("Toast").IsActive()) << "the first toast would have disappeared by now, but not the second one";
    EXPECT_EQ(Find("Toast").Get<Label>()->Text(), "second");
    Wait(0.6f); // 2.1 s after the second toast appeared
    EXPECT_FALSE(Find("Toast").IsActive());
}

TEST_F(GameManagerTest, PlayerIsAskedForAReviewAfterThreeLaunchesOrWins) {
    ScreensManager& screens = MakeScreensManager();
    TestReviewScreen& reviewScreen = World::CreateObject("Rating").Add<TestReviewScreen>();
    screens.RegisterScreen(ScreenName::RateUsNowScreen, &reviewScreen);
    const auto daysAgo = [](int days) {
        // The time is stored as text, in seconds since 1970.
        constexpr int64_t secondsPerDay = 86400;
        return std::to_string(int64_t(std::time(nullptr)) - days * secondsPerDay);
    };

    const struct {
        const char* description;
        int previousLaunches = 0, wins = 0;
        bool mayAsk = true;      // false if the player doesn't want to be asked
        std::string lastRequest; // when the player was last asked; empty if never
        int requestCount;        // how often the player is asked now
    } cases[] = {
        {.description = "second launch", .previousLaunches = 1, .requestCount = 0},
        {.description = "third launch", .previousLaunches = 2, .requestCount = 1},
        {.description = "the player doesn't want to be asked", .previousLaunches = 2, .mayAsk = false, .requestCount = 0},
        {.description = "three wins", .wins = 3, .requestCount = 1},
        {.description = "asked less than 45 days ago", .wins = 3, .lastRequest = daysAgo(40), .requestCount = 0},
        {.description = "asked more than 45 days ago", .wins = 3, .lastRequest = daysAgo(50), .requestCount = 1},
        {.description = "the time of the last request is invalid", .wins = 3, .lastRequest = "soon", .requestCount = 1},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(test.description);
        // A launch is counted once per manager, so each case needs a new one. The old manager must
        // be destroyed first, because a second one would be removed.
        World::DestroyNow(&manager->object);
        manager = MakeManager(); // as after a new launch
        // The preferences are set before InitializeReviewInfo() is called, which adds the current
        // launch. Two previous launches thus make this the third.
        Preferences::SetInt("LaunchCount", test.previousLaunches);
        Preferences::SetInt("WinCount", test.wins);
        Preferences::SetInt("ShouldAskForReview", test.mayAsk);
        Preferences::SetText("LastRateAndReviewClicked", test.lastRequest);
        reviewScreen.showCount = 0;
        // The review screen of the previous case may still be listed here.
        screens.activeScreens.clear();

        // The player is about to start a race.
        screens.currentScreen = ScreenName::MatchMakingScreen;
        // In the case "second launch", one launch was counted before, so the total must be 2. If
        // each of these calls counted, it would be 4 and the player would be asked.
        for (int i = 0; i < 3; ++i) manager->InitializeReviewInfo(); // must count as a single launch
        // Launches and wins are checked by separate methods. Both are called in each case, but at
        // most one request may result.
        manager->ShowReviewPopUpForAppLaunch();
        manager->ShowReviewPopUp();
        // The delay is over after this, so the current screen is the one thing that still holds
        // the request back.
        Wait(1.3f); // the player is asked after 1.2 s at the earliest
        EXPECT_EQ(reviewScreen.showCount, 0) << "the player must not be asked now";

        screens.currentScreen = ScreenName::MainMenu;
        Step();
        // The request wasn't dropped while the other screen was open. It is made in the first step
        // in the main menu.
        EXPECT_EQ(reviewScreen.showCount, test.requestCount);
    }
    // The last case started with three wins and led to a request, which resets the count.
    // Otherwise the same wins would count again.
    EXPECT_EQ(Preferences::GetInt("WinCount"), 0);
}

TEST_F(GameManagerTest, FirstReferralCodeIsKeptAndCanBeReadOnce) {
    manager->AddReferralsToTheList("refer", "ANNA");
    manager->AddReferralsToTheList("refer", "BEN");
    manager->AddReferralsToTheList("other", "X");
    // Asking for another screen finds nothing and must not use up the code.
    EXPECT_EQ(manager->CheckAndGetDeeplinkCode(ScreenName::PrivateRaceScreen), std::nullopt);
    EXPECT_EQ(manager->CheckAndGetDeeplinkCode(ScreenName::ReferralPopup), "ANNA");
    // Reading the code removes it, so the popup doesn't appear a second time for the same link.
    EXPECT_EQ(manager->CheckAndGetDeeplinkCode(ScreenName::ReferralPopup), std::nullopt);
}

class FriendNotificationsTest : public GameManagerTest {
protected:
    static constexpr float cardDuration = 5; // s; the card slides in, stays for 4 s, and slides out
    // The order of these members matters: the list of shown notifications is taken from the card.
    // The manager and its children already exist, because the base class is constructed first.
    ScreensManager& screens = MakeScreensManager();
    const SceneObject& card = Find("News");
    // User IDs and kinds of the notifications that the card has shown.
    const std::vector<std::pair<int, Friend_Message_Types>>& shownNotifications = card.Get<TestNotificationCard>()->shownNotifications;

    // A friend request and a chat message differ in two fields: the state of the connection and
    // the type of the message, which stays None for a request.
    void ReceiveNotification(int userId, FriendConnectionStatus status, Friend_Message_Types messageType = Friend_Message_Types::None) {
        FriendInfo info;
        info.user_id = userId;
        info.connection_status = status;
        info.msg_type = messageType;
        manager->AddToNotificationsList(info);
    }
    void ReceiveFriendRequest(int userId) { ReceiveNotification(userId, FriendConnectionStatus::RequestReceived); }
    void ReceiveChatMessage(int userId) { ReceiveNotification(userId, FriendConnectionStatus::Friend, Friend_Message_Types::ChatMessage); }
};

TEST_F(FriendNotificationsTest, CardShowsNotificationsOneByOneInTheMenus) {
    screens.currentScreen = ScreenName::CoinAnimationScreen;
    ReceiveFriendRequest(1);
    ReceiveFriendRequest(2);
    ReceiveNotification(3, FriendConnectionStatus::RequestSent); // isn't shown
    ReceiveChatMessage(2);                                       // replaces the friend request of this player
    Wait(1);
    // Four notifications came in, but two remain in the queue: the request of player 1 and the
    // chat message of player 2.
    EXPECT_TRUE(shownNotifications.empty()) << "the player must not be interrupted while the screen shows a reward";

    screens.currentScreen = ScreenName::MainMenu;
    Wait(1);
    EXPECT_EQ(shownNotifications.size(), 1u);
    // The template places the card at y = 100. It has finished sliding in after one second.
    EXPECT_FLOAT_EQ(card.Get<UiRect>()->AnchoredPosition().y, -120); // below the upper edge of the screen

    // By now the first card has gone and the second one has appeared without another call.
    Wait(cardDuration);
    ASSERT_EQ(shownNotifications.size(), 2u);
    EXPECT_EQ(shownNotifications[1], std::make_pair(2, Friend_Message_Types::ChatMessage));

    Wait(cardDuration);
    // The friend request of player 2 doesn't follow, because the chat message has taken its place.
    EXPECT_EQ(shownNotifications.size(), 2u);
    EXPECT_FALSE(card.IsActive());
}

TEST_F(FriendNotificationsTest, OnlyChatMessagesAreStillShownAfterARace) {
    screens.currentScreen = ScreenName::MainMenu;
    ReceiveFriendRequest(4);
    ReceiveFriendRequest(5);
    ReceiveChatMessage(6);
    Wait(1);
    EXPECT_EQ(shownNotifications.size(), 1u); // the other two have to wait

    // At this moment, request 4 is on the card, while request 5 and message 6 are waiting.
    screens.currentScreen = ScreenName::MatchMakingScreen;
    Wait(1);
    EXPECT_FALSE(card.IsActive()) << "the card must disappear when the player leaves the menus";

    screens.currentScreen = ScreenName::MainMenu;
    Wait(1);
    ASSERT_EQ(shownNotifications.size(), 2u);
    // Request 5 was dropped during the absence, and the interrupted request 4 isn't repeated.
    // Message 6 is therefore the second one shown.
    EXPECT_EQ(shownNotifications[1].first, 6);
}

TEST_F(GameManagerTest, GaragePictureIsRequestedOnceForAllCallers) {
    TestPictureServer& server = World::CreateObject("Server").Add<TestPictureServer>();
    NetworkManager::instance = &server;
    // The key of a picture is appended to this address without a separator, so it has to end with
    // a slash.
    manager->UpdateProfilePicURL("http://pictures/");
    const SpriteAsset picture = Sprite::FromTexture(Texture::FromPixels({1, 1, {0xFFFFFFFFu}}));
    std::vector<std::string> calls; // the callbacks that were called, and their results
    // The name is copied into the callback, since the parameter no longer exists when the picture
    // arrives. The list is captured by reference so that all callbacks write to the same one.
    const auto recordCall = [&](const std::string& name) {
        return [&calls, name](bool isSuccess, const SpriteAsset&) { calls.push_back(name + (isSuccess ? ": loaded" : ": failed")); };
    };

    // These callers need the picture, but not any more when it arrives.
    SceneObject& unsubscribedCell = World::CreateObject("Unsubscribed");
    manager->GetSpriteFromServer_Garage("car", recordCall("unsubscribed"), &unsubscribedCell);
    // The caller that started the download leaves, but the download goes on for those who join
    // later.
    manager->UnSubscribeSpriteDownloadCompleteListener("car", &unsubscribedCell);
    SceneObject& destroyedCell = World::CreateObject("Destroyed");
    manager->GetSpriteFromServer_Garage("car", recordCall("destroyed"), &destroyedCell);
    // This caller never unsubscribes. Its callback must be dropped because the object passed with
    // it no longer exists.
    World::DestroyNow(&destroyedCell);

    // These callers get the same picture. One of them lets the game forget it, but this must not prevent the next callback.
    const auto forgetPicture = [&](bool, const SpriteAsset&) { manager->RemoveGarageSpritesKey("car"); };
    manager->GetSpriteFromServer_Garage("car", recordCall("first"), nullptr);
    // This callback removes the entry while the manager is still working through the callbacks of
    // that entry.
    manager->GetSpriteFromServer_Garage("car", forgetPicture, nullptr);
    manager->GetSpriteFromServer_Garage("car", recordCall("last"), nullptr);
    // Five callers have asked for the picture, and a single request was sent.
    ASSERT_EQ(server.requests.size(), 1u);
    EXPECT_EQ(server.requests[0].url, "http://pictures/car");
    server.requests[0].callback(true, picture);
    EXPECT_EQ(calls, (std::vector<std::string>{"first: loaded", "last: loaded"}));

    // The picture was forgotten, so it is requested again. This time, the download fails.
    calls.clear();
    manager->GetSpriteFromServer_Garage("car", recordCall("first"), nullptr);
    ASSERT_EQ(server.requests.size(), 2u);
    server.requests[1].callback(false, nullptr);
    // The failure is remembered. The server answers nothing here, so the callback must have been
    // called at once with the earlier result.
    manager->GetSpriteFromServer_Garage("car", recordCall("after the failure"), nullptr);
    EXPECT_EQ(calls, (std::vector<std::string>{"first: failed", "after the failure: failed"}));
}

TEST_F(GameManagerTest, OnlyRequestsForContentFilesGetTheQueryTag) {
    // The decision depends on the file type in the address: a JSON file gets the tag as its query,
    // and the address of a picture stays unchanged.
    EXPECT_EQ(GameManager::EditWebRequestURL("http://a/b.json"), "http://a/b.json?customQueryTag=customQueryValue");
    EXPECT_EQ(GameManager::EditWebRequestURL("http://a/b.png"), "http://a/b.png");
}

} // namespace zento
