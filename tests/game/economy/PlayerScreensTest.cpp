/*
 * Tests the profile, inbox and feedback screens against a backend whose account data and answers
 * each test prepares first. A test opens its screen, sets texts and raises button events directly,
 * and steps the world until the reply has taken effect. It then compares the widgets, the local
 * profile, the log or the number of requests with what the player should get.
 */
#include "engine/ui/InputField.h"
#include "engine/ui/Label.h"
#include "engine/ui/Toggle.h"
#include "game/core/ui/CustomButton.h"
#include "game/economy/Inbox.h"
#include "game/economy/ProfileController.h"
#include "tests/game/economy/EconomyWorld.h"

namespace zento {

class PlayerScreensTest : public EconomyWorld {
public:
    PlayerScreensTest() : EconomyWorld({"Profile", "Inbox", "Feedback", "CoinAnimationScreen"}) {}

    std::string TextOf(const std::string& path) { return Find(path)->Get<Label>()->Text(); }
    // Raises the button's event itself instead of touching the screen. Whether the player could
    // press the button has to be checked separately, through IsActive or IsInteractable.
    void PressButton(const std::string& path) { Find(path)->Get<CustomButton>()->onClick.Raise(); }
    // Returns once no loading indicator is showing, so that a test finds the screen filled. A
    // failed assertion ends this function, not the test that called it.
    void OpenScreen(ScreenName screen) {
        ScreensManager::instance->ShowScreen(screen);
        Step(30); // the screen slides in
        const auto hasLoaded = [] { return ScreensManager::instance->GetMiniOrFullLoadingShowing() == 0; };
        ASSERT_TRUE(StepUntil(hasLoaded, 20));
    }
};

TEST_F(PlayerScreensTest, NicknameChangesOnlyIfTheBackendAcceptsIt) {
    // The account gets two cars, which appear below as the two pictures in the row.
    Post("/admin/account", {{"cars", R"([{}, {"b_car_id": 2}])"}});
    GameManager::instance->UpdateProfilePicURL(backend.Url() + "/content/pictures/");
    OpenScreen(ScreenName::Profile);
    constexpr int editTab = 1;
    FindScreen<ProfileController>(ScreenName::Profile)->OpenProfileEditScreen(editTab);
    const std::string edit = "Profile/Body/Content/Edit/";
    InputField& nameField = *Find(edit + "Name")->Get<InputField>();
    ASSERT_TRUE(StepUntil([&] { return Find(edit + "Cars/Viewport/Row")->ChildCount() == 2; }));
    ASSERT_TRUE(StepUntil([&] { return Find(edit + "Cars")->Get<ToggleGroup>()->Chosen(); })); // the current picture is selected
    EXPECT_FALSE(Find(edit + "Done")->IsActive());

    nameField.SetText(" Zo"); // too short
    EXPECT_FALSE(Find(edit + "Done")->IsActive());

    nameField.SetText("4711"); // a name can't be a number
    PressButton(edit + "Done");
    ASSERT_TRUE(StepUntilMessageBoxOpens());
    // After a refusal the profile must be as before, and the field must stay so that the player
    // can try another name.
    EXPECT_EQ(data->profileDetails->nickname(), "");
    EXPECT_TRUE(Find(edit + "Name")->IsActive());
    EXPECT_EQ(data->profileDetails->can_edit_nickname, "Y");

    // The space at the end is removed, and the one inside the name is kept.
    nameField.SetText("Zoe Z ");
    PressButton(edit + "Done");
    ASSERT_TRUE(StepUntil([&] { return !Find(edit + "Name")->IsActive(); }));
    EXPECT_EQ(data->profileDetails->nickname(), "Zoe Z");
    EXPECT_EQ(data->profileDetails->can_edit_nickname, "N");
}

TEST_F(PlayerScreensTest, SeasonThatHasEndedIsHiddenWithoutFurtherRequests) {
    const std::string season = "Profile/Body/Content/Overview/League/Season";
    // Prepares the next answer to a profile request with a season that ends in the given number of
    // seconds. The three braces at the end close s_expiry, the season and the whole reply.
    const auto setSeasonEnd = [&](int secondsLeft) {
        const std::string profile = R"({"profile_details": {"user_id": 7}, "c_league": {"c_l": 16}, "season": {"c_s": "Y", "s_name": "S",
            "s_expiry": {"i_d": "N", "t": )" +
                                    std::to_string(secondsLeft) + "}}}";
        backend.AddFault({{"path", "/api/get_profiledetails"}, {"reply", profile}});
    };
    setSeasonEnd(7200);
    OpenScreen(ScreenName::Profile);
    // 7200 s are exactly two hours, but the countdown has already begun, so the label shows one
    // hour and some minutes.
    EXPECT_EQ(TextOf(season).substr(0, 18), "SEASON ENDS IN 01h");

    auto* profileScreen = FindScreen<ProfileController>(ScreenName::Profile);
    // 3000 s are 50 minutes, shown as 49m once the countdown has begun. After 3 more seconds it
    // must still be 49m. If the countdown from the first reply went on as well, it would write its
    // hours over this text.
    setSeasonEnd(3000);
    profileScreen->ProfileDetailsAPI();
    ASSERT_TRUE(StepUntil([&] { return TextOf(season).starts_with("SEASON ENDS IN 49m"); }));
    Step(30, 0.1f);
    EXPECT_TRUE(TextOf(season).starts_with("SEASON ENDS IN 49m")) << "the previous countdown is still running: " << TextOf(season);

    // A season without time left could make the screen ask again and again. The three requests are
    // the one from opening the screen and the two explicit calls, and 3 s later there must be no
    // more.
    setSeasonEnd(0);
    profileScreen->ProfileDetailsAPI();
    ASSERT_TRUE(StepUntil([&] { return !Find(season)->IsActiveSelf(); }));
    Step(30, 0.1f);
    EXPECT_EQ(backend.RequestCount("/api/get_profiledetails"), 3);
}

TEST_F(PlayerScreensTest, InboxMessagesCanOnlyOpenSafeAddresses) {
    // A plain space in a web address becomes %20, while an existing %20 isn't escaped a second
    // time. A mail keeps only the recipient: the subject here contains a further mail field, and
    // neither it nor the text may reach the address. An unknown store or a file address opens
    // nothing.
    const struct {
        std::string action;        // the message's action, as JSON
        std::string openedAddress; // the log line about the address; empty if nothing may be opened
    } cases[] = {
        {R"({"type": "W", "data": {"v": "https://zento.example/a b%20c"}})", "Open https://zento.example/a%20b%20c"},
        {R"({"type": "W", "data": {"v": "file:///etc/passwd"}})", ""},
        {R"({"type": "E", "data": {"to": "a@zento.example", "s": "Hi&cc=x", "v": "1"}})", "Open mailto:a@zento.example"},
        {R"({"type": "PS", "data": {"s": "gplay", "v": "//details?id=zento"}})", "Open market://details?id=zento"},
        {R"({"type": "PS", "data": {"s": "elsewhere", "v": "//x"}})", ""},
    };
    std::vector<std::string> openedAddresses;
    // Opened addresses are read from the log. Whatever precedes the word Open in a line is cut
    // off, so the rest can be compared exactly.
    const int listener = AddLogListener([&](LogLevel, const std::string& line) {
        const size_t start = line.find("Open ");
        if (start != std::string::npos) openedAddresses.push_back(line.substr(start));
    });
    for (const auto& test : cases) {
        openedAddresses.clear();
        Post("/admin/account", {{"messages", R"([{"action": )" + test.action + "}]"}});
        OpenScreen(ScreenName::Inbox);
        const std::string messageRow = "Inbox/Body/Content/List/Viewport/Content/MessageRow";
        ASSERT_TRUE(StepUntil([&] { return Find(messageRow); })) << test.action;
        PressButton(messageRow);
        FindScreen<Inbox>(ScreenName::Inbox)->OnActionBtnClicked();
        EXPECT_EQ(openedAddresses.empty() ? "" : openedAddresses.front(), test.openedAddress) << test.action;

        // Back to the menu, so that the next round opens the inbox anew and loads the next
        // message.
        ScreensManager::instance->ManualDeviceBack();
        ASSERT_TRUE(StepUntilScreenIs(ScreenName::MainMenu));
        Step(40);
    }
    RemoveLogListener(listener);
}

TEST_F(PlayerScreensTest, FeedbackIsKeptUntilItHasBeenSent) {
    OpenScreen(ScreenName::FeedBackPopUp);
    const std::string content = "Feedback/Body/Content/";
    InputField& textField = *Find(content + "Text")->Get<InputField>();
    const Button& sendButton = *Find(content + "Send")->Get<Button>();
    // Without the spaces there are 10 characters, which is one too few: 11 are accepted below.
    textField.SetText("   1234567890  "); // too short without the spaces
    EXPECT_FALSE(sendButton.IsInteractable());
    textField.SetText("12345678901");
    EXPECT_TRUE(sendButton.IsInteractable());

    // The first attempt fails with a server error. The text must survive it, because the retry
    // still needs it, and it is cleared only after the backend has accepted the feedback.
    backend.AddFault({{"path", "/api/save_feedback"}, {"status", "503"}});
    PressButton(content + "Send");
    ASSERT_TRUE(StepUntilMessageBoxOpens());
    EXPECT_EQ(textField.Text(), "12345678901");
    EXPECT_FALSE(Find(content + "Thanks")->IsActive());

    ASSERT_TRUE(RetryAfterError());
    ASSERT_TRUE(StepUntil([&] { return Find(content + "Thanks")->IsActive(); }));
    EXPECT_EQ(textField.Text(), "");
}

} // namespace zento
