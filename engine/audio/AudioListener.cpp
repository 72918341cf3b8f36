#include "engine/audio/AudioListener.h"

#include <vector>

namespace engine {

static const RegisterComponent<AudioListener> audioListener("AudioListener");

// Returns all listeners in the order in which they became active. May contain listeners that have stopped running since then.
static std::vector<Ref<AudioListener>>& ActivatedListeners() {
    static std::vector<Ref<AudioListener>> listeners;
    return listeners;
}

void AudioListener::Activated() { ActivatedListeners().push_back(this); }

Transform* AudioListener::CurrentTransform() {
    std::vector<Ref<AudioListener>>& listeners = ActivatedListeners();
    std::erase_if(listeners, [](const Ref<AudioListener>& listener) { return !listener || !listener->IsRunning(); });
    return listeners.empty() ? nullptr : &listeners.back()->transform;
}

} // namespace engine
