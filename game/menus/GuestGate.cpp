#include "game/menus/GuestGate.h"

#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/ui/PopupManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/online/account/VerifyAccount.h"

namespace zento {

bool IsGuest() { return GameDataManager::instance && GameDataManager::instance->playerData->guestUser; }

static void Log(const std::pair<std::string, std::string>& choice) {
    if (!choice.first.empty() && GameManager::instance) GameManager::instance->FirebaseLogEvent("zen_guest", choice.first, choice.second);
}

static void SignIn(const Action& afterRegistration) {
    ScreensManager* screens = ScreensManager::instance;
    if (!screens) return;
    screens->CheckAndLoadScreen(ScreenName::VerifyAccountPopUp, [afterRegistration] {
        if (auto* popup = FindScreen<VerifyAccount>(ScreenName::VerifyAccountPopUp); popup && afterRegistration)
            popup->AssignRegisterSuccessAction(afterRegistration);
        ScreensManager::instance->ShowScreen(ScreenName::VerifyAccountPopUp);
    });
}

void ShowGuestGate(const Object* owner, const GuestGate& gate) {
    if (!PopupManager::instance) return;
    const auto onOk = [gate] {
        Log(gate.onOk);
        if (gate.okAction) gate.okAction();
    };
    const auto onSignIn = [gate, afterRegistration = WhileAlive(owner, gate.afterRegistration)] {
        SignIn(afterRegistration);
        Log(gate.onSignIn);
    };
    PopupManager::instance->ShowPopup(owner, gate.subject + " available only for Registered Users.\nSign In to Continue.", "INFO", "OK", "SIGN IN", false, onOk,
                                      onSignIn, onOk); // back does not sign in
}

} // namespace zento
