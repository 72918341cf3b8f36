#include "engine/ui/Ui.h"

#include "engine/app/Window.h"
#include "engine/device/ScreenKeyboard.h"
#include "engine/input/Input.h"
#include "engine/render/Renderer.h"
#include "engine/time/Time.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/DropDown.h"
#include "engine/ui/InputField.h"

#include <algorithm>
#include <cmath>

namespace engine {

float Ui::dragDistance = 0.012f;
bool Ui::takesSeveralTouches = true;

namespace {

constexpr double followSeconds = 3;   // after a tap: what comes there is new; some screens take a second to go
constexpr double noticeSeconds = 0.6; // nobody sees, chooses and taps faster
constexpr double tapSeconds = 0.5;    // at most, from one tap to the next
constexpr double stopSeconds = 1;     // whoever still taps then does mean it
constexpr float tapDistance = 0.15f;  // of the window's height; fingers don't hit the same place twice

struct Pointer {
    PointerEvent event;
    bool isDown = false;
    bool isDragging = false;
    std::vector<Ref<SceneObject>> entered; // from the one hit upwards
    Ref<SceneObject> clickTarget, dragTarget;

    // Whoever taps on means what he tapped first, not what has come to lie there since.
    Ref<SceneObject> tapped, nowThere;            // what takes clicks where it went down: then, and now
    double tappedAt = -followSeconds, cameAt = 0; // real time
};

struct UiState {
    std::vector<Pointer> pointers;
    Ref<SceneObject> selected;
    std::vector<Ref<Canvas>> drawn; // by layer
    Ref<Canvas> lifted;             // clear of a keyboard on the screen
    bool isListening = false;
    bool isClicking = false;
};
UiState& State() {
    static UiState state;
    return state;
}

// Calls all running components of the kind on one object.
template <class Listener, class Action> bool Tell(SceneObject* object, Action action) {
    if (!object) return false;
    bool isHeard = false;
    const std::vector<Ref<Component>> components(object->Components().begin(), object->Components().end());
    for (const Ref<Component>& component : components) {
        auto* listener = component && component->IsRunning() ? dynamic_cast<Listener*>(component.Get()) : nullptr;
        if (!listener) continue;
        isHeard = true;
        action(*listener);
    }
    return isHeard;
}

template <class Listener, class Action> void TellClick(SceneObject* object, Action action) {
    State().isClicking = true;
    Tell<Listener>(object, action);
    State().isClicking = false;
}

template <class Listener> SceneObject* FindListener(SceneObject* object) {
    for (; object; object = object->Parent())
        for (Component* component : object->Components())
            if (component->IsRunning() && dynamic_cast<Listener*>(component)) return object;
    return nullptr;
}

void Hover(Pointer& pointer, SceneObject* hit) {
    std::vector<Ref<SceneObject>> now;
    for (SceneObject* object = hit; object; object = object->Parent()) now.push_back(object);
    const auto isIn = [](const std::vector<Ref<SceneObject>>& list, const SceneObject* object) {
        return std::any_of(list.begin(), list.end(), [&](const Ref<SceneObject>& entry) { return entry == object; });
    };
    const std::vector<Ref<SceneObject>> before = std::exchange(pointer.entered, now);
    for (const Ref<SceneObject>& object : before)
        if (object && !isIn(now, object)) Tell<HoverListener>(object, [&](HoverListener& listener) { listener.OnPointerExit(pointer.event); });
    for (auto object = now.rbegin(); object != now.rend(); ++object)
        if (*object && !isIn(before, *object)) Tell<HoverListener>(*object, [&](HoverListener& listener) { listener.OnPointerEnter(pointer.event); });
}

void MoveTo(Pointer& pointer, Vector2 position) {
    PointerEvent& event = pointer.event;
    const Vector2 before = std::exchange(event.position, position);
    event.delta = position - before;
    SceneObject* hit = Ui::ObjectAt(position);
    const bool isElsewhere = hit != event.target;
    event.target = hit;
    event.isResting = isElsewhere && pointer.isDown && !pointer.isDragging && Ui::ObjectAt(before) == hit;
    Hover(pointer, hit);
}

SceneObject* FindSelectable(SceneObject* object) {
    for (; object; object = object->Parent())
        for (Component* component : object->Components())
            if (const auto* listener = dynamic_cast<SelectionListener*>(component); listener && component->IsRunning() && listener->IsSelectable())
                return object;
    return nullptr;
}

SceneObject* ClickTargetAt(Vector2 position) { return FindListener<ClickListener>(Ui::ObjectAt(position)); }

void FollowTaps() {
    const double now = Time::RealNow();
    for (Pointer& pointer : State().pointers) {
        if (now - pointer.tappedAt >= followSeconds) continue;
        SceneObject* there = ClickTargetAt(pointer.event.startPosition);
        if (pointer.nowThere == there) continue;
        pointer.nowThere = there;
        pointer.cameAt = now;
    }
}

bool LeadsBack(const SceneObject* target) {
    const Button* button = target ? target->Get<Button>() : nullptr;
    return button && button->leadsBack;
}

// Who taps there, while this target came only afterwards.
const Pointer* TapsBefore(const SceneObject* target, Vector2 position) {
    const auto found = std::ranges::find_if(State().pointers, [=](const Pointer& pointer) {
        const double pause = Time::RealNow() - pointer.tappedAt, age = Time::RealNow() - pointer.cameAt;
        return age < (pause < tapSeconds ? stopSeconds : noticeSeconds) && pointer.nowThere != pointer.tapped && pointer.tapped != target &&
               !(LeadsBack(pointer.tapped) && LeadsBack(target)) && Distance(position, pointer.event.startPosition) < tapDistance * float(Window::Height());
    });
    return found != State().pointers.end() ? &*found : nullptr;
}

void Press(Pointer& pointer) {
    PointerEvent& event = pointer.event;
    SceneObject* hit = event.target;
    pointer.clickTarget = pointer.tapped = pointer.nowThere = FindListener<ClickListener>(hit);
    const Pointer* before = TapsBefore(pointer.clickTarget, event.position);
    if (before) {
        pointer.tapped = before->tapped;
        pointer.cameAt = before->cameAt;
    }
    pointer.tappedAt = Time::RealNow();
    pointer.isDown = true;
    pointer.isDragging = false;
    event.startPosition = event.position;
    event.delta = {};
    event.dragged = nullptr;
    event.isSpent = DropDown::CloseOutside(hit) || before;
    pointer.dragTarget = FindListener<DragListener>(hit);
    Tell<DragListener>(pointer.dragTarget, [&](DragListener& listener) { listener.OnDragPossible(event); });
    event.pressed = FindListener<PressListener>(hit);
    if (event.isSpent && pointer.clickTarget) pointer.clickTarget = event.pressed = hit = nullptr;
    Ui::Select(FindSelectable(hit));
    Tell<PressListener>(event.pressed, [&](PressListener& listener) { listener.OnPointerDown(event); });
}

void EndPress(Pointer& pointer) {
    const Ref<SceneObject> pressed = pointer.event.pressed;
    Tell<PressListener>(pressed, [&](PressListener& listener) { listener.OnPointerUp(pointer.event); });
    pointer.event.pressed = nullptr;
}

bool IsDraggedByAnother(const Pointer& pointer) {
    return std::ranges::any_of(State().pointers, [&](const Pointer& other) {
        return other.event.id != pointer.event.id && other.isDragging && other.dragTarget == pointer.dragTarget;
    });
}

void Drag(Pointer& pointer) {
    if (!pointer.dragTarget) return;
    PointerEvent& event = pointer.event;
    if (!pointer.isDragging) {
        bool dragsAtOnce = false;
        Tell<DragListener>(pointer.dragTarget, [&](DragListener& listener) { dragsAtOnce = dragsAtOnce || listener.DragsAtOnce(); });
        if (!dragsAtOnce && Distance(event.position, event.startPosition) < Ui::dragDistance * float(Window::Height())) return;
        // What was pressed inside a list that now scrolls is let go without a click.
        if (pointer.clickTarget != pointer.dragTarget.Get()) pointer.clickTarget = nullptr;
        if (event.pressed && event.pressed != pointer.dragTarget.Get()) EndPress(pointer);
        if (IsDraggedByAnother(pointer)) {
            event.startPosition = event.position; // from where it goes on when that one is lifted
            return;
        }
        pointer.isDragging = true;
        event.dragged = pointer.dragTarget;
        Tell<DragListener>(pointer.dragTarget, [&](DragListener& listener) { listener.OnBeginDrag(event); });
    }
    if (event.delta != Vector2{}) Tell<DragListener>(pointer.dragTarget, [&](DragListener& listener) { listener.OnDrag(event); });
}

void Release(Pointer& pointer, bool isCancelled) {
    PointerEvent& event = pointer.event;
    const Ref<SceneObject> clicked = pointer.clickTarget;
    pointer.tappedAt = pointer.isDragging ? -followSeconds : Time::RealNow();
    pointer.isDown = false;
    EndPress(pointer);
    if (!isCancelled && clicked && FindListener<ClickListener>(event.target) == clicked.Get())
        TellClick<ClickListener>(clicked, [&](ClickListener& listener) { listener.OnPointerClick(event); });
    if (pointer.isDragging) Tell<DragListener>(pointer.dragTarget, [&](DragListener& listener) { listener.OnEndDrag(event); });
    pointer.isDragging = false;
    pointer.clickTarget = pointer.dragTarget = event.dragged = nullptr;
}

Pointer& FindPointer(int id) {
    for (Pointer& pointer : State().pointers)
        if (pointer.event.id == id) return pointer;
    Pointer pointer;
    pointer.event.id = id;
    State().pointers.push_back(pointer);
    return State().pointers.back();
}

void FollowTouch(const Touch& touch) {
    // Kept by value: a listener may call for another update of the pointers.
    Pointer pointer = FindPointer(touch.id);
    if (touch.phase == Touch::Phase::Began) {
        if (!Ui::takesSeveralTouches && std::ranges::any_of(State().pointers, &Pointer::isDown)) return;
        pointer.event.position = touch.position;
        MoveTo(pointer, touch.position);
        Press(pointer);
    } else if (pointer.isDown) {
        MoveTo(pointer, touch.position);
        Drag(pointer);
        const bool isCancelled = touch.phase == Touch::Phase::Cancelled;
        if (isCancelled || touch.phase == Touch::Phase::Ended) {
            Release(pointer, isCancelled);
            if (touch.id != 0 || !Input::HasMouse()) Hover(pointer, nullptr);
        }
    }
    FindPointer(touch.id) = pointer;
}

void TakeKey(const KeyPress& key) {
    if (!key.isDown || key.isRepeat || (key.key != "enter" && key.key != "numpadEnter")) return;
    SceneObject* selected = State().selected;
    if (selected && selected->Get<SubmitListener>() && !Ui::Submit(*selected)) Ui::Select(nullptr);
}

// As little as it takes, and not so far that an end of the interface shows above the keyboard or the field leaves.
float LiftFor(const UiRect& field, const Canvas& canvas, float covered) {
    const float height = float(Window::Height()), gap = 0.02f * height;
    const Rect place = field.ScreenRect();
    const float bottom = place.y - canvas.Lift(), top = bottom + place.height;
    return std::max(0.0f, std::min({covered + gap - bottom, covered, height - top}));
}

void KeepFieldClearOfKeyboard() {
    if (!Input::Touches().empty()) return; // the finger would miss what it is about to press
    SceneObject* selected = State().selected;
    const UiRect* field = selected && selected->Get<InputField>() ? UiRect::On(*selected) : nullptr;
    const float covered = ScreenKeyboard::CoveredHeight();
    Canvas* canvas = field && covered > 0 ? Canvas::Root(*selected) : nullptr;
    Ref<Canvas>& lifted = State().lifted;
    if (lifted && lifted != canvas) lifted->SetLift(0);
    lifted = canvas;
    if (!canvas) return;
    const float lift = LiftFor(*field, *canvas, covered);
    if (std::abs(lift - canvas->Lift()) > 0.5f) canvas->SetLift(lift); // not for what rounding changes
}

} // namespace

void Ui::Update() {
    if (!State().isListening) {
        State().isListening = true;
        Input::keyChanged.Add(TakeKey);
    }
    FollowTaps();
    const std::vector<Touch> touches = Input::Touches();
    bool isMouseHeld = false;
    for (const Touch& touch : touches) {
        isMouseHeld = isMouseHeld || touch.id == 0;
        FollowTouch(touch);
    }
    if (!Input::HasMouse()) return;
    if (!isMouseHeld) {
        Pointer mouse = FindPointer(0);
        MoveTo(mouse, Input::MousePosition());
        FindPointer(0) = mouse;
    }
    if (const Vector2 wheel = Input::MouseWheel(); wheel != Vector2{}) {
        PointerEvent event = FindPointer(0).event;
        event.wheel = wheel;
        Tell<WheelListener>(FindListener<WheelListener>(event.target), [&](WheelListener& listener) { listener.OnScroll(event); });
    }
}

void Ui::Draw() {
    KeepFieldClearOfKeyboard();
    const std::vector<Canvas*> canvases = Canvas::InOrder();
    std::vector<Ref<Canvas>>& drawn = State().drawn;
    for (size_t layer = 0; layer < std::max(canvases.size(), drawn.size()); ++layer) {
        if (layer >= canvases.size()) {
            Renderer::SetUiPicture(int(layer), {});
            continue;
        }
        Canvas& canvas = *canvases[layer];
        if (layer >= drawn.size() || drawn[layer] != &canvas) canvas.MarkChanged();
        if (canvas.Refresh()) Renderer::SetUiPicture(int(layer), std::move(canvas.picture));
    }
    drawn.assign(canvases.begin(), canvases.end());
}

void Ui::Reset() { State().pointers.clear(); }

void Ui::LayOutNow(SceneObject& object) {
    if (Canvas* canvas = Canvas::Above(object)) {
        canvas->MarkLayoutChanged();
        canvas->LayOut();
    }
}

SceneObject* Ui::ObjectAt(Vector2 screenPoint) {
    const std::vector<Canvas*> canvases = Canvas::InOrder();
    for (auto canvas = canvases.rbegin(); canvas != canvases.rend(); ++canvas)
        if (const Graphic* graphic = (*canvas)->Hit(screenPoint)) return &graphic->object;
    return nullptr;
}

std::vector<SceneObject*> Ui::ObjectsAt(Vector2 screenPoint) {
    std::vector<SceneObject*> objects;
    const std::vector<Canvas*> canvases = Canvas::InOrder();
    for (auto canvas = canvases.rbegin(); canvas != canvases.rend(); ++canvas)
        for (const Graphic* graphic : (*canvas)->Hits(screenPoint)) objects.push_back(&graphic->object);
    return objects;
}

bool Ui::IsNewAt(Vector2 screenPoint) {
    const SceneObject* target = ClickTargetAt(screenPoint);
    return target && TapsBefore(target, screenPoint);
}

bool Ui::IsPointerOver(int id) {
    const auto found = std::find_if(State().pointers.begin(), State().pointers.end(), [&](const Pointer& pointer) { return pointer.event.id == id; });
    return found != State().pointers.end() && !found->entered.empty();
}

bool Ui::IsPointerOver() {
    return std::any_of(State().pointers.begin(), State().pointers.end(), [](const Pointer& pointer) { return !pointer.entered.empty(); });
}

bool Ui::IsClicking() { return State().isClicking; }

bool Ui::Submit(SceneObject& object) {
    const UiRect* rect = UiRect::On(object);
    if (!rect || ClickTargetAt(rect->ScreenRect().Centre()) != &object) return false;
    TellClick<SubmitListener>(&object, [](SubmitListener& listener) { listener.OnSubmit(); });
    return true;
}

SceneObject* Ui::Selected() { return State().selected; }

void Ui::Select(SceneObject* object) {
    Ref<SceneObject>& selected = State().selected;
    if (selected == object) return;
    const Ref<SceneObject> before = std::exchange(selected, object);
    Tell<SelectionListener>(before, [](SelectionListener& listener) { listener.OnDeselect(); });
    if (selected == object) Tell<SelectionListener>(object, [](SelectionListener& listener) { listener.OnSelect(); });
}

} // namespace engine
