/*
 * Copies the blur settings to the camera on the same object in each late frame, after limiting
 * them to their ranges. The shader name picks the kernel, while the constructor of the derived
 * class sets the largest radius. The camera holds one blur, so the last component that writes it
 * wins. Deactivated takes it away again.
 */
#include "game/core/ui/CameraBlur.h"

#include "engine/data/Log.h"
#include "engine/math/Scalar.h"
#include "engine/render/Camera.h"

namespace zento {

static const RegisterComponent<BoxBlur> boxBlur("BoxBlur");
static const RegisterComponent<GaussBlur> gaussBlur("GaussBlur");

// Updates the blur in each frame, because other components may change its values at any time.
void CameraBlur::LateFrame() {
    auto* camera = object.Get<Camera>();
    const bool isBox = _shader == "blurAsset/BoxBlur", isGauss = _shader == "blurAsset/gaussBlur";
    if (!camera || (!isBox && !isGauss)) {
        LogError(object.Path(), ": the blur ", camera ? "has no shader \"" + _shader + "\"." : "needs a camera on its object.");
        // Disabling itself keeps the error from being logged in each frame.
        SetEnabled(false);
        return;
    }

    ImageBlur blur;
    blur.kernel = isBox ? ImageBlur::Kernel::Box : ImageBlur::Kernel::Gauss;
    // A radius of 5 stays 5 in a BoxBlur but becomes 3 in a GaussBlur.
    blur.radius = Clamp(_blurRadius, 0.2f, maxRadius);
    blur.downSample = Clamp(_downSample, 0, 8);
    blur.iterations = Clamp(_iteration, 0, 4);
    blur.sharpFrom = _ignoreStartUvCoord;
    blur.sharpTo = _ignoreEndUvCoord;
    camera->blur = blur;
}

void CameraBlur::Deactivated() {
    if (auto* camera = object.Get<Camera>()) camera->blur.reset();
}

void CameraBlur::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("_shader", _shader)("_blurRadius", _blurRadius)("_downSample", _downSample)("_iteration", _iteration);
    fields("_ignoreStartUvCoord", _ignoreStartUvCoord)("_ignoreEndUvCoord", _ignoreEndUvCoord);
}

} // namespace zento
