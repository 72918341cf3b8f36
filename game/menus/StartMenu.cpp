/*
 * Provides two screens: a start menu that leads to the races, with a story map that can be laid
 * over it, and the settings. The menu passes each choice straight on to the code that starts the
 * race or shows the next screen. In the settings, a choice of quality or steering is written to
 * userSettings and saved at once, while the backend is told when the screen hides. The flag
 * updateUserSettingsToServer carries that need from the toggles to Hide().
 */
#include "engine/ui/Toggle.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/ui/CustomToggle.h"
#include "game/core/ui/Screen_Base_Anim.h"
#include "game/core/ui/ScreensManager.h"
#include "game/menus/StartRaces.h"
#include "game/online/account/SendUserSettings.h"
#include "game/race/SinglePlayerStart.h"
#include "game/race/TraningModeResultScreen.h"

// The races that can be driven so far, until there is the screen to choose them from.
namespace zento {

// The story map is an object inside this screen and not a screen of its own, so this class has to
// open it, close it and handle the back key for it.
class StartMenu : public Screen_Base {
public:
    Ref<SceneObject> storyMap; // over the choice

    void Show() override {
        Screen_Base::Show();
        // Reads the flag and resets it in one step, so that the map opens once after a training
        // and not at every later visit.
        if (std::exchange(TraningModeResultScreen::returnsToStory, false)) OpenStory();
    }
    // The back key first closes the map. Only with the map closed does it act on the screen
    // itself.
    void DeviceBack() override { storyMap->IsActiveSelf() ? CloseStory() : Screen_Base::DeviceBack(); }
    void OpenStory() { storyMap->SetActive(true); }
    void CloseStory() { storyMap->SetActive(false); }

    void Drive() { StartSinglePlayerRace(SinglePlayerMode::FreeRoam); }
    void Train() { StartSinglePlayerRace(SinglePlayerMode::Training); }
    // Unlike Drive() and Train(), this and Elimination() first ask the backend for an event, so a
    // tap may end in a message instead of a race.
    void QuickRace() { StartRaceAgainstOthers(GameMode::QUICKRACE); }
    void Elimination() { StartRaceAgainstOthers(GameMode::ELIMINATION); }
    void OpenPrivateRace() { ScreensManager::instance->ShowScreen(ScreenName::PrivateRaceScreen); }

    void Describe(Fields& fields) override {
        Screen_Base::Describe(fields);
        fields("storyMap", storyMap);
        fields.Operation("OpenStory", &StartMenu::OpenStory, this).Operation("CloseStory", &StartMenu::CloseStory, this);
        fields.Operation("Drive", &StartMenu::Drive, this).Operation("Train", &StartMenu::Train, this);
        fields.Operation("QuickRace", &StartMenu::QuickRace, this).Operation("Elimination", &StartMenu::Elimination, this);
        fields.Operation("OpenPrivateRace", &StartMenu::OpenPrivateRace, this);
    }
};
static const RegisterComponent<StartMenu> startMenu("StartMenu");

// Sound, picture and account. The volumes look after themselves.
class StartSettings : public Screen_Base_Anim {
public:
    // The position in this list is the number saved as graphicsQuality, so the order must match
    // DeviceQualitySettings().
    std::vector<Ref<CustomToggle>> qualities; // from low to high
    std::vector<Ref<CustomToggle>> steerings; // by TouchControls
    std::vector<Ref<Toggle>> soundSwitches;
    Ref<SceneObject> editControls;            // where the race's controls can be arranged
    Ref<SceneObject> account, verifyButton;   // for who is logged in, and for guests

    // The listeners of the choices are added here and not in Show(), because Show() can run many
    // times and would add them again.
    void Created() override {
        Screen_Base_Anim::Created();
        for (size_t i = 0; i < qualities.size(); ++i)
            qualities[i]->onValueChanged.Add(this, [this, i](bool isOn) {
                // A toggle that is switched off reports a change too. Only the one that is
                // switched on makes the choice.
                if (isOn) ChooseQuality(int(i));
            });
        for (size_t i = 0; i < steerings.size(); ++i)
            steerings[i]->onValueChanged.Add(this, [this, i](bool isOn) {
                GameDataManager* data = GameDataManager::instance;
                if (!isOn || !data) return;
                data->userSettings->touchControls = TouchControls(i);
                data->saveData();
                // Only notes that there is something to send. Trying several steerings in a row
                // leads to one request, in Hide().
                updateUserSettingsToServer = true;
            });
    }
    void Show() override {
        Screen_Base_Anim::Show();
        const GameDataManager* data = GameDataManager::instance;
        // Without saved data, the first quality and the steering BUTTON are shown as chosen.
        const size_t chosen = data ? size_t(data->userSettings->graphicsQuality) : 0;
        // Setting the toggles without notification keeps the listeners from saving what was only
        // just read. A saved number outside the list leaves all of them off; a negative one
        // becomes a huge size_t and matches none.
        for (size_t i = 0; i < qualities.size(); ++i) qualities[i]->SetOnWithoutNotify(i == chosen);
        const size_t steering = size_t(data ? data->userSettings->touchControls : TouchControls::BUTTON);
        for (size_t i = 0; i < steerings.size(); ++i) steerings[i]->SetOnWithoutNotify(i == steering);
        // The button only appears if there is a screen that it can open.
        if (editControls) editControls->SetActive(ScreensManager::instance->GetScreen(ScreenName::CustomizableScreen));
        if (account) account->SetActive(data && !data->Token().empty());
        if (verifyButton) verifyButton->SetActive(data && data->playerData->guestUser);
        // Added at each Show() and removed in Hide(), so that the listeners don't pile up.
        for (const Ref<Toggle>& soundSwitch : soundSwitches) soundSwitch->changed.Add(this, [this](bool) { updateUserSettingsToServer = true; });
    }
    void Hide(Action OnAnimComplete) override {
        for (const Ref<Toggle>& soundSwitch : soundSwitches) soundSwitch->changed.Remove(this);
        if (updateUserSettingsToServer)
            SendUserSettings(WhileThere(this, [this] { updateUserSettingsToServer = false; }));
        Screen_Base_Anim::Hide(std::move(OnAnimComplete));
    }
    void Close() { ScreensManager::instance->ShowPreviousScreen(); }
    void DeleteAccount() { ScreensManager::instance->ShowScreen(ScreenName::DeleteAccountScreen); }
    void VerifyAccount() { ScreensManager::instance->ShowScreen(ScreenName::VerifyAccountPopUp); }
    void ArrangeControls() { ScreensManager::instance->ShowScreen(ScreenName::CustomizableScreen); }

    void Describe(Fields& fields) override {
        Screen_Base_Anim::Describe(fields);
        fields("qualities", qualities)("steerings", steerings)("soundSwitches", soundSwitches)("editControls", editControls)("account", account)("verifyButton", verifyButton);
        fields.Operation("Close", &StartSettings::Close, this).Operation("DeleteAccount", &StartSettings::DeleteAccount, this);
        fields.Operation("VerifyAccount", &StartSettings::VerifyAccount, this).Operation("ArrangeControls", &StartSettings::ArrangeControls, this);
    }

private:
    bool updateUserSettingsToServer = false; // until it has heard of the change

    // Saves the number as well as the settings derived from it. Both are in place before
    // OnGraphicsChange is raised, so its listeners can read the new values. The event is raised
    // even if there is no data to save to.
    void ChooseQuality(int quality) {
        if (GameDataManager* data = GameDataManager::instance) {
            data->userSettings->graphicsQuality = quality;
            data->userSettings->graphics = DeviceQualitySettings(quality);
            data->saveData();
        }
        if (GameManager::instance) GameManager::instance->OnGraphicsChange.Raise();
    }
};
static const RegisterComponent<StartSettings> startSettings("StartSettings");

} // namespace zento
