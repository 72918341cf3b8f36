/*
 * Begin reads the file on the calling thread and leaves the decoding to a few workers; TakePixels
 * collects the result later. The two sides find each other by path through jobsByPath, which has
 * no lock, so Begin and TakeJob must not run at the same time.
 */
#include "engine/render/ImageDecodeJob.h"

#include "engine/content/Assets.h"
#include "engine/time/Workers.h"

#include <algorithm>
#include <map>

namespace engine {

// Weak, so that the map doesn't keep a job alive that its requester has dropped.
static std::map<std::string, std::weak_ptr<ImageDecodeJob>> jobsByPath;

std::shared_ptr<ImageDecodeJob> ImageDecodeJob::Begin(const std::string& path) {
    if (!AssetFiles::Exists(path)) return nullptr;
    if (auto existingJob = jobsByPath[path].lock()) return existingJob;

    // LoadShared reads the file and passes its content to createJob, but only if the texture isn't loaded yet. createJob returns null, so no texture
    // is created.
    std::shared_ptr<ImageDecodeJob> job;
    const auto createJob = [&job](const std::string& filePath, const std::string& fileContent) {
        job = std::make_shared<ImageDecodeJob>();
        job->path = filePath;
        job->fileContent = fileContent;
        return nullptr;
    };
    detail::LoadShared(typeid(Texture), path, createJob);
    if (!job) return nullptr;
    jobsByPath[path] = job;

    // Leaves a core for the main thread: 4 cores give 3 workers, 16 give 4. An unknown count is 0
    // and gives 1.
    static Workers workers(std::clamp(int(std::thread::hardware_concurrency()) - 1, 1, 4));
    // A job that is dropped before its turn is skipped.
    workers.Run([weakJob = std::weak_ptr(job)] {
        if (const auto runningJob = weakJob.lock()) runningJob->Decode();
    });
    return job;
}

std::shared_ptr<ImageDecodeJob> ImageDecodeJob::TakeJob(const std::string& path) {
    const auto entry = jobsByPath.extract(path);
    return entry ? entry.mapped().lock() : nullptr;
}

Texture::Pixels ImageDecodeJob::TakePixels() {
    Decode();
    return std::move(pixels);
}

void ImageDecodeJob::Decode() {
    // If a worker is already decoding, call_once waits for it, so TakePixels finds complete
    // pixels.
    std::call_once(decodeOnce, [this] {
        pixels = DecodeImage(fileContent, path);
        isDone = true;
    });
}

} // namespace engine
