#pragma once
#include <array>
#include <string>
#include <string_view>

namespace engine {

// The shaders that a Material can name. `parts` are switched on in the one program that draws all surfaces, see
// ogre/Surfaces.cpp.
struct ShaderKind {
    std::string_view name, parts;
    bool isSeeThrough = false; // from the start; any material can be made so
};

inline constexpr std::array<ShaderKind, 9> shaderKinds = {{
    {"flat", "LIT"},
    {"paint", "LIT MIRRORS"},
    {"Standard", "LIT MIRRORS"},
    {"glass", "LIT MIRRORS GLASS", true},
    {"unlit", ""},
    {"soft", "SOFT", true},
    {"ghost", "LIT GHOST", true},
    {"Shader Graphs/PearlescentShader", "LIT MIRRORS PEARL DISSOLVES"},
    {"Shader Graphs/InvisibleShader", "LIT MIRRORS SHELL GHOST", true},
}};

inline const ShaderKind* FindShader(std::string_view name) {
    for (const ShaderKind& kind : shaderKinds)
        if (kind.name == name) return &kind;
    return nullptr;
}

} // namespace engine
