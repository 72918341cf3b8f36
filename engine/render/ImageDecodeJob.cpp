#include "engine/render/ImageDecodeJob.h"

#include "engine/content/Assets.h"
#include "engine/time/Workers.h"

#include <algorithm>
#include <map>

namespace engine {

static std::map<std::string, std::weak_ptr<ImageDecodeJob>> underWay; // by path

std::shared_ptr<ImageDecodeJob> ImageDecodeJob::Begin(const std::string& path) {
    if (!AssetFiles::Exists(path)) return nullptr;
    if (auto known = underWay[path].lock()) return known;
    std::shared_ptr<ImageDecodeJob> begun;
    // Comes to the bytes only when the texture isn't loaded.
    detail::LoadShared(typeid(Texture), path, [&](const std::string&, const std::string& bytes) {
        begun = std::make_shared<ImageDecodeJob>();
        begun->path = path;
        begun->bytes = bytes;
        return nullptr;
    });
    if (!begun) return nullptr;
    underWay[path] = begun;
    static Workers workers(std::clamp(int(std::thread::hardware_concurrency()) - 1, 1, 4));
    workers.Run([asked = std::weak_ptr(begun)] {
        if (const auto unpacking = asked.lock()) unpacking->Run();
    });
    return begun;
}

std::shared_ptr<ImageDecodeJob> ImageDecodeJob::Take(const std::string& path) {
    const auto entry = underWay.extract(path);
    return entry ? entry.mapped().lock() : nullptr;
}

Texture::Pixels ImageDecodeJob::Pixels() {
    Run();
    return std::move(pixels);
}

void ImageDecodeJob::Run() {
    std::call_once(once, [this] {
        pixels = DecodeImage(bytes, path);
        isDone = true;
    });
}

} // namespace engine
