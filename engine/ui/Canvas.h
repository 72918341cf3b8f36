#pragma once
#include "engine/ui/Graphic.h"

namespace engine {

// The root of a piece of user interface, laid over the window. Everything below is authored in units of the reference
// size; the canvas scales it so that all of it fits the window, and is itself as large as the window in these units,
// which may be more than the reference in one direction. Below it, world positions are window pixels.
//
// A canvas inside another one only has an order of its own: it is drawn apart, over or under others.
class Canvas : public Component {
public:
    Vector2 referenceSize{1920, 1080};

    float ScaleFactor() const;                       // pixels a unit
    static Canvas* Above(const SceneObject& object); // the nearest one, on the object itself or a parent
    static Canvas* Root(const SceneObject& object);  // the one laid over the window
    static std::vector<Canvas*> InOrder();           // the active ones

    // Moves all of it up, clear of a keyboard at the bottom of the screen.
    float Lift() const { return lift; }
    void SetLift(float pixels);

    void MarkChanged() { needsPicture = true; }
    void MarkLayoutChanged() { needsLayout = true; }
    void LayOut(); // now, when something changed

    // The topmost graphic that catches a pointer there, as last drawn.
    Graphic* Hit(Vector2 screenPoint) const;
    std::vector<Graphic*> Hits(Vector2 screenPoint) const; // all that do, the topmost first

    void Describe(Fields& fields) override;
    void Activated() override;
    void Deactivated() override;

private:
    friend class Ui;
    struct Target {
        Ref<Graphic> graphic;
        float clip[4];
        bool IsAt(Vector2 screenPoint) const;
    };
    struct Inherited;
    bool IsInside() const; // another canvas
    void Fit();
    bool Refresh(); // true: there is a new picture
    void UpdateSignatures();
    void Paint(SceneObject& object, UiPainter& painter, Inherited inherited);

    int order = 0;
    float lift = 0;
    bool needsPicture = true, needsLayout = true;
    uint64_t structure = 0, poses = 0; // of all active objects below; a change means to draw anew
    uint32_t glyphGeneration = 0;
    std::vector<Target> targets; // in drawing order
    UiPicture picture;
};

} // namespace engine
