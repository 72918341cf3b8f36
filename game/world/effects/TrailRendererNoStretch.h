#pragma once
#include "engine/render/Trail.h"
#include "game/Game.h"

namespace zento {

// Repeats the texture of a trail along the trail. Normally, the texture is stretched over the whole length.
class TrailRendererNoStretch : public Component {
public:
    Ref<Trail> tr;
    Trail::TextureMode textureMode = Trail::TextureMode::Tile;
    float tileAmount = 1; // repetitions per metre

    void FirstFrame() override { tr = object.Get<Trail>(); }
    void Frame() override;
    void Describe(Fields& fields) override;

private:
    std::shared_ptr<Material> material; // a copy that only this trail uses
};

} // namespace zento
