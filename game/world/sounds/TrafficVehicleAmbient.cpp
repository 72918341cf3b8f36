/*
 * Chooses both sounds at once, waits until the race is running or already finished for this
 * player, and then plays each of them. Destroying the component stops whatever is still playing.
 */
#include "game/world/sounds/TrafficVehicleAmbient.h"

#include "game/core/GameManager.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/audio/SoundEffect.h"

namespace zento {

static const RegisterComponent<TrafficVehicleAmbient> trafficVehicleAmbient("TrafficVehicleAmbient");

void TrafficVehicleAmbient::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("soundPrimary", primary.sounds)("soundSecondary", secondary.sounds);
}

Routine TrafficVehicleAmbient::PlayWhenRaceStarts() {
    primary.ChooseNext();
    secondary.ChooseNext();
    // A player who reconnects after finishing the race starts in WaitingForResult and never gets the status Race.
    const auto hasRaceStarted = [] { return GameManager::_gameStatus == GameStatus::Race || GameManager::_gameStatus == GameStatus::WaitingForResult; };
    co_await Until(hasRaceStarted);
    Play(primary);
    Play(secondary);
}

void TrafficVehicleAmbient::Play(ImpactSound& sound) {
    AudioManager* audio = AudioManager::Instance();
    // A vehicle with an empty sound list has no chosen sound and stays silent for that part.
    if (!audio || !sound.nextSound || sound.effect) return;
    sound.effect = audio->ambientGrp.GetSoundEffectFor(sound.nextSound, object);
    if (!sound.effect) return;
    // Only the effect is cleared. The chosen sound stays, and since the routine calls Play() once
    // for each sound, nothing starts it again.
    const auto onFinished = WhileAlive(this, [&sound](SoundEffect&) { sound.effect = nullptr; });
    sound.effect->Play(onFinished);
}

void TrafficVehicleAmbient::Destroyed() {
    primary.Stop();
    secondary.Stop();
}

} // namespace zento
