#pragma once
#include "engine/object/Event.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/PointerEvents.h"

namespace engine {

// Base class of controls such as buttons and sliders: whether they take input, and how they look in each state.
class Selectable : public Component, public PressListener, public HoverListener, public SelectionListener {
public:
    enum class State { Normal, Hovered, Pressed, Selected, Disabled };

    // How the control looks in each state: a tint for its graphic, and optionally an object that is shown only in this
    // state. A state without an object shows `normalObject`.
    struct Look {
        Colour normal, hovered{1.12f, 1.12f, 1.12f, 1}, pressed{0.8f, 0.8f, 0.8f, 1}, selected, disabled{0.55f, 0.58f, 0.68f, 0.55f};
        Ref<SceneObject> normalObject, hoveredObject, pressedObject, selectedObject, disabledObject;
        float fadeSeconds = 0.08f; // time for a tint value to change by 1; also runs while the game is paused
        void Describe(Fields& fields);
    };

    bool IsInteractable() const { return isInteractable; }
    void SetInteractable(bool interactable);
    bool TakesInput() const; // true if it is active and interactable, and so are all UiGroups above it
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
    void LateFrame() override; // updates the look, which also depends on the UiGroups above

protected:
    void ApplyLook(bool isInstant); // if not instant, the tint fades
    bool isSelected = false;

private:
    Graphic* TintedGraphic();
    bool isInteractable = true;
    bool isHovered = false, isPressed = false;
    Ref<Graphic> graphic; // shows the tint; null: the first graphic on the same object
    Look look;
    Ref<SceneObject> shownObject;
};

// A button that the player can click with a pointer or the enter key.
class Button : public Selectable, public ClickListener, public SubmitListener {
public:
    Event<> clicked; // "onClick" in templates
    // Set for buttons that a player taps several times in a row, such as "+" or the way back through several screens. Every tap
    // counts, even if another such button has just appeared under the finger. On other controls, a double click is one click.
    bool takesQuickTaps = false;
    void Click(); // raises `clicked`, unless the button takes no input at the moment

    void OnPointerClick(PointerEvent&) override { Click(); }
    void OnSubmit() override { Click(); }
    void Describe(Fields& fields) override;
};

} // namespace engine
