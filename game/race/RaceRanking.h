#pragma once
#include "game/core/RaceState.h"
#include "game/race/PlayerPosition.h"
#include "game/race/PlayerRankItem.h"

#include <map>

namespace zento {

// The places of a race as a list: a row for each racer, which moves when a place changes.
class RaceRanking : public Component {
public:
    std::map<int, Ref<PlayerRankItem>> playerRanks; // the rows, by join order
    Ref<UiRect> playerSortcontent;                  // their parent

    void AddRow(const PlayerPosition& racer, bool isLocalRacer); // below the others
    PlayerRankItem* Row(int joinOrder) const;                    // none: no such racer
    void DoTransitions(const std::vector<std::shared_ptr<PlayerPosition>>& racers);
    void ResetToNormalSize();
    void ShowPowerUp(int joinOrder, PowerUpType type);
    void ShowEmoji(int joinOrder, int emojiID); // -1: none

    void Describe(Fields& fields) override;

private:
    Ref<PlayerRankItem> rankItem;
    std::vector<Vector3> defaultRankPositions; // of the row for each place
    Vector3 zoomInOffset{1.25f, 1.4f, 1};
    std::vector<Asset<Sprite>> powerUpsIcon_Sprite; // from the booster on
    std::vector<Asset<Sprite>> emojiIcon_Sprite;
};

} // namespace zento
