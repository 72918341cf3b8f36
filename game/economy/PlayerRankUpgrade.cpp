/*
 * Plays the change of league: the old emblem grows in, is held, shrinks away, and the new one
 * drops in with its name, over a glow that pulses throughout. The name comes through
 * OnReceiveMessage and has to be there before the swap, 1.2 seconds into ShowAnimation. Emblems
 * are fetched asynchronously, and the field league tells which one is still wanted. CloseAnimation
 * fades the parts, and Reset restores their alpha for the next time.
 */
#include "game/economy/PlayerRankUpgrade.h"

#include "engine/ui/Label.h"
#include "engine/ui/UiTweens.h"
#include "game/core/GameDataManager.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/content/AddressableManager.h"

namespace zento {

static const RegisterComponent<PlayerRankUpgrade> playerRankUpgrade("PlayerRankUpgrade");

void PlayerRankUpgrade::UpdateLeagueIcon(int lid) {
    constexpr int highest = 16, glows = 4; // a glow for four leagues, but the highest ones
    constexpr Colour fire{0xFD / 255.0f, 0x20 / 255.0f, 0x20 / 255.0f, 1};
    league = lid;
    // The alpha is carried over because the pulse of glow_sq is running when the second emblem
    // comes.
    rankGlow_Img->SetColour((lid >= highest ? fire : Colour::White()).WithAlpha(rankGlow_Img->GetAlpha()));
    // League 6 gives 6 / 4 = 1 and league 15 gives 3, both in white; from 16 on it is sprite 1
    // again, in red. Below zero counts as 0.
    rankGlow_Img->SetSprite(rankGlow_Sprite[size_t(lid >= highest ? 1 : std::max(0, lid) / glows)].value);
    leagueLogo_Img->object.SetActive(false);
    AddressableManager::instance->FetchAsset<Sprite>(this, "League_" + std::to_string(lid), [this, lid](bool isSuccess, SpriteAsset emblem) {
        // The old league's emblem may arrive after the new one was asked for, and is then dropped.
        // After a failure the logo stays hidden.
        if (!isSuccess || league != lid) return;
        leagueLogo_Img->SetSprite(emblem);
        leagueLogo_Img->object.SetActive(true);
    });
}

void PlayerRankUpgrade::Reset() {
    constexpr float backdrop = 0.9f;
    rankContent_Rect->transform.SetLocalScale(0);
    bg_Img->SetAlpha(backdrop);
    rankGlow_Img->SetAlpha(1);
    leagueLogo_Img->SetAlpha(1);
    leagueName_Text->SetAlpha(1);
}

void PlayerRankUpgrade::ShowAnimation() {
    const GameDataManager& player = *GameDataManager::instance;
    Reset();
    // prev_League is still the old league here; OnComplete brings it up to date.
    UpdateLeagueIcon(player.prev_League);
    leagueName_Text->SetText("");
    glow_sq = TweenSequence(this);
    glow_sq.Append(TweenAlpha(*rankGlow_Img, 0.75f, 0.6f).Eased(Ease::Linear)).Append(TweenAlpha(*rankGlow_Img, 1, 0.8f).Eased(Ease::Linear)).Repeat(endless);

    constexpr float appear = 0.3f, hold = 0.7f, change = 0.2f;
    leagueContent_Rect->transform.SetLocalScale(0);
    sq = TweenSequence(this);
    sq.Append(TweenScale(leagueContent_Rect->transform, 1, appear)).Join(TweenScale(rankContent_Rect->transform, 1, appear)).Wait(hold);
    // The sound comes at 0.3 + 0.7 = 1 second, as the old emblem starts to shrink. OutBack would
    // overshoot to a scale below 0.
    sq.Call([] { PlaySfx(SoundType::RankUp); }).Append(TweenScale(leagueContent_Rect->transform, 0, change).Eased(ease == Ease::OutBack ? Ease::InBack : ease));
    sq.Then([this] {
        UpdateLeagueIcon(GameDataManager::instance->current_League);
        leagueName_Text->SetText(leagueName);
        leagueContent_Rect->transform.SetLocalScale(3);
        TweenScale(leagueContent_Rect->transform, 1, change).Eased(ease);
    });
}

Sequence PlayerRankUpgrade::CloseAnimation() {
    constexpr float seconds = 0.3f;
    // The endless pulse drives the same alpha as the fade below, so it has to stop first.
    glow_sq.Stop();
    Sequence close_Sq = TweenSequence(this);
    close_Sq.Insert(0, TweenAlpha(*bg_Img, 0, 0.5f)).Insert(0, TweenAlpha(*rankGlow_Img, 0, seconds)).Insert(0, TweenAlpha(*leagueLogo_Img, 0, seconds));
    close_Sq.Insert(0, TweenScale(rankContent_Rect->transform, 0, seconds)).Insert(0, TweenAlpha(*leagueName_Text, 0, seconds));
    return close_Sq;
}

void PlayerRankUpgrade::OnComplete() {
    GameDataManager& player = *GameDataManager::instance;
    player.prev_League = player.current_League;
}

void PlayerRankUpgrade::OnReceiveMessage(const Parameters& _params) { leagueName = ParameterAt<std::string>(_params, 0); }

void PlayerRankUpgrade::Hide(Action OnAnimComplete) {
    // The pulse never ends by itself, so it is also stopped here, for a Hide that comes without
    // CloseAnimation.
    glow_sq.Stop();
    Reset();
    CelebrationScreen::Hide(std::move(OnAnimComplete));
}

void PlayerRankUpgrade::Describe(Fields& fields) {
    CelebrationScreen::Describe(fields);
    fields("leagueContent_Rect", leagueContent_Rect)("rankContent_Rect", rankContent_Rect)("leagueLogo_Img", leagueLogo_Img);
    fields("leagueName_Text", leagueName_Text)("rankGlow_Img", rankGlow_Img)("rankGlow_Sprite", rankGlow_Sprite);
}

} // namespace zento
