#pragma once
#include "engine/math/Scalar.h"
#include "engine/render/DynamicMesh.h"
#include "engine/render/Ribbon.h"

#include <deque>

namespace engine {

// Draws a band behind a moving object, such as the smoke of a rocket. Each part of the trail fades after a while. The trail starts again when
// the object is activated.
class Trail : public Component {
public:
    static constexpr int frameOrder = 200; // runs after the components that move the object or the camera

    float time = 0.5f;    // seconds until a part of the trail disappears
    float spacing = 0.3f; // distance between two points of the trail in metres
    float width = 0.2f;   // metres
    Curve widthOverTime;  // multiplies the width of each part by its age: 0 is new, 1 is about to disappear
    std::vector<Colour> colourOverTime{Colour::White(), Colour::White().WithAlpha(0)}; // evenly spaced; the first colour is for the newest part
    enum class TextureMode {
        None,    // the texture only varies across the trail, not along it
        Stretch, // the texture covers the whole length once
        Tile,    // the texture is repeated every metre
    };
    TextureMode textureMode = TextureMode::None;
    Vector3 drift;            // movement of the trail in m/s, for example for rising smoke
    bool isGrowing = true;    // false: adds nothing to the trail, so the rest of it fades
    Asset<Material> material; // null: plain colour with soft edges

    void Clear() { points.clear(); }

    void Describe(Fields& fields) override;
    void Activated() override;
    void LateFrame() override;

private:
    struct Point {
        Vector3 position;
        float age;      // seconds
        float distance; // metres that the object had travelled; used as the texture coordinate
    };
    float DistanceTravelledAt(Vector3 position) const; // metres since the trail was last empty
    std::vector<RibbonPoint> CreateRibbon(bool isMoving) const;
    RibbonPoint ToRibbonPoint(const Point& point) const;
    void SetTextureCoordinates(std::vector<RibbonPoint>& ribbon) const;

    std::deque<Point> points; // the newest is the first
    Vector3 lastPosition;
    Ref<DynamicMesh> mesh;
};
std::span<const EnumName> NamesOf(Trail::TextureMode);

} // namespace engine
