/*
 * Gives the camera a render target once, at creation, and then, at each press, captures an image
 * of that size, encodes it as PNG and writes it under a numbered name.
 */
#include "engine/data/Files.h"
#include "engine/data/Log.h"
#include "engine/render/Camera.h"
#include "game/Game.h"

namespace zento {

// Saves the picture of a camera as a PNG file whenever the developer presses a button.
class RenderPNG : public Component {
public:
    Ref<Camera> snapCam;
    int resWidth = 1024, resHeight = 1024; // pixels
    int i = 0;                             // number in the name of the next file

    void Created() override {
        if (!snapCam) {
            LogError(object.Path(), ": there is no camera to take pictures with");
            return;
        }
        // A target that the camera already has takes precedence. Its size then replaces the
        // configured resWidth and resHeight, so that OnClickRender captures at the size of the
        // real target.
        if (!snapCam->target) snapCam->target = Texture::CreateRenderTarget(resWidth, resHeight);
        resWidth = snapCam->target->Width();
        resHeight = snapCam->target->Height();
    }
    void OnClickRender() {
        if (!snapCam) return;
        const std::string file = "PNGImages/images_" + std::to_string(i) + ".png";
        const bool isSaved = Files::Write(file, snapCam->Capture(resWidth, resHeight)->ToPng());
        if (!isSaved) {
            LogError("RenderPNG: ", file, " could not be written");
            return;
        }
        Log("RenderPNG: saved ", Files::FullPath(file));
        // Counts only pictures that were written. If images_3.png fails, the next press tries
        // images_3.png again.
        ++i;
    }
    void Describe(Fields& fields) override {
        Component::Describe(fields);
        fields("snapCam", snapCam)("resWidth", resWidth)("resHeight", resHeight)("i", i);
        fields.Operation("OnClickRender", &RenderPNG::OnClickRender, this);
    }
};
static const RegisterComponent<RenderPNG> renderPng("RenderPNG");

} // namespace zento
