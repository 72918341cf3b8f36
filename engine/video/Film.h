#pragma once
#include "engine/audio/AudioClip.h"
#include "engine/render/Texture.h"

#include <memory>
#include <optional>
#include <string>

namespace engine {

// A short film with sound. A background thread decodes first the whole sound, then the pictures. The thread waits whenever it is a few frames ahead of
// TakeFrame. VideoPlayer shows a film on the screen.
class Film {
public:
    explicit Film(std::string bytes); // the contents of an MP4 or WebM file
    ~Film();
    Film(const Film&) = delete;
    Film& operator=(const Film&) = delete;

    enum class State {
        Opening,
        Ready, // the sound and the first frame have been decoded
        Failed
    };
    State GetState() const;
    std::string Error() const; // says why the film can't be played, if the state is Failed

    std::shared_ptr<const AudioClip> Sound() const; // null if the film is silent

    // Returns the latest frame up to this time, and drops earlier frames. Returns nothing if there is no new frame since the last call.
    std::optional<Texture::Pixels> TakeFrame(double seconds);
    bool HasEnded() const; // true if the last frame has been taken
    double Length() const; // seconds

private:
    class Decoder;
    std::unique_ptr<Decoder> decoder;
};

} // namespace engine
