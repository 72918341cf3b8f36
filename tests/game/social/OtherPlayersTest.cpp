/*
 * Checks that the emoji joystick picks the emoji towards which it is dragged, and that quotes in a
 * report stay inside their own JSON field. The first test loads the emoji template into a canvas,
 * sends pointer events to the joystick and reads the choice from GameManager. The second only
 * builds and parses text.
 */
#include "engine/object/Template.h"
#include "engine/ui/Ui.h"
#include "game/core/GameManager.h"
#include "game/social/Joystick.h"
#include "game/social/Opponent_playerInfo.h"
#include "tests/support/TestWorld.h"

#include <cmath>
#include <numbers>

namespace zento {

class OtherPlayersTest : public TestWorld {};

TEST_F(OtherPlayersTest, JoystickChoosesTheEmojiInItsDirection) {
    AssetFiles::SetBuiltInFolder("build/content/files");
    GameManager& game = World::CreateObject("Game").Add<GameManager>();
    constexpr const char* hudJson = R"({"name": "Hud", "components": [{"type": "Canvas"}], "children": [{"template": "ui/race/emojis.json"}]})";
    SceneObject* hud = Template::FromJson(hudJson, "test")->Instantiate();
    Step();
    Joystick& joystick = *hud->GetInChildren<Joystick>();
    const Rect joystickRect = UiRect::On(joystick.object)->ScreenRect();

    // Drags the joystick from its centre and returns the chosen emoji. The distance is a multiple of the joystick's width.
    const auto chooseEmoji = [&](float degrees, float distance) {
        // Sine gives x and cosine gives y, so 0 degrees points along the y axis and 90 degrees
        // along the x axis.
        const float angle = degrees * std::numbers::pi_v<float> / 180;
        const Vector2 direction{std::sin(angle), std::cos(angle)};
        PointerEvent event;
        event.position = joystickRect.Centre();
        joystick.OnPointerDown(event);
        event.position = joystickRect.Centre() + direction * (joystickRect.width * distance);
        joystick.OnDrag(event);
        joystick.OnPointerUp(event);
        return game.emojiTauntIndex;
    };
    constexpr int emojiCount = 8;
    constexpr float degreesPerEmoji = 360.0f / emojiCount;
    constexpr float longDistance = 2, shortDistance = 0.2f;
    for (int emoji = 0; emoji < emojiCount; ++emoji) {
        // Half a sector is added to aim at its middle, away from the borders: emoji 0 is at 22.5
        // degrees, emoji 7 at 337.5.
        const float centreOfEmoji = (float(emoji) + 0.5f) * degreesPerEmoji;
        const float otherDirection = centreOfEmoji + 3 * degreesPerEmoji;
        EXPECT_EQ(chooseEmoji(centreOfEmoji, longDistance), emoji);
        // Relies on the long drag just before it, whose choice must remain. For emoji 0, this
        // short drag points to 157.5 degrees, the sector of emoji 3.
        EXPECT_EQ(chooseEmoji(otherDirection, shortDistance), emoji) << "a short movement must not choose another emoji";
    }
}

TEST_F(OtherPlayersTest, TextInAReportCannotChangeItsOtherFields) {
    Report report{.opp_Token = "p-12", .user_id = 12, .race_Id = "R7", .report_Msg = "He \"rams\" all", .report_Type = "1,2"};
    EXPECT_EQ(report.ToJs(), R"( {"token": "p-12","race_id":"R7","msg": "He \"rams\" all","type": "1,2" })");
    EXPECT_EQ(report.ToJs_2(), R"( {"user_id": "12","msg": "He \"rams\" all","type": "1,2" })");

    report.opp_Token = R"(x","type": "0)"; // tries to set another type
    // Without escaping, the quote after x would end the token and a second "type" would follow.
    // Parsing the text back shows that the whole string is still the token.
    const Value json = ParseJson(report.ToJs()).value;
    EXPECT_EQ(json["token"].ToText(), report.opp_Token);
    EXPECT_EQ(json["type"].ToText(), "1,2");
}

} // namespace zento
