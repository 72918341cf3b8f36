#pragma once
#include "game/Game.h"

namespace zento {

// Some things are for registered players only. Shows a guest why, with the way to sign in.
struct GuestGate {
    std::string subject;                                    // "Tournaments are", as the text begins
    std::pair<std::string, std::string> onOk{}, onSignIn{}; // parameter and value of the event "zen_guest"; none: not logged
    Action okAction{}, afterRegistration{};
};

bool IsGuest();
void ShowGuestGate(const Object* owner, const GuestGate& gate);

} // namespace zento
