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

// ---- a row ----

void HelpVideoRefContainer::Init(const Tutorials& tutorial, std::function<void(const std::string& url)> onClick) {
    SetText(videoContentText, tutorial.title);
    SetText(videoDuration, std::to_string(tutorial.dur) + " Sec");
    if (!_button) return;
    _button->clicked.Clear();
    _button->clicked.Add(this, [onClick, url = tutorial.url] { onClick(url); });
}

void HelpVideoRefContainer::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("videoContentText", videoContentText)("videoDuration", videoDuration)("_button", _button);
}

// ---- coming and going ----

void Help::Created() {
    Screen_Base_Anim::Created();
    PoolHelper();
    if (videoPlayer) videoPlayer->ended.Add(this, &Help::EndReached);
}

void Help::PoolHelper() {
    constexpr int readyRows = 2;
    auto& pool = Rows();
    pool = SimplePool<HelpVideoRefContainer>(helpVideoRefContainerPrefab);
    const auto put = [](const Ref<HelpVideoRefContainer>& row, const Ref<SceneObject>& parent, bool isShown) {
        if (!row || !parent) return;
        row->object.SetParent(parent, SceneObject::KeepPose::Local);
        row->object.SetActive(isShown);
    };
    pool.OnPop = [put, parent = onPoolTrans](const Ref<HelpVideoRefContainer>& row) { put(row, parent, true); };
    pool.OnPush = [put, parent = prePoolTrans](const Ref<HelpVideoRefContainer>& row) { put(row, parent, false); };
    pool.Populate(readyRows);
}

void Help::Show() {
    PlaySfx(SoundType::PopupOpen);
    selectedHelpIndex = Text;
    SetActive(_helpText, false);
    SetText(_helpText, "");
    SetText(popUpTitle, "HELP");
    OpenHelpScreen(Text);
    SetActive(helpVideoBtnGo, false);
    Screen_Base_Anim::Show();
    HelpApi();
}

void Help::ReleaseRows() {
    for (const auto& row : std::exchange(helpVideoListItems, {})) Rows().Push(row);
}

void Help::Hide(Action OnAnimComplete) {
    ReleaseRows();
    ClearOutRenderTexture(false);
    Screen_Base_Anim::Hide(std::move(OnAnimComplete));
}

void Help::Destroyed() {
    Rows().Clear();
    ClearOutRenderTexture(true);
    Screen_Base_Anim::Destroyed();
}

void Help::DeviceBack() {
    if (selectedHelpIndex == Text) {
        PlaySfx(SoundType::PopupClose);
        return ScreensManager::instance->ShowPreviousScreen();
    }
    PlaySfx(SoundType::ButtonClick_Light);
    if (selectedHelpIndex == List) {
        SetText(popUpTitle, "HELP");
        return OpenHelpScreen(Text);
    }
    ClearOutRenderTexture(false);
    SetActive(videoPanel, false);
    SetActive(helpVideoContent, true);
    selectedHelpIndex = List;
}

// A film would go on playing over what is on top: back to the list.
void Help::GoToBackground(ScreenName) {
    if (selectedHelpIndex == Video) DeviceBack();
}

// ---- what it says ----

void Help::HelpApi() {
    ScreensManager::instance->ShowLoading(true);
    GameDataManager& data = *GameDataManager::instance;
    const int version = data._apiDataVersion.helpVersion;
    const HelpApiContent& kept = data.gameData->helpApiContent;
    if (data.gameData->staticApiData.helpVersion == version && !kept.content.empty()) return RefreshData(kept);

    NetworkManager::instance->RegisterTimeOutErrorCallbacks(
        this, [this] { HelpApi(); },
        [this] {
            ScreensManager::instance->HideLoading();
            DeviceBack();
        });
    const auto onReply = [this, version](const ResponseData* reply) {
        helpVideoData = {};
        ReadRecord(reply->jObject, helpVideoData, "get_helpcontent");
        RefreshData(helpVideoData);
        if (!reply->jObject.Has("content")) return; // asked again next time
        GameData& there = *GameDataManager::instance->gameData;
        StaticApiDataVersion versions = there.staticApiData;
        versions.helpVersion = version;
        there.SaveStaticVersion(versions);
        there.SaveHintData(helpVideoData);
    };
    ScreensManager::instance->SetCancellableRequest(
        NetworkManager::instance->GetApiData(this, "get_helpcontent", {{"tutorials", std::to_string(startIndex)}}, onReply));
}

void Help::RefreshData(const HelpApiContent& content) {
    SetActive(_helpText, true);
    SetText(_helpText, content.content);
    SetActive(helpVideoBtnGo, !content.tutorials.empty());
    for (const Tutorials& tutorial : content.tutorials) {
        const auto row = Rows().Pop();
        if (!row) break;
        row->Init(tutorial, WhileAlive(this, [this](const std::string& url) { OnClickHelpVideo(url); }));
        helpVideoListItems.push_back(row);
    }
    ScreensManager::instance->HideLoading();
}

void Help::OpenHelpScreen(int index) {
    selectedHelpIndex = index == List ? List : Text;
    SetActive(videoPanel, false);
    SetActive(helpVideoContent, selectedHelpIndex == List);
    SetActive(helpTextContent, selectedHelpIndex == Text);
    if (selectedHelpIndex == List) SetText(popUpTitle, "VIDEO TUTORIAL");
}

// ---- a film ----

void Help::OnClickHelpVideo(const std::string& url) {
    AudioManager* audio = AudioManager::Instance();
    if (audio) audio->bgmGrp.Pause();
    SetActive(videoPanel, true);
    SetActive(helpVideoContent, false);
    selectedHelpIndex = Video;
    if (!videoPlayer) return;
    if (audio) videoPlayer->output = audio->masterGrp.GetAudioMixerGroup();
    videoPlayer->failed.Remove(this);
    videoPlayer->failed.Add(this, [this, url](const std::string& reason) { OnVideoFailed(url, reason); });
    videoPlayer->Play(url);
}

void Help::OnVideoFailed(const std::string& url, const std::string& reason) {
    LogWarning("Help: ", url, " cannot be played: ", reason);
    PopupManager::instance->ShowPopup(
        this, "This video can't be played right now.", "ALERT", "RETRY", "CANCEL", false, [this, url] { OnClickHelpVideo(url); }, [this] { DeviceBack(); });
}

void Help::ClearOutRenderTexture(bool isOnDestroy) {
    const bool wasVideoOpen = videoPanel && videoPanel->IsActiveSelf();
    if (videoPlayer) videoPlayer->Stop();
    if (!isOnDestroy && wasVideoOpen)
        if (AudioManager* audio = AudioManager::Instance()) audio->bgmGrp.Resume();
}

void Help::Describe(Fields& fields) {
    Screen_Base_Anim::Describe(fields);
    fields("popUpTitle", popUpTitle)("_helpText", _helpText)("helpTextContent", helpTextContent)("helpVideoContent", helpVideoContent);
    fields("helpVideoBtnGo", helpVideoBtnGo)("videoPanel", videoPanel)("videoPlayer", videoPlayer)("prePoolTrans", prePoolTrans);
    fields("onPoolTrans", onPoolTrans)("helpVideoRefContainerPrefab", helpVideoRefContainerPrefab);
    fields.Operation("OpenHelpScreen", &Help::OpenHelpScreen, this);
}

} // namespace zento
