/*
 * Shows a help text, a list of tutorial videos and a player for one of them. selectedHelpIndex
 * holds which of the three is open, and the back key goes from Video to List, then to Text, then
 * to the previous screen. Show() starts with the text and calls HelpApi(), which takes the content
 * from storage or requests it; both ways end in RefreshData(), which fills the list with rows from
 * a pool. The rows go back to the pool in Hide(), and background music is paused while a video is
 * open.
 */
#include "game/menus/Help.h"

#include "engine/ui/Selectable.h"
#include "engine/video/VideoPlayer.h"
#include "game/core/GameDataManager.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/ui/LayoutParts.h"
#include "game/core/ui/PopupManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/online/rest/NetworkManager.h"

namespace zento {

static const RegisterComponent<Help> help("Help");
static const RegisterComponent<HelpVideoRefContainer> helpVideoRefContainer("HelpVideoRefContainer");

static const std::string poolKeyHelpVideoInfo = "HelpVideoInfo";
static SimplePool<HelpVideoRefContainer>& Rows() { return SimplePoolHelper::GetPool<HelpVideoRefContainer>(poolKeyHelpVideoInfo); }

// ---- a row in the list of videos ----

void HelpVideoRefContainer::Init(const Tutorials& tutorial, std::function<void(const std::string& url)> onClick) {
    SetText(videoContentText, tutorial.title);
    SetText(videoDuration, std::to_string(tutorial.dur) + " Sec");
    if (!_button) return;
    // Rows are reused, so the handler for the row's previous tutorial must go first. Otherwise one
    // click would open both videos.
    _button->clicked.Clear();
    _button->clicked.Add(this, [onClick, url = tutorial.url] { onClick(url); });
}

void HelpVideoRefContainer::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("videoContentText", videoContentText)("videoDuration", videoDuration)("_button", _button);
}

// ---- creating, showing and hiding the screen ----

void Help::Created() {
    Screen_Base_Anim::Created();
    PoolHelper();
    if (videoPlayer) videoPlayer->ended.Add(this, &Help::EndReached);
}

void Help::PoolHelper() {
    const auto moveRow = [](const Ref<HelpVideoRefContainer>& row, const Ref<SceneObject>& parent, bool isShown) {
        if (!row || !parent) return;
        row->object.SetParent(parent, SceneObject::KeepPose::Local);
        row->object.SetActive(isShown);
    };
    constexpr int initialRowCount = 2;
    SimplePool<HelpVideoRefContainer>& pool = Rows();
    // This replaces the whole pool object, so OnPop and OnPush must be set after it.
    pool = SimplePool<HelpVideoRefContainer>(helpVideoRefContainerPrefab);
    pool.OnPop = [moveRow, parent = onPoolTrans](const Ref<HelpVideoRefContainer>& row) { moveRow(row, parent, true); };
    pool.OnPush = [moveRow, parent = prePoolTrans](const Ref<HelpVideoRefContainer>& row) { moveRow(row, parent, false); };
    pool.Populate(initialRowCount);
}

void Help::Show() {
    PlaySfx(SoundType::PopupOpen);
    selectedHelpIndex = Text;
    SetActive(_helpText, false);
    SetText(_helpText, "");
    // OpenHelpScreen() changes the title only for the list, so the title for the text is set by
    // its callers.
    SetText(popUpTitle, "HELP");
    OpenHelpScreen(Text);
    SetActive(helpVideoBtnGo, false);
    Screen_Base_Anim::Show();
    HelpApi();
}

void Help::ReleaseRows() {
    // The member is emptied before the rows are pushed, so a second call can't return the same
    // rows twice.
    const std::vector<Ref<HelpVideoRefContainer>> releasedRows = std::exchange(helpVideoListItems, {});
    Rows().Push(releasedRows);
}

void Help::Hide(Action OnAnimComplete) {
    ReleaseRows();
    ClearOutRenderTexture();
    Screen_Base_Anim::Hide(std::move(OnAnimComplete));
}

void Help::Destroyed() {
    Rows().Clear();
    // The video is stopped, but the music isn't resumed while the screen is being destroyed.
    constexpr bool isOnDestroy = true;
    ClearOutRenderTexture(isOnDestroy);
    Screen_Base_Anim::Destroyed();
}

void Help::DeviceBack() {
    switch (selectedHelpIndex) {
    case Text:
        PlaySfx(SoundType::PopupClose);
        ScreensManager::instance->ShowPreviousScreen();
        break;
    case List:
        PlaySfx(SoundType::ButtonClick_Light);
        SetText(popUpTitle, "HELP");
        OpenHelpScreen(Text);
        break;
    case Video:
        PlaySfx(SoundType::ButtonClick_Light);
        // This must come before the panel is hidden: it resumes the music only if it finds the
        // panel still active.
        ClearOutRenderTexture();
        SetActive(videoPanel, false);
        SetActive(helpVideoContent, true);
        selectedHelpIndex = List;
        break;
    }
}

void Help::GoToBackground(ScreenName) {
    if (selectedHelpIndex == Video) DeviceBack(); // otherwise, the video would continue behind the other screen
}

// ---- the help texts ----

void Help::HelpApi() {
    ScreensManager::instance->ShowLoading(true);
    const GameDataManager& data = *GameDataManager::instance;
    // The version is read when the request is sent and stored with its reply. If the current
    // version changes meanwhile, the stored number stays the older one, and the next visit
    // requests the content again.
    const int currentVersion = data._apiDataVersion.helpVersion;
    const HelpApiContent& storedContent = data.gameData->helpApiContent;
    const bool isUpToDate = data.gameData->staticApiData.helpVersion == currentVersion;
    // Both conditions are needed. With stored version 3 and current version 4, the text is
    // outdated; with equal versions but an empty text, there is nothing to show. Either case sends
    // the request.
    if (isUpToDate && !storedContent.content.empty()) {
        RefreshData(storedContent);
        return;
    }

    const auto retry = [this] { HelpApi(); };
    const auto cancel = [this] {
        ScreensManager::instance->HideLoading();
        // If the help text is open, as it is after Show(), this leaves the screen.
        DeviceBack();
    };
    NetworkManager::instance->RegisterTimeOutErrorCallbacks(this, retry, cancel);
    const auto onReply = [this, currentVersion](const ResponseData* reply) { OnContentReceived(reply->jObject, currentVersion); };
    const FormFields fields{{"tutorials", std::to_string(startIndex)}};
    ScreensManager::instance->SetCancellableRequest(NetworkManager::instance->GetApiData(this, "get_helpcontent", fields, onReply));
}

void Help::OnContentReceived(const Value& reply, int version) {
    // The record is reset so that nothing from an earlier reply remains in it.
    helpVideoData = {};
    ReadRecord(reply, helpVideoData, "get_helpcontent");
    RefreshData(helpVideoData);
    if (!reply.Has("content")) return; // don't store an incomplete reply, so that the next visit sends the request again
    GameData& gameData = *GameDataManager::instance->gameData;
    // Works on a copy of all stored versions and changes only the one for help, so the others are
    // saved as they were.
    StaticApiDataVersion versions = gameData.staticApiData;
    versions.helpVersion = version;
    gameData.SaveStaticVersion(versions);
    gameData.SaveHintData(helpVideoData);
}

void Help::RefreshData(const HelpApiContent& content) {
    SetActive(_helpText, true);
    SetText(_helpText, content.content);
    SetActive(helpVideoBtnGo, !content.tutorials.empty());
    // The rows belong to the pool and not to this screen, so their click handler must do nothing
    // once the screen is gone.
    const auto playVideo = WhileAlive(this, [this](const std::string& url) { OnClickHelpVideo(url); });
    for (const Tutorials& tutorial : content.tutorials) {
        const auto row = Rows().Pop();
        // If the pool has no row to give, the remaining tutorials are left out, but the loading
        // indicator is still hidden below.
        if (!row) break;
        row->Init(tutorial, playVideo);
        helpVideoListItems.push_back(row);
    }
    ScreensManager::instance->HideLoading();
}

void Help::OpenHelpScreen(int index) {
    // Each value other than List opens the text, even Video, because a video needs a URL and is
    // opened by OnClickHelpVideo().
    selectedHelpIndex = index == List ? List : Text;
    SetActive(videoPanel, false);
    SetActive(helpVideoContent, selectedHelpIndex == List);
    SetActive(helpTextContent, selectedHelpIndex == Text);
    if (selectedHelpIndex == List) SetText(popUpTitle, "VIDEO TUTORIAL");
}

// ---- playing a video ----

void Help::OnClickHelpVideo(const std::string& url) {
    AudioManager* audio = AudioManager::Instance();
    if (audio) audio->bgmGrp.Pause();
    SetActive(videoPanel, true);
    SetActive(helpVideoContent, false);
    // Set before the check for a player, so that the back key returns to the list even if there is
    // none.
    selectedHelpIndex = Video;
    if (!videoPlayer) return;
    if (audio) videoPlayer->output = audio->masterGrp.GetAudioMixerGroup();
    // The old handler holds the URL of an earlier video. If it stayed, one failure would show a
    // message for each video opened so far.
    videoPlayer->failed.Remove(this);
    videoPlayer->failed.Add(this, [this, url](const std::string& reason) { OnVideoFailed(url, reason); });
    videoPlayer->Play(url);
}

void Help::OnVideoFailed(const std::string& url, const std::string& reason) {
    LogWarning("Help: ", url, " cannot be played: ", reason);
    const auto retry = [this, url] { OnClickHelpVideo(url); };
    // Video is still the selected state here, so this closes the player and returns to the list.
    const auto cancel = [this] { DeviceBack(); };
    PopupManager::instance->ShowPopup(this, "This video can't be played right now.", "ALERT", "RETRY", "CANCEL", false, retry, cancel);
}

void Help::ClearOutRenderTexture(bool isOnDestroy) {
    // The panel's state tells whether a video had paused the music. Hide() also comes here from
    // the text or the list, where the music must be left as it is.
    const bool wasVideoOpen = videoPanel && videoPanel->IsActiveSelf();
    if (videoPlayer) videoPlayer->Stop();
    AudioManager* audio = AudioManager::Instance();
    const bool resumesMusic = wasVideoOpen && !isOnDestroy;
    if (resumesMusic && audio) audio->bgmGrp.Resume();
}

void Help::Describe(Fields& fields) {
    Screen_Base_Anim::Describe(fields);
    fields("popUpTitle", popUpTitle)("_helpText", _helpText)("helpTextContent", helpTextContent)("helpVideoContent", helpVideoContent);
    fields("helpVideoBtnGo", helpVideoBtnGo)("videoPanel", videoPanel)("videoPlayer", videoPlayer)("prePoolTrans", prePoolTrans);
    fields("onPoolTrans", onPoolTrans)("helpVideoRefContainerPrefab", helpVideoRefContainerPrefab);
    fields.Operation("OpenHelpScreen", &Help::OpenHelpScreen, this);
}

} // namespace zento
