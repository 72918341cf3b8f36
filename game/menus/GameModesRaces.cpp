/*
 * Starts races from the game mode screen, using the lists that GameModesSelections::StoreRaces
 * filled from the last backend reply. Quick, elimination and tournament races pass through
 * ChoosePowerups to the power-up screen, private and battle races go to the race server through
 * StartMatchmaking, and single-player races store track overrides before StartSinglePlayerRace.
 * The private room settings are two indexes into the lists of the first private race entry, and
 * UpdateRoomSettings limits them to those lists. Handlers check that their race is present before
 * they use it, because a list is empty until a reply has filled it.
 */
#include "engine/data/Preferences.h"
#include "engine/math/Random.h"
#include "engine/ui/DropDown.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Label.h"
#include "engine/ui/UiRect.h"
#include "game/combat/missiles/WeaponHandler.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/ManageScenes.h"
#include "game/core/ui/CustomButton.h"
#include "game/core/ui/PopupManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/menus/GameModesSelections.h"
#include "game/menus/GuestGate.h"
#include "game/menus/MainScreen.h"
#include "game/multiplayer/MySocketManager.h"
#include "game/online/rest/NetworkManager.h"
#include "game/race/start/SinglePlayerStart.h"
#include "game/shop/AdsManager.h"

// The buttons of the game mode screen that start a race.
namespace zento {

static void ShowAlert(const std::string& message) { PopupManager::instance->ShowPopup(message, "ALERT", "OK"); }

// Connects to the race server, which searches for opponents.
static void StartMatchmaking(const MultiplayerRaceDetails& rd, bool isPrivateRaceHost = false) {
    constexpr bool continuesFromPopup = false;
    MySocketManager::instance->StartMultiplayerRace(rd, continuesFromPopup, isPrivateRaceHost);
}

// ---- quick race and elimination race ----

void GameModesSelections::OnClick_MultiplayerRace(int mode) {
    // The quick race, the elimination race and the tournaments share one list, in which the first
    // two have fixed positions. A mode other than QUICKRACE counts as elimination here.
    const size_t eventIndex = GameMode(mode) == GameMode::QUICKRACE ? quickRaceIndex : eliminationIndex;
    if (eventIndex >= raceModesEvent.size()) {
        ShowAlert("This race is not available right now.");
        return;
    }
    // The details are captured by value. The callback runs later, and by then a new reply may have
    // replaced raceModesEvent, which would leave a reference into the list dangling.
    const auto choosePowerups = WhileAlive(this, [this, mode, rd = raceModesEvent[eventIndex].rd] { ChoosePowerups(GameMode(mode), rd); });
    ShowInterstitialAd(choosePowerups);
}

// The lambda copies rd for the same reason: the parameter may refer to an entry of raceModesEvent
// or to the closure of an earlier callback, and the screen opens only when CheckAndLoadScreen
// calls back.
void GameModesSelections::ChoosePowerups(GameMode mode, const MultiplayerRaceDetails& rd) {
    const auto openSelection = WhileAlive(this, [this, mode, rd] {
        // Hides the multiplayer panel and moves the menu. ShowAgain() undoes both when the player
        // returns from the power-up selection.
        EnablePowerupSelectionScreen(true);
        // powerupsInventoryCount is read through this, so the screen gets the counts from the
        // moment it opens, not from the moment of the click.
        ScreensManager::instance->ShowScreen(ScreenName::PowerupSelectionScreen, {rd, powerupsInventoryCount, mode});
    });
    ScreensManager::instance->CheckAndLoadScreen(ScreenName::PowerupSelectionScreen, openSelection);
}

// ---- tournaments ----

void GameModesSelections::OnClick_TournamentsPanel() {
    if (IsGuest()) {
        AskGuestToSignInForTournaments();
        return;
    }
    // Tournaments begin at firstTournamentIndex, so a list whose size equals that index contains
    // none.
    if (raceModesEvent.size() <= firstTournamentIndex) {
        ShowAlert("No Tournaments available right now");
        return;
    }
    // index and _gameMode change together, because later replies and ShowAgain() take the open tab
    // from ShownMode().
    index = int(GameMode::TOURNAMENTS);
    GameManager::_gameMode = GameMode::TOURNAMENTS;
    EnableGameModesPanel(GameMode::TOURNAMENTS);
    if (gamemodesBase) gamemodesBase->SetActive(false);
    if (tournamentsPanel) tournamentsPanel->SetActive(true);
    // The first press of the back key now closes this panel instead of leaving the screen, see
    // DeviceBack().
    _backAction = [this] { BackFromTournaments(); };
    // A cancelled registration may still have reached the backend, so the cells could be out of
    // date. This doesn't loop, although ConfigureMultiplayerScreen calls this method again after
    // the reply: OnRacesReceived clears the flag first.
    if (mayHaveRegistered) GameModesSelectionAPI();
}

// Returns to the quick race before asking. Otherwise, the screen could stay in tournament mode,
// for example when ConfigureMultiplayerScreen tried to open the panel for a guest.
void GameModesSelections::AskGuestToSignInForTournaments() {
    BackFromTournaments();
    GameManager::instance->FirebaseLogEvent("zen_guest", "mainscreen_tournament", "clicked");
    const Action requestRaces = [this] { GameModesSelectionAPI(); };
    AskGuestToSignIn(this, {.subject = "Tournaments are", .loggedOnSignIn = {"gamemode_tournament", "verify_account"}, .onRegistered = requestRaces});
}

// tIndex is the position in the whole of raceModesEvent, not counted from the first tournament.
// Registering uses the details from the cell, while racing looks up the current ones and does
// nothing if the index is no longer in the list.
void GameModesSelections::OnClick_TournamentRace(bool isRegister, int tIndex, const MultiplayerRaceDetails& rd) {
    if (isRegister) {
        RegisterForTournament(rd, "", NetworkManager::NewRequestId());
        return;
    }
    const bool isValidIndex = tIndex >= 0 && size_t(tIndex) < raceModesEvent.size();
    if (isValidIndex) ChoosePowerups(GameMode::TOURNAMENTS, raceModesEvent[size_t(tIndex)].rd);
}

// The cells of the player's own tournaments pass their details directly, so no index is checked
// here. The unnamed parameter is the entry fee, which isn't needed.
void GameModesSelections::OnClick_RaceButton_Tournaments(bool isRegister, const std::string&, const MultiplayerRaceDetails& rd) {
    if (isRegister) RegisterForTournament(rd, "DONE", NetworkManager::NewRequestId());
    else ChoosePowerups(GameMode::TOURNAMENTS, rd);
}

// Callers create a new requestId for a click, and a retry passes the same one on. This lets
// repeated attempts be recognised as one registration.
void GameModesSelections::RegisterForTournament(const MultiplayerRaceDetails& rd, const std::string& secondButton, const std::string& requestId) {
    ScreensManager::instance->ShowLoading(true);
    NetworkManager& network = *NetworkManager::instance;
    const auto retry = [this, rd, secondButton, requestId] { RegisterForTournament(rd, secondButton, requestId); };
    // After a timeout it is unknown whether the player was registered. The flag makes
    // OnClick_TournamentsPanel request the races again the next time the panel is opened.
    const auto cancel = [this] {
        mayHaveRegistered = true;
        DeviceBack();
    };
    network.RegisterTimeOutErrorCallbacks(this, retry, cancel);

    const FormFields fields{{"event_id", std::to_string(rd.event_id)}, {"mode", std::to_string(rd.mode)}, {"request_id", requestId}};
    const auto onReply = [this, secondButton](const ResponseData* reply) {
        GameModesSelectionAPI(); // requests the races again, to update the cells
        const Value& result = reply->jObject;
        // Stored whatever the response code is, as long as the reply contains it.
        if (result.Has("u_tour")) MainScreen::StoreUpcomingTournament(result["u_tour"]);
        // Only code 1 counts as success. Success shows no message; the player sees it in the
        // updated cells.
        const bool isRegistered = result["response_code"].ToInt() == 1;
        if (!isRegistered) PopupManager::instance->ShowPopup(result["msg"].ToText(), "INFO", "OK", secondButton);
    };
    network.GetApiData(this, "tournaments_register", fields, onReply);
}

// ---- private races ----

// Returns the index, or the last index of the list if the index is too large. The list may have become shorter since the index was stored.
template <class T> static size_t ClampIndex(int index, const std::vector<T>& list) { return list.empty() ? 0 : std::min(size_t(index), list.size() - 1); }

// Limits both indexes to the current lists and writes them back, because
// OnClick_PrivateRace_Start_Create reads the lists with them. With 3 bets and an index of 5, the
// index becomes 2, the increase button is disabled (2 + 1 < 3 is false) and the decrease button is
// enabled.
void GameModesSelections::UpdateRoomSettings() {
    if (privateRacePanel.empty()) return;
    // The first entry describes creating a room, the second one joining a room.
    const std::vector<std::string>& bets = privateRacePanel.front().bet_amt;
    const std::vector<int>& playerCounts = privateRacePanel.front().max_players;
    const size_t betIndex = ClampIndex(betAmt_Index, bets);
    const size_t playerCountIndex = ClampIndex(maxplayers_Index, playerCounts);
    betAmt_Index = int(betIndex);
    maxplayers_Index = int(playerCountIndex);
    // For an empty list the index is 0, which isn't a valid position, so the list is tested too.
    if (betAmountValue_Text && !bets.empty()) betAmountValue_Text->SetText(bets[betIndex]);
    if (maxPlayerValue_Text && !playerCounts.empty()) maxPlayerValue_Text->SetText(std::to_string(playerCounts[playerCountIndex]));

    const auto setEnabled = [](const Ref<CustomButton>& button, bool isEnabled) {
        if (button) button->SetInteractable(isEnabled);
    };
    setEnabled(betAmtIncrease_CustomButton, betIndex + 1 < bets.size());
    setEnabled(betAmtDecrease_CustomButton, betIndex > 0);
    setEnabled(maxPlayerIncrease_CustomButton, playerCountIndex + 1 < playerCounts.size());
    setEnabled(maxPlayerDecrease_CustomButton, playerCountIndex > 0);
}

void GameModesSelections::OnClickCreateRoomBetAmount(bool isIncrease) {
    // Keeps the index from becoming negative: -1 would turn into a huge size_t, and ClampIndex
    // would jump to the last bet. UpdateRoomSettings limits the upper end.
    betAmt_Index = std::max(0, betAmt_Index + (isIncrease ? 1 : -1));
    UpdateRoomSettings();
    // Must follow UpdateRoomSettings, so that the limited index is stored. Show() reads it back.
    GameManager::instance->lastSelectedPotIdInMultiplayer = betAmt_Index; // keeps the choice when the player leaves this screen and returns
}

void GameModesSelections::OnClickCreateRoomMaxPlayers(bool isIncrease) {
    maxplayers_Index = std::max(0, maxplayers_Index + (isIncrease ? 1 : -1));
    UpdateRoomSettings();
}

void GameModesSelections::OnClick_PrivateRace_Start_Create() {
    if (privateRacePanel.empty()) return;
    const PrivateRace& race = privateRacePanel.front();
    // Both lists need at least one entry, because they are indexed below.
    if (race.bet_amt.empty() || race.max_players.empty()) return;
    GameManager::_gameMode = GameMode::PRIVATERACE;
    GameManager::instance->lastSelectedPotIdInMultiplayer = betAmt_Index;
    Preferences::SetInt("mullastid", betAmt_Index);
    constexpr bool hasPowerups = true, isPrivateRaceHost = true;
    // The host's choices must be set before the search for opponents starts.
    MySocketManager::instance->Set_PrivateRace_HostVariables(race.bet_amt[size_t(betAmt_Index)], race.max_players[size_t(maxplayers_Index)], hasPowerups);
    StartMatchmaking(race.rd, isPrivateRaceHost);
    GameManager::instance->FirebaseLogEvent("zen_private_mode", "create_room", "start");
}

// Called by the button and by ConfigurePrivateRace, which first writes the code of an invitation
// into the input field. Without an input field, the code is empty and nobody joins.
void GameModesSelections::OnClick_PrivateRace_Start_Join() {
    std::string roomCode = roomCodeInputField ? roomCodeInputField->Text() : "";
    if (roomCode.empty() && roomCodeInputField) roomCodeInputField->Focus(); // asks the player to enter a code
    if (roomCode.empty() || privateRacePanel.size() < 2) {
        ScreensManager::instance->HideLoading(); // ConfigurePrivateRace may have shown it
        return;
    }
    // A typed "ab12" becomes "AB12". The cast is needed because std::toupper has undefined
    // behaviour for negative char values.
    for (char& character : roomCode) character = char(std::toupper(uint8_t(character)));
    GameManager::_gameMode = GameMode::PRIVATERACE;
    MySocketManager::instance->roomId = roomCode;

    // The backend may leave out the details for joining a room. They are the same as for creating a room, except for the title.
    const PrivateRace& createRoom = privateRacePanel[0];
    PrivateRace& joinRoom = privateRacePanel[1];
    // An event_id of 0 means that the details are missing. joinRoom is a reference, so the
    // completed details stay in the list until the next reply replaces it.
    if (joinRoom.rd.event_id == 0) {
        // The title must be saved before the assignment overwrites it.
        const std::string title = joinRoom.rd.title.empty() ? joinRoom.title : joinRoom.rd.title;
        joinRoom.rd = createRoom.rd;
        joinRoom.rd.title = title;
    }
    StartMatchmaking(joinRoom.rd);
    GameManager::instance->FirebaseLogEvent("zen_private_mode", "join_room", "start");
}

// ---- battle ----

void GameModesSelections::OnClick_RaceButton_BattleMode() {
    const auto car = GameDataManager::instance->selectedCarDetails;
    // Having no selected car is treated like having no weapon.
    if (!car || car->wp_id == int(Weapons::None)) {
        ShowWeaponRequiredMessage("You must equip weapon from Garage to race.");
        return;
    }
    // The shots of this weapon aren't sent to the race server, so they can't hit opponents.
    if (car->wp_id == int(Weapons::WorldDomination)) {
        ShowWeaponRequiredMessage("World domination can't harm racers. Equip another weapon in the garage to race.");
        return;
    }
    // Battle races have a list of their own, which StoreRaces fills only while the battle tab is
    // shown.
    if (battleModeEvent.empty()) {
        ShowAlert("This race is not available right now.");
        return;
    }
    GameManager::_gameMode = GameMode::BATTLERACE;
    StartMatchmaking(battleModeEvent.front().rd);
}

// The player has to choose one of the two buttons, as there is no close button and the back key is
// disabled. GOT IT has an empty action, so only GARAGE does more than close the message.
void GameModesSelections::ShowWeaponRequiredMessage(const std::string& text) {
    const Action onGotIt, onClose;
    const auto onGarage = [this] { OpenGarageForWeapon(); };
    constexpr bool hasCloseButton = false, isBackKeyDisabled = true;
    PopupManager::instance->ShowPopup(this, text, "INFO", "GOT IT", "GARAGE", hasCloseButton, onGotIt, onGarage, onClose, isBackKeyDisabled);
}

void GameModesSelections::OpenGarageForWeapon() {
    // The garage opens the panel that these preferences name.
    constexpr int weaponsPanel = 4;
    Preferences::SetInt("IsAttributeOpened", 0); // 0 means that the panel is open
    Preferences::SetInt("AttriSubIndexPrefs", weaponsPanel);
    // If this screen was opened from the garage, DeviceBack() returns there. Otherwise, the main menu has to open the garage.
    if (ManageScenes::CurrentScene != Scenes::GarageScene)
        ScreensManager::instance->SendMessageToScreen(ScreenName::MainMenu, {ScreenName::Garage_CarSelection});
    // Comes last, because the preferences and the message must be in place before another screen
    // takes over.
    DeviceBack();
}

void GameModesSelections::LockBattleMode() {
    constexpr bool hasCloseButton = false, isBackKeyDisabled = true;
    PopupManager::instance->ShowPopup("BATTLE MODE COMING SOON!", "INFO", "GOT IT", "", hasCloseButton, {}, {}, {}, isBackKeyDisabled);
}

// ---- single-player races ----

void GameModesSelections::OnClick_SinglePlayer_RaceButton(int mode) {
    // The drop-downs are read when this callback runs, not at the click.
    const auto startRace = WhileAlive(this, [this, mode] { StartRaceOnChosenTrack(SinglePlayerMode(mode)); });
    ShowInterstitialAd(startRace);
}

static int ChosenOption(const Ref<DropDown>& list) { return list ? list->Value() : 0; }

// Returns the number of the chosen option. If the player has chosen RANDOM, the result is one of the other options.
static int DrawOptionIfRandom(const Ref<DropDown>& list) {
    // Option 0 is RANDOM. With RANDOM and three slots, optionCount is 4 and the draw gives 1, 2 or
    // 3. A list that has only RANDOM keeps 0, and so does a missing list.
    const int chosenOption = ChosenOption(list);
    const int optionCount = list ? int(list->Options().size()) : 0;
    const bool isRandom = chosenOption == 0 && optionCount > 1;
    return isRandom ? Random::Range(1, optionCount) : chosenOption;
}

// The option numbers serve directly as overrides, so the order in which Created() fills the
// drop-downs matters. They must be set before StartSinglePlayerRace.
void GameModesSelections::StartRaceOnChosenTrack(SinglePlayerMode mode) {
    GameManager& game = *GameManager::instance;
    if (mode == SinglePlayerMode::Training) {
        // Both values are 0 if the player has chosen RANDOM. The backend then chooses the track.
        game.trackIDOverride = ChosenOption(trackId_Training_dd);
        game.trackSlotOverride = ChosenOption(slotId_Training_dd);
    } else {
        // Modes other than training draw the track here, so an override of 0 remains only if the
        // list is missing or has no other option.
        game.trackIDOverride = DrawOptionIfRandom(trackId_freeroam_dd);
        game.trackSlotOverride = DrawOptionIfRandom(slotId_freeroam_dd);
    }
    StartSinglePlayerRace(mode);
}

} // namespace zento
