#pragma once
#include "engine/math/Vector.h"

namespace zento {

using engine::Vector3;

// The arc of a projectile that hits its target. If the target can't be reached, all values are zero.
struct BallisticArc {
    bool isReachable = false;
    Vector3 fireVelocity; // m/s; launch velocity
    Vector3 impactPoint;
    float gravity = 0; // m/s²; the projectile must use this gravity instead of the world's gravity
};

// Computes arcs for projectiles.
class qtl {
public:
    // Finds the arc for a fixed horizontal speed. The target may be moving. After half the flight, the projectile is heightAboveHigherEnd metres
    // above the start or the impact point, whichever is higher.
    static BallisticArc FindBallisticArc(Vector3 start, float horizontalSpeed, Vector3 target, Vector3 targetVelocity, float heightAboveHigherEnd);
    // Same as FindBallisticArc, but writes the results to the last three parameters. Returns false if the target can't be reached.
    static bool solve_ballistic_arc_lateral(Vector3 start, float horizontalSpeed, Vector3 target, Vector3 targetVelocity, float heightAboveHigherEnd,
                                            Vector3& fireVelocity, float& gravity, Vector3& impactPoint);

    // Finds the launch velocities for a fixed launch speed and gravity. Returns the number of solutions, 0 to 2. firstVelocity is the solution
    // with the shorter flight.
    static int solve_ballistic_arc(Vector3 start, float speed, Vector3 target, float gravity, Vector3& firstVelocity, Vector3& secondVelocity);
    static int solve_ballistic_arc(Vector3 start, float speed, Vector3 target, Vector3 targetVelocity, float gravity, Vector3& firstVelocity,
                                   Vector3& secondVelocity);
};

} // namespace zento
