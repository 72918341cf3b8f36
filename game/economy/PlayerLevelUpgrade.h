#pragma once
#include "game/economy/CelebrationScreen.h"

namespace zento {

// The player's level counts up by one.
class PlayerLevelUpgrade : public CelebrationScreen {
public:
    static std::vector<int> SplitNumbers(int value); // its digits, as they are written
    void Describe(Fields& fields) override;

protected:
    void ShowAnimation() override;
    Sequence CloseAnimation() override;
    void OnComplete() override;

private:
    void ShowDigits(const std::vector<int>& digits, float scale);
    void CountUp();

    Ref<UiRect> top, center, bottom;
    Ref<Picture> top_Img, center_Img, bottom_Img;
    std::vector<Ref<Picture>> count_Img;     // the places of digits, from the left
    std::vector<Asset<Sprite>> count_Sprite; // 0 to 9
    std::vector<int> previousLevel, currentLevel;
};

} // namespace zento
