/*
 * Loads an input asset by name and resolves its maps and actions. ControlsAsset is constructed
 * first and loads the asset; ZentoControls and SkydashControls then look up every map and action
 * they pass on, once. Each lookup goes through Require, so a name that the asset lacks stops the
 * construction with an exception instead of leaving a null pointer for later.
 */
#include "game/vehicle/ZentoControls.h"

#include <stdexcept>

namespace zento {

using namespace engine;

// Throws if something is missing. The asset is part of the program, so this is a programming error.
template <class T> static T& Require(T* found, const std::string& name) {
    if (!found) throw std::logic_error("The controls lack \"" + name + "\".");
    return *found;
}

ControlsAsset::ControlsAsset(const std::string& name) : asset(InputActionAsset::Load("input/" + name + ".json")) { Require(asset.get(), name); }
InputActionMap& ControlsAsset::Map(const char* name) const { return Require(asset->FindMap(name), name); }
// The map is looked up first, so a missing map is reported by its own name, and a missing action
// together with its map, such as "Player/Steer".
InputAction& ControlsAsset::Action(const char* map, const char* name) const { return Require(Map(map).FindAction(name), std::string(map) + "/" + name); }

// The actions are matched to the fields of Player by position, not by name. Two swapped lines
// would still compile, because all of them are InputAction references, and would silently exchange
// two controls.
ZentoControls::ZentoControls()
    : ControlsAsset("ZentoControls"), Player{Map("Player"),
                                             Action("Player", "Acceleration"),
                                             Action("Player", "Steer"),
                                             Action("Player", "Brake"),
                                             Action("Player", "Horn"),
                                             Action("Player", "Reset"),
                                             Action("Player", "RearCam"),
                                             Action("Player", "Shoot"),
                                             Action("Player", "Nitrous"),
                                             Action("Player", "CamChange")} {}

SkydashControls::SkydashControls()
    : ControlsAsset("SkydashControls"), Player{Map("Player"),
                                               Action("Player", "Move"),
                                               Action("Player", "Look"),
                                               Action("Player", "Fire"),
                                               Action("Player", "Brake"),
                                               Action("Player", "Horn"),
                                               Action("Player", "Reset"),
                                               Action("Player", "RearCam"),
                                               Action("Player", "ToggleVoice"),
                                               Action("Player", "Steer"),
                                               Action("Player", "Acceleration"),
                                               Action("Player", "Test")},
      UI{Map("UI"),
         Action("UI", "Navigate"),
         Action("UI", "Submit"),
         Action("UI", "Cancel"),
         Action("UI", "Point"),
         Action("UI", "Click"),
         Action("UI", "ScrollWheel"),
         Action("UI", "MiddleClick"),
         Action("UI", "RightClick"),
         Action("UI", "TrackedDevicePosition"),
         Action("UI", "TrackedDeviceOrientation"),
         Action("UI", "Look")} {}

const ControlScheme& SkydashControls::Scheme(const char* name) const {
    const auto& schemes = asset->controlSchemes;
    const auto found = std::find_if(schemes.begin(), schemes.end(), [&](const ControlScheme& scheme) { return scheme.name == name; });
    // The reference points into the asset's own list, so it stays valid only while the asset lives
    // and the list isn't changed. An unknown name becomes a null pointer here, which Require turns
    // into the exception.
    return Require(found == schemes.end() ? nullptr : &*found, name);
}

} // namespace zento
