#include "engine/content/Content.h"
#include "engine/render/LodGroup.h"
#include "engine/ui/WorldText.h"
#include "game/combat/BaseWeaponHandler.h"
#include "game/garage/CarMounts.h"
#include "game/vehicle/CarSettings.h"
#include "game/vehicle/appearance/CarMaker.h"
#include "tests/support/Backend.h"
#include "tests/support/TestWorld.h"

#include <algorithm>
#include <chrono>

namespace zento {

// Builds cars from the game's real content.
class CarMakerTest : public TestWorld {
public:
    std::vector<std::string> reports;         // what the callbacks of the last builder have received, in order
    static constexpr double retrySeconds = 4; // two retries, each after two seconds; see StartBuilding

    void SetUp() override {
        AssetFiles::SetBuiltInFolder("build/content/files");
        Content::Reset();
        Content::Start("");
        World::CreateObject("Content").Add<AddressableManager>();
    }
    void TearDown() override { Content::Reset(); }

    // Returns the record of a simple car. `members` is a JSON object whose members replace those of the record.
    static std::shared_ptr<CarDetails> MakeDetails(const std::string& members = "{}") {
        auto details = std::make_shared<CarDetails>();
        const char* simpleCar = R"({
            "car_type": 1,
            "b_car_id": 1,
            "body": {"c_stat": "COLORED", "c": "#336699", "surf": 1},
            "rim": {"c": "#FF0000", "sty": 1, "surf": 1, "lin": "NONE"},
            "brake_c": "NONE"
        })";
        ReadRecord(ParseJson(simpleCar).value, *details, "test");
        ReadRecord(ParseJson(members).value, *details, "test");
        return details;
    }
    std::shared_ptr<CarMaker> StartBuilding(const std::shared_ptr<CarDetails>& details) {
        reports.clear();
        auto maker = std::make_shared<CarMaker>();
        maker->SetCarDetails(details).SetRetry(2, 2).RegisterGlobalAction("Player");
        maker->SetActioOnComplete([this](SceneObject& car) { reports.push_back(car.name); });
        maker->SetActioOnComplete("7", [this](const std::string& key, SceneObject&) { reports.push_back(key); });
        maker->SetActioOnError([this](const std::string&, const std::string& message) { reports.push_back(message); });
        maker->BuildCar();
        return maker;
    }
    std::shared_ptr<CarMaker> BuildCar(const std::string& members = "{}") {
        auto maker = StartBuilding(MakeDetails(members));
        EXPECT_TRUE(StepUntil([&] { return !reports.empty(); }, 30));
        EXPECT_TRUE(maker->isCarBuilt) << (reports.empty() ? "" : reports.front());
        return maker;
    }

    // Runs frames as fast as possible until the condition is true. Use this to wait for game time to pass. Returns false after 30 s of real time.
    bool StepQuicklyUntil(const std::function<bool()>& condition) {
        const auto deadline = std::chrono::steady_clock::now() + std::chrono::seconds(30);
        while (!condition() && std::chrono::steady_clock::now() < deadline) Step();
        return condition();
    }
    // Runs frames for this many seconds of real time.
    static void StepFor(float seconds) {
        StepUntil([] { return false; }, seconds);
    }

    static int CountObjects(const CarMaker& maker, const std::string& name) {
        int count = 0;
        maker.carGO->ForEachDescendant([&](const SceneObject& object) {
            if (object.name == name) ++count;
        });
        return count;
    }
    static size_t CarCount() { return World::FindComponents<CarSettings>(true).size(); }
};

TEST_F(CarMakerTest, BuildsAllPartsOfTheCarRecordAndRemovesThemAgain) {
    const int listener = CarMaker::OnCarCompleted.Add([this](const std::string& name, SceneObject&) { reports.push_back(name); });
    const auto maker = BuildCar(R"({
        "n_plate": {"v": "<b>ANN"},
        "brake_c": "#00FF00",
        "spoil": 2, "rails": 1, "skirt": 1, "add_l": 1,
        "front_shield": 1, "back_shield": 1, "side_shield": 1,
        "flames": 1,
        "accr": {"1": 1},
        "wp_id": 1,
        "repair": {"b": {"v": 21}}
    })");
    CarMaker::OnCarCompleted.Remove(listener);
    const std::vector<std::string> expectedReports{
        "BaseCar_1", // name of the car, from the first callback of StartBuilding
        "7",         // key of the second callback
        "Player",    // name of the builder, from OnCarCompleted
    };
    EXPECT_EQ(reports, expectedReports);

    // The colours and the parts are those of the record.
    EXPECT_EQ(maker->bodyMat->GetColour("_BaseColor").ToHex(), "336699");
    EXPECT_EQ(maker->wheelRimMat->GetColour("_BaseColor").ToHex(), "FF0000");
    EXPECT_EQ(maker->carGO->Find("BaseCar/NumberPlate/NumberPlateText")->Get<WorldText>()->Text(), "<b>ANN");
    for (const Ref<SceneObject>& part : {maker->spoilersGO, maker->roofRailsGO, maker->sideSkirtsGO, maker->focusLightsGO, maker->frontShieldGO,
                                         maker->backShieldGO, maker->sideShieldGO, maker->flamesGO, maker->accessoryGO, maker->carCharacterTrans})
        EXPECT_TRUE(part && part->IsActive());
    EXPECT_EQ(maker->WheelsList().size(), 4u);
    EXPECT_EQ(CountObjects(*maker, "Wheel_Rim_Strip"), 0); // the record has no rim strips
    EXPECT_TRUE(maker->carGO->Find("WheelModels/Wheel_2/Car_Wheel_2/RotatingObjects"));
    const auto exists = [](const auto& reference) { return bool(reference); };
    EXPECT_EQ(std::count_if(maker->wheelFlames.begin(), maker->wheelFlames.end(), exists), 4);
    EXPECT_TRUE(maker->currentCarSettings->isCarSpawned);

    // The damage of 21 % appears gradually.
    Step(30);
    EXPECT_NEAR(maker->carDamage->Get<MeshView>()->CurrentMaterial()->GetColour("_BaseColor").a, 0.21f, 0.001f);
    EXPECT_EQ(complaints, std::vector<std::string>{});

    maker->RemoveCar();
    maker->RemoveCar(); // calling it twice has no effect
    Step();
    EXPECT_EQ(CarCount(), 0u);
    EXPECT_EQ(World::FindComponents<MeshView>(true).size(), 0u);
}

TEST_F(CarMakerTest, CarCanHaveADecal) {
    const auto maker = BuildCar(R"({"body": {"c_stat": "NONE", "decal": 1}})");
    EXPECT_TRUE(maker->bodyMat->GetTexture("_BaseMap"));
}

TEST_F(CarMakerTest, CarCanChangeItsColourUntilItIsRemoved) {
    const auto maker = BuildCar(R"({"body": {"c_stat": "DYNAMIC", "dynamic": {"c": ["#FF0000", "#00FF00"], "cst": 1, "ctd": 1}}})");
    const auto currentColour = [&] { return maker->bodyMat->GetColour("_BaseColor"); };
    maker->SetCarDetails(MakeDetails()); // a new record must not stop the change of colours
    for (const char* colour : {"FF0000", "00FF00", "FF0000"}) EXPECT_TRUE(StepQuicklyUntil([&] { return currentColour().ToHex() == colour; }));

    maker->RemoveCar();
    Step(3);
    const Colour lastColour = currentColour();
    Step(200); // 4 s; the colours would have changed
    EXPECT_EQ(currentColour(), lastColour);
}

TEST_F(CarMakerTest, InvisibleCarHasNoDecalAndOnlyFaintOutlines) {
    const auto maker = BuildCar(R"({"invisibility": 1, "body": {"c_stat": "NONE", "decal": 1}, "spoil": 1})");
    EXPECT_FALSE(maker->bodyMat->GetTexture("_BaseMap") || maker->carCharacterTrans);
    EXPECT_EQ(maker->bodyMat->Shader(), "Shader Graphs/PearlescentShader");
    EXPECT_TRUE(maker->invisibleMesh->IsActive());
    EXPECT_FALSE(maker->headLightStripGO->IsActive());
    EXPECT_EQ(CountObjects(*maker, "Wheel_Tire"), 8); // four tyres and their outlines
}

TEST_F(CarMakerTest, CarIsNotBuiltWithoutItsModel) {
    const double startTime = Time::Now();
    const auto maker = StartBuilding(MakeDetails(R"({"b_car_id": 99})"));
    ASSERT_TRUE(StepQuicklyUntil([&] { return !reports.empty(); }));
    Step(300); // no further reports may follow
    EXPECT_EQ(reports, std::vector<std::string>{"Unable to download car model"});
    EXPECT_GT(Time::Now() - startTime, retrySeconds);
    EXPECT_FALSE(maker->isCarBuilt);
    EXPECT_EQ(CarCount(), 0u);
}

TEST_F(CarMakerTest, RetriesMissingPartsAndThenBuildsTheCarWithoutThem) {
    constexpr const char* missingParts[] = {
        R"({"rim": {"sty": 99}})", R"({"spoil": 99})", R"({"accr": {"1": 99}})", R"({"wp_id": 99})", R"({"body": {"c_stat": "NONE", "decal": 99}})",
    };
    for (const char* missingPart : missingParts) {
        const double startTime = Time::Now();
        const auto maker = StartBuilding(MakeDetails(missingPart));
        ASSERT_TRUE(StepQuicklyUntil([&] { return !reports.empty(); }));
        EXPECT_TRUE(maker->isCarBuilt) << missingPart;
        EXPECT_EQ(reports.front(), "BaseCar_1");
        EXPECT_GT(Time::Now() - startTime, retrySeconds);
        maker->RemoveCar();
        Step();
    }
}

TEST_F(CarMakerTest, BuilderThatIsStoppedEarlyReportsNothingAndLeavesNoCar) {
    BuildCar(); // loads all assets, so that the next cars only take a few frames
    const std::string members = R"({
        "spoil": 1,
        "accr": {"1": 1},
        "wp_id": 1,
        "repair": {"b": {"v": 50}},
        "upgr_visualization": {"led": {"id": 1, "color": "red"}}
    })";
    const auto expectNoCar = [this](int framesBeforeStop) {
        reports.clear();
        Step(20);
        EXPECT_TRUE(reports.empty()) << framesBeforeStop;
        ASSERT_EQ(CarCount(), 0u) << framesBeforeStop;
    };
    // A builder can be stopped in two ways: by removing the car, or by destroying the builder.
    for (int frames = 0; frames < 30; frames += 2) {
        auto destroyedMaker = StartBuilding(MakeDetails(members));
        Step(frames);
        destroyedMaker = nullptr;
        expectNoCar(frames);

        const auto maker = StartBuilding(MakeDetails(members));
        Step(frames + 1);
        maker->RemoveCar();
        expectNoCar(frames + 1);
    }
}

// In the garage, this callback refers to the previous car, to show it again if building fails. If builders kept their callbacks, the garage
// would keep all cars that it has ever shown.
TEST_F(CarMakerTest, ReleasesTheErrorCallbackWhenTheCarIsBuilt) {
    const auto capturedObject = std::make_shared<int>();
    const auto maker = StartBuilding(MakeDetails());
    maker->SetActioOnError([capturedObject](const std::string&, const std::string&) {});
    ASSERT_TRUE(StepUntil([&] { return maker->isCarBuilt; }, 30));
    Step();
    EXPECT_EQ(capturedObject.use_count(), 1);
}

TEST_F(CarMakerTest, AddOnsCanBeReplacedOnABuiltCar) {
    const auto maker = BuildCar(R"({"wp_id": 1, "accr": {"1": 1}})");
    const Ref<SceneObject> accessory = maker->accessoryGO;
    // Waits until the add-on is loaded and the car's record has the expected weapon. The record only changes when the weapon's table of positions is
    // loaded, too.
    const auto waitForAddOn = [&](const ContentOperation& load, int expectedWeapon) {
        EXPECT_TRUE(StepUntil([&] { return load.IsDone() && maker->carDetails->wp_id == expectedWeapon; }));
        StepFor(0.2f);
    };
    constexpr bool keepsAccessory = false, removesAccessory = true, removesWeapon = true, isInGarage = true;
    constexpr int missingId = 99, noWeapon = 0, firstWeapon = 1, doorWeapon = 2;

    // If an add-on is missing, the car keeps its previous one.
    waitForAddOn(maker->WeaponsEquip(missingId, removesAccessory, isInGarage), firstWeapon);
    waitForAddOn(maker->CarAccessoriesEquip(1, missingId, removesWeapon), firstWeapon);
    EXPECT_TRUE(maker->isCarBuilt && maker->carGO && accessory);
    EXPECT_EQ(reports.size(), 2u); // both are from building the car

    // This weapon is mounted on the doors, where it doesn't need the place of an accessory.
    waitForAddOn(maker->WeaponsEquip(doorWeapon, keepsAccessory, isInGarage), doorWeapon);
    EXPECT_EQ(maker->carGO->GetAllInChildren<BaseWeaponHandler>().size(), 1u);
    EXPECT_EQ(maker->GetEquippedWeaponCatergory(), std::vector{Car_Accessory_Or_Weapon_Categories::None});
    const auto& weaponMeshes = maker->GetLodsListBasedOnKey("W", 0, true);
    EXPECT_FALSE(weaponMeshes.empty());
    for (const Ref<MeshView>& mesh : weaponMeshes) EXPECT_TRUE(mesh);

    // An accessory can replace the previous accessory and the weapon.
    constexpr int category = 2, accessoryId = 1;
    waitForAddOn(maker->CarAccessoriesEquip(category, accessoryId, removesWeapon), noWeapon);
    EXPECT_FALSE(accessory);
    EXPECT_EQ(maker->carDetails->accr, (std::map<Car_Accessory_Or_Weapon_Categories, int>{{Car_Accessory_Or_Weapon_Categories::c2, accessoryId}}));
    EXPECT_TRUE(maker->GetEquippedWeaponCatergory().empty());

    // A weapon can replace the accessory.
    waitForAddOn(maker->WeaponsEquip(doorWeapon, removesAccessory, isInGarage), doorWeapon);
    EXPECT_TRUE(maker->carDetails->accr.empty());
}

TEST_F(CarMakerTest, UpgradeVisualizationReplacesLightsInsteadOfAddingMore) {
    std::string carWithAllLights;
    const Value carsForSale = ParseJson(*AssetFiles::Read("cars/pictured.json")).value;
    for (const Value& car : carsForSale.Items())
        if (car["unit_id"].ToText() == "8") carWithAllLights = WriteJson(car);
    const auto maker = BuildCar(carWithAllLights);
    const auto meshCount = [&] { return maker->carGO->GetAllInChildren<MeshView>().size(); };
    const size_t initialMeshCount = meshCount();
    ASSERT_TRUE(maker->ledLightGlow && maker->CarTrails && maker->glowLight);
    ASSERT_EQ(CountObjects(*maker, "RimLight"), 4);

    UpgrVisualization& lights = *maker->carDetails->upgr_visualization;
    lights.led.color = "#00FF00";
    lights.rim_lights = {.id = 1, .color = "#00FF00"};
    for (int i = 0; i < 3; ++i) {
        maker->UpgradeVisualization();
        StepFor(0.2f);
    }

    EXPECT_TRUE(StepUntil([&] { return meshCount() == initialMeshCount; })) << meshCount() << " instead of " << initialMeshCount;
    EXPECT_EQ(maker->ledLightMat->GetColour("_BaseColor").ToHex(), "00FF00");
}

} // namespace zento
