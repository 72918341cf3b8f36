/*
 * Keeps unsent race results as JSON under a single preference. Each operation reads the whole
 * list, changes it and writes it back, so nothing is cached between calls. A result is stored,
 * later fetched with Next(), turned into a request with ToForm(), and finally passed unchanged to
 * Remove().
 */
#include "game/core/PendingResults.h"

#include "engine/data/Preferences.h"
#include "game/core/GameDataManager.h"

#include <algorithm>

namespace zento {

static const std::string preferenceKey = "T_R"; // contains one result as an object, or a list of results
static const std::string accountKey = "gid";    // field of a result that identifies the account

static std::string CurrentAccount() { return GameDataManager::instance ? GameDataManager::instance->Gid() : std::string(); }

// A result without an account id counts as belonging to whichever account is current.
static bool BelongsToCurrentAccount(const Value& result) { return !result.Has(accountKey) || result[accountKey].ToText() == CurrentAccount(); }

static Value::List LoadResults() {
    const Value saved = ParseJson(Preferences::GetText(preferenceKey)).value;
    // A single result is saved as a bare object, so it is wrapped in a list here.
    return saved.IsObject() ? Value::List{saved} : saved.Items();
}

static void SaveResults(Value::List results) {
    if (results.empty()) {
        Preferences::Delete(preferenceKey);
        return;
    }
    // One result is written as an object, two or more as a list. LoadResults() must accept both
    // forms.
    const Value saved = results.size() == 1 ? results.front() : Value(std::move(results));
    Preferences::SetText(preferenceKey, WriteJson(saved));
}

Value PendingResults::Store(const Form& form) {
    Value result = Value::MakeObject();
    for (const auto& [name, value] : form) result.Set(name, value);
    // Without a current account the field is left out, and the result can be sent by the next
    // account that logs in.
    if (!CurrentAccount().empty()) result.Set(accountKey, CurrentAccount());
    Value::List results = LoadResults();
    results.push_back(result);
    SaveResults(std::move(results));
    return result;
}

void PendingResults::Remove(const Value& result) {
    Value::List results = LoadResults();
    // Compares whole values, including the account id, so the argument must be exactly what
    // Store() or Next() returned.
    std::erase(results, result);
    SaveResults(std::move(results));
}

void PendingResults::RemoveAll() {
    Value::List results = LoadResults();
    std::erase_if(results, BelongsToCurrentAccount);
    SaveResults(std::move(results));
}

Value PendingResults::Next() {
    const Value::List results = LoadResults();
    // Store() appends, so the first match is the oldest.
    const auto next = std::ranges::find_if(results, BelongsToCurrentAccount);
    return next == results.end() ? Value() : *next;
}

PendingResults::Form PendingResults::ToForm(const Value& result) {
    Form form;
    for (const Value::Member& field : result.Entries())
        if (field.key != accountKey) form.emplace_back(field.key, field.value.ToText());
    return form;
}

} // namespace zento
