#pragma once
#include "engine/render/MeshView.h"
#include "engine/ui/TextLayout.h"

#include <optional>

namespace engine {

// A text in the 3D scene, such as the name above a car. It is centred on its object. A camera that looks in the object's forward direction sees the text from
// the front. From behind, where it would be mirrored, the text is invisible.
class WorldText : public Component {
public:
    static constexpr float maxResolution = 64; // highest value of `resolution`

    const std::string& Text() const { return text; }
    void SetText(const std::string& newText);
    void SetMarkupEnabled(bool isOn);
    const Colour& GetColour() const { return colour; }
    void SetColour(const Colour& newColour);
    float GetAlpha() const { return colour.a; }
    void SetAlpha(float alpha) { SetColour(colour.WithAlpha(alpha)); }
    void SetHeight(float metres);
    void SetOnOpaqueSurface(bool isOn);

    void Describe(Fields& fields) override;
    void Activated() override;
    void Deactivated() override;
    void LateFrame() override;

private:
    // The glyphs are added up to twice: as an outline, and as the text itself.
    struct GlyphLayer {
        float outline = 0;            // width as a fraction of `height`
        std::optional<Colour> colour; // if not set, the glyphs have the colours of the text
    };

    void UpdateMesh();
    TextLayout CreateLayout() const;
    void AddGlyphs(const TextLayout& layout, const GlyphLayer& layer, MeshData& mesh) const;
    Colour ColourOf(const TextLayout::Glyph& glyph, const GlyphLayer& layer) const;
    int RenderQueue() const;
    void UpdateResolution();
    void FaceCamera();

    std::string text;
    Asset<Font> font;
    float height = 0.5f; // font size in metres
    float width = 0;     // metres; a wider text is narrowed to this width; 0: no limit
    TextAlign align = TextAlign::Centre;
    Colour colour;
    Colour outlineColour{0.07f, 0.09f, 0.18f, 1};
    float outline = 0.06f; // width of the outline as a fraction of `height`
    bool hasMarkup = true;
    bool facesCamera = true; // if true, the text turns towards the camera in every frame
    bool isInFront = false;  // if true, the text is drawn in front of everything else in the scene
    // True for a text on an opaque surface, such as a number plate. The text is then drawn before all transparent objects, so that a transparent car in
    // front of it can't hide it.
    bool isOnOpaqueSurface = false;
    // Distance in metres. If the camera is nearer than this, the text and its child objects shrink so that they don't look larger. Only used if
    // `facesCamera` is true.
    float steadyWithin = 0;
    float resolution = maxResolution; // font size of the glyph images, in pixels
    bool isMeshOutdated = true;
    uint32_t glyphGeneration = 0; // GlyphAtlas::Generation when the mesh was created
    Ref<MeshView> view;
};

} // namespace engine
