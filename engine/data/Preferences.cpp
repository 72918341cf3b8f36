#include "engine/data/Preferences.h"

#include "engine/data/Files.h"

#include <chrono>
#include <future>
#include <map>

namespace engine {

static constexpr const char* fileName = "preferences.json";
static constexpr std::chrono::seconds saveDelay{1}; // changes within this time are saved together

namespace {

using Clock = std::chrono::steady_clock;

struct Store {
    std::string path; // the file that the values were read from
    std::map<std::string, Value> values;
    bool isChanged = false;           // true while there are unsaved changes
    Clock::time_point changedAt;      // time of the first unsaved change
    std::future<bool> backgroundSave; // the latest save that `Preferences::Update` started; its result is false if writing failed

    std::string ToJson() const {
        const bool isIndented = true;
        return WriteJson(WriteRecord(values), isIndented);
    }
    void Save() {
        if (backgroundSave.valid()) {
            const bool hasSucceeded = backgroundSave.get(); // waits until the save has ended
            if (!hasSucceeded) isChanged = true;
        }
        if (!isChanged) return;
        const bool isSaved = Files::WriteAtomically(path, ToJson(), FileAccess::OwnerOnly);
        isChanged = !isSaved;
    }
    void SwitchTo(const std::string& newPath) {
        Save();
        isChanged = false;
        path = newPath;
        values = LoadRecord<std::map<std::string, Value>>(fileName);
    }
    void MarkChanged() {
        if (isChanged) return;
        isChanged = true;
        changedAt = Clock::now();
    }
};

Store store;

// Returns the preferences of the current data folder. Reads them from the disk on first use and after the data folder has changed.
Store& CurrentStore() {
    const std::string path = Files::FullPath(fileName);
    if (store.path != path) store.SwitchTo(path);
    return store;
}

const Value& Find(const std::string& key) {
    static const Value nullValue;
    const auto& values = CurrentStore().values;
    const auto found = values.find(key);
    return found == values.end() ? nullValue : found->second;
}

void Set(const std::string& key, Value newValue) {
    Value& value = CurrentStore().values[key];
    if (value == newValue) return;
    value = std::move(newValue);
    store.MarkChanged();
}

} // namespace

int Preferences::GetInt(const std::string& key, int defaultValue) { return Find(key).ToInt(defaultValue); }
float Preferences::GetFloat(const std::string& key, float defaultValue) { return Find(key).ToFloat(defaultValue); }
std::string Preferences::GetText(const std::string& key, const std::string& defaultValue) { return Find(key).ToText(defaultValue); }
void Preferences::SetInt(const std::string& key, int value) { Set(key, value); }
void Preferences::SetFloat(const std::string& key, float value) { Set(key, value); }
void Preferences::SetText(const std::string& key, const std::string& value) { Set(key, value); }
bool Preferences::Has(const std::string& key) { return CurrentStore().values.contains(key); }

void Preferences::Delete(const std::string& key) {
    const bool wasSet = CurrentStore().values.erase(key) > 0;
    if (wasSet) store.MarkChanged();
}

void Preferences::DeleteAll() {
    CurrentStore().values.clear();
    store.MarkChanged();
}

void Preferences::Save() { CurrentStore().Save(); }

void Preferences::Update() {
    const bool shouldSave = store.isChanged && Clock::now() >= store.changedAt + saveDelay;
    if (!shouldSave) return;
    const bool isStillSaving = store.backgroundSave.valid() && store.backgroundSave.wait_for(std::chrono::seconds(0)) != std::future_status::ready;
    if (isStillSaving) return;

    store.isChanged = false;
    // Write the file on another thread, so that a slow disk doesn't delay the frame.
    const auto writeFile = [path = store.path, json = store.ToJson()] { return Files::WriteAtomically(path, json, FileAccess::OwnerOnly); };
    store.backgroundSave = std::async(std::launch::async, writeFile);
}

} // namespace engine
