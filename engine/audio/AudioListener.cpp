#include "engine/audio/AudioListener.h"

#include <vector>

namespace engine {

static const RegisterComponent<AudioListener> audioListener("AudioListener");

static std::vector<Ref<AudioListener>>& Listeners() {
    static std::vector<Ref<AudioListener>> listeners;
    return listeners;
}

void AudioListener::Activated() { Listeners().push_back(this); }

Transform* AudioListener::Current() {
    std::erase_if(Listeners(), [](const Ref<AudioListener>& listener) { return !listener || !listener->IsRunning(); });
    return Listeners().empty() ? nullptr : &Listeners().back()->transform;
}

} // namespace engine
