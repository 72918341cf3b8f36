#pragma once
#include "game/Game.h"

namespace zento {

// Places the nitrous canisters on the track and updates them. Canisters far away from the camera are hidden.
class NitrousPickupHandler : public Component {
public:
    static constexpr const char* nitrousOnePath = "PowerUps/Nitrous1"; // template of a small canister
    static constexpr const char* nitrousTwoPath = "PowerUps/Nitrous2"; // template of a large canister
    static inline Event<> nitrousPickupUpdate;                         // raised in each frame to update all visible canisters

    std::vector<Ref<SceneObject>> nitrousOne, nitrousTwo; // slots for small and for large canisters
    float updateFrequency = 0.4f;                         // seconds since the last call of UpdateCanisterVisibility

    void Describe(Fields& fields) override;
    void FirstFrame() override;
    void Frame() override;
    void Destroyed() override;

private:
    void UpdateCanisterVisibility(); // shows the canisters near the camera and hides all others
};

} // namespace zento
