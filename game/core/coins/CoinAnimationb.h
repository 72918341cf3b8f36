#pragma once
#include "engine/time/Tween.h"
#include "game/core/coins/CoinTypes.h"
#include "game/core/ui/Screen_Base.h"

namespace zento {

// Shows that the player receives coins. The coins fly to a balance, which counts up. The screen closes by itself. Open it with one of the
// functions below.
class CoinAnimationb : public Screen_Base {
public:
    // Sets an action that is called once, when the next count ends. The screen is still open then.
    void RegisterForAnimationCompleteEvent(Action action) { onAnimComplete = std::move(action); }

    void OnReceiveMessage(const Parameters& params) override; // old balance, new balance, start and end of the flight, number of the CoinTypes
    void Show() override;
    void DeviceBack() override {} // the animation takes only two seconds
    void Describe(Fields& fields) override;
    void Frame() override;

private:
    void CoinCollectedAnimation();
    void StartCoinFlight();
    void StartCount();
    void PlaceCounter();
    SceneObject* FindOrCreateCoin(size_t index);
    void ShowCount(float value);
    void OnCountEnded();

    Ref<SceneObject> counter; // covers the balance that the coins fly to
    Ref<Label> _UTCoinCount_Text;
    Ref<Picture> counterIcon, coinUTGlow_Image;
    float initialCoins = 0, totalCoins = 0;     // the balance before and after the reward
    Vector3 fromPos, toPos;                     // start and end of the flight, in world space
    Ref<SceneObject> coin;                      // the original of the flying coins
    std::vector<Ref<SceneObject>> tempCoinRect; // the flying coins; later animations use them again
    Asset<Sprite> coin_ZC, coin_QP, coin_LI;
    int coinsCount = 0; // number of coins that fly
    float spread = 0;   // maximum distance of a coin's start from fromPos, to the left or right
    Ease easeType = Ease::Default;
    CoinTypes type = CoinTypes::ZC;
    Action onAnimComplete;
    Sequence flight;
    Tween countUp;
};

// Shows coins that fly from `origin` to `target` (in world space) while the balance counts from `from` to `to`. Sets the player's balance to `to`.
void ShowCoinAnimation(float from, float to, Vector3 origin, Vector3 target, CoinTypes kind, Action onComplete = nullptr);
// Shows coins for a reward that the player's balance already includes. The displayed balance counts up by `won`.
void ShowCoinsWon(float won, Vector3 origin, Vector3 target, CoinTypes kind, Action onComplete = nullptr);
// Subtracts a reward from the balance that the screens show, until ShowCoinsWon counts up to the full balance.
void HideRewardFromDisplayedBalance(float reward, CoinTypes kind);
// Adds a reward to the player's balance. Use this if `reply` grants the reward, but contains the balance from before it. Does nothing if a newer
// reply has arrived, because its balance already includes the reward.
void AddRewardToBalance(const Value& reply, CoinTypes kind, float reward);

} // namespace zento
