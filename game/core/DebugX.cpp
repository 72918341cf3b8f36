/*
 * Fills numbered placeholders in log texts, one argument after the other.
 */
#include "game/core/DebugX.h"

namespace zento {

std::string DebugX::ReplacePlaceholders(std::string format, Arguments arguments) {
    int index = 0;
    for (const std::string& argument : arguments) {
        const std::string placeholder = "{" + std::to_string(index) + "}";
        ++index;
        size_t position = format.find(placeholder);
        while (position != std::string::npos) {
            format.replace(position, placeholder.size(), argument);
            // Go on behind the inserted text. An argument "{0}" for placeholder {0} would
            // otherwise be found and replaced forever.
            position = format.find(placeholder, position + argument.size());
        }
    }
    return format;
}

} // namespace zento
