#include "engine/data/Files.h"
#include "engine/data/Log.h"
#include "engine/render/Camera.h"
#include "game/Game.h"

namespace zento {

// Saves what a camera sees as PNG files, one after the other.
class RenderPNG : public Component {
public:
    Ref<Camera> snapCam;
    int resWidth = 1024, resHeight = 1024;
    int i = 0; // of the next file

    void Created() override {
        if (!snapCam) return LogError(object.Path(), ": there is no camera to take pictures with");
        if (!snapCam->target) snapCam->target = Texture::CreateRenderTarget(resWidth, resHeight);
        resWidth = snapCam->target->Width();
        resHeight = snapCam->target->Height();
    }
    void OnClickRender() {
        if (!snapCam) return;
        const std::string file = "PNGImages/images_" + std::to_string(i) + ".png"; // of the player's files
        if (!Files::Write(file, snapCam->Capture(resWidth, resHeight)->ToPng())) return LogError("RenderPNG: ", file, " could not be written");
        Log("RenderPNG: saved ", Files::FullPath(file));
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
