#include "engine/data/Preferences.h"

#include "engine/data/Files.h"

#include <chrono>
#include <future>
#include <map>

namespace engine {

static constexpr const char* fileName = "preferences.json";
static constexpr std::chrono::seconds saveDelay{1}; // gathers changes that come together

namespace {

using Clock = std::chrono::steady_clock;

struct Store {
    std::string path; // where the values come from; another data folder has other preferences
    std::map<std::string, Value> values;
    bool isChanged = false;
    Clock::time_point changedAt;
    std::future<bool> saving; // the disk may be slow, a frame must not be

    void Save() {
        if (saving.valid() && !saving.get()) isChanged = true; // the disk was full, and may have room again
        if (isChanged) isChanged = !Files::WriteAtomically(path, WriteJson(WriteRecord(values), true), true);
    }
    void Load(const std::string& newPath) {
        Save();
        isChanged = false;
        path = newPath;
        values = LoadRecord<std::map<std::string, Value>>(fileName);
    }
    void NoteChange() {
        if (isChanged) return;
        isChanged = true;
        changedAt = Clock::now();
    }
};

Store store;

Store& Current() {
    const std::string path = Files::FullPath(fileName);
    if (store.path != path) store.Load(path);
    return store;
}

const Value& Find(const std::string& key) {
    static const Value none;
    const auto& values = Current().values;
    const auto found = values.find(key);
    return found == values.end() ? none : found->second;
}

void Set(const std::string& key, Value value) {
    Value& present = Current().values[key];
    if (present == value) return;
    present = std::move(value);
    store.NoteChange();
}

} // namespace

int Preferences::GetInt(const std::string& key, int missing) { return Find(key).ToInt(missing); }
float Preferences::GetFloat(const std::string& key, float missing) { return Find(key).ToFloat(missing); }
std::string Preferences::GetText(const std::string& key, const std::string& missing) { return Find(key).ToText(missing); }
void Preferences::SetInt(const std::string& key, int value) { Set(key, value); }
void Preferences::SetFloat(const std::string& key, float value) { Set(key, value); }
void Preferences::SetText(const std::string& key, const std::string& value) { Set(key, value); }
bool Preferences::Has(const std::string& key) { return Current().values.contains(key); }

void Preferences::Delete(const std::string& key) {
    if (Current().values.erase(key)) Current().NoteChange();
}

void Preferences::DeleteAll() {
    Current().values.clear();
    Current().NoteChange();
}

void Preferences::Save() { Current().Save(); }

void Preferences::Update() {
    if (!store.isChanged || Clock::now() < store.changedAt + saveDelay) return;
    if (store.saving.valid() && store.saving.wait_for(std::chrono::seconds(0)) != std::future_status::ready) return;
    store.isChanged = false;
    store.saving = std::async(std::launch::async,
                              [path = store.path, text = WriteJson(WriteRecord(store.values), true)] { return Files::WriteAtomically(path, text, true); });
}

} // namespace engine
