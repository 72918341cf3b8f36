#pragma once
#include "engine/render/Texture.h"

#include <atomic>
#include <memory>
#include <mutex>
#include <string>

namespace engine {

// Decodes an image file on another thread, before a texture needs its pixels. Without a job, the main thread would decode the image and the
// game would stutter. Keep the job until the texture has been loaded; otherwise, its pixels are lost.
class ImageDecodeJob {
public:
    static std::shared_ptr<ImageDecodeJob> Begin(const std::string& path); // returns null if the texture is already loaded or the file is missing
    bool IsDone() const { return isDone; }

    // Returns the job for this file, or null if there is none. A job is only returned once. Called when the texture is loaded.
    static std::shared_ptr<ImageDecodeJob> TakeJob(const std::string& path);
    // Moves the pixels out of the job. If no thread has started to decode the image yet, it is decoded now.
    Texture::Pixels TakePixels();

private:
    void Decode(); // decodes the image if that hasn't happened yet
    std::string path;
    std::string fileContent;
    Texture::Pixels pixels;
    std::once_flag decodeOnce;
    std::atomic<bool> isDone = false;
};

// Decodes a PNG or JPEG file. If the file is damaged, logs an error with the name of the source and returns no pixels.
Texture::Pixels DecodeImage(const std::string& fileContent, const std::string& source);

} // namespace engine
