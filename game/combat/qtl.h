#pragma once
#include "engine/math/Vector.h"

namespace zento {

using engine::Vector3;

// Arcs under constant gravity. All in 32-bit floats, as the race server relays them.
class qtl {
public:
    // Over the ground at a fixed speed, towards a target that may move, with the top `peakHeight` above the higher end:
    // finds the launch velocity, the gravity that makes it so, and where it hits. False, with zeros, when it can't be reached.
    static bool solve_ballistic_arc_lateral(Vector3 start, float lateralSpeed, Vector3 target, Vector3 targetVelocity, float peakHeight, Vector3& fireVelocity,
                                            float& gravity, Vector3& impactPoint);

    // Launch velocities of a fixed speed under a given gravity, 0 to 2 of them. Towards a target that stands: the lower arc
    // first. Towards one that moves: the earlier hit first.
    static int solve_ballistic_arc(Vector3 start, float speed, Vector3 target, float gravity, Vector3& first, Vector3& second);
    static int solve_ballistic_arc(Vector3 start, float speed, Vector3 target, Vector3 targetVelocity, float gravity, Vector3& first, Vector3& second);
};

} // namespace zento
