#pragma once
#include "engine/ui/PointerEvents.h"

namespace engine {

// The user interface as a whole: passes pointer and key events to the components, and the drawn canvases to the renderer.
class Ui {
public:
    static void Update(); // called by the frame loop before components run their frame; sends the pointer events
    static void Draw();   // called by the frame loop after components have run their frame; lays out and redraws canvases that have changed
    static void Reset();  // removes all pointers, for tests

    static void LayOutNow(SceneObject& object); // updates the layout of the object's canvas at once, so that sizes can be read right after a change

    // The topmost object that would receive a touch at this point, in window pixels from the lower left. Null if there is none.
    static SceneObject* ObjectAt(Vector2 screenPoint);
    static std::vector<SceneObject*> ObjectsAt(Vector2 screenPoint); // also the objects behind it, the topmost first

    // True if the object at this point has only just appeared under a finger that was tapping there. Taps on it are still
    // ignored, because they are probably meant for the object that was there before.
    static bool WouldIgnoreTapAt(Vector2 screenPoint);

    static bool IsPointerOver();       // true if the mouse or any finger is over the user interface
    static bool IsPointerOver(int id); // the same for a single touch; the mouse has the id 0

    static bool IsHandlingClick(); // true while components respond to a click, or to the enter key on a selected object

    static bool Submit(SceneObject& object); // does what the enter key does on a selected object; false if something covers the object

    static SceneObject* Selected();
    static void Select(SceneObject* object); // null: deselects the selected object

    static bool allowsMultiTouch; // if false, further fingers are ignored while one is down
    static float dragThreshold;   // how far a pointer must move to start a drag, as a fraction of the window's height
};

} // namespace engine
