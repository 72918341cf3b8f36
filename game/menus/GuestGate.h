#pragma once
#include "game/Game.h"

namespace zento {

// A guest plays without an account. Some features are only for registered players.
bool IsGuest();

// A message that asks a guest to sign in before they can use a feature.
struct SignInMessage {
    // An entry for the analytics event "zen_guest". Nothing is logged if the parameter is empty.
    struct LogEntry {
        std::string parameter, value;
    };
    std::string subject;   // the feature and its verb, such as "Tournaments are"; the message starts with these words
    LogEntry loggedOnOk{}; // when the guest closes the message
    LogEntry loggedOnSignIn{};
    Action okAction{}; // called when the guest closes the message
    Action onRegistered{};
};
void AskGuestToSignIn(const Object* owner, const SignInMessage& message); // no action is called after the owner has been destroyed

} // namespace zento
