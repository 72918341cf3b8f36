/*
 * Turns JSON files into maps of actions and connects enabled maps to the events of the devices.
 * Loading reads the text into plain records, checks these, and builds the asset only if there were
 * no errors. An enabled map then forwards control changes, releases and updates from Devices to
 * its actions, which raise events for the game. Listeners of these events can switch the map on or
 * off in turn, so Enable and Disable set the flag and their own listeners before they call any
 * action.
 */
#include "engine/input/ActionMaps.h"

#include "engine/content/Assets.h"
#include "engine/data/Log.h"
#include "engine/input/ActionParts.h"

#include <algorithm>

namespace engine {

// The quoted names are the keys in the JSON files. A member can be renamed freely, but a changed
// key no longer fits existing files.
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

InputActionMap::~InputActionMap() { StopListening(); }

void InputActionMap::StopListening() {
    Devices::controlChanged.Remove(changeListener);
    Devices::releasing.Remove(releaseListener);
    Devices::updated.Remove(updateListener);
}

void InputActionMap::Enable() {
    // A second call must not add the listeners again: the new ids would replace the old ones, and
    // StopListening could then no longer remove the first set.
    if (isEnabled) return;
    isEnabled = true;
    changeListener = Devices::controlChanged.Add([this](const InputDevice& device, const std::string& control) { HandleControlChange(device, control); });
    releaseListener = Devices::releasing.Add([this] { ForEachAction(&InputAction::Cancel); });
    // Time limits can run out while no control changes, so they need this regular check.
    // ForEachAction's parameter type picks the overload of CheckTimeLimits that takes no binding.
    updateListener = Devices::updated.Add([this] { ForEachAction(&InputAction::CheckTimeLimits); });
    ForEachAction(&InputAction::ReadInitialState);
}

void InputActionMap::Disable() {
    if (!isEnabled) return;
    isEnabled = false;
    StopListening();
    ForEachAction(&InputAction::Cancel);
}

void InputActionMap::HandleControlChange(const InputDevice& device, const std::string& control) {
    const auto self = shared_from_this(); // see ForEachAction
    for (const auto& action : actions)
        if (isEnabled) action->HandleControlChange(device, control); // a listener may have disabled the map
}

// Unlike HandleControlChange, this doesn't test `isEnabled`: Disable has already cleared it when
// it calls Cancel, which must still reach every action.
void InputActionMap::ForEachAction(void (InputAction::*function)()) {
    const auto self = shared_from_this(); // a listener of an action may destroy the asset; this keeps the map alive until the loop ends
    for (const auto& action : actions) (action.get()->*function)();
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

// Adds a line to the reader's errors for each mistake.
void CheckActions(const MapRecord& map, FieldReader& reader) {
    const auto fail = [&](const auto&... parts) { reader.Fail(Join("map \"", map.name, "\": ", parts...)); };
    for (const ActionRecord& action : map.actions) {
        // Without this check, the constructor of InputAction would silently treat an unknown type
        // as Value.
        if (!FindActionType(action.type)) fail("action \"", action.name, "\" has the unknown type \"", action.type, "\"");
        // AddBinding reads the interactions of bindings only, so those of an action would have no
        // effect.
        if (!action.interactions.empty()) fail("action \"", action.name, "\": interactions belong to its bindings");
    }
}

void CheckBindings(const MapRecord& map, FieldReader& reader) {
    const auto fail = [&](const BindingRecord& binding, const auto&... parts) {
        reader.Fail(Join("map \"", map.name, "\": \"", binding.path, "\"", parts...));
    };
    const auto hasAction = [&](const std::string& name) {
        return std::any_of(map.actions.begin(), map.actions.end(), [&](const ActionRecord& action) { return action.name == name; });
    };
    const BindingRecord* composite = nullptr; // the composite that the current binding can be part of
    for (const BindingRecord& binding : map.bindings) {
        // A part leaves `composite` as it is, so several parts can follow one composite. A plain
        // binding ends the group: in the order composite, part, plain, part, the last part is
        // reported as an error.
        if (binding.isComposite) composite = &binding;
        else if (!binding.isPartOfComposite) composite = nullptr;

        if (!hasAction(binding.action)) fail(binding, " is bound to the unknown action \"", binding.action, "\"");
        if (binding.isPartOfComposite && !composite) fail(binding, " is part of no composite");
        const std::string problem = FindBindingProblem(binding, composite);
        if (!problem.empty()) fail(binding, ": ", problem);
    }
}

} // namespace

std::shared_ptr<InputActionAsset> InputActionAsset::FromJson(std::string_view json, const std::string& source) {
    FieldReader reader(source);
    AssetRecord record;
    reader.ReadStrictJson(json, record);
    // The checks run only on records that were read without errors, so one mistake in the JSON
    // doesn't cause misleading messages about missing actions.
    if (reader.errors.empty()) {
        for (const MapRecord& map : record.maps) {
            CheckActions(map, reader);
            CheckBindings(map, reader);
        }
    }
    LogReadErrors(reader);
    if (!reader.errors.empty()) return nullptr;

    const auto asset = std::make_shared<InputActionAsset>();
    asset->name = record.name;
    asset->controlSchemes = record.controlSchemes;
    for (const MapRecord& mapRecord : record.maps) {
        // Maps must be owned by a shared pointer, because their loops call shared_from_this, which
        // throws otherwise.
        const auto& map = asset->maps.emplace_back(std::make_shared<InputActionMap>(*asset, mapRecord.name));
        for (const ActionRecord& action : mapRecord.actions) map->actions.push_back(std::make_unique<InputAction>(*map, action));
        // All actions of the map exist by now, and CheckBindings has made sure that each name is
        // found, so the result can't be null. The order of the file matters, since AddBinding
        // attaches a part to the last binding of its action.
        for (const BindingRecord& binding : mapRecord.bindings) map->FindAction(binding.action)->AddBinding(binding);
        // This list joins the bindings of all maps in file order. The actions were built from the
        // records, so later changes to the list don't affect them.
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
    // Only the first slash separates: "Player/Steer" gives the map "Player" and the action
    // "Steer".
    const size_t slash = path.find('/');
    const bool hasMapName = slash != std::string_view::npos;
    const std::string_view mapName = hasMapName ? path.substr(0, slash) : "";
    const std::string_view actionName = hasMapName ? path.substr(slash + 1) : path;
    // Without a map name, the first map in file order that has the action wins, even if later maps
    // have one of the same name.
    for (const auto& map : maps) {
        if (hasMapName && map->name != mapName) continue;
        if (InputAction* action = map->FindAction(actionName)) return action;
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
