#include "engine/ui/Canvas.h"

#include "engine/app/Window.h"
#include "engine/ui/Layout.h"
#include "engine/ui/UiGroup.h"

#include <algorithm>

namespace engine {

static const RegisterComponent<Canvas> canvas("Canvas");

static std::vector<Ref<Canvas>>& ActiveCanvases() {
    static std::vector<Ref<Canvas>> canvases; // in the order in which they became active
    return canvases;
}

static Canvas* CanvasOn(const SceneObject& object) {
    for (Component* component : object.Components())
        if (component->Type() == &ComponentTypeOf<Canvas>()) return static_cast<Canvas*>(component);
    return nullptr;
}

Canvas* Canvas::FindFor(const SceneObject& object) {
    for (const SceneObject* ancestor = &object; ancestor; ancestor = ancestor->Parent())
        if (Canvas* canvas = CanvasOn(*ancestor)) return canvas;
    return nullptr;
}

Canvas* Canvas::FindRootFor(const SceneObject& object) {
    Canvas* canvas = FindFor(object);
    while (canvas && canvas->IsInsideOtherCanvas()) canvas = FindFor(*canvas->object.Parent());
    return canvas;
}

std::vector<Canvas*> Canvas::ActiveInDrawingOrder() {
    std::erase_if(ActiveCanvases(), [](const Ref<Canvas>& canvas) { return !canvas; });
    std::vector<Canvas*> canvases(ActiveCanvases().begin(), ActiveCanvases().end());
    std::stable_sort(canvases.begin(), canvases.end(), [](const Canvas* a, const Canvas* b) { return a->order < b->order; });
    return canvases;
}

void Canvas::SetLift(float pixels) {
    if (lift == pixels) return;
    lift = pixels;
    FitToWindow();
}

bool Canvas::IsInsideOtherCanvas() const { return object.Parent() && FindFor(*object.Parent()); }

float Canvas::PixelsPerUnit() const {
    if (IsInsideOtherCanvas()) return FindFor(*object.Parent())->PixelsPerUnit();
    const float scaleToFitWidth = float(Window::Width()) / std::max(1.0f, referenceSize.x);
    const float scaleToFitHeight = float(Window::Height()) / std::max(1.0f, referenceSize.y);
    return std::min(scaleToFitWidth, scaleToFitHeight);
}

void Canvas::FitToWindow() {
    if (IsInsideOtherCanvas()) return;
    const Vector2 windowSize{float(std::max(1, Window::Width())), float(std::max(1, Window::Height()))};
    const float scale = PixelsPerUnit();
    UiRect* rect = UiRect::On(object);
    if (!rect) rect = &object.Add<UiRect>();
    transform.SetPose({windowSize.x / 2, windowSize.y / 2 + lift, 0}, {});
    transform.SetLocalScale(scale);
    rect->SetPivot({0.5f, 0.5f});
    rect->SetSize(windowSize / scale);
    MarkLayoutChanged();
    MarkChanged();
}

void Canvas::Activated() {
    FitToWindow();
    ActiveCanvases().push_back(this);
    Window::sizeChanged.Add(this, &Canvas::FitToWindow);
    needsPainting = needsLayout = true;
}

void Canvas::Deactivated() {
    Window::sizeChanged.Remove(this);
    std::erase_if(ActiveCanvases(), [this](const Ref<Canvas>& canvas) { return !canvas || canvas == this; });
}

void Canvas::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("referenceSize", referenceSize)("order", order);
}

// ---- layout ----

// Runs the layout components of an object and of everything below it, except below other canvases. Parents are laid out before their children.
static void LayOutTree(SceneObject& object, int axis) {
    for (Component* component : object.Components()) {
        if (!component->IsRunning()) continue;
        if (auto* layout = dynamic_cast<LayoutComponent*>(component)) layout->LayOut(axis);
    }
    for (SceneObject* child : object.Children())
        if (child->IsActiveSelf() && !CanvasOn(*child)) LayOutTree(*child, axis);
}

void Canvas::LayOutIfChanged() {
    // When a child is resized, a parent that was laid out before may need another size. The second round corrects that.
    constexpr int maxRounds = 2;
    for (int round = 0; round < maxRounds && needsLayout; ++round) {
        needsLayout = false;
        LayOutTree(object, 0);
        LayOutTree(object, 1);
    }
    needsLayout = false;
}

// ---- detection of changes ----

namespace {
// Two hash values (FNV) for all active objects on a canvas. They reveal changes that no component has reported to the canvas.
struct TreeHash {
    static constexpr uint64_t start = 14695981039346656037u, prime = 1099511628211u;
    uint64_t hierarchy = start, poses = start;

    void Add(const SceneObject& object) {
        AddToHierarchy(object);
        poses = (poses ^ object.transform.PoseVersion()) * prime;
        for (const SceneObject* child : object.Children()) {
            if (!child->IsActiveSelf()) continue;
            if (CanvasOn(*child)) AddToHierarchy(*child); // the other canvas checks its objects itself
            else Add(*child);
        }
        hierarchy += 1; // marks the end of the children, so that moving an object from its parent to its grandparent changes the hash
    }

private:
    void AddToHierarchy(const SceneObject& object) { hierarchy = (hierarchy ^ uint64_t(object.InstanceId())) * prime; }
};
} // namespace

void Canvas::CheckForChanges() {
    TreeHash hash;
    hash.Add(object);
    if (hash.hierarchy != hierarchyHash) needsLayout = needsPainting = true;
    if (hash.poses != poseHash) needsPainting = true;
    hierarchyHash = hash.hierarchy;
    poseHash = hash.poses;
}

// ---- painting ----

// What an object passes on to its children.
struct Canvas::Inherited {
    float alpha = 1;
    bool blocksPointers = true;
    // For graphics that are drawn outside the shape of a UiMask.
    PixelArea clipOutsideMask;
    UiGeometry::Mask modeOutsideMask = UiGeometry::Mask::Outside;

    void Apply(const UiGroup& group) {
        alpha *= group.GetAlpha();
        blocksPointers = blocksPointers && group.BlocksPointers();
    }
};

void Canvas::PaintTree(SceneObject& root, UiPainter& painter, Inherited inherited) {
    const UiMask* mask = nullptr;
    for (const Component* component : root.Components()) {
        if (!component->IsRunning()) continue;
        if (component->Type() == &ComponentTypeOf<UiGroup>()) inherited.Apply(static_cast<const UiGroup&>(*component));
        if (component->Type() == &ComponentTypeOf<UiMask>()) mask = static_cast<const UiMask*>(component);
    }

    painter.state.alpha = inherited.alpha;
    const bool showsGraphics = !mask || mask->showsPicture;
    Graphic* firstGraphic = nullptr;
    for (Component* component : root.Components()) {
        auto* graphic = component->IsRunning() ? dynamic_cast<Graphic*>(component) : nullptr;
        if (!graphic) continue;
        if (!firstGraphic) firstGraphic = graphic;
        graphic->lastCanvas = this;
        if (showsGraphics) PaintGraphic(*graphic, painter, inherited);
        const bool catchesPointers = graphic->catchesPointer && inherited.blocksPointers;
        if (catchesPointers) pointerTargets.push_back({graphic, painter.state.clip});
    }

    if (mask) PaintMaskedChildren(root, *mask, firstGraphic, painter, inherited);
    else PaintChildren(root, painter, inherited);
}

void Canvas::PaintGraphic(Graphic& graphic, UiPainter& painter, const Inherited& inherited) {
    const UiPainter::State previousState = painter.state;
    const bool isInsideMask = painter.state.mask == UiGeometry::Mask::Inside;
    if (graphic.drawsOutsideMask && isInsideMask) {
        painter.state.mask = inherited.modeOutsideMask;
        painter.state.clip = inherited.clipOutsideMask;
    }
    painter.SetTransform(graphic.transform);
    graphic.Paint(painter);
    painter.state = previousState;
}

void Canvas::PaintChildren(SceneObject& parent, UiPainter& painter, const Inherited& inherited) {
    const UiPainter::State stateForChildren = painter.state;
    for (SceneObject* child : parent.Children()) {
        if (!child->IsActive() || CanvasOn(*child)) continue;
        painter.state = stateForChildren;
        PaintTree(*child, painter, inherited);
    }
    painter.state = stateForChildren;
}

// Adds or removes the shape of a graphic in the renderer's mask. The shape itself isn't visible. Returns false if it is empty.
static bool PaintMaskShape(Graphic& shape, UiGeometry::Mask maskMode, UiPainter& painter) {
    painter.state.mask = maskMode;
    painter.state.alpha = 1;
    painter.SetTransform(shape.transform);
    const size_t trianglesBefore = painter.TriangleCount();
    shape.Paint(painter);
    return painter.TriangleCount() > trianglesBefore;
}

void Canvas::PaintMaskedChildren(SceneObject& parent, const UiMask& mask, Graphic* shape, UiPainter& painter, Inherited inherited) {
    const UiPainter::State stateOutside = painter.state;
    const bool followsShape = mask.followsShape && shape;
    if (followsShape) {
        const bool isEmpty = !PaintMaskShape(*shape, UiGeometry::Mask::Draw, painter);
        // An empty mask isn't drawn, so the renderer would treat its children as if they had no mask. Clip away what belongs inside the mask, and draw what
        // belongs outside in the same way as the mask itself.
        if (isEmpty) painter.state.clip.right = painter.state.clip.left;
        inherited.modeOutsideMask = isEmpty ? stateOutside.mask : UiGeometry::Mask::Outside;
        painter.state.mask = UiGeometry::Mask::Inside;
    }
    if (const UiRect* rect = UiRect::On(parent)) {
        const Rect area = rect->ScreenRect();
        painter.state.clip.ShrinkTo(area);
        // Graphics that are only visible outside the shape aren't clipped to the rectangle of the mask.
        if (followsShape) inherited.clipOutsideMask = stateOutside.clip;
        else inherited.clipOutsideMask.ShrinkTo(area);
    }
    PaintChildren(parent, painter, inherited);
    painter.state = stateOutside;
    if (followsShape) {
        PaintMaskShape(*shape, UiGeometry::Mask::Clear, painter);
        painter.state = stateOutside;
    }
}

bool Canvas::UpdateGeometry() {
    CheckForChanges();
    if (needsLayout) {
        LayOutIfChanged();
        CheckForChanges();
        needsLayout = false; // the changes that the layout has made itself don't require another layout
    }
    if (!needsPainting && glyphGeneration == GlyphAtlas::Generation()) return false;

    Inherited inherited;
    for (const SceneObject* ancestor = object.Parent(); ancestor; ancestor = ancestor->Parent())
        if (const UiGroup* group = ancestor->Get<UiGroup>()) inherited.Apply(*group);

    // If the glyph atlas becomes full, it is cleared. The glyphs that were painted before are then wrong, and the canvas must be painted again.
    constexpr int maxAttempts = 3;
    for (int attempt = 0; attempt < maxAttempts; ++attempt) {
        glyphGeneration = GlyphAtlas::Generation();
        pointerTargets.clear();
        needsPainting = false;
        UiPainter painter;
        PaintTree(object, painter, inherited);
        if (painter.needsRepaint) needsPainting = true;
        geometry = painter.Finish();
        if (glyphGeneration == GlyphAtlas::Generation()) break;
    }
    return true;
}

// ---- pointers ----

bool Canvas::PointerTarget::IsAt(Vector2 screenPoint) const {
    if (!clip.Contains(screenPoint) || !graphic || !graphic->IsRunning()) return false;
    const UiRect& rect = graphic->GetUiRect();
    const Vector2 localPoint = rect.ToLocalPoint(screenPoint);
    return rect.LocalRect().Contains(localPoint) && graphic->IsHit(localPoint);
}

Graphic* Canvas::TopGraphicAt(Vector2 screenPoint) const {
    for (auto target = pointerTargets.rbegin(); target != pointerTargets.rend(); ++target)
        if (target->IsAt(screenPoint)) return target->graphic;
    return nullptr;
}

std::vector<Graphic*> Canvas::GraphicsAt(Vector2 screenPoint) const {
    std::vector<Graphic*> graphics;
    for (auto target = pointerTargets.rbegin(); target != pointerTargets.rend(); ++target)
        if (target->IsAt(screenPoint)) graphics.push_back(target->graphic);
    return graphics;
}

} // namespace engine
