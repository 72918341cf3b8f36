#pragma once
#include "engine/object/World.h"
#include "engine/render/AnimationClips.h"

#include <vector>

namespace engine {

class MeshView;

// Plays animation clips on the objects below its own, one clip at a time. When the clip changes, the pose fades from the old clip to the
// new one. To save time, the objects only move while a camera can see them.
class Animator : public Component {
public:
    Asset<AnimationClips> clips;
    int state = 0;         // index of the current clip
    float speed = 1;       // multiplies the playback speed
    float fadeTime = 0.3f; // duration of the fade between two clips in seconds

    void SetState(int newState); // starts another clip; logs an error if there is no clip with this index

    void Describe(Fields& fields) override;
    void Created() override;
    void Frame() override;

private:
    struct AnimatedObject {
        Ref<SceneObject> object;
        Vector3 restPosition; // local pose from the template
        Quaternion restRotation;
        Vector3 fadeStartPosition; // local pose at the start of the current fade
        Quaternion fadeStartRotation;
        std::vector<const AnimationClip::Part*> keyframesOfClip; // one for each clip; null if the clip doesn't move this object
    };
    void CollectAnimatedObjects();
    AnimatedObject& FindOrAddAnimatedObject(SceneObject& target);
    bool IsVisible() const; // returns true if a camera can see at least one of the meshes
    void ApplyPose();

    std::vector<AnimatedObject> animatedObjects;
    std::vector<Ref<MeshView>> meshes; // all meshes below this object
    float clipTime = 0;                // position in the current clip in seconds; keeps growing in a looped clip
    float fadeProgress = 1;            // progress of the fade, from 0 to 1
};

} // namespace engine
