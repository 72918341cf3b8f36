#pragma once
#include <array>
#include <string>
#include <string_view>

namespace engine {

// A shader that a Material can name. All surfaces share one shader source, which is in ogre/SurfaceShader.h. The defines switch parts of that
// source on.
struct ShaderKind {
    std::string_view name;
    std::string_view defines;   // preprocessor symbols, separated by spaces
    bool isTransparent = false; // true: choosing this shader makes a material transparent
};

inline constexpr std::array<ShaderKind, 10> shaderKinds = {{
    {"flat", "LIT"},
    {"paint", "LIT REFLECTIVE"},
    {"Standard", "LIT REFLECTIVE"},
    {"glass", "LIT REFLECTIVE GLASS", true},
    // Walls of houses. The alpha of the texture _BaseMap tells what a pixel shows:
    //   0 (0)      wall; the texture is multiplied with the vertex colour
    //   1/3 (85)   anything that keeps the colour of the texture
    //   2/3 (170)  window
    //   1 (255)    lit window; its brightness is `windowLight` in EnvironmentSettings
    {"facade", "LIT FACADE"},
    {"unlit", ""},
    {"soft", "SOFT", true},
    {"ghost", "LIT GHOST", true},
    {"Shader Graphs/PearlescentShader", "LIT REFLECTIVE PEARL DISSOLVES"},
    {"Shader Graphs/InvisibleShader", "LIT REFLECTIVE SHELL GHOST", true},
}};

// Returns null if there is no shader with this name.
inline const ShaderKind* FindShader(std::string_view name) {
    for (const ShaderKind& kind : shaderKinds)
        if (kind.name == name) return &kind;
    return nullptr;
}

} // namespace engine
