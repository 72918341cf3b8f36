// The animations of RaceResultScreen. First the player turns over the blueprint cards that they have won. Then the numbers count up and the
// rows appear one by one.
#include "engine/ui/UiTweens.h"
#include "game/core/GameManager.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/ui/GainColour.h"
#include "game/core/ui/LayoutParts.h"
#include "game/core/ui/ScreensManager.h"
#include "game/multiplayer/MySocketManager.h"
#include "game/race/result/RaceResultScreen.h"
#include "game/vehicle/camera/CameraControls.h"

namespace zento {

constexpr float stepTime = 0.3f;  // seconds that most animations take
constexpr float countingTime = 2; // seconds in which a number counts up

// Returns for example "(+20 XP)".
static std::string GainText(int gain, const std::string& unit) { return (gain < 0 ? "(" : "(+") + std::to_string(gain) + " " + unit + ")"; }

// Empties the list as well, so a second call finds nothing left to stop. borderLoop is kept apart
// from this list.
void RaceResultScreen::StopAnimations() {
    for (Sequence& animation : animations) animation.Stop();
    animations.clear();
}

// ShowProgress calls this when no popup for a league or level is due any more. isRewardsScreen has
// to be set before PlayPresentation starts, because that routine waits until the flag is false.
void RaceResultScreen::ShowResult() {
    if (CameraControls* camera = CameraControls::instance) {
        if (camera->carTarget) World::Destroy(camera->carTarget.Get());
        const bool isRaceHidden = GameManager::_gameStatus != GameStatus::WaitingForResult;
        if (camera->cam && isRaceHidden) camera->cam->SetEnabled(false);
    }
    for (const auto& part : pageParts) SetActive(part, true);
    const ResultEachPlayerData* own = OwnResult();
    // Without an own result, cards or a panel the flag is false, so PlayPresentation goes on at
    // once instead of waiting for a click on a panel that isn't open.
    isRewardsScreen = own && !own->b_p_cards.empty() && bluePrintPanel;
    SetActive(bluePrintPanel, isRewardsScreen);
    if (isRewardsScreen) OpenBluePrintPanel(own->b_p_cards);
    RaceResultResetAnim(); // hides everything that PlayPresentation will show, before the first frame is drawn
    StartRoutine(PlayPresentation());
}

// After the panel has closed, the XP, the rating, the score and the reveal of the rows all start
// together, because none of these calls waits for its animation to end. Without an own result, the
// rows still appear.
Routine RaceResultScreen::PlayPresentation() {
    const auto isBluePrintPanelClosed = [this] { return !isRewardsScreen; };
    co_await Until(isBluePrintPanelClosed);
    if (myRank == 1) StartConfetti();
    if (const ResultEachPlayerData* own = OwnResult()) {
        AnimateXp(*own);
        AnimateRankRating(*own);
        constexpr int maxCarLevel = 30;
        SetActive(carMaximumReached, own->car_l >= maxCarLevel);
        SetActive(carXpPanel, own->car_l < maxCarLevel);
        AnimateScore();
    }
    RaceResultScreenAnimation();
}

// ---- numbers that count up ----

void RaceResultScreen::AnimateScore() {
    // ShowOwnRankAndScore has written "0" for a positive score, and this tween raises it to
    // totalScore. Otherwise it has written the score as received, and that text stays.
    if (totalScore <= 0) return;
    const auto showScore = [this](int score) { SetText(scoreText, std::to_string(score)); };
    TweenBetween(0, totalScore, countingTime, showScore, this).InRealTime();
}

// data.rr is the rating before the race and data.rrp the change. With rr 1500 and rrp -20, the
// texts end at "1480 RR" and "(-20 RR)".
void RaceResultScreen::AnimateRankRating(const ResultEachPlayerData& data) {
    const bool isLoss = data.rrp < 0;
    SetText(rrGainText, "(+0 RR)");
    SetGainOrLossColour(rrGainText, isLoss);
    if (data.rrp == 0) return;
    // The old rating is copied, because data is a reference and the tween calls this lambda after
    // the method has returned.
    const auto showRating = [this, oldRating = data.rr](int gain) {
        SetText(rrText, std::to_string(oldRating + gain) + " RR");
        SetText(rrGainText, GainText(gain, "RR"));
    };
    TweenBetween(0, data.rrp, countingTime, showRating, this).InRealTime();
}

// With xp 950, xpp 120 and pmxp 1000, xpInNewLevel is 70: the first step counts 50 XP up to the
// limit, then AnimateLevelUp takes over with the other 70. With xpp 30 it is -20, and one step is
// enough.
void RaceResultScreen::AnimateXp(const ResultEachPlayerData& data) {
    if (data.xpp <= 0) {
        SetText(xpGainText, "(+0 XP)");
        return;
    }
    const int xpInNewLevel = data.xp + data.xpp - data.pmxp; // negative if the player hasn't reached the next level
    XpStep step{.startXp = data.xp, .gainedXp = data.xpp, .levelStart = data.pmixp, .levelEnd = data.pmxp};
    // Reaching the limit exactly gives 0 and counts as a new level, although no XP is left to
    // count in it.
    if (xpInNewLevel < 0) {
        AnimateXpStep(step, {});
    } else {
        step.gainedXp = data.pmxp - data.xp;
        AnimateXpStep(step, [this, data, xpInNewLevel] { AnimateLevelUp(data, xpInNewLevel); });
    }
}

// levelGlow runs ahead to the new fill, and levelBar jumps there when the glow has arrived.
// onComplete may be empty. It hangs on the count of the texts, so it doesn't depend on the glow.
void RaceResultScreen::AnimateXpStep(const XpStep& step, Action onComplete) {
    constexpr float barTime = 2;      // seconds
    constexpr float textTime = 2.01f; // seconds; longer than barTime, so that the bar is complete when onComplete runs
    const int levelLength = step.levelEnd - step.levelStart;
    // From 900 XP, a gain of 50 in a level from 800 to 1000 fills (900 + 50 - 800) / 200 = 0.75 of
    // the bar. A level without length counts as full, which avoids a division by zero.
    const float barFill = levelLength > 0 ? float(step.startXp + step.gainedXp - step.levelStart) / float(levelLength) : 1;
    if (levelGlow) {
        levelGlow->object.SetActive(true);
        const auto completeBar = [this, barFill] {
            if (levelBar) levelBar->SetFillAmount(barFill);
            levelGlow->object.SetActive(false);
        };
        TweenFill(*levelGlow, barFill, barTime).InRealTime().Then(completeBar);
    }
    // gainedBefore is what an earlier step has counted. After a first step of 50 XP, a second one
    // of 70 goes on from "(+50 XP)" to "(+120 XP)" instead of starting at 0 again.
    const auto showXp = [this, startXp = step.startXp, gainedBefore = step.gainedBefore](int gain) {
        SetText(xpText, std::to_string(startXp + gain) + " XP");
        SetText(xpGainText, GainText(gainedBefore + gain, "XP"));
    };
    Tween count = TweenBetween(0, step.gainedXp, textTime, showXp, this);
    count.InRealTime();
    if (onComplete) count.Then(std::move(onComplete));
}

// The texts grow and disappear, show the new level, and come back. Then the XP in the new level is counted.
void RaceResultScreen::AnimateLevelUp(const ResultEachPlayerData& data, int xpInNewLevel) {
    constexpr float fadeTime = 0.6f; // seconds
    constexpr float enlarged = 1.5f;
    // The texts fade out until 0.6 seconds, change at that moment while they are invisible, and
    // are back at 1.2 seconds.
    Sequence& levelUp = animations.emplace_back(TweenSequence(this));
    const std::initializer_list<Ref<Label>> texts{lowerXpText, upperXpText, levelText};
    for (const auto& text : texts)
        if (text) levelUp.Insert(0, TweenScale(text->transform, enlarged, fadeTime)).Insert(0, TweenAlpha(*text, 0, fadeTime));

    const auto showNewLevel = [this, data] {
        SetText(lowerXpText, std::to_string(data.pmxp) + " XP");
        SetText(upperXpText, std::to_string(data.mxp) + " XP");
        SetText(levelText, "LEVEL " + std::to_string(data.l + 1));
        // The bars start empty again, because the first step has left them full.
        for (const auto& bar : {levelBar, levelGlow})
            if (bar) bar->SetFillAmount(0);
    };
    levelUp.CallAt(fadeTime, showNewLevel);
    for (const auto& text : texts)
        if (text) levelUp.Insert(fadeTime, TweenScale(text->transform, 1, fadeTime)).Insert(fadeTime, TweenAlpha(*text, 1, fadeTime));

    if (xpInNewLevel > 0) {
        // The new level starts one XP above the old limit. With pmxp 1000, mxp 1500 and 70 XP
        // left, the bar ends at (1070 - 1001) / 499, about 0.14.
        const XpStep step{
            .startXp = data.pmxp, .gainedXp = xpInNewLevel, .levelStart = data.pmxp + 1, .levelEnd = data.mxp, .gainedBefore = data.pmxp - data.xp};
        levelUp.Call([this, step] { AnimateXpStep(step, {}); });
    }
    levelUp.InRealTime();
}

// ---- the ranking and the header ----

void RaceResultScreen::RaceResultResetAnim() {
    // These start values have their counterparts in later animations: the flags turn back to 0,
    // placeGroup grows to 1, bottomBar rises to 0, headerFills fill up and leagueGlow fades in.
    // Something hidden here without such a counterpart would stay hidden.
    constexpr float flagTilt = 30; // degrees
    constexpr float belowScreen = -250;
    if (leftFlag) leftFlag->transform.SetLocalEuler({0, 0, -flagTilt});
    if (rightFlag) rightFlag->transform.SetLocalEuler({0, 0, flagTilt});
    if (placeGroup) placeGroup->transform.SetLocalScale(0);
    if (leagueGlow) leagueGlow->SetAlpha(0);
    if (bottomBar) bottomBar->SetAnchoredPosition({bottomBar->AnchoredPosition().x, belowScreen});
    for (const auto& fill : headerFills) fill->SetFillAmount(0);
    SetText(xpGainText, "");
    SetText(rrGainText, "");
    SetText(modeTitle, MySocketManager::instance->raceTitle());
}

static void PopUpRow(const Ref<SceneObject>& row) {
    constexpr float startScale = 0.92f;
    if (!row) return;
    row->SetActive(true);
    row->transform.SetLocalScale({startScale, startScale, 1});
    TweenScale(row->transform, 1, stepTime).Eased(Ease::OutBack).InRealTime();
}

void RaceResultScreen::RaceResultScreenAnimation() {
    Sequence& reveal = animations.emplace_back(TweenSequence(this));
    for (const auto& fill : headerFills) reveal.Insert(0, TweenFill(*fill, 1, stepTime));
    const size_t rowCount = std::min(rows.size(), _AllData.size());
    for (size_t i = 0; i < rowCount; ++i) {
        if (!rows[i].row) continue;
        reveal.Wait(i == 0 ? 0 : stepTime).Call([row = rows[i].row] { PopUpRow(row); });
    }
    reveal.Wait(stepTime).Call([this] { RaceResultValuesUpdateAnimation(); });
    reveal.InRealTime();
}

// The flags turn, then the place grows, then the bottom bar slides in. The league has a sequence
// of its own, which starts at once and not after the bar.
void RaceResultScreen::RaceResultValuesUpdateAnimation() {
    Sequence& values = animations.emplace_back(TweenSequence(this));
    for (const auto& flag : {leftFlag, rightFlag})
        if (flag) values.Insert(0, TweenRotation(flag->transform, {}, stepTime));
    if (placeGroup) values.Append(TweenScale(placeGroup->transform, 1, stepTime).Eased(Ease::OutBack));
    if (bottomBar) values.Append(TweenAnchoredPosition(*bottomBar, Axis::Y, 0, stepTime));
    values.InRealTime();
    if (const ResultEachPlayerData* own = OwnResult()) AnimateLeague(*own);
}

// Four leagues share a colour: 0 to 3 use entry 0, 4 to 7 use entry 1. League 16 and above have a
// fixed colour. If the list is too short, its last entry is used.
Colour RaceResultScreen::LeagueGlowColour(int league) const {
    constexpr int leaguesPerColour = 4;
    constexpr int highestLeague = 16;
    const Colour highestLeagueColour{0.992f, 0.125f, 0.125f, 1};
    if (league >= highestLeague) return highestLeagueColour;
    // This has to come before the last line, where size() - 1 of an empty list would wrap around
    // to a huge index.
    if (leagueGlowColours.empty()) return Colour::White();
    const size_t colourIndex = size_t(std::max(league, 0) / leaguesPerColour);
    return leagueGlowColours[std::min(colourIndex, leagueGlowColours.size() - 1)];
}

// The icon of the old league disappears, and the icon of the new league comes in. A higher league swells for a moment.
void RaceResultScreen::AnimateLeague(const ResultEachPlayerData& data) {
    if (!leagueImage) return;
    if (leagueGlow) leagueGlow->SetColour(LeagueGlowColour(data.cl).WithAlpha(0));

    constexpr float slowStepTime = 0.5f; // seconds
    constexpr float enlarged = 1.2f;
    const bool isSameLeague = data.cl == data.pl;
    const bool isHigherLeague = data.cl > data.pl;
    Transform& icon = leagueImage->transform;
    Sequence& change = animations.emplace_back(TweenSequence(this));
    // In the same league, the icon vanishes at once and grows back in 0.5 seconds. After a
    // promotion, it shrinks for 0.5 seconds, grows to 1.2 for 0.5 and settles in 0.3.
    change.Append(TweenScale(icon, 0, isSameLeague ? 0 : slowStepTime));
    // The picture is requested when the icon has scale 0, so the old one from FillPlayerPanel
    // isn't seen to change.
    change.Call([this, league = data.cl] { LoadLeagueIcon(leagueImage, league); });
    if (isHigherLeague) change.Append(TweenScale(icon, enlarged, slowStepTime));
    change.Append(TweenScale(icon, 1, isSameLeague ? slowStepTime : stepTime));
    if (leagueGlow) change.Join(TweenAlpha(*leagueGlow, 1, stepTime));
    change.InRealTime();
}

// ---- blueprint cards ----

void RaceResultScreen::OpenBluePrintPanel(const std::vector<BPCardsResultData>& cards) {
    // Needs an own result, whose place is read below without a check. ShowResult calls this only
    // if there is one.
    cardscollect_Count = 0;
    PlaySfx(SoundType::BluePrintSlide);
    SetText(bluePrintTitle, std::to_string(cards.size()) + (cards.size() == 1 ? " BLUEPRINT" : " BLUEPRINTS"));
    SetText(bluePrintPlace, OwnResult()->r);
    if (bluePrintContinue) bluePrintContinue->SetInteractable(false);
    SetActive(bluePrintHint, true);
    for (const BluePrintCard& card : bluePrintCards) card.card->object.SetActive(false);
    cupIcon->transform.SetLocalScale(0);
    for (const auto& border : {middleBorder, bigBorder}) border->SetAlpha(0);
    for (const auto& mask : {titleMask, contentMask}) mask->SetWidth(0);

    constexpr float panelWidth = 1900;
    // The cards are copied, because this runs only when the panel has opened to its full width.
    const auto showCards = [this, cards] {
        SlideCardsIn(cards);
        AnimateBluePrintBorders();
    };
    AnimateBluePrintWidth(panelWidth).Call(showCards);
}

// The returned sequence is already running, and the caller appends what has to happen at the end:
// the cards slide in after opening, or the panel is switched off after closing.
Sequence RaceResultScreen::AnimateBluePrintWidth(float width) {
    constexpr float resizeTime = 0.5f; // seconds
    Sequence resize = TweenSequence(this);
    for (const auto& mask : {titleMask, contentMask}) resize.Insert(0, TweenSize(*mask, {width, mask->Size().y}, resizeTime));
    resize.InRealTime();
    return resize;
}

// Lets the two borders of the panel glow in turn until the panel closes.
void RaceResultScreen::AnimateBluePrintBorders() {
    constexpr float cupTime = 0.5f; // seconds
    constexpr float faintAlpha = 0.2f;
    TweenScale(cupIcon->transform, 1, cupTime).InRealTime();
    borderLoop.Stop();
    borderLoop = TweenSequence(this);
    // One round takes 1.5 seconds, as the last step starts at 1.2 and lasts 0.3. The big border
    // rises while the middle one is bright, and goes out after the middle one has dimmed.
    borderLoop.Insert(0, TweenAlpha(*middleBorder, 1, stepTime));
    borderLoop.Insert(0.15f, TweenAlpha(*bigBorder, faintAlpha, stepTime));
    borderLoop.Insert(0.6f, TweenAlpha(*middleBorder, faintAlpha, stepTime));
    borderLoop.Insert(0.9f, TweenAlpha(*bigBorder, 0, stepTime));
    borderLoop.Insert(1.2f, TweenAlpha(*middleBorder, 1, stepTime));
    borderLoop.Repeat(endless).InRealTime();
}

void RaceResultScreen::SlideCardsIn(const std::vector<BPCardsResultData>& cards) {
    // The template contains positions for the maximum number of cards. Fewer cards are moved to the middle.
    const size_t maxCards = bluePrintCards.size();
    // Measured before the loop, because the loop moves the cards.
    const float cardDistance = maxCards < 2 ? 0 : bluePrintCards[1].card->AnchoredPosition().x - bluePrintCards[0].card->AnchoredPosition().x;
    // With 5 positions 300 apart and 3 cards, the offset is 300 * (5 - 3) / 2 = 300, so the cards
    // take the three middle positions.
    const float offsetToMiddle = cardDistance * (float(maxCards) - float(cards.size())) / 2;
    for (size_t i = 0; i < maxCards; ++i) {
        const BluePrintCard& card = bluePrintCards[i];
        const bool isShown = i < cards.size();
        card.card->object.SetActive(isShown);
        if (!isShown) continue;
        FillCard(card, cards[i]);

        constexpr float slideDistance = 1350; // the cards start outside the screen
        constexpr float slideTime = 0.5f;     // seconds
        constexpr float delayPerCard = 0.25f; // seconds
        const Vector2 templatePosition = card.card->AnchoredPosition();
        const float finalX = templatePosition.x + offsetToMiddle;
        card.card->SetAnchoredPosition({finalX + slideDistance, templatePosition.y});
        // The third card has index 2, so it starts after 0.5 seconds and arrives after 1 second.
        TweenAnchoredPosition(*card.card, Axis::X, finalX, slideTime).Eased(Ease::OutBack).DelayedBy(delayPerCard * float(i)).InRealTime();
    }
}

// Sets the picture and title, and turns the card face down.
void RaceResultScreen::FillCard(const BluePrintCard& card, const BPCardsResultData& data) {
    const auto& pictures = GameManager::instance->bluePrintsCar_Sprite;
    // data.i counts from 1. For an index outside the list, the card keeps the picture it has.
    const bool hasPicture = data.i >= 1 && data.i <= int(pictures.size());
    if (card.image && hasPicture) card.image->SetSprite(pictures[size_t(data.i - 1)].value);
    SetText(card.title, data.n);
    // The reward side has no width yet. OnClickBluePrintCard narrows the back to 0 and then widens
    // the reward, which looks like a turn.
    card.back->transform.SetLocalScale(1);
    card.reward->transform.SetLocalScale({0, 1, 1});
}

void RaceResultScreen::OnClickBluePrintCard(int index) {
    if (index < 0 || index >= int(bluePrintCards.size()) || !isRewardsScreen) return;
    const BluePrintCard& card = bluePrintCards[size_t(index)];
    Transform& back = card.back->transform;
    // The width of the back is the only record of the turn: FillCard sets it to 1, and a click
    // makes it smaller.
    const bool wasTurnedOver = back.LocalScale().x < 1;
    if (wasTurnedOver) return;
    PlaySfx(SoundType::BluePrintClick);
    constexpr float halfTurnTime = 0.15f; // seconds
    back.SetLocalScale({0.99f, 1, 1});    // marks the card as turned over, so that a second click has no effect
    Sequence turn = TweenSequence(this);
    turn.Append(TweenScale(back, Axis::X, 0, halfTurnTime)).Append(TweenScale(card.reward->transform, Axis::X, 1, halfTurnTime)).InRealTime();

    ++cardscollect_Count;
    // Counts the cards that can be clicked. With 2 cards won and 5 widgets, the second click
    // enables the Continue button.
    const size_t cardCount = std::min(bluePrintCards.size(), OwnResult()->b_p_cards.size());
    if (size_t(cardscollect_Count) < cardCount) return;
    if (bluePrintContinue) bluePrintContinue->SetInteractable(true);
    SetActive(bluePrintHint, false);
}

void RaceResultScreen::OnClickContinueBtn() {
    // Disabled first, so that a second click can't start the closing again while the panel
    // narrows.
    if (bluePrintContinue) bluePrintContinue->SetInteractable(false);
    const auto closePanel = [this] {
        borderLoop.Stop();
        SetActive(bluePrintPanel, false);
        isRewardsScreen = false; // PlayPresentation waits for this
    };
    AnimateBluePrintWidth(0).Call(closePanel);
}

// ---- confetti ----

void RaceResultScreen::StartConfetti() {
    if (victory_GO) victory_GO->Play();
}
void RaceResultScreen::StopConfetti() {
    if (victory_GO) victory_GO->Stop();
}

} // namespace zento
