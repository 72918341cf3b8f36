#include "game/race/hud/RaceInstruments.h"

#include "engine/time/Time.h"
#include "game/core/GameManager.h"

namespace zento {

static const RegisterComponent<RaceInstruments> raceInstruments("RaceInstruments");

void RaceInstruments::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("speedText", speedText)("kmphText", kmphText)("lapText", lapText)("wrongWay", wrongWay);
    fields("speedometerBg_Img", speedometerBg_Img)("speedNormalBg", speedNormalBg)("boosterBg", boosterBg)("draggersBg", draggersBg);
    fields("speedometerBg_Textcolor", speedometerBg_Textcolor)("boostermeterBg_Textcolor", boostermeterBg_Textcolor);
    fields("draggersBg_Textcolor", draggersBg_Textcolor);
}

void RaceInstruments::FirstFrame() {
    UpdateNitrousColours();
    ShowLap();
}

void RaceInstruments::UiUpdateWithTimeDelay() {
    const GameManager& game = *GameManager::instance;
    if (wrongWay) wrongWay->SetActive(game.IsGoingInWrongWay);

    constexpr float textUpdateInterval = 0.1f; // seconds
    delayScoreTime -= Time::Delta();
    if (delayScoreTime > 0) return;
    delayScoreTime = textUpdateInterval;
    if (speedText) speedText->SetText(std::to_string(game.currentSpeed));
    ShowLap();
}

void RaceInstruments::ShowLap() {
    const GameManager* game = GameManager::instance;
    if (!lapText || !game) return;
    if (game->isFreeRoamRace) lapText->SetText("Free roam");
    else lapText->SetText(std::to_string(game->currentLap) + " / " + std::to_string(game->totalLap));
}

void RaceInstruments::SetSpeedometerColours(const Colour& background, const Colour& text) {
    if (speedometerBg_Img) speedometerBg_Img->SetColour(background);
    for (const auto& label : {speedText, kmphText})
        if (label) label->SetColour(text);
}

void RaceInstruments::NitrousChangeSpeedometer(int type) {
    nitrousActive = type != 0;
    UpdateNitrousColours();
}

void RaceInstruments::UpdateNitrousColours() {
    if (nitrousActive) SetSpeedometerColours(boosterBg, boostermeterBg_Textcolor);
    else if (!boostActive) SetSpeedometerColours(speedNormalBg, speedometerBg_Textcolor);
}

void RaceInstruments::ShowPowerUp(PowerUpType type) {
    boostActive = type == PowerUpType::Boost || type == PowerUpType::Drag || type == PowerUpType::Ramp;
    const bool hasEnded = type == PowerUpType::None || type == PowerUpType::Changer;
    if (type == PowerUpType::Drag) SetSpeedometerColours(draggersBg, draggersBg_Textcolor);
    else if (boostActive) SetSpeedometerColours(boosterBg, boostermeterBg_Textcolor);
    else if (hasEnded) UpdateNitrousColours();
}

} // namespace zento
