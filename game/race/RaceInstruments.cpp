/*
 * Writes speed and lap as text and colours the speedometer by what drives the car. The warning is
 * refreshed on every update, the texts only about ten times a second. Nitrous and power-ups are
 * reported separately, and the two flags they leave behind decide which colours remain when one of
 * them ends.
 */
#include "game/race/RaceInstruments.h"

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
    // Applies the colours for the flag as it stands, without waiting for the first nitrous or
    // power-up event.
    NitrousChangeSpeedometer(nitrousActive);
    ShowLap();
}

void RaceInstruments::UiUpdateWithTimeDelay() {
    const GameManager& game = *GameManager::instance;
    if (wrongWay) wrongWay->SetActive(game.IsGoingInWrongWay);
    // Activated sets the countdown to 0, so the first update after it writes the texts at once.
    delayScoreTime -= Time::Delta();
    if (delayScoreTime > 0) return;
    delayScoreTime = 0.1f;
    if (speedText) speedText->SetText(std::to_string(game.currentSpeed));
    ShowLap();
}

void RaceInstruments::ShowLap() {
    const GameManager* game = GameManager::instance;
    if (lapText && game) lapText->SetText(game->isFreeRoamRace ? "Free roam" : std::to_string(game->currentLap) + " / " + std::to_string(game->totalLap));
}

void RaceInstruments::ShowSpeedometer(const Colour& ground, const Colour& text) {
    if (speedometerBg_Img) speedometerBg_Img->SetColour(ground);
    for (const auto& label : {speedText, kmphText})
        if (label) label->SetColour(text);
}

void RaceInstruments::NitrousChangeSpeedometer(int type) {
    nitrousActive = type != 0;
    // When nitrous ends during a boost, drag or ramp, the colours stay; ShowPowerUp resets them
    // once that is over.
    if (nitrousActive) ShowSpeedometer(boosterBg, boostermeterBg_Textcolor);
    else if (!boostActive) ShowSpeedometer(speedNormalBg, speedometerBg_Textcolor);
}

void RaceInstruments::ShowPowerUp(PowerUpType type) {
    // Set before the branches because NitrousChangeSpeedometer reads it: for None it is already
    // false there, so the normal colours can return unless nitrous is still active.
    boostActive = type == PowerUpType::Boost || type == PowerUpType::Drag || type == PowerUpType::Ramp;
    if (type == PowerUpType::Drag) ShowSpeedometer(draggersBg, draggersBg_Textcolor);
    else if (boostActive) ShowSpeedometer(boosterBg, boostermeterBg_Textcolor);
    else if (type == PowerUpType::None || type == PowerUpType::Changer) NitrousChangeSpeedometer(nitrousActive);
}

} // namespace zento
