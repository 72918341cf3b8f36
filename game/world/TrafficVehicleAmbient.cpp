/*
 * Chooses two sounds at the start, waits for the race and then plays them at the vehicle until it
 * is destroyed.
 */
#include "game/world/TrafficVehicleAmbient.h"

#include "game/core/GameManager.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/audio/SoundEffect.h"

namespace zento {

static const RegisterComponent<TrafficVehicleAmbient> trafficVehicleAmbient("TrafficVehicleAmbient");

void TrafficVehicleAmbient::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("soundPrimary", primary.sounds)("soundSecondary", secondary.sounds);
}

Routine TrafficVehicleAmbient::StartSounds() {
    primary.Choose();
    secondary.Choose();
    const auto isOnTheRoad = [] { // also for who comes back to watch
        return GameManager::_gameStatus == GameStatus::Race || GameManager::_gameStatus == GameStatus::WaitingForResult;
    };
    co_await Until(isOnTheRoad);
    for (ImpactSound* sound : {&primary, &secondary}) {
        AudioManager* audio = AudioManager::Instance();
        // A sound that already holds an effect is passed over, so that it is not started twice.
        if (!audio || !sound->data || sound->fx) continue;
        sound->fx = audio->ambientGrp.GetSoundEffectFor(sound->data, object);
        if (!sound->fx) continue;
        // The callback writes to a member of this component through a pointer, hence WhileAlive;
        // each callback has its own copy of that pointer.
        sound->fx->Play(WhileAlive(this, [sound](SoundEffect&) { sound->fx = nullptr; }));
    }
}

void TrafficVehicleAmbient::Destroyed() {
    primary.Stop();
    secondary.Stop();
}

} // namespace zento
