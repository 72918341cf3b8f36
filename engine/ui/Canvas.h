#pragma once
#include "engine/ui/Graphic.h"

namespace engine {

class UiMask;

// Lays out and draws the user interface below its object. A canvas is designed for a window of `referenceSize` units. It scales its content so that an area of
// this size just fits into the real window. If the window has a different shape, the canvas is wider or higher than `referenceSize`. The world positions of
// objects on a canvas are window pixels.
//
// A canvas inside another canvas isn't scaled again. It only gives its objects a drawing order of their own.
class Canvas : public Component {
public:
    Vector2 referenceSize{1920, 1080};

    float PixelsPerUnit() const;
    static Canvas* FindFor(const SceneObject& object);     // the canvas on the object itself or on its nearest parent; null if there is none
    static Canvas* FindRootFor(const SceneObject& object); // the outermost canvas that contains the object; null if there is none
    static std::vector<Canvas*> ActiveInDrawingOrder();    // from back to front

    // The whole canvas can be moved up, so that an on-screen keyboard doesn't cover the selected input field.
    float Lift() const { return lift; }
    void SetLift(float pixels);

    void MarkChanged() { needsPainting = true; }     // the canvas is painted again at the end of the frame
    void MarkLayoutChanged() { needsLayout = true; } // the layout is updated at the end of the frame
    void LayOutIfChanged();

    // These functions search the graphics that catch pointers. A new graphic is only found after the canvas has been painted.
    Graphic* TopGraphicAt(Vector2 screenPoint) const;            // null if there is none
    std::vector<Graphic*> GraphicsAt(Vector2 screenPoint) const; // topmost first

    void Describe(Fields& fields) override;
    void Activated() override;
    void Deactivated() override;

private:
    friend class Ui;

    // A graphic that catches pointers, and the area in which it was visible when it was last painted.
    struct PointerTarget {
        Ref<Graphic> graphic;
        PixelArea clip;
        bool IsAt(Vector2 screenPoint) const;
    };
    struct Inherited;

    bool IsInsideOtherCanvas() const;
    void FitToWindow();
    void CheckForChanges(); // finds objects that were added, removed or moved, and sets needsLayout and needsPainting accordingly

    // Lays out and paints the canvas if something has changed. Returns true if `geometry` is new.
    bool UpdateGeometry();
    void PaintTree(SceneObject& root, UiPainter& painter, Inherited inherited); // paints the object and everything below it
    static void PaintGraphic(Graphic& graphic, UiPainter& painter, const Inherited& inherited);
    void PaintChildren(SceneObject& parent, UiPainter& painter, const Inherited& inherited);
    void PaintMaskedChildren(SceneObject& parent, const UiMask& mask, Graphic* shape, UiPainter& painter, Inherited inherited);

    int order = 0;  // canvases with a higher number are drawn in front
    float lift = 0; // pixels
    bool needsPainting = true, needsLayout = true;
    uint64_t hierarchyHash = 0;                // changes when objects are added, removed, activated, deactivated or reordered
    uint64_t poseHash = 0;                     // changes when objects are moved
    uint32_t glyphGeneration = 0;              // GlyphAtlas::Generation when the canvas was last painted
    std::vector<PointerTarget> pointerTargets; // in drawing order
    UiGeometry geometry;                       // moved to the renderer by Ui::Draw
};

} // namespace engine
