#include "engine/input/Input.h"
#include "game/core/LoggerUtils.h"

namespace zento::LoggerUtil_Demo {

// Shows the kinds of lines: S, space and escape.
class Demo : public Component {
public:
    int tapCount = 0;

    void FirstFrame() override { LoggerUtils::LogWarning(&object, {"FirstLog"}); }
    void Frame() override {
        if (Input::WasKeyPressed("s")) {
            ++tapCount;
            LoggerUtils::LogSuccess(&object, {"Success"});
        }
        if (Input::WasKeyPressed("space")) ++tapCount;
        if (Input::WasKeyPressed("escape")) {
            ++tapCount;
            LoggerUtils::LogError(&object, {"Pressed Escape!"});
        }
    }
};
static const RegisterComponent<Demo> demo("LoggerDemo");

} // namespace zento::LoggerUtil_Demo
