#include "engine/ui/Canvas.h"

#include "engine/app/Window.h"
#include "engine/ui/Layout.h"
#include "engine/ui/UiGroup.h"

#include <algorithm>

namespace engine {

static const RegisterComponent<Canvas> canvas("Canvas");

static std::vector<Ref<Canvas>>& ActiveCanvases() {
    static std::vector<Ref<Canvas>> canvases; // as they became active
    return canvases;
}

Canvas* Canvas::Above(const SceneObject& object) {
    for (const SceneObject* place = &object; place; place = place->Parent())
        for (Component* component : place->Components())
            if (component->Type() == &ComponentTypeOf<Canvas>()) return static_cast<Canvas*>(component);
    return nullptr;
}

Canvas* Canvas::Root(const SceneObject& object) {
    Canvas* canvas = Above(object);
    while (canvas && canvas->IsInside()) canvas = Above(*canvas->object.Parent());
    return canvas;
}

std::vector<Canvas*> Canvas::InOrder() {
    std::erase_if(ActiveCanvases(), [](const Ref<Canvas>& canvas) { return !canvas; });
    std::vector<Canvas*> canvases(ActiveCanvases().begin(), ActiveCanvases().end());
    std::stable_sort(canvases.begin(), canvases.end(), [](const Canvas* a, const Canvas* b) { return a->order < b->order; });
    return canvases;
}

void Canvas::SetLift(float pixels) {
    if (lift == pixels) return;
    lift = pixels;
    Fit();
}

bool Canvas::IsInside() const { return object.Parent() && Above(*object.Parent()); }

float Canvas::ScaleFactor() const {
    if (IsInside()) return Above(*object.Parent())->ScaleFactor();
    const float byWidth = float(Window::Width()) / std::max(1.0f, referenceSize.x), byHeight = float(Window::Height()) / std::max(1.0f, referenceSize.y);
    return std::min(byWidth, byHeight);
}

// The one place that would differ for a canvas that hangs in the scene before a camera: it would stand in front of it.
void Canvas::Fit() {
    if (IsInside()) return;
    const Vector2 window{float(std::max(1, Window::Width())), float(std::max(1, Window::Height()))};
    const float scale = ScaleFactor();
    UiRect* rect = UiRect::On(object);
    if (!rect) rect = &object.Add<UiRect>();
    transform.SetPose({window.x / 2, window.y / 2 + lift, 0}, {});
    transform.SetLocalScale(scale);
    rect->SetPivot({0.5f, 0.5f});
    rect->SetSize(window / scale);
    MarkLayoutChanged();
    MarkChanged();
}

void Canvas::Activated() {
    Fit();
    ActiveCanvases().push_back(this);
    Window::sizeChanged.Add(this, &Canvas::Fit);
    needsPicture = needsLayout = true;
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

static bool HasCanvas(const SceneObject& object) {
    return std::any_of(object.Components().begin(), object.Components().end(),
                       [](const Component* component) { return component->Type() == &ComponentTypeOf<Canvas>(); });
}

static void LayOutTree(SceneObject& object, int axis) {
    for (Component* component : object.Components())
        if (component->IsRunning())
            if (auto* part = dynamic_cast<LayoutPart*>(component)) part->LayOut(axis);
    for (SceneObject* child : object.Children())
        if (child->IsActiveSelf() && !HasCanvas(*child)) LayOutTree(*child, axis);
}

void Canvas::LayOut() {
    // A second round settles sizes that depended on one another.
    for (int round = 0; round < 2 && needsLayout; ++round) {
        needsLayout = false;
        LayOutTree(object, 0);
        LayOutTree(object, 1);
    }
    needsLayout = false;
}

// ---- drawing ----

static void AddToSignatures(const SceneObject& object, uint64_t& structure, uint64_t& poses) {
    constexpr uint64_t prime = 1099511628211u;
    structure = (structure ^ uint64_t(object.InstanceId())) * prime;
    poses = (poses ^ object.transform.PoseVersion()) * prime;
    for (const SceneObject* child : object.Children()) {
        if (!child->IsActiveSelf()) continue;
        if (HasCanvas(*child)) structure = (structure ^ uint64_t(child->InstanceId())) * prime; // it looks after itself
        else AddToSignatures(*child, structure, poses);
    }
    structure += 1; // the end of the children
}

void Canvas::UpdateSignatures() {
    uint64_t newStructure = 14695981039346656037u, newPoses = newStructure;
    AddToSignatures(object, newStructure, newPoses);
    if (newStructure != structure) needsLayout = needsPicture = true;
    if (newPoses != poses) needsPicture = true;
    structure = newStructure;
    poses = newPoses;
}

struct Canvas::Inherited {
    float alpha = 1;
    bool blocksPointers = true;
    float clipAroundMask[4] = {-1e9f, -1e9f, 1e9f, 1e9f}; // for what is drawn outside the shape of a mask
};

static void CutTo(const Rect& box, float* clip) {
    clip[0] = std::max(clip[0], box.x);
    clip[1] = std::max(clip[1], box.y);
    clip[2] = std::min(clip[2], box.x + box.width);
    clip[3] = std::min(clip[3], box.y + box.height);
}

void Canvas::Paint(SceneObject& place, UiPainter& painter, Inherited inherited) {
    const UiMask* mask = nullptr;
    for (Component* component : place.Components()) {
        if (!component->IsRunning()) continue;
        if (component->Type() == &ComponentTypeOf<UiGroup>()) {
            const auto& group = static_cast<const UiGroup&>(*component);
            inherited.alpha *= group.GetAlpha();
            inherited.blocksPointers = inherited.blocksPointers && group.BlocksPointers();
        } else if (component->Type() == &ComponentTypeOf<UiMask>()) {
            mask = static_cast<const UiMask*>(component);
        }
    }

    painter.state.alpha = inherited.alpha;
    Graphic* shape = nullptr;
    for (Component* component : place.Components()) {
        auto* graphic = component->IsRunning() ? dynamic_cast<Graphic*>(component) : nullptr;
        if (!graphic) continue;
        if (!shape) shape = graphic;
        graphic->shownOn = this;
        if (!mask || mask->showsPicture) {
            const UiPainter::State around = painter.state;
            if (graphic->drawsOutsideMask && around.mask == UiPicture::Mask::Inside) {
                painter.state.mask = UiPicture::Mask::Outside;
                std::copy(std::begin(inherited.clipAroundMask), std::end(inherited.clipAroundMask), painter.state.clip);
            }
            painter.SetPlace(place.transform);
            graphic->Paint(painter);
            painter.state = around;
        }
        if (graphic->catchesPointer && inherited.blocksPointers) {
            Target target{graphic, {}};
            std::copy(std::begin(painter.state.clip), std::end(painter.state.clip), target.clip);
            targets.push_back(target);
        }
    }

    const UiPainter::State outside = painter.state;
    const bool hasShape = mask && mask->followsShape && shape;
    const auto paintShape = [&](UiPicture::Mask use) {
        painter.state.mask = use;
        painter.state.alpha = 1;
        painter.SetPlace(place.transform);
        shape->Paint(painter);
    };
    if (hasShape) {
        paintShape(UiPicture::Mask::Draw);
        painter.state.mask = UiPicture::Mask::Inside;
    }
    const UiRect* rect = mask ? UiRect::On(place) : nullptr;
    if (rect) {
        const Rect box = rect->ScreenRect();
        if (hasShape) std::copy(std::begin(outside.clip), std::end(outside.clip), inherited.clipAroundMask);
        else CutTo(box, inherited.clipAroundMask);
        CutTo(box, painter.state.clip);
    }
    const UiPainter::State inside = painter.state;
    for (SceneObject* child : place.Children()) {
        if (!child->IsActive() || HasCanvas(*child)) continue;
        painter.state = inside;
        Paint(*child, painter, inherited);
    }
    painter.state = outside;
    if (hasShape) {
        paintShape(UiPicture::Mask::Clear);
        painter.state = outside;
    }
}

bool Canvas::Refresh() {
    UpdateSignatures();
    if (needsLayout) {
        LayOut();
        UpdateSignatures();
        needsLayout = false;
    }
    if (!needsPicture && glyphGeneration == GlyphAtlas::Generation()) return false;

    Inherited inherited;
    for (const SceneObject* above = object.Parent(); above; above = above->Parent())
        if (const UiGroup* group = above->Get<UiGroup>()) {
            inherited.alpha *= group->GetAlpha();
            inherited.blocksPointers = inherited.blocksPointers && group->BlocksPointers();
        }
    // Glyphs move when their atlas grows in the middle of it; the next attempt has all it needs.
    for (int attempt = 0; attempt < 3; ++attempt) {
        glyphGeneration = GlyphAtlas::Generation();
        targets.clear();
        UiPainter painter;
        needsPicture = false;
        Paint(object, painter, inherited);
        needsPicture = needsPicture || painter.wantsAnotherPass;
        picture = painter.Finish();
        if (glyphGeneration == GlyphAtlas::Generation()) break;
    }
    return true;
}

bool Canvas::Target::IsAt(Vector2 point) const {
    if (point.x < clip[0] || point.y < clip[1] || point.x >= clip[2] || point.y >= clip[3]) return false;
    if (!graphic || !graphic->IsRunning()) return false;
    const Vector2 local = graphic->GetUiRect().ToLocalPoint(point);
    return graphic->GetUiRect().LocalRect().Contains(local) && graphic->IsHit(local);
}

Graphic* Canvas::Hit(Vector2 point) const {
    const auto hit = std::find_if(targets.rbegin(), targets.rend(), [&](const Target& target) { return target.IsAt(point); });
    return hit == targets.rend() ? nullptr : hit->graphic.Get();
}

std::vector<Graphic*> Canvas::Hits(Vector2 point) const {
    std::vector<Graphic*> hits;
    for (auto target = targets.rbegin(); target != targets.rend(); ++target)
        if (target->IsAt(point)) hits.push_back(target->graphic);
    return hits;
}

} // namespace engine
