#pragma once
#include "engine/object/Template.h"
#include "game/Game.h"

#include <optional>

namespace zento {

// What moves behind the podium of the landing scene. Its object is the whole set.
class PropsRotation : public Component {
public:
    void InstantiateProps(); // plane, birds and balloons, each by chance
    void DestroyProps();     // the turbines stay
    void Frame() override;   // only while the main menu is on top
    void Describe(Fields& fields) override;

    // ---- authored ----
    std::vector<Ref<SceneObject>> turbineFan;                       // rotors
    float windMillRotateMinSpeed = 50, windMillRotateMaxSpeed = 90; // degrees a second
    std::vector<Ref<SceneObject>> planeStartPos, planeEndPos;
    std::vector<Asset<Template>> planes;  // the last two are for the third way only
    float planeSpeed = 10;                // m/s
    std::vector<Asset<Template>> birdsGO; // flocks around the middle of the set
    std::vector<Asset<Template>> hotAirBalloons;
    std::vector<Ref<SceneObject>> hotAirBalloonPos; // one for each

    // ---- how it goes ----
    std::vector<float> windMillRotateSpeed;
    int planePositionIndex = 0, planeIndex = 0, airBalloonCount = 0;
    std::optional<int> spawnPlane, spawnBirds, spawnBalloons; // drawn from 0 to 2: there with a 0. -1: gone again
    bool isSetUp = false, isPlaneAlive = false, isBirdAlive = false;
    Ref<SceneObject> _planes, _birds;
    std::vector<Ref<SceneObject>> _hotAirBalloons;

private:
    SceneObject* Spawn(const Asset<Template>& made, Vector3 position, float turn);
    void SpawnBalloons();
    void RemovePlane();
    void RemoveBalloons();
};

} // namespace zento
