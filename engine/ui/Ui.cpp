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
constexpr double watchSeconds = 3;         // a new object at a tapped position is noticed for this long; some screens take a second to close
constexpr double reactionSeconds = 0.6;    // a player needs at least this long to notice a new object and tap it
constexpr double maxTapInterval = 0.5;     // seconds between two taps of the same series
constexpr double ignoredSeriesSeconds = 1; // a new object ignores a series of taps for this long; later taps are meant for the new object
constexpr float maxTapDistance = 0.15f;    // taps farther apart belong to different series; a fraction of the window's height

struct Pointer {
    PointerEvent event;
    bool isDown = false;
    bool isDragging = false;
    std::vector<Ref<SceneObject>> hovered; // the object under the pointer, followed by all its parents
    Ref<SceneObject> clickTarget;          // will be clicked if the pointer is released on this object; null if there will be no click
    Ref<SceneObject> dragTarget;           // will be dragged if the pointer moves

    double lastTapTime = -watchSeconds; // real time
    Ref<SceneObject> tappedTarget;      // the click target that the last tap was meant for; see FindTapOnPreviousTarget
    Ref<SceneObject> currentTarget;     // the click target that is now at the position of the last tap
    double currentTargetSince = 0;      // real time at which currentTarget appeared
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

// Calls `action` for each running component of type Listener on the object.
template <class Listener, class Action> void Notify(SceneObject* object, Action action) {
    if (!object) return;
    // A copy, because a listener may add or remove components.
    const std::vector<Ref<Component>> components(object->Components().begin(), object->Components().end());
    for (const Ref<Component>& component : components) {
        if (!component || !component->IsRunning()) continue;
        if (auto* listener = dynamic_cast<Listener*>(component.Get())) action(*listener);
    }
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

bool Contains(const std::vector<Ref<SceneObject>>& objects, const SceneObject* object) {
    return std::ranges::any_of(objects, [&](const Ref<SceneObject>& entry) { return entry == object; });
}

// Sends the exit and enter events for the objects that the pointer has left or entered. `target` is the object that is now under the pointer, or null.
void UpdateHover(Pointer& pointer, SceneObject* target) {
    std::vector<Ref<SceneObject>> hovered;
    for (SceneObject* object = target; object; object = object->Parent()) hovered.push_back(object);
    const std::vector<Ref<SceneObject>> previouslyHovered = pointer.hovered;
    pointer.hovered = hovered;

    for (const Ref<SceneObject>& object : previouslyHovered) {
        const bool wasLeft = object && !Contains(hovered, object);
        if (wasLeft) Notify<HoverListener>(object, [&](HoverListener& listener) { listener.OnPointerExit(pointer.event); });
    }
    std::reverse(hovered.begin(), hovered.end()); // parents are entered before their children
    for (const Ref<SceneObject>& object : hovered) {
        const bool wasEntered = object && !Contains(previouslyHovered, object);
        if (wasEntered) Notify<HoverListener>(object, [&](HoverListener& listener) { listener.OnPointerEnter(pointer.event); });
    }
}

void MovePointer(Pointer& pointer, Vector2 position) {
    PointerEvent& event = pointer.event;
    const Vector2 previousPosition = event.position;
    event.position = position;
    event.delta = position - previousPosition;

    SceneObject* target = Ui::ObjectAt(position);
    const bool hasNewTarget = target != event.target;
    event.target = target;
    const bool isHeldWithoutDragging = pointer.isDown && !pointer.isDragging;
    // If the new target also covers the previous position, the pointer didn't move onto it. The target must have just appeared there.
    event.hasTargetAppeared = hasNewTarget && isHeldWithoutDragging && Ui::ObjectAt(previousPosition) == target;
    UpdateHover(pointer, target);
}

bool IsSelectable(const SceneObject& object) {
    return std::ranges::any_of(object.Components(), [](const Component* component) {
        const auto* listener = dynamic_cast<const SelectionListener*>(component);
        return listener && component->IsRunning() && listener->IsSelectable();
    });
}

// Returns the object itself or its nearest parent that can be selected.
SceneObject* FindSelectableObject(SceneObject* object) {
    while (object && !IsSelectable(*object)) object = object->Parent();
    return object;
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

// Returns true if this pointer tapped near `position` just before `target` appeared there.
bool WasTappingPreviousTarget(const Pointer& pointer, const SceneObject* target, Vector2 position) {
    const double now = Time::RealNow();
    const bool isInSeries = now - pointer.lastTapTime < maxTapInterval;
    const bool isTargetNew = now - pointer.currentTargetSince < (isInSeries ? ignoredSeriesSeconds : reactionSeconds);
    const bool hasTargetChanged = pointer.currentTarget != pointer.tappedTarget && pointer.tappedTarget != target;
    const bool isQuickSeries = TakesQuickTaps(pointer.tappedTarget) && TakesQuickTaps(target);
    const bool isNear = Distance(position, pointer.event.startPosition) < maxTapDistance * float(Window::Height());
    return isTargetNew && hasTargetChanged && !isQuickSeries && isNear;
}

// Finds a pointer that tapped near this position just before `target` appeared there. A tap on `target` is then probably meant
// for the previous object. Returns null if there is no such pointer.
const Pointer* FindTapOnPreviousTarget(const SceneObject* target, Vector2 position) {
    const auto found = std::ranges::find_if(State().pointers, [=](const Pointer& pointer) { return WasTappingPreviousTarget(pointer, target, position); });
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
    pointer.clickTarget = FindObjectWith<ClickListener>(hit);
    pointer.tappedTarget = pointer.currentTarget = pointer.clickTarget;
    const Pointer* earlierTap = FindTapOnPreviousTarget(pointer.clickTarget, event.position);
    if (earlierTap) { // remember the previous object, so that the next tap is also recognised as meant for it
        pointer.tappedTarget = earlierTap->tappedTarget;
        pointer.currentTargetSince = earlierTap->currentTargetSince;
    }
    pointer.lastTapTime = Time::RealNow();
    pointer.isDown = true;
    pointer.isDragging = false;
    event.startPosition = event.position;
    event.delta = {};
    event.dragged = nullptr;
    event.isConsumed = DropDown::CloseIfPressedOutside(hit) || earlierTap;
    pointer.dragTarget = FindObjectWith<DragListener>(hit);
    Notify<DragListener>(pointer.dragTarget, [&](DragListener& listener) { listener.OnDragPossible(event); });
    event.pressed = FindObjectWith<PressListener>(hit);
    const bool isIgnored = event.isConsumed && pointer.clickTarget; // the control under the pointer doesn't react to the press
    if (isIgnored) {
        pointer.clickTarget = nullptr;
        event.pressed = nullptr;
    }
    Ui::Select(isIgnored ? nullptr : FindSelectableObject(hit));
    if (IsDoubleClick(pointer.clickTarget)) pointer.clickTarget = nullptr; // the control still shows that it is pressed
    Notify<PressListener>(event.pressed, [&](PressListener& listener) { listener.OnPointerDown(event); });
}

// Notifies the pressed object that it is no longer pressed.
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

bool DragsAtOnce(SceneObject* dragTarget) {
    bool dragsAtOnce = false;
    Notify<DragListener>(dragTarget, [&](DragListener& listener) { dragsAtOnce = dragsAtOnce || listener.DragsAtOnce(); });
    return dragsAtOnce;
}

void BeginDragIfMovedFarEnough(Pointer& pointer) {
    PointerEvent& event = pointer.event;
    const float minDistance = Ui::dragThreshold * float(Window::Height());
    if (!DragsAtOnce(pointer.dragTarget) && Distance(event.position, event.startPosition) < minDistance) return;

    // When a list is dragged by one of its buttons, the button is released without a click.
    if (pointer.clickTarget != pointer.dragTarget.Get()) pointer.clickTarget = nullptr;
    if (event.pressed && event.pressed != pointer.dragTarget.Get()) EndPress(pointer);
    if (IsDraggedByOtherPointer(pointer)) {
        event.startPosition = event.position; // when the other pointer is released, this pointer continues the drag from here
        return;
    }
    pointer.isDragging = true;
    event.dragged = pointer.dragTarget;
    Notify<DragListener>(pointer.dragTarget, [&](DragListener& listener) { listener.OnBeginDrag(event); });
}

void UpdateDrag(Pointer& pointer) {
    if (!pointer.dragTarget) return;
    if (!pointer.isDragging) BeginDragIfMovedFarEnough(pointer);
    const bool hasMoved = pointer.event.delta != Vector2{};
    if (pointer.isDragging && hasMoved) Notify<DragListener>(pointer.dragTarget, [&](DragListener& listener) { listener.OnDrag(pointer.event); });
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
    pointer.clickTarget = nullptr;
    pointer.dragTarget = nullptr;
    event.dragged = nullptr;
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
        const bool isAnyPointerDown = std::ranges::any_of(State().pointers, &Pointer::isDown);
        if (isAnyPointerDown && !Ui::allowsMultiTouch) return;
        pointer.event.position = touch.position;
        MovePointer(pointer, touch.position);
        BeginPress(pointer);
    } else if (pointer.isDown) {
        MovePointer(pointer, touch.position);
        UpdateDrag(pointer);
        const bool isCancelled = touch.phase == Touch::Phase::Cancelled;
        if (isCancelled || touch.phase == Touch::Phase::Ended) {
            ReleasePointer(pointer, isCancelled);
            const bool isMouse = touch.id == 0 && Input::HasMouse();
            if (!isMouse) UpdateHover(pointer, nullptr); // a lifted finger is no longer over anything
        }
    }
    FindOrAddPointer(touch.id) = pointer;
}

void HandleKey(const KeyEvent& key) {
    const bool isEnter = key.key == "enter" || key.key == "numpadEnter";
    if (!isEnter || !key.isDown || key.isRepeat) return;
    SceneObject* selected = State().selected;
    if (!selected || !selected->Get<SubmitListener>()) return;
    const bool isReachable = Ui::Submit(*selected);
    if (!isReachable) Ui::Select(nullptr);
}

void SendWheelEvent(Vector2 wheel) {
    PointerEvent event = FindOrAddPointer(0).event;
    event.wheel = wheel;
    Notify<WheelListener>(FindObjectWith<WheelListener>(event.target), [&](WheelListener& listener) { listener.OnScroll(event); });
}

// Returns how many pixels the canvas must move up so that an on-screen keyboard doesn't cover the field. The canvas never moves up by more than
// the keyboard's height, because its lower end would become visible. It also never moves the field out of the window.
float CalculateLift(const UiRect& field, const Canvas& canvas, float keyboardHeight) {
    const float windowHeight = float(Window::Height());
    const float gap = 0.02f * windowHeight; // between the field and the keyboard
    const Rect fieldRect = field.ScreenRect();
    const float bottomWithoutLift = fieldRect.y - canvas.Lift();
    const float topWithoutLift = bottomWithoutLift + fieldRect.height;
    return std::max(0.0f, std::min({keyboardHeight + gap - bottomWithoutLift, keyboardHeight, windowHeight - topWithoutLift}));
}

void KeepFieldAboveKeyboard() {
    const bool isTouching = !Input::Touches().empty();
    if (isTouching) return; // if the canvas moved now, the player would miss the button they are touching

    SceneObject* selected = State().selected;
    const bool isFieldSelected = selected && selected->Get<InputField>();
    const UiRect* field = isFieldSelected ? UiRect::On(*selected) : nullptr;
    const float keyboardHeight = ScreenKeyboard::CoveredHeight();
    Canvas* canvas = field && keyboardHeight > 0 ? Canvas::FindRootFor(*selected) : nullptr;

    Ref<Canvas>& liftedCanvas = State().liftedCanvas;
    if (liftedCanvas && liftedCanvas != canvas) liftedCanvas->SetLift(0);
    liftedCanvas = canvas;
    if (!canvas) return;
    const float lift = CalculateLift(*field, *canvas, keyboardHeight);
    const bool hasChanged = std::abs(lift - canvas->Lift()) > 0.5f; // smaller differences are rounding errors
    if (hasChanged) canvas->SetLift(lift);
}

} // namespace

void Ui::Update() {
    if (!State().isListeningToKeys) {
        State().isListeningToKeys = true;
        Input::keyChanged.Add(HandleKey);
    }
    WatchTappedPositions();
    const std::vector<Touch> touches = Input::Touches();
    bool isMouseHeld = false; // a mouse with a pressed button is one of the touches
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
    const Vector2 wheel = Input::MouseWheel();
    if (wheel != Vector2{}) SendWheelEvent(wheel);
}

void Ui::Draw() {
    KeepFieldAboveKeyboard();
    const std::vector<Canvas*> canvases = Canvas::ActiveInDrawingOrder();
    std::vector<Ref<Canvas>>& drawnCanvases = State().drawnCanvases;
    for (size_t layer = 0; layer < canvases.size(); ++layer) {
        Canvas& canvas = *canvases[layer];
        const bool wasOnThisLayer = layer < drawnCanvases.size() && drawnCanvases[layer] == &canvas;
        if (!wasOnThisLayer) canvas.MarkChanged(); // the renderer still has the triangles of another canvas on this layer
        if (canvas.UpdateGeometry()) Renderer::SetUiGeometry(int(layer), std::move(canvas.geometry));
    }
    for (size_t unusedLayer = canvases.size(); unusedLayer < drawnCanvases.size(); ++unusedLayer) Renderer::SetUiGeometry(int(unusedLayer), {});
    drawnCanvases.assign(canvases.begin(), canvases.end());
}

void Ui::Reset() { State().pointers.clear(); }

void Ui::LayOutNow(SceneObject& object) {
    if (Canvas* canvas = Canvas::FindFor(object)) {
        canvas->MarkLayoutChanged();
        canvas->LayOutIfChanged();
    }
}

SceneObject* Ui::ObjectAt(Vector2 screenPoint) {
    const std::vector<Canvas*> canvases = Canvas::ActiveInDrawingOrder();
    for (auto canvas = canvases.rbegin(); canvas != canvases.rend(); ++canvas)
        if (const Graphic* graphic = (*canvas)->TopGraphicAt(screenPoint)) return &graphic->object;
    return nullptr;
}

std::vector<SceneObject*> Ui::ObjectsAt(Vector2 screenPoint) {
    std::vector<SceneObject*> objects;
    const std::vector<Canvas*> canvases = Canvas::ActiveInDrawingOrder();
    for (auto canvas = canvases.rbegin(); canvas != canvases.rend(); ++canvas)
        for (const Graphic* graphic : (*canvas)->GraphicsAt(screenPoint)) objects.push_back(&graphic->object);
    return objects;
}

bool Ui::WouldIgnoreTapAt(Vector2 screenPoint) {
    const SceneObject* target = ClickTargetAt(screenPoint);
    return target && (FindTapOnPreviousTarget(target, screenPoint) || IsDoubleClick(target));
}

bool Ui::IsPointerOver(int id) {
    return std::ranges::any_of(State().pointers, [&](const Pointer& pointer) { return pointer.event.id == id && !pointer.hovered.empty(); });
}

bool Ui::IsPointerOver() {
    return std::ranges::any_of(State().pointers, [](const Pointer& pointer) { return !pointer.hovered.empty(); });
}

bool Ui::IsHandlingClick() { return State().isHandlingClick; }

bool Ui::Submit(SceneObject& object) {
    const UiRect* rect = UiRect::On(object);
    const bool isReachable = rect && ClickTargetAt(rect->ScreenRect().Centre()) == &object;
    if (!isReachable) return false;
    NotifyOfClick<SubmitListener>(&object, [](SubmitListener& listener) { listener.OnSubmit(); });
    return true;
}

SceneObject* Ui::Selected() { return State().selected; }

void Ui::Select(SceneObject* object) {
    Ref<SceneObject>& selected = State().selected;
    if (selected == object) return;
    const Ref<SceneObject> previouslySelected = selected;
    selected = object;
    Notify<SelectionListener>(previouslySelected, [](SelectionListener& listener) { listener.OnDeselect(); });
    const bool isStillSelected = selected == object; // OnDeselect may have selected another object
    if (isStillSelected) Notify<SelectionListener>(object, [](SelectionListener& listener) { listener.OnSelect(); });
}

} // namespace engine
