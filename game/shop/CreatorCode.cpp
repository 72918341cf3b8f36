/*
 * Runs a panel that is either locked, showing the code the player supports, or unlocked, so that a
 * code can be typed. `code` holds the supported code and stays as it is while the player edits the
 * input field. Submitting and stopping share one request, and the panel changes state only after
 * the backend has accepted it. Init sets the state from outside, and a code stored in the
 * preferences serves as a fallback on the first frame.
 */
#include "game/shop/CreatorCode.h"

#include "engine/data/Preferences.h"
#include "engine/ui/InputField.h"
#include "game/core/TypedText.h"
#include "game/core/ui/CustomButton.h"
#include "game/core/ui/PopupManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/online/rest/NetworkManager.h"
#include "game/shop/ShopScreen.h"

#include <cctype>

namespace zento {

static const RegisterComponent<CreatorCode> creatorCode("CreatorCode");

static std::string TrimmedUppercase(const std::string& text) {
    std::string code = Trimmed(text);
    // The cast is needed because toupper is undefined for negative values, which a signed char has
    // for the bytes of non-ASCII letters.
    for (char& letter : code) letter = char(std::toupper(static_cast<unsigned char>(letter)));
    return code;
}

void CreatorCode::FirstFrame() {
    const std::string storedCode = Preferences::GetText("CreatorCode");
    // A code that Init has already set wins over the stored one.
    if (!storedCode.empty() && code.empty()) SetSupportedCode(storedCode);
}

void CreatorCode::Init(const std::string& supportedCode, const std::string& infoMsg) {
    info = infoMsg;
    if (supportedCode.empty()) ClearSupportedCode();
    else SetSupportedCode(supportedCode);
}

void CreatorCode::SetSupportedCode(const std::string& supportedCode) {
    code = supportedCode;
    inp->SetText(code);
    inp->SetInteractable(false);
    codeTxt->SetColour(greenColor);
    ChangePanel->SetActive(true);
    SubmitPanel->SetActive(false);
    messageTxt->SetText("Currently Supporting : \n" + LiteralText(code));
}

void CreatorCode::ClearSupportedCode() {
    code.clear();
    messageTxt->SetText("You are currently not supporting any Content Creator");
    UnlockInput();
}

void CreatorCode::OnChangeCode() {
    constexpr size_t minLength = 3;
    // Counts characters, not bytes: "éa" takes three bytes in UTF-8 but has two characters, so it
    // is still too short.
    const bool isLongEnough = DecodeUtf8(inp->Text()).size() >= minLength;
    SubmitBtn->SetInteractable(isLongEnough);
    hintTxt->SetText(isLongEnough ? "" : nameTooShortHint);
}

void CreatorCode::ChangeCode() {
    UnlockInput();
    inp->Focus();
}

// Leaves `code` alone, so the old code still counts as supported until a new one is accepted. The
// check at the end makes the button and the hint fit the text that is already in the field.
void CreatorCode::UnlockInput() {
    inp->SetInteractable(true);
    codeTxt->SetColour(textColor);
    SubmitPanel->SetActive(true);
    ChangePanel->SetActive(false);
    OnChangeCode();
}

void CreatorCode::SubmitCode() {
    const std::string enteredCode = TrimmedUppercase(inp->Text());
    if (enteredCode == code) {
        SetSupportedCode(code); // nothing has changed, so only lock the input again
        return;
    }
    const std::string startSupporting = "1";
    // The entered code is captured by value, so the panel shows what was sent, whatever the field
    // holds when the reply comes.
    SendRequest(startSupporting, enteredCode, [this, enteredCode] { SetSupportedCode(enteredCode); });
}

void CreatorCode::StopSupporting() {
    const std::string stopSupporting = "2";
    SendRequest(stopSupporting, code, [this] {
        // Empty the field first, because ClearSupportedCode checks its text again and then
        // disables the submit button.
        inp->SetText("");
        ClearSupportedCode();
    });
}

void CreatorCode::SendRequest(const std::string& action, const std::string& creatorCode, Action onAccepted) {
    ScreensManager::instance->ShowLoading(true);
    // If the request fails, the backend may have changed the code already. Load the shop again to show the current code.
    const Action reloadShop = [] {
        if (auto* shop = FindScreen<ShopScreen>(ScreenName::ShopScreen)) shop->RelaunchAPIForced();
    };
    const auto onReply = [onAccepted](const ResponseData* reply) {
        ScreensManager::instance->HideLoading();
        // A status other than 1 is a refusal: the panel keeps its state and the backend's message
        // appears under "Error".
        const bool isAccepted = reply->jObject["status_code"].ToInt() == 1;
        if (isAccepted) onAccepted();
        PopupManager::instance->ShowPopup(reply->jObject["msg"].ToText(), isAccepted ? "Info" : "Error", "OK");
    };
    NetworkManager::instance->RegisterTimeOutErrorCallbacks(this, {}, reloadShop);
    NetworkManager::instance->GetApiData(this, "creator_code", {{"action", action}, {"code", creatorCode}}, onReply);
}

void CreatorCode::ShowInfo() { PopupManager::instance->ShowPopup(info, "Info", "OK"); }

void CreatorCode::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("inp", inp)("codeTxt", codeTxt)("messageTxt", messageTxt)("hintTxt", hintTxt);
    fields("SubmitPanel", SubmitPanel)("ChangePanel", ChangePanel)("SubmitBtn", SubmitBtn);
    fields.Operation("OnChangeCode", &CreatorCode::OnChangeCode, this).Operation("ChangeCode", &CreatorCode::ChangeCode, this);
    fields.Operation("SubmitCode", &CreatorCode::SubmitCode, this).Operation("StopSupporting", &CreatorCode::StopSupporting, this);
    fields.Operation("ShowInfo", &CreatorCode::ShowInfo, this);
}

} // namespace zento
