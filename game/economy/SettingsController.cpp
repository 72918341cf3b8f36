/*
 * Keeps the stored user settings and the switches on the screen in step. A press on a switch runs
 * a setting method, which writes into the shared settings, moves the light of its ChoiceSwitch and
 * saves; where other parts of the game must follow, an event is raised after that. Fill draws the
 * screen from what is stored, so it can be seen at once, and when the opening animation ends the
 * backend is asked only if the stored copy is not the current version. Logging out is a chain in
 * which each step starts from the end of the one before.
 */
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

// One of several values, by a light that slides under the label of the chosen one.
struct ChoiceSwitch {
    Ref<UiRect> highlight;
    std::vector<Ref<Label>> labels; // by value
    // Half of the way between the outermost places, since the positions run from -reach to +reach
    // around the middle.
    float reach = 0;                // of the highlight, to either side

    // Colours the labels and sends the light to the chosen one. A value out of range is taken as
    // the nearest end, so 5 with three labels chooses the last. Labels may be null and are then
    // passed over.
    void Show(int value, const Colour& otherColour, bool isInRealTime = true) const {
        constexpr float slideSeconds = 0.2f;
        // One label would make last 0, and the position below divides by it.
        if (labels.size() < 2) return;
        const int last = int(labels.size()) - 1, chosen = std::clamp(value, 0, last);
        for (int i = 0; i <= last; ++i)
            if (labels[size_t(i)]) labels[size_t(i)]->SetColour(i == chosen ? Colour::Black() : otherColour);
        if (!highlight) return;
        // A slide that is still running from a quick earlier press would pull the light towards
        // another label.
        Tweens::StopTweensOf(*highlight);
        // The labels are taken as evenly spread. With reach 60 and three labels, the values 0, 1
        // and 2 give -60, 0 and 60; with two labels there are only the ends, -60 and 60.
        Tween slide = TweenAnchoredPosition(*highlight, Axis::X, reach * (2 * float(chosen) / float(last) - 1), slideSeconds);
        if (isInRealTime) slide.InRealTime();
    }
    void Describe(Fields& fields) { fields("highlight", highlight)("labels", labels)("reach", reach); }
};

// Sound, picture and steering, and the player's account. What the backend keeps for other devices is sent when this closes.
class SettingsController : public Screen_Base_Anim {
public:
    void Created() override {
        const bool isInRace = ManageScenes::CurrentScene == Scenes::Game_Play;
        // In a race this lies over the game as a popup. Both flags are set before the base's
        // Created runs, so that they already hold there.
        if (isInRace) showAsPopup = overLapPopup = true;
        SetActive(customizeInputsBtn, !isInRace);
        Screen_Base_Anim::Created();
        if (customizeInputsBtn) customizeInputsBtn->onClick.Add(this, [this] { CustomizeInputs(); });
        if (devOptions) World::Destroy(devOptions);
    }

    // The stored values are drawn first, so the screen does not wait for the backend. The callback
    // has to be in place before the base starts the animation that it follows.
    void Show() override {
        Fill();
        _showAnimComplete = [this] { GameSettingApi(); };
        Screen_Base_Anim::Show();
        if (soundOn) soundOn->Select();
    }
    void GoToBackground(ScreenName) override { SlideOut(); } // it would look out behind a box of another size
    // What was opened from here may have connected the account.
    void ShowAgain(ScreenName prevScreen) override {
        // An inactive screen is left to the base. One that is still active is only filled again
        // and shown through the base's Show, not through the override above, so the callback is
        // not set again and the selection does not jump back to soundOn.
        if (!object.IsActive()) return Screen_Base_Anim::ShowAgain(prevScreen);
        Fill();
        Screen_Base_Anim::Show();
    }

    // Draws everything from local data and asks the backend for nothing, so it may be called again
    // whenever the account or the settings may have changed.
    void Fill() {
        const GameDataManager& data = *GameDataManager::instance;
        for (const Ref<Picture>& border : navigationBorder) border->SetAlpha(0);
        SetActive(touchControlSetting, true);
        SetActive(keyControlSetting, false);
        const bool isGuest = data.playerData->guestUser;
        SetText(connected_Text, isGuest ? "CONNECT" : "CONNECTED");
        // A guest has no address to show, and one left from an earlier filling has to be wiped
        // out.
        SetText(email_text, isGuest ? "" : LiteralText(data.EmailId()));
        SetText(buildVersion_Text, GameManager::instance->versionTxt);
        SetActive(helpBtn, ScreensManager::instance->CanOpen(ScreenName::Help)); // a race has none
        SetDefaultSettingsScreenInfo();
    }

    // The changes are handed over before the animation starts. The delete button goes too and
    // comes back only when TakeTexts finds that the account may have it.
    void Hide(Action OnAnimComplete = {}) override {
        UpdateUserGameSettings();
        SetActive(deleteAccountBtn, false);
        Screen_Base_Anim::Hide(std::move(OnAnimComplete));
    }

    void DeviceBack() override {
        Screen_Base_Anim::DeviceBack();
        PlaySfx(SoundType::ButtonClick_Light);
    }

    // ---- the switches ----

    void SoundSetting(int index) {
        // The index is 1 for on, while the light counts places from the left, where on stands. So
        // index 1 becomes place 0 through Off, and index 0 becomes place 1. The value is written
        // before Changed, which saves it.
        Settings().Sound = index != 0;
        sound.Show(Off(index != 0), textColor);
        Changed("s", "sound", index);
        GameManager::instance->OnSoundChange.Raise();
        SwitchGroup(AudioComponentSettingType::Sfx, index != 0);
    }
    void MusicSetting(int index) {
        Settings().Music = index != 0;
        music.Show(Off(index != 0), textColor);
        Changed("m", "music", index);
        // Raised after the new value is stored, so that whoever listens reads the new one.
        GameManager::instance->OnSoundChange.Raise();
        SwitchGroup(AudioComponentSettingType::Bgm, index != 0);
    }
    // Unlike sound and music, this raises no event and switches no audio group; it only stores the
    // value.
    void EngineSoundSetting(int index) {
        Settings().engineSound = index != 0;
        engineSound.Show(Off(index != 0), textColor);
        Changed("e_s", "engine_sound", index);
    }
    void TouchSetting(int index) {
        // The index is the place in the row as well as the value of the enum, so nothing is turned
        // round as it is for the on and off switches.
        touchSetting.Show(index, textColor);
        Settings().touchControls = TouchControls(index);
        Changed("t_c", "controls", index);
        GameManager::instance->OnGraphicsChange.Raise();
    }
    // The light moves at once, and the value is stored, logged and announced when the delay is
    // over. It does not go through Changed, so quality is saved on this device without being
    // marked as a change.
    void QualitySetting(int index) {
        constexpr float secondsToApply = 0.2f; // the switch moves first: a change of the picture's size holds everything up
        PlaySfx(SoundType::ButtonClick_Settings);
        quality.Show(index, textColor);
        CallAfterRealTime(secondsToApply, [index] {
            // Both managers are looked up anew after the wait, as they may be gone by then;
            // Settings() reads through the first of them.
            if (!GameDataManager::instance || !GameManager::instance) return;
            Settings().graphicsQuality = index;
            Settings().graphics = DeviceQualitySettings(index);
            GameDataManager::instance->saveData();
            LogChange("quality", "id_" + std::to_string(index));
            GameManager::instance->OnGraphicsChange.Raise();
        });
    }
    // Moves only the light of the sound switch and stores nothing. Any value but 0 puts it on the
    // left.
    void DefaultControlSetting(int data) { sound.Show(Off(data != 0), textColor, false); }

    // ---- the account ----

    void ConnectSettings() {
        PlaySfx(SoundType::ButtonClick_Settings);
        if (GameDataManager::instance->playerData->guestUser) {
            LogChange("connect", "clicked");
            return ScreensManager::instance->ShowScreen(ScreenName::VerifyAccountPopUp);
        }
        LogChange("connected", "clicked");
        const auto logout = [this] { // after what was won and changed, which only this account can report
            ScreensManager::instance->ShowLoading(false);
            // Results go first, then settings, then the logout itself, each started by the
            // completion of the step before. WhileAlive wraps both callbacks because they use this
            // screen, which may be closed before a reply comes.
            GameDataManager::instance->SendPendingResults(true, WhileAlive(this, [this] { UpdateUserGameSettings(WhileAlive(this, [this] { Logout(); })); }));
        };
        PopupManager::instance->ShowPopup(this, "Are you sure you want to logout ?", "LOGOUT", "YES", "NO", false, logout);
    }
    void DeleteAccount() {
        PlaySfx(SoundType::ButtonClick_Settings);
        LogChange("delete_account", "clicked");
        ScreensManager::instance->ShowScreen(ScreenName::DeleteAccountScreen);
    }

    // ---- what there is to read ----

    void ConnectInfo() {
        // The text is the one that TakeTexts copied last, and so is the address for the policy
        // button.
        PlaySfx(SoundType::ButtonClick_Settings);
        LogChange("info", "clicked");
        PopupManager::instance->ShowPopup(_info, "INFO", "GOT IT");
    }
    void OnPolicyButtonClick() {
        PlaySfx(SoundType::ButtonClick_Settings);
        LogChange("policy", "clicked");
        Device::OpenUrl(privacyUrl);
    }
    void OnHelpButtonClick() { ScreensManager::instance->ShowScreen(ScreenName::Help); }

    // The texts _info and privacyUrl are left out, as TakeTexts fills them while the screen is in
    // use.
    void Describe(Fields& fields) override {
        Screen_Base_Anim::Describe(fields);
        fields("textColor", textColor)("sound", sound)("music", music)("engineSound", engineSound)("quality", quality)("touchSetting", touchSetting);
        fields("connected_Text", connected_Text)("email_text", email_text)("buildVersion_Text", buildVersion_Text)("deleteAccountBtn",
                                                                                                                   deleteAccountBtn)("helpBtn", helpBtn);
        fields("customizeInputsBtn", customizeInputsBtn)("soundOn", soundOn)("touchControlSetting", touchControlSetting);
        fields("keyControlSetting", keyControlSetting)("navigationBorder", navigationBorder)("devOptions", devOptions);
        // Two tables, because the switches take an index and the plain buttons take nothing, so
        // their method pointers differ in type.
        struct Switch {
            const char* name;
            void (SettingsController::*set)(int index);
        };
        for (const auto& [name, set] :
             {Switch{"SoundSetting", &SettingsController::SoundSetting}, Switch{"MusicSetting", &SettingsController::MusicSetting},
              Switch{"EngineSoundSetting", &SettingsController::EngineSoundSetting}, Switch{"TouchSetting", &SettingsController::TouchSetting},
              Switch{"QualitySetting", &SettingsController::QualitySetting}, Switch{"DefaultControlSetting", &SettingsController::DefaultControlSetting}})
            fields.Operation(name, set, this);
        struct Press {
            const char* name;
            void (SettingsController::*run)();
        };
        for (const auto& [name, run] :
             {Press{"ConnectSettings", &SettingsController::ConnectSettings}, Press{"ConnectInfo", &SettingsController::ConnectInfo},
              Press{"DeleteAccount", &SettingsController::DeleteAccount}, Press{"OnPolicyButtonClick", &SettingsController::OnPolicyButtonClick},
              Press{"OnHelpButtonClick", &SettingsController::OnHelpButtonClick}})
            fields.Operation(name, run, this);
    }

private:
    // Looks the settings up at each call, so no reference is kept across a wait. The manager and
    // its settings must exist.
    static UserSettings& Settings() { return *GameDataManager::instance->userSettings; }
    static int Off(bool isOn) { return isOn ? 0 : 1; } // ON stands on the left
    static void LogChange(const std::string& what, const std::string& value) { GameManager::instance->FirebaseLogEvent("zen_settings", what, value); }
    static void SwitchGroup(AudioComponentSettingType group, bool isOn) {
        // There may be no audio manager; the stored setting is then all that changes.
        if (AudioManager* audio = AudioManager::Instance()) audio->SetVolumeIsOn(group, isOn);
    }

    // By the player, and other devices are to hear of it.
    void Changed(const char* setting, const char* what, int index) {
        PlaySfx(SoundType::ButtonClick_Settings);
        LogChange(what, "id_" + std::to_string(index));
        // Marked before saving, so that one save comes after both the value and its mark. The
        // callers have already written the value.
        Settings().MarkChanged(setting);
        GameDataManager::instance->saveData();
    }

    // Puts all five switches and the two audio groups to the stored values. It calls Show and
    // SwitchGroup directly, not the setting methods, which would play clicks, log and mark changes
    // that the player never made.
    void SetDefaultSettingsScreenInfo() {
        const UserSettings& own = Settings();
        sound.Show(Off(own.Sound), textColor);
        music.Show(Off(own.Music), textColor);
        engineSound.Show(Off(own.engineSound), textColor);
        quality.Show(own.graphicsQuality, textColor);
        touchSetting.Show(int(own.touchControls), textColor);
        SwitchGroup(AudioComponentSettingType::Sfx, own.Sound);
        SwitchGroup(AudioComponentSettingType::Bgm, own.Music);
    }

    // Texts of the stored copy are taken at once, so that the info and policy buttons have
    // something to work with even when no fetch follows or its reply is late.
    void GameSettingApi() {
        TakeTexts();
        if (!HasCurrentSettings()) FetchSettings();
    }
    // Whoever changes a layout sends it whole: it has to begin with the one that the account has.
    void CustomizeInputs() {
        // One action for both ways: run at once if the copy is current, else handed to
        // FetchSettings, which runs it only when the reply was taken.
        const Action open = [] { ScreensManager::instance->ShowScreen(ScreenName::CustomizableScreen); };
        if (HasCurrentSettings()) open();
        else FetchSettings(open);
    }
    static bool HasCurrentSettings() {
        const GameDataManager& data = *GameDataManager::instance;
        const int version = data._apiDataVersion.settingsVersion;
        // A version of 0 counts as unknown and so leads to a fetch. Otherwise the two must be
        // equal: with 7 announced and 6 stored the copy is old, with 7 and 7 no request is needed.
        return version > 0 && data.gameData->staticApiData.settingsVersion == version;
    }
    void FetchSettings(Action onTaken = {}) {
        ScreensManager::instance->ShowLoading(true);
        // sentChanges is copied as the request leaves, so StoreUserSettings gets the state of that
        // moment and not the one at the time of the reply.
        NetworkManager::instance->GetApiData(this, "get_gamesettings", {}, [this, onTaken, sentChanges = Settings().sentChanges](const ResponseData* reply) {
            const bool isTaken = StoreUserSettings(*reply, sentChanges);
            TakeTexts();
            // The switches are drawn again whether or not the reply was taken, as they follow the
            // stored settings in both cases.
            SetDefaultSettingsScreenInfo();
            ScreensManager::instance->HideLoading();
            if (isTaken && onTaken) onTaken();
        });
    }
    void TakeTexts() {
        const SettingApiContent& content = GameDataManager::instance->gameData->settingApiContent;
        _info = content.info;
        privacyUrl = content.privacy_url;
        // Only exactly "Y" shows the button; an empty or different value hides it.
        SetActive(deleteAccountBtn, content.acc_delete == "Y");
    }

    void Logout() {
        constexpr int patience = 45; // seconds
        // Made here and not by the request, so that askAgain can name the very request that it
        // cancels.
        const std::string requestId = NetworkManager::NewRequestId();
        const auto askAgain = [this, requestId] { // nothing is under way until the player agrees
            NetworkManager::instance->CancelRequest(requestId);
            ScreensManager::instance->HideLoading();
            // Starts from the question again, so a new try sends results and settings once more
            // before it logs out.
            ConnectSettings();
        };
        // Has to come before the logout request, which is not to be among the replies that are
        // dropped.
        NetworkManager::instance->IgnorePendingReplies(); // what else is under way may only find the player gone
        NetworkManager::instance->RegisterTimeOutErrorCallbacks(this, askAgain, nullptr);
        // The reply's callback holds nothing of this screen, since the relaunch that it starts
        // does not depend on it.
        NetworkManager::instance->GetApiData("logout", {{"request_id", requestId}},
                                             [](const ResponseData*) {
                                                 LogChange("connected", "logged_out");
                                                 ScreensManager::instance->RelaunchAPI(true, false);
                                             },
                                             {.timeOut = patience});
    }

    Colour textColor = Colour::White(); // of the sides of the switches that are not chosen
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
// Its constructor runs as the program starts and makes the component known under this name.
static const RegisterComponent<SettingsController> settingsController("SettingsController");

} // namespace zento
