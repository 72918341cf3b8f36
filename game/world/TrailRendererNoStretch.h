#pragma once
#include "engine/render/Trail.h"
#include "game/Game.h"

namespace zento {

// Repeats the picture of a trail along it, in place of one that is drawn out with its length.
class TrailRendererNoStretch : public Component {
public:
    Ref<Trail> tr;
    Trail::TextureMode textureMode = Trail::TextureMode::Tile;
    float tileAmount = 1; // pictures a metre
    void FirstFrame() override { tr = object.Get<Trail>(); }
    void Frame() override;
    void Describe(Fields& fields) override;

private:
    std::shared_ptr<Material> material; // the trail's own
};

} // namespace zento
