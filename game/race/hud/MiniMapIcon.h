#pragma once
#include "engine/ui/Picture.h"
#include "game/Game.h"

namespace zento {

// An icon on RaceMiniMap: a racer, a police car or the finish line.
class MiniMapIcon : public Component {
public:
    Ref<Picture> Image;
    Ref<UiRect> RectTransform;           // position on the map
    Ref<SceneObject> IconRectTransform;  // part of the icon that turns with the car
    Ref<SceneObject> policeIndicator_GO; // extra picture for police cars
    Ref<UiRect> policeIndicator_Rect;    // the same object as policeIndicator_GO; it rotates

    void SetIcon(const SpriteAsset& sprite);
    void SetColor(const Colour& colour);
    void SetSize(Vector3 scale);
    void Describe(Fields& fields) override;
};

// Added to each object that has an icon on the map.
class MiniMapWorldObject : public Component {
public:
    std::string text;
    float textSize = 8;
    Ref<MiniMapIcon> icon;
};

// An icon, and the object whose position it shows.
struct MiniMapItem {
    Ref<MiniMapIcon> miniMapIcon;
    Ref<MiniMapWorldObject> miniMapWorldObject;
};

} // namespace zento
