/*
 * Formats log messages, keeps the latest ones in memory, and writes them to the console or to a
 * file, depending on the profile. Write() masks secrets in a message before it stores the line, so
 * the console and SaveLogFile() get the masked text. MaskSecrets() works in three passes: values
 * whose names sound secret, email addresses, and finally the player's own tokens wherever they
 * occur.
 */
#include "game/core/LoggerUtils.h"

#include "engine/time/LocalTime.h"
#include "game/core/FileUtils.h"
#include "game/core/GameDataManager.h"

#include <cctype>
#include <cstdio>

namespace zento {

const LogProfile LogProfile::EngineDebug{.Level = LogLevel::Verbose, .Output = LogOutput::Engine};
const LogProfile LogProfile::ConsoleDebug{.Level = LogLevel::Verbose, .Output = LogOutput::Console};
const LogProfile LogProfile::Release{.Level = LogLevel::None, .Output = LogOutput::FileOnly, .SaveToFile = true};
// Until another profile is set, lines are collected in memory and Write() prints nothing;
// SaveLogFile() puts them into a file.
LogProfile LoggerUtils::profile = LogProfile::Release;

std::string LoggerUtils::Color(const std::string& text, const std::string& colour) { return "<color=" + colour + ">" + text + "</color>"; }

void LoggerUtils::Write(Kind kind, const SceneObject* object, LogLevel level, LogParts parts) {
    if (!EnableLogginOnDevice) return;
    std::string time = LocalTimeText("%I:%M:%S %p");
    // Removes the leading zero of the hour: "09:05:00 AM" becomes "9:05:00 AM".
    if (time.starts_with('0')) time.erase(0, 1);
    std::string line = time + ": ";
    if (kind == Kind::Error) line += Color("<!>", "red");
    if (kind == Kind::Warning) line += Color("\u26A0\uFE0F", "yellow");
    if (kind == Kind::Success) line += Color("\u263B", "green");
    line += "[" + Color(object ? object->name : "EmptyObject", "lightblue") + "]: ";

    std::string message;
    for (const LogPart& part : parts) {
        // Compares addresses, not texts, so a later part with the same text as the first still
        // gets its separator.
        const bool isFirst = &part == parts.begin();
        if (!isFirst) message += "; ";
        message += part.text;
    }
    line += MaskSecrets(message) + "\n ";

    // Drops the oldest line when the list is full, so the memory for the log stays limited.
    if (Messages.size() >= maxMessages) Messages.pop_front();
    Messages.push_back(line);
    const bool isLevelPrinted = level != LogLevel::None && level <= profile.Level;
    // Errors ignore the level of the profile, but they still need the console as output.
    const bool isPrinted = kind == Kind::Error || isLevelPrinted;
    if (profile.Output == LogOutput::Console && isPrinted) std::fputs(line.c_str(), stdout);
}

// Replaces every character that isn't ASCII with a question mark.
static std::string ToAscii(const std::string& text) {
    std::string result;
    for (const char byte : text) {
        const bool isAscii = (byte & 0x80) == 0;
        const bool startsOtherCharacter = (byte & 0xC0) == 0xC0; // in UTF-8, more bytes of the same character follow
        if (isAscii) result += byte;
        else if (startsOtherCharacter) result += '?';
    }
    return result;
}

void LoggerUtils::SaveLogFile() {
    if (!profile.SaveToFile) return;
    std::string content;
    for (const std::string& line : Messages) content += ToAscii(line) + '\n';

    constexpr int oldestFile = 0; // the names contain the date, so the files are sorted by age
    // Makes room before the new file is written, so that the directory holds at most MaxLogCount
    // files afterwards.
    while (FileUtils::GetFileCount(LogFileDirectory) >= MaxLogCount) {
        const bool isDeleted = FileUtils::DeleteFileAtIndex(LogFileDirectory, oldestFile);
        // If a file can't be deleted, the count stays the same and the loop would never end. This
        // log is then not saved.
        if (!isDeleted) return;
    }
    // The date goes from year to second, with leading zeros, so the alphabetical order of the
    // names is also their order in time.
    FileUtils::SaveFile(LogFileDirectory, "AppLogFile" + LocalTimeText("%Y-%m-%d-%H-%M-%S") + "." + LogFileExtension, content);
}

// ---- secrets ----

static const std::string mask = "***";

// The cast is needed because std::isalnum() is undefined for negative values, which bytes outside
// ASCII have where char is signed.
static bool IsNameCharacter(char character) { return std::isalnum(uint8_t(character)) || character == '_' || character == '-'; }

static bool IsNameOfSecret(std::string name) {
    for (char& character : name) character = char(std::tolower(uint8_t(character)));
    // These parts match anywhere in a name and in any case, so "accessToken" is found. The short
    // "otp" below must stand alone or be set off by an underscore, because it also occurs inside
    // ordinary words such as "hotplug".
    for (const char* part : {"token", "password", "authorization", "api-key", "email", "device_id"})
        if (name.find(part) != std::string::npos) return true;
    return name == "otp" || name.starts_with("otp_") || name.ends_with("_otp") || name == "fcm";
}

// Returns where the value after a name begins, or npos if no value follows. Finds the values in `name: value`, `name=value` and
// "name":"value". The quotes can be escaped, because some messages contain JSON inside JSON.
static size_t FindValueAfterName(const std::string& text, size_t nameEnd) {
    constexpr const char* quotesAndSpaces = "\\\" ";
    const size_t separator = text.find_first_not_of(quotesAndSpaces, nameEnd);
    if (separator == std::string::npos || (text[separator] != ':' && text[separator] != '=')) return std::string::npos;
    // If the text ends after the separator, this returns the size of the text, which the callers
    // treat as an empty value at the end.
    return std::min(text.find_first_not_of(quotesAndSpaces, separator + 1), text.size());
}

// Returns nameStart itself if no name begins there.
static size_t FindNameEnd(const std::string& text, size_t nameStart) {
    size_t end = nameStart;
    while (end < text.size() && IsNameCharacter(text[end])) ++end;
    return end;
}

// Needs a valueStart above 0, which holds because a name and a separator come before it. A quoted
// value may contain spaces and commas and ends at the next quote or backslash; the backslash
// covers escaped quotes. A value without quotes also ends at a space, a comma or another
// delimiter.
static size_t FindValueEnd(const std::string& text, size_t valueStart) {
    const bool isQuoted = text[valueStart - 1] == '"';
    const char* const endCharacters = isQuoted ? "\"\\" : "\"\\,;&}] \n";
    return std::min(text.find_first_of(endCharacters, valueStart), text.size());
}

// Masks each value whose name says that the value is secret.
static std::string MaskNamedSecrets(const std::string& text) {
    // Copies the text name by name. In "id=7&token=abc&x=1", "id" and "7" are copied as ordinary
    // names, "abc" is replaced, and the copying goes on at "&", which gives "id=7&token=***&x=1".
    std::string result;
    size_t position = 0;
    while (position < text.size()) {
        const size_t nameEnd = FindNameEnd(text, position);
        const bool isName = nameEnd > position;
        if (!isName) {
            result += text[position];
            ++position;
            continue;
        }
        const std::string name = text.substr(position, nameEnd - position);
        const size_t valueStart = IsNameOfSecret(name) ? FindValueAfterName(text, nameEnd) : std::string::npos;
        if (valueStart == std::string::npos) {
            result += name;
            position = nameEnd;
            continue;
        }
        // Keeps the name, the separator and the opening quote, so the log still shows which value
        // was there.
        result += text.substr(position, valueStart - position) + mask;
        // The end of the value lies behind the current position, so the loop always advances. The
        // closing quote isn't skipped but copied in the next round.
        position = FindValueEnd(text, valueStart);
    }
    return result;
}

static std::string MaskEmailAddresses(std::string text) {
    const auto isPartOfAddress = [](char character) {
        return std::isalnum(uint8_t(character)) || std::string_view("._%+-").find(character) != std::string_view::npos;
    };
    size_t at = text.find('@');
    while (at != std::string::npos) {
        size_t start = at, end = at + 1;
        while (start > 0 && isPartOfAddress(text[start - 1])) --start;
        while (end < text.size() && isPartOfAddress(text[end])) ++end;
        // An "@" needs at least one matching character on both sides. Otherwise it stays in the
        // text, and the search goes on behind it.
        const bool isAddress = start < at && end > at + 1;
        if (isAddress) text.replace(start, end - start, mask);
        // The replacement changes the length of the text, so `end` is no longer valid. The search
        // can resume at `start`, because the mask contains no "@".
        at = text.find('@', isAddress ? start : at + 1);
    }
    return text;
}

static std::string MaskOccurrences(std::string text, const std::string& secret) {
    // An empty string is found at every position, so the loop below would insert masks without
    // end.
    if (secret.empty()) return text;
    size_t position = text.find(secret);
    while (position != std::string::npos) {
        text.replace(position, secret.size(), mask);
        // Continues behind the inserted mask, so the mask itself isn't searched.
        position = text.find(secret, position + mask.size());
    }
    return text;
}

std::string MaskSecrets(const std::string& text) {
    std::string result = MaskEmailAddresses(MaskNamedSecrets(text));
    const GameDataManager* data = GameDataManager::instance;
    // Without player data there are no tokens to look for, and the result of the first two passes
    // is returned.
    if (!data || !data->playerData) return result;
    // Finds the token by its value, so it is also masked where no telling name stands before it,
    // for example inside an address.
    result = MaskOccurrences(result, data->playerData->_token);
    return MaskOccurrences(result, data->playerData->_fcmToken);
}

} // namespace zento
