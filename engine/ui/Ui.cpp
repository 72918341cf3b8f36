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

float Ui::dragThreshold = 0.012f;
bool Ui::allowsMultiTouch = true;

namespace {

// When a new object appears under a finger that keeps tapping, the player still means the object that was there before.
// These values decide which taps are ignored for that reason.
constexpr double watchSeconds = 3;         // how long a tapped position is watched for a new object; some screens take a second to close
constexpr double reactionSeconds = 0.6;    // a player needs at least this long to notice a new object and tap it
constexpr double maxTapInterval = 0.5;     // seconds between two taps of the same series
constexpr double ignoredSeriesSeconds = 1; // a new object ignores a series of taps for this long; after that, the player must mean it
constexpr float maxTapDistance = 0.15f;    // taps farther apart belong to different series; a fraction of the window's height

struct Pointer {
    PointerEvent event;
    bool isDown = false;
    bool isDragging = false;
    std::vector<Ref<SceneObject>> hovered; // the object under the pointer, followed by all its parents
    Ref<SceneObject> clickTarget, dragTarget;

    Ref<SceneObject> tappedTarget;                              // the click target of the last tap, or of the first tap in a series
    Ref<SceneObject> currentTarget;                             // the click target that is now at the position of the last tap
    double lastTapTime = -watchSeconds, currentTargetSince = 0; // real time
};

struct UiState {
    std::vector<Pointer> pointers;
    Ref<SceneObject> selected;
    Ref<SceneObject> lastClicked;           // the control that last accepted a click by mouse or touch
    double lastClickTime = 0;               // real time
    std::vector<Ref<Canvas>> drawnCanvases; // the canvases drawn in the last frame, by layer
    Ref<Canvas> liftedCanvas;               // moved up so that an on-screen keyboard doesn't cover the selected input field
    bool isListeningToKeys = false;
    bool isHandlingClick = false;
};
UiState& State() {
    static UiState state;
    return state;
}

// Calls `action` for each running component of type Listener on the object. Returns false if there is none.
template <class Listener, class Action> bool Notify(SceneObject* object, Action action) {
    if (!object) return false;
    bool hasListener = false;
    const std::vector<Ref<Component>> components(object->Components().begin(), object->Components().end());
    for (const Ref<Component>& component : components) {
        auto* listener = component && component->IsRunning() ? dynamic_cast<Listener*>(component.Get()) : nullptr;
        if (!listener) continue;
        hasListener = true;
        action(*listener);
    }
    return hasListener;
}

template <class Listener, class Action> void NotifyOfClick(SceneObject* object, Action action) {
    State().isHandlingClick = true;
    Notify<Listener>(object, action);
    State().isHandlingClick = false;
}

// Returns the object itself or its nearest parent that has a running component of type Listener.
template <class Listener> SceneObject* FindObjectWith(SceneObject* object) {
    for (; object; object = object->Parent())
        for (Component* component : object->Components())
            if (component->IsRunning() && dynamic_cast<Listener*>(component)) return object;
    return nullptr;
}

void UpdateHover(Pointer& pointer, SceneObject* hit) {
    std::vector<Ref<SceneObject>> hovered;
    for (SceneObject* object = hit; object; object = object->Parent()) hovered.push_back(object);
    const auto contains = [](const std::vector<Ref<SceneObject>>& list, const SceneObject* object) {
        return std::any_of(list.begin(), list.end(), [&](const Ref<SceneObject>& entry) { return entry == object; });
    };
    const std::vector<Ref<SceneObject>> previouslyHovered = std::exchange(pointer.hovered, hovered);
    for (const Ref<SceneObject>& object : previouslyHovered)
        if (object && !contains(hovered, object)) Notify<HoverListener>(object, [&](HoverListener& listener) { listener.OnPointerExit(pointer.event); });
    for (auto object = hovered.rbegin(); object != hovered.rend(); ++object)
        if (*object && !contains(previouslyHovered, *object))
            Notify<HoverListener>(*object, [&](HoverListener& listener) { listener.OnPointerEnter(pointer.event); });
}

void MovePointer(Pointer& pointer, Vector2 position) {
    PointerEvent& event = pointer.event;
    const Vector2 previousPosition = std::exchange(event.position, position);
    event.delta = position - previousPosition;
    SceneObject* hit = Ui::ObjectAt(position);
    const bool hasNewTarget = hit != event.target;
    event.target = hit;
    event.isResting = hasNewTarget && pointer.isDown && !pointer.isDragging && Ui::ObjectAt(previousPosition) == hit;
    UpdateHover(pointer, hit);
}

SceneObject* FindSelectableObject(SceneObject* object) {
    for (; object; object = object->Parent())
        for (Component* component : object->Components())
            if (const auto* listener = dynamic_cast<SelectionListener*>(component); listener && component->IsRunning() && listener->IsSelectable())
                return object;
    return nullptr;
}

SceneObject* ClickTargetAt(Vector2 position) { return FindObjectWith<ClickListener>(Ui::ObjectAt(position)); }

// Records when a new click target appears at a position that was tapped recently.
void WatchTappedPositions() {
    const double now = Time::RealNow();
    for (Pointer& pointer : State().pointers) {
        if (now - pointer.lastTapTime >= watchSeconds) continue;
        SceneObject* target = ClickTargetAt(pointer.event.startPosition);
        if (pointer.currentTarget == target) continue;
        pointer.currentTarget = target;
        pointer.currentTargetSince = now;
    }
}

bool TakesQuickTaps(const SceneObject* object) {
    const Button* button = object ? object->Get<Button>() : nullptr;
    return button && button->takesQuickTaps;
}

// Finds a pointer that tapped near this position just before `target` appeared there. A tap on `target` is then probably meant
// for the previous object. Null if there is no such pointer.
const Pointer* FindTapOnPreviousTarget(const SceneObject* target, Vector2 position) {
    const auto found = std::ranges::find_if(State().pointers, [=](const Pointer& pointer) {
        const double sinceTap = Time::RealNow() - pointer.lastTapTime, sinceChange = Time::RealNow() - pointer.currentTargetSince;
        return sinceChange < (sinceTap < maxTapInterval ? ignoredSeriesSeconds : reactionSeconds) && pointer.currentTarget != pointer.tappedTarget &&
               pointer.tappedTarget != target && !(TakesQuickTaps(pointer.tappedTarget) && TakesQuickTaps(target)) &&
               Distance(position, pointer.event.startPosition) < maxTapDistance * float(Window::Height());
    });
    return found != State().pointers.end() ? &*found : nullptr;
}

void RememberClick(SceneObject& clicked) {
    const Selectable* control = clicked.Get<Selectable>();
    if (!control || !control->TakesInput()) return;
    State().lastClicked = &clicked;
    State().lastClickTime = Time::RealNow();
}

// Returns true for the second click of a double click. It must be ignored, because the first click may have changed what the
// control does.
bool IsDoubleClick(const SceneObject* clicked) {
    return clicked && State().lastClicked == clicked && !TakesQuickTaps(clicked) && Time::RealNow() - State().lastClickTime < maxTapInterval;
}

void BeginPress(Pointer& pointer) {
    PointerEvent& event = pointer.event;
    SceneObject* hit = event.target;
    pointer.clickTarget = pointer.tappedTarget = pointer.currentTarget = FindObjectWith<ClickListener>(hit);
    const Pointer* earlierTap = FindTapOnPreviousTarget(pointer.clickTarget, event.position);
    if (earlierTap) {
        pointer.tappedTarget = earlierTap->tappedTarget;
        pointer.currentTargetSince = earlierTap->currentTargetSince;
    }
    pointer.lastTapTime = Time::RealNow();
    pointer.isDown = true;
    pointer.isDragging = false;
    event.startPosition = event.position;
    event.delta = {};
    event.dragged = nullptr;
    event.isSpent = DropDown::CloseOutside(hit) || earlierTap;
    pointer.dragTarget = FindObjectWith<DragListener>(hit);
    Notify<DragListener>(pointer.dragTarget, [&](DragListener& listener) { listener.OnDragPossible(event); });
    event.pressed = FindObjectWith<PressListener>(hit);
    if (event.isSpent && pointer.clickTarget) pointer.clickTarget = event.pressed = hit = nullptr;
    if (IsDoubleClick(pointer.clickTarget)) pointer.clickTarget = nullptr; // the control still shows the press
    Ui::Select(FindSelectableObject(hit));
    Notify<PressListener>(event.pressed, [&](PressListener& listener) { listener.OnPointerDown(event); });
}

void EndPress(Pointer& pointer) {
    const Ref<SceneObject> pressed = pointer.event.pressed;
    Notify<PressListener>(pressed, [&](PressListener& listener) { listener.OnPointerUp(pointer.event); });
    pointer.event.pressed = nullptr;
}

bool IsDraggedByOtherPointer(const Pointer& pointer) {
    return std::ranges::any_of(State().pointers, [&](const Pointer& other) {
        return other.event.id != pointer.event.id && other.isDragging && other.dragTarget == pointer.dragTarget;
    });
}

void UpdateDrag(Pointer& pointer) {
    if (!pointer.dragTarget) return;
    PointerEvent& event = pointer.event;
    if (!pointer.isDragging) {
        bool dragsAtOnce = false;
        Notify<DragListener>(pointer.dragTarget, [&](DragListener& listener) { dragsAtOnce = dragsAtOnce || listener.DragsAtOnce(); });
        if (!dragsAtOnce && Distance(event.position, event.startPosition) < Ui::dragThreshold * float(Window::Height())) return;
        // When a list is dragged by one of its buttons, the button is released without a click.
        if (pointer.clickTarget != pointer.dragTarget.Get()) pointer.clickTarget = nullptr;
        if (event.pressed && event.pressed != pointer.dragTarget.Get()) EndPress(pointer);
        if (IsDraggedByOtherPointer(pointer)) {
            event.startPosition = event.position; // once the other pointer is released, this one drags on from here
            return;
        }
        pointer.isDragging = true;
        event.dragged = pointer.dragTarget;
        Notify<DragListener>(pointer.dragTarget, [&](DragListener& listener) { listener.OnBeginDrag(event); });
    }
    if (event.delta != Vector2{}) Notify<DragListener>(pointer.dragTarget, [&](DragListener& listener) { listener.OnDrag(event); });
}

void ReleasePointer(Pointer& pointer, bool isCancelled) {
    PointerEvent& event = pointer.event;
    const Ref<SceneObject> clicked = pointer.clickTarget;
    pointer.lastTapTime = pointer.isDragging ? -watchSeconds : Time::RealNow(); // the end of a drag doesn't count as a tap
    pointer.isDown = false;
    EndPress(pointer);
    if (!isCancelled && clicked && FindObjectWith<ClickListener>(event.target) == clicked.Get()) {
        RememberClick(*clicked);
        NotifyOfClick<ClickListener>(clicked, [&](ClickListener& listener) { listener.OnPointerClick(event); });
    }
    if (pointer.isDragging) Notify<DragListener>(pointer.dragTarget, [&](DragListener& listener) { listener.OnEndDrag(event); });
    pointer.isDragging = false;
    pointer.clickTarget = pointer.dragTarget = event.dragged = nullptr;
}

Pointer& FindOrAddPointer(int id) {
    for (Pointer& pointer : State().pointers)
        if (pointer.event.id == id) return pointer;
    Pointer pointer;
    pointer.event.id = id;
    State().pointers.push_back(pointer);
    return State().pointers.back();
}

void HandleTouch(const Touch& touch) {
    // Works on a copy, because a listener may cause the list of pointers to change.
    Pointer pointer = FindOrAddPointer(touch.id);
    if (touch.phase == Touch::Phase::Began) {
        if (!Ui::allowsMultiTouch && std::ranges::any_of(State().pointers, &Pointer::isDown)) return;
        pointer.event.position = touch.position;
        MovePointer(pointer, touch.position);
        BeginPress(pointer);
    } else if (pointer.isDown) {
        MovePointer(pointer, touch.position);
        UpdateDrag(pointer);
        const bool isCancelled = touch.phase == Touch::Phase::Cancelled;
        if (isCancelled || touch.phase == Touch::Phase::Ended) {
            ReleasePointer(pointer, isCancelled);
            if (touch.id != 0 || !Input::HasMouse()) UpdateHover(pointer, nullptr);
        }
    }
    FindOrAddPointer(touch.id) = pointer;
}

void HandleKey(const KeyPress& key) {
    if (!key.isDown || key.isRepeat || (key.key != "enter" && key.key != "numpadEnter")) return;
    SceneObject* selected = State().selected;
    if (selected && selected->Get<SubmitListener>() && !Ui::Submit(*selected)) Ui::Select(nullptr);
}

// Returns how many pixels the canvas must move up so that an on-screen keyboard doesn't cover the field. The canvas never
// moves up by more than the keyboard's height, which would show its lower end, nor so far that the field leaves the window.
float LiftToShow(const UiRect& field, const Canvas& canvas, float keyboardHeight) {
    const float windowHeight = float(Window::Height()), gap = 0.02f * windowHeight;
    const Rect fieldRect = field.ScreenRect();
    const float bottom = fieldRect.y - canvas.Lift(), top = bottom + fieldRect.height;
    return std::max(0.0f, std::min({keyboardHeight + gap - bottom, keyboardHeight, windowHeight - top}));
}

void KeepFieldAboveKeyboard() {
    if (!Input::Touches().empty()) return; // don't move anything while the player is touching the screen: they would miss it
    SceneObject* selected = State().selected;
    const UiRect* field = selected && selected->Get<InputField>() ? UiRect::On(*selected) : nullptr;
    const float keyboardHeight = ScreenKeyboard::CoveredHeight();
    Canvas* canvas = field && keyboardHeight > 0 ? Canvas::Root(*selected) : nullptr;
    Ref<Canvas>& liftedCanvas = State().liftedCanvas;
    if (liftedCanvas && liftedCanvas != canvas) liftedCanvas->SetLift(0);
    liftedCanvas = canvas;
    if (!canvas) return;
    const float lift = LiftToShow(*field, *canvas, keyboardHeight);
    if (std::abs(lift - canvas->Lift()) > 0.5f) canvas->SetLift(lift); // smaller differences are rounding errors
}

} // namespace

void Ui::Update() {
    if (!State().isListeningToKeys) {
        State().isListeningToKeys = true;
        Input::keyChanged.Add(HandleKey);
    }
    WatchTappedPositions();
    const std::vector<Touch> touches = Input::Touches();
    bool isMouseHeld = false;
    for (const Touch& touch : touches) {
        isMouseHeld = isMouseHeld || touch.id == 0;
        HandleTouch(touch);
    }
    if (!Input::HasMouse()) return;
    if (!isMouseHeld) {
        Pointer mouse = FindOrAddPointer(0);
        MovePointer(mouse, Input::MousePosition());
        FindOrAddPointer(0) = mouse;
    }
    if (const Vector2 wheel = Input::MouseWheel(); wheel != Vector2{}) {
        PointerEvent event = FindOrAddPointer(0).event;
        event.wheel = wheel;
        Notify<WheelListener>(FindObjectWith<WheelListener>(event.target), [&](WheelListener& listener) { listener.OnScroll(event); });
    }
}

void Ui::Draw() {
    KeepFieldAboveKeyboard();
    const std::vector<Canvas*> canvases = Canvas::InOrder();
    std::vector<Ref<Canvas>>& drawnCanvases = State().drawnCanvases;
    for (size_t layer = 0; layer < std::max(canvases.size(), drawnCanvases.size()); ++layer) {
        if (layer >= canvases.size()) {
            Renderer::SetUiPicture(int(layer), {});
            continue;
        }
        Canvas& canvas = *canvases[layer];
        if (layer >= drawnCanvases.size() || drawnCanvases[layer] != &canvas) canvas.MarkChanged();
        if (canvas.Refresh()) Renderer::SetUiPicture(int(layer), std::move(canvas.picture));
    }
    drawnCanvases.assign(canvases.begin(), canvases.end());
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

bool Ui::WouldIgnoreTapAt(Vector2 screenPoint) {
    const SceneObject* target = ClickTargetAt(screenPoint);
    return target && FindTapOnPreviousTarget(target, screenPoint);
}

bool Ui::IsPointerOver(int id) {
    const auto found = std::find_if(State().pointers.begin(), State().pointers.end(), [&](const Pointer& pointer) { return pointer.event.id == id; });
    return found != State().pointers.end() && !found->hovered.empty();
}

bool Ui::IsPointerOver() {
    return std::any_of(State().pointers.begin(), State().pointers.end(), [](const Pointer& pointer) { return !pointer.hovered.empty(); });
}

bool Ui::IsHandlingClick() { return State().isHandlingClick; }

bool Ui::Submit(SceneObject& object) {
    const UiRect* rect = UiRect::On(object);
    if (!rect || ClickTargetAt(rect->ScreenRect().Centre()) != &object) return false;
    NotifyOfClick<SubmitListener>(&object, [](SubmitListener& listener) { listener.OnSubmit(); });
    return true;
}

SceneObject* Ui::Selected() { return State().selected; }

void Ui::Select(SceneObject* object) {
    Ref<SceneObject>& selected = State().selected;
    if (selected == object) return;
    const Ref<SceneObject> previous = std::exchange(selected, object);
    Notify<SelectionListener>(previous, [](SelectionListener& listener) { listener.OnDeselect(); });
    if (selected == object) Notify<SelectionListener>(object, [](SelectionListener& listener) { listener.OnSelect(); });
}

} // namespace engine
