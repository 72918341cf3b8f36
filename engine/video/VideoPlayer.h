#pragma once
#include "engine/audio/AudioSource.h"
#include "engine/net/Http.h"
#include "engine/ui/Picture.h"
#include "engine/video/Film.h"

namespace engine {

// Plays a film from an address on a picture, with its sound through an AudioSource that it brings.
class VideoPlayer : public Component {
public:
    Ref<Picture> screen;
    std::shared_ptr<MixerGroup> output; // of the sound
    Event<> ended;                      // by itself
    Event<const std::string&> failed;   // in words; nothing is played then

    void Play(const std::string& url); // another one stops; it begins as soon as it can
    void Stop();                       // the screen is empty then
    bool IsPlaying() const { return film && hasBegun; }

    void Describe(Fields& fields) override;
    void Frame() override;
    void Deactivated() override { Stop(); }

private:
    void OnLoaded(const HttpReply& reply);
    void Begin();
    void ShowPicture(Texture::Pixels pixels);
    void Fail(const std::string& reason);

    HttpCall call;
    std::unique_ptr<Film> film;
    bool hasBegun = false;
    double time = 0; // seconds into the film
    std::shared_ptr<Texture> texture;
    Ref<AudioSource> sound;
};

} // namespace engine
