#include "game/core/GameDataManager.h"
#include "game/core/ui/Screen_Base_Anim.h"
#include "game/core/ui/ScreensManager.h"

namespace zento {

// Explains the premium pass, with a button that leads to it in the shop.
class PremiumPassPopUp : public Screen_Base_Anim {
public:
    void Show() override {
        const bool isOwned = GameDataManager::instance->playerData->isPremiumUser;
        offer->SetActive(!isOwned);
        owned->SetActive(isOwned);
        Screen_Base_Anim::Show();
    }
    void DeviceBack() override { ScreensManager::instance->ShowPreviousScreen(); }
    void VisitShop() {
        constexpr int specialsSection = 2; // the section of the shop that sells the pass
        ScreensManager::instance->SendMessageToScreen(ScreenName::ShopScreen, {specialsSection});
        ScreensManager::instance->ShowScreen(ScreenName::ShopScreen);
    }
    void Describe(Fields& fields) override {
        Screen_Base_Anim::Describe(fields);
        fields("offer", offer)("owned", owned);
        fields.Operation("VisitShop", &PremiumPassPopUp::VisitShop, this);
    }

private:
    Ref<SceneObject> offer, owned; // only one of them is shown
};
static const RegisterComponent<PremiumPassPopUp> premiumPassPopUp("PremiumPassPopUp");

} // namespace zento
