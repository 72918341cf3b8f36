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
        std::vector<Ogre::TexturePtr> textures; // by batch
        uint16_t before = 0;                    // places in the order that lower layers take
        bool isNew = true;
    };
    static bool UpdateTextures(Layer& layer);
    void Fill(Layer& layer); // with what it shows now
    std::map<int, Layer> layers;
    Ogre::MaterialPtr drawn, mask;
};

} // namespace engine::ogre
