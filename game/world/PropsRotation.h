#pragma once
#include "game/Game.h"

namespace zento {

// What moves behind the podium of the landing scene. Its object is the whole set.
class PropsRotation : public Component {
public:
    void InstantiateProps(); // by chance; nothing while they are there
    void DestroyProps();     // the turbines stay
    void Frame() override;
    void Describe(Fields& fields) override;

private:
    // Goes round a place, as all that flies here does.
    struct Flyer {
        Ref<SceneObject> object;
        Vector3 centre;
        float radius = 0, angle = 0, speed = 0; // m, degrees, degrees a second
        float sway = 0;                         // m, up and down
        bool looksAhead = true;
        Ref<SceneObject> leftWing, rightWing; // of birds
    };
    Flyer& Spawn(const Ref<SceneObject>& original, Vector3 centre, float radius, float speed);

    std::vector<Ref<SceneObject>> turbines; // their rotors
    Ref<SceneObject> plane, bird;           // originals, which are not shown themselves
    std::vector<Ref<SceneObject>> balloons;
    std::vector<float> turbineSpeeds; // degrees a second
    std::vector<Flyer> flyers;
};

} // namespace zento
