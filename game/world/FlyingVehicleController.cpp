/*
 * Places a blimp and a balloon over the track, gives them advertising materials and drifts each to
 * its end place once the player reaches its trigger point. Created draws a position pair, makes
 * the slots for the map and track and looks up the triggers. FirstFrame makes the vehicles at
 * those slots and requests the materials; Frame moves them while a race is under way.
 * PositionIndex ties start, end and trigger together, so it must stay the same after the draw.
 */
#include "game/world/FlyingVehicleController.h"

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

// ---- their places ----

template <class Slots> Ref<Slots> FlyingVehicleController::MakeSlots(const std::string& path) {
    // With the map DESERT and trackID 0, the blimp's path becomes
    // DynamicObjects/DESERT/BlimpReference/BlimpTrack_1.
    const auto slots = LoadBuiltIn<Template>("DynamicObjects/" + GameManager::instance->map_name + path + std::to_string(track_val));
    SceneObject* made = slots ? slots->Instantiate(transform.Position(), transform.Rotation(), &object) : nullptr;
    return made ? made->Get<Slots>() : nullptr;
}

void FlyingVehicleController::Created() {
    if (!instance) instance = this;
    if (!GameManager::instance) return; // the scene is shown by itself
    PositionIndex = Random::Range(0, 2);
    // Needed before MakeSlots, which ends the path with it, and before SetTriggers, which picks
    // the table row with it.
    track_val = GameManager::instance->trackID + 1;
    blimp_slot_reference = MakeSlots<BlimpSlotReference>("/BlimpReference/BlimpTrack_");
    airballon_slot_reference = MakeSlots<AirBallonSlotReference>("/AirBallonReference/AirBallonTrack_");
    SetTriggers();
}

// The player's track points at which they set off.
void FlyingVehicleController::SetTriggers() {
    struct Points {
        int blimp, balloon;
    };
    using Track = std::array<Points, 2>; // by where they start
    // On the second city track with PositionIndex 1, the blimp sets off at point 70 and the
    // balloon at point 38.
    static constexpr Track city[] = {{{{14, 4}, {20, 68}}}, {{{24, 16}, {70, 38}}}, {{{43, 95}, {120, 63}}}, {{{13, 42}, {88, 58}}}};
    static constexpr Track desert[] = {{{{40, 15}, {80, 0}}}, {{{0, 62}, {2, 40}}}, {{{0, 75}, {54, 104}}}};
    const std::span<const Track> tracks = GameManager::instance->map_name == "DESERT" ? std::span<const Track>(desert) : city;
    // For a track outside the table both triggers keep their default, point 0.
    if (track_val < 1 || track_val > int(tracks.size())) return;
    const Points& points = tracks[size_t(track_val - 1)][size_t(PositionIndex)];
    blimp_triggerTrackPoint = points.blimp;
    airbal_triggerTrackPoint = points.balloon;
}

// ---- the vehicles ----

void FlyingVehicleController::FirstFrame() {
    const GameDataManager* data = GameDataManager::instance;
    const FlyingObjectAds_Data ads = data ? data->flying_obj_Ad_Data : FlyingObjectAds_Data{};
    if (blimp_slot_reference) blimp = MakeVehicle("Blimp", blimp_slot_reference->blimpStartPos);
    // Runs even without a blimp: LoadAdvertisement then calls onDone at once. The balloon has no
    // such flag and doesn't wait for its material.
    LoadAdvertisement(blimp, ads.blimp, _blimp_material, [this] { Blimp_move = true; });
    if (airballon_slot_reference) airBallon = MakeVehicle("HotAirBalloon", airballon_slot_reference->airBallonStartPos);
    LoadAdvertisement(airBallon, ads.airBallon, _airbal_material, [] {});
}

SceneObject* FlyingVehicleController::MakeVehicle(const std::string& name, const std::vector<Ref<SceneObject>>& starts) {
    const auto vehicle = LoadBuiltIn<Template>("DynamicObjects/" + name);
    const SceneObject* start = size_t(PositionIndex) < starts.size() ? starts[size_t(PositionIndex)].Get() : nullptr;
    return vehicle && start ? vehicle->Instantiate(start->transform.Position(), start->transform.Rotation(), &object) : nullptr;
}

void FlyingVehicleController::LoadAdvertisement(SceneObject* vehicle, const std::string& key, MaterialHandle& material, Action onDone) {
    if (!vehicle || key.empty() || !AddressableManager::instance) return onDone();
    material = AddressableManager::instance->LoadAssetHandler<Material>(key);
    // The vehicle is held as a Ref and tested again, as it may be gone when the material arrives.
    // onDone runs even if there is no result, so the blimp isn't held back by a failed load.
    material.WhenDone(this, [vehicle = Ref(vehicle), onDone = std::move(onDone)](const MaterialHandle& done) {
        if (const auto loaded = done.Result(); loaded && vehicle) {
            // The loaded material is const, so the shader is changed on a copy.
            const auto advertisement = loaded->Copy();
            advertisement->SetShader("unlit");
            if (MeshView* view = vehicle->GetInChildren<MeshView>()) view->SetMaterial(advertisement, "advertisement");
        }
        onDone();
    });
}

static void Release(ContentHandle<std::shared_ptr<const Material>>& material) {
    if (material.IsValid() && AddressableManager::instance) AddressableManager::instance->Release(material);
    // The empty handle keeps a second release from giving the same material back twice.
    material = {};
}
void FlyingVehicleController::ReleaseBlimpMaterial() { Release(_blimp_material); }
void FlyingVehicleController::ReleaseAirBallonMaterial() { Release(_airbal_material); }

// ---- their way ----

void FlyingVehicleController::Frame() {
    const ScoreManager* score = ScoreManager::instance;
    if (!GameManager::IsRaceUnderWay() || !score || !score->racerScript) return;
    const int player = score->racerScript->currentTrackpointIndex;
    if (Blimp_move && blimp_slot_reference) {
        // Remembered, so that the drift goes on after the player has passed the point.
        if (player == blimp_triggerTrackPoint) blimp_startMove = true;
        if (blimp_startMove) Drift(blimp, blimp_slot_reference->blimpEndPos, float(blimpspeed));
    }
    if (!airballon_slot_reference) return;
    if (player == airbal_triggerTrackPoint) airbal_startMove = true;
    if (airbal_startMove) Drift(airBallon, airballon_slot_reference->airBallonEndPos, airbal_speed);
}

void FlyingVehicleController::Drift(SceneObject* vehicle, const std::vector<Ref<SceneObject>>& ends, float speed) const {
    const SceneObject* end = size_t(PositionIndex) < ends.size() ? ends[size_t(PositionIndex)].Get() : nullptr;
    // At 1 m/s and 0.02 s a frame, this is a step of 2 cm.
    if (vehicle && end) vehicle->transform.SetPosition(MoveTowards(vehicle->transform.Position(), end->transform.Position(), speed * Time::Delta()));
}

} // namespace zento
