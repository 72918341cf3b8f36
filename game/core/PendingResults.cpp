#include "game/core/PendingResults.h"

#include "engine/data/Preferences.h"
#include "game/core/GameDataManager.h"

#include <algorithm>

namespace zento {

static const std::string key = "T_R"; // the first as an object, or a list of them
static const std::string driver = "gid";

static std::string Player() { return GameDataManager::instance ? GameDataManager::instance->Gid() : std::string(); }
static bool IsOwn(const Value& result) { return !result.Has(driver) || result[driver].ToText() == Player(); }

static Value::List Read() {
    const Value saved = ParseJson(Preferences::GetText(key)).value;
    return saved.IsObject() ? Value::List{saved} : saved.Items();
}
static void Write(Value::List results) {
    if (results.empty()) Preferences::Delete(key);
    else Preferences::SetText(key, WriteJson(results.size() == 1 ? results.front() : Value(std::move(results))));
}

Value PendingResults::Store(const Form& form) {
    Value result = Value::MakeObject();
    for (const auto& [name, value] : form) result.Set(name, value);
    if (!Player().empty()) result.Set(driver, Player());
    Value::List results = Read();
    results.push_back(result);
    Write(std::move(results));
    return result;
}

void PendingResults::Remove(const Value& kept) {
    Value::List results = Read();
    std::erase(results, kept);
    Write(std::move(results));
}

void PendingResults::RemoveAll() {
    Value::List results = Read();
    std::erase_if(results, IsOwn);
    Write(std::move(results));
}

Value PendingResults::Next() {
    const Value::List results = Read();
    const auto next = std::ranges::find_if(results, IsOwn);
    return next == results.end() ? Value() : *next;
}

PendingResults::Form PendingResults::ToForm(const Value& kept) {
    Form form;
    for (const Value::Member& field : kept.Entries())
        if (field.key != driver) form.emplace_back(field.key, field.value.ToText());
    return form;
}

} // namespace zento
