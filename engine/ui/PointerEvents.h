#pragma once
#include "engine/math/Vector.h"
#include "engine/object/SceneObject.h"

namespace engine {

// What a finger or the mouse does to the user interface. A component takes part by deriving from one of the interfaces
// below. The event goes to the nearest object, from the one that was hit upwards, that has a running component of that
// kind, and there to all of them.
struct PointerEvent {
    int id = 0;            // of the touch; the mouse is 0
    Vector2 position;      // window pixels, from the lower left
    Vector2 startPosition; // where it went down
    Vector2 delta;         // since the last event
    Vector2 wheel;
    Ref<SceneObject> target;  // under the pointer now
    Ref<SceneObject> pressed; // that took the press
    Ref<SceneObject> dragged;
    bool isResting = false; // it was down already when what it enters appeared below it
    bool isSpent = false;   // the press has done something already, and clicks nothing
};

class PressListener {
public:
    virtual ~PressListener() = default;
    virtual void OnPointerDown(PointerEvent&) {}
    virtual void OnPointerUp(PointerEvent&) {} // also when it has left the object, or a drag takes over
};
class ClickListener { // down and up on the same object, and no drag between
public:
    virtual ~ClickListener() = default;
    virtual void OnPointerClick(PointerEvent&) = 0;
};
class HoverListener { // these go to all objects from the one that was hit upwards
public:
    virtual ~HoverListener() = default;
    virtual void OnPointerEnter(PointerEvent&) {}
    virtual void OnPointerExit(PointerEvent&) {}
};
class DragListener {
public:
    virtual ~DragListener() = default;
    virtual void OnDragPossible(PointerEvent&) {} // a pointer went down; it may still become a click
    virtual void OnBeginDrag(PointerEvent&) {}
    virtual void OnDrag(PointerEvent&) {}
    virtual void OnEndDrag(PointerEvent&) {}
    virtual bool DragsAtOnce() const { return false; } // else it takes a little way, so that a click stays one
};
class WheelListener {
public:
    virtual ~WheelListener() = default;
    virtual void OnScroll(PointerEvent&) = 0;
};
class SelectionListener { // one object at a time is selected: the one touched last, or chosen by Ui::Select
public:
    virtual ~SelectionListener() = default;
    virtual void OnSelect() {}
    virtual void OnDeselect() {}
    virtual bool IsSelectable() const { return false; } // listening alone does not make an object selectable
};
class SubmitListener { // the enter key, while selected
public:
    virtual ~SubmitListener() = default;
    virtual void OnSubmit() = 0;
};

} // namespace engine
