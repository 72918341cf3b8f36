#pragma once
#include "game/Game.h"

namespace zento {

// Blurs the final image of the camera on its object. The area between the two ignored corners stays sharp.
class CameraBlur : public Component {
public:
    std::string _shader;
    float _blurRadius = 1;
    int _downSample = 2; // halves the size so many times, 0 to 8
    int _iteration = 1;  // 0 to 4
    Vector2 _ignoreStartUvCoord, _ignoreEndUvCoord;
    void Activated() override;
    void Deactivated() override;
    void Describe(Fields& fields) override;
};

class BoxBlur : public CameraBlur { // radius 0.2 to 10
public:
    BoxBlur() { _shader = "blurAsset/BoxBlur"; }
};
class GaussBlur : public CameraBlur { // radius 0.2 to 3
public:
    GaussBlur() { _shader = "blurAsset/gaussBlur"; }
};

} // namespace zento
