#pragma once
#include "engine/ui/UiPainter.h"
#include "engine/ui/UiRect.h"

namespace engine {

class Canvas;

// Whatever is seen on a canvas: Picture, Label. It fills the UiRect of its object, which it brings if there is none.
class Graphic : public Component {
public:
    const Colour& GetColour() const { return colour; }
    void SetColour(const Colour& newColour);
    float GetAlpha() const { return colour.a; }
    void SetAlpha(float alpha) { SetColour(colour.WithAlpha(alpha)); }
    // What a button and the like lay over the own colour to show their state.
    void SetStateTint(const Colour& tint);
    const Colour& StateTint() const { return stateTint; }

    void SetCatchesPointer(bool catches);

    UiRect& GetUiRect() const;
    void MarkChanged(); // the canvas is drawn anew

    virtual void Paint(UiPainter&) {}
    virtual bool IsHit(Vector2 /*local point inside the rectangle*/) const { return true; }

    void Describe(Fields& fields) override;
    void Created() override;
    void Activated() override { MarkChanged(); }
    void Deactivated() override { MarkChanged(); }
    void RectSizeChanged() override { MarkChanged(); }

protected:
    Colour ShownColour(const Colour& base) const { return {base.r * stateTint.r, base.g * stateTint.g, base.b * stateTint.b, base.a * stateTint.a}; }
    void MarkLayoutChanged();

    uint32_t changeCount = 0; // grows with MarkChanged
    Colour colour;
    bool catchesPointer = true;
    bool drawsOutsideMask = false; // where the shape of a UiMask is not

private:
    friend class Canvas;
    Canvas* FindCanvas() const;
    Colour stateTint;
    mutable Ref<UiRect> area;
    Ref<Canvas> shownOn;
};

} // namespace engine
