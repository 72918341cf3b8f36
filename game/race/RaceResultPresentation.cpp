// How the result of a race against others comes in: cards, confetti, gains that count up, and the rows one by one.
#include "engine/ui/UiTweens.h"
#include "game/core/GameManager.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/ui/GainColour.h"
#include "game/core/ui/LayoutParts.h"
#include "game/core/ui/ScreensManager.h"
#include "game/multiplayer/MySocketManager.h"
#include "game/race/RaceResultScreen.h"
#include "game/vehicle/CameraControls.h"

namespace zento {

// Plays a stored result in stages. ShowResult deals the blueprint cards if the player's entry
// holds some, puts the animated parts in their starting poses and starts Present, which waits
// until isRewardsScreen is false. Present starts the counters and hands over to
// RaceResultScreenAnimation, which reveals the rows and then starts the head, the bottom bar and
// the league icon. The row and value sequences are kept in animations so that StopAnimations can
// end them; the border glow has its own handle, borderLoop.
constexpr float step = 0.3f; // s

// The minus sign comes from the number and the closing bracket from the unit: -12 with " RR)"
// gives "(-12 RR)", and 0 gives "(+0 RR)".
static std::string Gained(int value, const char* unit) { return (value < 0 ? "(" : "(+") + std::to_string(value) + unit; }

void RaceResultScreen::StopAnimations() {
    for (Sequence& animation : animations) animation.Stop();
    animations.clear();
}

void RaceResultScreen::ShowResult() {
    if (CameraControls* camera = CameraControls::instance) {
        if (camera->carTarget) World::Destroy(camera->carTarget.Get());
        if (camera->cam && GameManager::_gameStatus != GameStatus::WaitingForResult) camera->cam->SetEnabled(false); // the race is out of sight
    }
    const ResultEachPlayerData* own = Own();
    // Without a panel there would be no button to clear this flag, and Present would wait for
    // ever. A player who is not in the result skips the cards too.
    isRewardsScreen = own && !own->b_p_cards.empty() && bluePrintPanel;
    SetActive(bluePrintPanel, isRewardsScreen);
    if (isRewardsScreen) DealBluePrintCards(own->b_p_cards);
    RaceResultResetAnim(); // the routine begins in the next frame
    StartRoutine(Present());
}

Routine RaceResultScreen::Present() {
    const auto isSeen = [this] { return !isRewardsScreen; };
    co_await Until(isSeen);
    if (myRank == 1) StartVictory();
    if (const ResultEachPlayerData* own = Own()) {
        CountXp(*own);
        constexpr float counting = 2;
        SetText(rrGainText, "(+0 RR)");
        SetGainOrLossColour(rrGainText, own->rrp < 0);
        if (own->rrp != 0) { // the last places lose some
            // own->rr is the RR before the race: 1200 with a change of -15 counts down to "1185
            // RR" and "(-15 RR)". It is captured by value, so the count does not depend on
            // _AllData staying as it is.
            TweenBetween(
                0, own->rrp, counting,
                [this, before = own->rr](int gained) {
                    SetText(rrText, std::to_string(before + gained) + " RR");
                    SetText(rrGainText, Gained(gained, " RR)"));
                },
                this)
                .InRealTime();
        }
        constexpr int highestCarLevel = 30;
        SetActive(carMaximumReached, own->car_l >= highestCarLevel);
        SetActive(carXpPanel, own->car_l < highestCarLevel);
        if (totalScore > 0)
            TweenBetween(
                0, totalScore, counting, [this](int score) { SetText(scoreText, std::to_string(score)); }, this)
                .InRealTime();
    }
    // Outside the test for an own entry, so the rows come in even when the player is not among
    // them.
    RaceResultScreenAnimation();
}

// ---- what has been gained ----

void RaceResultScreen::CountXp(const ResultEachPlayerData& data) {
    if (data.xpp <= 0) return SetText(xpGainText, "(+0 XP)");
    // With 950 XP, 120 gained and a limit of 1000, the carry is 70. Reaching the limit exactly
    // gives 0, which still raises the level.
    const int carry = data.xp + data.xpp - data.pmxp; // into the next level
    if (carry < 0) return CountXpStep(data.xp, data.xpp, data.pmixp, data.pmxp, 0, {});
    // Fills the old level first, here by 50, and goes on in RaiseLevel when that count is done.
    // data is copied because the callback runs later.
    CountXpStep(data.xp, data.pmxp - data.xp, data.pmixp, data.pmxp, 0, [this, data, carry] { RaiseLevel(data, carry); });
}

void RaceResultScreen::CountXpStep(int from, int gained, int minimum, int maximum, int gainedBefore, Action then) {
    // The count outlasts the fill by a moment, so the glow has set the bar and hidden itself
    // before the follow-up starts.
    constexpr float counting = 2.01f, filling = 2;
    // The part of the bar filled at the end of this step: 950 + 50 in a level from 500 to 1000
    // gives 1. An empty range counts as full, which avoids a division by zero.
    const float share = maximum > minimum ? float(from + gained - minimum) / float(maximum - minimum) : 1;
    if (levelGlow) {
        levelGlow->object.SetActive(true);
        TweenFill(*levelGlow, share, filling).InRealTime().Then([this, share] {
            if (levelBar) levelBar->SetFillAmount(share);
            levelGlow->object.SetActive(false);
        });
    }
    Tween count = TweenBetween(
        0, gained, counting,
        [this, from, gainedBefore](int value) {
            SetText(xpText, std::to_string(from + value) + " XP");
            // gainedBefore lets the sum run on over a level change: after a first step of 50, the
            // second goes from 50 to 120 and does not restart at 0.
            SetText(xpGainText, Gained(gainedBefore + value, " XP)"));
        },
        this);
    count.InRealTime();
    if (then) count.Then(std::move(then));
}

// Swaps the level texts while they are invisible: they grow and fade out for 0.6 s, change, then
// shrink and fade in again.
void RaceResultScreen::RaiseLevel(const ResultEachPlayerData& data, int carry) {
    constexpr float seconds = 0.6f, grown = 1.5f;
    Sequence& rise = animations.emplace_back(TweenSequence(this));
    const std::initializer_list<Ref<Label>> texts{lowerXpText, upperXpText, levelText};
    for (const auto& text : texts)
        if (text) rise.Insert(0, TweenScale(text->transform, grown, seconds)).Insert(0, TweenAlpha(*text, 0, seconds));
    rise.CallAt(seconds, [this, data] {
        SetText(lowerXpText, std::to_string(data.pmxp) + " XP");
        SetText(upperXpText, std::to_string(data.mxp) + " XP");
        SetText(levelText, "LEVEL " + std::to_string(data.l + 1));
        for (const auto& bar : {levelBar, levelGlow})
            if (bar) bar->SetFillAmount(0);
    });
    for (const auto& text : texts)
        if (text) rise.Insert(seconds, TweenScale(text->transform, 1, seconds)).Insert(seconds, TweenAlpha(*text, 1, seconds));
    // Continues the example: from 1000, 70 gained, 50 gained before. The level starts at pmxp + 1,
    // so with an upper limit of 2000 the share is 69 / 999, about 0.07.
    if (carry > 0) rise.Call([this, data, carry] { CountXpStep(data.pmxp, carry, data.pmxp + 1, data.mxp, data.pmxp - data.xp, {}); });
    rise.InRealTime();
}

// ---- the head and the rows ----

void RaceResultScreen::RaceResultResetAnim() {
    constexpr float turned = 30, below = -250;
    // These poses are undone later by RaceResultScreenAnimation, RaceResultValuesUpdateAnimation
    // and ShowLeague; a part hidden here needs its counterpart there.
    if (leftFlag) leftFlag->transform.SetLocalEuler({0, 0, -turned});
    if (rightFlag) rightFlag->transform.SetLocalEuler({0, 0, turned});
    if (placeGroup) placeGroup->transform.SetLocalScale(0);
    if (leagueGlow) leagueGlow->SetAlpha(0);
    if (bottomBar) bottomBar->SetAnchoredPosition({bottomBar->AnchoredPosition().x, below});
    for (const auto& fill : headerFills) fill->SetFillAmount(0);
    SetText(xpGainText, "");
    SetText(rrGainText, "");
    SetText(modeTitle, MySocketManager::instance->raceTitle());
}

void RaceResultScreen::RaceResultScreenAnimation() {
    Sequence& reveal = animations.emplace_back(TweenSequence(this));
    for (const auto& fill : headerFills) reveal.Insert(0, TweenFill(*fill, 1, step));
    for (size_t i = 0; i < rows.size() && i < _AllData.size(); ++i) {
        SceneObject* row = rows[i].row;
        if (!row) continue;
        constexpr float small = 0.92f;
        // Rows after the first wait 0.3 s behind the one above. The reference is tested again
        // inside, since the row can be gone when its turn comes.
        reveal.Wait(i == 0 ? 0 : step).Call([row = Ref(row)] {
            if (!row) return;
            row->SetActive(true);
            row->transform.SetLocalScale({small, small, 1});
            TweenScale(row->transform, 1, step).Eased(Ease::OutBack).InRealTime();
        });
    }
    reveal.Wait(step).Call([this] { RaceResultValuesUpdateAnimation(); });
    reveal.InRealTime();
}

void RaceResultScreen::RaceResultValuesUpdateAnimation() {
    Sequence& values = animations.emplace_back(TweenSequence(this));
    for (const auto& flag : {leftFlag, rightFlag})
        if (flag) values.Insert(0, TweenRotation(flag->transform, {}, step));
    if (placeGroup) values.Append(TweenScale(placeGroup->transform, 1, step).Eased(Ease::OutBack));
    if (bottomBar) values.Append(TweenAnchoredPosition(*bottomBar, Axis::Y, 0, step));
    values.InRealTime();
    if (const ResultEachPlayerData* own = Own()) ShowLeague(*own);
}

void RaceResultScreen::ShowLeague(const ResultEachPlayerData& data) {
    if (!leagueImage) return;
    constexpr int inEach = 4, highest = 16;
    // Four leagues share a colour: league 6 gives 6 / 4 = 1, the second one. Values below 0 use
    // the first colour and those past the list the last.
    Colour glow =
        leagueGlowColours.empty() ? Colour::White() : leagueGlowColours[std::min(size_t(std::max(data.cl, 0) / inEach), leagueGlowColours.size() - 1)];
    if (data.cl >= highest) glow = {0.992f, 0.125f, 0.125f, 1};
    if (leagueGlow) leagueGlow->SetColour(glow.WithAlpha(0));

    constexpr float half = 0.5f, swollen = 1.2f;
    const bool isSame = data.cl == data.pl, isRisen = data.cl > data.pl;
    Sequence& change = animations.emplace_back(TweenSequence(this));
    // FillPlayer put the previous league's icon here. An unchanged league drops to scale 0 at once
    // and grows back; a changed one shrinks for 0.5 s first, and the icon is exchanged at scale 0,
    // out of sight.
    change.Append(TweenScale(leagueImage->transform, 0, isSame ? 0 : half));
    change.Call([this, league = data.cl] { LoadLeagueIcon(leagueImage, league); });
    if (isRisen) change.Append(TweenScale(leagueImage->transform, swollen, half));
    change.Append(TweenScale(leagueImage->transform, 1, isSame ? half : step));
    if (leagueGlow) change.Join(TweenAlpha(*leagueGlow, 1, step));
    change.InRealTime();
}

// ---- the cards ----

void RaceResultScreen::DealBluePrintCards(const std::vector<BPCardsResultData>& cards) {
    // The count of turned cards must start at 0, as OnClickBluePrintCard compares it with the
    // number shown before it unlocks the button.
    cardscollect_Count = 0;
    PlaySfx(SoundType::BluePrintSlide);
    SetText(bluePrintTitle, std::to_string(cards.size()) + (cards.size() == 1 ? " BLUEPRINT" : " BLUEPRINTS"));
    SetText(bluePrintPlace, Own()->r);
    if (bluePrintContinue) bluePrintContinue->SetInteractable(false);
    SetActive(bluePrintHint, true);
    for (const BluePrintCard& card : bluePrintCards) card.card->object.SetActive(false);
    cupIcon->transform.SetLocalScale(0);
    for (const auto& border : {middleBorder, bigBorder}) border->SetAlpha(0);
    for (const auto& mask : {titleMask, contentMask}) mask->SetWidth(0);
    OpenBluePrints(true).Call([this, cards] {
        SlideCardsIn(cards);
        GlowBorders();
    });
}

// The sequence is returned already running, and the callers add what has to follow the movement.
Sequence RaceResultScreen::OpenBluePrints(bool isOpen) {
    constexpr float width = 1900, seconds = 0.5f;
    Sequence masks = TweenSequence(this);
    for (const auto& mask : {titleMask, contentMask}) masks.Insert(0, TweenSize(*mask, {isOpen ? width : 0, mask->Size().y}, seconds));
    masks.InRealTime();
    return masks;
}

void RaceResultScreen::GlowBorders() {
    constexpr float faint = 0.2f, cupGrows = 0.5f;
    TweenScale(cupIcon->transform, 1, cupGrows).InRealTime();
    borderLoop.Stop();
    borderLoop = TweenSequence(this);
    // Start time, border and target alpha. A change lasts 0.3 s, so a round takes 1.5 s and ends
    // with the middle border at 1, as the next one starts.
    const std::tuple<float, Picture*, float> changes[] = {
        {0, middleBorder, 1}, {0.15f, bigBorder, faint}, {0.6f, middleBorder, faint}, {0.9f, bigBorder, 0}, {1.2f, middleBorder, 1}};
    for (const auto& [at, border, alpha] : changes) borderLoop.Insert(at, TweenAlpha(*border, alpha, step));
    borderLoop.Repeat(endless).InRealTime();
}

void RaceResultScreen::SlideCardsIn(const std::vector<BPCardsResultData>& cards) {
    const auto& pictures = GameManager::instance->bluePrintsCar_Sprite;
    const float apart = bluePrintCards.size() < 2 ? 0 : bluePrintCards[1].card->AnchoredPosition().x - bluePrintCards[0].card->AnchoredPosition().x;
    // Centres a hand smaller than the number of slots: three cards in five slots 300 apart move
    // right by 300 * (5 - 3) / 2 = 300.
    const float toMiddle = apart * (float(bluePrintCards.size()) - float(cards.size())) / 2;
    for (size_t i = 0; i < bluePrintCards.size(); ++i) {
        const BluePrintCard& card = bluePrintCards[i];
        card.card->object.SetActive(i < cards.size());
        if (i >= cards.size()) continue;
        const int picture = cards[i].i;
        if (card.image && picture >= 1 && picture <= int(pictures.size())) card.image->SetSprite(pictures[size_t(picture - 1)].value);
        SetText(card.title, cards[i].n);
        // Back at full width and reward at none means face down, which OnClickBluePrintCard reads
        // from the back's scale.
        card.back->transform.SetLocalScale(1);
        card.reward->transform.SetLocalScale({0, 1, 1});
        const float rest = card.card->AnchoredPosition().x + toMiddle;
        constexpr float outside = 1350, slide = 0.5f, oneByOne = 0.25f;
        card.card->SetAnchoredPosition({rest + outside, card.card->AnchoredPosition().y});
        TweenAnchoredPosition(*card.card, Axis::X, rest, slide).Eased(Ease::OutBack).DelayedBy(oneByOne * float(i)).InRealTime();
    }
}

void RaceResultScreen::OnClickBluePrintCard(int index) {
    if (index < 0 || index >= int(bluePrintCards.size()) || !isRewardsScreen) return;
    const BluePrintCard& card = bluePrintCards[size_t(index)];
    if (card.back->transform.LocalScale().x < 1) return; // turned already
    PlaySfx(SoundType::BluePrintClick);
    constexpr float half = 0.15f;
    // Marks the card as turned before the tween has moved it; a second click in that time would
    // count it twice.
    card.back->transform.SetLocalScale({0.99f, 1, 1});
    Sequence turn = TweenSequence(this);
    turn.Append(TweenScale(card.back->transform, Axis::X, 0, half)).Append(TweenScale(card.reward->transform, Axis::X, 1, half)).InRealTime();
    // Cards beyond the slots cannot be clicked, so they must not be waited for: five cards with
    // three slots need three clicks.
    const size_t shown = std::min(bluePrintCards.size(), Own()->b_p_cards.size());
    if (size_t(++cardscollect_Count) < shown) return;
    if (bluePrintContinue) bluePrintContinue->SetInteractable(true);
    SetActive(bluePrintHint, false);
}

void RaceResultScreen::OnClickContinueBtn() {
    if (bluePrintContinue) bluePrintContinue->SetInteractable(false);
    OpenBluePrints(false).Call([this] {
        borderLoop.Stop();
        SetActive(bluePrintPanel, false);
        // Cleared last, after the panel is hidden, because this releases Present.
        isRewardsScreen = false;
    });
}

// ---- the winner ----

void RaceResultScreen::StartVictory() {
    if (victory_GO) victory_GO->Play();
}
void RaceResultScreen::EndVictory() {
    if (victory_GO) victory_GO->Stop();
}

} // namespace zento
