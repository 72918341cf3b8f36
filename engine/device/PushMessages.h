#pragma once
#include "engine/object/Event.h"

#include <map>
#include <string>

namespace engine {

// Messages that the game's makers send to a device. Here none come by themselves; tests deliver them.
class PushMessages {
public:
    using Data = std::map<std::string, std::string>;

    static void Start(); // a token follows
    static void AskPermission();

    static inline Event<const std::string&> tokenReceived; // under which this device is reached; a secret
    static inline Event<const Data&> received;

    static void Deliver(const Data& data); // as if it came from outside; any thread
};

} // namespace engine
