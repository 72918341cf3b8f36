#pragma once
#include "game/Game.h"
#include "game/core/content/AddressableManager.h"
#include "game/world/FlyingVehicleSlots.h"

namespace zento {

// An advertising blimp and a hot-air balloon. Each drifts to the end of its way once the player comes by a certain point
// of the track. What they advertise comes from the server.
class FlyingVehicleController : public Component {
public:
    static inline Ref<FlyingVehicleController> instance;

    Ref<SceneObject> blimp, airBallon;
    int blimpspeed = 1; // m/s
    float airbal_speed = 1;
    int PositionIndex = 0; // of the pairs of places
    int blimp_triggerTrackPoint = 0, airbal_triggerTrackPoint = 0;
    bool blimp_startMove = false, airbal_startMove = false;
    bool Blimp_move = false; // its advertisement is there, or won't come

    void ReleaseBlimpMaterial();
    void ReleaseAirBallonMaterial();

    void Describe(Fields& fields) override;
    void Created() override;
    void FirstFrame() override;
    void Frame() override;

private:
    using MaterialHandle = AssetHandle<Material>;
    template <class Slots> Ref<Slots> MakeSlots(const std::string& path);
    void SetTriggers();
    SceneObject* MakeVehicle(const std::string& name, const std::vector<Ref<SceneObject>>& starts);
    void LoadAdvertisement(SceneObject* vehicle, const std::string& key, MaterialHandle& material, Action onDone);
    void Drift(SceneObject* vehicle, const std::vector<Ref<SceneObject>>& ends, float speed) const;

    int track_val = 0; // the track's number within its map
    Ref<BlimpSlotReference> blimp_slot_reference;
    Ref<AirBallonSlotReference> airballon_slot_reference;
    MaterialHandle _blimp_material, _airbal_material;
};

} // namespace zento
