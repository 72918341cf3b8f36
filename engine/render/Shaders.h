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

inline constexpr std::array<ShaderKind, 10> shaderKinds = {{
    {"flat", "LIT"},
    {"paint", "LIT MIRRORS"},
    {"Standard", "LIT MIRRORS"},
    {"glass", "LIT MIRRORS GLASS", true},
    // Walls of houses. The alpha of _BaseMap says what a place is: 0 painted in the colour of the mesh, 1/3 of its own colour,
    // 2/3 glass, 1 glass with a light behind it, which shines by the scene's `windowLight`.
    {"facade", "LIT FACADE"},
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
