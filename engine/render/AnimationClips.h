#pragma once
#include "engine/content/Assets.h"
#include "engine/math/Quaternion.h"

#include <string>
#include <vector>

namespace engine {

// One movement of an object tree. Its keys stand evenly over its length; a loop goes from the last back to the first.
struct AnimationClip {
    struct Part {
        std::string path;                  // of the object, below the Animator's
        std::vector<Quaternion> rotations; // local; none: as the object was authored
        std::vector<Vector3> positions;    // the same, m
        void Describe(Fields& fields) { fields("path", path)("rotations", rotations)("positions", positions); }
    };
    std::string name;
    float length = 1; // s
    bool isLoop = true;
    std::vector<Part> parts;
    void Describe(Fields& fields) { fields("name", name)("length", length)("isLoop", isLoop)("parts", parts); }
};

// The movements that an Animator chooses from by their number.
struct AnimationClips : DataAsset<AnimationClips> {
    std::vector<AnimationClip> clips;
    void Describe(Fields& fields) { fields("clips", clips); }
};

} // namespace engine
