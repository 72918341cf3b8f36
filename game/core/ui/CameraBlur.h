#pragma once
#include "game/Game.h"

namespace zento {

// Blurs the final image of the camera on its object. The area between the two ignored corners stays sharp.
class CameraBlur : public Component {
public:
    std::string _shader;
    float _blurRadius = 1; // from 0.2 on
    int _downSample = 2;   // halves the size so many times, 0 to 8
    int _iteration = 1;    // 0 to 4
    Vector2 _ignoreStartUvCoord, _ignoreEndUvCoord;
    void LateFrame() override;
    void Deactivated() override;
    void Describe(Fields& fields) override;

protected:
    explicit CameraBlur(const char* shader, float largestRadius) : _shader(shader), largestRadius(largestRadius) {}

private:
    float largestRadius;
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
