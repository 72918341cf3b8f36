#pragma once
#include "game/Game.h"
#include "game/devtools/pickupfield/CrownSO.h"

#include <array>

namespace zento {

// Places crowns at random free positions. Pressing the C key places more crowns. Positions of the first priority are used before those of
// the second and third.
class CrownHandler : public Component {
public:
    Ref<SceneObject> crown;                                         // object that crowns are copied from
    int crownSpawnCount = 60;                                       // number of crowns that are created at the start
    std::vector<PositionNodeIndex> crownSet1, crownSet2, crownSet3; // free positions of the first, second and third priority

    void SetCrownPosition();                                 // places up to 15 crowns
    void SetIsCrownPicked(CrownPriority priority, int slot); // makes the position of a collected crown available again

    void FirstFrame() override;
    void Frame() override;
    void Describe(Fields& fields) override;

private:
    void InitializeCrown();
    // Places up to maxCount crowns and removes their positions from freePositions. Returns the number of placed crowns.
    static int PopulateCrownPos(CrownPriority priority, std::vector<PositionNodeIndex>& freePositions, int maxCount);
    std::shared_ptr<const CrownSO> positionAsset; // contains all positions, including occupied ones
};

} // namespace zento
