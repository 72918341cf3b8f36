/*
 * Fills a popup with a page of text and links, and opens a link when its button is pressed. Show
 * clears the old text and hides the buttons, and CommunityApiData then takes the page from the
 * device or requests it from the backend. Both ways end in RefreshData, which copies the page into
 * `links` and starts the button animation. The social media handlers read their addresses from
 * that copy, so it has to be filled before the buttons appear.
 */
#include "game/social/CommunityPopup.h"

#include "engine/device/Device.h"
#include "engine/ui/Label.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/online/config/SupportMail.h"
#include "game/online/rest/NetworkManager.h"

namespace zento {

static const RegisterComponent<CommunityPopup> communityPopup("CommunityPopup");

CommunityApiContent StoreCommunityPage(const Value& reply) {
    GameDataManager& data = *GameDataManager::instance;
    CommunityApiContent content;
    ReadRecord(reply, content, "get_communitypage");
    data.gameData->SaveCommunityData(content);
    // The whole record is saved, so only communityVersion is changed in a copy and the other
    // versions stay as they are. The page is saved before its version: in the reverse order, an
    // interruption between the two could leave the old text marked as up to date.
    StaticApiDataVersion versions = data.gameData->staticApiData;
    versions.communityVersion = data._apiDataVersion.communityVersion;
    data.gameData->SaveStaticVersion(versions);
    return content;
}

void CommunityPopup::Show() {
    PlaySfx(SoundType::PopupOpen);
    contentText->SetText("");
    communityBtns_GO->SetActive(false);
    // At a scale of zero the buttons stay invisible when RefreshData switches on communityBtns_GO,
    // until InAnimation makes them grow.
    for (const Ref<UiRect>& button : communityBtns_Rect) button->transform.SetLocalScale({});
    _showAnimComplete = [this] { CommunityApiData(); };
    Screen_Base_Anim::Show();
}

void CommunityPopup::Hide(Action OnAnimComplete) {
    entrance.Stop();
    Screen_Base_Anim::Hide(std::move(OnAnimComplete));
}

void CommunityPopup::DeviceBack() {
    PlaySfx(SoundType::PopupClose);
    Screen_Base_Anim::DeviceBack();
}

void CommunityPopup::CommunityApiData() {
    const GameDataManager& data = *GameDataManager::instance;
    const CommunityApiContent& storedPage = data.gameData->communityApiContent;
    const bool isUpToDate = data.gameData->staticApiData.communityVersion == data._apiDataVersion.communityVersion;
    // A stored page without text counts as missing, so it is requested even if the two versions
    // match.
    if (isUpToDate && !storedPage.content.empty()) {
        RefreshData(storedPage);
        return;
    }

    ScreensManager::instance->ShowLoading(true);
    // Retrying runs the whole method again, including the version check and the loading overlay.
    const Action onRetry = [this] { CommunityApiData(); };
    // Without a page the popup has nothing to show, so cancelling the request also goes back, just
    // like the device's back key.
    const Action onCancel = [this] {
        ScreensManager::instance->HideLoading();
        DeviceBack();
    };
    const auto onReply = [this](const ResponseData* reply) {
        ScreensManager::instance->HideLoading();
        RefreshData(StoreCommunityPage(reply->jObject));
    };
    NetworkManager& network = *NetworkManager::instance;
    network.RegisterTimeOutErrorCallbacks(this, onRetry, onCancel);
    ScreensManager::instance->SetCancellableRequest(network.GetApiData(this, "get_communitypage", {}, onReply));
}

void CommunityPopup::RefreshData(const CommunityApiContent& content) {
    links = content;
    contentText->SetText(content.content);
    communityBtns_GO->SetActive(true);
    InAnimation();
}

void CommunityPopup::InAnimation() {
    constexpr float interval = 0.1f;        // seconds between the starts of two buttons
    constexpr float growthDuration = 0.25f; // seconds
    // Stops the tweens of an earlier run before the sequence is replaced, so that two runs don't
    // scale the same buttons.
    entrance.Stop();
    entrance = TweenSequence(this);
    entrance.InRealTime();
    for (size_t i = 0; i < communityBtns_Rect.size(); ++i) {
        const float startTime = float(i) * interval;
        // The animations overlap because the interval is shorter than the growth: button 0 grows
        // from 0 to 0.25 s, button 1 from 0.1 to 0.35 s and button 2 from 0.2 to 0.45 s.
        entrance.Insert(startTime, TweenScale(communityBtns_Rect[i]->transform, 1, growthDuration));
    }
}

// The event stands for a group of buttons and the parameter for the button itself; the logged
// value is the same for all of them.
void CommunityPopup::OpenLinkAndLog(const std::string& address, const char* event, const char* parameter) {
    Device::OpenUrl(address);
    GameManager::instance->FirebaseLogEvent(event, parameter, "clicked");
}
void CommunityPopup::DiscordBtnOnClick() { OpenLinkAndLog(links.d_url, "zen_community", "discord"); }
void CommunityPopup::FaceBookBtnOnClick() { OpenLinkAndLog(links.f_url, "zen_community", "facebook"); }
void CommunityPopup::TelegramBtnOnClick() { OpenLinkAndLog(links.in_url, "zen_community", "instagram"); }
void CommunityPopup::TwitterBtnOnClick() { OpenLinkAndLog(links.t_url, "zen_community", "twitter"); }
void CommunityPopup::OnContactButtonClick() {
    PlaySfx(SoundType::ButtonClick_Settings);
    OpenLinkAndLog(SupportMailUrl("Zento version", GameDataManager::instance->Gid()), "zen_settings", "contact_us");
}
void CommunityPopup::OnCreditButtonClick() {
    PlaySfx(SoundType::ButtonClick_Settings);
    OpenLinkAndLog(GameDataManager::instance->gameData->settingApiContent.credits_url, "zen_settings", "credits");
}

void CommunityPopup::Describe(Fields& fields) {
    Screen_Base_Anim::Describe(fields);
    fields("contentText", contentText)("communityBtns_GO", communityBtns_GO)("communityBtns_Rect", communityBtns_Rect);
    fields.Operation("DiscordBtnOnClick", &CommunityPopup::DiscordBtnOnClick, this);
    fields.Operation("FaceBookBtnOnClick", &CommunityPopup::FaceBookBtnOnClick, this);
    fields.Operation("TelegramBtnOnClick", &CommunityPopup::TelegramBtnOnClick, this);
    fields.Operation("TwitterBtnOnClick", &CommunityPopup::TwitterBtnOnClick, this);
    fields.Operation("OnContactButtonClick", &CommunityPopup::OnContactButtonClick, this);
    fields.Operation("OnCreditButtonClick", &CommunityPopup::OnCreditButtonClick, this);
}

} // namespace zento
