#pragma once
#include "engine/object/Event.h"

#include <map>
#include <string>

namespace engine {

// Messages that the game's operators send to players' devices. On a desktop there are none, unless a test delivers one.
class PushMessages {
public:
    using Data = std::map<std::string, std::string>;

    static void Start(); // raises `tokenReceived` in the next frame
    static void AskPermission();

    static inline Event<const std::string&> tokenReceived; // the device's address for push messages; don't log it, because it is a secret
    static inline Event<const Data&> received;

    static void Deliver(const Data& data); // acts as if this message had arrived; can be called from any thread
};

} // namespace engine
