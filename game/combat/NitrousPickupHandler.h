#pragma once
#include "game/Game.h"

namespace zento {

// Puts nitrous canisters on the slots of a track, moves them, and switches off those that are far away.
class NitrousPickupHandler : public Component {
public:
    static constexpr const char* nitrousOnePath = "PowerUps/Nitrous1";
    static constexpr const char* nitrousTwoPath = "PowerUps/Nitrous2";
    static inline Event<> nitrousPickupUpdate; // each frame, for the canisters that are on

    std::vector<Ref<SceneObject>> nitrousOne, nitrousTwo; // slots
    float updateFrequency = 0.4f;                         // s since the last look at the distances

    void Describe(Fields& fields) override;
    void FirstFrame() override;
    void Frame() override;
    void Destroyed() override;

private:
    void SwitchByDistance();
};

} // namespace zento
