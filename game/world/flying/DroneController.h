#pragma once
#include "engine/object/Layers.h"
#include "game/Game.h"

namespace zento {

// A drone that circles around the local car. When the car has left the drone behind, the drone follows the track until it is near the car
// again.
class DroneController : public Component {
public:
    Vector3 axis = Vector3::Up(); // the drone circles around this axis
    float carRadius = 10;         // metres; radius of the circle around the car
    float carFollowUpRadius = 30; // metres; if the car is farther away, the drone follows the track
    float radiusSpeed = 1;        // m/s; flying speed of the drone
    float rotationSpeed = 30;     // degrees per second around the car; negative in the other direction
    Ref<SceneObject> propeller_1, propeller_2, propeller_3, propeller_4;
    float propRotationSpeed = 600;   // degrees per second
    float yOffset = 5;               // metres; height above the car or the track
    int trackIndex = 0;              // index of the track point that the drone flies to when it follows the track
    LayerMask layerMask = allLayers; // layers that contain obstacles
    float raycastRadius = 3.5f;      // metres; the drone turns back if an obstacle is this close

    void Describe(Fields& fields) override;
    void Created() override;
    void Frame() override;

private:
    void OnCarLoaded(SceneObject& car);
    void ReverseAtObstacles();
    void CircleAroundCar();
    void SpinPropellers();
    void FollowTrack();
    // Returns the point on the circle around `carPosition` that lies in the drone's direction. Measures this direction from the previous
    // position of the car.
    Vector3 PointOnCircle(Vector3 carPosition) const;

    Ref<SceneObject> center;     // the local car; null until it is loaded
    Vector3 previousCarPosition; // in the previous frame
    float delayTimer = 0;        // seconds since the last check for obstacles
    bool wallHit = false;        // true if the last check has reversed the direction; in that case, the next check is skipped
};

} // namespace zento
