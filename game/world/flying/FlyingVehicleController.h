#pragma once
#include "game/Game.h"
#include "game/core/content/AddressableManager.h"
#include "game/world/flying/FlyingVehicleSlots.h"

namespace zento {

// Creates an advertising blimp and a hot-air balloon over the track. When the player's car reaches a certain track point, the blimp starts to fly
// slowly to its end point. The balloon does the same at another track point. The server chooses the advertisements.
class FlyingVehicleController : public Component {
public:
    static inline Ref<FlyingVehicleController> instance;

    Ref<SceneObject> blimp, airBallon;
    int blimpspeed = 1;                                            // m/s
    float airbal_speed = 1;                                        // m/s
    int PositionIndex = 0;                                         // 0 or 1, chosen at random; index of the start and end points
    int blimp_triggerTrackPoint = 0, airbal_triggerTrackPoint = 0; // the vehicles set off when the player reaches these track points
    bool blimp_startMove = false, airbal_startMove = false;        // true after the vehicle has set off
    bool Blimp_move = false; // true when the blimp's advertisement has finished loading or has failed to load; before that, the blimp waits

    void ReleaseBlimpMaterial();
    void ReleaseAirBallonMaterial();

    void Describe(Fields& fields) override;
    void Created() override;
    void FirstFrame() override;
    void Frame() override;

private:
    using MaterialHandle = AssetHandle<Material>;
    template <class Slots> Ref<Slots> CreateSlots(const std::string& path);
    void SetTriggerTrackPoints();
    SceneObject* CreateVehicle(const std::string& name, const std::vector<Ref<SceneObject>>& startPoints);
    void LoadAdvertisement(SceneObject* vehicle, const std::string& contentKey, MaterialHandle& material, Action onDone);
    void MoveTowardsEnd(SceneObject* vehicle, const std::vector<Ref<SceneObject>>& endPoints, float speed) const; // m/s

    int track_val = 0; // number of the track on its map, starting with 1
    Ref<BlimpSlotReference> blimp_slot_reference;
    Ref<AirBallonSlotReference> airballon_slot_reference;
    MaterialHandle _blimp_material, _airbal_material;
};

} // namespace zento
