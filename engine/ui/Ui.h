#pragma once
#include "engine/ui/PointerEvents.h"

namespace engine {

// The user interface as a whole: hands pointers and keys to the components, and the picture to the renderer.
class Ui {
public:
    static void Update(); // for the frame loop: pointer events, before the frame steps
    static void Draw();   // for the frame loop: layout, and the picture where something changed
    static void Reset();  // forgets all fingers; for tests

    static void LayOutNow(SceneObject& object); // sizes below it, and around it, are right after this

    static SceneObject* ObjectAt(Vector2 screenPoint);               // what a pointer there would touch
    static std::vector<SceneObject*> ObjectsAt(Vector2 screenPoint); // and what lies behind it, the topmost first
    static bool IsNewAt(Vector2 screenPoint);                        // it came under a finger that taps there, and takes no press yet
    static bool IsPointerOver();                                     // the mouse or any finger is over the interface, or was put down on it
    static bool IsPointerOver(int id);                               // of one touch

    static bool IsClicking(); // what happens now is the answer to a click, or to its key

    static bool Submit(SceneObject& object); // as the enter key does; false: something covers it

    static SceneObject* Selected();
    static void Select(SceneObject* object); // none: nothing is selected

    static bool takesSeveralTouches; // else a second finger does nothing while one is down
    static float dragDistance;       // of the window's height; a pointer that moves farther drags
};

} // namespace engine
