#pragma once
#include "game/core/ui/Screen_Base_Anim.h"
#include "game/online/records/SettingsRecords.h"

namespace zento {

// The popup with links to the game's social media pages, the support mail and the credits.
class CommunityPopup : public Screen_Base_Anim {
public:
    void DiscordBtnOnClick();
    void FaceBookBtnOnClick();
    void TelegramBtnOnClick(); // opens the Instagram page
    void TwitterBtnOnClick();
    void OnContactButtonClick();
    void OnCreditButtonClick();

    void Show() override;
    void Hide(Action OnAnimComplete = {}) override;
    void DeviceBack() override;
    void Describe(Fields& fields) override;

private:
    void CommunityApiData(); // shows the stored page if it is up to date; otherwise requests the page from the backend
    void RefreshData(const CommunityApiContent& content);
    void InAnimation(); // scales up the buttons one after another
    static void OpenLinkAndLog(const std::string& address, const char* event, const char* parameter);

    CommunityApiContent links;
    Ref<Label> contentText;
    Ref<SceneObject> communityBtns_GO;
    std::vector<Ref<UiRect>> communityBtns_Rect;
    Sequence entrance;
};

// Stores the page and its version on the device and returns the page. The page is only requested again when its version changes.
CommunityApiContent StoreCommunityPage(const Value& reply);

} // namespace zento
