#pragma once
#include "game/core/SimplePool.h"
#include "game/core/ui/Screen_Base_Anim.h"
#include "game/online/records/SettingsRecords.h"

namespace engine {
class VideoPlayer;
}

namespace zento {

// A row in the list of tutorial videos.
class HelpVideoRefContainer : public Component {
public:
    void Init(const Tutorials& tutorial, std::function<void(const std::string& url)> onClick);
    void Describe(Fields& fields) override;

private:
    Ref<Label> videoContentText, videoDuration; // title and length
    Ref<Button> _button;
};

// The help screen. It has three views: a text about the game, a list of tutorial videos, and the video that is playing.
class Help : public Screen_Base_Anim {
public:
    void Created() override;
    void Show() override;
    void Hide(Action OnAnimComplete = {}) override;
    void DeviceBack() override; // returns to the previous view, or closes the screen
    void GoToBackground(ScreenName topScreen) override;
    void Destroyed() override;
    void Describe(Fields& fields) override;

    void HelpApi(); // shows the stored help texts, or requests them from the backend if there is a newer version
    void RefreshData(const HelpApiContent& content);
    void OpenHelpScreen(int index); // opens the text (0) or the list of videos (1)
    void OnClickHelpVideo(const std::string& url);
    void EndReached() { DeviceBack(); } // called when a video has ended

private:
    enum View { Text = 0, List = 1, Video = 2 };
    void PoolHelper(); // creates the pool of rows
    void ReleaseRows();
    void OnContentReceived(const Value& reply, int version);
    void ClearOutRenderTexture(bool isOnDestroy = false); // stops the video; also resumes the music, unless isOnDestroy is true
    void OnVideoFailed(const std::string& url, const std::string& reason);

    int selectedHelpIndex = Text;                               // the visible View
    int startIndex = 0;                                         // always 0; sent with each request
    HelpApiContent helpVideoData;                               // latest content from the backend
    std::vector<Ref<HelpVideoRefContainer>> helpVideoListItems; // the rows in the list

    // ---- set in the template ----
    Ref<Label> popUpTitle, _helpText;
    Ref<SceneObject> helpTextContent, helpVideoContent, videoPanel; // the three views
    Ref<SceneObject> helpVideoBtnGo;                                // button that opens the list of videos
    Ref<VideoPlayer> videoPlayer;
    Ref<SceneObject> prePoolTrans, onPoolTrans; // parents of the unused rows and of the rows in the list
    Ref<HelpVideoRefContainer> helpVideoRefContainerPrefab;
};

} // namespace zento
