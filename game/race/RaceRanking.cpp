/*
 * Builds a row for each added racer and moves the rows as the places change. The slots in
 * defaultRankPositions belong to places, not racers: slot 0 is first place, whoever holds it. Rows
 * are found by join order, which links them to the ranks that DoTransitions reads and to the
 * power-ups and emojis.
 */
#include "game/race/RaceRanking.h"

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
    const UiRect* shape = UiRect::On(rankItem->object);
    // The count before the insertion is the new slot's index: with rows 40 high, the third slot
    // lies at y = -80.
    defaultRankPositions.push_back({-50, -shape->Height() * float(defaultRankPositions.size()), 0});
    PlayerRankItem& row = *World::Copy(rankItem->object, &playerSortcontent->object).Get<PlayerRankItem>();
    row.object.SetActive(true);
    row.PutAt(defaultRankPositions.back());
    // The number shown comes from the join order, the slot from the order of the calls. They agree
    // when racers are added by join order, from 0.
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
        const auto racer = std::ranges::find(racers, joinOrder, [](const auto& one) { return one->playerJoinOrder; });
        const int place = racer == racers.end() ? 0 : (*racer)->currentRank;
        // A racer who is not in the list gets place 0; the row then stays where it is, as it does
        // for a place without a slot.
        if (place < 1 || place > int(defaultRankPositions.size())) continue;
        const Vector3 position = defaultRankPositions[size_t(place - 1)];
        // PutAt also ends a slide or pulse from an earlier call, so a slide plays out only if the
        // next call comes after its 0.3 s.
        if (row->currentPosition == place) {
            row->PutAt(position);
            continue;
        }
        row->currentPosition = place;
        // A smaller number is a better place: from 4 to 2 the row pulses and slides, from 2 to 4
        // it only slides. previousPosition must keep its old value until this test is done.
        if (place < row->previousPosition) row->ZoomIn(zoomInOffset);
        row->previousPosition = place;
        row->MoveToPosition(position);
    }
}

// Ends all animations by setting the rows at normal scale on the slots of the places they last
// took; the ranks are not read again.
void RaceRanking::ResetToNormalSize() {
    for (const auto& [joinOrder, row] : playerRanks)
        if (row->currentPosition >= 1 && row->currentPosition <= int(defaultRankPositions.size()))
            row->PutAt(defaultRankPositions[size_t(row->currentPosition - 1)]);
}

// ---- what a racer has, and says ----

static void Show(Picture* picture, const std::vector<Asset<Sprite>>& sprites, int index) {
    if (!picture) return;
    // An index without a sprite hides the picture, so -1 clears it.
    const bool isShown = index >= 0 && index < int(sprites.size());
    if (isShown) picture->SetSprite(sprites[size_t(index)].value);
    picture->object.SetActive(isShown);
}

void RaceRanking::ShowPowerUp(int joinOrder, PowerUpType type) {
    int icon = -1; // a changer has none
    // Boost takes sprite 0 and Ramp sprite 2, with the types after Ramp counting on from there. A
    // type that fits neither branch keeps -1.
    if (type == PowerUpType::Boost || type == PowerUpType::Drag) icon = int(type) - int(PowerUpType::Boost);
    else if (type >= PowerUpType::Ramp) icon = int(type) - int(PowerUpType::Ramp) + 2;
    if (const PlayerRankItem* row = Row(joinOrder)) Show(row->powerUpsIcon_Img, powerUpsIcon_Sprite, icon);
}

void RaceRanking::ShowEmoji(int joinOrder, int emojiID) {
    if (const PlayerRankItem* row = Row(joinOrder)) Show(row->emojiIcon_Image, emojiIcon_Sprite, emojiID);
}

} // namespace zento
