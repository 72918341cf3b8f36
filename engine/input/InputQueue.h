#pragma once
#include "engine/input/Input.h"

#include <functional>

namespace engine {

// Stores the input of real and simulated devices until the next Input::Update.
class InputQueue {
public:
    static void Add(std::function<void()> change); // adds a function that Input::Update calls when all earlier input has been handled
    // `letter` is what the player's keyboard layout has on the key; if empty, the key's name is used.
    static void AddKey(const std::string& key, bool isDown, bool isRepeat = false, const std::string& letter = {});
    static void AddTouch(int id, Touch::Phase phase, Vector2 position);
    static void AddMouse(Vector2 position);
    static void AddMouseButton(const std::string& button, bool isDown); // "rightButton" or "middleButton"; the left button is a touch with the ID 0
};

} // namespace engine
