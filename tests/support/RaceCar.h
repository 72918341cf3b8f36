#pragma once
#include "game/core/GameManager.h"
#include "game/multiplayer/MySocketManager.h"
#include "game/vehicle/CarControl.h"

namespace zento {

// A car of the local player that does nothing by itself.
struct TestCarControl : CarControl {
    void Created() override {}
    void FirstFrame() override {}
    void Frame() override {}
    void FixedStep() override {}
    void Destroyed() override {}
    void ContactEntered(const Contact&) override {}
    void ContactStayed(const Contact&) override {}
    void ContactLeft(const Contact&) override {}
};

// Records the effects that the car reports to the other players.
struct TestRaceSocket : MySocketManager {
    std::vector<std::pair<int, int>> reports;
    void EmitICarFX(int type, int value) override { reports.emplace_back(type, value); }
    void CloseSocketConnection() override {}
};

} // namespace zento
