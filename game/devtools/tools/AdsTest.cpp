#include "game/core/GameDataManager.h"
#include "game/shop/AdsManager.h"

namespace zento {

// Shows advertisements when the developer presses a button.
class AdsTest : public Component {
public:
    void FirstFrame() override {
        // In the game, these settings come from the server.
        GameDataManager::instance->adsSettings = {.enable_ads = true, .max_ads = 100, .max_rewarded_ads = 100};
        AdsManager::instance->canShowAdsToThisUser = true;
        AdsManager::instance->InitializeAdSdk();
    }
    void ShowRewardedAd() { AdsManager::instance->ShowRewardedAd(nullptr); }
    void ShowInterstialAd() { AdsManager::instance->ShowInterstitialAd(); }

    void Describe(Fields& fields) override {
        Component::Describe(fields);
        fields.Operation("ShowRewardedAd", &AdsTest::ShowRewardedAd, this).Operation("ShowInterstialAd", &AdsTest::ShowInterstialAd, this);
    }
};
static const RegisterComponent<AdsTest> adsTest("AdsTest");

} // namespace zento
