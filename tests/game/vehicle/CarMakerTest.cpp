/*
 * These tests build whole cars from the sample content and check the objects, materials and
 * reports that result. Record makes the description of a car, Start hands it to a CarMaker and
 * begins the build, and Build also waits for the first report. The callbacks write into the shared
 * list told, which is how the tests see success, failure and their order. A build goes on over
 * many frames, so nothing is there until the world has been stepped.
 */
#include "engine/content/Content.h"
#include "engine/render/LodGroup.h"
#include "engine/ui/WorldText.h"
#include "game/combat/BaseWeaponHandler.h"
#include "game/garage/CarMounts.h"
#include "game/vehicle/CarMaker.h"
#include "game/vehicle/CarSettings.h"
#include "tests/support/Backend.h"
#include "tests/support/TestWorld.h"

#include <algorithm>
#include <chrono>

namespace zento {

// Cars of the sample content.
class CarMakerTest : public TestWorld {
public:
    std::vector<std::string> told; // by the last builder, in order

    // The folder is set before Content starts, and the reset before that drops what an earlier
    // test left behind.
    void SetUp() override {
        AssetFiles::SetBuiltInFolder("build/content/files");
        Content::Reset();
        Content::Start("");
        World::CreateObject("Content").Add<AddressableManager>();
    }
    void TearDown() override { Content::Reset(); }

    // Both texts are read into the same record, so a member that the second one doesn't name keeps
    // its basic value. With {"spoil": 2} the body is still #336699.
    static std::shared_ptr<CarDetails> Record(const std::string& members = "{}") {
        auto record = std::make_shared<CarDetails>();
        ReadRecord(ParseJson(R"({"car_type": 1, "b_car_id": 1, "body": {"c_stat": "COLORED", "c": "#336699", "surf": 1}, "brake_c": "NONE",
                                 "rim": {"c": "#FF0000", "sty": 1, "surf": 1, "lin": "NONE"}})")
                       .value,
                   *record, "test");
        ReadRecord(ParseJson(members).value, *record, "test");
        return record;
    }
    // The caller must keep the returned pointer, since a build ends when its builder is dropped.
    // With SetRetry(2, 2), a missing part is given up only after more than 4 s of game time, which
    // the tests with missing parts measure.
    std::shared_ptr<CarMaker> Start(const std::shared_ptr<CarDetails>& record) {
        told.clear();
        auto maker = std::make_shared<CarMaker>();
        maker->SetCarDetails(record).SetRetry(2, 2).RegisterGlobalAction("Player");
        maker->SetActioOnComplete([this](SceneObject& car) { told.push_back(car.name); });
        maker->SetActioOnComplete("7", [this](const std::string& key, SceneObject&) { told.push_back(key); });
        maker->SetActioOnError([this](const std::string&, const std::string& message) { told.push_back(message); });
        maker->BuildCar();
        return maker;
    }
    std::shared_ptr<CarMaker> Build(const std::string& members = "{}") {
        auto maker = Start(Record(members));
        EXPECT_TRUE(StepUntil([&] { return !told.empty(); }, 30));
        // The first report may also be an error, so the build is checked separately and that
        // report is printed if it failed.
        EXPECT_TRUE(maker->isCarBuilt) << (told.empty() ? "" : told.front());
        return maker;
    }
    // Without waiting for the clock on the wall.
    template <class Condition> bool StepFast(Condition condition) {
        // The limit is 30 s of real time and only stops a hang. Game time advances with each Step,
        // however quickly the steps follow one another.
        const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(30);
        while (!condition() && std::chrono::steady_clock::now() < end) Step();
        return condition();
    }
    int CountOf(const CarMaker& maker, const std::string& name) {
        int count = 0;
        maker.carGO->ForEachDescendant([&](SceneObject& object) { count += object.name == name; });
        return count;
    }
    static size_t CarsThere() { return World::FindComponents<CarSettings>(true).size(); }
};

TEST_F(CarMakerTest, ACarIsWhatItsRecordSays) {
    const int listener = CarMaker::OnCarCompleted.Add([this](const std::string& name, SceneObject&) { told.push_back(name); });
    const auto maker =
        Build(R"({"n_plate": {"v": "<b>ANN"}, "spoil": 2, "rails": 1, "skirt": 1, "add_l": 1, "front_shield": 1, "back_shield": 1, "side_shield": 1,
                                 "flames": 1, "repair": {"b": {"v": 21}}, "accr": {"1": 1}, "wp_id": 1, "brake_c": "#00FF00"})");
    // The event outlives the test and the listener captures this fixture, so it has to be removed
    // here.
    CarMaker::OnCarCompleted.Remove(listener);
    // The car's own name comes first, then the key of the second callback. "Player" is the name
    // given to RegisterGlobalAction, so the global event is the last to be told.
    EXPECT_EQ(told, (std::vector<std::string>{"BaseCar_1", "7", "Player"}));
    EXPECT_EQ(maker->bodyMat->GetColour("_BaseColor").ToHex(), "336699");
    EXPECT_EQ(maker->wheelRimMat->GetColour("_BaseColor").ToHex(), "FF0000");
    // The tag must come through as plain characters and not vanish from the text.
    EXPECT_EQ(maker->carGO->Find("BaseCar/NumberPlate/NumberPlateText")->Get<WorldText>()->Text(), "<b>ANN");
    for (const Ref<SceneObject>& part : {maker->spoilersGO, maker->roofRailsGO, maker->sideSkirtsGO, maker->focusLightsGO, maker->frontShieldGO,
                                         maker->backShieldGO, maker->sideShieldGO, maker->flamesGO, maker->accessoryGO, maker->carCharacterTrans})
        EXPECT_TRUE(part && part->IsActive());
    EXPECT_EQ(maker->WheelsList().size(), 4u);
    EXPECT_EQ(CountOf(*maker, "Wheel_Rim_Strip"), 0); // the record wants none
    EXPECT_TRUE(maker->carGO->Find("WheelModels/Wheel_2/Car_Wheel_2/RotatingObjects"));
    EXPECT_EQ(std::count_if(maker->wheelFlames.begin(), maker->wheelFlames.end(), [](const auto& flame) { return bool(flame); }), 4);
    EXPECT_TRUE(maker->currentCarSettings->isCarSpawned);
    Step(30);
    // The repair value is a percentage that becomes the opacity of the damage: 21 gives 0.21.
    EXPECT_NEAR(maker->carDamage->Get<MeshView>()->CurrentMaterial()->GetColour("_BaseColor").a, 0.21f, 0.001f);
    for (const std::string& complaint : complaints) ADD_FAILURE() << complaint;

    maker->RemoveCar();
    // The second call finds no car any more and must do no harm.
    maker->RemoveCar();
    Step();
    EXPECT_EQ(CarsThere(), 0u);
    EXPECT_EQ(World::FindComponents<MeshView>(true).size(), 0u);
}

TEST_F(CarMakerTest, PaintFollowsItsMode) {
    const auto decal = Build(R"({"body": {"c_stat": "NONE", "decal": 1}})");
    EXPECT_TRUE(decal->bodyMat->GetTexture("_BaseMap"));
    const auto cycling = Build(R"({"body": {"c_stat": "DYNAMIC", "dynamic": {"c": ["#FF0000", "#00FF00"], "cst": 1, "ctd": 1}}})");
    // The new record asks for a plain #336699, but the car that is already built has to go on
    // cycling through its own two colours. Waiting for red, green and red again also proves that
    // the cycle starts over.
    cycling->SetCarDetails(Record("{}")); // the garage reads it anew
    for (const char* colour : {"FF0000", "00FF00", "FF0000"})
        EXPECT_TRUE(StepFast([&] { return cycling->bodyMat->GetColour("_BaseColor").ToHex() == colour; }));
    cycling->RemoveCar();
    Step(3);
    // The builder still holds the material after the car is gone, so a cycle that went on would
    // show here as a changed colour.
    const Colour last = cycling->bodyMat->GetColour("_BaseColor");
    Step(200);
    EXPECT_EQ(cycling->bodyMat->GetColour("_BaseColor"), last);

    const auto ghost = Build(R"({"invisibility": 1, "body": {"c_stat": "NONE", "decal": 1}, "spoil": 1})");
    // Invisibility wins over the decal that the same record asks for.
    EXPECT_FALSE(ghost->bodyMat->GetTexture("_BaseMap") || ghost->carCharacterTrans);
    EXPECT_EQ(ghost->bodyMat->Shader(), "Shader Graphs/PearlescentShader");
    EXPECT_TRUE(ghost->invisibleMesh->IsActive());
    EXPECT_FALSE(ghost->headLightStripGO->IsActive());
    EXPECT_EQ(CountOf(*ghost, "Wheel_Tire"), 8);
}

TEST_F(CarMakerTest, AMissingPartIsTriedAgainAndToldOnce) {
    const double start = Time::Now();
    const auto none = Start(Record(R"({"b_car_id": 99})"));
    ASSERT_TRUE(StepFast([&] { return !told.empty(); }));
    // These extra frames would bring a second report if the failure were told more than once.
    Step(300);
    EXPECT_EQ(told, std::vector<std::string>{"Unable to download car model"});
    EXPECT_GT(Time::Now() - start, 4);
    EXPECT_FALSE(none->isCarBuilt);
    EXPECT_EQ(CarsThere(), 0u);
    // Unlike a missing model, a missing part doesn't stop the build. The car is completed without
    // it, but only after the retries, hence the 4 s again.
    for (const char* members :
         {R"({"rim": {"sty": 99}})", R"({"spoil": 99})", R"({"accr": {"1": 99}})", R"({"wp_id": 99})", R"({"body": {"c_stat": "NONE", "decal": 99}})"}) {
        const double begin = Time::Now();
        const auto maker = Start(Record(members));
        ASSERT_TRUE(StepFast([&] { return !told.empty(); }));
        EXPECT_TRUE(maker->isCarBuilt) << members; // without that part
        EXPECT_EQ(told.front(), "BaseCar_1");
        EXPECT_GT(Time::Now() - begin, 4);
        maker->RemoveCar();
        Step();
    }
}

TEST_F(CarMakerTest, NothingComesAfterTheEnd) {
    Build(); // from now on all is at hand, so that a build takes few frames
    const std::string members =
        R"({"spoil": 1, "wp_id": 1, "accr": {"1": 1}, "repair": {"b": {"v": 50}}, "upgr_visualization": {"led": {"id": 1, "color": "red"}}})";
    // The number of frames before the end grows from 0 to 29, so that the build is cut off at many
    // different stages. Odd numbers end it with RemoveCar while the builder lives on, even ones by
    // dropping the builder itself.
    for (int frames = 0; frames < 30; ++frames) {
        auto maker = Start(Record(members));
        Step(frames);
        if (frames % 2) maker->RemoveCar();
        else maker = nullptr;
        // Reports from before the end are allowed, so only those that come later count.
        told.clear();
        Step(20);
        EXPECT_TRUE(told.empty());
        ASSERT_EQ(CarsThere(), 0u) << frames;
    }
}

// Else a garage would keep all the cars that it ever showed: each builder knows the one to go back to.
TEST_F(CarMakerTest, ABuiltCarForgetsWhatItsFailureNeeded) {
    const auto needed = std::make_shared<int>();
    const auto maker = Start(Record());
    maker->SetActioOnError([needed](const std::string&, const std::string&) {});
    ASSERT_TRUE(StepUntil([&] { return maker->isCarBuilt; }, 30));
    Step();
    // The callback holds a copy of the pointer, which makes two owners. One owner is left only if
    // the builder has let go of the callback after its success.
    EXPECT_EQ(needed.use_count(), 1);
}

TEST_F(CarMakerTest, AddOnsChangeWhileTheCarStays) {
    const auto maker = Build(R"({"wp_id": 1, "accr": {"1": 1}})");
    // This reference becomes empty when the object is destroyed, which shows below whether the
    // accessory was kept or replaced.
    const Ref<SceneObject> accessory = maker->accessoryGO;
    const auto waitFor = [&](const ContentOperation& load, int weapon) { // that it leaves on the car, when its table is there, too
        EXPECT_TRUE(StepUntil([&] { return load.IsDone() && maker->carDetails->wp_id == weapon; }));
        // The condition is never true, so this just lets 0.2 s pass in which late changes can
        // appear.
        StepUntil([] { return false; }, 0.2f);
    };
    // Neither 99 exists, so weapon 1 and the accessory must both stay. The two reports are still
    // those of the first build.
    waitFor(maker->WeaponsEquip(99, true, true), 1);
    waitFor(maker->CarAccessoriesEquip(1, 99, true), 1);
    EXPECT_TRUE(maker->isCarBuilt && maker->carGO && accessory);
    EXPECT_EQ(told.size(), 2u);

    waitFor(maker->WeaponsEquip(2, false, true), 2);
    EXPECT_EQ(maker->carGO->GetAllInChildren<BaseWeaponHandler>().size(), 1u);
    EXPECT_EQ(maker->GetEquippedWeaponCatergory(), std::vector{Car_Accessory_Or_Weapon_Categories::None}); // on the doors sits no accessory
    // The list must not keep views of the weapon that was just replaced, as their references would
    // be empty.
    const auto& shown = maker->GetLodsListBasedOnKey("W", 0, true);
    EXPECT_TRUE(!shown.empty() && std::all_of(shown.begin(), shown.end(), [](const auto& view) { return bool(view); }));

    // This accessory takes the place of the weapon, so wp_id falls to 0, and the accessory of the
    // other category goes as well.
    waitFor(maker->CarAccessoriesEquip(2, 1, true), 0);
    EXPECT_FALSE(accessory);
    EXPECT_EQ(maker->carDetails->accr, (std::map<Car_Accessory_Or_Weapon_Categories, int>{{Car_Accessory_Or_Weapon_Categories::c2, 1}}));
    EXPECT_TRUE(maker->GetEquippedWeaponCatergory().empty());

    waitFor(maker->WeaponsEquip(2, true, true), 2); // again
    EXPECT_TRUE(maker->carDetails->accr.empty());
}

TEST_F(CarMakerTest, UpgradesReplaceTheirLights) {
    std::string aurora; // is sold for all of them
    const Value offered = ParseJson(*AssetFiles::Read("cars/pictured.json")).value;
    for (const Value& car : offered.Items())
        if (car["unit_id"].ToText() == "8") aurora = WriteJson(car);
    const auto maker = Build(aurora);
    // The number of meshes reveals lights that were left behind: replacing one light by another
    // must not change it.
    const auto count = [&] { return maker->carGO->GetAllInChildren<MeshView>().size(); };
    const size_t before = count();
    ASSERT_TRUE(maker->ledLightGlow && maker->CarTrails && maker->glowLight);
    ASSERT_EQ(CountOf(*maker, "RimLight"), 4);
    // This refers to the record that the builder itself holds, so the new colours are in place
    // when UpgradeVisualization runs.
    UpgrVisualization& lights = *maker->carDetails->upgr_visualization;
    lights.led.color = "#00FF00";
    lights.rim_lights = {1, "#00FF00"};
    // Repeating the upgrade makes leftovers add up, and the pause gives each pass time to load.
    for (int pass = 0; pass < 3; ++pass) {
        maker->UpgradeVisualization();
        StepUntil([] { return false; }, 0.2f);
    }
    EXPECT_TRUE(StepUntil([&] { return count() == before; })) << count() << " instead of " << before;
    EXPECT_EQ(maker->ledLightMat->GetColour("_BaseColor").ToHex(), "00FF00");
}

} // namespace zento
