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
#include "game/vehicle/CarMaker.h"
#include "tests/render/Town.h"

#include <benchmark/benchmark.h>

#include <cstdlib>
#include <ctime>

namespace engine {
namespace {

bool StartPicture(benchmark::State& state) {
    AppOptions options;
    if (std::getenv("DISPLAY") && App::Start(options)) return true;
    state.SkipWithError("there is no display");
    return false;
}

// The sample track with a car that smokes, seen from a camera that goes around it. First argument: the size of the
// 3D picture in percent.
void DrawTrack(benchmark::State& state) {
    if (!StartPicture(state)) return;
    Renderer::SetSceneScale(float(state.range(0)) / 100);
    const auto track = Template::Load("tracks/harbour/track.json"), car = Template::Load("cars/sample/car.json");
    if (!track || !car) return state.SkipWithError("the content is not built");
    track->Instantiate();
    SceneObject* driven = car->Instantiate({-3, 1.98f, 61.4f}, {});
    SceneObject& sun = World::CreateObject("Sun");
    sun.transform.SetEuler({25, 62, 0});
    sun.Add<SunLight>();
    Camera& camera = World::CreateObject("Camera").Add<Camera>();
    for (const char* effect : {"effects/tyre-smoke.json", "effects/nitro-flame.json"}) {
        const auto smoke = Template::FromJson(std::string(R"({"components": [{"type": "ParticleEffect", "effect": ")") + effect + "\"}]}", "benchmark");
        smoke->Instantiate(driven);
    }
    float angle = 0;
    for (int warm = 0; warm < 5; ++warm) App::Frame(0.02f);
    for (auto _ : state) {
        angle += 1.5f;
        const Vector3 focus = driven->transform.Position() + Vector3::Up();
        camera.transform.SetPosition(focus + Quaternion::FromEuler(0, angle, 0) * Vector3{0, 1.5f, -6.5f});
        camera.transform.LookAt(focus);
        Renderer::Draw();
    }
    state.counters["frames_a_second"] = benchmark::Counter(double(state.iterations()), benchmark::Counter::kIsRate);
    Renderer::SetSceneScale(1);
    App::Stop();
}
BENCHMARK(DrawTrack)->Arg(100)->Arg(75)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime()->UseRealTime()->MinTime(4);

// A car as the builder makes it, from files on the device; none when that fails.
std::shared_ptr<zento::CarMaker> BuildCar(int id) {
    const auto maker = std::make_shared<zento::CarMaker>();
    maker->SetCarDetails(R"({"car_type": 2, "b_car_id": )" + std::to_string(id) + R"(, "body": {"c_stat": "NONE", "decal": 1, "surf": 1},
        "rim": {"c": "#F4EFE6", "sty": 1, "surf": 1, "lin": "NONE"}, "brake_c": "#FF0000", "spoil": 1})");
    bool isOver = false;
    maker->SetActioOnError([&](const std::string&, const std::string&) { isOver = true; });
    maker->BuildCar();
    while (!maker->isCarBuilt && !isOver) App::Frame(0.02f);
    return isOver ? nullptr : maker;
}

// A race seen from behind the player's car, over the track alone: five players, twenty cars of traffic and smoke may
// cost a fifth more, and the night a twentieth.
void DrawRace(benchmark::State& state) {
    if (!StartPicture(state)) return;
    const bool hasCars = state.range(0) != 0, isNight = state.range(1) != 0;
    Renderer::SetQualityLevel(6); // as the game begins
    const auto track = Template::Load("tracks/harbour/track.json");
    if (!track) return state.SkipWithError("the content is not built");
    SceneObject* places = track->Instantiate();
    SceneObject& sun = World::CreateObject("Sun");
    sun.transform.SetEuler({25, 62, 0});
    sun.Add<SunLight>();
    if (isNight) {
        EnvironmentSettings& sky = World::CreateObject("Sky").Add<Environment>().settings;
        sky.lampLight = {0.94f, 0.66f, 0.41f, 1};
        sky.stars = 1;
        places->Find("NightLights")->SetActive(true);
    }
    Camera& camera = World::CreateObject("Camera").Add<Camera>();
    camera.farDistance = isNight ? 400 : 650; // as the game has them in the city
    const auto put = [&](SceneObject& car, int place, float across) {
        const Transform& point = places->Find("WayPoints/WayPoint_" + std::to_string(place))->transform;
        car.transform.SetPose(point.Position() + point.Right() * across + Vector3::Up() * 0.02f, point.Rotation());
    };
    const Transform& start = places->Find("WayPoints/WayPoint_2")->transform;
    const Vector3 focus = start.Position();
    std::vector<std::shared_ptr<zento::CarMaker>> players;
    if (hasCars) {
        AssetFiles::SetBuiltInFolder("build/content/all"); // traffic is downloaded
        const int models[] = {1, 2, 3, 5, 7, 8, 9, 10, 15, 20};
        for (int i = 0; i < 20; ++i) {
            const auto traffic = Template::Load("traffic/city_" + std::to_string(models[i % std::size(models)]) + ".json");
            if (!traffic) return state.SkipWithError("there is no traffic");
            SceneObject& car = *traffic->Instantiate();
            for (Component* component : car.Components()) component->SetEnabled(dynamic_cast<LodGroup*>(component) != nullptr); // nobody drives
            for (WheelCollider* wheel : car.GetAllInChildren<WheelCollider>()) wheel->SetEnabled(false);
            put(car, 5 + i, i % 2 ? 3.4f : -3.4f);
            if (SceneObject* lights = car.Find("NightLights")) lights->SetActive(isNight);
            car.SetActive(true); // it waits for its turn
        }
        for (const float side : {-0.8f, 0.8f}) {
            SceneObject* smoke =
                Template::FromJson(R"({"components": [{"type": "ParticleEffect", "effect": "effects/tyre-smoke.json"}]})", "benchmark")->Instantiate();
            smoke->transform.SetPosition(focus + start.Right() * side);
        }
        AssetFiles::SetBuiltInFolder("build/content/files");
        Content::Start("");
        World::CreateObject("Content").Add<zento::AddressableManager>();
        for (int i = 0; i < 5; ++i) {
            players.push_back(BuildCar(i % 4 + 1));
            if (!players.back()) return state.SkipWithError("a car cannot be built");
            players.back()->carGO->Get<RigidBody>()->isKinematic = true;
            if (isNight) players.back()->lampsGO->SetActive(true);
            put(*players.back()->carGO, 2 + i / 2, i % 2 ? 3.0f : -1.0f);
        }
    }
    camera.transform.SetPosition(focus - start.Forward() * 6 + Vector3::Up() * 2.2f);
    camera.transform.LookAt(focus + Vector3::Up());
    for (int warm = 0; warm < 30; ++warm) App::Frame(0.02f);
    const auto ownTime = [] { // ms of this thread alone, which stays the same while others are busy
        timespec time{};
        clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
        return double(time.tv_sec) * 1e3 + double(time.tv_nsec) * 1e-6;
    };
    const double before = ownTime();
    for (auto _ : state) Renderer::Draw();
    state.counters["main_thread_ms"] = benchmark::Counter(ownTime() - before, benchmark::Counter::kAvgIterations);
    if (const char* path = std::getenv("ZENTO_BENCHMARK_PICTURE")) Renderer::SaveScreenshot(path);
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

void StartToFirstFrame(benchmark::State& state) {
    for (auto _ : state) {
        if (!StartPicture(state)) return;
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
