#include "game/core/DebugX.h"

namespace zento {

std::string DebugX::Filled(std::string format, Arguments arguments) {
    int number = 0;
    for (const std::string& argument : arguments) {
        const std::string mark = "{" + std::to_string(number++) + "}";
        for (size_t at = 0; (at = format.find(mark, at)) != std::string::npos; at += argument.size()) format.replace(at, mark.size(), argument);
    }
    return format;
}

} // namespace zento
