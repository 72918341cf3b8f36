/*
 * Tests the driver that plays scripts of user commands against a small menu. Play() writes a
 * script to a file, advances the world in steps of 0.1 s until the driver is done, and returns the
 * printed report, which the tests compare with the expected lines. The last test lets a separate
 * process hang instead.
 */
#include "engine/app/PlayDriver.h"

#include "engine/data/Files.h"
#include "engine/object/Template.h"
#include "engine/ui/Ui.h"
#include "tests/support/TestWorld.h"

#include <thread>

namespace engine {

class PlayDriverTest : public TestWorld {
public:
    bool haveAllCommandsSucceeded = false; // result of the last script

    // Plays the script to its end, and returns what it printed.
    std::string Play(const std::string& script) {
        Files::Write("test.script", script);
        // The capture starts before the driver does, so that the report is complete from its first
        // line.
        testing::internal::CaptureStdout();
        EXPECT_TRUE(PlayDriver::Start(Files::FullPath("test.script"), Files::DataFolder() + "/out"));
        while (PlayDriver::IsPlaying()) Step(1, 0.1f);
        // Finish() is called while the output is still captured, so whatever it prints is part of
        // the returned text.
        haveAllCommandsSucceeded = PlayDriver::Finish();
        return testing::internal::GetCapturedStdout();
    }
};

class TestGreeter : public Component {
public:
    void Greet() {
        // The delay spans about three steps of Play(), so the greeting isn't there yet in the
        // frame of the click.
        CallAfter(0.3f, [] { Log("Hello, player"); });
    }
    // This makes the method available to the button, whose `onClick` calls it by name.
    void Describe(Fields& fields) override { fields.Operation("Greet", &TestGreeter::Greet, this); }
};
const RegisterComponent<TestGreeter> testGreeter("TestGreeter");

static std::string LastLine(const std::string& output) {
    // The search starts before the final line break. For "a\nb\n" it begins at index 2, finds the
    // break at index 1 and returns "b\n". If there is no earlier break, `npos + 1` is 0 and the
    // whole text is returned.
    const size_t previousLineEnd = output.rfind('\n', output.size() - 2);
    return output.substr(previousLineEnd + 1);
}

// Creates a menu in which two buttons have the name Cell. Panel covers the second one. A click on Greet shows the text Hidden.
static SceneObject& CreateMenu() {
    // The order of the children matters: Cell[0] and Cell[1] are numbered by it, the saved state
    // is read by index, and Panel comes last, at the same position as the second Cell.
    const char* json = R"({
        "name": "Menu",
        "components": [{"type": "Canvas"}, {"type": "TestGreeter"}],
        "children": [
            {
                "name": "Greet",
                "components": [
                    {"type": "UiRect", "position": [0, 100]},
                    {"type": "Picture"},
                    {"type": "Button", "onClick": [{"target": "/", "call": "Greet"}, {"target": "/Hidden", "call": "SetActive", "argument": true}]}
                ]
            },
            {
                "name": "Hidden",
                "active": false,
                "components": [{"type": "UiRect", "position": [0, 300]}, {"type": "Label", "text": "Now\nyou see me 42"}]
            },
            {"name": "Cell", "components": [{"type": "UiRect", "position": [200, -100]}, {"type": "Picture"}, {"type": "Button"}]},
            {"name": "Cell", "components": [{"type": "UiRect", "position": [0, -100]}, {"type": "Picture"}, {"type": "Button"}]},
            {
                "name": "Name",
                "components": [{"type": "UiRect", "position": [-300, 0]}, {"type": "Picture"}, {"type": "InputField", "label": "Text"}],
                "children": [{"name": "Text", "components": [{"type": "UiRect"}, {"type": "Label"}]}]
            },
            {"name": "Panel", "components": [{"type": "UiRect", "position": [0, -100]}, {"type": "Picture"}]}
        ]
    })";
    const auto menuTemplate = Template::FromJson(json, "menu");
    return *menuTemplate->Instantiate();
}

TEST_F(PlayDriverTest, PlaysScriptUntilItQuits) {
    CreateMenu();
    const std::string output = Play(R"(
        # comments and blank lines do not count as commands

        wait Menu/Greet
        click Greet
        log Hello
        wait "Hidden" 2
        expect /Menu/Hidden Now you * 42
        click Cell[0]
        type Name Ada Lovelace
        type Name Bob
        expect Name Bob
        key space
        state menu
        quit
        never this)");
    // The eleven commands from the first `wait` to `state` count. `quit` doesn't, and the line
    // after it would be a failure if it were run.
    EXPECT_EQ(LastLine(output), "11 passed, 0 failed\n") << output;
    EXPECT_TRUE(haveAllCommandsSucceeded);

    // `state menu` wrote this file into the output folder that Play() gives to the driver.
    const ParsedJson savedState = ParseJson(Files::Read("out/menu.json").value_or(""));
    const Value& savedScene = savedState.value[1]; // the first scene only has objects that are kept across scenes
    const Value& savedMenu = savedScene["objects"][0];
    const Value& savedHiddenText = savedMenu["children"][1]["text"];
    // The saved text keeps its line break, whereas `expect` above matches it as a space.
    EXPECT_EQ(savedHiddenText.ToText(), "Now\nyou see me 42");
}

TEST_F(PlayDriverTest, PrintsWhyCommandsFailAndGoesOn) {
    // No command clicks Greet here, so the text must be made visible for `expect` to read it.
    CreateMenu().Find("Hidden")->SetActive(true);
    Step(2); // lays out the menu
    // Several commands name objects that don't exist, and each would otherwise wait for the full
    // timeout.
    PlayDriver::objectTimeout = 0.01f;
    // The first command stands right behind the parenthesis, so it is number 1 in the report.
    const std::string output = Play(R"(click Cell
        click Cell[1]
        click /Panel
        click Menu/Panel
        expect Hidden You
        wait Nobody 0.01
        key wow
        type Greet
        screenshot ../up
        dance
        state)");
    // The setting is static and would otherwise also apply to later tests.
    PlayDriver::objectTimeout = 5;

    // `/Panel` fails because a leading slash starts at the root, where only Menu is. `Menu/Panel`
    // is found, but has a picture and no button. The last command succeeds, which shows that the
    // script went on after ten failures.
    EXPECT_EQ(output, "FAIL  1: click Cell: Cell could be /Menu/Cell[0], /Menu/Cell[1]\n"
                      "FAIL  2: click Cell[1]: it is covered by /Menu/Panel\n"
                      "FAIL  3: click /Panel: there is no /Panel\n"
                      "FAIL  4: click Menu/Panel: nothing there takes a touch\n"
                      "FAIL  5: expect Hidden You: it reads \"Now you see me 42\"\n"
                      "FAIL  6: wait Nobody 0.01: there is no Nobody\n"
                      "FAIL  7: key wow: there is no key wow\n"
                      "FAIL  8: type Greet: it takes no text\n"
                      "FAIL  9: screenshot ../up: this cannot be the name of a file\n"
                      "FAIL  10: dance: there is no such command\n"
                      "ok    11: state\n1 passed, 10 failed\n");
    EXPECT_FALSE(haveAllCommandsSucceeded);
}

TEST_F(PlayDriverTest, ExitsWhenTheGameHangs) {
    // In this style, the child process runs the test program anew instead of continuing a fork, in
    // which only the calling thread would exist.
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    Files::Write("test.script", "sleep 1");
    const auto playAndHang = [] {
        // This runs in the child process, so the setting needs no reset.
        PlayDriver::hangTimeout = 0.1f;
        PlayDriver::Start(Files::FullPath("test.script"), ".");
        // One short frame leaves `sleep 1` unfinished. After it no frame follows, which is the
        // hang.
        App::Frame(0.02f);
        while (true) std::this_thread::sleep_for(std::chrono::seconds(1));
    };

    // The loop above never returns, so only the driver can end the process with code 1.
    EXPECT_EXIT(playAndHang(), testing::ExitedWithCode(1), "");
}

} // namespace engine
