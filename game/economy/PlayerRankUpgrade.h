#pragma once
#include "game/economy/CelebrationScreen.h"

namespace zento {

// The emblem of the old league gives way to that of the new one.
class PlayerRankUpgrade : public CelebrationScreen {
public:
    void OnReceiveMessage(const Parameters& _params) override; // the new league's name
    void Hide(Action OnAnimComplete = {}) override;
    void Describe(Fields& fields) override;

protected:
    void ShowAnimation() override;
    Sequence CloseAnimation() override;
    void OnComplete() override;

private:
    void UpdateLeagueIcon(int lid);
    void Reset();

    int league = 0; // whose emblem is shown, or comes
    std::string leagueName;
    Sequence glow_sq;
    Ref<UiRect> leagueContent_Rect, rankContent_Rect;
    Ref<Label> leagueName_Text;
    Ref<Picture> leagueLogo_Img, rankGlow_Img;
    std::vector<Asset<Sprite>> rankGlow_Sprite;
};

} // namespace zento
