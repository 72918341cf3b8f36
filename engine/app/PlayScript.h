#pragma once
#include <istream>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

// A line of a play script, such as "type Login/Name Ada Lovelace".
struct PlayCommand {
    int line = 0;       // number of the line in the script, starting at 1
    std::string text;   // the whole line: "type Login/Name Ada Lovelace"
    std::string name;   // the first word: "type"
    std::string object; // the second word, which is usually the name of an object: "Login/Name"
    std::string rest;   // everything after the second word: "Ada Lovelace"

    std::string Arguments() const { return rest.empty() ? object : object + " " + rest; } // everything after the first word
};

std::vector<PlayCommand> ReadPlayScript(std::istream& script); // leaves out empty lines and comments

// Removes the first word from `text` and returns it. A word in "quotes" may contain blanks; it is returned without the quotes.
std::string TakeWord(std::string_view& text);

} // namespace engine
