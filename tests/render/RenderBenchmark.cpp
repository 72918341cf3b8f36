#include "engine/app/App.h"
#include "engine/app/Window.h"
#include "engine/content/Content.h"
#include "engine/object/Template.h"
#include "engine/physics/RigidBody.h"
#include "engine/physics/WheelCollider.h"
#include "engine/render/Decal.h"
#include "engine/render/Environment.h"
#include "engine/render/LodGroup.h"
#include "engine/render/ParticleEffect.h"
#include "engine/render/Renderer.h"
#include "game/vehicle/appearance/CarMaker.h"
#include "tests/render/Town.h"
#include "tests/support/Placeholder.h"

#include <benchmark/benchmark.h>

#include <cstdlib>
#include <ctime>

namespace engine {
namespace {

// Opens the window and starts the renderer. If there is no display, skips the benchmark and returns false.
bool StartRendering(benchmark::State& state) {
    AppOptions options;
    if (std::getenv("DISPLAY") && App::Start(options)) return true;
    state.SkipWithError("there is no display");
    return false;
}

void AddSun() {
    SceneObject& sun = World::CreateObject("Sun");
    sun.transform.SetEuler({25, 62, 0});
    sun.Add<SunLight>();
}

// The effect is the path of its file.
SceneObject* AddParticleEffect(const std::string& effect, SceneObject* parent = nullptr) {
    const char* json = R"({"components": [{"type": "ParticleEffect", "effect": "PATH"}]})";
    const auto effectTemplate = Template::FromJson(ReplacePlaceholder(json, "PATH", effect), "benchmark");
    return effectTemplate->Instantiate(parent);
}

// ---- the sample track with a car that smokes, seen from a camera that moves around the car ----

// Lets the camera look at the car from this angle, in degrees. At 0, the camera is behind the car.
void LookAtCar(Camera& camera, const SceneObject& car, float angle) {
    const Vector3 target = car.transform.Position() + Vector3::Up();
    camera.transform.SetPosition(target + Quaternion::FromEuler(0, angle, 0) * Vector3{0, 1.5f, -6.5f});
    camera.transform.LookAt(target);
}

// The argument is the resolution of the 3D image in percent of the window's resolution.
void DrawTrack(benchmark::State& state) {
    if (!StartRendering(state)) return;
    Renderer::SetSceneScale(float(state.range(0)) / 100);
    const auto trackTemplate = Template::Load("tracks/harbour/track.json"), carTemplate = Template::Load("cars/sample/car.json");
    if (!trackTemplate || !carTemplate) return state.SkipWithError("the content is not built");
    trackTemplate->Instantiate();
    SceneObject* car = carTemplate->Instantiate({-3, 1.98f, 61.4f}, {});
    AddSun();
    Camera& camera = World::CreateObject("Camera").Add<Camera>();
    AddParticleEffect("effects/tyre-smoke.json", car);
    AddParticleEffect("effects/nitro-flame.json", car);
    for (int i = 0; i < 5; ++i) App::Frame(0.02f); // the first frames are slower

    float cameraAngle = 0; // degrees
    for (auto _ : state) {
        cameraAngle += 1.5f;
        LookAtCar(camera, *car, cameraAngle);
        Renderer::Draw();
    }

    state.counters["frames_per_second"] = benchmark::Counter(double(state.iterations()), benchmark::Counter::kIsRate);
    Renderer::SetSceneScale(1);
    App::Stop();
}
BENCHMARK(DrawTrack)->Arg(100)->Arg(75)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime()->UseRealTime()->MinTime(4);

// ---- a race at the start line, seen from behind the player's car ----

// Puts a car on the road at a way point. A positive offset moves it to the right, in metres.
void PlaceOnTrack(SceneObject& car, SceneObject& track, int wayPointNumber, float sidewaysOffset) {
    const Transform& wayPoint = track.Find("WayPoints/WayPoint_" + std::to_string(wayPointNumber))->transform;
    car.transform.SetPose(wayPoint.Position() + wayPoint.Right() * sidewaysOffset + Vector3::Up() * 0.02f, wayPoint.Rotation());
}

// Adds 20 parked traffic vehicles. Returns false if their templates are missing.
bool AddTraffic(SceneObject& track, bool isNight) {
    constexpr int models[] = {1, 2, 3, 5, 7, 8, 9, 10, 15, 20};
    AssetFiles::SetBuiltInFolder("build/content/all"); // this folder also has the content that the game would download
    for (int i = 0; i < 20; ++i) {
        const auto vehicleTemplate = Template::Load("traffic/city_" + std::to_string(models[i % std::size(models)]) + ".json");
        if (!vehicleTemplate) return false;
        SceneObject& vehicle = *vehicleTemplate->Instantiate();

        // Only the levels of detail have to work. The vehicles must not drive.
        for (Component* component : vehicle.Components()) {
            const bool isLodGroup = dynamic_cast<LodGroup*>(component) != nullptr;
            component->SetEnabled(isLodGroup);
        }
        for (WheelCollider* wheel : vehicle.GetAllInChildren<WheelCollider>()) wheel->SetEnabled(false);

        PlaceOnTrack(vehicle, track, 5 + i, i % 2 ? 3.4f : -3.4f);
        if (SceneObject* lights = vehicle.Find("NightLights")) lights->SetActive(isNight);
        vehicle.SetActive(true); // the template is inactive
    }
    AssetFiles::SetBuiltInFolder("build/content/files");
    return true;
}

// Builds a player's car from built-in content. Returns null if that fails.
std::shared_ptr<zento::CarMaker> BuildCar(int model) {
    const char* json = R"({
        "car_type": 2,
        "body": {"c_stat": "NONE", "decal": 1, "surf": 1},
        "rim": {"c": "#F4EFE6", "sty": 1, "surf": 1, "lin": "NONE"},
        "brake_c": "#FF0000",
        "spoil": 1
    })";
    Value details = ParseJson(json).value;
    details.Set("b_car_id", model);
    const auto maker = std::make_shared<zento::CarMaker>();
    maker->SetCarDetails(WriteJson(details));
    bool hasFailed = false;
    maker->SetActioOnError([&](const std::string&, const std::string&) { hasFailed = true; });
    maker->BuildCar();
    while (!maker->isCarBuilt && !hasFailed) App::Frame(0.02f);
    return hasFailed ? nullptr : maker;
}

// Adds five cars. Returns their makers, or an empty list if a car can't be built. The cars only exist as long as their makers.
std::vector<std::shared_ptr<zento::CarMaker>> AddPlayers(SceneObject& track, bool isNight) {
    Content::Start("");
    World::CreateObject("Content").Add<zento::AddressableManager>();
    std::vector<std::shared_ptr<zento::CarMaker>> players;
    for (int i = 0; i < 5; ++i) {
        const auto player = BuildCar(i % 4 + 1);
        if (!player) return {};
        player->carGO->Get<RigidBody>()->isKinematic = true;
        if (isNight) player->lampsGO->SetActive(true);
        PlaceOnTrack(*player->carGO, track, 2 + i / 2, i % 2 ? 3.0f : -1.0f);
        players.push_back(player);
    }
    return players;
}

// Adds the sun, and at night also the light of the street lamps and the stars.
void AddRaceLight(SceneObject& track, bool isNight) {
    AddSun();
    if (!isNight) return;
    EnvironmentSettings& environment = World::CreateObject("Sky").Add<Environment>().settings;
    environment.lampLight = {0.94f, 0.66f, 0.41f, 1};
    environment.stars = 1;
    track.Find("NightLights")->SetActive(true);
}

// Adds a camera that looks at the start line from behind.
void AddRaceCamera(const Transform& start, bool isNight) {
    Camera& camera = World::CreateObject("Camera").Add<Camera>();
    camera.farDistance = isNight ? 400 : 650; // as in the game's city with high graphics quality
    camera.transform.SetPosition(start.Position() - start.Forward() * 6 + Vector3::Up() * 2.2f);
    camera.transform.LookAt(start.Position() + Vector3::Up());
}

void AddTyreSmoke(const Transform& start) {
    for (const float side : {-0.8f, 0.8f}) AddParticleEffect("effects/tyre-smoke.json")->transform.SetPosition(start.Position() + start.Right() * side);
}

// Returns the processor time of the current thread in milliseconds. Unlike real time, it doesn't depend on how busy the machine is.
double ThreadMilliseconds() {
    timespec time{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return double(time.tv_sec) * 1e3 + double(time.tv_nsec) * 1e-6;
}

// The arguments say whether there are cars and smoke, and whether it is night. The goal is that cars and smoke make a frame at most 20 % slower
// than the track alone, and that the night is at most 5 % slower than the day.
void DrawRace(benchmark::State& state) {
    if (!StartRendering(state)) return;
    const bool hasCars = state.range(0) != 0, isNight = state.range(1) != 0;
    Renderer::SetQualityLevel(6); // as with the lowest graphics quality, unless the device has little memory
    const auto trackTemplate = Template::Load("tracks/harbour/track.json");
    if (!trackTemplate) return state.SkipWithError("the content is not built");
    SceneObject& track = *trackTemplate->Instantiate();
    const Transform& start = track.Find("WayPoints/WayPoint_2")->transform;
    AddRaceLight(track, isNight);
    AddRaceCamera(start, isNight);

    std::vector<std::shared_ptr<zento::CarMaker>> players;
    if (hasCars) {
        if (!AddTraffic(track, isNight)) return state.SkipWithError("there is no traffic");
        AddTyreSmoke(start);
        players = AddPlayers(track, isNight);
        if (players.empty()) return state.SkipWithError("a car cannot be built");
    }
    for (int i = 0; i < 30; ++i) App::Frame(0.02f); // the first frames are slower

    const double startTime = ThreadMilliseconds();
    for (auto _ : state) Renderer::Draw();
    state.counters["main_thread_ms"] = benchmark::Counter(ThreadMilliseconds() - startTime, benchmark::Counter::kAvgIterations);

    if (const char* path = std::getenv("ZENTO_BENCHMARK_PICTURE")) Renderer::SaveScreenshot(path); // to see what was measured
    players.clear();
    App::Stop();
}
BENCHMARK(DrawRace)
    ->ArgNames({"cars", "night"})
    ->ArgsProduct({{0, 1}, {0, 1}})
    ->Unit(benchmark::kMillisecond)
    ->MeasureProcessCPUTime()
    ->UseRealTime()
    ->MinTime(3);

// ---- starting the program ----

void StartToFirstFrame(benchmark::State& state) {
    for (auto _ : state) {
        if (!StartRendering(state)) return;
        const Town town;
        App::Frame(0.02f);
        state.PauseTiming();
        App::Stop();
        state.ResumeTiming();
    }
}
BENCHMARK(StartToFirstFrame)->Unit(benchmark::kMillisecond)->UseRealTime()->Iterations(3);

} // namespace
} // namespace engine
