#pragma once
#include "game/rewards/CelebrationScreen.h"

namespace zento {

// Celebrates a new level. The player's level counts up by one.
class PlayerLevelUpgrade : public CelebrationScreen {
public:
    static std::vector<int> SplitNumbers(int value); // returns the decimal digits, from left to right
    void Describe(Fields& fields) override;

protected:
    void ShowAnimation() override;
    Sequence StartCloseAnimation() override;
    void OnComplete() override;

private:
    void ShowDigits(const std::vector<int>& digits, float scale);
    void ReplaceDigits();

    Ref<UiRect> top, center, bottom; // the parts of the level's badge
    Ref<Picture> top_Img, center_Img, bottom_Img;
    std::vector<Ref<Picture>> count_Img;          // show the digits of the level, from left to right; unused ones are hidden
    std::vector<Asset<Sprite>> count_Sprite;      // pictures of the digits 0 to 9
    std::vector<int> previousLevel, currentLevel; // the digits of the old and the new level
};

} // namespace zento
