/*
 * Tells whether the player is a guest, and asks a guest to sign in. OK and the back key share one
 * handler, which logs the choice and then runs okAction. SIGN IN hands onRegistered to the
 * registration popup before that popup is shown, and then logs its own entry.
 */
#include "game/menus/GuestGate.h"

#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/ui/PopupManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/online/account/VerifyAccount.h"

namespace zento {

// Without a GameDataManager, the answer is false, so the player counts as registered.
bool IsGuest() { return GameDataManager::instance && GameDataManager::instance->playerData->guestUser; }

static void LogChoice(const SignInMessage::LogEntry& entry) {
    if (entry.parameter.empty() || !GameManager::instance) return;
    GameManager::instance->FirebaseLogEvent("zen_guest", entry.parameter, entry.value);
}

static void OpenRegistration(const Action& onRegistered) {
    if (!ScreensManager::instance) return;
    const auto showPopup = [onRegistered] {
        auto* popup = FindScreen<VerifyAccount>(ScreenName::VerifyAccountPopUp);
        if (popup && onRegistered) popup->AssignRegisterSuccessAction(onRegistered);
        ScreensManager::instance->ShowScreen(ScreenName::VerifyAccountPopUp);
    };
    ScreensManager::instance->CheckAndLoadScreen(ScreenName::VerifyAccountPopUp, showPopup);
}

void AskGuestToSignIn(const Object* owner, const SignInMessage& message) {
    if (!PopupManager::instance) return;
    const auto onOk = [message] {
        LogChoice(message.loggedOnOk);
        if (message.okAction) message.okAction();
    };
    // onRegistered is wrapped here because it leaves this message and is kept by the registration
    // popup, which may outlast the owner.
    const auto onSignIn = [message, onRegistered = WhileAlive(owner, message.onRegistered)] {
        OpenRegistration(onRegistered);
        LogChoice(message.loggedOnSignIn);
    };
    const auto& onBackKey = onOk; // without an action of its own, the back key would open the registration
    // The subject "Tournaments are" gives "Tournaments are available only for Registered Users."
    const std::string text = message.subject + " available only for Registered Users.\nSign In to Continue.";
    PopupManager::instance->ShowPopup(owner, text, "INFO", "OK", "SIGN IN", false, onOk, onSignIn, onBackKey);
}

} // namespace zento
