#pragma once
#include "engine/object/Template.h"
#include "tests/support/TestWorld.h"

#include <stdexcept>

namespace zento {

// Creates the given screens, a message box and the loading overlays, arranged as in the landing scene. Each entry of
// `screens` is the name of a template, or a JSON object.
inline SceneObject* MakeScreens(const std::vector<std::string>& screens) {
    std::string children;
    for (const std::string& screen : screens) children += screen.front() == '{' ? screen + "," : R"({"template": "ui/screens/)" + screen + R"(.json"},)";
    const auto made = Template::FromJson(R"({"name": "Landing", "children": [{"template": "ui/screens/MessageBox.json"},
        {"name": "Screens", "components": [{"type": "Canvas"}, {"type": "ScreensManager", "screensHolder": "Holder"}], "children": [
            {"name": "Holder", "active": false, "components": [{"type": "UiRect"}], "children": [)" +
                                             children + R"(
                {"template": "ui/screens/LoadingScreen.json"}, {"template": "ui/screens/MiniLoadingScreen.json"}]}]}]})",
                                         "test");
    SceneObject* landing = made ? made->Instantiate() : nullptr;
    if (!landing) throw std::runtime_error("The screens cannot be made: see the error above."); // ends the test
    return landing->Find("Screens/Holder");
}
constexpr const char* emptyMenu = R"({"name": "Menu", "components": [{"type": "UiRect"}, {"type": "Screen_Base", "_screenName": "MainMenu"}]})";

} // namespace zento
