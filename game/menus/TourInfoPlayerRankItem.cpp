/*
 * Fills a row of the prize list with a rank, an amount and a currency icon. The icons come from a
 * list in GameManager, so the order of that list decides which one appears.
 */
#include "game/menus/TourInfoPlayerRankItem.h"

#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "game/core/GameManager.h"

namespace zento {

static const RegisterComponent<TourInfoPlayerRankItem> tourInfoPlayerRankItem("TourInfoPlayerRankItem");

void ShowCoin(const Ref<Picture>& picture, const std::string& currency) {
    const std::vector<Asset<Sprite>>& coinSprites = GameManager::instance->coinIcon_Sprite; // QP, ZC
    const bool isQP = currency == "QP", isZC = currency == "ZC";
    if (!picture || (!isQP && !isZC)) return;
    const size_t spriteIndex = isQP ? 0 : 1;
    // A list with a single sprite still serves "QP" at index 0. "ZC" needs index 1, so its picture
    // then stays unchanged.
    if (spriteIndex < coinSprites.size()) picture->SetSprite(coinSprites[spriteIndex].value);
}

void TourInfoPlayerRankItem::Init(const std::string& rankText, const std::string& lbPointsText, const std::string& coin_icon) {
    if (rank_Text) rank_Text->SetText(rankText);
    if (lbPoints_Text) lbPoints_Text->SetText(lbPointsText);
    ShowCoin(coinIcon, coin_icon);
}

void TourInfoPlayerRankItem::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("rank_Text", rank_Text)("lbPoints_Text", lbPoints_Text)("coinIcon", coinIcon);
}

} // namespace zento
