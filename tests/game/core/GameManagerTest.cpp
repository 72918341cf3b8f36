#include "game/core/GameManager.h"

#include "engine/device/Device.h"
#include "engine/object/Template.h"
#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "engine/ui/UiRect.h"
#include "game/core/ManageScenes.h"
#include "game/core/ui/ScreensManager.h"
#include "game/online/OnlineServices.h"
#include "game/social/FriendDetails.h"
#include "game/world/PropsRotation.h"
#include "tests/support/TestWorld.h"

#include <ctime>

namespace zento {

// Records the friend notifications that the card shows.
struct TestNotificationCard : FriendDetails {
    std::vector<std::pair<int, Friend_Message_Types>> shownNotifications; // user IDs and kinds
    void NotificationReceived(const FriendInfo&) override {}
    void Notification_ConfigureCell(const FriendInfo& info) override { shownNotifications.emplace_back(info.user_id, info.msg_type); }
};
static const RegisterComponent<TestNotificationCard> testNotificationCard("TestNotificationCard");

// Stores the requests for pictures, so that a test can answer them.
struct TestPictureServer : NetworkManager {
    struct Request {
        std::string url;
        TextureDone callback;
    };
    std::vector<Request> requests;
    void GetTexture(const std::string& url, TextureDone callback, bool) override { requests.push_back({url, std::move(callback)}); }
    void RegisterTimeOutErrorCallbacks(Action, Action) override {}
    RoutineHandle GetApiData(const std::string&, FormFields, Response, Options) override { return {}; }
    void UploadAFile(const std::string&, const std::string&, const std::string&, const std::string&, std::function<void(bool)>) override {}
};

struct TestReviewScreen : Screen_Base {
    int showCount = 0;
    void Created() override {}
    void Show() override { ++showCount; }
};

class GameManagerTest : public TestWorld {
protected:
    GameManager* manager = nullptr;

    GameManagerTest() {
        AssetFiles::SetBuiltInFolder("build/content/files");
        ManageScenes::CurrentScene = ManageScenes::PreviousScene = Scenes::Skydashrs_X;
        manager = MakeManager();
        Step();
    }
    ~GameManagerTest() override { Device::OverrideInfo({}); }

    static GameManager* MakeManager() {
        constexpr const char* json = R"({
            "name": "GameManager", "components": [{
                "type": "GameManager", "pingBgObj": "Ping", "pingImage": "Ping", "pingValueText": "Ping", "toastBGObj": "Toast",
                "toastMsgText": "Toast", "notify_FriendInfoTab": "News", "notify_FriendInfoTabRect": "News"}],
            "children": [
                {"name": "Ping", "active": false, "components": [{"type": "Picture"}, {"type": "Label"}]},
                {"name": "Toast", "active": false, "components": [{"type": "Label"}]},
                {"name": "News", "active": false, "components": [{"type": "UiRect", "position": [0, 100]}, {"type": "TestNotificationCard"}]}
            ]})";
        SceneObject* object = Template::FromJson(json, "the game manager of a test")->Instantiate();
        return object ? object->Get<GameManager>() : nullptr;
    }
    SceneObject& Find(const char* name) { return *manager->object.Find(name); }
    void Wait(float seconds) { Step(int(seconds / 0.05f) + 1, 0.05f); }
};

TEST_F(GameManagerTest, RaceSettingsFollowTheGameModeAndASecondManagerIsRemoved) {
    const struct {
        GameMode mode;
        int singlePlayerMode;
        bool isMultiplayer, isFreeRoam;
    } cases[] = {
        {.mode = GameMode::QUICKRACE, .singlePlayerMode = 1, .isMultiplayer = true, .isFreeRoam = false},
        {.mode = GameMode::ELIMINATION, .singlePlayerMode = 0, .isMultiplayer = true, .isFreeRoam = false},
        {.mode = GameMode::SINGLERACE, .singlePlayerMode = 0, .isMultiplayer = false, .isFreeRoam = false},
        {.mode = GameMode::SINGLERACE, .singlePlayerMode = 1, .isMultiplayer = false, .isFreeRoam = true},
        {.mode = GameMode::SINGLERACE, .singlePlayerMode = 2, .isMultiplayer = false, .isFreeRoam = false},
        {.mode = GameMode(9), .singlePlayerMode = 1, .isMultiplayer = false, .isFreeRoam = false}, // an invalid mode
    };
    for (const auto& test : cases) {
        GameManager::_gameMode = test.mode;
        manager->singlePlayerMode = test.singlePlayerMode;
        manager->SetGameModePresets();
        EXPECT_EQ(manager->Is_Multiplayer, test.isMultiplayer);
        EXPECT_EQ(manager->Enable_BodyDamage && manager->Enable_TyreDamage, test.isMultiplayer);
        EXPECT_EQ(manager->isFreeRoamRace, test.isFreeRoam);
    }
    GameManager::_gameMode = GameMode::QUICKRACE;

    manager->trackID = 2;
    manager->map_name = "CITY";
    EXPECT_EQ(manager->FindTrackID(), 2);
    manager->map_name = "city"; // names are case-sensitive, so this isn't the city
    EXPECT_EQ(manager->FindTrackID(), 6);

    std::vector<int> reportedCounts;
    manager->OnFriendNotificationCountChange.Add([&](int count) { reportedCounts.push_back(count); });
    for (const int count : {3, -1, 0}) manager->SetFriendNotiCount(count);
    EXPECT_EQ(reportedCounts, (std::vector<int>{3, 0}));

    const Ref<GameManager> secondManager = MakeManager(); // happens each time the landing scene is loaded again
    EXPECT_FALSE(secondManager);
    EXPECT_EQ(GameManager::instance.Get(), manager);

    EXPECT_EQ(manager->landingSetGO(), nullptr);
    SceneObject& landingSet = World::CreateObject("Quay");
    landingSet.Add<PropsRotation>();
    landingSet.SetActive(false);
    EXPECT_EQ(manager->landingSetGO(), &landingSet);
}

TEST_F(GameManagerTest, TabletsAreRecognisedByTheSizeAndShapeOfTheirScreen) {
    const struct {
        int width, height; // pixels
        float diagonalInches;
        bool isTablet;
    } cases[] = {
        {2048, 1536, 9.7f, true},
        {1536, 2048, 9.7f, true},
        {2400, 1080, 6.7f, false},
        {1280, 800, 6, false},
    };
    for (const auto& test : cases) {
        DeviceInfo device;
        device.width = test.width;
        device.height = test.height;
        device.dotsPerInch = std::hypot(float(test.width), float(test.height)) / test.diagonalInches;
        Device::OverrideInfo(device);
        EXPECT_EQ(manager->GetDeviceType(), test.isTablet) << test.width << "x" << test.height;
    }
}

TEST_F(GameManagerTest, PingIsShownWithItsColour) {
    manager->ShowPing(true);
    EXPECT_TRUE(Find("Ping").IsActive());
    EXPECT_EQ(Find("Ping").Get<Label>()->Text(), "-");

    const Colour red{1, 0, 0, 0.28f}, yellow{1, 0.9215686f, 0.0156863f, 0.28f}, green{0, 1, 0, 0.28f};
    const struct {
        float pingInSeconds;
        Colour colour;
        float fillAmount;
        const char* text;
    } cases[] = {
        {0.2f, yellow, 1, "200 ms"}, {0.1f, green, 0.5f, "100 ms"}, {0.5f, red, 0.722f, "500 ms"}, {0.9f, red, 1, "900 ms"}, {15, red, 1, ""},
        {-1, green, 1, "0 ms"},
    };
    for (const auto& test : cases) {
        manager->FillPingValue(test.pingInSeconds);
        const Picture& bar = *Find("Ping").Get<Picture>();
        EXPECT_FLOAT_EQ(bar.FillAmount(), test.fillAmount) << test.pingInSeconds;
        EXPECT_FLOAT_EQ(bar.GetColour().g, test.colour.g) << test.pingInSeconds;
        EXPECT_FLOAT_EQ(bar.GetColour().a, test.colour.a) << test.pingInSeconds;
        EXPECT_EQ(Find("Ping").Get<Label>()->Text(), test.text);
    }
}

TEST_F(GameManagerTest, NewToastReplacesTheOldOneAndContentErrorsAreShownOnce) {
    manager->ShowToastMessage("first");
    Wait(1.5f);
    manager->ShowAddressableException("second");
    manager->ShowAddressableException("not shown");
    Wait(1.5f);
    EXPECT_TRUE(Find("Toast").IsActive());
    EXPECT_EQ(Find("Toast").Get<Label>()->Text(), "second");
    Wait(0.6f);
    EXPECT_FALSE(Find("Toast").IsActive());
}

TEST_F(GameManagerTest, PlayerIsAskedForAReviewAfterThreeLaunchesOrWins) {
    ScreensManager& screens = World::CreateObject("Screens").Add<ScreensManager>();
    Step(); // ScreensManager starts now, while there are no screens
    TestReviewScreen& reviewScreen = World::CreateObject("Rating").Add<TestReviewScreen>();
    screens.RegisterScreen(ScreenName::RateUsNowScreen, &reviewScreen);
    const auto daysAgo = [](int days) { return std::to_string(int64_t(std::time(nullptr)) - int64_t(days) * 86400); };

    const struct {
        int previousLaunches, wins;
        int mayAsk;              // 0 if the player doesn't want to be asked
        std::string lastRequest; // when the player was last asked
        bool isAsked;
    } cases[] = {
        {.previousLaunches = 1, .wins = 0, .mayAsk = 1, .lastRequest = "", .isAsked = false},
        {.previousLaunches = 2, .wins = 0, .mayAsk = 1, .lastRequest = "", .isAsked = true},
        {.previousLaunches = 2, .wins = 0, .mayAsk = 0, .lastRequest = "", .isAsked = false},
        {.previousLaunches = 0, .wins = 3, .mayAsk = 1, .lastRequest = "", .isAsked = true},
        {.previousLaunches = 0, .wins = 3, .mayAsk = 1, .lastRequest = daysAgo(40), .isAsked = false},
        {.previousLaunches = 0, .wins = 3, .mayAsk = 1, .lastRequest = daysAgo(50), .isAsked = true},
        {.previousLaunches = 0, .wins = 3, .mayAsk = 1, .lastRequest = "soon", .isAsked = true}, // an invalid time
    };
    for (const auto& test : cases) {
        World::DestroyNow(&manager->object);
        manager = MakeManager(); // as after a new launch
        Preferences::SetInt("LaunchCount", test.previousLaunches);
        Preferences::SetInt("WinCount", test.wins);
        Preferences::SetInt("ShouldAskForReview", test.mayAsk);
        Preferences::SetText("LastRateAndReviewClicked", test.lastRequest);
        reviewScreen.showCount = 0;
        screens.currentScreen = ScreenName::MatchMakingScreen;
        screens.activeScreens.clear();
        for (int i = 0; i < 3; ++i) manager->InitializeReviewInfo(); // this counts as one launch
        manager->ShowReviewPopUpForAppLaunch();
        manager->ShowReviewPopUp();
        Wait(1.3f);
        EXPECT_EQ(reviewScreen.showCount, 0) << "the player must not be asked while a race is about to start";

        screens.currentScreen = ScreenName::MainMenu;
        Step();
        EXPECT_EQ(reviewScreen.showCount, test.isAsked ? 1 : 0) << test.previousLaunches << " " << test.wins << " " << test.lastRequest;
    }
    EXPECT_EQ(Preferences::GetInt("WinCount"), 0);
}

TEST_F(GameManagerTest, FirstReferralCodeIsKeptAndCanBeReadOnce) {
    manager->AddReferralsToTheList("refer", "ANNA");
    manager->AddReferralsToTheList("refer", "BEN");
    manager->AddReferralsToTheList("other", "X");
    EXPECT_EQ(manager->CheckAndGetDeeplinkCode(ScreenName::PrivateRaceScreen), std::nullopt);
    EXPECT_EQ(manager->CheckAndGetDeeplinkCode(ScreenName::ReferralPopup), "ANNA");
    EXPECT_EQ(manager->CheckAndGetDeeplinkCode(ScreenName::ReferralPopup), std::nullopt);
}

TEST_F(GameManagerTest, FriendNotificationsAppearOneByOneAndOnlyInTheMenus) {
    ScreensManager& screens = World::CreateObject("Screens").Add<ScreensManager>();
    Step(); // ScreensManager starts now, while there are no screens
    screens.currentScreen = ScreenName::CoinAnimationScreen;
    const auto notify = [&](int userId, FriendConnectionStatus status, Friend_Message_Types messageType = Friend_Message_Types::None) {
        FriendInfo info;
        info.user_id = userId;
        info.connection_status = status;
        info.msg_type = messageType;
        manager->AddToNotificationsList(info);
    };
    const auto& shownNotifications = Find("News").Get<TestNotificationCard>()->shownNotifications;

    notify(1, FriendConnectionStatus::RequestReceived);
    notify(2, FriendConnectionStatus::RequestReceived);
    notify(3, FriendConnectionStatus::RequestSent);                               // isn't shown
    notify(2, FriendConnectionStatus::Friend, Friend_Message_Types::ChatMessage); // replaces the request of this player
    Wait(1);
    EXPECT_TRUE(shownNotifications.empty());
    screens.currentScreen = ScreenName::MainMenu;
    Wait(1);
    EXPECT_EQ(shownNotifications.size(), 1u);
    EXPECT_FLOAT_EQ(Find("News").Get<UiRect>()->AnchoredPosition().y, -120);
    Wait(5);
    ASSERT_EQ(shownNotifications.size(), 2u);
    EXPECT_EQ(shownNotifications[1], std::make_pair(2, Friend_Message_Types::ChatMessage));
    Wait(5);
    EXPECT_EQ(shownNotifications.size(), 2u);
    EXPECT_FALSE(Find("News").IsActive());

    for (const int userId : {4, 5}) notify(userId, FriendConnectionStatus::RequestReceived);
    notify(6, FriendConnectionStatus::Friend, Friend_Message_Types::ChatMessage);
    Wait(1);
    screens.currentScreen = ScreenName::MatchMakingScreen;
    Wait(1);
    EXPECT_FALSE(Find("News").IsActive()) << "the card must disappear when the player leaves the menus";
    screens.currentScreen = ScreenName::MainMenu;
    Wait(1);
    ASSERT_EQ(shownNotifications.size(), 4u) << "after a race, only chat messages may still be shown";
    EXPECT_EQ(shownNotifications[3].first, 6);
}

TEST_F(GameManagerTest, GaragePictureIsRequestedOnceForAllCallers) {
    TestPictureServer& server = World::CreateObject("Server").Add<TestPictureServer>();
    NetworkManager::instance = &server;
    manager->UpdateProfilePicURL("http://pictures/");
    const SpriteAsset picture = Sprite::FromTexture(Texture::FromPixels({1, 1, {0xFFFFFFFFu}}));

    std::string calls; // the name of each callback that was called: a capital letter if it has received a picture
    const auto recordCall = [&](char name) {
        return [&calls, name](bool isSuccess, const SpriteAsset&) { calls += isSuccess ? name : char(std::tolower(name)); };
    };
    SceneObject& unsubscribedCell = World::CreateObject("Cell");
    SceneObject& destroyedCell = World::CreateObject("GoneCell");
    const auto forgetPicture = [&](bool, const SpriteAsset&) { manager->RemoveGarageSpritesKey("car"); };
    manager->GetSpriteFromServer_Garage("car", recordCall('A'), nullptr);
    manager->GetSpriteFromServer_Garage("car", recordCall('B'), &unsubscribedCell);
    manager->GetSpriteFromServer_Garage("car", recordCall('C'), &destroyedCell);
    manager->GetSpriteFromServer_Garage("car", forgetPicture, nullptr);
    manager->GetSpriteFromServer_Garage("car", recordCall('D'), nullptr);
    manager->UnSubscribeSpriteDownloadCompleteListener("car", &unsubscribedCell);
    World::DestroyNow(&destroyedCell);
    ASSERT_EQ(server.requests.size(), 1u);
    EXPECT_EQ(server.requests[0].url, "http://pictures/car");
    server.requests[0].callback(true, picture);
    EXPECT_EQ(calls, "AD");

    manager->GetSpriteFromServer_Garage("car", recordCall('E'), nullptr); // the picture was forgotten, so it is requested again
    ASSERT_EQ(server.requests.size(), 2u);
    server.requests[1].callback(false, nullptr);
    manager->GetSpriteFromServer_Garage("car", recordCall('F'), nullptr);
    EXPECT_EQ(calls, "ADef");
}

TEST_F(GameManagerTest, OnlyRequestsForJsonFilesGetTheQueryTag) {
    EXPECT_EQ(GameManager::EditWebRequestURL("http://a/b.json"), "http://a/b.json?customQueryTag=customQueryValue");
    EXPECT_EQ(GameManager::EditWebRequestURL("http://a/b.png"), "http://a/b.png");
}

} // namespace zento
