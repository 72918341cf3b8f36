#pragma once
#include "engine/ui/Picture.h"
#include "engine/ui/Selectable.h"

namespace engine {

// A value that is dragged along a track.
class Slider : public Selectable, public DragListener {
public:
    Event<float> changed; // "onChange" in templates

    float Value() const { return value; }
    void SetValue(float newValue) { Set(newValue, true); }
    void SetValueWithoutNotify(float newValue) { Set(newValue, false); }
    void SetRange(float newMinimum, float newMaximum);
    float Fraction() const { return maximum > minimum ? (value - minimum) / (maximum - minimum) : 0; }

    void OnPointerDown(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;
    bool DragsAtOnce() const override { return true; }
    void Describe(Fields& fields) override;
    void Activated() override;

private:
    void Set(float newValue, bool notifies);
    void Follow(Vector2 screenPoint);
    void ShowValue();
    float value = 0, minimum = 0, maximum = 1;
    bool isWhole = false;    // whole numbers only
    bool isVertical = false; // grows upwards
    Ref<Picture> bar;        // its fill amount shows the value
    Ref<UiRect> handle;      // moves along its parent, which is the track
};

// Shows which part of something long is in view. 0 is the left or lower end, 1 the right or upper one.
class ScrollBar : public Selectable, public DragListener {
public:
    Event<float> changed; // "onChange" in templates

    float Value() const { return value; }
    void SetValue(float newValue);
    void SetValueWithoutNotify(float newValue);
    float HandleSize() const { return size; }
    void SetHandleSize(float fraction); // of the track

    void OnPointerDown(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;
    bool DragsAtOnce() const override { return true; }
    void Describe(Fields& fields) override;
    void Activated() override;

private:
    void ShowValue();
    float ValueAt(Vector2 screenPoint) const; // that puts the handle's middle there
    float value = 0, size = 0.2f;
    bool isVertical = true;
    float grip = 0; // where on the handle the pointer holds it, as a difference of values
    Ref<UiRect> handle;
};

} // namespace engine
