/*
 * Drives the profile, inbox and feedback screens against a test backend and checks both what they
 * show and what the game keeps. Each test prepares the backend first, through an account post or a
 * canned reply, because a screen requests its data when it opens. It then opens the screen,
 * presses its buttons and steps the world until the reply has taken effect. Waiting is done in
 * frames, so an expectation placed before the matching wait would see the old state.
 */
#include "engine/ui/InputField.h"
#include "engine/ui/Label.h"
#include "engine/ui/Toggle.h"
#include "game/core/ui/CustomButton.h"
#include "game/profile/Inbox.h"
#include "game/profile/ProfileController.h"
#include "tests/support/EconomyWorld.h"

namespace zento {

class PlayerScreensTest : public EconomyWorld {
public:
    PlayerScreensTest() : EconomyWorld({"Profile", "Inbox", "Feedback", "CoinAnimationScreen"}) {}

    std::string TextOf(const std::string& path) { return Find(path)->Get<Label>()->Text(); }
    // Raises the click event directly, so whether a button can be pressed has to be checked
    // separately, as the tests do with IsActive and IsInteractable.
    void PressButton(const std::string& path) { Find(path)->Get<CustomButton>()->onClick.Raise(); }
    // Returns once no loading overlay is left, so the caller can read the content. A failed
    // assertion here ends only this helper, and the test itself runs on.
    void OpenScreen(ScreenName screen) {
        ScreensManager::instance->ShowScreen(screen);
        Step(30); // the screen slides in
        const auto hasLoaded = [] { return ScreensManager::instance->GetMiniOrFullLoadingShowing() == 0; };
        ASSERT_TRUE(StepUntil(hasLoaded, 20));
    }
};

TEST_F(PlayerScreensTest, NicknameChangesOnlyIfTheBackendAcceptsIt) {
    Post("/admin/account", {{"cars", R"([{}, {"b_car_id": 2}])"}}); // two cars, whose pictures the player can choose from
    GameManager::instance->UpdateProfilePicURL(backend.Url() + "/content/pictures/");
    OpenScreen(ScreenName::Profile);
    constexpr int editTab = 1;
    FindScreen<ProfileController>(ScreenName::Profile)->OpenProfileEditScreen(editTab);
    const std::string edit = "Profile/Body/Content/Edit/";
    const SceneObject& doneButton = *Find(edit + "Done");
    InputField& nameField = *Find(edit + "Name")->Get<InputField>();
    // One picture per car of the account posted above. Both must be there before a selection can
    // be checked.
    ASSERT_TRUE(StepUntil([&] { return Find(edit + "Cars/Viewport/Row")->ChildCount() == 2; }));
    ASSERT_TRUE(StepUntil([&] { return Find(edit + "Cars")->Get<ToggleGroup>()->Chosen(); })); // the current picture is selected
    EXPECT_FALSE(doneButton.IsActive());

    nameField.SetText(" Zo"); // too short
    EXPECT_FALSE(doneButton.IsActive());

    // The backend refuses this name, because a name can't be a number.
    nameField.SetText("4711");
    PressButton(edit + "Done");
    ASSERT_TRUE(StepUntilMessageBoxOpens());
    // The name must not be stored locally before the backend has agreed, and the field stays open
    // for another try.
    EXPECT_EQ(data->profileDetails->nickname(), "");
    EXPECT_TRUE(nameField.object.IsActive());
    EXPECT_EQ(data->profileDetails->can_edit_nickname, "Y");

    // The backend accepts this name. After that, the player can't change it again.
    nameField.SetText("Zoe Z ");
    // The name was typed with a space at the end, which must be gone from the stored nickname.
    PressButton(edit + "Done");
    ASSERT_TRUE(StepUntil([&] { return !nameField.object.IsActive(); }));
    EXPECT_EQ(data->profileDetails->nickname(), "Zoe Z");
    EXPECT_EQ(data->profileDetails->can_edit_nickname, "N");
}

TEST_F(PlayerScreensTest, SeasonThatHasEndedIsHiddenWithoutFurtherRequests) {
    const std::string seasonLabel = "Profile/Body/Content/Overview/League/Season";
    // Prepares the reply to the next profile request only, so it has to be called before each
    // load.
    const auto setSeasonEnd = [&](int secondsLeft) {
        Value profile = ParseJson(R"({"profile_details": {"user_id": 7}, "c_league": {"c_l": 16}})").value;
        const Value seasonEnd = Value::Members{{"i_d", "N"}, {"t", secondsLeft}};
        profile.Set("season", Value::Members{{"c_s", "Y"}, {"s_name", "S"}, {"s_expiry", seasonEnd}});
        backend.AddFault({{"path", "/api/get_profiledetails"}, {"reply", WriteJson(profile)}});
    };
    // 30 frames of 0.1 s each, enough for a countdown to rewrite its label several times.
    const auto waitThreeSeconds = [&] { Step(30, 0.1f); };
    constexpr int minute = 60; // s
    setSeasonEnd(120 * minute);
    OpenScreen(ScreenName::Profile);
    EXPECT_TRUE(TextOf(seasonLabel).starts_with("SEASON ENDS IN 01h")) << TextOf(seasonLabel); // some seconds are already over

    auto* profileScreen = FindScreen<ProfileController>(ScreenName::Profile);
    // 3000 seconds are left, so the label drops from 50 to 49 minutes as soon as a second has
    // passed. A leftover countdown from the first load would write "01h" over it during the wait.
    setSeasonEnd(50 * minute);
    profileScreen->ProfileDetailsAPI();
    ASSERT_TRUE(StepUntil([&] { return TextOf(seasonLabel).starts_with("SEASON ENDS IN 49m"); }));
    waitThreeSeconds();
    EXPECT_TRUE(TextOf(seasonLabel).starts_with("SEASON ENDS IN 49m")) << "the previous countdown is still running: " << TextOf(seasonLabel);

    setSeasonEnd(0);
    profileScreen->ProfileDetailsAPI();
    ASSERT_TRUE(StepUntil([&] { return !Find(seasonLabel)->IsActiveSelf(); }));
    waitThreeSeconds();
    // One request for opening the screen and one for each of the two explicit reloads. A season
    // that has run out must not trigger another.
    EXPECT_EQ(backend.RequestCount("/api/get_profiledetails"), 3);
}

TEST_F(PlayerScreensTest, InboxMessagesCanOnlyOpenSafeAddresses) {
    // In the first case only the bare space is escaped, while the existing "%20" stays as it is
    // and does not become "%2520". In the mail case an "&" in the subject could start a further
    // mail field, so "cc=x" must not show up in the address. A store other than a known one opens
    // nothing.
    const struct {
        const char* action;        // the message's action, as JSON
        const char* openedAddress; // empty if nothing may be opened
    } cases[] = {
        {.action = R"({"type": "W", "data": {"v": "https://zento.example/a b%20c"}})", .openedAddress = "https://zento.example/a%20b%20c"},
        {.action = R"({"type": "W", "data": {"v": "file:///etc/passwd"}})", .openedAddress = ""},
        {.action = R"({"type": "E", "data": {"to": "a@zento.example", "s": "Hi&cc=x", "v": "1"}})", .openedAddress = "mailto:a@zento.example"},
        {.action = R"({"type": "PS", "data": {"s": "gplay", "v": "//details?id=zento"}})", .openedAddress = "market://details?id=zento"},
        {.action = R"({"type": "PS", "data": {"s": "elsewhere", "v": "//x"}})", .openedAddress = ""},
    };
    std::string openedAddress; // from the first log line about an address
    const int listener = AddLogListener([&](LogLevel, const std::string& line) {
        const std::string prefix = "Open ";
        const size_t start = line.find(prefix);
        if (start != std::string::npos && openedAddress.empty()) openedAddress = line.substr(start + prefix.size());
    });
    for (const auto& test : cases) {
        SCOPED_TRACE(test.action);
        // The listener keeps an address until it is cleared, so without this a case would be
        // compared with the result of the one before.
        openedAddress.clear();
        const Value message = Value::Members{{"action", ParseJson(test.action).value}};
        Post("/admin/account", {{"messages", WriteJson(Value::List{message})}});
        OpenScreen(ScreenName::Inbox);
        const std::string messageRow = "Inbox/Body/Content/List/Viewport/Content/MessageRow";
        ASSERT_TRUE(StepUntil([&] { return Find(messageRow); }));
        // The row has to be pressed first, as the action button belongs to the message that is
        // open.
        PressButton(messageRow);
        FindScreen<Inbox>(ScreenName::Inbox)->OnActionBtnClicked();
        EXPECT_EQ(openedAddress, test.openedAddress);

        // Leaving the inbox lets the next case open it anew and load its own message.
        ScreensManager::instance->ManualDeviceBack();
        ASSERT_TRUE(StepUntilScreenIs(ScreenName::MainMenu));
        Step(40); // the inbox slides out
    }
    RemoveLogListener(listener);
}

TEST_F(PlayerScreensTest, FeedbackIsKeptUntilItHasBeenSent) {
    OpenScreen(ScreenName::FeedBackPopUp);
    const std::string content = "Feedback/Body/Content/";
    InputField& textField = *Find(content + "Text")->Get<InputField>();
    const Button& sendButton = *Find(content + "Send")->Get<Button>();
    // 15 characters, but only 10 without the outer spaces. The 11 characters below are enough.
    textField.SetText("   1234567890  "); // too short without the spaces
    EXPECT_FALSE(sendButton.IsInteractable());
    const std::string feedback = "12345678901";
    textField.SetText(feedback);
    EXPECT_TRUE(sendButton.IsInteractable());

    // Fails a single request, so the retry further down gets through.
    backend.AddFault({{"path", "/api/save_feedback"}, {"status", "503"}});
    PressButton(content + "Send");
    ASSERT_TRUE(StepUntilMessageBoxOpens());
    // The text must survive the failure, or the player would have to type it again.
    EXPECT_EQ(textField.Text(), feedback);
    EXPECT_FALSE(Find(content + "Thanks")->IsActive());

    ASSERT_TRUE(RetryAfterError());
    ASSERT_TRUE(StepUntil([&] { return Find(content + "Thanks")->IsActive(); }));
    // The field is emptied only now that the backend has taken the feedback.
    EXPECT_EQ(textField.Text(), "");
}

} // namespace zento
