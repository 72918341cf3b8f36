#pragma once
#include "game/race/MiniMapIcon.h"

#include <array>
#include <map>

namespace zento {

// The map of a race: it turns with the local car, which stays in its middle.
class RaceMiniMap : public Component {
public:
    static constexpr int finishOrder = 100, firstPoliceKey = 200; // keys; racers have their join order

    std::map<int, MiniMapItem> miniMapWorldObjectsLookup;
    Ref<UiRect> miniMapMask;  // the window
    Ref<Picture> raceTrack;   // the line of the track
    int playersJoinOrder = 0; // who stays in the middle

    void LoadMapPictures();
    void LoadTrackPicture();
    void CalculateTransformationMatrix();
    Vector2 WorldPositionToMapPosition(Vector3 position) const; // from the middle of the map
    Vector2 TerrainSize() const { return terrainDimensions[size_t(terrainIndex)]; }

    void RegisterMiniMapWorldObject(int key, SceneObject& followed);
    void RegisterPoliceCars();
    void Remove(int key);
    bool HasIcon(int key) const { return miniMapWorldObjectsLookup.contains(key); }
    void SetColor(int key, const Colour& colour);
    void UpdateMiniMapIcons();

    void Describe(Fields& fields) override;

private:
    void LoadPicture(Picture* picture, const std::string& name) const;
    SpriteAsset IconOf(int key) const;

    Ref<UiRect> miniMapRect, contentRectTransform; // what turns, and the icons in it
    Ref<Picture> miniMapPicture, surroundings;
    Ref<MiniMapIcon> miniMapIcon;
    Asset<Sprite> playerIcon, oppIcon, finishIcon, policeIcon;
    std::vector<Vector2> terrainDimensions{{1431, 1182}, {1710, 1700}}; // m that the icons' layer covers: city, desert
    int terrainIndex = 0;
    Ref<SceneObject> terrain;
    Vector2 mapScale; // units a metre
};

} // namespace zento
