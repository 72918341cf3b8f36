#pragma once
#include "game/Game.h"

#include <utility>

namespace zento {

// Results of races alone. They stay on the device until the backend has answered, each for the account that has driven:
// somebody else may be logged in by the time it can be sent. GameDataManager::SendPendingResults sends them.
class PendingResults {
public:
    using Form = std::vector<std::pair<std::string, std::string>>;

    static Value Store(const Form& form);
    static void Remove(const Value& kept);
    static void RemoveAll(); // of the account that is logged in

    static Value Next(); // of that account, or none
    static Form ToForm(const Value& kept);
};

} // namespace zento
