#pragma once
#include "engine/content/Assets.h"
#include "engine/math/Quaternion.h"

#include <string>
#include <vector>

namespace engine {

// An animation that moves and rotates several objects. Its keyframes are evenly spaced in time. A looped clip also blends from the last
// keyframe to the first.
struct AnimationClip {
    // The keyframes of one object. If a list is empty, the object keeps the rotation or position that it has in the template.
    struct Part {
        std::string path;                  // path of the object, relative to the Animator's object
        std::vector<Quaternion> rotations; // local rotations
        std::vector<Vector3> positions;    // local positions in metres
        void Describe(Fields& fields) { fields("path", path)("rotations", rotations)("positions", positions); }
    };
    std::string name;
    float length = 1; // seconds
    bool isLoop = true;
    std::vector<Part> parts;
    void Describe(Fields& fields) { fields("name", name)("length", length)("isLoop", isLoop)("parts", parts); }
};

// The clips of an Animator. `Animator::state` is an index into this list.
struct AnimationClips : DataAsset<AnimationClips> {
    std::vector<AnimationClip> clips;
    void Describe(Fields& fields) { fields("clips", clips); }
};

} // namespace engine
