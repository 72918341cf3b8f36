#include "engine/render/ogre/ReflectionProbe.h"

#include "engine/render/Camera.h"
#include "engine/render/Environment.h"
#include "engine/render/ogre/Scenery.h"

#include <array>

namespace engine::ogre {

namespace {

constexpr int cubeWidth = 128; // pixels

// The direction of a cube side in OGRE's coordinates, and the direction that is up in its image.
struct CubeSide {
    Ogre::Vector3 forward, up;
    Ogre::Vector3 Right() const { return forward.crossProduct(up); }
};
// In the order that the GPU expects.
const std::array<CubeSide, 6> sides = {
    {{{1, 0, 0}, {0, 1, 0}}, {{-1, 0, 0}, {0, 1, 0}}, {{0, 1, 0}, {0, 0, -1}}, {{0, -1, 0}, {0, 0, 1}}, {{0, 0, 1}, {0, 1, 0}}, {{0, 0, -1}, {0, 1, 0}}}};

// One square image for each side, as a camera in the middle of the cube sees it.
using CubeImages = std::array<Texture::Pixels, 6>;

// Returns the direction from the middle of the cube to a point of a side. x and y go from 0 to 1, starting at the upper left corner.
Ogre::Vector3 DirectionTo(const CubeSide& side, float x, float y) {
    return (side.forward + side.Right() * (x * 2 - 1) + side.up * (1 - y * 2)).normalisedCopy();
}

uint32_t ColourInDirection(const CubeImages& images, const Ogre::Vector3& direction) {
    size_t nearestSide = 0;
    for (size_t i = 1; i < sides.size(); ++i)
        if (direction.dotProduct(sides[i].forward) > direction.dotProduct(sides[nearestSide].forward)) nearestSide = i;

    const CubeSide& side = sides[nearestSide];
    const Texture::Pixels& image = images[nearestSide];
    const Ogre::Vector3 pointOnSide = direction / direction.dotProduct(side.forward);
    // Converts a coordinate on the side, from -1 to 1, to a pixel.
    const auto toPixel = [&image](float coordinate) { return std::clamp(int((coordinate * 0.5f + 0.5f) * float(image.width)), 0, image.width - 1); };
    const int column = toPixel(pointOnSide.dotProduct(side.Right()));
    const int row = toPixel(-pointOnSide.dotProduct(side.up));
    return image.rgba[size_t(row * image.width + column)];
}

// Returns the average colour around a pixel of a smaller image. `width` is the width of that image. Samples close to an edge also come from the
// neighbouring sides. Otherwise, the edges of the cube would be visible in blurred reflections.
uint32_t AverageColour(const CubeImages& images, const CubeSide& side, int column, int row, int width) {
    const bool isSharpMipmap = width > 32; // smaller mipmaps are blurred more
    const int samplesPerAxis = isSharpMipmap ? 2 : 6;
    const float sampledWidth = isSharpMipmap ? 0.5f : 2; // in pixels of the smaller image
    const auto samplePosition = [=](int pixel, int sample) {
        const float offset = (float(sample) / float(samplesPerAxis - 1) - 0.5f) * sampledWidth;
        return (float(pixel) + 0.5f + offset) / float(width);
    };

    std::array<int, 3> sums{}; // red, green, blue
    for (int y = 0; y < samplesPerAxis; ++y)
        for (int x = 0; x < samplesPerAxis; ++x) {
            const uint32_t colour = ColourInDirection(images, DirectionTo(side, samplePosition(column, x), samplePosition(row, y)));
            for (int channel = 0; channel < 3; ++channel) sums[size_t(channel)] += int(colour >> channel * 8 & 0xFF);
        }

    uint32_t average = 0xFF000000u;
    for (int channel = 0; channel < 3; ++channel) average |= uint32_t(sums[size_t(channel)] / (samplesPerAxis * samplesPerAxis)) << channel * 8;
    return average;
}

// Returns blurred images of half the width.
CubeImages CreateNextMipmap(const CubeImages& images) {
    const int width = images[0].width / 2;
    CubeImages result;
    for (size_t i = 0; i < sides.size(); ++i) {
        result[i] = {width, width, std::vector<uint32_t>(size_t(width * width))};
        for (int row = 0; row < width; ++row)
            for (int column = 0; column < width; ++column) result[i].rgba[size_t(row * width + column)] = AverageColour(images, sides[i], column, row, width);
    }
    return result;
}

void UploadCubeMap(CubeImages images) {
    const Ogre::TexturePtr texture = Ogre::TextureManager::getSingleton().getByName(reflectionTextureName, resourceGroup);
    for (int mipmap = 0; mipmap <= roughestReflectionMipmap; ++mipmap) {
        if (mipmap > 0) images = CreateNextMipmap(images);
        for (size_t i = 0; i < sides.size(); ++i) {
            // The GPU expects the images as seen from outside the cube, so mirror each row.
            Texture::Pixels mirrored = images[i];
            for (int row = 0; row < mirrored.height; ++row)
                std::reverse(mirrored.rgba.begin() + row * mirrored.width, mirrored.rgba.begin() + (row + 1) * mirrored.width);
            texture->getBuffer(i, size_t(mipmap))
                ->blitFromMemory({uint32_t(mirrored.width), uint32_t(mirrored.height), 1, Ogre::PF_BYTE_RGBA, mirrored.rgba.data()});
        }
    }
}

// Cuts a texture with six images side by side into the images of the cube. Their order is described at EnvironmentSettings::reflections.
CubeImages SplitStrip(const Texture& strip) {
    // The strip has the front image before the back image. The cube has the back side first, because the front is -z in OGRE's coordinates.
    constexpr int positionsInStrip[] = {0, 1, 2, 3, 5, 4};
    const Texture::Pixels& stripImage = strip.Image();
    CubeImages images;
    for (size_t i = 0; i < sides.size(); ++i) {
        images[i] = {cubeWidth, cubeWidth, std::vector<uint32_t>(size_t(cubeWidth * cubeWidth))};
        for (int row = 0; row < cubeWidth; ++row)
            for (int column = 0; column < cubeWidth; ++column) {
                // The images of the strip can have another size than the sides of the cube.
                const int stripColumn = (positionsInStrip[i] * cubeWidth + column) * stripImage.width / (cubeWidth * 6);
                const int stripRow = row * stripImage.height / cubeWidth;
                const uint32_t colour = stripImage.rgba[size_t(stripRow) * size_t(stripImage.width) + size_t(stripColumn)];
                images[i].rgba[size_t(row * cubeWidth + column)] = colour;
            }
    }
    return images;
}

} // namespace

ReflectionProbe::ReflectionProbe() {
    Ogre::TextureManager::getSingleton().createManual(reflectionTextureName, resourceGroup, Ogre::TEX_TYPE_CUBE_MAP, cubeWidth, cubeWidth, 1,
                                                      roughestReflectionMipmap, Ogre::PF_BYTE_RGBA, Ogre::TU_STATIC_WRITE_ONLY);
    camera = stage->scene->createCamera(UniqueName("surroundings"));
    camera->setFOVy(Ogre::Degree(90));
    camera->setAspectRatio(1);
    camera->setNearClipDistance(0.3f);
    camera->setFarClipDistance(2000);
    node = stage->scene->getRootSceneNode()->createChildSceneNode();
    node->attachObject(camera);
    sideImage = CreateTargetTexture(cubeWidth, cubeWidth);
    Ogre::Viewport* viewport = sideImage->getBuffer()->getRenderTarget()->addViewport(camera);
    viewport->setOverlaysEnabled(false);
}

ReflectionProbe::~ReflectionProbe() {
    DestroyTexture(sideImage);
    Ogre::TextureManager::getSingleton().remove(reflectionTextureName, resourceGroup);
}

void ReflectionProbe::DrawCubeMap() {
    const EnvironmentSettings& settings = Environment::Current();
    if (settings.reflections) {
        UploadCubeMap(SplitStrip(*settings.reflections.value));
        return;
    }
    CubeImages images;
    Ogre::RenderTarget& target = *sideImage->getBuffer()->getRenderTarget();
    Drawable::drawsOnlyScenery = true;
    for (size_t i = 0; i < sides.size(); ++i) {
        node->setOrientation(Ogre::Quaternion(sides[i].Right(), sides[i].up, -sides[i].forward));
        target.update();
        images[i] = ReadOpaquePixels(target)->Image();
    }
    Drawable::drawsOnlyScenery = false;
    UploadCubeMap(std::move(images));
}

void ReflectionProbe::Update() {
    const size_t blockCount = Scenery::BlockCount();
    const bool isSceneryLoading = blockCount != lastBlockCount;
    lastBlockCount = blockCount;

    const Camera* mainCamera = Camera::Main();
    const void* environment = Environment::running.All().empty() ? nullptr : Environment::running.All().back();
    const void* image = Environment::Current().reflections.value.get();
    const int version = Environment::ReflectionVersion();
    const bool hasMuchNewScenery = blockCount > drawnBlockCount * 5 / 4;
    const bool isOutOfDate = version != drawnVersion || environment != drawnEnvironment || image != drawnImage || hasMuchNewScenery;
    if (!mainCamera || !isOutOfDate) return;
    // Wait until the scenery is complete. The first time, draw at once, because there is no cube map yet.
    if (isSceneryLoading && drawnVersion >= 0) return;

    drawnVersion = version;
    drawnEnvironment = environment;
    drawnImage = image;
    drawnBlockCount = blockCount;
    node->setPosition(ToOgre(mainCamera->transform.Position()));
    DrawCubeMap();
}

} // namespace engine::ogre
