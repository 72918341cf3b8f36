#include "engine/input/ActionMaps.h"

#include "engine/content/Assets.h"
#include "engine/data/Log.h"
#include "engine/input/ActionParts.h"

#include <algorithm>

namespace engine {

void ActionRecord::Describe(Fields& fields) {
    fields("name", name)("type", type)("id", id)("expectedControlType", expectedControlType)("processors", processors);
    fields("interactions", interactions)("initialStateCheck", initialStateCheck);
}
void BindingRecord::Describe(Fields& fields) {
    fields("name", name)("id", id)("path", path)("interactions", interactions)("processors", processors)("groups", groups);
    fields("action", action)("isComposite", isComposite)("isPartOfComposite", isPartOfComposite);
}
void ControlScheme::Requirement::Describe(Fields& fields) { fields("devicePath", devicePath)("isOptional", isOptional)("isOR", isOR); }
void ControlScheme::Describe(Fields& fields) { fields("name", name)("bindingGroup", bindingGroup)("devices", devices); }

// ---- maps ----

InputActionMap::~InputActionMap() {
    Devices::controlChanged.Remove(changeListener);
    Devices::releasing.Remove(releaseListener);
    Devices::updated.Remove(updateListener);
}

// A listener of an action may disable the map or let go of the asset, so the map holds itself meanwhile.
void InputActionMap::ForEachAction(void (InputAction::*step)()) {
    const auto self = shared_from_this();
    for (const auto& action : actions) (action.get()->*step)();
}

void InputActionMap::Enable() {
    if (isEnabled) return;
    isEnabled = true;
    changeListener = Devices::controlChanged.Add([this](const Device& device, const std::string& control) {
        const auto self = shared_from_this();
        for (const auto& action : actions)
            if (isEnabled) action->Follow(device, control);
    });
    releaseListener = Devices::releasing.Add([this] { ForEachAction(&InputAction::Cancel); });
    updateListener = Devices::updated.Add([this] { ForEachAction(&InputAction::FollowTime); });
    ForEachAction(&InputAction::ReadAll);
}

void InputActionMap::Disable() {
    if (!isEnabled) return;
    isEnabled = false;
    Devices::controlChanged.Remove(changeListener);
    Devices::releasing.Remove(releaseListener);
    Devices::updated.Remove(updateListener);
    ForEachAction(&InputAction::Cancel);
}

InputAction* InputActionMap::FindAction(std::string_view actionName) const {
    for (const auto& action : actions)
        if (action->name == actionName) return action.get();
    return nullptr;
}

// ---- assets ----

namespace {

struct MapRecord {
    std::string name, id;
    std::vector<ActionRecord> actions;
    std::vector<BindingRecord> bindings;
    void Describe(Fields& fields) { fields("name", name)("id", id)("actions", actions)("bindings", bindings); }
};
struct AssetRecord {
    std::string name;
    std::vector<MapRecord> maps;
    std::vector<ControlScheme> controlSchemes;
    void Describe(Fields& fields) { fields("name", name)("maps", maps)("controlSchemes", controlSchemes); }
};

void CheckActions(const AssetRecord& asset, FieldReader& reader) {
    for (const MapRecord& map : asset.maps) {
        const auto fail = [&](const auto&... parts) { reader.Fail(Join("map \"", map.name, "\": ", parts...)); };
        for (const ActionRecord& action : map.actions) {
            if (!FindActionType(action.type)) fail("action \"", action.name, "\" has the unknown type \"", action.type, "\"");
            if (!action.interactions.empty()) fail("action \"", action.name, "\": interactions belong to its bindings");
        }
        const BindingRecord* composite = nullptr;
        for (const BindingRecord& binding : map.bindings) {
            if (binding.isComposite) composite = &binding;
            else if (!binding.isPartOfComposite) composite = nullptr;
            const bool isKnown = std::any_of(map.actions.begin(), map.actions.end(), [&](const auto& action) { return action.name == binding.action; });
            if (!isKnown) fail("\"", binding.path, "\" is bound to the unknown action \"", binding.action, "\"");
            if (binding.isPartOfComposite && !composite) fail("\"", binding.path, "\" is part of no composite");
            if (const std::string problem = CheckBinding(binding, composite); !problem.empty()) fail("\"", binding.path, "\": ", problem);
        }
    }
}

} // namespace

std::shared_ptr<InputActionAsset> InputActionAsset::FromJson(std::string_view json, const std::string& source) {
    FieldReader reader(source);
    AssetRecord record;
    reader.ReadStrictJson(json, record);
    if (reader.errors.empty()) CheckActions(record, reader);
    LogReadErrors(reader);
    if (!reader.errors.empty()) return nullptr;

    const auto asset = std::make_shared<InputActionAsset>();
    asset->name = record.name;
    asset->controlSchemes = record.controlSchemes;
    for (const MapRecord& mapRecord : record.maps) {
        const auto& map = asset->maps.emplace_back(std::make_shared<InputActionMap>(*asset, mapRecord.name));
        for (const ActionRecord& action : mapRecord.actions) map->actions.push_back(std::make_unique<InputAction>(*map, action));
        for (const BindingRecord& binding : mapRecord.bindings) map->FindAction(binding.action)->AddBinding(binding);
        asset->bindings.insert(asset->bindings.end(), mapRecord.bindings.begin(), mapRecord.bindings.end());
    }
    return asset;
}

std::shared_ptr<InputActionAsset> InputActionAsset::Load(const std::string& path) {
    const auto bytes = AssetFiles::Read(path);
    if (bytes) return FromJson(*bytes, path);
    LogError("There is no asset \"", path, "\".");
    return nullptr;
}

InputActionMap* InputActionAsset::FindMap(std::string_view mapName) const {
    for (const auto& map : maps)
        if (map->name == mapName) return map.get();
    return nullptr;
}

InputAction* InputActionAsset::FindAction(std::string_view path) const {
    const size_t slash = path.find('/');
    for (const auto& map : maps) {
        if (slash != std::string_view::npos && map->name != path.substr(0, slash)) continue;
        if (InputAction* action = map->FindAction(slash == std::string_view::npos ? path : path.substr(slash + 1))) return action;
    }
    return nullptr;
}

void InputActionAsset::Enable() {
    for (const auto& map : maps) map->Enable();
}
void InputActionAsset::Disable() {
    for (const auto& map : maps) map->Disable();
}

} // namespace engine
