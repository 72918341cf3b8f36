#pragma once
#include "engine/object/Layers.h"
#include "game/Game.h"

namespace zento {

// A drone that circles the local car, and flies along the track after one that has left it behind.
class DroneController : public Component {
public:
    Vector3 axis = Vector3::Up();
    float carRadius = 10, carFollowUpRadius = 30; // m: of the circle, and up to where the car counts as near
    float radiusSpeed = 1;                        // m/s of the drone's own
    float rotationSpeed = 30;                     // degrees a second round the car; the sign is the direction
    Ref<SceneObject> propeller_1, propeller_2, propeller_3, propeller_4;
    float propRotationSpeed = 600;   // degrees a second
    float yOffset = 5;               // m over the car or the track
    int trackIndex = 0;              // the point to fly to when the car is far
    LayerMask layerMask = allLayers; // what counts as an obstacle
    float raycastRadius = 3.5f;      // m

    void Describe(Fields& fields) override;
    void Created() override;
    void Frame() override;

private:
    void OnCarLoaded(SceneObject& car);
    void TurnBackAtObstacles();
    void Circle();
    void FlyAlongTheTrack();
    Vector3 OnTheCircle(Vector3 car) const;

    Ref<SceneObject> center; // the local car
    Vector3 carBefore;       // where that was a frame ago
    float delayTimer = 0;    // s since the last look for obstacles
    bool wallHit = false;    // the last look turned the direction
};

} // namespace zento
