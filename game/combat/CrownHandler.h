#pragma once
#include "game/Game.h"
#include "game/combat/CrownSO.h"

#include <array>

namespace zento {

// Lays crowns out to be collected, and again with the key C: the best places first.
class CrownHandler : public Component {
public:
    Ref<SceneObject> crown; // the original
    int crownSpawnCount = 60;
    std::vector<PositionNodeIndex> crownSet1, crownSet2, crownSet3; // free places, by priority

    void SetCrownPosition();
    void SetIsCrownPicked(CrownPriority tier, int slot); // the place is free again

    void FirstFrame() override;
    void Frame() override;
    void Describe(Fields& fields) override;

private:
    void InitializeCrown();
    void PopulateCrownPos(CrownPriority tier, std::vector<PositionNodeIndex>& free, int count, int& remaining);
    std::shared_ptr<const CrownSO> positions;
};

} // namespace zento
