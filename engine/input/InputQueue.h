#pragma once
#include "engine/input/Input.h"

#include <functional>

namespace engine {

// What real and simulated devices report waits here for the next update of the input.
class InputQueue {
public:
    static void Add(std::function<void()> change);
    static void AddKey(const std::string& key, bool isDown, bool isRepeat = false, const std::string& letter = {}); // none: that of the key's name
    static void AddTouch(int id, Touch::Phase phase, Vector2 position);
    static void AddMouse(Vector2 position);
    static void AddMouseButton(const std::string& button, bool isDown);
};

} // namespace engine
