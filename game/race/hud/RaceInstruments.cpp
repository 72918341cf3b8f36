/*
 * Shows the speed, the lap and the wrong-way warning, and chooses the colours of the speedometer.
 * UiUpdateWithTimeDelay sets the warning at each call, but the texts only about ten times a
 * second. The colours depend on two flags: NitrousChangeSpeedometer sets one and ShowPowerUp the
 * other. Both methods can end in UpdateNitrousColours, which decides what is shown when the two
 * effects overlap.
 */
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

// Updates the texts at once. After a respawn, players would notice even a single frame with the old speed.
void RaceInstruments::Activated() {
    // With the countdown at 0, the call below gets past its time check and refreshes the texts.
    // That method uses the GameManager without a test, so the test is made here.
    delayScoreTime = 0;
    if (GameManager::instance) UiUpdateWithTimeDelay();
}

void RaceInstruments::UiUpdateWithTimeDelay() {
    if (wrongWay) wrongWay->SetActive(GameManager::instance->IsGoingInWrongWay);

    constexpr float textUpdateInterval = 0.1f; // seconds
    delayScoreTime -= Time::Delta();
    if (delayScoreTime > 0) return;
    // Starts again from the full interval, so a long frame leads to one update and not to several
    // in a row.
    delayScoreTime = textUpdateInterval;
    ShowSpeed();
    ShowLap();
}

void RaceInstruments::ShowSpeed() {
    const GameManager& game = *GameManager::instance;
    // The last speed before the explosion stays visible.
    if (game.carExploded) return; // the explosion throws the car upwards, much faster than it can drive
    if (speedText) speedText->SetText(std::to_string(game.currentSpeed));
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
    // Nitrous comes first. If it ends while a pad or ramp still affects the car, neither branch
    // runs, and the colours set by ShowPowerUp remain.
    if (nitrousActive) SetSpeedometerColours(boosterBg, boostermeterBg_Textcolor);
    else if (!boostActive) SetSpeedometerColours(speedNormalBg, speedometerBg_Textcolor);
}

void RaceInstruments::ShowPowerUp(PowerUpType type) {
    // Set this before UpdateNitrousColours runs below, because that method restores the normal
    // colours only while the flag is false. When a drag pad ends during nitrous, the nitrous
    // colours come back.
    boostActive = type == PowerUpType::Boost || type == PowerUpType::Drag || type == PowerUpType::Ramp;
    const bool hasEnded = type == PowerUpType::None || type == PowerUpType::Changer;
    if (type == PowerUpType::Drag) SetSpeedometerColours(draggersBg, draggersBg_Textcolor);
    else if (boostActive) SetSpeedometerColours(boosterBg, boostermeterBg_Textcolor);
    else if (hasEnded) UpdateNitrousColours();
}

} // namespace zento
