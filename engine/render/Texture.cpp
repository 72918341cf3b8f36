#include "engine/render/Texture.h"

#include "engine/data/Log.h"
#include "engine/math/Scalar.h"
#include "engine/render/ChangedRows.h"
#include "engine/render/ImageDecodeJob.h"

#define STB_IMAGE_IMPLEMENTATION
#define STB_IMAGE_STATIC
#define STBI_ONLY_PNG
#define STBI_ONLY_JPEG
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

Texture::Pixels DecodeImage(const std::string& bytes, const std::string& source) {
    int width = 0, height = 0, channels = 0;
    const std::unique_ptr<stbi_uc, void (*)(void*)> decoded(
        stbi_load_from_memory(reinterpret_cast<const stbi_uc*>(bytes.data()), int(bytes.size()), &width, &height, &channels, 4), stbi_image_free);
    if (!decoded) {
        LogError(source, ": this is no usable PNG or JPEG picture (", stbi_failure_reason(), ").");
        return {};
    }
    Texture::Pixels pixels{width, height, std::vector<uint32_t>(size_t(width) * size_t(height))};
    std::memcpy(pixels.rgba.data(), decoded.get(), pixels.rgba.size() * 4);
    return pixels;
}

std::shared_ptr<Texture> Texture::FromAsset(const std::string& path, const std::string& bytes) {
    const auto begun = ImageDecodeJob::Take(path);
    if (!begun) return FromImage(bytes, path);
    Pixels pixels = begun->Pixels();
    return pixels.rgba.empty() ? nullptr : FromPixels(std::move(pixels));
}

std::shared_ptr<Texture> Texture::FromImage(const std::string& bytes, const std::string& source) {
    Pixels pixels = DecodeImage(bytes, source);
    return pixels.rgba.empty() ? nullptr : FromPixels(std::move(pixels));
}

std::shared_ptr<Texture> Texture::FromPixels(Pixels pixels, bool isSmooth) {
    if (pixels.width <= 0 || pixels.height <= 0 || pixels.rgba.size() != size_t(pixels.width) * size_t(pixels.height)) {
        LogError("Texture::FromPixels: the pixels do not fill ", pixels.width, " x ", pixels.height, ".");
        return nullptr;
    }
    const std::shared_ptr<Texture> texture(new Texture);
    texture->pixels = std::move(pixels);
    texture->isSmooth = isSmooth;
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
    const int x = Clamp(int(u * float(pixels.width)), 0, pixels.width - 1);
    const int y = Clamp(int(v * float(pixels.height)), 0, pixels.height - 1);
    return float(pixels.rgba[size_t(y) * size_t(pixels.width) + size_t(x)] >> 24) / 255.0f;
}

void Texture::Update(int x, int y, int width, int height, const std::vector<uint32_t>& rgba) {
    if (x < 0 || y < 0 || width <= 0 || height <= 0 || x + width > pixels.width || y + height > pixels.height ||
        rgba.size() != size_t(width) * size_t(height) || pixels.rgba.empty())
        return LogError("Texture::Update: the part does not lie inside the texture.");
    for (int row = 0; row < height; ++row)
        std::copy_n(rgba.data() + size_t(row) * size_t(width), width, pixels.rgba.data() + size_t(y + row) * size_t(pixels.width) + x);
    ++version;
    if (auto* onCard = dynamic_cast<ChangedRows*>(gpuResource.get())) onCard->Add(y, y + height);
}

std::string Texture::ToPng() const {
    std::string png;
    if (pixels.rgba.empty()) {
        LogError("Texture::ToPng: the pixels of a camera's texture are on the card; use Camera::TakePicture.");
        return png;
    }
    stbi_write_png_to_func([](void* target, void* data, int size) { static_cast<std::string*>(target)->append(static_cast<char*>(data), size_t(size)); }, &png,
                           pixels.width, pixels.height, 4, pixels.rgba.data(), pixels.width * 4);
    return png;
}

} // namespace engine
