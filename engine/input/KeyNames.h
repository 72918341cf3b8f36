#pragma once
#include <string>

namespace engine {

// The names that bindings use, by the place of the key on the keyboard. Empty: no name.
const std::string& KeyNameOf(int scanCode);
bool IsKeyName(const std::string& name);

} // namespace engine
