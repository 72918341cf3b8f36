#pragma once
#include "engine/audio/AudioSource.h"
#include "engine/net/Http.h"
#include "engine/ui/Picture.h"
#include "engine/video/Film.h"

namespace engine {

// Downloads a film and plays it in the user interface. The sound comes from an AudioSource, which this component adds to its object.
class VideoPlayer : public Component {
public:
    Ref<Picture> screen;                // shows the film; transparent while no film is playing
    std::shared_ptr<MixerGroup> output; // mixer group for the sound
    Event<> ended;                      // the film has played to its end; not raised by Stop
    Event<const std::string&> failed;   // the film can't be downloaded or played; the argument says why

    void Play(const std::string& url); // stops the current film, and plays the new one as soon as it is downloaded
    void Stop();
    bool IsPlaying() const { return film && hasStarted; } // false while the film is being downloaded

    void Describe(Fields& fields) override;
    void Frame() override;
    void Deactivated() override { Stop(); }

private:
    void OnDownloaded(const HttpReply& reply);
    void StartSound();
    void ShowFrame(Texture::Pixels pixels);
    void Fail(const std::string& reason);

    HttpCall download;
    std::unique_ptr<Film> film; // null until the film has been downloaded
    bool hasStarted = false;
    double time = 0; // seconds since the beginning of the film
    std::shared_ptr<Texture> texture;
    Ref<AudioSource> sound;
};

} // namespace engine
