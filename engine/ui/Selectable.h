#pragma once
#include "engine/object/Event.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/PointerEvents.h"

namespace engine {

// Base class of controls such as buttons and sliders. It decides whether a control takes input, and changes how the control looks while it is hovered,
// pressed, selected or disabled.
class Selectable : public Component, public PressListener, public HoverListener, public SelectionListener {
public:
    enum class State { Normal, Hovered, Pressed, Selected, Disabled };

    // How the control looks in each state.
    struct Look {
        // The colour of the control's graphic is multiplied by one of these tints.
        Colour normal, hovered{1.12f, 1.12f, 1.12f, 1}, pressed{0.8f, 0.8f, 0.8f, 1}, selected, disabled{0.55f, 0.58f, 0.68f, 0.55f};
        // Only the object of the current state is active. States without an object of their own show normalObject.
        Ref<SceneObject> normalObject, hoveredObject, pressedObject, selectedObject, disabledObject;
        float fadeSeconds = 0.08f; // real seconds for a change from black to white; smaller changes take less time
        void Describe(Fields& fields);
    };

    bool IsInteractable() const { return isInteractable; }
    void SetInteractable(bool interactable);
    bool TakesInput() const; // true if the control is active and interactable, and all UiGroups above it are interactable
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
    void LateFrame() override;

protected:
    bool isSelected = false;

private:
    enum class Transition { Instant, Fade };
    void UpdateLook(Transition transition);
    void UpdateTint(State state, Transition transition);
    void ShowObjectOf(State state, Transition transition);

    bool isInteractable = true;
    bool isHovered = false, isPressed = false;
    Ref<Graphic> graphic; // shows the tint; if null, the first graphic on the same object is used
    Look look;
    Ref<SceneObject> shownObject; // the object of `look` that is shown at the moment
};

// A button that the player can click with a pointer or the enter key.
class Button : public Selectable, public ClickListener, public SubmitListener {
public:
    Event<> clicked; // "onClick" in templates
    // True for buttons that a player taps several times in a row, such as "+" or the way back through several screens. Every tap counts, even if another
    // such button has just appeared under the finger. On all other controls, a double click counts as one click.
    bool takesQuickTaps = false;
    void Click(); // raises `clicked` if the button takes input

    void OnPointerClick(PointerEvent&) override { Click(); }
    void OnSubmit() override { Click(); }
    void Describe(Fields& fields) override;
};

} // namespace engine
