#pragma once
#include "engine/data/Log.h"
#include "game/Game.h"

#include <cstdint>
#include <deque>

namespace zento {

enum class LogLevel : uint8_t { None = 0, Normal = 1, Verbose = 2 };
enum class LogOutput : uint8_t { Engine = 0, Console = 1, FileOnly = 2 };

struct LogProfile {
    LogLevel Level;          // messages up to this level are printed; errors are always printed
    LogOutput Output;        // messages are only printed if this is Console
    bool SaveToFile = false; // true if SaveLogFile() writes a file

    static const LogProfile EngineDebug, ConsoleDebug, Release;
};

// A value in a log message, converted to text.
class LogPart {
public:
    template <class T> LogPart(const T& value) : text(Join(value)) {}
    LogPart(bool value) : text(value ? "True" : "False") {}
    LogPart(const Value& value) : text(value.IsText() ? value.ToText() : WriteJson(value)) {}
    std::string text;
};
using LogParts = std::initializer_list<LogPart>;

// The game's own log, which players can send in with a problem. It is off until ToogleLogOnDevice(true) is called. Secrets and e-mail addresses
// are masked. Example:
//
//     LoggerUtils::Log(&object, {"Cars are loaded", carCount});
class LoggerUtils {
public:
    static inline bool EnableLogginOnDevice = false;
    static LogProfile profile;
    static inline std::deque<std::string> Messages; // the latest messages
    static constexpr size_t maxMessages = 5000;
    static inline const std::string LogFileDirectory = "AppLogs", LogFileExtension = "txt";
    static constexpr int MaxLogCount = 8; // number of log files that are kept

    static void Log(LogParts parts) { Write(Kind::Log, {}, LogLevel::Normal, parts); }
    static void Log(const SceneObject* object, LogParts parts) { Write(Kind::Log, object, LogLevel::Normal, parts); }
    static void Log(const SceneObject* object, LogLevel level, LogParts parts) { Write(Kind::Log, object, level, parts); }
    static void LogError(LogParts parts) { Write(Kind::Error, {}, LogLevel::Normal, parts); }
    static void LogError(const SceneObject* object, LogParts parts) { Write(Kind::Error, object, LogLevel::Normal, parts); }
    static void LogError(const SceneObject* object, LogLevel level, LogParts parts) { Write(Kind::Error, object, level, parts); }
    static void LogWarning(LogParts parts) { Write(Kind::Warning, {}, LogLevel::Normal, parts); }
    static void LogWarning(const SceneObject* object, LogParts parts) { Write(Kind::Warning, object, LogLevel::Normal, parts); }
    static void LogWarning(const SceneObject* object, LogLevel level, LogParts parts) { Write(Kind::Warning, object, level, parts); }
    static void LogSuccess(LogParts parts) { Write(Kind::Success, {}, LogLevel::Normal, parts); }
    static void LogSuccess(const SceneObject* object, LogParts parts) { Write(Kind::Success, object, LogLevel::Normal, parts); }
    static void LogSuccess(const SceneObject* object, LogLevel level, LogParts parts) { Write(Kind::Success, object, level, parts); }

    static void ToogleLogOnDevice(bool isOn) { EnableLogginOnDevice = isOn; }
    static void SetLogProfile(const LogProfile& newProfile) { profile = newProfile; }
    static void SaveLogFile();
    static std::string Color(const std::string& text, const std::string& colour); // adds tags that colour the text

private:
    enum class Kind { Log, Error, Warning, Success };
    static void Write(Kind kind, const SceneObject* object, LogLevel level, LogParts parts);
};

// Replaces tokens, one-time passwords, device ids and e-mail addresses with "***".
std::string MaskSecrets(const std::string& text);

} // namespace zento
