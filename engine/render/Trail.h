#pragma once
#include "engine/math/Scalar.h"
#include "engine/render/DynamicMesh.h"

#include <deque>

namespace engine {

// A band that stays behind a moving object and fades. It begins anew each time that the object becomes active.
class Trail : public Component {
public:
    static constexpr int frameOrder = 200; // after whoever moves the object or the camera

    float time = 0.5f;                                                                 // s that a place lasts
    float spacing = 0.3f;                                                              // m between two places
    float width = 0.2f;                                                                // m
    Curve widthOverTime;                                                               // 0 new, 1 about to go; multiplies the width
    std::vector<Colour> colourOverTime{Colour::White(), Colour::White().WithAlpha(0)}; // evenly spread
    enum class TextureMode { None, Stretch, Tile };                                    // how the material's picture lies along it: not, once, or in every metre
    TextureMode textureMode = TextureMode::None;
    Vector3 drift;            // m/s: smoke rises
    bool isGrowing = true;    // false: what is there fades
    Asset<Material> material; // none: soft at its sides

    void Clear() { places.clear(); }

    void Describe(Fields& fields) override;
    void Activated() override;
    void LateFrame() override;

private:
    struct Place {
        Vector3 point;
        float age; // s
        float way; // m that the object had gone
    };
    std::deque<Place> places; // the newest first
    Vector3 lastPosition;
    float WayTo(Vector3 here) const; // m since the trail began
    Ref<DynamicMesh> mesh;
};
std::span<const EnumName> NamesOf(Trail::TextureMode);

} // namespace engine
