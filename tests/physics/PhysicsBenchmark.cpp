#include "tests/physics/TestCar.h"

#include "engine/app/App.h"

#include <benchmark/benchmark.h>

namespace zento::testdrive {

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

// The smooth body of a car: 1.8 m wide, 0.9 m high, 4.2 m long, with 400 corners.
static std::shared_ptr<const MeshData> RoundBody() {
    constexpr int rings = 16, corners = 25;
    const auto bulge = [](float part) { return std::copysign(std::sqrt(std::abs(part)), part); };
    auto mesh = std::make_shared<MeshData>();
    for (int ring = 0; ring < rings; ++ring)
        for (int corner = 0; corner < corners; ++corner) {
            const float up = pi * (float(ring) + 0.5f) / rings, around = 2 * pi * float(corner) / corners;
            const float wide = bulge(std::sin(up));
            const Vector3 place{0.9f * wide * bulge(std::sin(around)), 0.45f * bulge(std::cos(up)), 2.1f * wide * bulge(std::cos(around))};
            mesh->vertices.push_back({place, place.Normalized()});
        }
    return mesh;
}

// 25 cars with meshes as colliders, all pushing into the middle.
static void TouchingHulls(benchmark::State& state) {
    World::Clear();
    Time::Reset();
    MakeGround();
    const std::shared_ptr<const MeshData> shape = RoundBody();
    std::vector<RigidBody*> bodies;
    for (int i = 0; i < 25; ++i) {
        SceneObject& car = MakeCar({float(i % 5 - 2) * 2, 0.05f, float(i / 5 - 2) * 4.4f});
        SceneObject& body = *car.Children()[0];
        World::DestroyNow(body.Get<BoxCollider>());
        body.transform.SetLocalPosition({0, 0.75f, 0});
        body.Add<MeshCollider>().mesh = shape;
        bodies.push_back(car.Get<RigidBody>());
    }
    const auto push = [&] {
        for (RigidBody* body : bodies) body->AddForce(body->Position() * -3000);
        App::Frame(0.02f);
    };
    for (int i = 0; i < 100; ++i) push();
    for (auto _ : state) push();
    state.counters["speed"] = benchmark::Counter(double(state.iterations()) * 0.02, benchmark::Counter::kIsRate);
    World::Clear();
}
BENCHMARK(TouchingHulls)->Unit(benchmark::kMicrosecond)->UseRealTime();

} // namespace zento::testdrive
