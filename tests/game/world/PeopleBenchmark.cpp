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

// Whole frames on a track, with nobody and with twenty people along a hundred metres of it.
void PeopleBesideTheRoad(benchmark::State& state) {
    if (!std::getenv("DISPLAY") || !App::Start({})) return state.SkipWithError("there is no display");
    const auto track = Template::Load("tracks/harbour/track.json");
    if (!track) return state.SkipWithError("the content is not built");
    SceneObject* places = track->Instantiate();
    World::CreateObject("Sun").Add<SunLight>().transform.SetEuler({25, 62, 0});
    const auto place = [&](int i) -> const Transform& { return places->Find("WayPoints/WayPoint_" + std::to_string(i))->transform; };
    for (int i = 0; i < state.range(0); ++i) {
        const auto person = Template::Load("people/person_" + std::to_string(i) + ".json");
        const Transform& point = place(3 + i / 2);
        const float across = i % 2 ? 9.0f : -9.0f; // m
        SceneObject* made = person->Instantiate(point.Position() + point.Right() * across + point.Forward() * float(i % 4), point.Rotation());
        made->Get<Animator>()->SetState(i % 9);
    }
    Camera& camera = World::CreateObject("Camera").Add<Camera>();
    camera.transform.SetPose(place(2).Position() + Vector3::Up() * 2.2f, place(2).Rotation());
    for (int warm = 0; warm < 30; ++warm) App::Frame(0.02f);
    for (auto _ : state) App::Frame(0.02f);
    App::Stop();
}
BENCHMARK(PeopleBesideTheRoad)->ArgName("people")->Arg(0)->Arg(20)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime()->UseRealTime()->MinTime(3);

} // namespace
} // namespace zento
