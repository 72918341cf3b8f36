#pragma once
#include "game/Game.h"

#include <utility>

namespace zento {

// Results of races alone. They stay on the device until the backend has answered, each for the account that has driven:
// somebody else may be logged in by the time it can be sent. GameDataManager::SendKeptResults sends them.
class KeptResults {
public:
    using Form = std::vector<std::pair<std::string, std::string>>;

    static Value Keep(const Form& form);
    static void Forget(const Value& kept);
    static void ForgetAll(); // of the account that is logged in

    static Value Next(); // of that account, or none
    static Form FormOf(const Value& kept);
};

} // namespace zento
