/*
 * Celebrates a level-up as a chain of tween sequences. ShowAnimation brings in the badge with the
 * old level's digits, ReplaceDigits swaps them for the new ones, and StartCloseAnimation takes the
 * badge apart again. Both digit lists are worked out in ShowAnimation from the stored level, so it
 * has to run before OnComplete raises that level.
 */
#include "game/rewards/PlayerLevelUpgrade.h"

#include "engine/ui/UiTweens.h"
#include "game/core/GameDataManager.h"
#include "game/core/audio/AudioManager.h"

namespace zento {

static const RegisterComponent<PlayerLevelUpgrade> playerLevelUpgrade("PlayerLevelUpgrade");

static constexpr float topOutsideY = 367, bottomOutsideY = -372;

static void SetAnchoredY(UiRect& rect, float y) { rect.SetAnchoredPosition({rect.AnchoredPosition().x, y}); }
static void PlayLevelUpSound() { PlaySfx(SoundType::LevelUp); }

// Walks through the decimal text of the number, so 120 becomes 1, 2, 0. Negative values count as 0
// and give a single 0; a minus sign would turn into a negative index into count_Sprite.
std::vector<int> PlayerLevelUpgrade::SplitNumbers(int value) {
    std::vector<int> digits;
    for (const char digit : std::to_string(std::max(0, value))) digits.push_back(digit - '0');
    return digits;
}

// Needs at least as many pictures as digits, because digits beyond the last picture are not drawn.
// Pictures without a digit are switched off, so nothing is left over from a longer number.
void PlayerLevelUpgrade::ShowDigits(const std::vector<int>& digits, float scale) {
    for (size_t i = 0; i < count_Img.size(); ++i) {
        Picture& picture = *count_Img[i];
        const bool isUsed = i < digits.size();
        picture.object.SetActive(isUsed);
        if (!isUsed) continue;
        picture.SetSprite(count_Sprite[size_t(digits[i])].value);
        picture.transform.SetLocalScale(scale);
    }
}

void PlayerLevelUpgrade::ShowAnimation() {
    const int oldLevel = GameDataManager::instance->current_level; // still the old one; OnComplete increases it
    previousLevel = SplitNumbers(oldLevel);
    currentLevel = SplitNumbers(oldLevel + 1);
    center->transform.SetLocalScale(3);
    SetAnchoredY(*top, topOutsideY);
    SetAnchoredY(*bottom, bottomOutsideY);
    ShowDigits(previousLevel, 1);
    for (const Ref<Picture>& picture : {top_Img, center_Img, bottom_Img}) picture->SetAlpha(1);
    bg_Img->SetAlpha(0);

    constexpr float slideSeconds = 0.2f, backgroundAlpha = 0.86f;
    sq = TweenSequence(this);
    sq.Insert(0, TweenAlpha(*bg_Img, backgroundAlpha, slideSeconds));
    // The centre lands after 0.25 seconds, together with the first sound. The top starts at 0.45
    // and lands at 0.45 + 0.2 = 0.65, the time of the second sound. The bottom lands at 0.95, and
    // ReplaceDigits then plays the third.
    sq.Insert(0, TweenScale(center->transform, 1, 0.25f).Eased(ease)).CallAt(0.25f, PlayLevelUpSound);
    sq.Insert(0.45f, TweenAnchoredPosition(*top, Axis::Y, -167, slideSeconds).Eased(ease)).CallAt(0.65f, PlayLevelUpSound);
    sq.Insert(0.75f, TweenAnchoredPosition(*bottom, Axis::Y, 158, slideSeconds).Eased(ease));
    sq.Then([this] { ReplaceDigits(); });
}

// Shrinks the digits of the old level, then shows those of the new one.
void PlayerLevelUpgrade::ReplaceDigits() {
    constexpr float seconds = 0.2f;
    // OutBack overshoots its target, which would carry a scale shrinking to 0 below zero and flip
    // the digits. InBack has its swing at the start instead.
    const Ease shrinkEase = ease == Ease::OutBack ? Ease::InBack : ease;
    PlayLevelUpSound();
    sq = TweenSequence(this);
    for (const Ref<Picture>& digit : count_Img) sq.Insert(0, TweenScale(digit->transform, 0, seconds).Eased(shrinkEase));
    sq.Then([this] {
        // From level 9 to 10, one more picture is switched on here. ShowDigits gives it the same
        // starting scale of 3 as the others.
        ShowDigits(currentLevel, 3);
        for (const Ref<Picture>& digit : count_Img) TweenScale(digit->transform, 1, seconds).Eased(ease);
    });
}

Sequence PlayerLevelUpgrade::StartCloseAnimation() {
    constexpr float seconds = 0.3f, fadeStart = 0.15f;
    PlaySfx(SoundType::CommentryIn);
    Sequence close = TweenSequence(this);
    close.Insert(0, TweenScale(center->transform, 0, seconds));
    // The centre has a head start of 0.15 seconds, so the whole closing takes 0.15 + 0.3 = 0.45
    // seconds.
    for (const Ref<Picture>& picture : {top_Img, center_Img, bottom_Img, bg_Img}) close.Insert(fadeStart, TweenAlpha(*picture, 0, seconds));
    close.Insert(fadeStart, TweenAnchoredPosition(*top, Axis::Y, topOutsideY, seconds));
    close.Insert(fadeStart, TweenAnchoredPosition(*bottom, Axis::Y, bottomOutsideY, seconds));
    return close;
}

void PlayerLevelUpgrade::OnComplete() {
    GameDataManager& player = *GameDataManager::instance;
    // Each call adds a level, so this must run once per celebration.
    ++player.current_level;
    player.prev_maxXP = player.current_maxXP; // the race result celebrates a new level while these differ
}

void PlayerLevelUpgrade::Describe(Fields& fields) {
    CelebrationScreen::Describe(fields);
    fields("top", top)("center", center)("bottom", bottom)("top_Img", top_Img)("center_Img", center_Img)("bottom_Img", bottom_Img);
    fields("count_Img", count_Img)("count_Sprite", count_Sprite);
}

} // namespace zento
