#pragma once
#include "game/core/SimplePool.h"
#include "game/core/ui/Screen_Base_Anim.h"
#include "game/online/records/SettingsRecords.h"

namespace engine {
class VideoPlayer;
}

namespace zento {

// One tutorial in the list.
class HelpVideoRefContainer : public Component {
public:
    void Init(const Tutorials& tutorial, std::function<void(const std::string& url)> onClick);
    void Describe(Fields& fields) override;

private:
    Ref<Label> videoContentText, videoDuration;
    Ref<Button> _button;
};

// A text about the game, and films that show how to drive.
class Help : public Screen_Base_Anim {
public:
    void Created() override;
    void Show() override;
    void Hide(Action OnAnimComplete = {}) override;
    void DeviceBack() override;
    void GoToBackground(ScreenName topScreen) override;
    void Destroyed() override;
    void Describe(Fields& fields) override;

    void HelpApi();
    void RefreshData(const HelpApiContent& content);
    void OpenHelpScreen(int index);
    void OnClickHelpVideo(const std::string& url);
    void EndReached() { DeviceBack(); }

private:
    enum View { Text = 0, List = 1, Video = 2 };
    void PoolHelper();
    void ReleaseRows();
    void ClearOutRenderTexture(bool isOnDestroy);
    void OnVideoFailed(const std::string& url, const std::string& reason);

    int selectedHelpIndex = Text;
    int startIndex = 0;
    HelpApiContent helpVideoData; // as last received
    std::vector<Ref<HelpVideoRefContainer>> helpVideoListItems;

    Ref<Label> popUpTitle, _helpText;
    Ref<SceneObject> helpTextContent, helpVideoContent, helpVideoBtnGo, videoPanel;
    Ref<VideoPlayer> videoPlayer;
    Ref<SceneObject> prePoolTrans, onPoolTrans;
    Ref<HelpVideoRefContainer> helpVideoRefContainerPrefab;
};

} // namespace zento
