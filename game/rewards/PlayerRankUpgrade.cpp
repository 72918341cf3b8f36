/*
 * Celebrates a change of league by showing the old emblem, shrinking it and popping up the new
 * one. ShowAnimation starts with prev_League, and ShowNewLeague continues with current_League and
 * the name that OnReceiveMessage has stored, so the message has to arrive before the swap. The
 * glow pulses in an endless sequence of its own, which both ways of closing stop. OnComplete makes
 * the two league numbers equal and therefore has to come last.
 */
#include "game/rewards/PlayerRankUpgrade.h"

#include "engine/ui/Label.h"
#include "engine/ui/UiTweens.h"
#include "game/core/GameDataManager.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/content/AddressableManager.h"

namespace zento {

static const RegisterComponent<PlayerRankUpgrade> playerRankUpgrade("PlayerRankUpgrade");

void PlayerRankUpgrade::UpdateLeagueIcon(int lid) {
    constexpr int topLeague = 16, leaguesPerGlow = 4;
    constexpr Colour fireRed{0xFD / 255.0f, 0x20 / 255.0f, 0x20 / 255.0f, 1};
    shownLeague = lid;
    const bool isTopLeague = lid >= topLeague;
    const Colour glowColour = isTopLeague ? fireRed : Colour::White();
    // Four leagues share a glow: 0 to 3 use sprite 0, 4 to 7 use sprite 1, and 12 to 15 use sprite
    // 3. League 16 and above use sprite 1 in red, so the list needs at least four sprites.
    const int glowIndex = isTopLeague ? 1 : std::max(0, lid) / leaguesPerGlow;
    // The current alpha is kept because glow_sq may be in the middle of a pulse.
    rankGlow_Img->SetColour(glowColour.WithAlpha(rankGlow_Img->GetAlpha()));
    rankGlow_Img->SetSprite(rankGlow_Sprite[size_t(glowIndex)].value);

    leagueLogo_Img->object.SetActive(false); // until the new emblem has loaded
    AddressableManager::instance->FetchAsset<Sprite>(this, "League_" + std::to_string(lid), [this, lid](bool isSuccess, SpriteAsset emblem) {
        // The old league's emblem can arrive after ShowNewLeague has asked for the new one. It is
        // then dropped, since shownLeague has moved on. If loading fails, the emblem stays hidden.
        if (!isSuccess || shownLeague != lid) return;
        leagueLogo_Img->SetSprite(emblem);
        leagueLogo_Img->object.SetActive(true);
    });
}

// Restores the alphas that StartCloseAnimation has faded to 0. The content stays invisible at
// scale 0 until ShowAnimation lets it grow.
void PlayerRankUpgrade::ResetLook() {
    constexpr float backgroundAlpha = 0.9f;
    rankContent_Rect->transform.SetLocalScale(0);
    bg_Img->SetAlpha(backgroundAlpha);
    rankGlow_Img->SetAlpha(1);
    leagueLogo_Img->SetAlpha(1);
    leagueName_Text->SetAlpha(1);
}

void PlayerRankUpgrade::ShowAnimation() {
    ResetLook();
    UpdateLeagueIcon(GameDataManager::instance->prev_League);
    leagueName_Text->SetText("");
    glow_sq = TweenSequence(this);
    // One pulse takes 0.6 + 0.8 = 1.4 seconds. It ends at alpha 1, where ResetLook made it start,
    // so the repeats join without a jump.
    glow_sq.Append(TweenAlpha(*rankGlow_Img, 0.75f, 0.6f).Eased(Ease::Linear)).Append(TweenAlpha(*rankGlow_Img, 1, 0.8f).Eased(Ease::Linear)).Repeat(endless);

    constexpr float growSeconds = 0.3f, holdSeconds = 0.7f, shrinkSeconds = 0.2f;
    const Ease shrinkEase = ease == Ease::OutBack ? Ease::InBack : ease;
    leagueContent_Rect->transform.SetLocalScale(0);
    sq = TweenSequence(this);
    sq.Append(TweenScale(leagueContent_Rect->transform, 1, growSeconds)).Join(TweenScale(rankContent_Rect->transform, 1, growSeconds));
    sq.Wait(holdSeconds);
    sq.Call([] { PlaySfx(SoundType::RankUp); });
    // The old emblem has grown by 0.3 seconds, is held until 1.0 and is gone at 1.2, when
    // ShowNewLeague takes over.
    sq.Append(TweenScale(leagueContent_Rect->transform, 0, shrinkSeconds).Eased(shrinkEase));
    sq.Then([this] { ShowNewLeague(); });
}

void PlayerRankUpgrade::ShowNewLeague() {
    UpdateLeagueIcon(GameDataManager::instance->current_League);
    leagueName_Text->SetText(leagueName);
    leagueContent_Rect->transform.SetLocalScale(3);
    TweenScale(leagueContent_Rect->transform, 1, 0.2f).Eased(ease);
}

Sequence PlayerRankUpgrade::StartCloseAnimation() {
    constexpr float backgroundSeconds = 0.5f, contentSeconds = 0.3f;
    // The pulse and the fade below both write the alpha of rankGlow_Img, so the pulse has to end
    // first.
    glow_sq.Stop();
    Sequence close_Sq = TweenSequence(this);
    close_Sq.Insert(0, TweenAlpha(*bg_Img, 0, backgroundSeconds));
    close_Sq.Insert(0, TweenAlpha(*rankGlow_Img, 0, contentSeconds)).Insert(0, TweenAlpha(*leagueLogo_Img, 0, contentSeconds));
    close_Sq.Insert(0, TweenScale(rankContent_Rect->transform, 0, contentSeconds)).Insert(0, TweenAlpha(*leagueName_Text, 0, contentSeconds));
    return close_Sq;
}

void PlayerRankUpgrade::OnComplete() {
    GameDataManager& player = *GameDataManager::instance;
    player.prev_League = player.current_League; // the race result celebrates a new league while these differ
}

void PlayerRankUpgrade::OnReceiveMessage(const Parameters& _params) { leagueName = ParameterAt<std::string>(_params, 0); }

void PlayerRankUpgrade::Hide(Action OnAnimComplete) {
    // Hide can be called without StartCloseAnimation, and the endless glow would then go on.
    glow_sq.Stop();
    ResetLook();
    CelebrationScreen::Hide(std::move(OnAnimComplete));
}

void PlayerRankUpgrade::Describe(Fields& fields) {
    CelebrationScreen::Describe(fields);
    fields("leagueContent_Rect", leagueContent_Rect)("rankContent_Rect", rankContent_Rect)("leagueLogo_Img", leagueLogo_Img);
    fields("leagueName_Text", leagueName_Text)("rankGlow_Img", rankGlow_Img)("rankGlow_Sprite", rankGlow_Sprite);
}

} // namespace zento
