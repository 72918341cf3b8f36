/*
 * Shows the followed objects as icons on a map that is turned and shifted behind a fixed window.
 * CalculateTransformationMatrix finds the terrain and the scale, which WorldPositionToMapPosition
 * needs to turn metres into map units. RegisterMiniMapWorldObject pairs an icon with an object
 * under a key, and the key also decides the icon's look. UpdateMiniMapIcons then places the icons
 * and, last of all, brings the local car to the middle.
 */
#include "game/race/RaceMiniMap.h"

#include "engine/data/Log.h"
#include "engine/render/ImageDecodeJob.h"
#include "engine/ui/UiTweens.h"
#include "game/core/GameManager.h"
#include "game/core/content/BuiltIn.h"
#include "game/drivers/SpawnVehicles.h"
#include "game/race/MapPictures.h"

namespace zento {

static const RegisterComponent<RaceMiniMap> raceMiniMap("RaceMiniMap");

// Same order as terrainDimensions, but not the same sizes: the desert picture shows 1721 by 1722
// m, while its icons' layer covers 1710 by 1700 by default.
constexpr std::array<Vector2, 2> picturedSize{{{1431, 1182}, {1721, 1722}}}; // m that the pictures of city and desert show

void RaceMiniMap::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("miniMapMask", miniMapMask)("miniMapRect", miniMapRect)("contentRectTransform", contentRectTransform);
    fields("miniMapPicture", miniMapPicture)("surroundings", surroundings)("raceTrack", raceTrack)("miniMapIcon", miniMapIcon);
    fields("playerIcon", playerIcon)("oppIcon", oppIcon)("finishIcon", finishIcon)("policeIcon", policeIcon);
    fields("terrainDimensions", terrainDimensions);
}

// ---- its pictures ----

static std::array<std::string, 3> PictureNames() { // ground, surroundings, track
    const GameManager& game = *GameManager::instance;
    // trackID counts from 0, the pictures from 1: trackID 0 in DESERT gives DESERT_Overall,
    // surroundings_1 and track_1.
    const std::string number = std::to_string(game.trackID + 1);
    return {game.map_name + "_Overall", "surroundings_" + number, "track_" + number};
}

void PrepareMapPictures() {
    // These references outlive the call, so the jobs are not released when it returns. The next
    // call drops them even if no map is set by then.
    static std::vector<std::shared_ptr<ImageDecodeJob>> pictures; // until the next race is prepared
    pictures.clear();
    if (!GameManager::instance || GameManager::instance->map_name.empty()) return;
    for (const std::string& name : PictureNames())
        pictures.push_back(ImageDecodeJob::Begin("resources/Minimap/" + GameManager::instance->map_name + "/" + name + ".png"));
}

void RaceMiniMap::LoadPicture(Picture* picture, const std::string& name) const {
    const std::string& map = GameManager::instance->map_name;
    if (!picture || map.empty()) return;
    // If there is no such sprite, the picture keeps the one it has.
    if (auto sprite = LoadBuiltIn<Sprite>("Minimap/" + map + "/" + name)) picture->SetSprite(std::move(sprite));
}

void RaceMiniMap::LoadMapPictures() {
    LoadPicture(miniMapPicture, PictureNames()[0]);
    if (miniMapPicture && miniMapPicture->GetSprite()) miniMapPicture->SetNativeSize(); // it keeps the map's proportions
    LoadPicture(surroundings, PictureNames()[1]);
    // Only an earlier calculation sets terrain, so the very first one is left to the caller.
    if (terrain) CalculateTransformationMatrix(); // for the map that it had until now
}
void RaceMiniMap::LoadTrackPicture() { LoadPicture(raceTrack, PictureNames()[2]); }

// ---- from the world to the map ----

void RaceMiniMap::CalculateTransformationMatrix() {
    // The comparison serves as an index: 1 for the desert, 0 for any other name, which is then
    // treated as the city.
    terrainIndex = GameManager::instance->map_name == "DESERT";
    terrain = World::FindByTag("Terrain");
    if (!terrain) LogWarning(object.Path(), ": nothing is tagged \"Terrain\", so that the map cannot tell where the cars are");
    if (!contentRectTransform || !miniMapRect) return;
    // The layer covers as many metres of the picture as it stands for.
    const Vector2 pictured = picturedSize[size_t(terrainIndex)], map = miniMapRect->Size();
    // For a desert map of 3442 by 3444 units the scale is 2 units a metre, and the default layer
    // becomes 3420 by 3400.
    mapScale = {map.x / pictured.x, map.y / pictured.y};
    contentRectTransform->SetSize(TerrainSize() * mapScale);
}

Vector2 RaceMiniMap::WorldPositionToMapPosition(Vector3 position) const {
    // World x and z become map x and y. The offset counts from the terrain's position, the result
    // from the middle of the layer, so half its size is taken off: in the city, at 1 unit a metre,
    // an offset of (1431, 591) gives (715.5, 0). Without a terrain the world's origin is used.
    // contentRectTransform must be set, as UpdateMiniMapIcons checks before it calls this.
    const Vector3 offset = position - (terrain ? terrain->transform.Position() : Vector3{});
    return Vector2{offset.x, offset.z} * mapScale - contentRectTransform->Size() * 0.5f;
}

// ---- what it follows ----

void RaceMiniMap::RegisterPoliceCars() {
    const SpawnVehicles* spawner = SpawnVehicles::instance;
    const SceneObject* police = spawner ? spawner->policeParent.Get() : nullptr;
    // Keys follow the order of the children: 200, 201 and so on. Calling this again replaces the
    // icons under those keys.
    for (int i = 0; police && i < police->ChildCount(); ++i) RegisterMiniMapWorldObject(firstPoliceKey + i, *police->Child(i));
}

static void StartPoliceLights(MiniMapIcon& icon) {
    constexpr float flash = 0.25f, turn = 0.2f; // s
    const Colour blue{0, 0, 1, 1}, red{1, 0, 0, 1};
    if (icon.RectTransform) icon.RectTransform->SetSize({24, 24});
    if (icon.Image) {
        Sequence lights = TweenSequence(&icon);
        lights.Append(TweenColour(*icon.Image, blue, flash)).Append(TweenColour(*icon.Image, red, flash)).Repeat(endless);
    }
    // Each quarter turn adds to the last, so a full circle takes 0.8 s.
    if (icon.policeIndicator_Rect) TweenRotationBy(icon.policeIndicator_Rect->transform, {0, 0, 90}, turn).Repeat(endless, Loop::Incremental);
}

SpriteAsset RaceMiniMap::IconOf(int key) const {
    if (key >= firstPoliceKey) return policeIcon.value;
    if (key == finishOrder) return finishIcon.value;
    // playersJoinOrder has to be right before the local racer is registered, or its car gets an
    // opponent's icon.
    return key == playersJoinOrder ? playerIcon.value : oppIcon.value;
}

void RaceMiniMap::RegisterMiniMapWorldObject(int key, SceneObject& followed) {
    if (!miniMapIcon || !contentRectTransform) return;
    MiniMapIcon& icon = *World::Copy(miniMapIcon->object, &contentRectTransform->object).Get<MiniMapIcon>();
    icon.object.SetActive(true);
    icon.SetSize(Vector3::One());
    icon.SetColor(Colour::White());
    icon.SetIcon(IconOf(key));
    const bool isPolice = key >= firstPoliceKey;
    if (icon.policeIndicator_GO) icon.policeIndicator_GO->SetActive(isPolice);
    if (isPolice) StartPoliceLights(icon);

    // A key may be registered again. Its old icon and component must go first, because overwriting
    // the entry would leave them in the scene with nothing here to remove them.
    Remove(key);
    MiniMapItem& item = miniMapWorldObjectsLookup[key];
    item = {&icon, &followed.Add<MiniMapWorldObject>()};
    item.miniMapWorldObject->icon = &icon;
}

void RaceMiniMap::Remove(int key) {
    const auto item = miniMapWorldObjectsLookup.find(key);
    if (item == miniMapWorldObjectsLookup.end()) return;
    // Either half may be gone already, so each is checked by itself. The icon's whole object is
    // destroyed, but the followed object loses only its component and stays in the scene.
    if (item->second.miniMapIcon) World::Destroy(&item->second.miniMapIcon->object);
    if (item->second.miniMapWorldObject) World::Destroy(item->second.miniMapWorldObject.Get());
    miniMapWorldObjectsLookup.erase(item);
}

void RaceMiniMap::SetColor(int key, const Colour& colour) {
    const auto item = miniMapWorldObjectsLookup.find(key);
    if (item != miniMapWorldObjectsLookup.end() && item->second.miniMapIcon) item->second.miniMapIcon->SetColor(colour);
}

void RaceMiniMap::UpdateMiniMapIcons() {
    if (!contentRectTransform || !miniMapRect || !miniMapMask) return;
    float playerRotation = 0;
    MiniMapIcon* own = nullptr;
    for (const auto& [key, item] : miniMapWorldObjectsLookup) {
        if (!item.miniMapIcon || !item.miniMapWorldObject) continue;
        const Transform& followed = item.miniMapWorldObject->transform;
        item.miniMapIcon->RectTransform->SetAnchoredPosition(WorldPositionToMapPosition(followed.Position()));
        if (key == playersJoinOrder) {
            own = item.miniMapIcon;
            playerRotation = followed.Euler().y;
        } else if (item.miniMapIcon->IconRectTransform) {
            // The whole map is turned by the local car's heading below, so the icon turns the
            // opposite way within it: if both cars head 90 degrees, -90 and 90 cancel out and the
            // icon stands upright.
            item.miniMapIcon->IconRectTransform->transform.SetLocalEuler({0, 0, -followed.Euler().y});
        }
    }
    // Without the local car the map keeps its last angle and place, though the other icons have
    // moved.
    if (!own) return;
    own->object.MoveToFront();
    // The order matters. Turning the map also moves the own icon, so its distance from the middle
    // of the window can be measured only afterwards. The icon's own rotation is cleared last,
    // because the map's turn would otherwise tilt it.
    miniMapRect->transform.SetLocalEuler({0, 0, playerRotation});
    miniMapRect->transform.Move(miniMapMask->transform.Position() - own->transform.Position());
    own->transform.SetRotation({});
}

} // namespace zento
