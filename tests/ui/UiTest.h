#pragma once
#include "engine/app/Window.h"
#include "engine/input/Input.h"
#include "engine/object/Template.h"
#include "engine/ui/UiRect.h"
#include "tests/support/Placeholder.h"
#include "tests/support/TestWorld.h"

#include <stdexcept>

namespace engine {

// The window has 1000 x 500 pixels, and the canvas is 2000 x 1000 units large. So two units are one pixel.
class UiTest : public TestWorld {
public:
    static constexpr float width = 1000, height = 500; // pixels
    static constexpr float unitsPerPixel = 2;
    SceneObject* canvas = nullptr;

    void SetUp() override { Window::Resize(int(width), int(height)); }
    void TearDown() override {
        EXPECT_EQ(complaints, std::vector<std::string>());
        Window::Resize(1280, 720); // the size that other tests expect
    }

    // Creates a canvas with these children. They are templates in JSON, separated by commas.
    SceneObject& CreateCanvas(const std::string& children) {
        const char* canvasJson = R"({
            "name": "Canvas",
            "components": [{"type": "Canvas", "referenceSize": [2000, 1000]}],
            "children": [CHILDREN]
        })";
        const auto canvasTemplate = Template::FromJson(ReplacePlaceholder(canvasJson, "CHILDREN", children), "test");
        canvas = canvasTemplate ? canvasTemplate->Instantiate() : nullptr;
        if (!canvas) throw std::runtime_error("The canvas cannot be created: see the error above."); // ends the test
        Step(2);
        return *canvas;
    }
    // Returns a component of an object on the canvas.
    template <class T> T& Get(const char* path) { return *canvas->Find(path)->Get<T>(); }
    // Returns the middle of an object in window pixels.
    Vector2 CentreOf(const char* path) { return Get<UiRect>(path).ScreenRect().Centre(); }

    // ---- input; each of these functions runs at least one frame ----
    void PutFinger(Vector2 position, int finger = 1) { SendTouch(Touch::Phase::Began, position, finger); }
    void MoveFinger(Vector2 position, int finger = 1) { SendTouch(Touch::Phase::Moved, position, finger); }
    void LiftFinger(Vector2 position, int finger = 1) { SendTouch(Touch::Phase::Ended, position, finger); }
    void Tap(Vector2 position) {
        PutFinger(position);
        LiftFinger(position);
    }
    void TypeText(const std::string& text) {
        Input::SimulateText(text);
        Step();
    }
    void PressKey(const std::string& key) {
        Input::SimulateKey(key, true);
        Step();
        Input::SimulateKey(key, false);
        Step();
    }
    // Runs frames for 0.6 seconds. After that, a second tap on the same control doesn't count as a double click.
    void WaitForNextTap() { Step(30); }

private:
    void SendTouch(Touch::Phase phase, Vector2 position, int finger) {
        Input::SimulateTouch(finger, phase, position);
        Step();
    }
};

} // namespace engine
