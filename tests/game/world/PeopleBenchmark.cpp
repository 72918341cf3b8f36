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

// Runs and draws whole frames on a track. The argument is the number of people beside the next 100 m of the road.
void PeopleBesideTheRoad(benchmark::State& state) {
    if (!std::getenv("DISPLAY") || !App::Start({})) return state.SkipWithError("there is no display");
    const auto trackTemplate = Template::Load("tracks/harbour/track.json");
    if (!trackTemplate) return state.SkipWithError("the content is not built");
    SceneObject* track = trackTemplate->Instantiate();
    World::CreateObject("Sun").Add<SunLight>().transform.SetEuler({25, 62, 0});
    const auto wayPoint = [&](int number) -> const Transform& { return track->Find("WayPoints/WayPoint_" + std::to_string(number))->transform; };

    const int personCount = int(state.range(0));
    for (int i = 0; i < personCount; ++i) {
        // Two people stand at each way point, one at each side of the road.
        const Transform& nearestWayPoint = wayPoint(3 + i / 2);
        const float sidewaysOffset = i % 2 ? 9.0f : -9.0f; // m
        const float forwardOffset = float(i % 4);          // m
        const Vector3 position = nearestWayPoint.Position() + nearestWayPoint.Right() * sidewaysOffset + nearestWayPoint.Forward() * forwardOffset;
        const auto personTemplate = Template::Load("people/person_" + std::to_string(i) + ".json");
        SceneObject* person = personTemplate->Instantiate(position, nearestWayPoint.Rotation());
        constexpr int animationCount = 9;
        person->Get<Animator>()->SetState(i % animationCount);
    }
    Camera& camera = World::CreateObject("Camera").Add<Camera>();
    camera.transform.SetPose(wayPoint(2).Position() + Vector3::Up() * 2.2f, wayPoint(2).Rotation());
    for (int i = 0; i < 30; ++i) App::Frame(0.02f); // the first frames are slower

    for (auto _ : state) App::Frame(0.02f);

    App::Stop();
}
BENCHMARK(PeopleBesideTheRoad)->ArgName("people")->Arg(0)->Arg(20)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime()->UseRealTime()->MinTime(3);

} // namespace
} // namespace zento
