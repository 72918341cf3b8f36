#pragma once
#include "game/core/RaceState.h"
#include "game/race/PlayerPosition.h"
#include "game/race/hud/PlayerRankItem.h"

#include <map>

namespace zento {

// The ranking in the race HUD. Each racer has a row, which slides up or down when the racer's rank changes.
class RaceRanking : public Component {
public:
    std::map<int, Ref<PlayerRankItem>> playerRanks; // the rows by join order
    Ref<UiRect> playerSortcontent;                  // contains the rows

    void AddRow(const PlayerPosition& racer, bool isLocalRacer);
    PlayerRankItem* Row(int joinOrder) const; // returns null if the racer has no row
    void DoTransitions(const std::vector<std::shared_ptr<PlayerPosition>>& racers);
    void ResetToNormalSize(); // ends all animations of the rows
    void ShowPowerUp(int joinOrder, PowerUpType type);
    void ShowEmoji(int joinOrder, int emojiID); // hides the emoji if `emojiID` is -1

    void Describe(Fields& fields) override;

private:
    bool HasPositionFor(int rank) const { return rank >= 1 && rank <= int(defaultRankPositions.size()); }

    Ref<PlayerRankItem> rankItem;                   // the row to copy
    std::vector<Vector3> defaultRankPositions;      // the position of the row for each rank
    Vector3 zoomInOffset{1.25f, 1.4f, 1};           // scale of a row for a moment when the racer has gained a rank
    std::vector<Asset<Sprite>> powerUpsIcon_Sprite; // in the order of PowerUpType, without None and Changer
    std::vector<Asset<Sprite>> emojiIcon_Sprite;
};

} // namespace zento
