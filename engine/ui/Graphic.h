#pragma once
#include "engine/ui/UiPainter.h"
#include "engine/ui/UiRect.h"

namespace engine {

class Canvas;

// Base class of everything that is visible on a canvas, such as Picture and Label. The UiRect of its object determines where a graphic is painted.
// The graphic can leave a part of it empty, or extend beyond it. If the object has no UiRect, the graphic adds one.
class Graphic : public Component {
public:
    const Colour& GetColour() const { return colour; }
    void SetColour(const Colour& newColour);
    float GetAlpha() const { return colour.a; }
    void SetAlpha(float alpha) { SetColour(colour.WithAlpha(alpha)); }

    // A control multiplies the colour of its graphic by this tint to show whether it is hovered, pressed or disabled.
    void SetStateTint(const Colour& tint);
    const Colour& StateTint() const { return stateTint; }

    void SetCatchesPointer(bool catches);

    UiRect& GetUiRect() const;
    void MarkChanged(); // paints the canvas again at the end of the frame

    virtual void Paint(UiPainter&) {}
    virtual bool IsHit(Vector2 /*localPoint*/) const { return true; } // called for points inside the rectangle; false if a pointer passes through there

    void Describe(Fields& fields) override;
    void Created() override;
    void Activated() override { MarkChanged(); }
    void Deactivated() override { MarkChanged(); }
    void RectSizeChanged() override { MarkChanged(); }

protected:
    Colour Tinted(const Colour& base) const { return {base.r * stateTint.r, base.g * stateTint.g, base.b * stateTint.b, base.a * stateTint.a}; }
    void MarkLayoutChanged(); // lays out the canvas again at the end of the frame

    uint32_t changeCount = 0; // incremented by MarkChanged
    Colour colour;
    bool catchesPointer = true;    // if false, pointers reach the objects behind this graphic
    bool drawsOutsideMask = false; // inside a UiMask with a shape: true if the graphic is only visible outside that shape

private:
    friend class Canvas;
    Canvas* FindCanvas() const;
    Colour stateTint;
    mutable Ref<UiRect> rect; // found or added by GetUiRect
    Ref<Canvas> lastCanvas;   // the canvas that painted this graphic last
};

} // namespace engine
