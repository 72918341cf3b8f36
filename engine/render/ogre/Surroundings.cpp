/*
 * Keeps a cube map of the surroundings for reflections, with rougher versions in its smaller
 * mipmaps. Update decides whether a new picture is due and moves the camera; Draw then takes the
 * environment's own strip of pictures or renders the six sides one after another. Either way, the
 * result is a Cube in main memory, which Upload shrinks level by level and copies to the texture.
 * While the sides are rendered, the static Shape::onlyScenery is switched on.
 */
#include "engine/render/ogre/Surroundings.h"

#include "engine/render/Camera.h"
#include "engine/render/Environment.h"
#include "engine/render/ogre/Scenery.h"

#include <array>

namespace engine::ogre {

namespace {

constexpr int size = 128; // pixels of a side

// In OGRE's frame, in the order of a cube's sides. Each picture is as a camera sees it that looks ahead.
struct Side {
    Ogre::Vector3 ahead, up;
    // Both vectors have length 1 and are perpendicular, so the result has length 1 too. Ahead (0,
    // 0, -1) and up (0, 1, 0) give (1, 0, 0).
    Ogre::Vector3 Right() const { return ahead.crossProduct(up); }
};
const std::array<Side, 6> sides = {
    {{{1, 0, 0}, {0, 1, 0}}, {{-1, 0, 0}, {0, 1, 0}}, {{0, 1, 0}, {0, 0, -1}}, {{0, -1, 0}, {0, 0, 1}}, {{0, 0, 1}, {0, 1, 0}}, {{0, 0, -1}, {0, 1, 0}}}};

using Cube = std::array<Texture::Pixels, 6>;

// The middle (0.5, 0.5) gives the direction ahead. Values slightly below 0 or above 1 are allowed
// and point past the edge, to a neighbouring side; Smaller depends on that.
Ogre::Vector3 DirectionAt(const Side& side, float x, float y) { // 0 to 1, from the upper left
    return (side.ahead + side.Right() * (x * 2 - 1) + side.up * (1 - y * 2)).normalisedCopy();
}

uint32_t At(const Cube& cube, const Ogre::Vector3& direction) {
    size_t nearest = 0;
    for (size_t i = 1; i < sides.size(); ++i)
        if (direction.dotProduct(sides[i].ahead) > direction.dotProduct(sides[nearest].ahead)) nearest = i;
    const Side& side = sides[nearest];
    // Scales the direction until it touches the plane of the side at distance 1. Its parts along
    // right and up are then between -1 and 1.
    const Ogre::Vector3 onSide = direction / direction.dotProduct(side.ahead);
    const int width = cube[nearest].width;
    // For a width of 64, -1 gives pixel 0, 0 gives 32, and 1 would give 64, which is clamped to
    // 63.
    const auto pixel = [&](float place) { return std::clamp(int((place * 0.5f + 0.5f) * float(width)), 0, width - 1); };
    return cube[nearest].rgba[size_t(pixel(-onSide.dotProduct(side.up)) * width + pixel(onSide.dotProduct(side.Right())))];
}

// Half as large, and softened across the edges of the cube, so that none shows on a rough surface.
Cube Smaller(const Cube& cube) {
    const int width = cube[0].width / 2;
    // From 128 to 64 pixels, the 2 x 2 samples lie 0.25 pixels around the centre and hit exactly
    // the four old pixels. From 64 to 32, there are 6 x 6 samples up to 1 pixel away. For pixel 0
    // they start at -0.5, beyond the edge, so At reads them from the neighbouring side.
    const int samples = width > 32 ? 2 : 6;    // along each axis
    const float reach = width > 32 ? 0.5f : 2; // pixels of the new picture
    Cube result;
    for (size_t i = 0; i < sides.size(); ++i) {
        result[i] = {width, width, std::vector<uint32_t>(size_t(width * width))};
        for (int place = 0; place < width * width; ++place) {
            std::array<int, 3> sum{};
            for (int sample = 0; sample < samples * samples; ++sample) {
                const auto spot = [&](int pixel, int step) { return (float(pixel) + 0.5f + (float(step) / float(samples - 1) - 0.5f) * reach) / float(width); };
                const uint32_t colour = At(cube, DirectionAt(sides[i], spot(place % width, sample % samples), spot(place / width, sample / samples)));
                for (int channel = 0; channel < 3; ++channel) sum[size_t(channel)] += int(colour >> channel * 8 & 0xFF);
            }
            uint32_t& target = result[i].rgba[size_t(place)];
            // Alpha is always full; only the other three channels are averaged.
            target = 0xFF000000u;
            for (int channel = 0; channel < 3; ++channel) target |= uint32_t(sum[size_t(channel)] / (samples * samples)) << channel * 8;
        }
    }
    return result;
}

// Takes a copy, because each level replaces the cube. The first one must have sides of the full
// size, like level 0 of the texture.
void Upload(Cube cube) {
    const Ogre::TexturePtr texture = Ogre::TextureManager::getSingleton().getByName(surroundingsTexture, group);
    for (int level = 0; level <= roughestLevel; ++level) {
        // Made from the previous level, so the softening adds up. It needs the cube as the camera
        // sees it, which is why only a copy is mirrored below.
        if (level > 0) cube = Smaller(cube);
        for (size_t i = 0; i < sides.size(); ++i) {
            // The card looks at a cube from outside.
            Texture::Pixels mirrored = cube[i];
            for (int row = 0; row < mirrored.height; ++row)
                std::reverse(mirrored.rgba.begin() + row * mirrored.width, mirrored.rgba.begin() + (row + 1) * mirrored.width);
            texture->getBuffer(i, size_t(level))
                ->blitFromMemory({uint32_t(mirrored.width), uint32_t(mirrored.height), 1, Ogre::PF_BYTE_RGBA, mirrored.rgba.data()});
        }
    }
}

// Six square pictures side by side: right, left, up, down, ahead, behind.
Cube FromStrip(const Texture& strip) {
    // Side 4 looks along +z, which is behind, so it takes picture 5 of the strip; side 5 takes
    // picture 4.
    constexpr size_t order[] = {0, 1, 2, 3, 5, 4}; // ahead is -z here
    Cube cube;
    for (size_t i = 0; i < sides.size(); ++i) {
        cube[i] = {size, size, std::vector<uint32_t>(size_t(size * size))};
        for (int y = 0; y < size; ++y)
            for (int x = 0; x < size; ++x) {
                // Scales a strip of another size by picking single pixels. In a strip of 1536 x
                // 256, the sixth picture starts at 5 * 128 * 1536 / 768 = 1280.
                const int fromX = (int(order[i]) * size + x) * strip.Width() / (size * 6), fromY = y * strip.Height() / size;
                cube[i].rgba[size_t(y * size + x)] = strip.Image().rgba[size_t(fromY) * size_t(strip.Width()) + size_t(fromX)];
            }
    }
    return cube;
}

} // namespace

Surroundings::Surroundings() {
    // Upload finds the texture by this name. The name can exist only once in the group, so there
    // can be only one Surroundings at a time.
    Ogre::TextureManager::getSingleton().createManual(surroundingsTexture, group, Ogre::TEX_TYPE_CUBE_MAP, size, size, 1, roughestLevel, Ogre::PF_BYTE_RGBA,
                                                      Ogre::TU_STATIC_WRITE_ONLY);
    camera = stage->scene->createCamera(UniqueName("surroundings"));
    // With 90 degrees and a square picture, the six views meet at their edges without gaps or
    // overlaps.
    camera->setFOVy(Ogre::Degree(90));
    camera->setAspectRatio(1);
    camera->setNearClipDistance(0.3f);
    camera->setFarClipDistance(2000);
    node = stage->scene->getRootSceneNode()->createChildSceneNode();
    node->attachObject(camera);
    face = MakeTarget(size, size);
    Ogre::Viewport* viewport = face->getBuffer()->getRenderTarget()->addViewport(camera);
    viewport->setOverlaysEnabled(false);
}

Surroundings::~Surroundings() {
    DropTexture(face);
    Ogre::TextureManager::getSingleton().remove(surroundingsTexture, group);
}

void Surroundings::Draw() {
    const EnvironmentSettings& settings = Environment::Current();
    if (settings.reflections) return Upload(FromStrip(*settings.reflections.value));
    Cube cube;
    Shape::onlyScenery = true;
    for (size_t i = 0; i < sides.size(); ++i) {
        // An OGRE camera looks along its negative z axis, so the third axis is the opposite of
        // ahead.
        node->setOrientation(Ogre::Quaternion(sides[i].Right(), sides[i].up, -sides[i].ahead));
        face->getBuffer()->getRenderTarget()->update();
        // All sides share one target, so each picture is read back before the next one overwrites
        // it.
        cube[i] = ReadTarget(*face->getBuffer()->getRenderTarget(), false)->Image();
    }
    // The flag is static, so it would also affect later pictures if it stayed on.
    Shape::onlyScenery = false;
    Upload(std::move(cube));
}

void Surroundings::Update() {
    const Camera* main = Camera::Main();
    const size_t scenery = Scenery::BlockCount();
    // True for any change in the count, also when it falls.
    const bool isGrowing = scenery != lastScenery;
    lastScenery = scenery;
    const void* owner = Environment::running.All().empty() ? nullptr : Environment::running.All().back();
    const void* ownPicture = Environment::Current().reflections.value.get();
    // More scenery calls for a new picture only after growing by over a quarter: with 100 blocks
    // drawn, 125 isn't enough but 126 is. Movement of the camera alone doesn't count.
    const bool isDue = version != Environment::ReflectionVersion() || owner != environment || ownPicture != picture || scenery > drawnScenery * 5 / 4;
    // Waits until the count stays the same between two calls, so that loading scenery doesn't
    // cause one picture after another. A negative version skips the wait. Nothing below has been
    // stored yet, so a postponed picture remains due.
    if (!main || !isDue || (isGrowing && version >= 0)) return;
    version = Environment::ReflectionVersion();
    environment = owner;
    picture = ownPicture;
    drawnScenery = scenery;
    node->setPosition(ToOgre(main->transform.Position()));
    Draw();
}

} // namespace engine::ogre
