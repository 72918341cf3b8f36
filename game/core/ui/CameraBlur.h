#pragma once
#include "game/Game.h"

namespace zento {

// Base class of components that blur the image of the camera on the same object. The user interface stays sharp.
class CameraBlur : public Component {
public:
    std::string _shader;
    float _blurRadius = 1; // pixels of the downsampled image; 0.2 to 10 (BoxBlur) or 3 (GaussBlur)
    int _downSample = 2;   // how often the size of the image is halved before it is blurred; 0 to 8
    int _iteration = 1;    // how often the image is blurred; 0 to 4
    // Two corners of an area that stays sharp, as fractions of the image. If they are equal, the whole image is blurred.
    Vector2 _ignoreStartUvCoord, _ignoreEndUvCoord;
    void LateFrame() override;
    void Deactivated() override;
    void Describe(Fields& fields) override;

protected:
    CameraBlur(const char* shader, float maxRadius) : _shader(shader), maxRadius(maxRadius) {}

private:
    float maxRadius;
};

class BoxBlur : public CameraBlur {
public:
    BoxBlur() : CameraBlur("blurAsset/BoxBlur", 10) {}
};
class GaussBlur : public CameraBlur {
public:
    GaussBlur() : CameraBlur("blurAsset/gaussBlur", 3) {}
};

} // namespace zento
