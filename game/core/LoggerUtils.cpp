#include "game/core/LoggerUtils.h"

#include "engine/time/LocalTime.h"
#include "game/core/FileUtils.h"
#include "game/core/GameDataManager.h"

#include <cctype>
#include <cstdio>

namespace zento {

const LogProfile LogProfile::EngineDebug{LogLevel::Verbose, LogOutput::Engine};
const LogProfile LogProfile::ConsoleDebug{LogLevel::Verbose, LogOutput::Console};
const LogProfile LogProfile::Release{LogLevel::None, LogOutput::FileOnly, true};
LogProfile LoggerUtils::profile{LogLevel::None, LogOutput::FileOnly, true}; // as Release, which may be made later

std::string LoggerUtils::Color(const std::string& text, const std::string& colour) { return "<color=" + colour + ">" + text + "</color>"; }

void LoggerUtils::Write(Kind kind, const SceneObject* object, LogLevel level, LogParts parts) {
    if (!EnableLogginOnDevice) return;
    std::string time = LocalTimeText("%I:%M:%S %p");
    if (time.starts_with('0')) time.erase(0, 1);
    std::string line = time + ": ";
    if (kind == Kind::Error) line += Color("<!>", "red");
    if (kind == Kind::Warning) line += Color("\u26A0\uFE0F", "yellow");
    if (kind == Kind::Success) line += Color("\u263B", "green");
    line += "[" + Color(object ? object->name : "EmptyObject", "lightblue") + "]: ";
    std::string message;
    for (const LogPart& part : parts) message += (&part == parts.begin() ? "" : "; ") + part.text;
    line += WithoutSecrets(message) + "\n ";

    if (Messages.size() >= maxMessages) Messages.pop_front();
    Messages.push_back(line);
    const bool isWanted = kind == Kind::Error || uint8_t(uint8_t(level) - 1) < uint8_t(profile.Level);
    if (profile.Output == LogOutput::Console && isWanted) std::fputs(line.c_str(), stdout);
}

void LoggerUtils::SaveLogFile() {
    if (!profile.SaveToFile) return;
    std::string bytes;
    for (const std::string& line : Messages) {
        for (const char character : line) {
            if ((character & 0x80) == 0) bytes += character;
            else if ((character & 0xC0) == 0xC0) bytes += '?'; // the first byte stands for the whole character
        }
        bytes += '\n';
    }
    while (FileUtils::GetFileCount(LogFileDirectory) >= MaxLogCount)
        if (!FileUtils::DeleteFileAtIndex(LogFileDirectory, 0)) return;
    FileUtils::SaveFile(LogFileDirectory, "AppLogFile" + LocalTimeText("%Y-%m-%d-%H-%M-%S") + "." + LogFileExtension, bytes);
}

// ---- secrets ----

static bool IsNamePart(char character) { return std::isalnum(uint8_t(character)) || character == '_' || character == '-'; }

static bool NamesSecret(std::string name) {
    for (char& character : name) character = char(std::tolower(uint8_t(character)));
    for (const char* part : {"token", "password", "authorization", "api-key", "email", "device_id"})
        if (name.find(part) != std::string::npos) return true;
    return name == "otp" || name.starts_with("otp_") || name.ends_with("_otp") || name == "fcm";
}

// Where the value of `name: value`, `name=value` or "name":"value" begins; 0 when the name has none. Texts inside other
// texts have their quotes escaped.
static size_t ValueAfter(const std::string& text, size_t at) {
    const auto skip = [&](const char* these) { at = std::min(text.find_first_not_of(these, at), text.size()); };
    skip("\\\" ");
    if (at >= text.size() || (text[at] != ':' && text[at] != '=')) return 0;
    ++at;
    skip("\\\" ");
    return at;
}

static std::string WithoutNamedSecrets(const std::string& text) {
    std::string result;
    size_t at = 0;
    while (at < text.size()) {
        if (!IsNamePart(text[at])) {
            result += text[at++];
            continue;
        }
        size_t end = at;
        while (end < text.size() && IsNamePart(text[end])) ++end;
        const size_t value = NamesSecret(text.substr(at, end - at)) ? ValueAfter(text, end) : 0;
        if (value) {
            const bool isQuoted = text[value - 1] == '"';
            result += text.substr(at, value - at) + "***";
            end = std::min(text.find_first_of(isQuoted ? "\"\\" : "\"\\,;&}] \n", value), text.size());
        } else {
            result += text.substr(at, end - at);
        }
        at = end;
    }
    return result;
}

static std::string WithoutAddresses(std::string text) {
    const auto belongs = [](char character) { return std::isalnum(uint8_t(character)) || std::string_view("._%+-").find(character) != std::string_view::npos; };
    for (size_t at = 0; (at = text.find('@', at)) != std::string::npos;) {
        size_t start = at, end = at + 1;
        while (start > 0 && belongs(text[start - 1])) --start;
        while (end < text.size() && belongs(text[end])) ++end;
        if (start == at || end == at + 1) {
            ++at;
            continue;
        }
        text.replace(start, end - start, "***");
        at = start;
    }
    return text;
}

std::string WithoutSecrets(const std::string& text) {
    std::string result = WithoutAddresses(WithoutNamedSecrets(text));
    const GameDataManager* data = GameDataManager::instance;
    if (!data || !data->playerData) return result;
    for (const std::string& secret : {data->playerData->_token, data->playerData->_fcmToken})
        for (size_t at = 0; !secret.empty() && (at = result.find(secret, at)) != std::string::npos; at += 3) result.replace(at, secret.size(), "***");
    return result;
}

} // namespace zento
