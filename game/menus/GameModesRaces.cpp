// From the choice of a mode to its race.
#include "engine/data/Preferences.h"
#include "engine/math/Random.h"
#include "engine/ui/DropDown.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Label.h"
#include "engine/ui/UiRect.h"
#include "game/combat/WeaponHandler.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/ManageScenes.h"
#include "game/core/ui/CustomButton.h"
#include "game/core/ui/PopupManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/economy/AdsManager.h"
#include "game/menus/GameModesSelections.h"
#include "game/menus/GuestGate.h"
#include "game/menus/MainScreen.h"
#include "game/multiplayer/MySocketManager.h"
#include "game/online/rest/NetworkManager.h"
#include "game/race/SinglePlayerStart.h"

namespace zento {

static void Tell(const std::string& message, const std::string& title, const std::string& button = "OK") {
    PopupManager::instance->ShowPopup(message, title, button);
}

// ---- quick race, elimination ----

void GameModesSelections::OnClick_MultiplayerRace(int mode) {
    const size_t event = GameMode(mode) == GameMode::QUICKRACE ? 0 : 1;
    if (event >= raceModesEvent.size()) return Tell("This race is not available right now.", "ALERT");
    ShowInterstitialAd(WhileAlive(this, Action([this, mode, rd = raceModesEvent[event].rd] { ChoosePowerups(GameMode(mode), rd); })));
}

void GameModesSelections::ChoosePowerups(GameMode mode, const MultiplayerRaceDetails& rd) {
    constexpr ScreenName cards = ScreenName::PowerupSelectionScreen;
    ScreensManager::instance->CheckAndLoadScreen(cards, WhileAlive(this, Action([this, mode, rd] {
                                                                       EnablePowerupSelectionScreen(true);
                                                                       ScreensManager::instance->ShowScreen(cards, {rd, powerupsInventoryCount, mode});
                                                                   })));
}

// ---- tournaments ----

void GameModesSelections::OnClick_TournamentsPanel() {
    if (IsGuest()) return AskGuestToSignIn();
    if (raceModesEvent.size() <= 2) return Tell("No Tournaments available right now", "ALERT");
    index = int(GameMode::TOURNAMENTS);
    GameManager::_gameMode = GameMode::TOURNAMENTS;
    EnableGameModesPanel(GameMode::TOURNAMENTS);
    if (gamemodesBase) gamemodesBase->SetActive(false);
    if (tournamentsPanel) tournamentsPanel->SetActive(true);
    _backAction = [this] { BackFromTournaments(); };
    if (mayHaveRegistered) GameModesSelectionAPI();
}

void GameModesSelections::AskGuestToSignIn() {
    BackFromTournaments();
    GameManager::instance->FirebaseLogEvent("zen_guest", "mainscreen_tournament", "clicked");
    ShowGuestGate(
        this, {.subject = "Tournaments are", .onSignIn = {"gamemode_tournament", "verify_account"}, .afterRegistration = [this] { GameModesSelectionAPI(); }});
}

void GameModesSelections::OnClick_TournamentRace(bool isRegister, int tIndex, const MultiplayerRaceDetails& rd) {
    if (isRegister) return Register(rd, "", NetworkManager::NewRequestId());
    if (tIndex < 0 || size_t(tIndex) >= raceModesEvent.size()) return;
    ChoosePowerups(GameMode::TOURNAMENTS, raceModesEvent[size_t(tIndex)].rd);
}

void GameModesSelections::OnClick_RaceButton_Tournaments(bool isRegister, const std::string&, const MultiplayerRaceDetails& rd) {
    if (isRegister) return Register(rd, "DONE", NetworkManager::NewRequestId());
    ChoosePowerups(GameMode::TOURNAMENTS, rd);
}

void GameModesSelections::Register(const MultiplayerRaceDetails& rd, const std::string& secondButton, const std::string& requestId) {
    ScreensManager::instance->ShowLoading(true);
    NetworkManager& network = *NetworkManager::instance;
    network.RegisterTimeOutErrorCallbacks(
        this, [=, this] { Register(rd, secondButton, requestId); },
        [this] {
            mayHaveRegistered = true;
            DeviceBack();
        });
    const FormFields fields{{"event_id", std::to_string(rd.event_id)}, {"mode", std::to_string(rd.mode)}, {"request_id", requestId}};
    network.GetApiData(this, "tournaments_register", fields, [this, secondButton](const ResponseData* reply) {
        GameModesSelectionAPI();
        if (reply->jObject.Has("u_tour")) MainScreen::StoreUpcomingTournament(reply->jObject["u_tour"]);
        if (reply->jObject["response_code"].ToInt() != 1) PopupManager::instance->ShowPopup(reply->jObject["msg"].ToText(), "INFO", "OK", secondButton);
    });
}

// ---- a private room ----

// The place in a list that may have become shorter.
template <class T> static size_t PlaceIn(const std::vector<T>& list, int place) { return list.empty() ? 0 : std::min(size_t(place), list.size() - 1); }

void GameModesSelections::ShowSteppers() {
    if (privateRacePanel.empty()) return;
    const auto& [title, info, bets, players, rd] = privateRacePanel.front();
    betAmt_Index = int(PlaceIn(bets, betAmt_Index));
    maxplayers_Index = int(PlaceIn(players, maxplayers_Index));
    if (betAmountValue_Text && !bets.empty()) betAmountValue_Text->SetText(bets[size_t(betAmt_Index)]);
    if (maxPlayerValue_Text && !players.empty()) maxPlayerValue_Text->SetText(std::to_string(players[size_t(maxplayers_Index)]));
    const auto enable = [](const Ref<CustomButton>& button, bool isEnabled) {
        if (button) button->SetInteractable(isEnabled);
    };
    enable(betAmtIncrease_CustomButton, size_t(betAmt_Index) + 1 < bets.size());
    enable(betAmtDecrease_CustomButton, betAmt_Index > 0);
    enable(maxPlayerIncrease_CustomButton, size_t(maxplayers_Index) + 1 < players.size());
    enable(maxPlayerDecrease_CustomButton, maxplayers_Index > 0);
}

void GameModesSelections::OnClickCreateRoomBetAmount(bool isIncrease) {
    betAmt_Index = std::max(0, betAmt_Index + (isIncrease ? 1 : -1));
    ShowSteppers();
}
void GameModesSelections::OnClickCreateRoomMaxPlayers(bool isIncrease) {
    maxplayers_Index = std::max(0, maxplayers_Index + (isIncrease ? 1 : -1));
    ShowSteppers();
}

void GameModesSelections::OnClick_PrivateRace_Start_Create() {
    if (privateRacePanel.empty()) return;
    const PrivateRace& offer = privateRacePanel.front();
    if (offer.bet_amt.empty() || offer.max_players.empty()) return;
    GameManager::_gameMode = GameMode::PRIVATERACE;
    Preferences::SetInt("mullastid", GameManager::instance->lastSelectedPotIdInMultiplayer = betAmt_Index);
    MySocketManager::instance->Set_PrivateRace_HostVariables(offer.bet_amt[size_t(betAmt_Index)], offer.max_players[size_t(maxplayers_Index)], true);
    MySocketManager::instance->StartMultiplayerRace(offer.rd, false, true);
    GameManager::instance->FirebaseLogEvent("zen_private_mode", "create_room", "start");
}

void GameModesSelections::OnClick_PrivateRace_Start_Join() {
    std::string code = roomCodeInputField ? roomCodeInputField->Text() : "";
    if (code.empty() && roomCodeInputField) roomCodeInputField->Focus();                             // that is what is missing
    if (code.empty() || privateRacePanel.size() < 2) return ScreensManager::instance->HideLoading(); // a link may have shown it
    for (char& character : code) character = char(std::toupper(uint8_t(character)));
    GameManager::_gameMode = GameMode::PRIVATERACE;
    MySocketManager::instance->roomId = code;

    // The offer may leave out how to get there, which is as for a host.
    MultiplayerRaceDetails& rd = privateRacePanel[1].rd;
    if (rd.event_id == 0) {
        const std::string title = rd.title.empty() ? privateRacePanel[1].title : rd.title;
        rd = privateRacePanel[0].rd;
        rd.title = title;
    }
    MySocketManager::instance->StartMultiplayerRace(rd, false, false);
    GameManager::instance->FirebaseLogEvent("zen_private_mode", "join_room", "start");
}

// ---- battle ----

void GameModesSelections::OnClick_RaceButton_BattleMode() {
    const auto car = GameDataManager::instance->selectedCarDetails;
    const bool isHarmless = car && car->wp_id == int(Weapons::WorldDomination); // its shots stay on this device
    if (!car || car->wp_id == 0 || isHarmless)
        return PopupManager::instance->ShowPopup(
            this, isHarmless ? "World domination can't harm racers. Equip another weapon in the garage to race." : "You must equip weapon from Garage to race.",
            "INFO", "GOT IT", "GARAGE", false, {}, [this] { OpenGarageForWeapon(); }, {}, true);
    if (battleModeEvent.empty()) return Tell("This race is not available right now.", "ALERT");
    GameManager::_gameMode = GameMode::BATTLERACE;
    MySocketManager::instance->StartMultiplayerRace(battleModeEvent.front().rd, false, false);
}

void GameModesSelections::OpenGarageForWeapon() {
    constexpr int weapons = 4;
    Preferences::SetInt("IsAttributeOpened", 0);
    Preferences::SetInt("AttriSubIndexPrefs", weapons);
    if (ManageScenes::CurrentScene != Scenes::GarageScene)
        ScreensManager::instance->SendMessageToScreen(ScreenName::MainMenu, {ScreenName::Garage_CarSelection});
    DeviceBack();
}

void GameModesSelections::LockBattleMode() { PopupManager::instance->ShowPopup("BATTLE MODE COMING SOON!", "INFO", "GOT IT", "", false, {}, {}, {}, true); }

// ---- alone ----

void GameModesSelections::OnClick_SinglePlayer_RaceButton(int mode) {
    ShowInterstitialAd(WhileAlive(this, Action([this, mode] {
                                      const bool isTraining = SinglePlayerMode(mode) == SinglePlayerMode::Training;
                                      const auto chosen = [](const Ref<DropDown>& list) { return list ? list->Value() : 0; };
                                      // Training goes from track to track by itself; who roams without a choice is taken anywhere.
                                      const auto drawn = [chosen](const Ref<DropDown>& list) {
                                          const int count = list ? int(list->Options().size()) : 0;
                                          return chosen(list) == 0 && count > 1 ? Random::Range(1, count) : chosen(list);
                                      };
                                      GameManager& game = *GameManager::instance;
                                      game.trackIDOverride = isTraining ? chosen(trackId_Training_dd) : drawn(trackId_freeroam_dd);
                                      game.trackSlotOverride = isTraining ? chosen(slotId_Training_dd) : drawn(slotId_freeroam_dd);
                                      StartSinglePlayerRace(SinglePlayerMode(mode));
                                  })));
}

} // namespace zento
