#pragma once
#include "engine/ui/Font.h"

typedef struct FT_FaceRec_* FT_Face;

namespace engine {

// An opened font file. Only the source files that draw or shape glyphs include this header.
struct Font::Face {
    std::shared_ptr<const std::string> bytes; // content of the file; FreeType reads from it as long as the face is open
    FT_Face face = nullptr;
    int number = 0;                       // identifies the face in the glyph atlas
    bool isColoured = false;              // true if the glyphs are coloured images, as in emoji fonts
    mutable std::shared_ptr<void> shaper; // the HarfBuzz font; created by TextShaping.cpp when it is first needed

    // Opens a font file. If the file contains several faces, `index` selects one. Returns null if the file can't be used.
    static std::shared_ptr<Face> Open(const std::string& path, std::shared_ptr<const std::string> bytes, int index = 0);
    Face() = default;
    Face(const Face&) = delete;
    ~Face();
};

} // namespace engine
