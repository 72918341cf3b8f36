#include "engine/object/Template.h"
#include "engine/ui/Label.h"
#include "game/core/GameManager.h"
#include "game/core/content/AddressableManager.h"
#include "game/core/ui/CustomButton.h"
#include "game/garage/RPTuneUpgradeItem.h"
#include "game/vehicle/CarMaker.h"
#include "tests/support/Backend.h"
#include "tests/support/TestWorld.h"

namespace zento {

class GarageTest : public TestWorld {
public:
    void SetUp() override {
        AssetFiles::SetBuiltInFolder("build/content/files");
        Content::Reset();
        Content::Start("");
        World::CreateObject("Game").Add<GameManager>();
        World::CreateObject("Content").Add<AddressableManager>();
    }
    void TearDown() override {
        EXPECT_EQ(complaints, std::vector<std::string>());
        Content::Reset();
    }
};

namespace {

TEST_F(GarageTest, BuildsEveryCarOnOffer) {
    std::vector<CarDetails> cars;
    ASSERT_TRUE(ReadRecord(ParseJson(*AssetFiles::Read("cars/pictured.json")).value, cars, "cars/pictured.json"));
    ASSERT_GT(cars.size(), 10u);
    for (const CarDetails& car : cars) {
        int built = 0;
        std::string failure;
        const auto maker = std::make_shared<CarMaker>();
        maker->SetCarDetails(std::make_shared<CarDetails>(car));
        maker->SetActioOnComplete([&](SceneObject&) { ++built; });
        maker->SetActioOnError([&](const std::string&, const std::string& message) { failure = message; });
        maker->BuildCar();
        EXPECT_TRUE(StepUntil([&] { return built > 0 || !failure.empty(); })) << car.unit_id;
        EXPECT_EQ(failure, "") << car.unit_id;
        const UpgrVisualization lights = car.upgr_visualization.value_or(UpgrVisualization()); // that it is sold for
        EXPECT_TRUE((lights.ug.id == 0 || maker->glowLight) && (lights.led.id == 0 || maker->ledLightGlow)) << car.unit_id;
        const bool hasRimLights = maker->carGO->Find("WheelModels/Wheel_0/Car_Wheel_0/RimLight");
        EXPECT_TRUE((lights.trails == 0 || maker->CarTrails) && (lights.rim_lights.id == 0 || hasRimLights)) << car.unit_id;
        maker->RemoveCar();
    }
}

TEST_F(GarageTest, ARowTakesPointsUntilItIsFull) {
    SceneObject* canvas =
        Template::FromJson(R"({"components": [{"type": "Canvas"}], "children": [{"template": "ui/garage/tuneRow.json", "name": "Row"}]})", "test")
            ->Instantiate();
    Step();
    auto& row = *canvas->Find("Row")->Get<RPTuneUpgradeItem>();
    CustomButton &add = *canvas->Find("Row/Add")->Get<CustomButton>(), &remove = *canvas->Find("Row/Remove")->Get<CustomButton>();
    const auto progress = [&] { return canvas->Find("Row/Progress")->Get<Label>()->Text(); };

    int points = 5;
    const auto change = [&](int by) {
        return [&points, by](UpgradeData, const RPTuneUpgradeItem::Confirm& confirm) {
            points += by;
            confirm(true, points > 0, points < 5);
        };
    };
    UpgradePercentage given;
    given.current = 8;
    given.maximum = 10;
    given.percentage = 80;
    row.Init(UpgradeData::luck_factor, "FF6B2C", given, true, change(-1), change(1));
    EXPECT_EQ(progress(), "8/10");
    EXPECT_FALSE(remove.isInteractable);

    add.onClick.Raise();
    add.onClick.Raise();
    EXPECT_EQ(progress(), "<color=#FF6B2C>10</color>/10");
    EXPECT_FALSE(add.isInteractable); // there are points, but no room
    EXPECT_TRUE(remove.isInteractable);

    remove.onClick.Raise();
    EXPECT_EQ(points, 4);
    EXPECT_TRUE(add.isInteractable);
    EXPECT_EQ(row.GetUpdatedData().current, 9);
}

} // namespace
} // namespace zento
