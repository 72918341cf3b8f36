#pragma once
#include "engine/render/UiPicture.h"
#include "engine/render/ogre/Shape.h"

#include <map>

namespace engine::ogre {

class UiLayers {
public:
    UiLayers();
    void Set(int layer, UiPicture picture);
    // Of the window. What lies above a layer in `cuts` belongs to the next section; see UiFlag.
    void Update(int width, int height, const std::vector<int>& cuts);

private:
    struct Layer {
        UiPicture picture;
        std::unique_ptr<Shape> shape;
        bool isNew = true;
    };
    void Fill(Layer& layer, uint16_t& priority);
    std::map<int, Layer> layers;
    Ogre::MaterialPtr drawn, mask;
};

} // namespace engine::ogre
