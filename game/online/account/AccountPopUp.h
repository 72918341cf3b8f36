#pragma once
#include "game/core/ui/Screen_Base_Anim.h"
#include "game/online/rest/NetworkManager.h"

namespace zento {

class CustomButton;
class OtpResend;

// What the popups about the player's own account share: asking the backend, and sending one-time passwords.
class AccountPopUp : public Screen_Base_Anim {
public:
    void Hide(Action OnAnimComplete = {}) override;
    void Describe(Fields& fields) override;

protected:
    struct Question {
        std::string endpoint;
        FormFields fields;
        Action again;                                    // after RETRY in an error box
        std::function<void(const Value& reply)> onReply; // not called when the popup is gone by then
        Action onCancel{};
        bool needsLogin = true;
        int timeOut = 45; // seconds
    };
    void Ask(Question question); // under the small overlay
    // The backend has sent a password. The first one brings the number of those that may follow.
    void StartResending(const Value& reply, bool resend);
    void OfferRetry(const std::string& message, Action again); // or to go back

    static void LogStep(const char* parameter, const char* value);
    void ShowBox(const std::string& text, const std::string& title, const std::string& yes, Action onYes, const std::string& no = {}, Action onNo = {});
    static void SetInteractable(const Ref<CustomButton>& button, bool isInteractable);

    Ref<OtpResend> resender;
};

} // namespace zento
