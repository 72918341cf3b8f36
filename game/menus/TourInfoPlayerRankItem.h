#pragma once
#include "game/Game.h"

namespace zento {

// A row in the list of prizes of a tournament.
class TourInfoPlayerRankItem : public Component {
public:
    // rankText is the rank that wins the prize. lbPointsText is the amount, and coin_icon its currency, as in ShowCoin().
    void Init(const std::string& rankText, const std::string& lbPointsText, const std::string& coin_icon);
    void Describe(Fields& fields) override;

private:
    Ref<Label> rank_Text, lbPoints_Text;
    Ref<Picture> coinIcon;
};

// Shows the icon of a currency, which is "QP" or "ZC". For any other text, the picture doesn't change.
void ShowCoin(const Ref<Picture>& picture, const std::string& currency);

} // namespace zento
