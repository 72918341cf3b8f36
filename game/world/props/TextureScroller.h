#pragma once
#include "engine/render/Material.h"
#include "game/Game.h"

namespace zento {

// Scrolls the texture of signs and light strips beside the road. All objects with the same material scroll together. On the city's night map, each
// scroller also turns the beam of the lighthouse a little.
class TextureScroller : public Component {
public:
    float offsetX = 0;             // current texture offset; 1 is the whole length of the texture
    Ref<SceneObject> lightThrough; // the beam of the lighthouse; null on all other maps
    bool canRotate = false;        // true if the beam was found

    void Created() override;
    void Frame() override;

private:
    std::shared_ptr<Material> material;
};

class ArrowMovements : public TextureScroller {};     // for arrow signs
class EVTrackTrailEffect : public TextureScroller {}; // for light strips

} // namespace zento
