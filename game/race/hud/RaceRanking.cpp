/*
 * Keeps a row for each racer and a list of positions, one for each rank. AddRow extends both, so
 * there are as many ranks with a position as rows added. DoTransitions compares each racer's rank
 * with the one stored in the row and animates the changes, while ResetToNormalSize puts the rows
 * at their stored ranks at once. The icon methods find a row by join order and do nothing if there
 * is none.
 */
#include "game/race/hud/RaceRanking.h"

#include <algorithm>

namespace zento {

static const RegisterComponent<RaceRanking> raceRanking("RaceRanking");

void RaceRanking::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("rankItem", rankItem)("playerSortcontent", playerSortcontent);
    fields("powerUpsIcon_Sprite", powerUpsIcon_Sprite)("emojiIcon_Sprite", emojiIcon_Sprite);
}

void RaceRanking::AddRow(const PlayerPosition& racer, bool isLocalRacer) {
    if (!rankItem || !playerSortcontent) return;
    const float rowHeight = UiRect::On(rankItem->object)->Height();
    const float rowsAbove = float(defaultRankPositions.size());
    constexpr float rowX = -50;
    // Rows go downwards from 0: with a height of 40, the third row is at y = -80.
    defaultRankPositions.push_back({rowX, -rowHeight * rowsAbove, 0});

    PlayerRankItem& row = *World::Copy(rankItem->object, &playerSortcontent->object).Get<PlayerRankItem>();
    row.object.SetActive(true);
    row.JumpToPosition(defaultRankPositions.back());
    row.SetIdAndPlayerName(racer.playerId, racer.playerName, racer.playerJoinOrder);
    if (isLocalRacer) {
        if (row.userHighlight) row.userHighlight->SetActive(true);
        row.ChangeColor();
    }
    playerRanks[racer.playerJoinOrder] = &row;
}

PlayerRankItem* RaceRanking::Row(int joinOrder) const {
    const auto row = playerRanks.find(joinOrder);
    return row == playerRanks.end() ? nullptr : row->second.Get();
}

void RaceRanking::DoTransitions(const std::vector<std::shared_ptr<PlayerPosition>>& racers) {
    for (const auto& [joinOrder, row] : playerRanks) {
        const auto racer = std::ranges::find(racers, joinOrder, [](const auto& candidate) { return candidate->playerJoinOrder; });
        // A racer who isn't in the list gets rank 0, which has no position, so the row stays where
        // it is.
        const int rank = racer == racers.end() ? 0 : (*racer)->currentRank;
        if (!HasPositionFor(rank)) continue;
        const Vector3 position = defaultRankPositions[size_t(rank - 1)];
        if (row->currentPosition == rank) {
            // This also ends a slide or zoom that is still running from an earlier call.
            row->JumpToPosition(position);
            continue;
        }
        // Compare before previousPosition is overwritten. Going from rank 3 to 2 enlarges the row,
        // from 2 to 3 only slides it. A new row has 0 here, so its first rank never counts as a
        // gain.
        const bool hasGainedRank = rank < row->previousPosition;
        // Must be set before MoveToPosition, which shows the current rank.
        row->currentPosition = rank;
        row->previousPosition = rank;
        if (hasGainedRank) row->ZoomIn(zoomInOffset);
        row->MoveToPosition(position);
    }
}

void RaceRanking::ResetToNormalSize() {
    // Rows that have no rank yet are at 0 and are left alone.
    for (const auto& [joinOrder, row] : playerRanks)
        if (HasPositionFor(row->currentPosition)) row->JumpToPosition(defaultRankPositions[size_t(row->currentPosition - 1)]);
}

// ---- icons in the rows ----

// Hides the picture if there is no sprite with this index.
static void ShowSprite(Picture* picture, const std::vector<Asset<Sprite>>& sprites, int index) {
    if (!picture) return;
    const bool hasSprite = index >= 0 && index < int(sprites.size());
    if (hasSprite) picture->SetSprite(sprites[size_t(index)].value);
    picture->object.SetActive(hasSprite);
}

void RaceRanking::ShowPowerUp(int joinOrder, PowerUpType type) {
    constexpr int noIcon = -1;
    int iconIndex = noIcon;
    if (type == PowerUpType::Boost) iconIndex = 0;
    else if (type == PowerUpType::Drag) iconIndex = 1;
    else if (type >= PowerUpType::Ramp) iconIndex = int(type) - int(PowerUpType::Ramp) + 2;
    if (const PlayerRankItem* row = Row(joinOrder)) ShowSprite(row->powerUpsIcon_Img, powerUpsIcon_Sprite, iconIndex);
}

void RaceRanking::ShowEmoji(int joinOrder, int emojiID) {
    if (const PlayerRankItem* row = Row(joinOrder)) ShowSprite(row->emojiIcon_Image, emojiIcon_Sprite, emojiID);
}

} // namespace zento
