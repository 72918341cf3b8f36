/*
 * Fills the slots with canisters once at the start, then drives them in each frame through a
 * shared event. Less often, it switches whole slots on and off by their distance from the camera.
 * Both stop as soon as the player has finished the race.
 */
#include "game/combat/pickups/NitrousPickupHandler.h"

#include "engine/time/Time.h"
#include "game/core/GameManager.h"
#include "game/core/content/BuiltIn.h"
#include "game/vehicle/camera/CameraControls.h"

namespace zento {

static const RegisterComponent<NitrousPickupHandler> nitrousPickupHandler("NitrousPickupHandler");

void NitrousPickupHandler::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("nitrousOne", nitrousOne)("nitrousTwo", nitrousTwo);
}

static void PlaceCanisters(const std::vector<Ref<SceneObject>>& slots, const char* templateKey) {
    if (slots.empty()) return;
    const auto canisterTemplate = LoadBuiltIn<Template>(templateKey);
    if (!canisterTemplate) return;
    for (SceneObject* slot : slots)
        if (slot) canisterTemplate->Instantiate(slot);
}

void NitrousPickupHandler::FirstFrame() {
    if (!GameManager::instance) return; // there is no race without a GameManager
    PlaceCanisters(nitrousOne, nitrousOnePath);
    PlaceCanisters(nitrousTwo, nitrousTwoPath);
}

void NitrousPickupHandler::Frame() {
    const GameStatus status = GameManager::_gameStatus;
    const bool hasFinished = status == GameStatus::Result || status == GameStatus::WaitingForResult;
    if (hasFinished) return;
    nitrousPickupUpdate.Raise();
    updateFrequency += Time::Delta();
    constexpr float checkInterval = 0.4f; // s
    // The timer starts at 0.4, so the first frame with a positive duration already checks the
    // distances.
    if (updateFrequency <= checkInterval) return;
    updateFrequency = 0;
    UpdateCanisterVisibility();
}

void NitrousPickupHandler::UpdateCanisterVisibility() {
    const CameraControls* camera = CameraControls::instance;
    if (!camera) return;
    constexpr float maxDistance = 200; // m
    for (const auto* slots : {&nitrousOne, &nitrousTwo}) {
        for (SceneObject* slot : *slots) {
            if (!slot) continue;
            const bool isNear = Distance(slot->transform.Position(), camera->transform.Position()) <= maxDistance;
            // This switches the slot and not the canister, which deactivates itself after it has
            // been collected.
            slot->SetActive(isNear);
        }
    }
}

void NitrousPickupHandler::Destroyed() {
    // The event is static and outlives this handler, so subscribers left in it would still be
    // called in the next race.
    nitrousPickupUpdate.Clear();
    nitrousOne.clear();
    nitrousTwo.clear();
}

} // namespace zento
