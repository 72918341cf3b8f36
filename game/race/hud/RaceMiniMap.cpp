/*
 * Loads the map pictures, places an icon for each followed object and turns the map around the
 * local car. CalculateTransformationMatrix finds the terrain and the scale, which
 * WorldPositionToMapPosition needs to convert positions. RegisterMiniMapWorldObject creates an
 * icon on the map and a marker on the followed object, and stores both under one key.
 * UpdateMiniMapIcons then reads the position and direction through the markers, moves the icons,
 * and finally moves the map itself.
 */
#include "game/race/hud/RaceMiniMap.h"

#include "engine/data/Log.h"
#include "engine/render/ImageDecodeJob.h"
#include "engine/ui/UiTweens.h"
#include "game/core/GameManager.h"
#include "game/core/content/BuiltIn.h"
#include "game/drivers/SpawnVehicles.h"
#include "game/race/hud/MapPictures.h"

namespace zento {

static const RegisterComponent<RaceMiniMap> raceMiniMap("RaceMiniMap");

constexpr std::array<Vector2, 2> picturedSize{{{1431, 1182}, {1721, 1722}}}; // metres that the map pictures of the city and the desert show

void RaceMiniMap::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("miniMapMask", miniMapMask)("miniMapRect", miniMapRect)("contentRectTransform", contentRectTransform);
    fields("miniMapPicture", miniMapPicture)("surroundings", surroundings)("raceTrack", raceTrack)("miniMapIcon", miniMapIcon);
    fields("playerIcon", playerIcon)("oppIcon", oppIcon)("finishIcon", finishIcon)("policeIcon", policeIcon);
    fields("terrainDimensions", terrainDimensions);
}

// ---- pictures ----

namespace {

// File names without folder and extension. PrepareMapPictures and the loading methods both take
// them from here, so they ask for the same pictures.
struct MapPictureNames {
    std::string ground, surroundings, track;
};

MapPictureNames PictureNamesOfRace() {
    const GameManager& game = *GameManager::instance;
    // Track IDs count from 0 but the pictures from 1: trackID 0 uses "surroundings_1" and
    // "track_1".
    const std::string trackNumber = std::to_string(game.trackID + 1);
    return {.ground = game.map_name + "_Overall", .surroundings = "surroundings_" + trackNumber, .track = "track_" + trackNumber};
}

} // namespace

void PrepareMapPictures() {
    static std::vector<std::shared_ptr<ImageDecodeJob>> decodedPictures; // kept until the next race, so that the textures can use them
    decodedPictures.clear();
    // Must come before PictureNamesOfRace, which uses the GameManager without a test. The jobs of
    // the last race are released even if there is no map now.
    if (!GameManager::instance || GameManager::instance->map_name.empty()) return;
    const std::string folder = "resources/Minimap/" + GameManager::instance->map_name + "/";
    const MapPictureNames names = PictureNamesOfRace();
    for (const std::string& name : {names.ground, names.surroundings, names.track}) decodedPictures.push_back(ImageDecodeJob::Begin(folder + name + ".png"));
}

void RaceMiniMap::LoadMapSprite(Picture* picture, const std::string& name) {
    const std::string& map = GameManager::instance->map_name;
    if (!picture || map.empty()) return;
    // If the sprite can't be loaded, the picture keeps the one it has.
    if (auto sprite = LoadBuiltIn<Sprite>("Minimap/" + map + "/" + name)) picture->SetSprite(std::move(sprite));
}

void RaceMiniMap::LoadMapPictures() {
    const MapPictureNames names = PictureNamesOfRace();
    LoadMapSprite(miniMapPicture, names.ground);
    if (miniMapPicture && miniMapPicture->GetSprite()) miniMapPicture->SetNativeSize();
    LoadMapSprite(surroundings, names.surroundings);
    // Only CalculateTransformationMatrix sets the terrain, so a terrain here means that a scale
    // from the old picture size may be in use.
    const bool wasScaleCalculated = bool(terrain);
    if (wasScaleCalculated) CalculateTransformationMatrix(); // the new picture may have another size
}
void RaceMiniMap::LoadTrackPicture() { LoadMapSprite(raceTrack, PictureNamesOfRace().track); }

// ---- map positions ----

void RaceMiniMap::CalculateTransformationMatrix() {
    terrainIndex = GameManager::instance->map_name == "DESERT" ? 1 : 0;
    terrain = World::FindByTag("Terrain");
    // The scale is still calculated below. Without a terrain, WorldPositionToMapPosition measures
    // from the origin of the world.
    if (!terrain) LogWarning(object.Path(), ": no object has the tag \"Terrain\", so the minimap can't show where the cars are");
    if (!contentRectTransform || !miniMapRect) return;
    const Vector2 metres = picturedSize[size_t(terrainIndex)];
    const Vector2 pictureSize = miniMapRect->Size();
    // The scale comes from the metres that the picture shows, but the layer's size from the metres
    // that the terrain covers. If the desert picture is 1721 units wide, the scale is 1 and the
    // layer is 1710 units wide.
    mapScale = {pictureSize.x / metres.x, pictureSize.y / metres.y};
    contentRectTransform->SetSize(TerrainSize() * mapScale);
}

Vector2 RaceMiniMap::WorldPositionToMapPosition(Vector3 position) const {
    const Vector3 terrainPosition = terrain ? terrain->transform.Position() : Vector3{};
    const Vector3 offset = position - terrainPosition;
    // The offset starts at a corner of the terrain, but the result is relative to the centre, so
    // half the layer is subtracted. In the city at scale 1, an x offset of 715.5 metres gives
    // 715.5 - 1431 / 2 = 0. The z axis of the world becomes y on the map. Needs
    // contentRectTransform, which UpdateMiniMapIcons tests first.
    return Vector2{offset.x, offset.z} * mapScale - contentRectTransform->Size() * 0.5f;
}

// ---- icons ----

void RaceMiniMap::RegisterPoliceCars() {
    const SpawnVehicles* spawner = SpawnVehicles::instance;
    const SceneObject* policeCars = spawner ? spawner->policeParent.Get() : nullptr;
    if (!policeCars) return;
    // The keys follow the order of the children: 200, 201 and so on.
    for (int i = 0; i < policeCars->ChildCount(); ++i) RegisterMiniMapWorldObject(firstPoliceKey + i, *policeCars->Child(i));
}

static void StartPoliceLights(MiniMapIcon& icon) {
    constexpr float flashTime = 0.25f;      // seconds
    constexpr float quarterTurnTime = 0.2f; // seconds
    const Colour blue{0, 0, 1, 1};
    const Colour red{1, 0, 0, 1};
    if (icon.RectTransform) icon.RectTransform->SetSize({24, 24});
    if (icon.Image) {
        Sequence lights = TweenSequence(&icon);
        // One cycle of blue and red takes half a second.
        lights.Append(TweenColour(*icon.Image, blue, flashTime)).Append(TweenColour(*icon.Image, red, flashTime)).Repeat(endless);
    }
    if (icon.policeIndicator_Rect) TweenRotationBy(icon.policeIndicator_Rect->transform, {0, 0, 90}, quarterTurnTime).Repeat(endless, Loop::Incremental);
}

SpriteAsset RaceMiniMap::IconSpriteFor(int key) const {
    // Test for police first, as their keys have no upper limit. Any other key except the finish
    // line's counts as a join order, so join orders must stay below 100. Set localJoinOrder before
    // the local car is registered, or the car gets an opponent's icon.
    if (key >= firstPoliceKey) return policeIcon.value;
    if (key == finishOrder) return finishIcon.value;
    return key == localJoinOrder ? playerIcon.value : oppIcon.value;
}

void RaceMiniMap::RegisterMiniMapWorldObject(int key, SceneObject& followed) {
    if (!miniMapIcon || !contentRectTransform) return;
    MiniMapIcon& icon = *World::Copy(miniMapIcon->object, &contentRectTransform->object).Get<MiniMapIcon>();
    icon.object.SetActive(true);
    icon.SetSize(Vector3::One());
    icon.SetColor(Colour::White());
    icon.SetIcon(IconSpriteFor(key));
    const bool isPolice = key >= firstPoliceKey;
    if (icon.policeIndicator_GO) icon.policeIndicator_GO->SetActive(isPolice);
    if (isPolice) StartPoliceLights(icon);

    // Do this before the entry is overwritten. Otherwise the old icon and marker would stay in the
    // scene, and nothing here could find them again.
    Remove(key);
    MiniMapWorldObject& marker = followed.Add<MiniMapWorldObject>();
    marker.icon = &icon;
    miniMapWorldObjectsLookup[key] = {.miniMapIcon = &icon, .miniMapWorldObject = &marker};
}

void RaceMiniMap::Remove(int key) {
    const auto item = miniMapWorldObjectsLookup.find(key);
    if (item == miniMapWorldObjectsLookup.end()) return;
    // These are references into the entry, so erase the entry last.
    const auto& [icon, marker] = item->second;
    if (icon) World::Destroy(&icon->object);
    // The marker is a component on the followed object. Destroy only the component, so that the
    // object itself stays; the icon goes with its whole object.
    if (marker) World::Destroy(marker.Get());
    miniMapWorldObjectsLookup.erase(item);
}

void RaceMiniMap::SetColor(int key, const Colour& colour) {
    const auto item = miniMapWorldObjectsLookup.find(key);
    if (item != miniMapWorldObjectsLookup.end() && item->second.miniMapIcon) item->second.miniMapIcon->SetColor(colour);
}

void RaceMiniMap::UpdateMiniMapIcons() {
    if (!contentRectTransform || !miniMapRect || !miniMapMask) return;
    MiniMapIcon* localIcon = nullptr;
    float localYaw = 0; // degrees
    for (const auto& [key, item] : miniMapWorldObjectsLookup) {
        MiniMapIcon* icon = item.miniMapIcon;
        // An entry that lacks its icon or marker is skipped, but stays in the table.
        if (!icon || !item.miniMapWorldObject) continue;
        const Transform& followed = item.miniMapWorldObject->transform;
        const float yaw = followed.Euler().y;
        icon->RectTransform->SetAnchoredPosition(WorldPositionToMapPosition(followed.Position()));
        if (key == localJoinOrder) {
            localIcon = icon;
            localYaw = yaw;
        } else if (icon->IconRectTransform) {
            // The map is later turned by localYaw, so this icon appears at localYaw - yaw. A racer
            // with the same direction as the local car therefore points upwards too.
            icon->IconRectTransform->transform.SetLocalEuler({0, 0, -yaw});
        }
    }
    // Without a local icon, the map keeps its last position and rotation.
    if (!localIcon) return;

    // Rotate the map so that the local car points upwards. Then move the map so that the car's icon is in the middle.
    localIcon->object.MoveToFront();
    miniMapRect->transform.SetLocalEuler({0, 0, localYaw});
    // Turning the map also moves the icons on it, so the distance to the middle is right only
    // after the rotation.
    miniMapRect->transform.Move(miniMapMask->transform.Position() - localIcon->transform.Position());
    // The icon has turned with the map. Resetting its world rotation makes it point upwards again.
    localIcon->transform.SetRotation({});
}

} // namespace zento
