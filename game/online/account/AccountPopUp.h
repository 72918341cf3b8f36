#pragma once
#include "game/core/ui/Screen_Base_Anim.h"
#include "game/online/rest/NetworkManager.h"

namespace zento {

class CustomButton;
class OtpResend;

// Base class of the popups in which players verify or delete their account. It sends their requests, and starts the countdown after which players can
// ask for another one-time password.
class AccountPopUp : public Screen_Base_Anim {
public:
    void Hide(Action OnAnimComplete = {}) override;
    void Describe(Fields& fields) override;

protected:
    struct Request {
        std::string endpoint{};
        FormFields fields{};
        Action retry{};                                    // called for RETRY if the request has failed
        std::function<void(const Value& reply)> onReply{}; // not called if the popup has been closed in the meantime
        Action onCancel{};                                 // called for CANCEL if the request has failed
        bool needsLogin = true;                            // false: the request is sent without the player's token
        int timeOut = 45;                                  // seconds
    };
    void SendRequest(Request request); // shows the small loading overlay until the reply arrives

    // Starts the countdown after which the player can send the password again. `reply` comes from the request that sent the password, and
    // `resend` is true if it wasn't the first password.
    void OnPasswordSent(const Value& reply, bool resend);
    void OfferRetry(const std::string& message, Action retry); // CANCEL closes the popup

    static void LogStep(const char* parameter, const char* value); // reports the player's progress to analytics
    // Shows a message box. Its actions aren't called if this popup has been destroyed in the meantime.
    void ShowMessageBoxWhileAlive(const std::string& text, const std::string& title, const std::string& yes, Action onYes, const std::string& no = {},
                                  Action onNo = {});
    static void SetInteractable(const Ref<CustomButton>& button, bool isInteractable);

    Ref<OtpResend> resender;
};

} // namespace zento
