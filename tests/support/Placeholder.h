#pragma once
#include <string>

namespace engine {

// Replaces a placeholder in a JSON text, for example the word CHILDREN in R"({"name": "Canvas", "children": [CHILDREN]})". Throws an
// exception if the text doesn't contain the placeholder.
inline std::string ReplacePlaceholder(std::string json, const std::string& placeholder, const std::string& replacement) {
    return json.replace(json.find(placeholder), placeholder.size(), replacement);
}

} // namespace engine
