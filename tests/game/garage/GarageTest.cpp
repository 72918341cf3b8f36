/*
 * Checks that cars can be built from the built-in content and that a tuning row keeps to its
 * limits. The first test drives one CarMaker per car and waits for its callbacks. The second one
 * plays the part of the garage screen: it owns the shared points and answers each request of the
 * row through the Confirm callback.
 */
#include "engine/object/Template.h"
#include "engine/ui/Label.h"
#include "game/core/GameManager.h"
#include "game/core/content/AddressableManager.h"
#include "game/core/ui/CustomButton.h"
#include "game/garage/RPTuneUpgradeItem.h"
#include "game/vehicle/appearance/CarMaker.h"
#include "tests/support/Backend.h"
#include "tests/support/TestWorld.h"

namespace zento {

class GarageTest : public TestWorld {
public:
    void SetUp() override {
        AssetFiles::SetBuiltInFolder("build/content/files");
        // Content is used through static functions, so it is reset before the start and again in
        // TearDown, to keep the tests independent of each other.
        Content::Reset();
        Content::Start("");
        World::CreateObject("Game").Add<GameManager>();
        World::CreateObject("Content").Add<AddressableManager>();
    }
    void TearDown() override {
        // A test also fails if anything was added to the complaints while it ran, even if its own
        // expectations hold.
        EXPECT_EQ(complaints, std::vector<std::string>());
        Content::Reset();
    }
};

namespace {

TEST_F(GarageTest, EveryCarOnOfferIsBuiltWithItsLights) {
    std::vector<CarDetails> cars;
    ASSERT_TRUE(ReadRecord(ParseJson(*AssetFiles::Read("cars/pictured.json")).value, cars, "cars/pictured.json"));
    // With an empty list, the loop below would check nothing and the test would still pass.
    ASSERT_GT(cars.size(), 10u);
    for (const CarDetails& car : cars) {
        SCOPED_TRACE("car " + car.unit_id);
        bool isBuilt = false;
        std::string error;
        const auto maker = std::make_shared<CarMaker>();
        maker->SetCarDetails(std::make_shared<CarDetails>(car));
        maker->SetActioOnComplete([&](SceneObject&) { isBuilt = true; });
        maker->SetActioOnError([&](const std::string&, const std::string& message) { error = message; });
        maker->BuildCar();
        // An error also ends the wait, so that the next line can print its text. EXPECT lets the
        // test go on to the remaining cars after a failure.
        EXPECT_TRUE(StepUntil([&] { return isBuilt || !error.empty(); }));
        EXPECT_EQ(error, "");

        // A car without this record gets a default one. The checks below work in one direction: an
        // id other than 0 requires the light, but an id of 0 doesn't require that it is missing.
        const UpgrVisualization lights = car.upgr_visualization.value_or(UpgrVisualization());
        if (lights.ug.id != 0) {
            EXPECT_TRUE(maker->glowLight);
        }
        if (lights.led.id != 0) {
            EXPECT_TRUE(maker->ledLightGlow);
        }
        if (lights.trails != 0) {
            EXPECT_TRUE(maker->CarTrails);
        }
        if (lights.rim_lights.id != 0) {
            EXPECT_TRUE(maker->carGO->Find("WheelModels/Wheel_0/Car_Wheel_0/RimLight"));
        }
        maker->RemoveCar();
    }
}

// The garage screen shares the points of the player between all rows. This row shows the car's luck, which is 8 of 10.
TEST_F(GarageTest, TuningRowAcceptsPointsUntilItIsFull) {
    constexpr const char* canvasJson = R"({"components": [{"type": "Canvas"}], "children": [{"template": "ui/garage/tuneRow.json", "name": "Row"}]})";
    SceneObject* canvas = Template::FromJson(canvasJson, "test")->Instantiate();
    Step();
    auto& row = *canvas->Find("Row")->Get<RPTuneUpgradeItem>();
    CustomButton& addButton = *canvas->Find("Row/Add")->Get<CustomButton>();
    CustomButton& removeButton = *canvas->Find("Row/Remove")->Get<CustomButton>();
    const Label& progress = *canvas->Find("Row/Progress")->Get<Label>();

    constexpr int totalPoints = 5;
    int pointsLeft = totalPoints;
    const auto confirmChange = [&](const RPTuneUpgradeItem::Confirm& confirm) {
        // A point can be returned only if one was taken. With 3 of 5 points left, both are
        // allowed, so it is the row itself that must refuse a value above its maximum.
        const bool canAdd = pointsLeft > 0, canRemove = pointsLeft < totalPoints;
        confirm(true, canAdd, canRemove);
    };
    const auto takePoint = [&](UpgradeData, const RPTuneUpgradeItem::Confirm& confirm) {
        --pointsLeft;
        confirmChange(confirm);
    };
    const auto returnPoint = [&](UpgradeData, const RPTuneUpgradeItem::Confirm& confirm) {
        ++pointsLeft;
        confirmChange(confirm);
    };
    UpgradePercentage luck;
    luck.current = 8;
    luck.maximum = 10;
    luck.percentage = 80;
    row.Init(UpgradeData::luck_factor, "FF6B2C", luck, true, takePoint, returnPoint);
    EXPECT_EQ(progress.Text(), "8/10");
    // No point has been added yet. The 8 that the car starts with can't be taken away.
    EXPECT_FALSE(removeButton.isInteractable);

    addButton.onClick.Raise();
    addButton.onClick.Raise();
    EXPECT_EQ(progress.Text(), "<color=#FF6B2C>10</color>/10");
    EXPECT_FALSE(addButton.isInteractable) << "points are left, but the row is full";
    EXPECT_TRUE(removeButton.isInteractable);

    removeButton.onClick.Raise();
    // Two points were taken and one was returned: 5 - 2 + 1 = 4. The row's own value goes from 10
    // to 9.
    EXPECT_EQ(pointsLeft, totalPoints - 1);
    EXPECT_TRUE(addButton.isInteractable);
    EXPECT_EQ(row.GetUpdatedData().current, 9);
}

} // namespace
} // namespace zento
