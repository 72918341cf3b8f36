/*
 * Decodes PNG and JPEG files into 32-bit pixels, keeps them in main memory and encodes them as PNG
 * again. FromAsset and FromImage both end in FromPixels, which checks the pixel count.
 * CreateRenderTarget leaves the pixel list empty, and AlphaAt, Update and ToPng recognise that
 * case by the empty list. Update changes pixels in place and raises the version.
 */
#include "engine/render/Texture.h"

#include "engine/data/Log.h"
#include "engine/math/Scalar.h"
#include "engine/render/ChangedRows.h"
#include "engine/render/ImageDecodeJob.h"

#define STB_IMAGE_IMPLEMENTATION
#define STB_IMAGE_STATIC
#define STBI_ONLY_PNG
#define STBI_ONLY_JPEG
// The header reads this macro when it is included, so the definition has to stand above it.
// Pictures wider or higher than this fail to decode.
#define STBI_MAX_DIMENSIONS 8192
#define STB_IMAGE_WRITE_IMPLEMENTATION
#define STB_IMAGE_WRITE_STATIC
#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wunused-function"
#pragma GCC diagnostic ignored "-Wsign-compare"
#include <stb/stb_image.h>
#include <stb/stb_image_write.h>
#pragma GCC diagnostic pop

#include <cstring>

namespace engine {

Texture::~Texture() = default;

Texture::Pixels DecodeImage(const std::string& fileContent, const std::string& source) {
    constexpr int rgbaChannels = 4;
    int width = 0, height = 0, channelsInFile = 0;
    const auto* bytes = reinterpret_cast<const stbi_uc*>(fileContent.data());
    // Asking for four channels makes stb_image add an opaque alpha where the file has none. The
    // deleter frees its buffer on each way out.
    const std::unique_ptr<stbi_uc, void (*)(void*)> decoded(
        stbi_load_from_memory(bytes, int(fileContent.size()), &width, &height, &channelsInFile, rgbaChannels), stbi_image_free);
    if (!decoded) {
        LogError(source, ": this is no usable PNG or JPEG picture (", stbi_failure_reason(), ").");
        return {};
    }
    Texture::Pixels pixels{width, height, std::vector<uint32_t>(size_t(width) * size_t(height))};
    std::memcpy(pixels.rgba.data(), decoded.get(), pixels.rgba.size() * rgbaChannels);
    return pixels;
}

std::shared_ptr<Texture> Texture::FromAsset(const std::string& path, const std::string& bytes) {
    // If a job exists for this path, its result is used and `bytes` is ignored. Otherwise, the
    // picture is decoded here, during the call.
    const std::shared_ptr<ImageDecodeJob> decodeJob = ImageDecodeJob::TakeJob(path);
    if (!decodeJob) return FromImage(bytes, path);
    Pixels pixels = decodeJob->TakePixels();
    return pixels.rgba.empty() ? nullptr : FromPixels(std::move(pixels));
}

std::shared_ptr<Texture> Texture::FromImage(const std::string& bytes, const std::string& source) {
    Pixels pixels = DecodeImage(bytes, source);
    return pixels.rgba.empty() ? nullptr : FromPixels(std::move(pixels));
}

std::shared_ptr<Texture> Texture::FromPixels(Pixels pixels, bool hasMipmaps) {
    if (pixels.width <= 0 || pixels.height <= 0 || pixels.rgba.size() != size_t(pixels.width) * size_t(pixels.height)) {
        LogError("Texture::FromPixels: the pixels do not fill ", pixels.width, " x ", pixels.height, ".");
        return nullptr;
    }
    // The constructor is private, so std::make_shared could not call it.
    const std::shared_ptr<Texture> texture(new Texture);
    texture->pixels = std::move(pixels);
    texture->hasMipmaps = hasMipmaps;
    return texture;
}

std::shared_ptr<Texture> Texture::CreateRenderTarget(int width, int height) {
    const std::shared_ptr<Texture> texture(new Texture);
    texture->pixels.width = Clamp(width, 1, 8192);
    texture->pixels.height = Clamp(height, 1, 8192);
    texture->isRenderTarget = true;
    return texture;
}

float Texture::AlphaAt(float u, float v) const {
    if (pixels.rgba.empty()) return 1;
    // Clamping keeps the right edge inside: with a width of 256, u = 1 gives 256, which becomes
    // 255.
    const int x = Clamp(int(u * float(pixels.width)), 0, pixels.width - 1);
    const int y = Clamp(int(v * float(pixels.height)), 0, pixels.height - 1);
    return float(pixels.rgba[size_t(y) * size_t(pixels.width) + size_t(x)] >> 24) / 255.0f;
}

void Texture::Update(int x, int y, int width, int height, const std::vector<uint32_t>& rgba) {
    const bool isInside = x >= 0 && y >= 0 && width > 0 && height > 0 && x + width <= pixels.width && y + height <= pixels.height;
    if (!isInside || rgba.size() != size_t(width) * size_t(height) || pixels.rgba.empty()) {
        LogError("Texture::Update: the part does not lie inside the texture.");
        return;
    }
    for (int row = 0; row < height; ++row) {
        const uint32_t* source = rgba.data() + size_t(row) * size_t(width);
        // In a texture 10 pixels wide, a part at (2, 3) starts at index 3 * 10 + 2 = 32.
        uint32_t* target = pixels.rgba.data() + size_t(y + row) * size_t(pixels.width) + x;
        std::copy_n(source, width, target);
    }
    ++version;
    // The end is one past the last changed row: y = 4 and a height of 3 give 4 and 7. Without a
    // resource of this type, the cast gives null and only the version shows the change.
    if (auto* changedRows = dynamic_cast<ChangedRows*>(gpuResource.get())) changedRows->Add(y, y + height);
}

std::string Texture::ToPng() const {
    if (pixels.rgba.empty()) {
        LogError("Texture::ToPng: the pixels of a render target are on the GPU; use Camera::Capture.");
        return {};
    }
    std::string png;
    // The library takes a plain function pointer, so the lambda captures nothing and receives the
    // string through `target`.
    const auto appendToPng = [](void* target, void* data, int size) {
        auto& text = *static_cast<std::string*>(target);
        text.append(static_cast<const char*>(data), size_t(size));
    };
    constexpr int rgbaChannels = 4;
    stbi_write_png_to_func(appendToPng, &png, pixels.width, pixels.height, rgbaChannels, pixels.rgba.data(), pixels.width * rgbaChannels);
    return png;
}

} // namespace engine
