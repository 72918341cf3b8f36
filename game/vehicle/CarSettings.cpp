#include "game/vehicle/CarSettings.h"

#include "game/race/RaceServices.h"

namespace zento {

static const RegisterComponent<CarSettings> carSettings("CarSettings");

void CarSettings::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("carWheels", carWheels)("carPerformance", carPerformance)("carSounds", carSounds)("hitGround", hitGround);
    fields("CarLocalVolumeProfile", CarLocalVolumeProfile)("multipleCamera", multipleCamera)("emissionLights", emissionLights);
    fields("playerHealth", playerHealth)("vehicleWidth", vehicleWidth)("vehicleLength", vehicleLength);
    fields("shadowQuad", shadowQuad)("shieldGO", shieldGO)("introShowCaseName", introShowCaseName)("playerNameOnCar", playerNameOnCar);
    fields("baseCarCatergory", baseCarCatergory)("wheelPositions", wheelPositions)("carSuspension", carSuspension);
    fields("nearCamTargetPos", nearCamTargetPos)("frontCamTargetPos", frontCamTargetPos)("rearCamTargetPos", rearCamTargetPos);
    fields("policeCarIndicatorPos", policeCarIndicatorPos)("nearMissCheck", nearMissCheck)("crossHairRange", crossHairRange);
    fields("commentaryTemplate", commentaryTemplate)("comObjPosition", comObjPosition);
}

} // namespace zento
