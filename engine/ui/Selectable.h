#pragma once
#include "engine/object/Event.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/PointerEvents.h"

namespace engine {

// Common ground of what a player operates: whether it takes input, and how it looks in each state.
class Selectable : public Component, public PressListener, public HoverListener, public SelectionListener {
public:
    enum class State { Normal, Hovered, Pressed, Selected, Disabled };

    // How a state looks: tints over the graphic, and objects of which only the state's own one is shown.
    struct Look {
        Colour normal, hovered{1.12f, 1.12f, 1.12f, 1}, pressed{0.8f, 0.8f, 0.8f, 1}, selected, disabled{0.55f, 0.58f, 0.68f, 0.55f};
        Ref<SceneObject> normalObject, hoveredObject, pressedObject, selectedObject, disabledObject;
        float fadeSeconds = 0.08f; // real time
        void Describe(Fields& fields);
    };

    bool IsInteractable() const { return isInteractable; }
    void SetInteractable(bool interactable);
    bool TakesInput() const; // interactable, and so are all groups around it
    void Select();
    State CurrentState() const;

    void OnPointerDown(PointerEvent&) override;
    void OnPointerUp(PointerEvent&) override;
    void OnPointerEnter(PointerEvent&) override;
    void OnPointerExit(PointerEvent&) override;
    void OnSelect() override;
    void OnDeselect() override;
    bool IsSelectable() const override { return TakesInput(); }

    void Describe(Fields& fields) override;
    void Activated() override;
    void Deactivated() override;
    void LateFrame() override; // the look follows, also when a group above changes

protected:
    void ApplyLook(bool isInstant);
    bool isSelected = false;

private:
    Graphic* ShownGraphic();
    bool isInteractable = true;
    bool isHovered = false, isPressed = false;
    Ref<Graphic> graphic; // none: the first one on the own object
    Look look;
    Ref<SceneObject> shownObject;
};

// Raises `clicked` when it is pressed and let go.
class Button : public Selectable, public ClickListener, public SubmitListener {
public:
    Event<> clicked;        // "onClick" in templates
    bool leadsBack = false; // a way out: who taps on takes the next screen's, too
    void Click();           // as a player would; nothing happens while it takes no input

    void OnPointerClick(PointerEvent&) override { Click(); }
    void OnSubmit() override { Click(); }
    void Describe(Fields& fields) override;
};

} // namespace engine
