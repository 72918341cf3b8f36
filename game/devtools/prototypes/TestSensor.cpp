#include "game/devtools/prototypes/TestSensor.h"

#include "engine/input/Input.h"
#include "engine/physics/Physics.h"
#include "engine/time/Time.h"

#include <cmath>

namespace zento {

static const RegisterComponent<TestSensor> testSensor("TestSensor");

void TestSensor::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("sensorLength", sensorLength)("size", size)("cubeToSpawn", cubeToSpawn)("line", line)("hit", hit);
    fields.Property(
        "layerBlockers", [this] { return LayerNames(layerBlockers); }, [this](const std::vector<std::string>& names) { layerBlockers = LayerMaskOf(names); });
}

void TestSensor::FixedStep() {
    constexpr float sway = 30; // degrees to either side
    const Quaternion swept = Quaternion::FromEuler(0, sway * float(std::sin(Time::Now())), 0) * transform.Rotation();
    if (line) line->SetRotation(swept);
    hit.clear();
    hitColliders.clear();
    for (const CastHit& found : Physics::BoxCastAll(transform.Position(), size, swept, transform.Forward(), sensorLength, ~layerBlockers)) {
        if (hit.size() == mostHits) break;
        hit.push_back(found.point);
        hitColliders.emplace_back(found.collider);
    }
}

void TestSensor::Frame() {
    if (!cubeToSpawn || !Input::WasKeyPressed("space")) return;
    for (const Ref<SceneObject>& cube : std::exchange(spawnedCubes, {}))
        if (cube) World::DestroyNow(cube);
    for (const Vector3& point : hit) {
        SceneObject& cube = World::Copy(*cubeToSpawn);
        cube.transform.SetPose(point, {});
        cube.SetActive(true);
        spawnedCubes.emplace_back(&cube);
    }
}

} // namespace zento
