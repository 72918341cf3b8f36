#pragma once
#include "engine/object/Template.h"
#include "engine/physics/Physics.h"
#include "game/devtools/testdrive/SampleCar.h"

namespace zento::testdrive {

// A 1,500 kg car as a template author would write it. Its origin lies on the ground, below its middle.
inline SceneObject& MakeCar(Vector3 position = {0, 0.05f, 0}, const Quaternion& rotation = {}) {
    static const auto car = Template::FromJson(R"({"name": "Car", "components": [
        {"type": "RigidBody", "mass": 1500, "centreOfMass": [0, 0.45, 0.05], "angularDrag": 0.4},
        {"type": "SampleCar", "wheels": ["FrontLeft", "FrontRight", "RearLeft", "RearRight"]}],
        "children": [
            {"name": "Body", "components": [{"type": "BoxCollider", "friction": 0.1, "centre": [0, 0.75, 0], "size": [1.8, 0.9, 4.2]}]},
            {"name": "FrontLeft", "position": [-0.78, 0.44, 1.3], "components": [{"type": "WheelCollider", "radius": 0.34, "forceApplicationPoint": 0.3,
                "sidewaysFriction": {"extremumValue": 1.1, "asymptoteValue": 0.95}}]},
            {"name": "FrontRight", "position": [0.78, 0.44, 1.3], "components": [{"type": "WheelCollider", "radius": 0.34, "forceApplicationPoint": 0.3,
                "sidewaysFriction": {"extremumValue": 1.1, "asymptoteValue": 0.95}}]},
            {"name": "RearLeft", "position": [-0.78, 0.44, -1.3], "components": [{"type": "WheelCollider", "radius": 0.34, "forceApplicationPoint": 0.3,
                "sidewaysFriction": {"extremumValue": 1.25, "asymptoteValue": 1.05}}]},
            {"name": "RearRight", "position": [0.78, 0.44, -1.3], "components": [{"type": "WheelCollider", "radius": 0.34, "forceApplicationPoint": 0.3,
                "sidewaysFriction": {"extremumValue": 1.25, "asymptoteValue": 1.05}}]}]})",
                                               "the test car");
    return *car->Instantiate(position, rotation);
}

inline SceneObject& MakeGround(const Quaternion& rotation = {}, float size = 4000) {
    SceneObject& ground = World::CreateObject("Ground");
    ground.transform.SetRotation(rotation);
    BoxCollider& box = ground.Add<BoxCollider>();
    box.size = {size, 10, size};
    box.centre = {0, -5, 0};
    return ground;
}

} // namespace zento::testdrive
