#pragma once
#include "engine/render/Texture.h"

#include <atomic>
#include <memory>
#include <mutex>
#include <string>

namespace engine {

// A picture file that becomes pixels beside the main thread, ahead of being asked for. While somebody holds this, the
// texture of that path takes them from here.
class ImageDecodeJob {
public:
    static std::shared_ptr<ImageDecodeJob> Begin(const std::string& path); // none when the texture is loaded, or there is no such file
    bool IsDone() const { return isDone; }
    static std::shared_ptr<ImageDecodeJob> Take(const std::string& path); // for the texture; none when nobody has begun with it
    Texture::Pixels Pixels();                                             // once; waits until they are there

private:
    void Run(); // by a worker, or by whoever needs the pixels before one has begun
    std::string path, bytes;
    Texture::Pixels pixels;
    std::once_flag once;
    std::atomic<bool> isDone = false;
};

Texture::Pixels DecodeImage(const std::string& bytes, const std::string& source); // without any when it is damaged

} // namespace engine
