#pragma once
#include "game/core/ui/Screen_Base_Anim.h"
#include "game/online/records/SettingsRecords.h"

namespace zento {

// Where players meet outside the game, and how they reach the makers.
class CommunityPopup : public Screen_Base_Anim {
public:
    void DiscordBtnOnClick();
    void FaceBookBtnOnClick();
    void TelegramBtnOnClick();
    void TwitterBtnOnClick();
    void OnContactButtonClick();
    void OnCreditButtonClick();

    void Show() override;
    void Hide(Action OnAnimComplete = {}) override;
    void DeviceBack() override;
    void Describe(Fields& fields) override;

private:
    void CommunityApiData();
    void RefreshData(const CommunityApiContent& content);
    void InAnimation();
    static void OpenLink(const std::string& address, const char* event, const char* parameter);

    CommunityApiContent links;
    Ref<Label> contentText;
    Ref<SceneObject> communityBtns_GO;
    std::vector<Ref<UiRect>> communityBtns_Rect;
    Sequence entrance;
};

// Saves the page with its version, so that it is not asked for again.
CommunityApiContent StoreCommunityPage(const Value& reply);

} // namespace zento
