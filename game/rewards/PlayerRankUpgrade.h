#pragma once
#include "game/rewards/CelebrationScreen.h"

namespace zento {

// Celebrates that the player has reached a higher league. The emblem of the new league replaces the old one.
class PlayerRankUpgrade : public CelebrationScreen {
public:
    void OnReceiveMessage(const Parameters& _params) override; // the name of the new league
    void Hide(Action OnAnimComplete = {}) override;
    void Describe(Fields& fields) override;

protected:
    void ShowAnimation() override;
    Sequence StartCloseAnimation() override;
    void OnComplete() override;

private:
    void UpdateLeagueIcon(int lid); // lid: number of the league
    void ShowNewLeague();
    void ResetLook();

    int shownLeague = 0; // number of the league whose emblem is shown or loading
    std::string leagueName;
    Sequence glow_sq;
    Ref<UiRect> leagueContent_Rect, rankContent_Rect;
    Ref<Label> leagueName_Text;
    Ref<Picture> leagueLogo_Img, rankGlow_Img;
    std::vector<Asset<Sprite>> rankGlow_Sprite; // one for each league; the top league uses the second one, in red
};

} // namespace zento
