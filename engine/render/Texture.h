#pragma once
#include "engine/math/Vector.h"
#include "engine/render/GpuResource.h"

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

namespace engine {

// A picture for materials and the user interface. Works without a renderer too: then it only knows its size and pixels.
class Texture {
public:
    struct Pixels {
        int width = 0, height = 0;
        std::vector<uint32_t> rgba; // red in the lowest byte; the first row is the top one
    };

    ~Texture();
    static std::shared_ptr<Texture> FromAsset(const std::string& path, const std::string& bytes); // PNG or JPEG
    static std::shared_ptr<Texture> FromImage(const std::string& bytes, const std::string& source);
    static std::shared_ptr<Texture> FromPixels(Pixels pixels, bool isSmooth = true);
    static std::shared_ptr<Texture> CreateRenderTarget(int width, int height); // for Camera::target; its pixels stay on the card

    int Width() const { return pixels.width; }
    int Height() const { return pixels.height; }
    float AlphaAt(float u, float v) const;                                               // v runs down
    void Update(int x, int y, int width, int height, const std::vector<uint32_t>& rgba); // a growing glyph atlas, say
    std::string ToPng() const;

    const Pixels& Image() const { return pixels; }
    bool IsSmooth() const { return isSmooth; }
    bool IsRenderTarget() const { return isRenderTarget; }
    int Version() const { return version; }           // grows with each Update
    mutable std::unique_ptr<GpuResource> gpuResource; // the renderer's side of it

private:
    Texture() = default;
    Pixels pixels;
    bool isSmooth = true, isRenderTarget = false;
    int version = 0;
};

} // namespace engine
