#include "engine/app/App.h"
#include "engine/content/Assets.h"
#include "engine/object/Template.h"
#include "engine/object/World.h"
#include "engine/render/Camera.h"
#include "engine/render/SunLight.h"

#include <benchmark/benchmark.h>

#include <cstdlib>

namespace engine {
namespace {

// Whole frames of a camera that drives round a track, without and with the hundreds of things that cars can knock over.
void DriveAlongProps(benchmark::State& state) {
    AppOptions options;
    if (!std::getenv("DISPLAY") || !App::Start(options)) return state.SkipWithError("there is no display");
    const auto track = Template::Load("tracks/harbour/track.json");
    if (!track) return state.SkipWithError("the content is not built");
    SceneObject* places = track->Instantiate();
    places->Find("Loose")->SetActive(state.range(0) != 0);
    SceneObject& sun = World::CreateObject("Sun");
    sun.transform.SetEuler({25, 62, 0});
    sun.Add<SunLight>();
    Camera& camera = World::CreateObject("Camera").Add<Camera>();
    const std::vector<SceneObject*>& way = places->Find("WayPoints")->Children();
    size_t at = 0;
    const auto drive = [&] {
        const Transform& point = way[at++ % way.size()]->transform;
        camera.transform.SetPose(point.Position() + Vector3::Up() * 2, point.Rotation());
        App::Frame(0.02f);
    };
    for (size_t i = 0; i < way.size(); ++i) drive();
    for (auto _ : state) drive();
    App::Stop();
}
BENCHMARK(DriveAlongProps)->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime()->UseRealTime()->MinTime(3);

// The same frames without a picture: what the things cost while they stand.
void StandingProps(benchmark::State& state) {
    World::Clear();
    AssetFiles::SetBuiltInFolder("build/content/files");
    const auto track = Template::Load("tracks/harbour/track.json");
    if (!track) return state.SkipWithError("the content is not built");
    track->Instantiate()->Find("Loose")->SetActive(state.range(0) != 0);
    for (int i = 0; i < 10; ++i) App::Frame(0.02f);
    for (auto _ : state) App::Frame(0.02f);
    World::Clear();
}
BENCHMARK(StandingProps)->Arg(0)->Arg(1)->Unit(benchmark::kMicrosecond);

} // namespace
} // namespace engine
