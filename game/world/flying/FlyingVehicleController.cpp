/*
 * Places a blimp and a balloon at start points and moves each in a straight line to its end point
 * once the player has reached its trigger track point. Created picks a random index and loads the
 * slots of the current track, FirstFrame creates the vehicles there and requests their
 * advertisements, and Frame checks the triggers and moves them. One index selects start, end and
 * trigger alike, so it must stay the same after Created. The material handles are held until the
 * Release methods are called.
 */
#include "game/world/flying/FlyingVehicleController.h"

#include "engine/math/Random.h"
#include "engine/math/Scalar.h"
#include "engine/render/MeshView.h"
#include "engine/time/Time.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/content/BuiltIn.h"
#include "game/race/ScoreManager.h"

namespace zento {

static const RegisterComponent<FlyingVehicleController> flyingVehicleController("FlyingVehicleController");

void FlyingVehicleController::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("blimpspeed", blimpspeed)("airbal_speed", airbal_speed);
}

// ---- start and end points ----

void FlyingVehicleController::Created() {
    if (!instance) instance = this;
    if (!GameManager::instance) return; // the scene was opened on its own, without the game
    // The upper bound is exclusive, so the result is 0 or 1. It must be set before
    // SetTriggerTrackPoints, which uses it as an array index.
    PositionIndex = Random::Range(0, 2);
    // Templates and trigger tables count tracks from 1: trackID 2 gives track_val 3, which loads
    // "BlimpTrack_3" and selects the third table row.
    track_val = GameManager::instance->trackID + 1;
    blimp_slot_reference = CreateSlots<BlimpSlotReference>("/BlimpReference/BlimpTrack_");
    airballon_slot_reference = CreateSlots<AirBallonSlotReference>("/AirBallonReference/AirBallonTrack_");
    SetTriggerTrackPoints();
}

// Returns null if the template can't be loaded or created, or if the new object lacks the
// component. The vehicle that depends on these slots is then left out.
template <class Slots> Ref<Slots> FlyingVehicleController::CreateSlots(const std::string& path) {
    const auto slotsTemplate = LoadBuiltIn<Template>("DynamicObjects/" + GameManager::instance->map_name + path + std::to_string(track_val));
    SceneObject* slotsObject = slotsTemplate ? slotsTemplate->Instantiate(transform.Position(), transform.Rotation(), &object) : nullptr;
    return slotsObject ? slotsObject->Get<Slots>() : nullptr;
}

void FlyingVehicleController::SetTriggerTrackPoints() {
    struct TriggerPoints {
        int blimp, balloon;
    };
    using Track = std::array<TriggerPoints, 2>; // indexed by PositionIndex
    static constexpr Track city[] = {
        {{{.blimp = 14, .balloon = 4}, {.blimp = 20, .balloon = 68}}},
        {{{.blimp = 24, .balloon = 16}, {.blimp = 70, .balloon = 38}}},
        {{{.blimp = 43, .balloon = 95}, {.blimp = 120, .balloon = 63}}},
        {{{.blimp = 13, .balloon = 42}, {.blimp = 88, .balloon = 58}}},
    };
    static constexpr Track desert[] = {
        {{{.blimp = 40, .balloon = 15}, {.blimp = 80, .balloon = 0}}},
        {{{.blimp = 0, .balloon = 62}, {.blimp = 2, .balloon = 40}}},
        {{{.blimp = 0, .balloon = 75}, {.blimp = 54, .balloon = 104}}},
    };
    // Every map other than "DESERT" uses the city table.
    const bool isDesert = GameManager::instance->map_name == "DESERT";
    const std::span<const Track> tracks = isDesert ? std::span<const Track>(desert) : city;
    const bool isKnownTrack = track_val >= 1 && track_val <= int(tracks.size());
    // The desert table has three rows, so track_val 4 stops here on that map, and the trigger
    // points keep the values they had.
    if (!isKnownTrack) return;
    // In the desert, track_val 2 and PositionIndex 1 give trigger point 2 for the blimp and 40 for
    // the balloon.
    const TriggerPoints& triggerPoints = tracks[size_t(track_val - 1)][size_t(PositionIndex)];
    blimp_triggerTrackPoint = triggerPoints.blimp;
    airbal_triggerTrackPoint = triggerPoints.balloon;
}

// ---- creating the vehicles ----

void FlyingVehicleController::FirstFrame() {
    const GameDataManager* data = GameDataManager::instance;
    const FlyingObjectAds_Data ads = data ? data->flying_obj_Ad_Data : FlyingObjectAds_Data{};

    if (blimp_slot_reference) blimp = CreateVehicle("Blimp", blimp_slot_reference->blimpStartPos);
    // LoadAdvertisement runs this callback even if there is nothing to load or loading fails, so a
    // missing advertisement can't hold the blimp back.
    const Action letBlimpMove = [this] { Blimp_move = true; };
    LoadAdvertisement(blimp, ads.blimp, _blimp_material, letBlimpMove);

    if (airballon_slot_reference) airBallon = CreateVehicle("HotAirBalloon", airballon_slot_reference->airBallonStartPos);
    const Action doNothing = [] {}; // the balloon doesn't wait for its advertisement
    LoadAdvertisement(airBallon, ads.airBallon, _airbal_material, doNothing);
}

// Returns null if the template is missing or the list has no start point for PositionIndex.
// LoadAdvertisement and MoveTowardsEnd both accept a null vehicle.
SceneObject* FlyingVehicleController::CreateVehicle(const std::string& name, const std::vector<Ref<SceneObject>>& startPoints) {
    const auto vehicleTemplate = LoadBuiltIn<Template>("DynamicObjects/" + name);
    const SceneObject* start = size_t(PositionIndex) < startPoints.size() ? startPoints[size_t(PositionIndex)].Get() : nullptr;
    if (!vehicleTemplate || !start) return nullptr;
    return vehicleTemplate->Instantiate(start->transform.Position(), start->transform.Rotation(), &object);
}

// Changes the shader on a copy, so the loaded asset itself stays as it was.
static void ShowAdvertisement(SceneObject& vehicle, const Material& loadedMaterial) {
    const auto advertisement = loadedMaterial.Copy();
    advertisement->SetShader("unlit");
    if (MeshView* view = vehicle.GetInChildren<MeshView>()) view->SetMaterial(advertisement, "advertisement");
}

void FlyingVehicleController::LoadAdvertisement(SceneObject* vehicle, const std::string& contentKey, MaterialHandle& material, Action onDone) {
    if (!vehicle || contentKey.empty() || !AddressableManager::instance) {
        onDone();
        return;
    }
    // Loading can outlast the vehicle, so the callback holds a Ref and tests it again before use.
    const auto onLoaded = [vehicle = Ref(vehicle), onDone = std::move(onDone)](const MaterialHandle& loadedHandle) {
        const auto loadedMaterial = loadedHandle.Result(); // null if the material couldn't be loaded
        if (loadedMaterial && vehicle) ShowAdvertisement(*vehicle, *loadedMaterial);
        onDone();
    };
    // The handle goes into the caller's member, where the matching Release method finds it later.
    material = AddressableManager::instance->LoadAssetHandler<Material>(contentKey);
    material.WhenDone(this, onLoaded);
}

static void Release(AssetHandle<Material>& material) {
    if (material.IsValid() && AddressableManager::instance) AddressableManager::instance->Release(material);
    // Clearing the handle keeps a second call from releasing the same material again.
    material = {};
}
void FlyingVehicleController::ReleaseBlimpMaterial() { Release(_blimp_material); }
void FlyingVehicleController::ReleaseAirBallonMaterial() { Release(_airbal_material); }

// ---- flight ----

void FlyingVehicleController::Frame() {
    const ScoreManager* score = ScoreManager::instance;
    if (!GameManager::IsRaceUnderWay() || !score || !score->racerScript) return;
    const int playerTrackPoint = score->racerScript->currentTrackpointIndex;
    if (Blimp_move && blimp_slot_reference) {
        // The flag stays set, so the blimp flies on after the player has left this track point.
        if (playerTrackPoint == blimp_triggerTrackPoint) blimp_startMove = true;
        if (blimp_startMove) MoveTowardsEnd(blimp, blimp_slot_reference->blimpEndPos, float(blimpspeed));
    }
    if (airballon_slot_reference) {
        if (playerTrackPoint == airbal_triggerTrackPoint) airbal_startMove = true;
        if (airbal_startMove) MoveTowardsEnd(airBallon, airballon_slot_reference->airBallonEndPos, airbal_speed);
    }
}

void FlyingVehicleController::MoveTowardsEnd(SceneObject* vehicle, const std::vector<Ref<SceneObject>>& endPoints, float speed) const {
    const SceneObject* end = size_t(PositionIndex) < endPoints.size() ? endPoints[size_t(PositionIndex)].Get() : nullptr;
    if (!vehicle || !end) return;
    // The step is limited to the remaining distance, so the vehicle stops at its end point. At 1
    // m/s, a frame of 0.02 s moves it by 2 cm.
    vehicle->transform.SetPosition(MoveTowards(vehicle->transform.Position(), end->transform.Position(), speed * Time::Delta()));
}

} // namespace zento
