#include "tests/physics/TestCar.h"

#include "engine/app/App.h"

#include <benchmark/benchmark.h>

namespace engine::testdrive {

static std::shared_ptr<const MeshData> HillyGround(int cells, float cell) {
    auto mesh = std::make_shared<MeshData>();
    mesh->parts.emplace_back();
    for (int z = 0; z <= cells; ++z)
        for (int x = 0; x <= cells; ++x) {
            const Vector3 place{float(x - cells / 2) * cell, 0, float(z - cells / 2) * cell};
            mesh->vertices.push_back({place + Vector3::Up() * std::sin(place.x * 0.05f) * std::cos(place.z * 0.04f), Vector3::Up()});
        }
    const auto index = [&](int x, int z) { return uint32_t(z * (cells + 1) + x); };
    for (int z = 0; z < cells; ++z)
        for (int x = 0; x < cells; ++x)
            for (const uint32_t corner : {index(x, z), index(x, z + 1), index(x + 1, z + 1), index(x, z), index(x + 1, z + 1), index(x + 1, z)})
                mesh->parts[0].indices.push_back(corner);
    return mesh;
}

// 40 cars circling on a mesh of 80,000 triangles. "speed" is game time over real time; a step is 0.02 s.
static void FortyCars(benchmark::State& state) {
    World::Clear();
    Time::Reset();
    World::CreateObject("Ground").Add<MeshCollider>().mesh = HillyGround(200, 4);
    for (int i = 0; i < 40; ++i) {
        SampleCar& car = *MakeCar({float(i % 8 - 4) * 30, 1.5f, float(i / 8 - 2) * 40}).Get<SampleCar>();
        car.throttle = 0.5f;
        car.steering = i % 2 ? 0.5f : -0.5f;
    }
    for (int i = 0; i < 100; ++i) App::Frame(0.02f);
    for (auto _ : state) App::Frame(0.02f);
    state.counters["speed"] = benchmark::Counter(double(state.iterations()) * 0.02, benchmark::Counter::kIsRate);
    World::Clear();
}
BENCHMARK(FortyCars)->Unit(benchmark::kMicrosecond)->UseRealTime();

} // namespace engine::testdrive
