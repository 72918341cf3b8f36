/*
 * Shows either the offer of the pass or the note that it is owned, and leads from the offer to the
 * shop.
 */
#include "game/core/GameDataManager.h"
#include "game/core/ui/Screen_Base_Anim.h"
#include "game/core/ui/ScreensManager.h"

namespace zento {

// What the premium pass brings. It is sold in the shop.
class PremiumPassPopUp : public Screen_Base_Anim {
public:
    // Ownership is read on each Show, before the base class brings the popup in, so exactly one of
    // the two parts is on.
    void Show() override {
        const bool isOwned = GameDataManager::instance->playerData->isPremiumUser;
        offer->SetActive(!isOwned);
        owned->SetActive(isOwned);
        Screen_Base_Anim::Show();
    }
    void DeviceBack() override { ScreensManager::instance->ShowPreviousScreen(); }
    void VisitShop() {
        constexpr int specials = 2;
        // The message goes first, so that the shop has its section number before it is shown.
        ScreensManager::instance->SendMessageToScreen(ScreenName::ShopScreen, {specials});
        ScreensManager::instance->ShowScreen(ScreenName::ShopScreen);
    }
    void Describe(Fields& fields) override {
        Screen_Base_Anim::Describe(fields);
        fields("offer", offer)("owned", owned);
        fields.Operation("VisitShop", &PremiumPassPopUp::VisitShop, this);
    }

private:
    Ref<SceneObject> offer, owned;
};
static const RegisterComponent<PremiumPassPopUp> premiumPassPopUp("PremiumPassPopUp");

} // namespace zento
