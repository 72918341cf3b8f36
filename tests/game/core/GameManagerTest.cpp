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

struct NewsTab : FriendDetails {
    std::vector<std::pair<int, Friend_Message_Types>> shown;
    void NotificationReceived(const FriendInfo&) override {}
    void Notification_ConfigureCell(const FriendInfo& info) override { shown.emplace_back(info.user_id, info.msg_type); }
};
static const RegisterComponent<NewsTab> newsTab("TestNewsTab");

struct PictureServer : NetworkManager {
    std::vector<std::pair<std::string, TextureDone>> requests;
    void RegisterTimeOutErrorCallbacks(Action, Action) override {}
    RoutineHandle GetApiData(const std::string&, FormFields, Response, Options) override { return {}; }
    void UploadAFile(const std::string&, const std::string&, const std::string&, const std::string&, std::function<void(bool)>) override {}
    void GetTexture(const std::string& url, TextureDone callback, bool) override { requests.emplace_back(url, std::move(callback)); }
};

struct RateScreen : Screen_Base {
    int shows = 0;
    void Created() override {}
    void Show() override { ++shows; }
};

class GameManagerTest : public TestWorld {
protected:
    GameManager* manager = nullptr;

    GameManagerTest() {
        AssetFiles::SetBuiltInFolder("build/content/files");
        ManageScenes::CurrentScene = ManageScenes::PreviousScene = Scenes::Skydashrs_X;
        manager = Make();
        Step();
    }
    ~GameManagerTest() override { Device::OverrideInfo({}); }

    static GameManager* Make() {
        const auto made = Template::FromJson(R"({
            "name": "GameManager", "components": [{
                "type": "GameManager", "pingBgObj": "Ping", "pingImage": "Ping", "pingValueText": "Ping", "toastBGObj": "Toast",
                "toastMsgText": "Toast", "notify_FriendInfoTab": "News", "notify_FriendInfoTabRect": "News"}],
            "children": [
                {"name": "Ping", "active": false, "components": [{"type": "Picture"}, {"type": "Label"}]},
                {"name": "Toast", "active": false, "components": [{"type": "Label"}]},
                {"name": "News", "active": false, "components": [{"type": "UiRect", "position": [0, 100]}, {"type": "TestNewsTab"}]}
            ]})",
                                             "the game manager of a test");
        SceneObject* object = made->Instantiate();
        return object ? object->Get<GameManager>() : nullptr;
    }
    SceneObject& Part(const char* name) { return *manager->object.Find(name); }
    void Wait(float seconds) { Step(int(seconds / 0.05f) + 1, 0.05f); }
};

TEST_F(GameManagerTest, KeepsTheStateOfTheRaceThroughScenes) {
    struct {
        GameMode mode;
        int singlePlayerMode;
        bool isOnline, isFreeRoam;
    } const modes[] = {
        {GameMode::QUICKRACE, 1, true, false},  {GameMode::ELIMINATION, 0, true, false}, {GameMode::SINGLERACE, 0, false, false},
        {GameMode::SINGLERACE, 1, false, true}, {GameMode::SINGLERACE, 2, false, false}, {GameMode(9), 1, false, false},
    };
    for (const auto& each : modes) {
        GameManager::_gameMode = each.mode;
        manager->singlePlayerMode = each.singlePlayerMode;
        manager->SetGameModePresets();
        EXPECT_EQ(manager->Is_Multiplayer, each.isOnline);
        EXPECT_EQ(manager->Enable_BodyDamage && manager->Enable_TyreDamage, each.isOnline);
        EXPECT_EQ(manager->isFreeRoamRace, each.isFreeRoam);
    }
    GameManager::_gameMode = GameMode::QUICKRACE;

    manager->trackID = 2;
    manager->map_name = "CITY";
    EXPECT_EQ(manager->FindTrackID(), 2);
    manager->map_name = "city";
    EXPECT_EQ(manager->FindTrackID(), 6);

    std::vector<int> counts;
    manager->OnFriendNotificationCountChange.Add([&](int count) { counts.push_back(count); });
    for (const int count : {3, -1, 0}) manager->SetFriendNotiCount(count);
    EXPECT_EQ(counts, (std::vector<int>{3, 0}));

    const Ref<GameManager> other = Make(); // as a landing scene that is loaded again brings it
    EXPECT_FALSE(other);
    EXPECT_EQ(GameManager::instance.Get(), manager);

    EXPECT_EQ(manager->landingSetGO(), nullptr);
    SceneObject& set = World::CreateObject("Quay");
    set.Add<PropsRotation>();
    set.SetActive(false);
    EXPECT_EQ(manager->landingSetGO(), &set);
}

TEST_F(GameManagerTest, KnowsTablets) {
    struct {
        int width, height;
        float inches;
        bool isTablet;
    } const devices[] = {
        {2048, 1536, 9.7f, true},
        {1536, 2048, 9.7f, true},
        {2400, 1080, 6.7f, false},
        {1280, 800, 6, false},
    };
    for (const auto& each : devices) {
        DeviceInfo facts;
        facts.width = each.width;
        facts.height = each.height;
        facts.dotsPerInch = each.inches > 0 ? std::hypot(float(each.width), float(each.height)) / each.inches : 0;
        Device::OverrideInfo(facts);
        EXPECT_EQ(manager->GetDeviceType(), each.isTablet) << each.width << "x" << each.height;
    }
}

TEST_F(GameManagerTest, ShowsTheLatency) {
    manager->ShowPing(true);
    EXPECT_TRUE(Part("Ping").IsActive());
    EXPECT_EQ(Part("Ping").Get<Label>()->Text(), "-");
    const Colour red{1, 0, 0, 0.28f}, yellow{1, 0.9215686f, 0.0156863f, 0.28f}, green{0, 1, 0, 0.28f};
    struct {
        float seconds;
        Colour colour;
        float fill;
        const char* text;
    } const values[] = {
        {0.2f, yellow, 1, "200 ms"}, {0.1f, green, 0.5f, "100 ms"}, {0.5f, red, 0.722f, "500 ms"}, {0.9f, red, 1, "900 ms"}, {15, red, 1, ""},
        {-1, green, 1, "0 ms"},
    };
    for (const auto& each : values) {
        manager->FillPingValue(each.seconds);
        const Picture& badge = *Part("Ping").Get<Picture>();
        EXPECT_FLOAT_EQ(badge.FillAmount(), each.fill) << each.seconds;
        EXPECT_FLOAT_EQ(badge.GetColour().g, each.colour.g) << each.seconds;
        EXPECT_FLOAT_EQ(badge.GetColour().a, each.colour.a) << each.seconds;
        EXPECT_EQ(Part("Ping").Get<Label>()->Text(), each.text);
    }
}

TEST_F(GameManagerTest, ShowsOneToastAtATime) {
    manager->ShowToastMessage("first");
    Wait(1.5f);
    manager->ShowAddressableException("second");
    manager->ShowAddressableException("not shown");
    Wait(1.5f);
    EXPECT_TRUE(Part("Toast").IsActive());
    EXPECT_EQ(Part("Toast").Get<Label>()->Text(), "second");
    Wait(0.6f);
    EXPECT_FALSE(Part("Toast").IsActive());
}

TEST_F(GameManagerTest, AsksForAReviewAtGoodMoments) {
    ScreensManager& screens = World::CreateObject("Screens").Add<ScreensManager>();
    Step(); // it begins without any screens
    RateScreen& rating = World::CreateObject("Rating").Add<RateScreen>();
    screens.RegisterScreen(ScreenName::RateUsNowScreen, &rating);
    const auto daysAgo = [](int days) { return std::to_string(int64_t(std::time(nullptr)) - int64_t(days) * 86400); };

    struct {
        int launches, wins, mayAsk;
        std::string lastTime;
        bool isAsked;
    } const cases[] = {
        {1, 0, 1, "", false},          {2, 0, 1, "", true},          {2, 0, 0, "", false},    {0, 3, 1, "", true},
        {0, 3, 1, daysAgo(40), false}, {0, 3, 1, daysAgo(50), true}, {0, 3, 1, "soon", true},
    };
    for (const auto& each : cases) {
        World::DestroyNow(&manager->object);
        manager = Make(); // another run
        Preferences::SetInt("LaunchCount", each.launches);
        Preferences::SetInt("WinCount", each.wins);
        Preferences::SetInt("ShouldAskForReview", each.mayAsk);
        Preferences::SetText("LastRateAndReviewClicked", each.lastTime);
        rating.shows = 0;
        screens.currentScreen = ScreenName::MatchMakingScreen;
        screens.activeScreens.clear();
        for (int drive = 0; drive < 3; ++drive) manager->InitializeReviewInfo();
        manager->ShowReviewPopUpForAppLaunch();
        manager->ShowReviewPopUp();
        Wait(1.3f);
        EXPECT_EQ(rating.shows, 0) << "on the way into a race";
        screens.currentScreen = ScreenName::MainMenu;
        Step();
        EXPECT_EQ(rating.shows, each.isAsked ? 1 : 0) << each.launches << " " << each.wins << " " << each.lastTime;
    }
    EXPECT_EQ(Preferences::GetInt("WinCount"), 0);
}

TEST_F(GameManagerTest, KeepsTheFirstCodeOfALink) {
    manager->AddReferralsToTheList("refer", "ANNA");
    manager->AddReferralsToTheList("refer", "BEN");
    manager->AddReferralsToTheList("other", "X");
    EXPECT_EQ(manager->CheckAndGetDeeplinkCode(ScreenName::PrivateRaceScreen), std::nullopt);
    EXPECT_EQ(manager->CheckAndGetDeeplinkCode(ScreenName::ReferralPopup), "ANNA");
    EXPECT_EQ(manager->CheckAndGetDeeplinkCode(ScreenName::ReferralPopup), std::nullopt);
}

TEST_F(GameManagerTest, ShowsNewsOfFriendsOneAfterTheOtherWhereTheirListMayOpen) {
    ScreensManager& screens = World::CreateObject("Screens").Add<ScreensManager>();
    Step(); // it begins without any screens
    screens.currentScreen = ScreenName::CoinAnimationScreen;
    const auto news = [](int user, FriendConnectionStatus status, Friend_Message_Types type = Friend_Message_Types::None) {
        FriendInfo info;
        info.user_id = user;
        info.connection_status = status;
        info.msg_type = type;
        return info;
    };
    manager->AddToNotificationsList(news(1, FriendConnectionStatus::RequestReceived));
    manager->AddToNotificationsList(news(2, FriendConnectionStatus::RequestReceived));
    manager->AddToNotificationsList(news(3, FriendConnectionStatus::RequestSent));
    manager->AddToNotificationsList(news(2, FriendConnectionStatus::Friend, Friend_Message_Types::ChatMessage));
    const NewsTab& tab = *Part("News").Get<NewsTab>();
    Wait(1);
    EXPECT_TRUE(tab.shown.empty());
    screens.currentScreen = ScreenName::MainMenu;
    Wait(1);
    EXPECT_EQ(tab.shown.size(), 1u);
    EXPECT_FLOAT_EQ(Part("News").Get<UiRect>()->AnchoredPosition().y, -120);
    Wait(5);
    ASSERT_EQ(tab.shown.size(), 2u);
    EXPECT_EQ(tab.shown[1], std::make_pair(2, Friend_Message_Types::ChatMessage));
    Wait(5);
    EXPECT_EQ(tab.shown.size(), 2u);
    EXPECT_FALSE(Part("News").IsActive());

    for (const int user : {4, 5}) manager->AddToNotificationsList(news(user, FriendConnectionStatus::RequestReceived));
    manager->AddToNotificationsList(news(6, FriendConnectionStatus::Friend, Friend_Message_Types::ChatMessage));
    Wait(1);
    screens.currentScreen = ScreenName::MatchMakingScreen;
    Wait(1);
    EXPECT_FALSE(Part("News").IsActive()) << "nor does one stay";
    screens.currentScreen = ScreenName::MainMenu;
    Wait(1);
    ASSERT_EQ(tab.shown.size(), 4u) << "what waited is old after a race, but for messages";
    EXPECT_EQ(tab.shown[3].first, 6);
}

TEST_F(GameManagerTest, FetchesPicturesOfTheGarageOnce) {
    PictureServer& server = World::CreateObject("Server").Add<PictureServer>();
    NetworkManager::instance = &server;
    manager->UpdateProfilePicURL("http://pictures/");
    const SpriteAsset picture = Sprite::FromTexture(Texture::FromPixels({1, 1, {0xFFFFFFFFu}}));

    std::string calls;
    const auto note = [&](char name) { return [&calls, name](bool isSuccess, SpriteAsset) { calls += isSuccess ? name : char(std::tolower(name)); }; };
    SceneObject &cell = World::CreateObject("Cell"), &goneCell = World::CreateObject("GoneCell");
    manager->GetSpriteFromServer_Garage("car", note('A'), nullptr);
    manager->GetSpriteFromServer_Garage("car", note('B'), &cell);
    manager->GetSpriteFromServer_Garage("car", note('C'), &goneCell);
    manager->GetSpriteFromServer_Garage(
        "car", [&](bool, SpriteAsset) { manager->RemoveGarageSpritesKey("car"); }, nullptr);
    manager->GetSpriteFromServer_Garage("car", note('D'), nullptr);
    manager->UnSubscribeSpriteDownloadCompleteListener("car", &cell);
    World::DestroyNow(&goneCell);
    ASSERT_EQ(server.requests.size(), 1u);
    EXPECT_EQ(server.requests[0].first, "http://pictures/car");
    server.requests[0].second(true, picture);
    EXPECT_EQ(calls, "AD");

    manager->GetSpriteFromServer_Garage("car", note('E'), nullptr); // forgotten, so it is asked for again
    ASSERT_EQ(server.requests.size(), 2u);
    server.requests[1].second(false, nullptr);
    manager->GetSpriteFromServer_Garage("car", note('F'), nullptr);
    EXPECT_EQ(calls, "ADef");
}

TEST_F(GameManagerTest, MarksRequestsForContentOnly) {
    EXPECT_EQ(GameManager::EditWebRequestURL("http://a/b.json"), "http://a/b.json?customQueryTag=customQueryValue");
    EXPECT_EQ(GameManager::EditWebRequestURL("http://a/b.png"), "http://a/b.png");
}

} // namespace zento
