/*
 * Passes the tuning values of a car to a Fields object, each with a name, and moves the wheel
 * models with the suspension. The Describe methods leave out members such as tempDownForce that
 * are worked out while the game runs. The name in quotes is separate from the member, so renaming
 * a member doesn't change the name that Fields receives. PlaceModel is independent of them and
 * runs for each wheel in the physics step.
 */
#include "game/vehicle/CarData.h"

namespace zento {

// The circumferences are missing because they are calculated from the radii, and the three flags
// because they describe the current moment of a race.
void WheelSetting::Describe(Fields& fields) {
    fields("springs", springs)("dampers", dampers)("TargetPosition", TargetPosition)("radiusFront", radiusFront)("radiusRear", radiusRear);
    fields("Weight", Weight)("Distance", Distance)("forceAppPointDistance", forceAppPointDistance);
}

// The values with NonDrifting and Drifting in their names form two complete sets of sideways
// friction. CarControl puts one of them on the wheel colliders, depending on the handbrake.
void WheelFrictionCurveValues::Describe(Fields& fields) {
    fields("fcStiffnessWhenBraking", fcStiffnessWhenBraking)("fcExtremumSlip", fcExtremumSlip)("fcExtremumValue", fcExtremumValue);
    fields("fcAsymptoteSlip", fcAsymptoteSlip)("fcAsymptoteValue", fcAsymptoteValue)("fcStiffness", fcStiffness);
    fields("frontExtremumNonDriftingSlip", frontExtremumNonDriftingSlip)("frontExtremumNonDriftingValue", frontExtremumNonDriftingValue);
    fields("frontAsymptoteNonDriftingSlip", frontAsymptoteNonDriftingSlip)("frontAsymptoteNonDriftingValue", frontAsymptoteNonDriftingValue);
    fields("rearExtremumNonDriftingSlip", rearExtremumNonDriftingSlip)("rearExtremumNonDriftingValue", rearExtremumNonDriftingValue);
    fields("rearAsymptoteNonDriftingSlip", rearAsymptoteNonDriftingSlip)("rearAsymptoteNonDriftingValue", rearAsymptoteNonDriftingValue);
    fields("stiffnessNotDrifting", stiffnessNotDrifting);
    fields("frontExtremumDriftingSlip", frontExtremumDriftingSlip)("frontExtremumDriftingValue", frontExtremumDriftingValue);
    fields("frontAsymptoteDriftingSlip", frontAsymptoteDriftingSlip)("frontAsymptoteDriftingValue", frontAsymptoteDriftingValue);
    fields("rearExtremumDriftingSlip", rearExtremumDriftingSlip)("rearExtremumDriftingValue", rearExtremumDriftingValue);
    fields("rearAsymptoteDriftingSlip", rearAsymptoteDriftingSlip)("rearAsymptoteDriftingValue", rearAsymptoteDriftingValue);
    fields("stiffnessDrifting", stiffnessDrifting);
    fields("gripLossNotDrifting", gripLossNotDrifting)("gripLossDrifting", gripLossDrifting);
}

// tempDownForce is left out, since a wheel that touches the ground sets it again during the drive.
void CarPerformance::Describe(Fields& fields) {
    fields("shiftCentre", shiftCentre)("brakePower", brakePower)("autoSlowDownPower", autoSlowDownPower);
    fields("relativeTorqueForTurns", relativeTorqueForTurns)("downForce", downForce)("rampDownForce", rampDownForce);
    fields("puRampDownForce", puRampDownForce)("maxSteerAngle", maxSteerAngle)("maxRPM", maxRPM)("gears", gears);
    fields("driftTorque", driftTorque)("driftAngularDrag", driftAngularDrag);
    fields("LimitBackwardSpeed", LimitBackwardSpeed)("LimitForwardSpeed", LimitForwardSpeed)("curve", curve);
}

void WheelComponent::PlaceModel() const {
    if (!wheel || !collider) return;
    Vector3 hubPosition;
    Quaternion hubRotation;
    collider->WorldPose(hubPosition, hubRotation);
    const SceneObject* parent = wheel->Parent();
    // The collider reports a world position, but the model is placed relative to its parent.
    // Without a parent, both are the same.
    const float hubHeight = parent ? parent->transform.ToLocalPoint(hubPosition).y : hubPosition.y;
    constexpr float minHeight = -10;
    Vector3 position = wheel->transform.LocalPosition();
    // Changes the height alone; x, z and the rotation stay. With pos_y 0.4, a hub at 0.3 puts the
    // model at 0.3, and a hub at 0.5 leaves it at 0.4, so a compressed suspension doesn't push the
    // model above its limit.
    position.y = Clamp(hubHeight, minHeight, pos_y);
    wheel->transform.SetLocalPosition(position);
}

void CarEngineSounds::Describe(Fields& fields) {
    fields("idleClip", idleClip)("lowOffClip", lowOffClip)("lowOnClip", lowOnClip)("midOffClip", midOffClip)("midOnClip", midOnClip);
    fields("highOffClip", highOffClip)("highOnClip", highOnClip)("masterVolume", masterVolume)("pitchMultiplier", pitchMultiplier);
}

void CarSounds::Describe(Fields& fields) {
    fields("carSoundsTemplate", carSoundsTemplate)("accelPitchMultiplier", accelPitchMultiplier);
    fields("enginePitchMultiplier", enginePitchMultiplier)("carEngineSounds", carEngineSounds);
}

void MultipleCamera::Describe(Fields& fields) {
    fields("nearCamXAngle", nearCamXAngle)("nearCamXDownAngle", nearCamXDownAngle);
    fields("frontRabbitZDistance", frontRabbitZDistance)("frontRabbitYDistance", frontRabbitYDistance);
}

void EmissionLights::Describe(Fields& fields) {
    fields("headLightIntensityMultiplier", headLightIntensityMultiplier)("tailLightIntensityDay", tailLightIntensityDay);
    fields("tailLightIntensityDayMultiplier", tailLightIntensityDayMultiplier)("tailLightIntensityNight", tailLightIntensityNight);
    fields("tailLightIntensityMultiplier", tailLightIntensityMultiplier);
}

// Each of the four angles has its own curve, while xMoveSpeed serves both pitch directions and
// zMoveSpeed both roll directions.
void CarSuspension::Describe(Fields& fields) {
    fields("carBody", carBody)("xAxisBack", xAxisBack)("xAxisBackCurve", xAxisBackCurve)("xAxisFront", xAxisFront);
    fields("xAxisFrontCurve", xAxisFrontCurve)("xMoveSpeed", xMoveSpeed)("zAxisLeft", zAxisLeft)("zAxisLeftCurve", zAxisLeftCurve);
    fields("zAxisRight", zAxisRight)("zAxisRightCurve", zAxisRightCurve)("zMoveSpeed", zMoveSpeed);
}

} // namespace zento
