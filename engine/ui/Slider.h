#pragma once
#include "engine/ui/Picture.h"
#include "engine/ui/Selectable.h"

namespace engine {

// Lets the player choose a number by dragging a handle along a track. A slider that takes no input can serve as a progress bar.
class Slider : public Selectable, public DragListener {
public:
    Event<float> changed; // "onChange" in templates

    float Value() const { return value; }
    void SetValue(float newValue);
    void SetValueWithoutNotify(float newValue);
    void SetRange(float newMinimum, float newMaximum);
    float Fraction() const { return maximum > minimum ? (value - minimum) / (maximum - minimum) : 0; } // 0 at the minimum, 1 at the maximum

    void OnPointerDown(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;
    bool DragsAtOnce() const override { return true; }
    void Describe(Fields& fields) override;
    void Activated() override;

private:
    void SetValueFromPointer(Vector2 screenPoint);
    void UpdateBarAndHandle();

    float value = 0, minimum = 0, maximum = 1;
    bool isWhole = false;    // if true, the value is rounded to a whole number
    bool isVertical = false; // if true, the maximum is at the top; otherwise at the right
    Ref<Picture> bar;        // filled up to the value; can be null
    Ref<UiRect> handle;      // moves along its parent, the track; can be null
};

// Shows which part of a long list or text is visible, and lets the player scroll by dragging its handle. ScrollView updates its scroll bars.
class ScrollBar : public Selectable, public DragListener {
public:
    Event<float> changed; // "onChange" in templates

    float Value() const { return value; } // 0: the left or lower end is visible; 1: the right or upper end
    void SetValue(float newValue);
    void SetValueWithoutNotify(float newValue);
    float HandleSize() const { return handleSize; } // as a fraction of the track's length
    void SetHandleSize(float fraction);

    void OnPointerDown(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;
    bool DragsAtOnce() const override { return true; }
    void Describe(Fields& fields) override;
    void Activated() override;

private:
    void UpdateHandle();
    float ValueAt(Vector2 screenPoint) const; // the value for which the middle of the handle is at this point

    float value = 0, handleSize = 0.2f;
    bool isVertical = true;
    float grabOffset = 0; // added to ValueAt during a drag, because the player may have grabbed the handle beside its middle
    Ref<UiRect> handle;   // moves along its parent, the track
};

} // namespace engine
