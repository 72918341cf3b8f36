#include "engine/device/Device.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UiTweens.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/ManageScenes.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/ui/CustomButton.h"
#include "game/core/ui/LayoutParts.h"
#include "game/core/ui/PopupManager.h"
#include "game/core/ui/Screen_Base_Anim.h"
#include "game/core/ui/ScreensManager.h"
#include "game/online/account/UserSettingsSync.h"
#include "game/online/rest/NetworkManager.h"

namespace zento {

// A switch with several values. A highlight slides under the label of the selected value.
struct ChoiceSwitch {
    Ref<UiRect> highlight;
    std::vector<Ref<Label>> labels; // one for each value, from left to right
    float reach = 0;                // distance of the highlight from the centre when the first or last value is selected

    void Show(int value, const Colour& otherColour, bool isInRealTime = true) const {
        constexpr float slideSeconds = 0.2f;
        if (labels.size() < 2) return;
        const int lastValue = int(labels.size()) - 1;
        const int selectedValue = std::clamp(value, 0, lastValue);
        for (int i = 0; i <= lastValue; ++i)
            if (labels[size_t(i)]) labels[size_t(i)]->SetColour(i == selectedValue ? Colour::Black() : otherColour);
        if (!highlight) return;
        Tweens::StopTweensOf(*highlight);
        const float fraction = float(selectedValue) / float(lastValue); // 0 on the left, 1 on the right
        const float x = reach * (2 * fraction - 1);
        Tween slide = TweenAnchoredPosition(*highlight, Axis::X, x, slideSeconds);
        if (isInRealTime) slide.InRealTime();
    }
    void Describe(Fields& fields) { fields("highlight", highlight)("labels", labels)("reach", reach); }
};

// The settings for sound, graphics and steering, and the player's account. Changes are sent to the backend when this screen closes, so that they also
// apply on the player's other devices.
class SettingsController : public Screen_Base_Anim {
public:
    // ---- opening and closing ----

    void Created() override {
        const bool isInRace = ManageScenes::CurrentScene == Scenes::Game_Play;
        if (isInRace) {
            showAsPopup = true;
            overLapPopup = true;
        }
        SetActive(customizeInputsBtn, !isInRace);
        Screen_Base_Anim::Created();
        if (customizeInputsBtn) customizeInputsBtn->onClick.Add(this, [this] { CustomizeInputs(); });
        if (devOptions) World::Destroy(devOptions);
    }
    void Show() override {
        UpdateContents();
        _showAnimComplete = [this] { GameSettingApi(); };
        Screen_Base_Anim::Show();
        if (soundOn) soundOn->Select();
    }
    void GoToBackground(ScreenName) override { SlideOut(); } // a smaller popup above this screen wouldn't cover all of it
    void ShowAgain(ScreenName prevScreen) override {
        const bool wasInBackground = object.IsActive();
        if (!wasInBackground) {
            Screen_Base_Anim::ShowAgain(prevScreen);
            return;
        }
        UpdateContents(); // the player may have connected their account in the other screen
        Screen_Base_Anim::Show();
    }
    void Hide(Action OnAnimComplete = {}) override {
        UpdateUserGameSettings();
        SetActive(deleteAccountBtn, false);
        Screen_Base_Anim::Hide(std::move(OnAnimComplete));
    }
    void DeviceBack() override {
        Screen_Base_Anim::DeviceBack();
        PlaySfx(SoundType::ButtonClick_Light);
    }

    // ---- switches ----
    // `index` is the selected value. For switches with ON and OFF, 0 means off.

    void SoundSetting(int index) {
        const bool isOn = index != 0;
        Settings().Sound = isOn;
        sound.Show(OnOffPosition(isOn), textColor);
        StoreChange("s", "sound", index);
        GameManager::instance->OnSoundChange.Raise();
        SwitchSoundGroup(AudioComponentSettingType::Sfx, isOn);
    }
    void MusicSetting(int index) {
        const bool isOn = index != 0;
        Settings().Music = isOn;
        music.Show(OnOffPosition(isOn), textColor);
        StoreChange("m", "music", index);
        GameManager::instance->OnSoundChange.Raise();
        SwitchSoundGroup(AudioComponentSettingType::Bgm, isOn);
    }
    void EngineSoundSetting(int index) {
        const bool isOn = index != 0;
        Settings().engineSound = isOn;
        engineSound.Show(OnOffPosition(isOn), textColor);
        StoreChange("e_s", "engine_sound", index);
    }
    void TouchSetting(int index) {
        touchSetting.Show(index, textColor);
        Settings().touchControls = TouchControls(index);
        StoreChange("t_c", "controls", index);
        GameManager::instance->OnGraphicsChange.Raise();
    }
    void QualitySetting(int index) {
        constexpr float delay = 0.2f; // seconds; a new picture size blocks the game for a moment, so let the switch move first
        PlaySfx(SoundType::ButtonClick_Settings);
        quality.Show(index, textColor);
        CallAfterRealTime(delay, [index] { ApplyQuality(index); });
    }
    void DefaultControlSetting(int data) { // moves the sound switch without changing the setting
        constexpr bool isInRealTime = false;
        sound.Show(OnOffPosition(data != 0), textColor, isInRealTime);
    }

    // ---- the account ----

    void ConnectSettings() {
        PlaySfx(SoundType::ButtonClick_Settings);
        const bool isGuest = GameDataManager::instance->playerData->guestUser;
        if (isGuest) {
            LogSettingsEvent("connect", "clicked");
            ScreensManager::instance->ShowScreen(ScreenName::VerifyAccountPopUp);
            return;
        }
        LogSettingsEvent("connected", "clicked");
        PopupManager::instance->ShowPopup(this, "Are you sure you want to logout ?", "LOGOUT", "YES", "NO", false, [this] { SendDataAndLogOut(); });
    }
    void DeleteAccount() {
        PlaySfx(SoundType::ButtonClick_Settings);
        LogSettingsEvent("delete_account", "clicked");
        ScreensManager::instance->ShowScreen(ScreenName::DeleteAccountScreen);
    }

    // ---- information ----

    void ConnectInfo() {
        PlaySfx(SoundType::ButtonClick_Settings);
        LogSettingsEvent("info", "clicked");
        PopupManager::instance->ShowPopup(_info, "INFO", "GOT IT");
    }
    void OnPolicyButtonClick() {
        PlaySfx(SoundType::ButtonClick_Settings);
        LogSettingsEvent("policy", "clicked");
        Device::OpenUrl(privacyUrl);
    }
    void OnHelpButtonClick() { ScreensManager::instance->ShowScreen(ScreenName::Help); }

    void Describe(Fields& fields) override {
        Screen_Base_Anim::Describe(fields);
        fields("textColor", textColor)("sound", sound)("music", music)("engineSound", engineSound)("quality", quality)("touchSetting", touchSetting);
        fields("connected_Text", connected_Text)("email_text", email_text)("buildVersion_Text", buildVersion_Text);
        fields("deleteAccountBtn", deleteAccountBtn)("helpBtn", helpBtn);
        fields("customizeInputsBtn", customizeInputsBtn)("soundOn", soundOn)("touchControlSetting", touchControlSetting);
        fields("keyControlSetting", keyControlSetting)("navigationBorder", navigationBorder)("devOptions", devOptions);
        fields.Operation("SoundSetting", &SettingsController::SoundSetting, this);
        fields.Operation("MusicSetting", &SettingsController::MusicSetting, this);
        fields.Operation("EngineSoundSetting", &SettingsController::EngineSoundSetting, this);
        fields.Operation("TouchSetting", &SettingsController::TouchSetting, this);
        fields.Operation("QualitySetting", &SettingsController::QualitySetting, this);
        fields.Operation("DefaultControlSetting", &SettingsController::DefaultControlSetting, this);
        fields.Operation("ConnectSettings", &SettingsController::ConnectSettings, this);
        fields.Operation("ConnectInfo", &SettingsController::ConnectInfo, this);
        fields.Operation("DeleteAccount", &SettingsController::DeleteAccount, this);
        fields.Operation("OnPolicyButtonClick", &SettingsController::OnPolicyButtonClick, this);
        fields.Operation("OnHelpButtonClick", &SettingsController::OnHelpButtonClick, this);
    }

private:
    static UserSettings& Settings() { return *GameDataManager::instance->userSettings; }
    static int OnOffPosition(bool isOn) { return isOn ? 0 : 1; } // ON is on the left
    static void LogSettingsEvent(const std::string& event, const std::string& value) { GameManager::instance->FirebaseLogEvent("zen_settings", event, value); }
    static void SwitchSoundGroup(AudioComponentSettingType group, bool isOn) {
        if (AudioManager* audio = AudioManager::Instance()) audio->SetVolumeIsOn(group, isOn);
    }

    // Saves a change by the player. `settingKey` is the setting's name in the requests to the backend.
    void StoreChange(const char* settingKey, const char* logEvent, int index) {
        PlaySfx(SoundType::ButtonClick_Settings);
        LogSettingsEvent(logEvent, "id_" + std::to_string(index));
        Settings().MarkChanged(settingKey);
        GameDataManager::instance->saveData();
    }

    static void ApplyQuality(int index) {
        if (!GameDataManager::instance || !GameManager::instance) return;
        Settings().graphicsQuality = index;
        Settings().graphics = DeviceQualitySettings(index);
        GameDataManager::instance->saveData();
        LogSettingsEvent("quality", "id_" + std::to_string(index));
        GameManager::instance->OnGraphicsChange.Raise();
    }

    // ---- contents ----

    void UpdateContents() {
        const GameDataManager& data = *GameDataManager::instance;
        for (const Ref<Picture>& border : navigationBorder) border->SetAlpha(0);
        SetActive(touchControlSetting, true);
        SetActive(keyControlSetting, false);
        const bool isGuest = data.playerData->guestUser;
        SetText(connected_Text, isGuest ? "CONNECT" : "CONNECTED");
        SetText(email_text, isGuest ? "" : LiteralText(data.EmailId()));
        SetText(buildVersion_Text, GameManager::instance->versionTxt);
        SetActive(helpBtn, ScreensManager::instance->CanOpen(ScreenName::Help)); // there is no help screen during a race
        SetDefaultSettingsScreenInfo();
    }
    void SetDefaultSettingsScreenInfo() {
        const UserSettings& settings = Settings();
        sound.Show(OnOffPosition(settings.Sound), textColor);
        music.Show(OnOffPosition(settings.Music), textColor);
        engineSound.Show(OnOffPosition(settings.engineSound), textColor);
        quality.Show(settings.graphicsQuality, textColor);
        touchSetting.Show(int(settings.touchControls), textColor);
        SwitchSoundGroup(AudioComponentSettingType::Sfx, settings.Sound);
        SwitchSoundGroup(AudioComponentSettingType::Bgm, settings.Music);
    }
    void UpdateInformation() {
        const SettingApiContent& content = GameDataManager::instance->gameData->settingApiContent;
        _info = content.info;
        privacyUrl = content.privacy_url;
        SetActive(deleteAccountBtn, content.acc_delete == "Y");
    }

    // ---- settings from the backend ----

    void GameSettingApi() {
        UpdateInformation();
        if (!HasCurrentSettings()) FetchSettings();
    }
    // Opens the editor for the layout of the controls. The editor sends the whole layout, so it must start with the latest one from the backend.
    void CustomizeInputs() {
        const Action openEditor = [] { ScreensManager::instance->ShowScreen(ScreenName::CustomizableScreen); };
        if (HasCurrentSettings()) openEditor();
        else FetchSettings(openEditor);
    }
    static bool HasCurrentSettings() {
        const GameDataManager& data = *GameDataManager::instance;
        const int latestVersion = data._apiDataVersion.settingsVersion;
        return latestVersion > 0 && data.gameData->staticApiData.settingsVersion == latestVersion;
    }
    void FetchSettings(Action onStored = {}) {
        ScreensManager::instance->ShowLoading(true);
        const auto onReply = [this, onStored, sentChanges = Settings().sentChanges](const ResponseData* reply) {
            const bool isStored = StoreUserSettings(*reply, sentChanges);
            UpdateInformation();
            SetDefaultSettingsScreenInfo();
            ScreensManager::instance->HideLoading();
            if (isStored && onStored) onStored();
        };
        NetworkManager::instance->GetApiData(this, "get_gamesettings", {}, onReply);
    }

    // ---- logging out ----

    // Sends everything that only this account can send: first the results of races, then the settings.
    void SendDataAndLogOut() {
        constexpr bool isSilent = true; // go on even if the results can't be sent
        ScreensManager::instance->ShowLoading(false);
        GameDataManager::instance->SendPendingResults(isSilent, WhileAlive(this, [this] { SendSettingsAndLogOut(); }));
    }
    void SendSettingsAndLogOut() {
        UpdateUserGameSettings(WhileAlive(this, [this] { LogOut(); }));
    }
    void LogOut() {
        constexpr int timeOutSeconds = 45;
        NetworkManager& network = *NetworkManager::instance;
        const std::string requestId = NetworkManager::NewRequestId();
        const auto askAgain = [this, requestId] {
            NetworkManager::instance->CancelRequest(requestId); // the player may now decide to stay logged in
            ScreensManager::instance->HideLoading();
            ConnectSettings();
        };
        network.IgnorePendingReplies(); // after the logout, they would only report that the player isn't logged in
        network.RegisterTimeOutErrorCallbacks(this, askAgain, nullptr);
        const auto onReply = [](const ResponseData*) {
            constexpr bool clearsData = true, fetchesRemoteConfig = false;
            LogSettingsEvent("connected", "logged_out");
            ScreensManager::instance->RelaunchAPI(clearsData, fetchesRemoteConfig);
        };
        network.GetApiData("logout", {{"request_id", requestId}}, onReply, {.timeOut = timeOutSeconds});
    }

    Colour textColor = Colour::White(); // colour of the values that are not selected
    std::string _info, privacyUrl;
    ChoiceSwitch sound, music, engineSound, quality, touchSetting;
    Ref<Label> connected_Text, email_text, buildVersion_Text;
    Ref<SceneObject> deleteAccountBtn, helpBtn;
    Ref<CustomButton> customizeInputsBtn;
    Ref<Selectable> soundOn;
    Ref<SceneObject> touchControlSetting, keyControlSetting;
    std::vector<Ref<Picture>> navigationBorder;
    Ref<SceneObject> devOptions;
};
static const RegisterComponent<SettingsController> settingsController("SettingsController");

} // namespace zento
