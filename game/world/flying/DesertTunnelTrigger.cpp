/*
 * Sets a shared flag when an object tagged "Player" enters the trigger;
 * AirPlaneController::CheckDistance reads it before it shows dust. The last trigger entered
 * decides, so each entrance needs an exit that clears the flag.
 */
#include "game/world/flying/DesertTunnelTrigger.h"

#include "engine/physics/Collider.h"
#include "game/multiplayer/MultiplayerPlayersController.h"

namespace zento {

static const RegisterComponent<DesertTunnelTrigger> desertTunnelTrigger("DesertTunnelTrigger");

void DesertTunnelTrigger::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("isEnteringTunnel", isEnteringTunnel);
}

void DesertTunnelTrigger::TriggerEntered(Collider& other) {
    MultiplayerPlayersController* players = MultiplayerPlayersController::instance;
    if (players && other.object.tag == "Player") players->isCarInTunnel = isEnteringTunnel;
}

} // namespace zento
