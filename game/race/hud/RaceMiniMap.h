#pragma once
#include "game/race/hud/MiniMapIcon.h"

#include <array>
#include <map>

namespace zento {

// The minimap in the race HUD. The map moves and rotates so that the local car always stays in the middle and points upwards.
class RaceMiniMap : public Component {
public:
    // Each icon has a key. The key of a racer's icon is the racer's join order.
    static constexpr int finishOrder = 100;    // key of the finish line
    static constexpr int firstPoliceKey = 200; // key of the first police car; the next ones follow

    std::map<int, MiniMapItem> miniMapWorldObjectsLookup; // the icons by key
    Ref<UiRect> miniMapMask;                              // the visible part of the map
    Ref<Picture> raceTrack;                               // shows the course of the race
    int localJoinOrder = 0;                               // join order of the local player

    void LoadMapPictures();
    void LoadTrackPicture();
    void CalculateTransformationMatrix();                       // updates the scale of the map
    Vector2 WorldPositionToMapPosition(Vector3 position) const; // relative to the centre of the icon layer
    Vector2 TerrainSize() const { return terrainDimensions[size_t(terrainIndex)]; }

    // Adds an icon that follows an object. Replaces the icon that had this key before.
    void RegisterMiniMapWorldObject(int key, SceneObject& followed);
    void RegisterPoliceCars();
    void Remove(int key);
    bool HasIcon(int key) const { return miniMapWorldObjectsLookup.contains(key); }
    void SetColor(int key, const Colour& colour);
    void UpdateMiniMapIcons();

    void Describe(Fields& fields) override;

private:
    static void LoadMapSprite(Picture* picture, const std::string& name);
    SpriteAsset IconSpriteFor(int key) const;

    Ref<UiRect> miniMapRect;          // the whole map, which moves and rotates
    Ref<UiRect> contentRectTransform; // the icon layer on the map
    Ref<Picture> miniMapPicture;      // the ground
    Ref<Picture> surroundings;        // what is beside the track
    Ref<MiniMapIcon> miniMapIcon;     // the icon to copy
    Asset<Sprite> playerIcon, oppIcon, finishIcon, policeIcon;

    std::vector<Vector2> terrainDimensions{{1431, 1182}, {1710, 1700}}; // metres that the icon layer covers in the city and in the desert
    int terrainIndex = 0;                                               // 0: city, 1: desert
    Ref<SceneObject> terrain;                                           // its position is the corner of the icon layer
    Vector2 mapScale;                                                   // UI units per metre
};

} // namespace zento
