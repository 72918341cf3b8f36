#pragma once
#include "engine/data/Log.h"
#include "game/Game.h"

#include <exception>

namespace zento {

// The engine's debug log behind optional conditions. Assertions do nothing.
class DebugX {
public:
    using Arguments = std::initializer_list<std::string>;

    static void Assert(bool) {}
    static void Assert(bool, const SceneObject*) {}
    static void Assert(bool, const std::string&, const SceneObject* = nullptr) {}
    static void AssertFormat(bool, const std::string&, Arguments) {}
    static void AssertFormat(bool, const SceneObject*, const std::string&, Arguments) {}
    static void LogAssertion(const std::string&, bool = true) {}
    static void LogAssertion(const std::string&, const SceneObject*, bool = true) {}
    static void LogAssertionFormat(const std::string&, Arguments) {}
    static void LogAssertionFormat(const std::string&, bool, Arguments) {}
    static void LogAssertionFormat(const SceneObject*, const std::string&, Arguments) {}
    static void LogAssertionFormat(const SceneObject*, const std::string&, bool, Arguments) {}

    // What only a development tool can do; none does anything while the tool is missing.
    static inline Action OnBreak, OnClearDeveloperConsole;
    static inline std::function<void(Vector3 start, Vector3 end, Colour colour, float duration, bool depthTest)> OnDrawLine;
    static void Break() {
        if (OnBreak) OnBreak();
    }
    static void ClearDeveloperConsole() {
        if (OnClearDeveloperConsole) OnClearDeveloperConsole();
    }
    static void DrawLine(Vector3 start, Vector3 end, Colour colour = {}, float duration = 0, bool depthTest = true) {
        if (OnDrawLine) OnDrawLine(start, end, colour, duration, depthTest);
    }
    static void DrawRay(Vector3 start, Vector3 direction, Colour colour = {}, float duration = 0, bool depthTest = true) {
        DrawLine(start, start + direction, colour, duration, depthTest);
    }

    static void Log(const std::string& message, bool condition = true) { Write(engine::LogLevel::Info, nullptr, message, condition); }
    static void Log(const std::string& message, const SceneObject* context, bool condition = true) {
        Write(engine::LogLevel::Info, context, message, condition);
    }
    static void LogError(const std::string& message, bool condition = true) { Write(engine::LogLevel::Error, nullptr, message, condition); }
    static void LogError(const std::string& message, const SceneObject* context, bool condition = true) {
        Write(engine::LogLevel::Error, context, message, condition);
    }
    static void LogWarning(const std::string& message, bool condition = true) { Write(engine::LogLevel::Warning, nullptr, message, condition); }
    static void LogWarning(const std::string& message, const SceneObject* context, bool condition = true) {
        Write(engine::LogLevel::Warning, context, message, condition);
    }
    static void LogException(const std::exception& exception, bool condition = true) { LogError(exception.what(), condition); }
    static void LogException(const std::exception& exception, const SceneObject* context, bool condition = true) {
        LogError(exception.what(), context, condition);
    }

    // "{0}" and so on stand for the arguments.
    static void LogFormat(const std::string& format, Arguments arguments) { LogFormat(nullptr, format, true, arguments); }
    static void LogFormat(const std::string& format, bool condition, Arguments arguments) { LogFormat(nullptr, format, condition, arguments); }
    static void LogFormat(const SceneObject* context, const std::string& format, Arguments arguments) { LogFormat(context, format, true, arguments); }
    static void LogFormat(const SceneObject* context, const std::string& format, bool condition, Arguments arguments) {
        Write(engine::LogLevel::Info, context, Filled(format, arguments), condition);
    }
    static void LogErrorFormat(const std::string& format, Arguments arguments) { LogErrorFormat(nullptr, format, true, arguments); }
    static void LogErrorFormat(const std::string& format, bool condition, Arguments arguments) { LogErrorFormat(nullptr, format, condition, arguments); }
    static void LogErrorFormat(const SceneObject* context, const std::string& format, Arguments arguments) { LogErrorFormat(context, format, true, arguments); }
    static void LogErrorFormat(const SceneObject* context, const std::string& format, bool condition, Arguments arguments) {
        Write(engine::LogLevel::Error, context, Filled(format, arguments), condition);
    }
    static void LogWarningFormat(const std::string& format, Arguments arguments) { LogWarningFormat(nullptr, format, true, arguments); }
    static void LogWarningFormat(const std::string& format, bool condition, Arguments arguments) { LogWarningFormat(nullptr, format, condition, arguments); }
    static void LogWarningFormat(const SceneObject* context, const std::string& format, Arguments arguments) {
        LogWarningFormat(context, format, true, arguments);
    }
    static void LogWarningFormat(const SceneObject* context, const std::string& format, bool condition, Arguments arguments) {
        Write(engine::LogLevel::Warning, context, Filled(format, arguments), condition);
    }

private:
    static void Write(engine::LogLevel level, const SceneObject* context, const std::string& message, bool condition) {
        if (condition) WriteLog(level, context ? message + " (" + context->Path() + ")" : message);
    }
    static std::string Filled(std::string format, Arguments arguments);
};

} // namespace zento
