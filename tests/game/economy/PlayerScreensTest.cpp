#include "engine/ui/InputField.h"
#include "engine/ui/Label.h"
#include "engine/ui/Toggle.h"
#include "game/core/ui/CustomButton.h"
#include "game/economy/Inbox.h"
#include "game/economy/ProfileController.h"
#include "tests/game/economy/EconomyTest.h"

namespace zento {

class PlayerScreensTest : public EconomyTest {
public:
    PlayerScreensTest() : EconomyTest({"Profile", "Inbox", "Feedback", "CoinAnimationScreen"}) {}

    SceneObject* Find(const std::string& path) { return screens->Find(path); }
    std::string TextOf(const std::string& path) { return Find(path)->Get<Label>()->Text(); }
    void Press(const std::string& path) { Find(path)->Get<CustomButton>()->onClick.Raise(); }
    static bool IsQuiet() { return ScreensManager::instance->GetMiniOrFullLoadingShowing() == 0; }
    void Open(ScreenName screen) {
        ScreensManager::instance->ShowScreen(screen);
        Step(30); // it slides in
        ASSERT_TRUE(StepUntil(IsQuiet, 20));
    }
};

TEST_F(PlayerScreensTest, ANameIsTakenOnlyWhenTheBackendTakesIt) {
    Post("/admin/account", {{"cars", R"([{}, {"b_car_id": 2}])"}});
    GameManager::instance->UpdateProfilePicURL(backend.Url() + "/content/pictures/");
    Open(ScreenName::Profile);
    FindScreen<ProfileController>(ScreenName::Profile)->OpenProfileEditScreen(1);
    const std::string edit = "Profile/Body/Content/Edit/";
    InputField& name = *Find(edit + "Name")->Get<InputField>();
    ASSERT_TRUE(StepUntil([&] { return Find(edit + "Cars/Viewport/Row")->ChildCount() == 2; }));
    ASSERT_TRUE(StepUntil([&] { return Find(edit + "Cars")->Get<ToggleGroup>()->Chosen(); })); // the picture of now
    EXPECT_FALSE(Find(edit + "Done")->IsActive());

    name.SetText(" Zo");
    EXPECT_FALSE(Find(edit + "Done")->IsActive());
    name.SetText("4711");
    Press(edit + "Done");
    ASSERT_TRUE(StepUntil([] { return PopupManager::instance->isActive(); }));
    EXPECT_EQ(data->profileDetails->nickname(), "");
    EXPECT_TRUE(Find(edit + "Name")->IsActive());
    EXPECT_EQ(data->profileDetails->can_edit_nickname, "Y");

    name.SetText("Zoe Z ");
    Press(edit + "Done");
    ASSERT_TRUE(StepUntil([&] { return !Find(edit + "Name")->IsActive(); }));
    EXPECT_EQ(data->profileDetails->nickname(), "Zoe Z");
    EXPECT_EQ(data->profileDetails->can_edit_nickname, "N");
}

TEST_F(PlayerScreensTest, ASeasonThatIsOverIsNotAskedForAgainAndAgain) {
    const auto answer = [&](int seconds) {
        backend.Fault({{"path", "/api/get_profiledetails"},
                       {"reply", R"({"profile_details": {"user_id": 7}, "c_league": {"c_l": 16}, "season": {"c_s": "Y", "s_name": "S",
            "s_expiry": {"i_d": "N", "t": )" +
                                     std::to_string(seconds) + "}}}"}});
    };
    answer(7200);
    Open(ScreenName::Profile);
    const std::string season = "Profile/Body/Content/Overview/League/Season";
    EXPECT_EQ(TextOf(season).substr(0, 18), "SEASON ENDS IN 01h");
    auto* profile = FindScreen<ProfileController>(ScreenName::Profile);
    answer(3000); // the countdown before must not write any more
    profile->ProfileDetailsAPI();
    ASSERT_TRUE(StepUntil([&] { return TextOf(season).starts_with("SEASON ENDS IN 49m"); }));
    Step(30, 0.1f);
    EXPECT_TRUE(TextOf(season).starts_with("SEASON ENDS IN 49m")) << TextOf(season);
    answer(0);
    profile->ProfileDetailsAPI();
    ASSERT_TRUE(StepUntil([&] { return !Find(season)->IsActiveSelf(); }));
    Step(30, 0.1f);
    EXPECT_EQ(backend.RequestCount("/api/get_profiledetails"), 3);
}

TEST_F(PlayerScreensTest, AMessageOpensOnlyWhatAnAddressMayBe) {
    const struct {
        const char *action, *opened;
    } cases[] = {
        {R"({"type": "W", "data": {"v": "https://zento.example/a b%20c"}})", "Open https://zento.example/a%20b%20c"},
        {R"({"type": "W", "data": {"v": "file:///etc/passwd"}})", ""},
        {R"({"type": "E", "data": {"to": "a@zento.example", "s": "Hi&cc=x", "v": "1"}})", "Open mailto:a@zento.example"},
        {R"({"type": "PS", "data": {"s": "gplay", "v": "//details?id=zento"}})", "Open market://details?id=zento"},
        {R"({"type": "PS", "data": {"s": "elsewhere", "v": "//x"}})", ""},
    };
    std::vector<std::string> opened;
    const int listener = AddLogListener([&](LogLevel, const std::string& line) {
        if (const size_t at = line.find("Open "); at != std::string::npos) opened.push_back(line.substr(at));
    });
    for (const auto& [action, expected] : cases) {
        opened.clear();
        Post("/admin/account", {{"messages", std::string(R"([{"action": )") + action + "}]"}});
        Open(ScreenName::Inbox);
        const std::string row = "Inbox/Body/Content/List/Viewport/Content/MessageRow";
        ASSERT_TRUE(StepUntil([&] { return Find(row); })) << action;
        Press(row);
        FindScreen<Inbox>(ScreenName::Inbox)->OnActionBtnClicked();
        EXPECT_EQ(opened.empty() ? "" : opened.front(), expected) << action;
        ScreensManager::instance->ManualDeviceBack();
        ASSERT_TRUE(StepUntil([] { return ScreensManager::instance->currentScreen == ScreenName::MainMenu; }));
        Step(40);
    }
    RemoveLogListener(listener);
}

TEST_F(PlayerScreensTest, FeedbackSurvivesABrokenLine) {
    Open(ScreenName::FeedBackPopUp);
    const std::string content = "Feedback/Body/Content/";
    InputField& text = *Find(content + "Text")->Get<InputField>();
    Button& send = *Find(content + "Send")->Get<Button>();
    text.SetText("   1234567890  ");
    EXPECT_FALSE(send.IsInteractable());
    text.SetText("12345678901");
    EXPECT_TRUE(send.IsInteractable());
    backend.Fault({{"path", "/api/save_feedback"}, {"status", "503"}});
    Press(content + "Send");
    ASSERT_TRUE(StepUntil([] { return PopupManager::instance->isActive(); }, 30));
    EXPECT_EQ(text.Text(), "12345678901");
    EXPECT_FALSE(Find(content + "Thanks")->IsActive());
    ASSERT_TRUE(PressRetry());
    ASSERT_TRUE(StepUntil([&] { return Find(content + "Thanks")->IsActive(); }));
    EXPECT_EQ(text.Text(), "");
}

} // namespace zento
