#pragma once
#include "engine/object/Template.h"
#include "game/Game.h"

#include <optional>

namespace zento {

// Moves the props in the background of the main menu: wind turbines, a plane, a flock of birds and hot-air balloons. Only the turbines are always
// there. Each of the others appears at random.
class PropsRotation : public Component {
public:
    void InstantiateProps(); // creates the plane, the birds and the balloons, each with a probability of 1/3
    void DestroyProps();     // removes everything except the turbines
    void Frame() override;   // does nothing while another screen covers the main menu
    void Describe(Fields& fields) override;

    // ---- set in the template ----
    std::vector<Ref<SceneObject>> turbineFan;                 // rotors of the turbines
    float windMillRotateMinSpeed = 50;                        // degrees per second
    float windMillRotateMaxSpeed = 90;                        // degrees per second
    std::vector<Ref<SceneObject>> planeStartPos, planeEndPos; // start and end of each route; a plane flies one of the routes
    std::vector<Asset<Template>> planes;                      // the last two planes are only for the third route
    float planeSpeed = 10;                                    // m/s
    std::vector<Asset<Template>> birdsGO;                     // flocks that circle around the centre of the scene
    std::vector<Asset<Template>> hotAirBalloons;
    std::vector<Ref<SceneObject>> hotAirBalloonPos; // position of each balloon

    // ---- state ----
    std::vector<float> windMillRotateSpeed; // degrees per second, for each turbine
    int planePositionIndex = 0;             // index of the plane's route
    int planeIndex = 0;                     // index in `planes`
    int airBalloonCount = 0;
    // A random number from 0 to 2 for each kind of prop. The props exist if it is 0. It is set to -1 when they are removed.
    std::optional<int> spawnPlane, spawnBirds, spawnBalloons;
    bool isSetUp = false; // true between InstantiateProps and DestroyProps
    bool isPlaneAlive = false, isBirdAlive = false;
    Ref<SceneObject> _planes, _birds;
    std::vector<Ref<SceneObject>> _hotAirBalloons;

private:
    void ChooseTurbineSpeeds();
    void ChoosePlaneAndRoute();
    SceneObject* CreateProp(const Asset<Template>& propTemplate, Vector3 position, float yaw); // degrees
    void CreateBirds();
    void CreatePlane();
    void CreateBalloons();
    void RemoveBirds();
    void RemovePlane();
    void RemoveBalloons();
    void MovePlane();
};

} // namespace zento
