#include "tests/physics/TestCar.h"

#include "engine/app/App.h"

#include <benchmark/benchmark.h>

namespace zento::testdrive {

static constexpr float frameLength = 0.02f; // seconds; each frame has one physics step

// Shows how many seconds of game time are simulated in a second of real time.
static void ReportSpeed(benchmark::State& state) {
    state.counters["speed"] = benchmark::Counter(double(state.iterations()) * double(frameLength), benchmark::Counter::kIsRate);
}

// Returns a square mesh with low hills. It has `cellCount` cells along each side, with two triangles each.
static std::shared_ptr<const MeshData> HillyGround(int cellCount, float cellSize) {
    auto mesh = std::make_shared<MeshData>();
    mesh->parts.emplace_back();
    for (int row = 0; row <= cellCount; ++row)
        for (int column = 0; column <= cellCount; ++column) {
            const float x = float(column - cellCount / 2) * cellSize;
            const float z = float(row - cellCount / 2) * cellSize;
            const float height = std::sin(x * 0.05f) * std::cos(z * 0.04f);
            mesh->vertices.push_back({{x, height, z}, Vector3::Up()});
        }

    const auto vertexIndex = [&](int column, int row) { return uint32_t(row * (cellCount + 1) + column); };
    std::vector<uint32_t>& indices = mesh->parts[0].indices;
    for (int row = 0; row < cellCount; ++row)
        for (int column = 0; column < cellCount; ++column) {
            const uint32_t nearLeft = vertexIndex(column, row), nearRight = vertexIndex(column + 1, row);
            const uint32_t farLeft = vertexIndex(column, row + 1), farRight = vertexIndex(column + 1, row + 1);
            indices.insert(indices.end(), {nearLeft, farLeft, farRight, nearLeft, farRight, nearRight});
        }
    return mesh;
}

// 40 cars drive in circles on a mesh with 80,000 triangles.
static void FortyCars(benchmark::State& state) {
    World::Clear();
    Time::Reset();
    World::CreateObject("Ground").Add<MeshCollider>().mesh = HillyGround(200, 4);
    for (int i = 0; i < 40; ++i) {
        const int column = i % 8, row = i / 8;
        SampleCar& car = *MakeCar({float(column - 4) * 30, 1.5f, float(row - 2) * 40}).Get<SampleCar>();
        car.throttle = 0.5f;
        car.steering = i % 2 ? 0.5f : -0.5f;
    }
    for (int i = 0; i < 100; ++i) App::Frame(frameLength);

    for (auto _ : state) App::Frame(frameLength);

    ReportSpeed(state);
    World::Clear();
}
BENCHMARK(FortyCars)->Unit(benchmark::kMicrosecond)->UseRealTime();

// Returns the vertices of a box with very round edges, as large as the body of a car. The collider is the convex hull of its 400 vertices.
static std::shared_ptr<const MeshData> RoundedCarBody() {
    constexpr float halfWidth = 0.9f, halfHeight = 0.45f, halfLength = 2.1f; // m
    constexpr int ringCount = 16, verticesPerRing = 25;
    const auto flatten = [](float value) { return std::copysign(std::sqrt(std::abs(value)), value); }; // turns a circle into a rounded square
    auto mesh = std::make_shared<MeshData>();
    for (int ring = 0; ring < ringCount; ++ring) {
        const float polarAngle = pi * (float(ring) + 0.5f) / ringCount; // 0 is the top
        const float height = flatten(std::cos(polarAngle));
        const float ringSize = flatten(std::sin(polarAngle));
        for (int i = 0; i < verticesPerRing; ++i) {
            const float angle = 2 * pi * float(i) / verticesPerRing;
            const float x = ringSize * flatten(std::sin(angle)), z = ringSize * flatten(std::cos(angle));
            const Vector3 position{halfWidth * x, halfHeight * height, halfLength * z};
            mesh->vertices.push_back({position, position.Normalized()});
        }
    }
    return mesh;
}

// Creates a car whose collider is the convex hull of this mesh.
static RigidBody* MakeCarWithHull(Vector3 position, const std::shared_ptr<const MeshData>& bodyMesh) {
    SceneObject& car = MakeCar(position);
    SceneObject& body = *car.Find("Body");
    World::DestroyNow(body.Get<BoxCollider>());
    body.transform.SetLocalPosition({0, 0.75f, 0});
    body.Add<MeshCollider>().mesh = bodyMesh;
    return car.Get<RigidBody>();
}

// 25 cars, each with a convex hull as its collider, are pushed against each other.
static void TouchingHulls(benchmark::State& state) {
    World::Clear();
    Time::Reset();
    MakeGround();
    const std::shared_ptr<const MeshData> bodyMesh = RoundedCarBody();
    std::vector<RigidBody*> cars;
    for (int i = 0; i < 25; ++i) {
        const int column = i % 5, row = i / 5;
        cars.push_back(MakeCarWithHull({float(column - 2) * 2, 0.05f, float(row - 2) * 4.4f}, bodyMesh));
    }
    const auto pushToCentre = [&] {
        for (RigidBody* car : cars) car->AddForce(car->Position() * -3000);
        App::Frame(frameLength);
    };
    for (int i = 0; i < 100; ++i) pushToCentre();

    for (auto _ : state) pushToCentre();

    ReportSpeed(state);
    World::Clear();
}
BENCHMARK(TouchingHulls)->Unit(benchmark::kMicrosecond)->UseRealTime();

} // namespace zento::testdrive
