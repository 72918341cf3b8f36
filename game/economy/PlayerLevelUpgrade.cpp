/*
 * Plays the level-up celebration as two sequences. ShowAnimation reads current_level, which still
 * holds the old level, splits it and the next one into digits and brings the parts in; CountUp
 * then swaps the digits. CloseAnimation takes it all out again. OnComplete raises the stored
 * level, so it has to run after ShowAnimation has read it.
 */
#include "game/economy/PlayerLevelUpgrade.h"

#include "engine/ui/UiTweens.h"
#include "game/core/GameDataManager.h"
#include "game/core/audio/AudioManager.h"

namespace zento {

static const RegisterComponent<PlayerLevelUpgrade> playerLevelUpgrade("PlayerLevelUpgrade");

// CloseAnimation sends both parts back to the heights from which ShowAnimation brings them in.
static constexpr float topOutside = 367, bottomOutside = -372, backdrop = 0.86f;

static void PlaceY(UiRect& rect, float y) { rect.SetAnchoredPosition({rect.AnchoredPosition().x, y}); }
static void PlayLevelUp() { PlaySfx(SoundType::LevelUp); }

std::vector<int> PlayerLevelUpgrade::SplitNumbers(int value) {
    std::vector<int> digits;
    // A value below zero counts as 0, which gives the single digit 0; 12 gives 1 and 2.
    for (const char digit : std::to_string(std::max(0, value))) digits.push_back(digit - '0');
    return digits;
}

void PlayerLevelUpgrade::ShowDigits(const std::vector<int>& digits, float scale) {
    for (size_t place = 0; place < count_Img.size(); ++place) {
        Picture& digit = *count_Img[place];
        // Places beyond the number are switched off: 9 fills one place, 10 fills two.
        digit.object.SetActive(place < digits.size());
        if (place >= digits.size()) continue;
        digit.SetSprite(count_Sprite[size_t(digits[place])].value);
        digit.transform.SetLocalScale(scale);
    }
}

void PlayerLevelUpgrade::ShowAnimation() {
    const int level = GameDataManager::instance->current_level;
    previousLevel = SplitNumbers(level);
    currentLevel = SplitNumbers(level + 1);
    center->transform.SetLocalScale(3);
    PlaceY(*top, topOutside);
    PlaceY(*bottom, bottomOutside);
    ShowDigits(previousLevel, 1);
    // An earlier CloseAnimation has faded these to 0.
    for (const Ref<Picture>& picture : {top_Img, center_Img, bottom_Img}) picture->SetAlpha(1);
    bg_Img->SetAlpha(0);

    constexpr float slide = 0.2f;
    sq = TweenSequence(this);
    sq.Insert(0, TweenAlpha(*bg_Img, backdrop, slide));
    // Each sound falls where its part lands: center at 0.25, top at 0.45 + 0.2 = 0.65. The bottom
    // lands at 0.95, and CountUp plays the sound for it.
    sq.Insert(0, TweenScale(center->transform, 1, 0.25f).Eased(ease)).CallAt(0.25f, PlayLevelUp);
    sq.Insert(0.45f, TweenAnchoredPosition(*top, Axis::Y, -167, slide).Eased(ease)).CallAt(0.65f, PlayLevelUp);
    sq.Insert(0.75f, TweenAnchoredPosition(*bottom, Axis::Y, 158, slide).Eased(ease));
    sq.Then([this] { CountUp(); });
}

void PlayerLevelUpgrade::CountUp() {
    constexpr float change = 0.2f;
    PlayLevelUp();
    sq = TweenSequence(this);
    // OutBack runs past its target, which here would take the scale below 0, so InBack is used
    // instead.
    for (const Ref<Picture>& digit : count_Img) sq.Insert(0, TweenScale(digit->transform, 0, change).Eased(ease == Ease::OutBack ? Ease::InBack : ease));
    sq.Then([this] {
        // The sprites change while the digits have no size, so the swap itself is not seen; the
        // new ones start at triple size.
        ShowDigits(currentLevel, 3);
        for (const Ref<Picture>& digit : count_Img) TweenScale(digit->transform, 1, change).Eased(ease);
    });
}

Sequence PlayerLevelUpgrade::CloseAnimation() {
    constexpr float seconds = 0.3f, fadingFrom = 0.15f;
    PlaySfx(SoundType::CommentryIn);
    Sequence close = TweenSequence(this);
    close.Insert(0, TweenScale(center->transform, 0, seconds));
    for (const Ref<Picture>& picture : {top_Img, center_Img, bottom_Img, bg_Img}) close.Insert(fadingFrom, TweenAlpha(*picture, 0, seconds));
    close.Insert(fadingFrom, TweenAnchoredPosition(*top, Axis::Y, topOutside, seconds));
    close.Insert(fadingFrom, TweenAnchoredPosition(*bottom, Axis::Y, bottomOutside, seconds));
    return close;
}

void PlayerLevelUpgrade::OnComplete() {
    GameDataManager& player = *GameDataManager::instance;
    ++player.current_level;
    player.prev_maxXP = player.current_maxXP;
}

void PlayerLevelUpgrade::Describe(Fields& fields) {
    CelebrationScreen::Describe(fields);
    fields("top", top)("center", center)("bottom", bottom)("top_Img", top_Img)("center_Img", center_Img)("bottom_Img", bottom_Img);
    fields("count_Img", count_Img)("count_Sprite", count_Sprite);
}

} // namespace zento
