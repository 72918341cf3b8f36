#pragma once
#include "engine/time/Tween.h"
#include "game/core/ui/Screen_Base.h"
#include "game/economy/CoinTypes.h"

namespace zento {

// A reward arrives: coins fly to a balance, which counts up. It closes itself. Opened by ShowCoinAnimation.
class CoinAnimationb : public Screen_Base {
public:
    void RegisterForAnimationCompleteEvent(Action action) { onAnimComplete = std::move(action); } // of the next flight, while it is still shown

    void OnReceiveMessage(const Parameters& params) override; // from, to, origin, target, CoinTypes
    void Show() override;
    void DeviceBack() override {} // it is over soon
    void Describe(Fields& fields) override;
    void Frame() override;

private:
    void CoinCollectedAnimation();
    void PlaceCounter();
    SceneObject* Coin(size_t index);
    void ShowCount(float value);
    void OnCounted();

    Ref<SceneObject> counter; // lies over the balance that the coins fly to
    Ref<Label> _UTCoinCount_Text;
    Ref<Picture> counterIcon, coinUTGlow_Image;
    float initialCoins = 0, totalCoins = 0;
    Vector3 fromPos, toPos;                     // in the world
    std::vector<Ref<SceneObject>> tempCoinRect; // made when needed, and used again
    Ref<SceneObject> coin;                      // they are copies of it
    Asset<Sprite> coin_ZC, coin_QP, coin_LI;
    int coinsCount = 0;
    float spread = 0;
    Ease easeType = Ease::Default;
    CoinTypes type = CoinTypes::ZC;
    Action onAnimComplete;
    Sequence flight;
    Tween count;
};

// A balance grows by what was won: `from` is where it stands. Places are those of objects in the world.
void ShowCoinAnimation(float from, float to, Vector3 origin, Vector3 target, CoinTypes kind, Action onComplete = nullptr);
// The same when the balance holds what was won already.
void ShowCoinsWon(float won, Vector3 origin, Vector3 target, CoinTypes kind, Action onComplete = nullptr);
// Until then the screens show the balance without it.
void HideCoinsWon(float won, CoinTypes kind);
// For replies that tell the balances without what they bring. Newer ones have it already.
void AddCoinsWon(const Value& reply, CoinTypes kind, float won);

} // namespace zento
