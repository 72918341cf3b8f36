#pragma once
#include "engine/object/Event.h"

#include <functional>
#include <string>

namespace engine {

struct DynamicLink {
    std::string target; // full address with parameters for the game, such as "https://.../?type=refer&code=..."
    std::string domain; // start of the short link, such as "https://go.zento.example"
    std::string androidPackage, iosBundle;
    std::string title, description, picture; // preview that messengers show
};

// Short links that open the game and tell it what to do, such as accepting an invitation. On a desktop, Create returns the full address instead of a
// short one.
class DynamicLinks {
public:
    enum class Outcome { Made, Canceled, Failed };

    static void Create(const DynamicLink& link, std::function<void(Outcome, const std::string& address)> onDone); // calls `onDone` in a later frame

    static inline Event<const std::string&> received; // raised with the address of the link that has opened the game
    static void ClearReceived();                      // tells the service that the game has handled the received link

    static void Receive(const std::string& address); // acts as if the player had opened this link; can be called from any thread

    // For tests.
    static inline Outcome simulatedOutcome = Outcome::Made;
    static inline float answerDelay = 0; // real seconds until `onDone` is called
};

} // namespace engine
