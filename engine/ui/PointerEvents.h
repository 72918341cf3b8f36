#pragma once
#include "engine/math/Vector.h"
#include "engine/object/SceneObject.h"

namespace engine {

// Describes what a finger or the mouse does on the user interface. Ui sends these events to components that derive from one of the
// listener classes below.
//
// The receiver of an event is the topmost object under the pointer. If that object has no running listener of the right kind, its nearest
// parent with such a listener receives the event instead. All listeners of that kind on the receiving object are called.
struct PointerEvent {
    int id = 0;               // the finger's touch id; the mouse has the id 0
    Vector2 position;         // window pixels from the lower left
    Vector2 startPosition;    // where the pointer was pressed; window pixels from the lower left
    Vector2 delta;            // pixels moved since the last event of this pointer
    Vector2 wheel;            // movement of the mouse wheel, in notches; only set for OnScroll
    Ref<SceneObject> target;  // the topmost object under the pointer
    Ref<SceneObject> pressed; // the object that received OnPointerDown and has yet to receive OnPointerUp; otherwise null
    Ref<SceneObject> dragged; // the object that is being dragged, or null
    // True in OnPointerEnter if the object appeared under a finger that was already on the screen. False if the pointer moved onto the object.
    bool hasTargetAppeared = false;
    bool isConsumed = false; // true if this press must not click anything, for example because it has just stopped a moving list
};

class PressListener {
public:
    virtual ~PressListener() = default;
    virtual void OnPointerDown(PointerEvent&) {}
    virtual void OnPointerUp(PointerEvent&) {} // also called if the pointer has left the object, and when the press becomes a drag of another object
};

class ClickListener {
public:
    virtual ~ClickListener() = default;
    // Called when the pointer was pressed and released on the same object. There is no click if another object, such as the list around a
    // button, was dragged in between.
    virtual void OnPointerClick(PointerEvent&) = 0;
};

// Hover events are the exception to the rule above: the object under the pointer and all its parents receive them.
class HoverListener {
public:
    virtual ~HoverListener() = default;
    virtual void OnPointerEnter(PointerEvent&) {}
    virtual void OnPointerExit(PointerEvent&) {}
};

class DragListener {
public:
    virtual ~DragListener() = default;
    virtual void OnDragPossible(PointerEvent&) {} // called when the pointer is pressed; it is not yet known whether a click or a drag follows
    virtual void OnBeginDrag(PointerEvent&) {}
    virtual void OnDrag(PointerEvent&) {}
    virtual void OnEndDrag(PointerEvent&) {}
    virtual bool DragsAtOnce() const { return false; } // if false, a drag starts only after the pointer has moved by Ui::dragThreshold
};

class WheelListener {
public:
    virtual ~WheelListener() = default;
    virtual void OnScroll(PointerEvent&) = 0;
};

// At most one object is selected at a time. A selectable object is selected when the player presses it. Ui::Select can select any object.
class SelectionListener {
public:
    virtual ~SelectionListener() = default;
    virtual void OnSelect() {}
    virtual void OnDeselect() {}
    virtual bool IsSelectable() const { return false; } // true if pressing the object selects it
};

class SubmitListener {
public:
    virtual ~SubmitListener() = default;
    virtual void OnSubmit() = 0; // called when the player presses the enter key while the object is selected
};

} // namespace engine
