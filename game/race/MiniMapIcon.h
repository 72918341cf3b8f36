#pragma once
#include "engine/ui/Picture.h"
#include "game/Game.h"

namespace zento {

// An icon on the map of a race.
class MiniMapIcon : public Component {
public:
    Ref<Picture> Image;
    Ref<UiRect> RectTransform;           // placed on the map
    Ref<SceneObject> IconRectTransform;  // turned with the heading
    Ref<SceneObject> policeIndicator_GO; // flashes
    Ref<UiRect> policeIndicator_Rect;

    void SetIcon(const SpriteAsset& sprite);
    void SetColor(const Colour& colour);
    void SetSize(Vector3 scale);
    void Describe(Fields& fields) override;
};

// Marks what the map follows.
class MiniMapWorldObject : public Component {
public:
    std::string text;
    float textSize = 8;
    Ref<MiniMapIcon> icon;
};

struct MiniMapItem {
    Ref<MiniMapIcon> miniMapIcon;
    Ref<MiniMapWorldObject> miniMapWorldObject;
};

} // namespace zento
