#include "engine/physics/WheelCollider.h"

#include "engine/math/Scalar.h"
#include "engine/physics/Physics.h"

#include <algorithm>
#include <cmath>

namespace engine {

constexpr float fastestTread = 150;        // m/s at the tyre's surface
constexpr float largestTorque = 1e6f;      // N·m; beyond it a wheel locks or spins all the same
constexpr float slipSpeed = 3;             // m/s; below it slip is measured as if rolling this fast
constexpr float stickingSpeed = 2;         // m/s; from here down to rest a tyre holds more and more as if it stood
constexpr float freeRollingLoss = 0.2f;    // part of a free wheel's spin lost in a second
constexpr float rollingResistance = 0.01f; // part of the load; without it a car left to itself would creep on for ever
constexpr int frictionPasses = 6;

static float SaneTorque(float torque) { return std::isnan(torque) ? 0 : Clamp(torque, -largestTorque, largestTorque); }

// ---- tuning data ----

static float Positive(float value, float most) { return std::isnan(value) ? 0 : Clamp(value, 0.0f, most); }

struct CurvePoints {
    float firstSlip, first, secondSlip, second;
    explicit CurvePoints(const FrictionCurve& curve) {
        constexpr float most = 1e9f, leastSlip = 1e-3f;
        firstSlip = std::max(Positive(curve.extremumSlip, most), leastSlip);
        first = Positive(curve.extremumValue, most);
        secondSlip = std::max(Positive(curve.asymptoteSlip, most), leastSlip);
        second = Positive(curve.asymptoteValue, most);
        if (secondSlip < firstSlip) {
            std::swap(firstSlip, secondSlip);
            std::swap(first, second);
        }
    }
};

float FrictionCurve::At(float slip) const {
    const CurvePoints points(*this);
    slip = std::abs(slip);
    float value = points.second;
    if (slip < points.firstSlip) {
        const float part = slip / points.firstSlip;
        value = points.first * part * (2 - part); // steep at first, level at the extremum
    } else if (slip < points.secondSlip) {
        const float part = (slip - points.firstSlip) / (points.secondSlip - points.firstSlip);
        value = points.first + (points.second - points.first) * part * part * (3 - 2 * part);
    }
    return std::min(value * Positive(stiffness, 1e9f), maximumGrip);
}

float FrictionCurve::Peak() const {
    const CurvePoints points(*this);
    return std::min(std::max(points.first, points.second) * Positive(stiffness, 1e9f), maximumGrip);
}

void FrictionCurve::Describe(Fields& fields) {
    fields("extremumSlip", extremumSlip)("extremumValue", extremumValue)("asymptoteSlip", asymptoteSlip)("asymptoteValue", asymptoteValue)("stiffness",
                                                                                                                                           stiffness);
}

void Suspension::Describe(Fields& fields) { fields("spring", spring)("damper", damper)("targetPosition", targetPosition); }

void WheelCollider::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("radius", radius)("mass", mass)("suspensionDistance", suspensionDistance)("suspension", suspension)("forceApplicationPoint", forceApplicationPoint)(
        "forwardFriction", forwardFriction)("sidewaysFriction", sidewaysFriction)("sidewaysGripLoss", sidewaysGripLoss)("motorTorque", motorTorque)(
        "brakeTorque", brakeTorque)("steerAngle", steerAngle);
}

// ---- what others read ----

float WheelCollider::Rpm() const { return spinSpeed * 60 / (2 * pi); }

void WheelCollider::WorldPose(Vector3& position, Quaternion& rotation) const {
    const float unknown = suspensionDistance / 2;
    const float drop = extension >= 0 ? extension : contact ? 0 : unknown; // below 0 on the ground: pressed in beyond its travel
    position = transform.Position() - transform.Up() * drop;
    rotation = transform.Rotation() * Quaternion::FromEuler(0, steerAngle, 0) * Quaternion::FromEuler(spinAngle, 0, 0);
}

// ---- a step ----

// All wheels of a body are solved together, so that they share its weight and its momentum.
struct WheelSet {
    struct Tyre {
        WheelCollider* wheel;
        Vector3 hub, up; // fully pressed in; the strut's direction
        Vector3 arm;     // from the centre of mass to where forces grip the body
        Vector3 normal, forward, side;
        Vector3 groundVelocity;
        float inverseSpin;                             // of the wheel's moment of inertia
        float staticLoad = 0;                          // N that rest on it while the car stands
        float load = 0;                                // N·s in this step
        float forwardGrip = 0, sideGrip = 0, peak = 0; // N·s at most
        float forwardYield = 0, sideYield = 0;         // velocity change of the contact for 1 N·s
        Vector3 forwardTurn, sideTurn;                 // spin of the body for 1 N·s
        float forwardImpulse = 0, sideImpulse = 0;
        float drivenSpin = 0; // radians a second, with the motor, before brake and road
        float spin = 0;
        bool isGrounded = false;
    };
    RigidBody& body;
    const float seconds;
    std::vector<Tyre> tyres;

    Vector3 VelocityAt(const Tyre& tyre) const { return body.velocity + Cross(body.angularVelocity, tyre.arm) - tyre.groundVelocity; }
    void Place();
    void ShareWeight();
    void FindGround();
    void PressSuspensions();
    void PrepareFriction(Tyre& tyre);
    void SolveForward(Tyre& tyre);
    void SolveSideways(Tyre& tyre);
    void Finish();
};

static float SaneRadius(const WheelCollider& wheel) { return Clamp(std::isfinite(wheel.radius) ? wheel.radius : 0, 0.02f, 10.0f); }
static float SaneTravel(const WheelCollider& wheel) { return Clamp(std::isfinite(wheel.suspensionDistance) ? wheel.suspensionDistance : 0, 0.001f, 10.0f); }

void WheelSet::Place() {
    for (WheelCollider* wheel : body.wheels) {
        Tyre tyre{wheel};
        // Seen from where physics has the body: the transforms may be at an interpolated place.
        const Transform& top = body.transform;
        const Quaternion turn = body.rotation * top.Rotation().Inverse();
        tyre.hub = body.position + turn * (wheel->transform.Position() - top.Position());
        const Quaternion rotation = turn * wheel->transform.Rotation();
        tyre.up = rotation * Vector3::Up();
        const float steer = std::isfinite(wheel->steerAngle) ? wheel->steerAngle : 0;
        tyre.forward = rotation * Quaternion::FromEuler(0, steer, 0) * Vector3::Forward();
        const float radius = SaneRadius(*wheel);
        tyre.inverseSpin = 2 / (Clamp(std::isfinite(wheel->mass) ? wheel->mass : 1, 0.1f, 1e5f) * radius * radius);
        tyres.push_back(tyre);
    }
}

// The loads that balance around the centre of mass, as even as possible.
void WheelSet::ShareWeight() {
    const float count = float(tyres.size());
    const Quaternion back = body.rotation.Inverse();
    Vector3 middle;
    for (const Tyre& tyre : tyres) middle += back * (tyre.hub - body.position) / count;
    float xx = 0, xz = 0, zz = 0;
    for (const Tyre& tyre : tyres) {
        const Vector3 place = back * (tyre.hub - body.position) - middle;
        xx += place.x * place.x;
        xz += place.x * place.z;
        zz += place.z * place.z;
    }
    const Vector3 off = body.centreOfMass - middle;
    const float determinant = xx * zz - xz * xz;
    const bool isPlane = determinant > 1e-6f; // two wheels in a row cannot balance sideways
    const float slopeX = isPlane ? (off.x * zz - off.z * xz) / determinant : 0;
    const float slopeZ = isPlane ? (off.z * xx - off.x * xz) / determinant : zz > 1e-6f ? off.z / zz : 0;
    const float weight = body.usesGravity ? body.mass * Physics::gravity.Length() : 0;
    for (Tyre& tyre : tyres) {
        const Vector3 place = back * (tyre.hub - body.position) - middle;
        tyre.staticLoad = weight * Clamp(1 / count + slopeX * place.x + slopeZ * place.z, 0.0f, 1.0f);
    }
}

void WheelSet::FindGround() {
    for (Tyre& tyre : tyres) {
        WheelCollider& wheel = *tyre.wheel;
        const float radius = SaneRadius(wheel), travel = SaneTravel(wheel);
        // From above the hub, so that ground which has come further up is still found.
        const std::optional<CastHit> hit = Physics::WheelCast(wheel, tyre.hub + tyre.up * radius, -tyre.up, 2 * radius + travel);
        constexpr float steepest = 0.1f; // nobody drives up a wall, even lying against it
        tyre.isGrounded = hit && Dot(hit->normal, tyre.up) > steepest && hit->normal.y > steepest;
        if (!tyre.isGrounded) {
            wheel.extension = travel;
            wheel.contact.reset();
            continue;
        }
        wheel.extension = hit->distance - 2 * radius; // below 0: pressed in beyond its travel
        tyre.normal = hit->normal;
        tyre.arm = hit->point + tyre.up * (std::isfinite(wheel.forceApplicationPoint) ? wheel.forceApplicationPoint : 0) - body.WorldCentreOfMass();
        if (const RigidBody* ground = hit->collider->Body()) tyre.groundVelocity = ground->VelocityAt(hit->point);
        if (!wheel.contact) wheel.contact.emplace();
        wheel.contact->collider = hit->collider;
        wheel.contact->point = hit->point;
        wheel.contact->normal = hit->normal;
    }
}

void WheelSet::PressSuspensions() {
    const float share = body.InverseMass() * float(tyres.size()); // of the mass that each wheel carries
    // All are judged before any pushes, so that left and right stay equal.
    for (Tyre& tyre : tyres) {
        if (!tyre.isGrounded) continue;
        const Suspension& suspension = tyre.wheel->suspension;
        const float travel = SaneTravel(*tyre.wheel);
        const float spring = Positive(suspension.spring, 1e8f), damper = Positive(suspension.damper, 1e7f);
        const float pressed = travel - tyre.wheel->extension;
        const float closing = -Dot(VelocityAt(tyre), tyre.normal) / Dot(tyre.up, tyre.normal); // as the strut shortens
        // Spring and damper as they will be at the end of the step: no stiffness makes that unstable.
        const float offset = pressed - Clamp01(suspension.targetPosition) * travel;
        const float yielding = 1 + seconds * share * (damper + seconds * spring);
        float impulse = seconds * (tyre.staticLoad + spring * offset + (damper + seconds * spring) * closing) / yielding;
        if (tyre.wheel->extension < 0) {
            constexpr float returnPart = 0.2f;  // of the excess in a step,
            constexpr float returnSpeed = 0.5f; // m/s at most: a wheel on a kerb is not thrown up
            const float stopping = (closing + std::min(-tyre.wheel->extension * returnPart / seconds, returnSpeed)) / share;
            impulse = std::max(impulse, stopping);
        }
        tyre.load = std::max(impulse, 0.0f);
    }
    for (const Tyre& tyre : tyres) {
        if (tyre.load <= 0) continue;
        body.velocity += tyre.normal * (tyre.load * body.InverseMass());
        body.angularVelocity += body.InverseInertia(Cross(tyre.arm, tyre.normal * tyre.load));
    }
    body.LimitVelocities(); // what is held on a slope does not turn its wheels
}

void WheelSet::PrepareFriction(Tyre& tyre) {
    WheelCollider& wheel = *tyre.wheel;
    const float radius = SaneRadius(wheel);
    tyre.drivenSpin = wheel.spinSpeed + SaneTorque(wheel.motorTorque) * tyre.inverseSpin * seconds;
    tyre.drivenSpin = Clamp(tyre.drivenSpin, -fastestTread / radius, fastestTread / radius);
    tyre.spin = tyre.drivenSpin;
    if (!tyre.isGrounded) return;

    tyre.side = Cross(tyre.normal, tyre.forward).Normalized();
    tyre.forward = Cross(tyre.side, tyre.normal);
    const Vector3 velocity = VelocityAt(tyre);
    const float rolling = Dot(velocity, tyre.forward), sliding = Dot(velocity, tyre.side);
    const float tread = tyre.drivenSpin * radius;
    WheelContact& contact = *wheel.contact;
    contact.sidewaysSlip = std::atan2(sliding, std::max(std::abs(rolling), slipSpeed));
    contact.forwardSlip = (wheel.spinSpeed * radius - rolling) / std::max(std::abs(rolling), slipSpeed);
    if (body.isKinematic) return;

    const float standing = 1 - Clamp01(std::hypot(rolling, sliding) / stickingSpeed);
    const float forwardPeak = wheel.forwardFriction.Peak(), sidePeak = wheel.sidewaysFriction.Peak();
    const float forwardSlip = (tread - rolling) / std::max(std::abs(rolling), slipSpeed);
    tyre.forwardGrip = tyre.load * Lerp(wheel.forwardFriction.At(forwardSlip), forwardPeak, standing);
    tyre.sideGrip = tyre.load * Lerp(wheel.sidewaysFriction.At(contact.sidewaysSlip), sidePeak, standing);
    tyre.peak = tyre.load * forwardPeak;
    tyre.forwardTurn = body.InverseInertia(Cross(tyre.arm, tyre.forward));
    tyre.sideTurn = body.InverseInertia(Cross(tyre.arm, tyre.side));
    tyre.forwardYield = body.InverseMass() + Dot(Cross(tyre.forwardTurn, tyre.arm), tyre.forward);
    tyre.sideYield = body.InverseMass() + Dot(Cross(tyre.sideTurn, tyre.arm), tyre.side);
}

// Road and brake together decide how fast the wheel turns. The road never does more than end the slip.
void WheelSet::SolveForward(Tyre& tyre) {
    const float radius = SaneRadius(*tyre.wheel);
    const float brake = std::abs(SaneTorque(tyre.wheel->brakeTorque)) * seconds + rollingResistance * tyre.load * radius;
    const float rolling = Dot(VelocityAt(tyre), tyre.forward) - tyre.forwardImpulse * tyre.forwardYield; // without this wheel
    // Is the brake strong enough to hold the wheel?
    float impulse = Clamp(-rolling / tyre.forwardYield, -tyre.forwardGrip, tyre.forwardGrip);
    const float holding = impulse * radius - tyre.drivenSpin / tyre.inverseSpin;
    if (std::abs(holding) <= brake) {
        tyre.spin = 0;
    } else {
        const float braked = tyre.drivenSpin + std::copysign(brake, holding) * tyre.inverseSpin;
        impulse = Clamp((braked * radius - rolling) / (tyre.forwardYield + radius * radius * tyre.inverseSpin), -tyre.forwardGrip, tyre.forwardGrip);
        tyre.spin = braked - impulse * radius * tyre.inverseSpin;
    }
    const float change = impulse - tyre.forwardImpulse;
    tyre.forwardImpulse = impulse;
    body.velocity += tyre.forward * (change * body.InverseMass());
    body.angularVelocity += tyre.forwardTurn * change;
}

void WheelSet::SolveSideways(Tyre& tyre) {
    // A tyre that already gives its all to brake or to spin holds less against sliding.
    const float used = tyre.peak > 0 ? Positive(tyre.wheel->sidewaysGripLoss, 1) * tyre.forwardImpulse / tyre.peak : 0;
    const float grip = tyre.sideGrip * std::sqrt(std::max(1 - used * used, 0.0f));
    const float sliding = Dot(VelocityAt(tyre), tyre.side) - tyre.sideImpulse * tyre.sideYield;
    const float impulse = Clamp(-sliding / tyre.sideYield, -grip, grip);
    const float change = impulse - tyre.sideImpulse;
    tyre.sideImpulse = impulse;
    body.velocity += tyre.side * (change * body.InverseMass());
    body.angularVelocity += tyre.sideTurn * change;
}

void WheelSet::Finish() {
    for (Tyre& tyre : tyres) {
        WheelCollider& wheel = *tyre.wheel;
        const float radius = SaneRadius(wheel);
        if (body.isKinematic && tyre.isGrounded) {
            tyre.spin = Dot(VelocityAt(tyre), tyre.forward) / radius; // it rolls along
        } else if (!tyre.isGrounded) {
            const float brake = std::abs(SaneTorque(wheel.brakeTorque)) * tyre.inverseSpin * seconds;
            tyre.spin = MoveTowards(tyre.spin, 0, brake) * (1 - freeRollingLoss * seconds);
        }
        wheel.spinSpeed = std::isfinite(tyre.spin) ? Clamp(tyre.spin, -fastestTread / radius, fastestTread / radius) : 0;
        wheel.spinAngle = std::fmod(wheel.spinAngle + wheel.spinSpeed * seconds * radiansToDegrees, 360.0f);
    }
    body.LimitVelocities();
}

void WheelCollider::StepWheels(RigidBody& body, float seconds) {
    WheelSet set{body, seconds, {}};
    set.Place();
    set.FindGround();
    if (!body.isKinematic) {
        set.ShareWeight();
        set.PressSuspensions();
    }
    for (WheelSet::Tyre& tyre : set.tyres) set.PrepareFriction(tyre);
    if (!body.isKinematic)
        for (int pass = 0; pass < frictionPasses; ++pass)
            for (WheelSet::Tyre& tyre : set.tyres) {
                if (!tyre.isGrounded) continue;
                set.SolveForward(tyre);
                set.SolveSideways(tyre);
            }
    set.Finish();
}

static const RegisterComponent<WheelCollider> wheelCollider("WheelCollider");

} // namespace engine
