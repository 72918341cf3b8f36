/*
 * Splits a play script into commands. ReadPlayScript trims each line and cuts two words off its
 * front with TakeWord, which moves the start of the view past what it has read.
 */
#include "engine/app/PlayScript.h"

#include <algorithm>

namespace engine {

static constexpr const char* blanks = " \t";

// If only blanks are left, the search returns npos, and the minimum limits the removal to the
// whole text.
static void SkipBlanks(std::string_view& text) { text.remove_prefix(std::min(text.find_first_not_of(blanks), text.size())); }

std::string TakeWord(std::string_view& text) {
    SkipBlanks(text);
    // Without a closing quote, the word ends at the next blank and keeps its opening quote.
    const size_t closingQuote = text.starts_with('"') ? text.find('"', 1) : std::string_view::npos;
    const bool isQuoted = closingQuote != std::string_view::npos;
    std::string word;
    if (isQuoted) {
        word = text.substr(1, closingQuote - 1);
        text.remove_prefix(closingQuote + 1);
    } else {
        word = text.substr(0, text.find_first_of(blanks));
        text.remove_prefix(word.size());
    }
    SkipBlanks(text);
    return word;
}

std::vector<PlayCommand> ReadPlayScript(std::istream& script) {
    std::vector<PlayCommand> commands;
    int lineNumber = 0;
    for (std::string line; std::getline(script, line);) {
        ++lineNumber;
        // For a blank line, npos + 1 wraps to 0, so the whole line is erased.
        line.erase(line.find_last_not_of(" \t\r") + 1);
        line.erase(0, line.find_first_not_of(blanks));
        if (line.empty() || line.front() == '#') continue;

        std::string_view rest = line;
        PlayCommand command;
        command.line = lineNumber;
        command.text = line;
        command.name = TakeWord(rest);
        command.object = TakeWord(rest);
        command.rest = rest;
        commands.push_back(std::move(command));
    }
    return commands;
}

} // namespace engine
