/*
 * Looks up the maps and actions of two input assets once, when a controls object is constructed,
 * so that other code can use plain members instead of names. The base class loads the asset first.
 * The derived constructors then fill their structs through RequireMap and RequireAction, where
 * Require turns a null pointer into an exception. The structs hold references to what the asset
 * returned, so they depend on the asset that the base class keeps.
 */
#include "game/vehicle/controls/ZentoControls.h"

#include <stdexcept>

namespace zento {

using namespace engine;

// Throws if something is missing. The asset is part of the program, so this is a programming error.
template <class T> static T& Require(T* found, const std::string& name) {
    if (!found) throw std::logic_error("The controls lack \"" + name + "\".");
    return *found;
}

// The check has to happen in this constructor, because the initialisers of the derived classes
// dereference `asset` right afterwards.
ControlsAsset::ControlsAsset(const std::string& name) : asset(InputActionAsset::Load("input/" + name + ".json")) { Require(asset.get(), name); }
InputActionMap& ControlsAsset::RequireMap(const char* name) const { return Require(asset->FindMap(name), name); }
InputAction& ControlsAsset::RequireAction(const char* map, const char* name) const {
    // A missing map is reported under its own name, such as "Player". A missing action is reported
    // with its map, such as "Player/Horn".
    return Require(RequireMap(map).FindAction(name), std::string(map) + "/" + name);
}

// The braces fill PlayerActions by position, so this order must match the declaration in the
// header. All actions have the same type, so swapped lines would still compile and connect the
// wrong input.
ZentoControls::ZentoControls()
    : ControlsAsset("ZentoControls"), Player{RequireMap("Player"),
                                             RequireAction("Player", "Acceleration"),
                                             RequireAction("Player", "Steer"),
                                             RequireAction("Player", "Brake"),
                                             RequireAction("Player", "Horn"),
                                             RequireAction("Player", "Reset"),
                                             RequireAction("Player", "RearCam"),
                                             RequireAction("Player", "Shoot"),
                                             RequireAction("Player", "Nitrous"),
                                             RequireAction("Player", "CamChange")} {}

SkydashControls::SkydashControls()
    : ControlsAsset("SkydashControls"), Player{RequireMap("Player"),
                                               RequireAction("Player", "Move"),
                                               RequireAction("Player", "Look"),
                                               RequireAction("Player", "Fire"),
                                               RequireAction("Player", "Brake"),
                                               RequireAction("Player", "Horn"),
                                               RequireAction("Player", "Reset"),
                                               RequireAction("Player", "RearCam"),
                                               RequireAction("Player", "ToggleVoice"),
                                               RequireAction("Player", "Steer"),
                                               RequireAction("Player", "Acceleration"),
                                               RequireAction("Player", "Test")},
      UI{RequireMap("UI"),
         RequireAction("UI", "Navigate"),
         RequireAction("UI", "Submit"),
         RequireAction("UI", "Cancel"),
         RequireAction("UI", "Point"),
         RequireAction("UI", "Click"),
         RequireAction("UI", "ScrollWheel"),
         RequireAction("UI", "MiddleClick"),
         RequireAction("UI", "RightClick"),
         RequireAction("UI", "TrackedDevicePosition"),
         RequireAction("UI", "TrackedDeviceOrientation"),
         RequireAction("UI", "Look")} {}

const ControlScheme& SkydashControls::RequireScheme(const char* name) const {
    // This must stay a reference. The function returns an element of this list, which would dangle
    // if the list were a local copy.
    const auto& schemes = asset->controlSchemes;
    const auto found = std::find_if(schemes.begin(), schemes.end(), [&](const ControlScheme& scheme) { return scheme.name == name; });
    return Require(found == schemes.end() ? nullptr : &*found, name);
}

} // namespace zento
