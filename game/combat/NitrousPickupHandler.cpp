/*
 * Fills the slots of a track with canisters once, then moves them each frame by raising
 * nitrousPickupUpdate, and from time to time switches slots by their distance from the camera. All
 * this rests while a result is awaited or shown.
 */
#include "game/combat/NitrousPickupHandler.h"

#include "engine/time/Time.h"
#include "game/core/GameManager.h"
#include "game/core/content/BuiltIn.h"
#include "game/vehicle/CameraControls.h"

namespace zento {

static const RegisterComponent<NitrousPickupHandler> nitrousPickupHandler("NitrousPickupHandler");

void NitrousPickupHandler::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("nitrousOne", nitrousOne)("nitrousTwo", nitrousTwo);
}

static void Fill(const std::vector<Ref<SceneObject>>& slots, const char* path) {
    // With no slots, the template isn't even loaded.
    const auto canister = slots.empty() ? nullptr : LoadBuiltIn<Template>(path);
    for (SceneObject* slot : slots)
        if (slot && canister) canister->Instantiate(slot);
}

void NitrousPickupHandler::FirstFrame() {
    if (!GameManager::instance) return; // the track is shown by itself
    Fill(nitrousOne, nitrousOnePath);
    Fill(nitrousTwo, nitrousTwoPath);
}

void NitrousPickupHandler::Frame() {
    if (GameManager::_gameStatus == GameStatus::Result || GameManager::_gameStatus == GameStatus::WaitingForResult) return;
    nitrousPickupUpdate.Raise();
    updateFrequency += Time::Delta();
    // The timer starts at 0.4, so the first frame that takes any time checks the distances at
    // once; later checks come a little over 0.4 s apart.
    if (updateFrequency <= 0.4f) return;
    updateFrequency = 0;
    SwitchByDistance();
}

void NitrousPickupHandler::SwitchByDistance() {
    const CameraControls* camera = CameraControls::instance;
    if (!camera) return;
    constexpr float reach = 200; // m
    for (const auto* slots : {&nitrousOne, &nitrousTwo})
        for (SceneObject* slot : *slots)
            if (slot) slot->SetActive(Distance(slot->transform.Position(), camera->transform.Position()) <= reach);
}

void NitrousPickupHandler::Destroyed() {
    // The event is static and outlives this handler, so listeners left in it would carry over to
    // the next track.
    nitrousPickupUpdate.Clear();
    nitrousOne.clear();
    nitrousTwo.clear();
}

} // namespace zento
