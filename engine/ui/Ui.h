#pragma once
#include "engine/ui/PointerEvents.h"

namespace engine {

// Passes pointer and key events to the user interface, and lays it out and draws it.
//
// The user interface consists of scene objects below a Canvas. These are the most important classes of this folder:
//   Canvas         scales the objects below it to the window and draws them
//   UiRect         the position and size of an object, relative to its parent
//   Graphic        base class of everything visible: Picture, Label and UiParticles
//   Selectable     base class of the controls: Button, Toggle, Slider, ScrollBar, InputField and DropDown
//   LayoutGroup    base class of the layouts that arrange their children: RowLayout and GridLayout
//   PressListener  and the other classes in PointerEvents.h let components receive clicks and drags
// To understand how a screen is built, read Canvas.h and UiRect.h first.
class Ui {
public:
    // The frame loop calls Update before, and Draw after all components have run their frame.
    static void Update(); // sends the pointer events
    static void Draw();   // lays out and redraws the canvases that have changed
    static void Reset();  // forgets the mouse and all fingers; used by tests

    static void LayOutNow(SceneObject& object); // updates the layout of the object's canvas at once, so that sizes can be read right after a change

    // Returns the topmost object that would receive a touch at this point, or null. Points are in window pixels from the lower left.
    static SceneObject* ObjectAt(Vector2 screenPoint);
    static std::vector<SceneObject*> ObjectsAt(Vector2 screenPoint); // all objects that could receive a touch at this point, topmost first

    // Returns true if a tap at this point would be ignored, because it is the second click of a double click, or because the object there has only just
    // appeared under a finger that keeps tapping. Such a tap is probably meant for the previous object.
    static bool WouldIgnoreTapAt(Vector2 screenPoint);

    static bool IsPointerOver();       // true if the mouse or any finger is over the user interface
    static bool IsPointerOver(int id); // true if this finger is over the user interface; the mouse has the id 0

    static bool IsHandlingClick(); // true while components respond to a click, or to the enter key on a selected object

    static bool Submit(SceneObject& object); // does what the enter key does on a selected object; returns false if something covers the object

    static SceneObject* Selected();
    static void Select(SceneObject* object); // pass null to deselect the selected object

    static bool allowsMultiTouch; // if false, further fingers are ignored while one is down
    static float dragThreshold;   // how far a pointer must move to start a drag, as a fraction of the window's height
};

} // namespace engine
