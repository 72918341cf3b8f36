#include "engine/physics/WheelCollider.h"

#include "engine/math/Scalar.h"
#include "engine/physics/Physics.h"

#include <algorithm>
#include <cmath>

namespace engine {

constexpr float maxSurfaceSpeed = 150;     // m/s; limit for the speed of a tyre's surface
constexpr float minSpeedForSlip = 3;       // m/s; a slower wheel's slip is calculated as if it rolled at this speed
constexpr float staticFrictionSpeed = 2;   // m/s; below this speed, the grip gradually changes to the highest grip of the friction curve
constexpr float freeRollingLoss = 0.2f;    // fraction of its spin that a wheel in the air loses per second
constexpr float rollingResistance = 0.01f; // as a fraction of the load; slowly stops a car that rolls without motor and brakes
constexpr int frictionIterations = 6;      // how often StepWheels repeats the calculation of all tyres

// ---- limits for fields, which can have any value ----

static float ClampNonNegative(float value, float max) { return std::isnan(value) ? 0 : Clamp(value, 0.0f, max); }

static float UsableTorque(float torque) {
    constexpr float maxTorque = 1e6f; // N·m; a larger torque has no further effect
    return std::isnan(torque) ? 0 : Clamp(torque, -maxTorque, maxTorque);
}

static float UsableRadius(const WheelCollider& wheel) { return Clamp(std::isfinite(wheel.radius) ? wheel.radius : 0, 0.02f, 10.0f); }

static float UsableSuspensionDistance(const WheelCollider& wheel) {
    return Clamp(std::isfinite(wheel.suspensionDistance) ? wheel.suspensionDistance : 0, 0.001f, 10.0f);
}

static float UsableMass(const WheelCollider& wheel) { return Clamp(std::isfinite(wheel.mass) ? wheel.mass : 1, 0.1f, 1e5f); }

// ---- settings ----

// The two points of a friction curve, with usable values and in the order of their slip.
struct CurvePoints {
    float firstSlip, firstValue;
    float secondSlip, secondValue;

    explicit CurvePoints(const FrictionCurve& curve) {
        constexpr float maxNumber = 1e9f;
        constexpr float minSlip = 1e-3f;
        firstSlip = std::max(ClampNonNegative(curve.extremumSlip, maxNumber), minSlip);
        firstValue = ClampNonNegative(curve.extremumValue, maxNumber);
        secondSlip = std::max(ClampNonNegative(curve.asymptoteSlip, maxNumber), minSlip);
        secondValue = ClampNonNegative(curve.asymptoteValue, maxNumber);
        if (secondSlip < firstSlip) {
            std::swap(firstSlip, secondSlip);
            std::swap(firstValue, secondValue);
        }
    }
};

static float UsableStiffness(const FrictionCurve& curve) { return ClampNonNegative(curve.stiffness, 1e9f); }

float FrictionCurve::At(float slip) const {
    const CurvePoints points(*this);
    const float slipAmount = std::abs(slip);
    float value = points.secondValue;
    if (slipAmount < points.firstSlip) {
        const float fraction = slipAmount / points.firstSlip;
        value = points.firstValue * fraction * (2 - fraction); // rises steeply at first, and levels off at the first point
    } else if (slipAmount < points.secondSlip) {
        const float fraction = (slipAmount - points.firstSlip) / (points.secondSlip - points.firstSlip);
        value = points.firstValue + (points.secondValue - points.firstValue) * fraction * fraction * (3 - 2 * fraction);
    }
    return std::min(value * UsableStiffness(*this), maximumGrip);
}

float FrictionCurve::Peak() const {
    const CurvePoints points(*this);
    return std::min(std::max(points.firstValue, points.secondValue) * UsableStiffness(*this), maximumGrip);
}

void FrictionCurve::Describe(Fields& fields) {
    fields("extremumSlip", extremumSlip)("extremumValue", extremumValue);
    fields("asymptoteSlip", asymptoteSlip)("asymptoteValue", asymptoteValue);
    fields("stiffness", stiffness);
}

void Suspension::Describe(Fields& fields) { fields("spring", spring)("damper", damper)("targetPosition", targetPosition); }

void WheelCollider::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("radius", radius)("mass", mass)("suspensionDistance", suspensionDistance)("suspension", suspension);
    fields("forceApplicationPoint", forceApplicationPoint)("forwardFriction", forwardFriction)("sidewaysFriction", sidewaysFriction);
    fields("sidewaysGripLoss", sidewaysGripLoss)("motorTorque", motorTorque)("brakeTorque", brakeTorque)("steerAngle", steerAngle);
}

// ---- state ----

float WheelCollider::Rpm() const { return spinSpeed * 60 / (2 * pi); }

void WheelCollider::WorldPose(Vector3& position, Quaternion& rotation) const {
    float distanceBelowObject = 0; // the model doesn't go up any further, even if the suspension is overloaded
    if (extension >= 0) distanceBelowObject = extension;
    else if (!contact) distanceBelowObject = suspensionDistance / 2; // the wheel hasn't been simulated yet
    position = transform.Position() - transform.Up() * distanceBelowObject;
    rotation = transform.Rotation() * Quaternion::FromEuler(0, steerAngle, 0) * Quaternion::FromEuler(spinAngle, 0, 0);
}

// ---- simulation ----

// Calculates one physics step for all wheels of a body. The wheels are calculated together, because each of them changes the velocity of
// the body, and therefore the slip of the others.
//
// Impulses along the road are positive if they push the car forwards or to the right.
struct WheelSolver {
    struct Tyre {
        WheelCollider* wheel;

        // ---- pose, in world space ----
        Vector3 hub;            // position of the hub when the suspension is completely compressed
        Vector3 up;             // direction of the suspension
        Vector3 leverArm;       // from the body's centre of mass to the point where the tyre's forces act
        Vector3 groundNormal;   // only set on the ground
        Vector3 forward, right; // the tyre's directions; along the road if the wheel is on the ground
        Vector3 groundVelocity; // m/s; other cars and props can be ground, too
        bool isGrounded = false;

        // ---- load ----
        float staticLoad = 0;  // N; the part of the car's weight that this wheel carries while the car is parked
        float loadImpulse = 0; // N·s; presses the tyre on the road in this step

        // ---- friction ----
        // The largest impulses in N·s that the friction curves allow at the current slip.
        float maxForwardImpulse = 0, maxSidewaysImpulse = 0;
        float peakForwardImpulse = 0; // N·s; the largest impulse that the forward curve allows at any slip
        // How an impulse of 1 N·s on the tyre changes the velocity of the car at this tyre, in m/s.
        float forwardResponse = 0, sidewaysResponse = 0;
        // How an impulse of 1 N·s on the tyre changes the angular velocity of the car, in radians per second.
        Vector3 forwardAngularResponse, sidewaysAngularResponse;
        // The impulses in N·s that have been applied in this step.
        float forwardImpulse = 0, sidewaysImpulse = 0;

        // ---- spin ----
        float inverseInertia;     // 1/(kg·m²)
        float motorSpinSpeed = 0; // radians per second; includes the effect of the motor, but not that of the brake and the road
        float spinSpeed = 0;      // radians per second at the end of the step
    };
    RigidBody& body;
    const float seconds; // length of the step
    std::vector<Tyre> tyres;

    // Returns the velocity of the car relative to the ground at this tyre.
    Vector3 VelocityAt(const Tyre& tyre) const { return body.velocity + Cross(body.angularVelocity, tyre.leverArm) - tyre.groundVelocity; }
    Vector3 PositionInBody(const Tyre& tyre) const { return body.rotation.Inverse() * (tyre.hub - body.position); }
    void CreateTyres();
    void FindGround();
    void DistributeWeight();
    void CalculateLoad(Tyre& tyre) const;
    void ApplyLoads();
    void UpdateSpinFromMotor(Tyre& tyre) const;
    void PrepareFriction(Tyre& tyre) const;
    void SolveForwardFriction(Tyre& tyre);
    void SolveSidewaysFriction(Tyre& tyre);
    void UpdateWheel(Tyre& tyre) const;
};

void WheelSolver::CreateTyres() {
    // The transforms of an interpolated body are behind the pose that physics uses. This rotation corrects the difference.
    const Transform& bodyTransform = body.transform;
    const Quaternion correction = body.rotation * bodyTransform.Rotation().Inverse();
    for (WheelCollider* wheel : body.wheels) {
        Tyre tyre{wheel};
        tyre.hub = body.position + correction * (wheel->transform.Position() - bodyTransform.Position());
        const Quaternion rotation = correction * wheel->transform.Rotation();
        tyre.up = rotation * Vector3::Up();
        const float steerAngle = std::isfinite(wheel->steerAngle) ? wheel->steerAngle : 0;
        tyre.forward = rotation * Quaternion::FromEuler(0, steerAngle, 0) * Vector3::Forward();
        const float radius = UsableRadius(*wheel);
        tyre.inverseInertia = 2 / (UsableMass(*wheel) * radius * radius);
        tyres.push_back(tyre);
    }
}

void WheelSolver::FindGround() {
    for (Tyre& tyre : tyres) {
        WheelCollider& wheel = *tyre.wheel;
        const float radius = UsableRadius(wheel);
        const float suspensionDistance = UsableSuspensionDistance(wheel);
        // The cast starts above the hub, because the ground can be higher than the lowest point of a completely compressed wheel.
        const std::optional<CastHit> hit = Physics::WheelCast(wheel, tyre.hub + tyre.up * radius, -tyre.up, 2 * radius + suspensionDistance);

        // A wheel can't stand on a wall, not even if the car lies on its side.
        constexpr float minSlopeCosine = 0.1f; // the ground can be tilted by up to about 84 degrees
        tyre.isGrounded = hit && Dot(hit->normal, tyre.up) > minSlopeCosine && hit->normal.y > minSlopeCosine;
        if (!tyre.isGrounded) {
            wheel.extension = suspensionDistance;
            wheel.contact.reset();
            continue;
        }

        wheel.extension = hit->distance - 2 * radius;
        tyre.groundNormal = hit->normal;
        const float forceHeight = std::isfinite(wheel.forceApplicationPoint) ? wheel.forceApplicationPoint : 0;
        tyre.leverArm = hit->point + tyre.up * forceHeight - body.WorldCentreOfMass();
        if (const RigidBody* ground = hit->collider->Body()) tyre.groundVelocity = ground->VelocityAt(hit->point);

        if (!wheel.contact) wheel.contact.emplace();
        wheel.contact->collider = hit->collider;
        wheel.contact->point = hit->point;
        wheel.contact->normal = hit->normal;
    }
}

// Calculates the part of the car's weight that each wheel carries while the car is parked. The parts are in balance around the centre of
// mass, and otherwise as equal as possible.
void WheelSolver::DistributeWeight() {
    const float wheelCount = float(tyres.size());
    Vector3 middle; // average position of all wheels, relative to the body
    for (const Tyre& tyre : tyres) middle += PositionInBody(tyre) / wheelCount;

    float sumXX = 0, sumXZ = 0, sumZZ = 0;
    for (const Tyre& tyre : tyres) {
        const Vector3 offset = PositionInBody(tyre) - middle;
        sumXX += offset.x * offset.x;
        sumXZ += offset.x * offset.z;
        sumZZ += offset.z * offset.z;
    }

    // Each part changes linearly with the wheel's position. Calculate by how much it changes per metre to the right and per metre forwards.
    float slopeX = 0, slopeZ = 0;
    constexpr float almostZero = 1e-6f;
    const Vector3 centreOffset = body.centreOfMass - middle;
    const float determinant = sumXX * sumZZ - sumXZ * sumXZ;
    if (determinant > almostZero) {
        slopeX = (centreOffset.x * sumZZ - centreOffset.z * sumXZ) / determinant;
        slopeZ = (centreOffset.z * sumXX - centreOffset.x * sumXZ) / determinant;
    } else if (sumZZ > almostZero) {
        slopeZ = centreOffset.z / sumZZ; // all wheels are in one row, as on a motorcycle
    }

    const float weight = body.usesGravity ? body.mass * Physics::gravity.Length() : 0;
    for (Tyre& tyre : tyres) {
        const Vector3 offset = PositionInBody(tyre) - middle;
        const float share = Clamp(1 / wheelCount + slopeX * offset.x + slopeZ * offset.z, 0.0f, 1.0f);
        tyre.staticLoad = weight * share;
    }
}

void WheelSolver::CalculateLoad(Tyre& tyre) const {
    const WheelCollider& wheel = *tyre.wheel;
    const Suspension& suspension = wheel.suspension;
    const float suspensionDistance = UsableSuspensionDistance(wheel);
    const float spring = ClampNonNegative(suspension.spring, 1e8f);
    const float damper = ClampNonNegative(suspension.damper, 1e7f);
    const float inverseCarriedMass = body.InverseMass() * float(tyres.size()); // each wheel carries an equal part of the mass
    const float compression = suspensionDistance - wheel.extension;
    const float compressionSpeed = -Dot(VelocityAt(tyre), tyre.groundNormal) / Dot(tyre.up, tyre.groundNormal);

    // Calculates the forces of spring and damper at the end of the step instead of the beginning (implicit integration). That way, even a
    // very stiff spring doesn't start to vibrate.
    const float compressionOffset = compression - Clamp01(suspension.targetPosition) * suspensionDistance;
    const float implicitFactor = 1 + seconds * inverseCarriedMass * (damper + seconds * spring);
    const float force = tyre.staticLoad + spring * compressionOffset + (damper + seconds * spring) * compressionSpeed;
    float impulse = seconds * force / implicitFactor;

    const bool isBeyondLimit = wheel.extension < 0;
    if (isBeyondLimit) {
        // Stops the wheel from going up any further, and moves it back slowly. Without the speed limit, a kerb would throw the car into the
        // air.
        constexpr float correctedFraction = 0.2f;  // part of the excess that is corrected in each step
        constexpr float maxCorrectionSpeed = 0.5f; // m/s
        const float correctionSpeed = std::min(-wheel.extension * correctedFraction / seconds, maxCorrectionSpeed);
        const float stoppingImpulse = (compressionSpeed + correctionSpeed) / inverseCarriedMass;
        impulse = std::max(impulse, stoppingImpulse);
    }
    tyre.loadImpulse = std::max(impulse, 0.0f);
}

void WheelSolver::ApplyLoads() {
    for (const Tyre& tyre : tyres) {
        if (tyre.loadImpulse <= 0) continue;
        body.velocity += tyre.groundNormal * (tyre.loadImpulse * body.InverseMass());
        body.angularVelocity += body.MultiplyByInverseInertia(Cross(tyre.leverArm, tyre.groundNormal * tyre.loadImpulse));
    }
    body.LimitVelocities(); // also stops the car along axes that are blocked, so that its wheels don't turn
}

void WheelSolver::UpdateSpinFromMotor(Tyre& tyre) const {
    const float radius = UsableRadius(*tyre.wheel);
    const float spinSpeed = tyre.wheel->spinSpeed + UsableTorque(tyre.wheel->motorTorque) * tyre.inverseInertia * seconds;
    tyre.motorSpinSpeed = Clamp(spinSpeed, -maxSurfaceSpeed / radius, maxSurfaceSpeed / radius);
    tyre.spinSpeed = tyre.motorSpinSpeed;
}

// Calculates the slip, and how much friction the tyre can have in this step. Only for wheels on the ground.
void WheelSolver::PrepareFriction(Tyre& tyre) const {
    WheelCollider& wheel = *tyre.wheel;
    const float radius = UsableRadius(wheel);
    tyre.right = Cross(tyre.groundNormal, tyre.forward).Normalized();
    tyre.forward = Cross(tyre.right, tyre.groundNormal);
    const Vector3 velocity = VelocityAt(tyre);
    const float forwardSpeed = Dot(velocity, tyre.forward);
    const float sidewaysSpeed = Dot(velocity, tyre.right);
    const float speedForSlip = std::max(std::abs(forwardSpeed), minSpeedForSlip);
    WheelContact& contact = *wheel.contact;
    contact.sidewaysSlip = std::atan2(sidewaysSpeed, speedForSlip);
    contact.forwardSlip = (wheel.spinSpeed * radius - forwardSpeed) / speedForSlip;
    if (body.isKinematic) return;

    // A slow tyre would hardly slip, and so have hardly any grip. A parked car would slide down a slope.
    const float staticFraction = 1 - Clamp01(std::hypot(forwardSpeed, sidewaysSpeed) / staticFrictionSpeed);
    const float forwardPeak = wheel.forwardFriction.Peak();
    const float sidewaysPeak = wheel.sidewaysFriction.Peak();
    const float slipWithMotor = (tyre.motorSpinSpeed * radius - forwardSpeed) / speedForSlip;
    tyre.maxForwardImpulse = tyre.loadImpulse * Lerp(wheel.forwardFriction.At(slipWithMotor), forwardPeak, staticFraction);
    tyre.maxSidewaysImpulse = tyre.loadImpulse * Lerp(wheel.sidewaysFriction.At(contact.sidewaysSlip), sidewaysPeak, staticFraction);
    tyre.peakForwardImpulse = tyre.loadImpulse * forwardPeak;

    tyre.forwardAngularResponse = body.MultiplyByInverseInertia(Cross(tyre.leverArm, tyre.forward));
    tyre.sidewaysAngularResponse = body.MultiplyByInverseInertia(Cross(tyre.leverArm, tyre.right));
    tyre.forwardResponse = body.InverseMass() + Dot(Cross(tyre.forwardAngularResponse, tyre.leverArm), tyre.forward);
    tyre.sidewaysResponse = body.InverseMass() + Dot(Cross(tyre.sidewaysAngularResponse, tyre.leverArm), tyre.right);
}

// Calculates how fast the wheel turns and how hard the road pushes it. The road pushes until the tyre no longer slips, or until the tyre's
// grip is used up.
void WheelSolver::SolveForwardFriction(Tyre& tyre) {
    const float radius = UsableRadius(*tyre.wheel);
    const float brakeTorque = std::abs(UsableTorque(tyre.wheel->brakeTorque));
    const float brakeImpulse = brakeTorque * seconds + rollingResistance * tyre.loadImpulse * radius; // N·m·s
    const float speedWithoutTyre = Dot(VelocityAt(tyre), tyre.forward) - tyre.forwardImpulse * tyre.forwardResponse;

    // First assume that the brake holds the wheel. Then check whether the brake is strong enough for that.
    float impulse = Clamp(-speedWithoutTyre / tyre.forwardResponse, -tyre.maxForwardImpulse, tyre.maxForwardImpulse);
    const float neededBrakeImpulse = impulse * radius - tyre.motorSpinSpeed / tyre.inverseInertia;
    const bool isLocked = std::abs(neededBrakeImpulse) <= brakeImpulse;
    if (isLocked) {
        tyre.spinSpeed = 0;
    } else {
        const float brakedSpinSpeed = tyre.motorSpinSpeed + std::copysign(brakeImpulse, neededBrakeImpulse) * tyre.inverseInertia;
        const float impulseWithoutSlip = (brakedSpinSpeed * radius - speedWithoutTyre) / (tyre.forwardResponse + radius * radius * tyre.inverseInertia);
        impulse = Clamp(impulseWithoutSlip, -tyre.maxForwardImpulse, tyre.maxForwardImpulse);
        tyre.spinSpeed = brakedSpinSpeed - impulse * radius * tyre.inverseInertia;
    }

    const float addedImpulse = impulse - tyre.forwardImpulse;
    tyre.forwardImpulse = impulse;
    body.velocity += tyre.forward * (addedImpulse * body.InverseMass());
    body.angularVelocity += tyre.forwardAngularResponse * addedImpulse;
}

// Calculates how hard the road pushes the tyre sideways to keep it from sliding.
void WheelSolver::SolveSidewaysFriction(Tyre& tyre) {
    // The more grip a tyre needs to brake or accelerate, the less is left against sliding.
    const float gripLoss = ClampNonNegative(tyre.wheel->sidewaysGripLoss, 1);
    const float usedGrip = tyre.peakForwardImpulse > 0 ? gripLoss * tyre.forwardImpulse / tyre.peakForwardImpulse : 0;
    const float maxImpulse = tyre.maxSidewaysImpulse * std::sqrt(std::max(1 - usedGrip * usedGrip, 0.0f));
    const float speedWithoutTyre = Dot(VelocityAt(tyre), tyre.right) - tyre.sidewaysImpulse * tyre.sidewaysResponse;
    const float impulse = Clamp(-speedWithoutTyre / tyre.sidewaysResponse, -maxImpulse, maxImpulse);

    const float addedImpulse = impulse - tyre.sidewaysImpulse;
    tyre.sidewaysImpulse = impulse;
    body.velocity += tyre.right * (addedImpulse * body.InverseMass());
    body.angularVelocity += tyre.sidewaysAngularResponse * addedImpulse;
}

void WheelSolver::UpdateWheel(Tyre& tyre) const {
    WheelCollider& wheel = *tyre.wheel;
    const float radius = UsableRadius(wheel);
    if (body.isKinematic && tyre.isGrounded) {
        tyre.spinSpeed = Dot(VelocityAt(tyre), tyre.forward) / radius; // the wheel rolls without slip
    } else if (!tyre.isGrounded) {
        const float brakedSpeed = std::abs(UsableTorque(wheel.brakeTorque)) * tyre.inverseInertia * seconds;
        tyre.spinSpeed = MoveTowards(tyre.spinSpeed, 0, brakedSpeed) * (1 - freeRollingLoss * seconds);
    }
    wheel.spinSpeed = std::isfinite(tyre.spinSpeed) ? Clamp(tyre.spinSpeed, -maxSurfaceSpeed / radius, maxSurfaceSpeed / radius) : 0;
    wheel.spinAngle = std::fmod(wheel.spinAngle + wheel.spinSpeed * seconds * radiansToDegrees, 360.0f);
}

void WheelCollider::StepWheels(RigidBody& body, float seconds) {
    WheelSolver solver{body, seconds, {}};
    solver.CreateTyres();
    solver.FindGround();
    if (!body.isKinematic) {
        solver.DistributeWeight();
        // Calculate all loads before the first one changes the velocity of the body. Otherwise, the left and right wheels would get
        // different loads on a level road.
        for (WheelSolver::Tyre& tyre : solver.tyres)
            if (tyre.isGrounded) solver.CalculateLoad(tyre);
        solver.ApplyLoads();
    }
    for (WheelSolver::Tyre& tyre : solver.tyres) {
        solver.UpdateSpinFromMotor(tyre);
        if (tyre.isGrounded) solver.PrepareFriction(tyre);
    }
    if (!body.isKinematic) {
        // Each impulse changes the velocity of the body, and therefore the impulses that the other tyres need. The results get more
        // accurate with each repetition.
        for (int i = 0; i < frictionIterations; ++i)
            for (WheelSolver::Tyre& tyre : solver.tyres) {
                if (!tyre.isGrounded) continue;
                solver.SolveForwardFriction(tyre);
                solver.SolveSidewaysFriction(tyre);
            }
    }
    for (WheelSolver::Tyre& tyre : solver.tyres) solver.UpdateWheel(tyre);
    body.LimitVelocities();
}

static const RegisterComponent<WheelCollider> wheelCollider("WheelCollider");

} // namespace engine
