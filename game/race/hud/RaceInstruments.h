#pragma once
#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "game/Game.h"
#include "game/core/RaceState.h"

namespace zento {

// The part of the race HUD that shows the local car's speed and lap, and a warning when the car drives in the wrong direction.
class RaceInstruments : public Component {
public:
    void UiUpdateWithTimeDelay();            // called in each frame
    void NitrousChangeSpeedometer(int type); // `type` is 0 if no nitrous is used
    void ShowPowerUp(PowerUpType type);      // colours the speedometer while a pad or ramp affects the car

    void Describe(Fields& fields) override;
    void FirstFrame() override;
    void Activated() override;

private:
    void UpdateNitrousColours();
    void SetSpeedometerColours(const Colour& background, const Colour& text);
    void ShowSpeed();
    void ShowLap();

    Ref<Label> speedText, kmphText, lapText;
    Ref<SceneObject> wrongWay; // the warning

    // ---- colours of the speedometer: normal, with nitrous or a boost, and on a pad that slows the car down ----
    Ref<Picture> speedometerBg_Img;
    Colour speedNormalBg, boosterBg, draggersBg;
    Colour speedometerBg_Textcolor, boostermeterBg_Textcolor, draggersBg_Textcolor;
    bool boostActive = false; // true while a boost pad, a drag pad or a ramp affects the car
    bool nitrousActive = false;

    float delayScoreTime = 0; // seconds until the next update of the texts
};

} // namespace zento
