#pragma once
#include "game/Game.h"

namespace zento {

// What a place in a tournament is worth.
class TourInfoPlayerRankItem : public Component {
public:
    void Init(const std::string& rankText, const std::string& lbPointsText, const std::string& coin_icon);
    void Describe(Fields& fields) override;

private:
    Ref<Label> rank_Text, lbPoints_Text;
    Ref<Picture> coinIcon;
};

// "QP" or "ZC"; a picture keeps what it has for others.
void ShowCoin(const Ref<Picture>& picture, const std::string& currency);

} // namespace zento
