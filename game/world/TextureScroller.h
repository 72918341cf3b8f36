#pragma once
#include "engine/render/Material.h"
#include "game/Game.h"

namespace zento {

// Lets a picture run along signs and strips: all that show the same material run together. On the city's night map each
// also turns the beam of the lighthouse a little.
class TextureScroller : public Component {
public:
    float offsetX = 0;             // of the picture, in lengths of it
    Ref<SceneObject> lightThrough; // the beam
    bool canRotate = false;
    void Created() override;
    void Frame() override;

private:
    std::shared_ptr<Material> material;
};

class ArrowMovements : public TextureScroller {};     // signs
class EVTrackTrailEffect : public TextureScroller {}; // strips of light beside the road

} // namespace zento
