#pragma once
#include "engine/math/Vector.h"
#include "engine/render/GpuResource.h"

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace engine {

// An image for materials and the user interface. Its pixels stay in main memory, so most functions also work without a renderer.
class Texture {
public:
    struct Pixels {
        int width = 0, height = 0;
        std::vector<uint32_t> rgba; // row by row from the top; red in the lowest byte
    };

    ~Texture();
    // These functions decode a PNG or JPEG file. They log an error and return null if the file is damaged.
    static std::shared_ptr<Texture> FromAsset(const std::string& path, const std::string& bytes);
    static std::shared_ptr<Texture> FromImage(const std::string& bytes, const std::string& source); // `source` names the image in the error
    static std::shared_ptr<Texture> FromPixels(Pixels pixels, bool hasMipmaps = true);
    static std::shared_ptr<Texture> CreateRenderTarget(int width, int height); // for Camera::target; its pixels are only on the GPU

    int Width() const { return pixels.width; }
    int Height() const { return pixels.height; }
    float AlphaAt(float u, float v) const; // v is 0 at the top; returns 1 for a render target
    // Replaces the pixels of a rectangle. Its upper left corner is at (x, y).
    void Update(int x, int y, int width, int height, const std::vector<uint32_t>& rgba);
    std::string ToPng() const;

    const Pixels& Image() const { return pixels; }
    bool HasMipmaps() const { return hasMipmaps; }
    bool IsRenderTarget() const { return isRenderTarget; }
    int Version() const { return version; } // increases when the pixels change
    mutable std::unique_ptr<GpuResource> gpuResource;

private:
    Texture() = default;
    Pixels pixels;
    bool hasMipmaps = true, isRenderTarget = false;
    int version = 0;
};

} // namespace engine
