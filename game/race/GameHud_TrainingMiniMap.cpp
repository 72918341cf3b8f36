// The map of a race by oneself: it turns with the player, who stays in its middle.
#include "engine/ui/UiTweens.h"
#include "game/core/GameManager.h"
#include "game/core/content/BuiltIn.h"
#include "game/drivers/SpawnVehicles.h"
#include "game/race/GameHud_Training.h"

namespace zento {

// The map's keys are strings, so the player is found by comparing text, while the choice of icon
// compares the same id as a number.
constexpr const char* player = "0";
// Ids from 200 upwards are police, 100 is the finish and 0 the player; what remains counts as an
// opponent. Other ids must stay below 200.
constexpr int finishOrder = 100, firstPolice = 200; // ids
constexpr Vector2 terrainDimensions[] = {{1431, 1182}, {1721, 1722}}; // m that the pictures of city and desert show

void GameHud_Training::LoadMapPicture(Picture* picture, const std::string& name) {
    const GameManager& game = *GameManager::instance;
    if (!picture || game.map_name.empty()) return;
    // A picture that cannot be loaded leaves the present one in place.
    if (auto sprite = LoadBuiltIn<Sprite>("Minimap/" + game.map_name + "/" + name)) {
        picture->SetSprite(std::move(sprite));
        if (picture == miniMapPicture) picture->SetNativeSize(); // it keeps the map's proportions
    }
}

// ---- what it follows ----

void GameHud_Training::RegisterPolice() {
    const SpawnVehicles* spawner = SpawnVehicles::instance;
    const SceneObject* police = spawner ? spawner->policeParent.Get() : nullptr;
    // Police are numbered by their order under the parent, so the third child gets "202".
    for (int i = 0; police && i < police->ChildCount(); ++i) RegisterMiniMapWorldObject(std::to_string(firstPolice + i), "Police", *police->Child(i));
}

static void StartPoliceLights(MiniMapIcon& icon) {
    constexpr float flash = 0.25f, turn = 0.2f; // s
    const Colour blue{0, 0, 1, 1}, red{1, 0, 0, 1};
    if (icon.RectTransform) icon.RectTransform->SetSize({24, 24});
    if (icon.Image) {
        Sequence lights = TweenSequence(&icon);
        // One round of blue and red lasts 0.5 s.
        lights.Append(TweenColour(*icon.Image, blue, flash)).Append(TweenColour(*icon.Image, red, flash)).Repeat(endless);
    }
    // Each repeat adds 90 degrees to the last instead of starting over, which makes a full turn in
    // 0.8 s.
    if (icon.policeIndicator_Rect) TweenTurnBy(icon.policeIndicator_Rect->transform, {0, 0, 90}, turn).Repeat(endless, Loop::Incremental);
}

void GameHud_Training::RegisterMiniMapWorldObject(const std::string& id, const std::string&, SceneObject& followed) {
    if (!miniMapIcon || !contentRectTransform) return;
    MiniMapIcon& icon = *World::Copy(miniMapIcon->object, &contentRectTransform->object).Get<MiniMapIcon>();
    icon.object.SetActive(true);
    icon.SetSize(Vector3::One());
    icon.SetColor(Colour::White());
    // An id that is not a number fails all the comparisons below and gets the opponent's icon.
    const std::optional<double> number = Value(id).AsNumber();
    const bool isPolice = number && *number >= firstPolice, isFinish = number == finishOrder;
    icon.SetIcon((isPolice ? policeIcon : isFinish ? finishIcon : number == 0 ? playerIcon : oppIcon).value);
    if (icon.policeIndicator_GO) icon.policeIndicator_GO->SetActive(isPolice);
    if (isPolice) StartPoliceLights(icon);
    if (isFinish && icon.Image) icon.Image->object.SetActive(!GameManager::instance->isFreeRoamRace);

    MiniMapItem& item = miniMapWorldObjectsLookup[id];
    // Registering an id again replaces its entry; without this the old icon would stay on the map
    // with nothing to move it.
    if (item.miniMapIcon) World::Destroy(&item.miniMapIcon->object);
    item = {&icon, &followed.Add<MiniMapWorldObject>()};
    item.miniMapWorldObject->icon = &icon;
}

// ---- from the world to the map ----

void GameHud_Training::CalculateTransformationMatrix() {
    const std::string& map = GameManager::instance->map_name;
    // The comparison serves as the index: 0 for the city, 1 for the desert. Another map keeps the
    // index it had.
    if (map == "CITY" || map == "DESERT") terrainDimension_index = map == "DESERT";
    terrain = World::FindByTag("Terrain");
    if (!terrain) LogWarning(object.Path(), ": nothing is tagged \"Terrain\", so that the map cannot tell where the cars are");
    const Vector2 size = terrainDimensions[terrainDimension_index];
    // Map units per metre: a content 2862 wide on the city's 1431 m gives 2. This has to be worked
    // out again if the content changes size.
    if (contentRectTransform) mapScale = {contentRectTransform->Width() / size.x, contentRectTransform->Height() / size.y};
}

// From the middle of the map.
Vector2 GameHud_Training::WorldPositionToMapPosition(Vector3 position) const {
    const Vector3 offset = position - (terrain ? terrain->transform.Position() : Vector3{});
    // Half the size is taken off because offsets count from the terrain's corner. With a width of
    // 1431 at scale 1, an offset of 0 m becomes -715.5 and one of 715.5 m becomes 0.
    return Vector2{offset.x, offset.z} * mapScale - contentRectTransform->Size() * 0.5f;
}

void GameHud_Training::UpdateMiniMapIcons() {
    if (!contentRectTransform || !miniMapRect || !miniMapMask) return;
    float playerRotation = 0;
    MiniMapIcon* own = nullptr;
    for (const auto& [id, item] : miniMapWorldObjectsLookup) {
        if (!item.miniMapIcon || !item.miniMapWorldObject) continue;
        const Transform& followed = item.miniMapWorldObject->transform;
        item.miniMapIcon->RectTransform->SetAnchoredPosition(WorldPositionToMapPosition(followed.Position()));
        if (id == player) {
            own = item.miniMapIcon;
            playerRotation = followed.Euler().y;
        } else if (item.miniMapIcon->IconRectTransform) {
            // The map is turned by the player's heading below, so what remains visible is the
            // difference: a car heading 90 degrees beside a player also heading 90 points straight
            // up.
            item.miniMapIcon->IconRectTransform->transform.SetLocalEuler({0, 0, -followed.Euler().y});
        }
    }
    // Without the player's icon there is nothing to centre on, so the map stays where it was.
    if (!own) return;
    own->object.MoveToFront();
    miniMapRect->transform.SetLocalEuler({0, 0, playerRotation});
    // Turning the map carries the player's icon along, so the shift to the middle of the mask can
    // only be measured after the turn.
    miniMapRect->transform.Move(miniMapMask->transform.Position() - own->transform.Position());
    // Undoes the turn inherited from the map, so the player's own icon stays upright.
    own->transform.SetRotation({});
}

} // namespace zento
