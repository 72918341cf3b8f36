/*
 * Sweeps a swinging box forwards in each fixed step and keeps the points it touches. Frame reads
 * the list of the latest step when the space key is pressed and replaces the cubes of the previous
 * key press with new ones. If the list is empty then, the old cubes just disappear.
 */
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
    // The box turns from side to side, but always moves straight forwards.
    constexpr float maxAngle = 30; // degrees
    const Quaternion boxRotation = Quaternion::FromEuler(0, maxAngle * float(std::sin(Time::Now())), 0) * transform.Rotation();
    if (line) line->SetRotation(boxRotation);
    hit.clear();
    hitColliders.clear();
    // The mask is inverted, so the default of 0 lets the box touch all layers.
    for (const CastHit& castHit : Physics::BoxCastAll(transform.Position(), size, boxRotation, transform.Forward(), sensorLength, ~layerBlockers)) {
        // Both lists grow together, so the same index belongs to the same hit.
        if (hit.size() == maxHits) break;
        hit.push_back(castHit.point);
        hitColliders.emplace_back(castHit.collider);
    }
}

void TestSensor::Frame() {
    if (!cubeToSpawn || !Input::WasKeyPressed("space")) return;
    // The member is emptied first, so that it holds only the cubes created below.
    const std::vector<Ref<SceneObject>> previousCubes = std::exchange(spawnedCubes, {});
    for (const Ref<SceneObject>& cube : previousCubes)
        if (cube) World::DestroyNow(cube);
    for (const Vector3& point : hit) {
        SceneObject& cube = World::Copy(*cubeToSpawn);
        cube.transform.SetPose(point, {});
        cube.SetActive(true);
        spawnedCubes.emplace_back(&cube);
    }
}

} // namespace zento
