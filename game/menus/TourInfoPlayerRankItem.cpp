#include "game/menus/TourInfoPlayerRankItem.h"

#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "game/core/GameManager.h"

namespace zento {

static const RegisterComponent<TourInfoPlayerRankItem> tourInfoPlayerRankItem("TourInfoPlayerRankItem");

void ShowCoin(const Ref<Picture>& picture, const std::string& currency) {
    const auto& coins = GameManager::instance->coinIcon_Sprite;
    const size_t place = currency == "QP" ? 0 : currency == "ZC" ? 1 : coins.size();
    if (picture && place < coins.size()) picture->SetSprite(coins[place].value);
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
