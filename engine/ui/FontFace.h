#pragma once
#include "engine/ui/Font.h"

typedef struct FT_FaceRec_* FT_Face;

namespace engine {

// One opened font file; for those who draw or shape with it.
struct Font::Face {
    std::shared_ptr<const std::string> bytes; // the libraries read from them as long as the face lives
    FT_Face face = nullptr;
    int number = 0;
    bool isColoured = false;              // made of small pictures, as emoji are
    mutable std::shared_ptr<void> shaper; // of TextShaping.cpp, when it was first needed

    // A collection holds several faces; `index` says which.
    static std::shared_ptr<Face> Open(const std::string& path, std::shared_ptr<const std::string> bytes, int index = 0);
    Face() = default;
    Face(const Face&) = delete;
    ~Face();
};

} // namespace engine
