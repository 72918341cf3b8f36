/*
 * Gives game code one place for log messages, assertions and debug drawing. The log functions
 * differ only in level, optional scene object and optional condition, and they all pass through
 * Write, which decides whether anything reaches the engine's log. The format variants first build
 * their text with ReplacePlaceholders and then take the same path. Drawing and console functions
 * don't log; they forward to callbacks that are shared by the whole program and may be empty.
 */
#pragma once
#include "engine/data/Log.h"
#include "game/Game.h"

#include <exception>

namespace zento {

// Writes to the engine's log. Most functions take a condition and write nothing if it is false. The assertions do nothing at all.
class DebugX {
public:
    using Arguments = std::initializer_list<std::string>;

    // The bodies are empty, but a caller still evaluates the arguments. Side effects in a
    // condition therefore still happen, and a message is still built.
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

    // Development tools can set these callbacks. Without them, the functions below do nothing.
    static inline Action OnBreak, OnClearDeveloperConsole;
    // Calling an empty std::function throws an exception, so DrawLine tests the callback first.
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
    // The length of `direction` counts, as it is added to the start: from (1, 0, 0) with direction
    // (0, 0, 5), the line ends at (1, 0, 5).
    static void DrawRay(Vector3 start, Vector3 direction, Colour colour = {}, float duration = 0, bool depthTest = true) {
        DrawLine(start, start + direction, colour, duration, depthTest);
    }

    static void Log(const std::string& message, bool condition = true) { Write(engine::LogLevel::Info, nullptr, message, condition); }
    // A SceneObject pointer as second argument selects this overload, because C++ ranks the
    // conversion of a pointer to bool lower. The condition then moves to third place.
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
    // Only the text from what() is written, as an error. The type of the exception doesn't appear
    // in the log.
    static void LogException(const std::exception& exception, bool condition = true) { LogError(exception.what(), condition); }
    static void LogException(const std::exception& exception, const SceneObject* context, bool condition = true) {
        LogError(exception.what(), context, condition);
    }

    // In the format, {0} is replaced by the first argument, {1} by the second, and so on.
    static void LogFormat(const std::string& format, Arguments arguments) { LogFormat(nullptr, format, true, arguments); }
    // The shorter forms fill in a null context or a true condition and end in the form with four
    // parameters, which does the work.
    static void LogFormat(const std::string& format, bool condition, Arguments arguments) { LogFormat(nullptr, format, condition, arguments); }
    static void LogFormat(const SceneObject* context, const std::string& format, Arguments arguments) { LogFormat(context, format, true, arguments); }
    // The placeholders are filled before Write tests the condition. A false condition saves the
    // output, but not the work of building the text.
    static void LogFormat(const SceneObject* context, const std::string& format, bool condition, Arguments arguments) {
        Write(engine::LogLevel::Info, context, ReplacePlaceholders(format, arguments), condition);
    }
    static void LogErrorFormat(const std::string& format, Arguments arguments) { LogErrorFormat(nullptr, format, true, arguments); }
    static void LogErrorFormat(const std::string& format, bool condition, Arguments arguments) { LogErrorFormat(nullptr, format, condition, arguments); }
    static void LogErrorFormat(const SceneObject* context, const std::string& format, Arguments arguments) { LogErrorFormat(context, format, true, arguments); }
    static void LogErrorFormat(const SceneObject* context, const std::string& format, bool condition, Arguments arguments) {
        Write(engine::LogLevel::Error, context, ReplacePlaceholders(format, arguments), condition);
    }
    static void LogWarningFormat(const std::string& format, Arguments arguments) { LogWarningFormat(nullptr, format, true, arguments); }
    static void LogWarningFormat(const std::string& format, bool condition, Arguments arguments) { LogWarningFormat(nullptr, format, condition, arguments); }
    static void LogWarningFormat(const SceneObject* context, const std::string& format, Arguments arguments) {
        LogWarningFormat(context, format, true, arguments);
    }
    static void LogWarningFormat(const SceneObject* context, const std::string& format, bool condition, Arguments arguments) {
        Write(engine::LogLevel::Warning, context, ReplacePlaceholders(format, arguments), condition);
    }

private:
    // Adds the path of the object, if there is one: "Wheel lost" for an object with the path
    // "Track/Car" becomes "Wheel lost (Track/Car)". With a false condition, Path() isn't called
    // and no text is joined.
    static void Write(engine::LogLevel level, const SceneObject* context, const std::string& message, bool condition) {
        if (condition) WriteLog(level, context ? message + " (" + context->Path() + ")" : message);
    }
    // Edits its own copy of the format. A placeholder without an argument stays as it is, and an
    // argument without a placeholder is dropped: "{0} of {2}" with "a" and "b" gives "a of {2}".
    static std::string ReplacePlaceholders(std::string format, Arguments arguments);
};

} // namespace zento
