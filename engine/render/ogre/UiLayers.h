#pragma once
#include "engine/render/UiGeometry.h"
#include "engine/render/ogre/Drawable.h"

#include <map>

namespace engine::ogre {

// Draws the user interface. Cameras can draw between two layers. They divide the layers into sections.
class UiLayers {
public:
    UiLayers();
    void SetGeometry(int layer, UiGeometry geometry);
    // Prepares all layers for drawing. `layersBelowCameras` contains the layer below each camera that draws over the user interface. The layers up
    // to the first camera are section 0, and so on. UiVisibilityFlag returns the flag of a section.
    void Update(int windowWidth, int windowHeight, const std::vector<int>& layersBelowCameras);

private:
    struct Layer {
        UiGeometry geometry;
        bool isGeometryNew = true; // true until the geometry has been uploaded
        std::unique_ptr<Drawable> drawable;
        std::vector<Ogre::TexturePtr> textures; // one for each batch
        uint16_t batchesBelow = 0;              // number of batches in all lower layers
    };
    void UpdateDrawable(Layer& layer);
    std::map<int, Layer> layers; // from the lowest to the highest
    Ogre::MaterialPtr material;
    Ogre::MaterialPtr maskMaterial; // writes into the stencil buffer, but draws no colours
};

} // namespace engine::ogre
