#pragma once
#include "engine/render/MeshView.h"
#include "engine/ui/TextLayout.h"

namespace engine {

// A text that stands in the scene: a name over a car, a number on a gate. It is centred on its object, and read
// looking along the object's forward direction.
class WorldText : public Component {
public:
    const std::string& Text() const { return text; }
    void SetText(const std::string& newText);
    void SetMarkup(bool on);
    const Colour& GetColour() const { return colour; }
    void SetColour(const Colour& newColour);
    float GetAlpha() const { return colour.a; }
    void SetAlpha(float alpha) { SetColour(colour.WithAlpha(alpha)); }
    void SetHeight(float metres);

    void Describe(Fields& fields) override;
    void Activated() override;
    void Deactivated() override;
    void LateFrame() override;

private:
    void Build();
    std::string text;
    Asset<Font> font;
    float height = 0.5f; // metres, of a line
    float width = 0;     // metres that there are; 0: as many as it needs
    TextAlign align = TextAlign::Centre;
    Colour colour;
    Colour outlineColour{0.07f, 0.09f, 0.18f, 1};
    float outline = 0.06f; // times the height
    bool hasMarkup = true;
    bool facesCamera = true;
    bool isInFront = false; // nothing hides it
    float steadyWithin = 0; // m from the camera; nearer than that it looks no bigger
    bool isStale = true;
    uint32_t glyphGeneration = 0;
    Ref<MeshView> view;
};

} // namespace engine
