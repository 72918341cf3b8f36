#pragma once
#include "engine/audio/AudioClip.h"
#include "engine/render/Texture.h"

#include <memory>
#include <optional>
#include <string>

namespace engine {

// A short film, from the bytes of an MP4 or WebM file. It is decoded beside the game: first all of its sound, and then
// its pictures, a few ahead of those that are taken. The only place that knows the decoder.
class Film {
public:
    explicit Film(std::string bytes);
    ~Film();
    Film(const Film&) = delete;
    Film& operator=(const Film&) = delete;

    enum class State { Opening, Ready, Failed };
    State GetState() const;
    std::string Error() const; // why it failed, in words

    std::shared_ptr<const AudioClip> Sound() const; // none: it is silent
    // The picture that is due at this time, unless it was taken before. Earlier ones are dropped.
    std::optional<Texture::Pixels> TakeFrame(double seconds);
    bool HasEnded() const; // all pictures were taken
    double Length() const;     // seconds

private:
    class Decoder;
    std::unique_ptr<Decoder> decoder;
};

} // namespace engine
