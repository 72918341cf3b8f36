#include "engine/app/App.h"
#include "engine/object/Template.h"
#include "engine/render/Animator.h"
#include "engine/render/Camera.h"
#include "engine/render/SunLight.h"

#include <benchmark/benchmark.h>

#include <cstdlib>

namespace zento {
namespace {

using namespace engine;

constexpr float frameLength = 0.02f; // s

const Transform& FindWayPoint(SceneObject& track, int number) { return track.Find("WayPoints/WayPoint_" + std::to_string(number))->transform; }

// Creates people beside the road. Two of them stand at each way point, one at each side.
void CreatePeople(SceneObject& track, int count) {
    constexpr int firstWayPoint = 3;
    constexpr int animationCount = 9;
    for (int i = 0; i < count; ++i) {
        const Transform& wayPoint = FindWayPoint(track, firstWayPoint + i / 2);
        const bool isOnRightSide = i % 2 == 1;
        const float sidewaysOffset = isOnRightSide ? 9.0f : -9.0f; // m
        const float forwardOffset = float(i % 4);                  // m
        const Vector3 position = wayPoint.Position() + wayPoint.Right() * sidewaysOffset + wayPoint.Forward() * forwardOffset;
        const auto personTemplate = Template::Load("people/person_" + std::to_string(i) + ".json");
        SceneObject* person = personTemplate->Instantiate(position, wayPoint.Rotation());
        person->Get<Animator>()->SetState(i % animationCount);
    }
}

// Creates a camera above the road that looks along it.
void CreateCamera(SceneObject& track) {
    constexpr float height = 2.2f; // m
    const Transform& wayPoint = FindWayPoint(track, 2);
    Camera& camera = World::CreateObject("Camera").Add<Camera>();
    camera.transform.SetPose(wayPoint.Position() + Vector3::Up() * height, wayPoint.Rotation());
}

// Runs and draws whole frames on a track. The argument is the number of people beside the next 100 m of the road.
void PeopleBesideTheRoad(benchmark::State& state) {
    if (!std::getenv("DISPLAY") || !App::Start({})) return state.SkipWithError("there is no display");
    const auto trackTemplate = Template::Load("tracks/harbour/track.json");
    if (!trackTemplate) return state.SkipWithError("the content is not built");
    SceneObject& track = *trackTemplate->Instantiate();
    World::CreateObject("Sun").Add<SunLight>().transform.SetEuler({25, 62, 0});
    CreatePeople(track, int(state.range(0)));
    CreateCamera(track);
    for (int i = 0; i < 30; ++i) App::Frame(frameLength); // the first frames are slower

    for (auto _ : state) App::Frame(frameLength);

    App::Stop();
}
BENCHMARK(PeopleBesideTheRoad)->ArgName("people")->Arg(0)->Arg(20)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime()->UseRealTime()->MinTime(3);

} // namespace
} // namespace zento
