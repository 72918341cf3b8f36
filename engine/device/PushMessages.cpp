/*
 * Simulates push messages by raising events from the main thread.
 */
#include "engine/device/PushMessages.h"

#include "engine/data/Digest.h"
#include "engine/data/Log.h"
#include "engine/device/Device.h"
#include "engine/time/MainThread.h"

namespace engine {

void PushMessages::Start() {
    Log("Push messages started");
    // The token is a hash of the device's ID, so it stays the same as long as the ID does.
    MainThread::Post([] { tokenReceived.Raise(Sha256("push " + Device::Info().id)); });
}

void PushMessages::AskPermission() { Log("Push messages are allowed"); }

void PushMessages::Deliver(const Data& data) {
    MainThread::Post([data] {
        Log("Push message received");
        received.Raise(data);
    });
}

} // namespace engine
