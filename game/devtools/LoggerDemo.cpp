#include "engine/input/Input.h"
#include "game/core/LoggerUtils.h"

namespace zento::LoggerUtil_Demo {

// Tests the game's own log. The S key logs a success, and the escape key an error. The log is on while this component exists. It is saved when
// the component is destroyed.
class Demo : public Component {
public:
    int tapCount = 0; // how often S, space or escape was pressed

    void Describe(Fields& fields) override {
        Component::Describe(fields);
        fields("tapCount", tapCount);
    }
    void FirstFrame() override {
        LoggerUtils::ToogleLogOnDevice(true);
        LoggerUtils::SetLogProfile(LogProfile::ConsoleDebug);
        LoggerUtils::LogWarning(&object, {"FirstLog"});
    }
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
    void Destroyed() override {
        LoggerUtils::SetLogProfile(LogProfile::Release);
        LoggerUtils::SaveLogFile();
        LoggerUtils::ToogleLogOnDevice(false);
    }
};
static const RegisterComponent<Demo> demo("LoggerDemo");

} // namespace zento::LoggerUtil_Demo
