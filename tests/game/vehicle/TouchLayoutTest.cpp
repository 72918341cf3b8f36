#include "game/vehicle/UIRectData.h"
#include "tests/support/TestWorld.h"

namespace zento {

class TouchLayoutTest : public TestWorld {};

TEST_F(TouchLayoutTest, EveryControlHasARectangleWhateverIsStored) {
    const struct { const char* stored; UIRectData buttons, tilt; } cases[] = {
        {"", {7}, {7}},
        {"{broken", {7}, {7}},
        {R"({"controls": [{"coords": [{"id": 7, "s": 2}]}]})", {7}, {7}}, // of no mode
        {R"({"controls": [{"mode": 1, "coords": [{"s": 2, "x": 5}, {"id": 7, "s": 90, "a": -3, "x": 12.5, "y": 4}]}]})", {7, 3, 0, 12.5f, 4}, {7}},
        {R"({"controls": [{"mode": 0, "coords": [{"id": 7, "s": 0.8, "a": 0.5, "x": -3, "y": 1e99}]}, {"mode": 1, "coords": []}]})", {7}, {7, 0.8f, 0.5f, -3, 0}}};
    for (const auto& each : cases) {
        // Also after it has been stored again.
        const auto read = UIRectDataInputUtiltity::Parse(each.stored, {7});
        for (const auto& layouts : {read, UIRectDataInputUtiltity::Parse(read.ToText(), {7})})
            for (const int mode : {0, 1}) {
                const UIRectData& expected = mode == 1 ? each.buttons : each.tilt;
                const auto rect = layouts.Find(mode, 7);
                ASSERT_TRUE(rect) << each.stored;
                EXPECT_EQ(WriteJson(WriteRecord(*rect)), WriteJson(WriteRecord(expected))) << each.stored << " " << mode;
            }
    }
}

} // namespace zento
