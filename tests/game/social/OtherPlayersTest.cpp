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

TEST_F(OtherPlayersTest, TheStickChoosesTheEmojiThatItIsPushedTo) {
    AssetFiles::SetBuiltInFolder("build/content/files");
    GameManager& game = World::CreateObject("Game").Add<GameManager>();
    SceneObject* root =
        Template::FromJson(R"({"name": "Hud", "components": [{"type": "Canvas"}], "children": [{"template": "ui/race/emojis.json"}]})", "test")->Instantiate();
    Step();
    Joystick& stick = *root->GetInChildren<Joystick>();
    const Vector2 middle = UiRect::On(stick.object)->ScreenRect().Centre();
    const float reach = UiRect::On(stick.object)->ScreenRect().width;
    PointerEvent event;
    const auto push = [&](float degrees, float share) {
        const float angle = degrees * std::numbers::pi_v<float> / 180;
        event.position = middle;
        stick.OnPointerDown(event);
        event.position = middle + Vector2{std::sin(angle), std::cos(angle)} * (reach * share);
        stick.OnDrag(event);
        stick.OnPointerUp(event);
        return game.emojiTauntIndex;
    };
    constexpr float far = 2, near = 0.2f;
    for (int i = 0; i < 8; ++i) {
        EXPECT_EQ(push(22.5f + 45 * float(i), far), i);
        EXPECT_EQ(push(22.5f + 45 * float(i + 3), near), i) << "too short to choose another one";
    }
}

TEST_F(OtherPlayersTest, AReportKeepsItsFormWhateverIsWritten) {
    Report report{.opp_Token = "p-12", .user_id = 12, .race_Id = "R7", .report_Msg = "He \"rams\" all", .report_Type = "1,2"};
    EXPECT_EQ(report.ToJs(), R"( {"token": "p-12","race_id":"R7","msg": "He \"rams\" all","type": "1,2" })");
    EXPECT_EQ(report.ToJs_2(), R"( {"user_id": "12","msg": "He \"rams\" all","type": "1,2" })");
    report.opp_Token = R"(x","type": "0)";
    EXPECT_EQ(ParseJson(report.ToJs()).value["token"].ToText(), report.opp_Token);
    EXPECT_EQ(ParseJson(report.ToJs()).value["type"].ToText(), "1,2");
}

} // namespace zento
