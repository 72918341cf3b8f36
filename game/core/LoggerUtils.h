#pragma once
#include "engine/data/Log.h"
#include "game/Game.h"

#include <cstdint>
#include <deque>

namespace zento {

enum class LogLevel : uint8_t { None = 0, Normal = 1, Verbose = 2 };
enum class LogOutput : uint8_t { Engine = 0, Console = 1, FileOnly = 2 };

struct LogProfile {
    LogLevel Level;
    LogOutput Output;
    bool SaveToFile = false;

    static const LogProfile EngineDebug, ConsoleDebug, Release;
};

// One value of a line.
class LogPart {
public:
    template <class T> LogPart(const T& value) : text(Join(value)) {}
    LogPart(bool value) : text(value ? "True" : "False") {}
    LogPart(const Value& value) : text(value.IsText() ? value.ToText() : WriteJson(value)) {}
    std::string text;
};
using LogParts = std::initializer_list<LogPart>;

// The game's own log: LoggerUtils::Log(this, {"Ready", count}). Nothing is kept until it is switched on for the device.
// Secrets and addresses are masked in every line.
class LoggerUtils {
public:
    static inline bool EnableLogginOnDevice = false;
    static LogProfile profile;
    static inline std::deque<std::string> Messages; // the latest
    static constexpr size_t maxMessages = 5000;
    static inline const std::string LogFileDirectory = "AppLogs", LogFileExtension = "txt";
    static constexpr int MaxLogCount = 8; // files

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
    static std::string Color(const std::string& text, const std::string& colour);

private:
    enum class Kind { Log, Error, Warning, Success };
    static void Write(Kind kind, const SceneObject* object, LogLevel level, LogParts parts);
};

// The text without what must not be read in a log: tokens, one-time passwords, e-mail addresses.
std::string WithoutSecrets(const std::string& text);

} // namespace zento
