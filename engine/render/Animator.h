#pragma once
#include "engine/object/World.h"
#include "engine/render/AnimationClips.h"

#include <vector>

namespace engine {

class MeshView;

// Moves the objects below its own by the clip of its state, and fades from one clip to the next. What no camera sees
// waits in its last pose.
class Animator : public Component {
public:
    Asset<AnimationClips> clips;
    int state = 0; // which clip plays
    float speed = 1;
    float fadeTime = 0.3f; // s

    void SetState(int newState);

    void Describe(Fields& fields) override;
    void Created() override;
    void Frame() override;

private:
    struct Limb {
        Ref<SceneObject> object;
        Vector3 restPlace, fadePlace; // as authored; where the fade began
        Quaternion restTurn, fadeTurn;
        std::vector<const AnimationClip::Part*> parts; // of each clip; none where it doesn't move
    };
    bool IsSeen() const;
    std::vector<Limb> limbs;
    std::vector<Ref<MeshView>> views;
    float time = 0, fade = 1; // s into the clip; 0 to 1
};

} // namespace engine
