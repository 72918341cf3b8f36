#pragma once
#include "game/Game.h"

#include <utility>

namespace zento {

// Stores the results of single-player races on the device until the backend has received them. Each result belongs to the account that has
// driven the race, because another player may log in before it can be sent. GameDataManager::SendPendingResults() sends them.
class PendingResults {
public:
    using Form = std::vector<std::pair<std::string, std::string>>;

    static Value Store(const Form& form); // returns the stored result, for Remove() and ToForm()
    static void Remove(const Value& result);
    static void RemoveAll();                 // removes all results of the current account
    static Value Next();                     // returns the oldest result of the current account, or null
    static Form ToForm(const Value& result); // returns the form fields for the request to the backend
};

} // namespace zento
