#pragma once
#include "engine/audio/AudioClip.h"
#include "engine/render/Texture.h"

#include <memory>
#include <optional>
#include <string>

namespace engine {

// A short film with sound. A background thread decodes it: first the whole sound, then the pictures, which stay a few frames ahead of those that have been
// taken. VideoPlayer shows a film on the screen.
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
    std::string Error() const; // why the film can't be played; only set if the state is Failed

    std::shared_ptr<const AudioClip> Sound() const; // null if the film is silent

    // Returns the frame to show at this time, and drops earlier ones. Returns nothing if that frame has already been taken.
    std::optional<Texture::Pixels> TakeFrame(double seconds);
    bool HasEnded() const; // true if the last frame has been taken
    double Length() const; // seconds

private:
    class Decoder;
    std::unique_ptr<Decoder> decoder;
};

} // namespace engine
