/*
 * Builds the two things a driving test needs in the world: a car described by a JSON text and a
 * plain box to drive on. The two functions share no state and can be called in either order. Both
 * return a reference to the new object, so that a test can go on to change it.
 */
#pragma once
#include "engine/object/Template.h"
#include "engine/physics/Physics.h"
#include "game/devtools/testdrive/SampleCar.h"

namespace zento::testdrive {

// Creates a car of 1,500 kg. Its origin is on the ground, below the middle of the car.
inline SceneObject& MakeCar(Vector3 position = {0, 0.05f, 0}, const Quaternion& rotation = {}) {
    // The names under "wheels" repeat those of the four children with a WheelCollider, so rename
    // them together. The body's box reaches from 0.75 - 0.45 = 0.3 m to 1.2 m above the origin.
    // The rear tyres have more sideways grip than the front ones (1.25 against 1.1), so the front
    // tends to slide first in a bend.
    const char* json = R"({
        "name": "Car",
        "components": [
            {"type": "RigidBody", "mass": 1500, "centreOfMass": [0, 0.45, 0.05], "angularDrag": 0.4},
            {"type": "SampleCar", "wheels": ["FrontLeft", "FrontRight", "RearLeft", "RearRight"]}
        ],
        "children": [
            {
                "name": "Body",
                "components": [{"type": "BoxCollider", "friction": 0.1, "centre": [0, 0.75, 0], "size": [1.8, 0.9, 4.2]}]
            },
            {
                "name": "FrontLeft",
                "position": [-0.78, 0.44, 1.3],
                "components": [{
                    "type": "WheelCollider",
                    "radius": 0.34,
                    "forceApplicationPoint": 0.3,
                    "sidewaysFriction": {"extremumValue": 1.1, "asymptoteValue": 0.95}
                }]
            },
            {
                "name": "FrontRight",
                "position": [0.78, 0.44, 1.3],
                "components": [{
                    "type": "WheelCollider",
                    "radius": 0.34,
                    "forceApplicationPoint": 0.3,
                    "sidewaysFriction": {"extremumValue": 1.1, "asymptoteValue": 0.95}
                }]
            },
            {
                "name": "RearLeft",
                "position": [-0.78, 0.44, -1.3],
                "components": [{
                    "type": "WheelCollider",
                    "radius": 0.34,
                    "forceApplicationPoint": 0.3,
                    "sidewaysFriction": {"extremumValue": 1.25, "asymptoteValue": 1.05}
                }]
            },
            {
                "name": "RearRight",
                "position": [0.78, 0.44, -1.3],
                "components": [{
                    "type": "WheelCollider",
                    "radius": 0.34,
                    "forceApplicationPoint": 0.3,
                    "sidewaysFriction": {"extremumValue": 1.25, "asymptoteValue": 1.05}
                }]
            }
        ]
    })";
    // Being static, the template is parsed on the first call only, and later cars are instances of
    // the same one.
    static const auto carTemplate = Template::FromJson(json, "the test car");
    return *carTemplate->Instantiate(position, rotation);
}

// Creates a square, flat ground whose surface goes through the origin. The size is in metres.
inline SceneObject& MakeGround(const Quaternion& rotation = {}, float size = 4000) {
    constexpr float thickness = 10; // m
    SceneObject& ground = World::CreateObject("Ground");
    ground.transform.SetRotation(rotation);
    BoxCollider& box = ground.Add<BoxCollider>();
    box.size = {size, thickness, size};
    // Half the thickness cancels out: the box spans -10 to 0 m in height, so another thickness
    // leaves the surface where it is.
    box.centre = {0, -thickness / 2, 0};
    return ground;
}

} // namespace zento::testdrive
