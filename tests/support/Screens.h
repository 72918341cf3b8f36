#pragma once
#include "engine/object/Template.h"
#include "tests/support/Placeholder.h"
#include "tests/support/TestWorld.h"

#include <stdexcept>

namespace zento {

// A main menu without any content, as an entry for MakeScreens.
constexpr const char* emptyMenu = R"({"name": "Menu", "components": [{"type": "UiRect"}, {"type": "Screen_Base", "_screenName": "MainMenu"}]})";

// Creates the given screens, a message box and the loading overlays, arranged as in the landing scene. Each entry of
// `screens` is the name of a template in content/ui/screens/, or a JSON object. Returns the parent of all screens.
inline SceneObject* MakeScreens(const std::vector<std::string>& screens) {
    std::vector<std::string> allScreens = screens;
    allScreens.push_back("LoadingScreen");
    allScreens.push_back("MiniLoadingScreen");
    std::string screenTemplates; // separated by commas
    for (const std::string& screen : allScreens) {
        if (!screenTemplates.empty()) screenTemplates += ", ";
        const bool isJson = screen.front() == '{';
        if (isJson) screenTemplates += screen;
        else screenTemplates += ReplacePlaceholder(R"({"template": "ui/screens/NAME.json"})", "NAME", screen);
    }

    const char* landingJson = R"({
        "name": "Landing",
        "children": [
            {"template": "ui/screens/MessageBox.json"},
            {
                "name": "Screens",
                "components": [{"type": "Canvas"}, {"type": "ScreensManager", "screensHolder": "Holder"}],
                "children": [{
                    "name": "Holder",
                    "active": false,
                    "components": [{"type": "UiRect"}],
                    "children": [SCREENS]
                }]
            }
        ]
    })";
    const auto landingTemplate = Template::FromJson(ReplacePlaceholder(landingJson, "SCREENS", screenTemplates), "test");
    SceneObject* landing = landingTemplate ? landingTemplate->Instantiate() : nullptr;
    if (!landing) throw std::runtime_error("The screens cannot be made: see the error above."); // ends the test
    return landing->Find("Screens/Holder");
}

} // namespace zento
