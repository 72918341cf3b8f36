#include "engine/app/App.h"
#include "engine/content/Assets.h"
#include "engine/object/Template.h"
#include "engine/object/World.h"
#include "engine/render/Camera.h"
#include "engine/render/SunLight.h"

#include <benchmark/benchmark.h>

#include <cstdlib>

// These benchmarks measure the props: hundreds of objects beside the track that cars can knock over. With the argument 0, the props are
// hidden, for comparison.
namespace engine {
namespace {

// Returns null if the content isn't built.
SceneObject* CreateTrack(bool hasProps) {
    const auto trackTemplate = Template::Load("tracks/harbour/track.json");
    if (!trackTemplate) return nullptr;
    SceneObject* track = trackTemplate->Instantiate();
    track->Find("Loose")->SetActive(hasProps);
    return track;
}

// Runs and draws whole frames. In each frame, the camera moves on to the next way point of the track.
void DriveAlongProps(benchmark::State& state) {
    AppOptions options;
    if (!std::getenv("DISPLAY") || !App::Start(options)) return state.SkipWithError("there is no display");
    SceneObject* track = CreateTrack(state.range(0) != 0);
    if (!track) return state.SkipWithError("the content is not built");
    SceneObject& sun = World::CreateObject("Sun");
    sun.transform.SetEuler({25, 62, 0});
    sun.Add<SunLight>();
    Camera& camera = World::CreateObject("Camera").Add<Camera>();

    const std::vector<SceneObject*>& wayPoints = track->Find("WayPoints")->Children();
    size_t wayPointIndex = 0;
    const auto runNextFrame = [&] {
        const Transform& wayPoint = wayPoints[wayPointIndex]->transform;
        wayPointIndex = (wayPointIndex + 1) % wayPoints.size();
        camera.transform.SetPose(wayPoint.Position() + Vector3::Up() * 2, wayPoint.Rotation());
        App::Frame(0.02f);
    };
    for (size_t i = 0; i < wayPoints.size(); ++i) runNextFrame(); // the first lap is slower

    for (auto _ : state) runNextFrame();

    App::Stop();
}
BENCHMARK(DriveAlongProps)->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime()->UseRealTime()->MinTime(3);

// Runs frames without drawing them, while nothing touches the props.
void StandingProps(benchmark::State& state) {
    World::Clear();
    AssetFiles::SetBuiltInFolder("build/content/files");
    if (!CreateTrack(state.range(0) != 0)) return state.SkipWithError("the content is not built");
    for (int i = 0; i < 10; ++i) App::Frame(0.02f);

    for (auto _ : state) App::Frame(0.02f);

    World::Clear();
}
BENCHMARK(StandingProps)->Arg(0)->Arg(1)->Unit(benchmark::kMicrosecond);

} // namespace
} // namespace engine
