/*
 * Lets the player enter, change or drop a supported code. The panel has two states: ShowSupported
 * locks the input field and offers the change panel, while OpenInput unlocks the field and offers
 * the submit panel. SubmitCode and StopSupporting both go through Send, which switches the state
 * only after the backend has accepted the request. Until then `code` keeps its previous value.
 */
#include "game/social/CreatorCode.h"

#include "engine/data/Preferences.h"
#include "engine/ui/InputField.h"
#include "game/core/TypedText.h"
#include "game/core/ui/CustomButton.h"
#include "game/core/ui/PopupManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/economy/ShopScreen.h"
#include "game/online/rest/NetworkManager.h"

#include <cctype>

namespace zento {

static const RegisterComponent<CreatorCode> creatorCode("CreatorCode");

static std::string Normalized(const std::string& typed) {
    std::string code = Trimmed(typed);
    // The cast is needed because std::toupper has undefined behaviour for negative values, which a
    // plain char can hold for non-ASCII letters.
    for (char& letter : code) letter = char(std::toupper(static_cast<unsigned char>(letter)));
    return code;
}

void CreatorCode::FirstFrame() {
    const std::string stored = Preferences::GetText("CreatorCode");
    // A code that Init has already set takes precedence over the one stored on the device.
    if (!stored.empty() && code.empty()) ShowSupported(stored);
}

void CreatorCode::Init(const std::string& supported, const std::string& infoMsg) {
    info = infoMsg;
    if (supported.empty()) ShowNobody();
    else ShowSupported(supported);
}

void CreatorCode::ShowSupported(const std::string& supported) {
    // SubmitCode passes `code` itself, so `supported` may refer to this member. The assignment
    // then leaves the text unchanged.
    code = supported;
    inp->SetText(code);
    inp->SetInteractable(false);
    codeTxt->SetColour(greenColor);
    ChangePanel->SetActive(true);
    SubmitPanel->SetActive(false);
    messageTxt->SetText("Currently Supporting : \n" + LiteralText(code));
}

void CreatorCode::ShowNobody() {
    code.clear();
    messageTxt->SetText("You are currently not supporting any Content Creator");
    OpenInput();
}

void CreatorCode::OnChangeCode() {
    // At least three bytes are needed: "AB" disables the button and shows the hint, "ABC" enables
    // it.
    const bool isLongEnough = inp->Text().size() > 2;
    SubmitBtn->SetInteractable(isLongEnough);
    hintTxt->SetText(isLongEnough ? "" : nameTooShortHint);
}

// Leaves `code` untouched, so the player can submit the same code again to return to the locked
// state.
void CreatorCode::ChangeCode() {
    OpenInput();
    inp->Focus();
}

void CreatorCode::OpenInput() {
    inp->SetInteractable(true);
    codeTxt->SetColour(textColor);
    SubmitPanel->SetActive(true);
    ChangePanel->SetActive(false);
    OnChangeCode();
}

void CreatorCode::SubmitCode() {
    const std::string entered = Normalized(inp->Text());
    // With "ABC" supported, typing " abc " gives the same code after normalizing, so the panel is
    // locked again without a request.
    if (entered == code) return ShowSupported(code);
    Send("1", entered, [this, entered] { ShowSupported(entered); });
}

void CreatorCode::StopSupporting() {
    Send("2", code, [this] {
        // The field is emptied first because ShowNobody ends in OnChangeCode, which reads the text
        // to set the button and the hint.
        inp->SetText("");
        ShowNobody();
    });
}

void CreatorCode::Send(const std::string& action, const std::string& sent, Action onDone) {
    ScreensManager::instance->ShowLoading(true);
    NetworkManager::instance->RegisterTimeOutErrorCallbacks(this, {}, [] { // it may have been taken
        if (auto* shop = FindScreen<ShopScreen>(ScreenName::ShopScreen)) shop->RelaunchAPIForced();
    });
    NetworkManager::instance->GetApiData(this, "creator_code", {{"action", action}, {"code", sent}}, [onDone](const ResponseData* reply) {
        ScreensManager::instance->HideLoading();
        const bool isAccepted = reply->jObject["status_code"].ToInt() == 1;
        // A refusal skips onDone, so the panel and the typed text stay as they are and only the
        // message is shown.
        if (isAccepted) onDone();
        PopupManager::instance->ShowPopup(reply->jObject["msg"].ToText(), isAccepted ? "Info" : "Error", "OK");
    });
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
