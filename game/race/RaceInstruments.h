#pragma once
#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "game/Game.h"
#include "game/core/RaceState.h"

namespace zento {

// Speed and lap of the local car, and the warning when it goes the wrong way.
class RaceInstruments : public Component {
public:
    void UiUpdateWithTimeDelay();            // every frame
    void NitrousChangeSpeedometer(int type); // 0: it has stopped
    void ShowPowerUp(PowerUpType type);      // what acts on the car

    void Describe(Fields& fields) override;
    void FirstFrame() override;
    void Activated() override { delayScoreTime = 0; } // what it showed last may be long ago

private:
    void ShowSpeedometer(const Colour& ground, const Colour& text);
    void ShowLap();

    Ref<Label> speedText, kmphText, lapText;
    Ref<SceneObject> wrongWay;
    Ref<Picture> speedometerBg_Img;
    Colour speedNormalBg, boosterBg, draggersBg, speedometerBg_Textcolor, boostermeterBg_Textcolor, draggersBg_Textcolor;
    bool boostActive = false, nitrousActive = false;
    float delayScoreTime = 0; // s to the next texts
};

} // namespace zento
