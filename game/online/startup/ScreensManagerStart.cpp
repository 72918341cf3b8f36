#include "engine/data/Preferences.h"
#include "engine/math/Random.h"
#include "engine/render/Environment.h"
#include "engine/time/Tween.h"
#include "game/core/EventTimer.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/LoggerUtils.h"
#include "game/core/ManageScenes.h"
#include "game/core/audio/MenuSounds.h"
#include "game/core/content/AddressableManager.h"
#include "game/core/ui/AtRest.h"
#include "game/core/ui/CustomButtonNormal.h"
#include "game/core/ui/PopupManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/garage/Garage_CarSelection.h"
#include "game/garage/NewerCar.h"
#include "game/menus/MainScreen.h"
#include "game/multiplayer/MySocketManager.h"
#include "game/online/account/EndAccount.h"
#include "game/online/account/UserSettingsSync.h"
#include "game/online/config/GameConfigSO.h"
#include "game/online/notifications/PushNotificationController.h"
#include "game/online/records/CoinsBalance.h"
#include "game/online/records/GarageRecords.h"
#include "game/online/rest/NetworkManager.h"
#include "game/online/startup/RemoteConfig.h"
#include "game/shop/AdsManager.h"
#include "game/social/CommunityPopup.h"
#include "game/social/FriendsConnectFloatingScript.h"
#include "game/vehicle/appearance/CarMaker.h"
#include "game/world/props/ADPosterManager.h"

#include <charconv>

// The part of ScreensManager that leads from the start of the game to the main menu. Each step calls the next one when it is finished:
//
//   StartLandingScene
//   FetchRemoteConfig              addresses and switches from the backend
//   ContinueWithLogin              opens the login screen if there is no stored login
//   AutoLogin                      checks the stored login
//   OnAfterLoginSuccess            asks for a missing name, and offers the reward for players of the earlier game
//   ProceedAfterLogin              downloads maps; the login screen continues here, too
//   GetDashBoardAPIDataAndProceed  everything that the main menu shows
//   LoadCarInLandingScreen         the player's car behind the menu
//   OnCarLoaded                    opens the main menu, or the screen that a link or push message names
//
// After a race, the landing scene is loaded again. It then starts with the dashboard or with the car.
namespace zento {

namespace {

constexpr int logoutTimeout = 45; // seconds

void Quit() {
    if (GameManager::instance) GameManager::instance->QuitApplication();
}

void ConnectFriends() {
    if (MySocketManager::instance) MySocketManager::instance->Connect_FriendsList_Socket();
}

void ShowPosters() {
    if (ADPosterManager* posters = ADPosterManager::instance) posters->StartRoutine(posters->LandingScreenPoster());
}

// Returns the number at the beginning of a text, or 0 if there is none.
int LeadingNumber(const std::string& text) {
    int number = 0;
    std::from_chars(text.data(), text.data() + text.size(), number);
    return number;
}

void StoreToken(const std::string& token) {
    GameDataManager* data = GameDataManager::instance;
    if (data && !token.empty()) data->playerData->UpdatePlayerDetails(data->EmailId(), token, data->Gid());
}

} // namespace

// ---- start of the landing scene ----

static Action startAfterRelaunch; // set by RelaunchAPI(); replaces the first steps when the landing scene is loaded again

void ScreensManager::StartLandingScene() {
    if (startAfterRelaunch) {
        CallOnce(startAfterRelaunch);
        return;
    }
    const bool comesFromRace = ManageScenes::PreviousScene == Scenes::Game_Play;
    if (!comesFromRace) {
        FetchRemoteConfig();
        return;
    }

    const ScreenName linkedScreen = deepLinkScreen.first;
    if (linkedScreen != ScreenName::None) Toggle_FloaterIcon_ShowHide(true);
    const bool canSkipDashboard =
        linkedScreen == ScreenName::MainMenu || linkedScreen == ScreenName::Garage_CarSelection || linkedScreen == ScreenName::GameModesSelectionScreen;
    if (!canSkipDashboard) {
        GetDashBoardAPIDataAndProceed();
        ShowPosters();
        return;
    }
    if (GameDataManager* data = GameDataManager::instance) {
        data->selectedCarMaker = nullptr;
        data->SendPendingResults(true, {});
    }
    ConnectFriends();
    ShowLoading(false);
    LoadCarInLandingScreen([this] {
        HideLoading();
        OnCarLoaded();
        ShowPosters();
    });
}

void ScreensManager::FetchRemoteConfig() {
    NetworkManager* network = NetworkManager::instance;
    if (!network) {
        LogError("ScreensManager: there is no NetworkManager to ask for the configuration.");
        return;
    }
    ShowLoading(false);
    const Action continueWithLogin = WhileAlive(this, [this] { ContinueWithLogin(); });
    const auto onReply = WhileAlive(this, [continueWithLogin](const ResponseData* reply) { RemoteConfig::Apply(*reply, continueWithLogin); });
    network->RegisterTimeOutErrorCallbacks(
        this, [this] { FetchRemoteConfig(); }, nullptr);
    network->GetRemoteConfigData(onReply);
}

void ScreensManager::ContinueWithLogin() {
    HideLoading();
    const bool hasStoredLogin = GameDataManager::instance && !GameDataManager::instance->Token().empty();
    if (hasStoredLogin) AutoLogin();
    else ShowScreen(ScreenName::LoginScreen);
}

// ---- login ----

void ScreensManager::AutoLogin() {
    NetworkManager* network = NetworkManager::instance;
    if (!network) return;
    ShowLoading(false);
    const auto onReply = [this](const ResponseData* reply) { OnLoginChecked(reply->jObject); };
    network->RegisterTimeOutErrorCallbacks(WhileAlive(this, [this] { AutoLogin(); }), nullptr);
    network->GetApiData(this, "check_logindetails", {}, onReply, {.showQuitOnError = true});
}

void ScreensManager::OnLoginChecked(const Value& reply) {
    HideLoading();
    GameDataManager* data = GameDataManager::instance;
    const std::string message = reply["msg"].ToText();
    data->gameTipsArray.clear();
    ReadRecord(reply["game_tips"], data->gameTipsArray, "game_tips");
    const bool isSuccess = reply["response_code"].ToInt() == 1;
    if (!isSuccess) {
        ShowMessageBox(message, "LOGIN ERROR", "QUIT", Quit);
        return;
    }

    data->playerData->guestUser = reply["g_u"].ToText() == "Y";
    if (GameManager::instance) GameManager::instance->Referral_Bonus = reply["r_bonus"].ToInt();
    const bool isUsedOnOtherDevice = reply["od_login"].ToText() == "Y";
    if (!isUsedOnOtherDevice) {
        OnAfterLoginSuccess(reply);
        return;
    }
    const Action takeOver = WhileAlive(this, [this, reply] { TakeOverLoginFromOtherDevice(reply); });
    const Action logOut = WhileAlive(this, [this] { LogOutAndRestart(); });
    ShowMessageBox(message, "LOGIN ERROR", "CONTINUE", takeOver, "BACK", logOut);
}

void ScreensManager::TakeOverLoginFromOtherDevice(const Value& loginReply) {
    ShowLoading(true);
    GameDataManager::instance->DeleteStoryData(); // The player may have completed more levels on the other device.
    const Action retry = WhileAlive(this, [this, loginReply] { TakeOverLoginFromOtherDevice(loginReply); });
    const auto onReply = [this, loginReply](const ResponseData* reply) {
        StoreToken(reply->jObject["token"].ToText());
        HideLoading();
        OnAfterLoginSuccess(loginReply);
    };
    NetworkManager::instance->RegisterTimeOutErrorCallbacks(retry, nullptr);
    NetworkManager::instance->GetApiData(this, "update_otherdevicelogin", {}, onReply, {.showQuitOnError = true});
}

void ScreensManager::LogOutAndRestart() {
    ShowLoading(true);
    const auto onReply = [this](const ResponseData*) {
        HideLoading();
        RelaunchAPI(true, false);
    };
    NetworkManager::instance->GetApiData(this, "logout", {}, onReply, {.ignoreError = true, .timeOut = logoutTimeout});
}

void ScreensManager::OnAfterLoginSuccess(const Value& reply) {
    constexpr int needsNickname = 1;
    if (reply["l_code"].ToInt() == needsNickname) {
        const auto showNameStep = [this] {
            SendMessageToScreen(ScreenName::LoginScreen, {true});
            ShowScreen(ScreenName::LoginScreen);
            HideLoading();
        };
        ShowLoading(false);
        LoadScreen(ScreenName::LoginScreen, WhileAlive(this, showNameStep));
        return;
    }

    const Value* claim = reply.FindIgnoringCase("dn_claim_pop");
    const std::string claimFlag = claim ? claim->ToText() : "";
    const bool hasEarlierGameReward = claimFlag == "Y" || claimFlag == "y";
    if (!hasEarlierGameReward) {
        ProceedAfterLogin();
        return;
    }
    const Action proceed = WhileAlive(this, [this] {
        GameDataManager::instance->SetAsDunemarrPortedUserPrefs();
        ProceedAfterLogin();
    });
    const bool wasEarlierGamePlayedHere = Preferences::Has("BC"); // Then the login screen has already shown the popup.
    if (wasEarlierGamePlayedHere) proceed();
    else StartRoutine(ShowDunemarrClaimPopup(true, proceed));
}

Routine ScreensManager::ShowDunemarrClaimPopup(bool toCallAPI, Action OnComplete) {
    if (!AddressableManager::instance) co_return;
    const InstanceHandle popupHandle = AddressableManager::instance->InstantiateAsyncHandler("Dunemar_Reward_Claim", &object);
    co_await popupHandle;
    const Ref<SceneObject> popup = popupHandle.Result();
    const auto finish = [popup, OnComplete] {
        if (OnComplete) OnComplete();
        if (popup && AddressableManager::instance) AddressableManager::instance->ReleaseInstance(popup);
    };
    CustomButtonNormal* button = popup ? popup->GetInChildren<CustomButtonNormal>() : nullptr;
    if (!button) { // The popup couldn't be loaded. Don't keep the player waiting.
        finish();
        co_return;
    }

    const auto claim = [toCallAPI, finish, button = Ref(button)] {
        if (!toCallAPI || !NetworkManager::instance) {
            finish();
            return;
        }
        button->SetInteractable(false);
        const auto onReply = [finish](const ResponseData*) { finish(); };
        NetworkManager::instance->RegisterTimeOutErrorCallbacks({}, finish); // After CANCEL, the popup appears again at the next start.
        NetworkManager::instance->GetApiData("dunemarr_claim", {}, onReply);
    };
    button->onClick.Add(this, claim);
}

void ScreensManager::ProceedAfterLogin() {
    ShowLoading(false);
    const Action onMapsDownloaded = WhileAlive(this, [this] {
        const bool isCarOffered = GameDataManager::instance->CheckAndShowLoanOrFreeCar();
        if (!isCarOffered) GetDashBoardAPIDataAndProceed();
    });
    const Action retry = WhileAlive(this, [this] { ProceedAfterLogin(); });
    GameManager::instance->CheckAndPreDownloadAllMaps(onMapsDownloaded, retry);
    Preferences::SetInt("OldAppVersion", GameConfigSO::Instance().appVersionCode);
}

// ---- dashboard: the data of the main menu ----

void ScreensManager::GetDashBoardAPIDataAndProceed(Action customAction) {
    ShowLoading(false);
    LoggerUtils::Log(&object, {"get_dashboarddetails Continue"});
    if (!NetworkManager::instance) return;
    const Action fetchDashboard = WhileAlive(this, [this, customAction] {
        const auto onReply = [this, customAction](const ResponseData* reply) { OnDashboardReceived(reply->jObject, customAction); };
        NetworkManager* network = NetworkManager::instance;
        network->RegisterTimeOutErrorCallbacks(
            this, [this, customAction] { GetDashBoardAPIDataAndProceed(customAction); }, nullptr);
        network->GetApiData(this, "get_dashboarddetails", {}, onReply, {.byPassUTBalance = true, .showQuitOnError = true});
    });
    // Send the results of races first, because the dashboard contains what the player has won in them.
    if (GameDataManager::instance) GameDataManager::instance->SendPendingResults(true, fetchDashboard);
    else fetchDashboard();
    constexpr float fadeSeconds = 2;
    PlayScreenSounds(ScreenName::MainMenu, fadeSeconds);
}

static void StoreProfile(const Value& reply) {
    const auto profile = std::make_shared<ProfileDetails>();
    ReadRecord(reply["profile_details"], *profile, "profile_details");
    CoinsBalance balance;
    ReadRecord(reply["coin_bal"], balance, "coin_bal");
    profile->UpdateBalances(balance);
    GameDataManager::instance->UpdateProfileDetails(profile);
    // If a newer reply has arrived, its balances were in the profile that was just replaced.
    if (NetworkManager::instance->IsOutdated(reply)) NetworkManager::instance->RefreshBalancesInBackground();
}

// Sends the token for push messages to the backend if it doesn't have the token yet.
static void UploadPushToken() {
    PlayerDetails& player = *GameDataManager::instance->playerData;
    const std::string uploadedToken = PushNotificationController::UploadedToken();
    if (player._fcmToken.empty() && !uploadedToken.empty()) player.UpdateFCMToken(uploadedToken);
    if (PushNotificationController::instance) PushNotificationController::instance->UpdateFCMTokenToServer(player._fcmToken);
}

void ScreensManager::OnDashboardReceived(const Value& reply, const Action& customAction) {
    GameDataManager& data = *GameDataManager::instance;
    data.mainMenuRewardsData = {.showPP = reply["iap_premium_pass"].ToBool(), .show_NoAds = reply["iap_no_ads"].ToBool(), .free_coinData = {}};
    ReadRecord(reply["free_coin"], data.mainMenuRewardsData.free_coinData, "free_coin");
    data._apiDataVersion = {};
    ReadRecord(reply["static"], data._apiDataVersion, "static");
    StoreProfile(reply);
    GetUserGameSettings();
    data._alertsData = {};
    ReadRecord(reply["alerts"], data._alertsData, "alerts");
    data.UpdateCarDetails(WriteJson(reply["selected_car"]["car_details"]));
    MainScreen::StoreUpcomingTournament(reply["u_tour"]);

    // A player who started the game through a link skips the tours for new players.
    PlayerDetails& player = *data.playerData;
    const bool hasJustStarted = ManageScenes::PreviousScene == Scenes::Skydashrs_X;
    if (deepLinkScreen.first != ScreenName::None && hasJustStarted) {
        player._isOnBoardingComplete = true;
        player._isGarageOnBoardingComplete = true;
    }
    UploadPushToken();
    const bool areToursComplete = player._isOnBoardingComplete && player._isGarageOnBoardingComplete;
    if (data.adsSettings.enable_ads && areToursComplete && AdsManager::instance) AdsManager::instance->InitializeAdSdk();

    const Value lastSession = customAction ? Value() : reply["last_session"];
    if (!lastSession.IsNull()) player._isOnBoardingComplete = true;
    const bool hasMessage = reply.Has("response_code") && reply["response_code"].ToInt() == 0;
    const std::string message = hasMessage ? reply["msg"].ToText() : "";
    LoadCarInLandingScreen([this, customAction, lastSession, message] {
        HideLoading();
        if (!customAction) {
            OnCarLoaded(lastSession);
            return;
        }
        if (!message.empty()) ShowMessageBox(message, "", "OK");
        customAction();
    });
}

static bool IsSuccess(const ResponseData* reply) { return reply && reply->jObject["response_code"].ToInt(1) == 1; }

// Fetches the settings and the community page if the backend has newer versions. If a request fails, the next dashboard tries again.
void ScreensManager::GetUserGameSettings() {
    GameDataManager* data = GameDataManager::instance;
    if (!data || !data->gameData || !NetworkManager::instance) return;
    UpdateUserGameSettings(); // Send changes that couldn't be sent before.
    const StaticApiDataVersion& savedVersions = data->gameData->staticApiData;
    if (savedVersions.settingsVersion != data->_apiDataVersion.settingsVersion) {
        const auto onSettings = [sentChanges = data->userSettings->sentChanges](const ResponseData* reply) {
            if (IsSuccess(reply)) StoreUserSettings(*reply, sentChanges);
        };
        NetworkManager::instance->GetApiData("get_gamesettings", {}, onSettings, {.ignoreError = true});
    }
    if (savedVersions.communityVersion != data->_apiDataVersion.communityVersion) {
        const auto onCommunityPage = [](const ResponseData* reply) {
            if (IsSuccess(reply)) StoreCommunityPage(reply->jObject);
        };
        NetworkManager::instance->GetApiData("get_communitypage", {}, onCommunityPage, {.ignoreError = true});
    }
}

// ---- the car behind the main menu ----

void ScreensManager::LoadCarInLandingScreen(Action onCarLoaded) {
    GameDataManager* data = GameDataManager::instance;
    if (!data) {
        onCarLoaded();
        return;
    }
    const auto placeCar = [onCarLoaded](SceneObject& car) {
        car.transform.SetPosition({0, 0.5f, 0});
        onCarLoaded();
    };
    const auto onFailed = [this, onCarLoaded](const std::string&, const std::string&) {
        const CarDetails* car = GameDataManager::instance->selectedCarDetails.get();
        const bool needsNewerGame = car && !IsModelSupported(*car);
        if (needsNewerGame) SelectSupportedCar(onCarLoaded);
        else OfferCarLoadRetry(onCarLoaded);
    };
    constexpr int retries = 2;
    constexpr float secondsBetweenRetries = 2;
    const auto maker = std::make_shared<CarMaker>();
    data->selectedCarMaker = maker;
    maker->RegisterGlobalAction("Player");
    maker->SetPremiumUser(data->playerData->isPremiumUser);
    maker->SetCarDetails(data->selectedCarDetails);
    maker->SetRetry(retries, secondsBetweenRetries);
    maker->SetActioOnComplete(WhileAlive(this, placeCar));
    maker->SetActioOnError(WhileAlive(this, onFailed));
    maker->BuildCar();
}

void ScreensManager::OfferCarLoadRetry(const Action& onCarLoaded) {
    HideLoading();
    const Action retry = WhileAlive(this, [this, onCarLoaded] {
        ShowLoading(false);
        LoadCarInLandingScreen(onCarLoaded);
    });
    ShowMessageBox("Your car could not be loaded. Check your Internet connection and try again.", "ALERT", "RETRY", retry, "QUIT", Quit);
}

// Selects another car of the player. On another device with a newer version of the game, the player has selected a car that this version
// can't show.
void ScreensManager::SelectSupportedCar(const Action& onCarLoaded) {
    const FormFields form{{"asset_type", std::to_string(int(AssetType::NonTradableCars))}, {"refresh_garage", "False"}};
    const auto onGarageList = [this, onCarLoaded](const ResponseData* reply) {
        std::vector<OwnedUnits> cars;
        if (reply) ReadRecord(reply->jObject["owned_units"], cars, "get_garagedetails");
        std::erase_if(cars, [](const OwnedUnits& car) { return car.unit_status != CarTypeEnum::Default && car.unit_status != CarTypeEnum::OnLoan; });
        SelectFirstSupportedCar(std::move(cars), onCarLoaded);
    };
    NetworkManager::instance->GetApiData(this, "get_garagedetails", form, onGarageList, {.ignoreError = true});
}

// Tries the cars one after another. The list doesn't contain the models, so each car has to be requested from the backend.
void ScreensManager::SelectFirstSupportedCar(std::vector<OwnedUnits> cars, const Action& onCarLoaded) {
    if (cars.empty()) {
        onCarLoaded(); // The main menu opens without a car.
        RequireSupportedCar();
        return;
    }
    const OwnedUnits firstCar = cars.front();
    cars.erase(cars.begin());
    const FormFields form{{"unit_id", firstCar.unit_id}, {"data_required", "1"}, {"car_type", std::to_string(int(firstCar.car_type))}};
    const auto onCarDetails = [this, remainingCars = std::move(cars), onCarLoaded](const ResponseData* reply) {
        GameDataManager& data = *GameDataManager::instance;
        if (reply && reply->jObject["car_details"].IsObject()) data.UpdateCarDetails(WriteJson(reply->jObject["car_details"]));
        const bool isSupported = data.selectedCarDetails && IsModelSupported(*data.selectedCarDetails);
        if (isSupported) LoadCarInLandingScreen(onCarLoaded);
        else SelectFirstSupportedCar(remainingCars, onCarLoaded);
    };
    NetworkManager::instance->GetApiData(this, "set_lastselectedcar", form, onCarDetails, {.ignoreError = true});
}

void ScreensManager::RotateLandingScreenSkyBox() {
    if (!Environment::running.All().empty()) Environment::running.All().back()->settings._Rotation = Random::Range(0.0f, 360.0f);
}

// ---- the main menu, and links to other screens ----

void ScreensManager::OnCarLoaded(const Value& lastSession) {
    std::optional<GameMode>& modeFromMessage = PushNotificationController::gameModeFromMessage;
    if (modeFromMessage) GameManager::_gameMode = *modeFromMessage;
    modeFromMessage.reset();

    InitialShowToggle_FloaterIcon(true);
    Toggle_FloaterIcon_ShowHide(true);
    ShowScreen(ScreenName::MainMenu);
    ConnectFriends();
    if (!lastSession.IsNull()) ShowLastSessionContinuePopup(lastSession);

    GameManager* game = GameManager::instance;
    if (game) game->InitializeReviewInfo();
    const bool isOnboarded = GameDataManager::instance && GameDataManager::instance->playerData->_isOnBoardingComplete;
    const bool hasReferral = game && !game->dynamicReferrals.empty();
    if (hasReferral && isOnboarded && CanOpenScreenNow()) {
        const auto [screen, code] = game->dynamicReferrals.front();
        DeepLinkToScreen(screen, code);
    } else if (deepLinkScreen.first != ScreenName::None && isOnboarded) {
        const auto [screen, code] = deepLinkScreen;
        DeepLinkToScreen(screen, code);
    } else {
        PlayScreenSounds(ScreenName::MainMenu);
    }
}

void ScreensManager::DeepLinkToScreen(ScreenName screen, const std::string& code) {
    std::string nameInLowerCase = NameOf(screen);
    for (char& character : nameInLowerCase) character = char(std::tolower(uint8_t(character)));
    if (GameManager::instance) GameManager::instance->FirebaseLogEvent("zen_deeplink", "screename", nameInLowerCase);
    switch (screen) {
    case ScreenName::Garage_MapSelection: break; // The game has no such screen.
    case ScreenName::Garage_CarSelection:
        if (auto* menu = GetScreen<MainScreen>(ScreenName::MainMenu)) menu->OpenGarage();
        break;
    case ScreenName::PrivateRaceScreen:
        GameManager::_gameMode = GameMode::PRIVATERACE;
        ShowScreen(CanOpen(ScreenName::GameModesSelectionScreen) ? ScreenName::GameModesSelectionScreen : screen);
        break;
    case ScreenName::ShopScreen: {
        const auto showTab = [this, tab = LeadingNumber(code)] {
            SendMessageToScreen(ScreenName::ShopScreen, {tab});
            ShowScreen(ScreenName::ShopScreen);
        };
        LoadScreen(screen, WhileAlive(this, showTab));
        break;
    }
    case ScreenName::FriendsScreen:
        if (friendsConnectFloaterIconScript) friendsConnectFloaterIconScript->OnClick_FriendsScreenButton(LeadingNumber(code));
        break;
    default: ShowScreen(screen);
    }
    deepLinkScreen = {};
}

void ScreensManager::DeepLinkWhenAppIsOpen(ScreenName screen) { DeepLinkToScreen(screen, {}); }

// Asks the player to return to a race that is still running.
void ScreensManager::ShowLastSessionContinuePopup(const Value& last_session, Action) {
    const std::string roomId = last_session["r_id"].ToText();
    if (MySocketManager::HasRaceEnded(roomId)) return; // The connection was lost before the race server learned of the end.
    deepLinkScreen = {};                               // The screen with the game modes would ask the same question again.
    const auto rejoin = [last_session, roomId] {
        // Drop an invitation to this same race. It would lead nowhere after the race.
        if (GameManager* game = GameManager::instance) std::erase(game->dynamicReferrals, std::pair(ScreenName::PrivateRaceScreen, roomId));
        MultiplayerRaceDetails race;
        ReadRecord(last_session["rd"], race, "last_session");
        if (MySocketManager::instance) MySocketManager::instance->ContinueRace(race);
    };
    ShowMessageBox("Last race is still active. Please continue the race", "ALERT", "CONTINUE", rejoin);
}

// ---- restart without closing the game ----

void ScreensManager::RelaunchAPI(bool clearData, bool triggerRemoteConfig) {
    if (PopupManager::instance) PopupManager::instance->DismissAll();
    const Action relaunch = WhileAlive(this, [this, clearData, triggerRemoteConfig] { Relaunch(clearData, triggerRemoteConfig); });
    auto* garage = GetScreen<Garage_CarSelection>(ScreenName::Garage_CarSelection);
    const bool isInGarage = ManageScenes::CurrentScene == Scenes::GarageScene && garage;
    if (isInGarage) garage->OnBackUnloadSceneAndContinue(relaunch);
    else relaunch();
}

// Closes all screens and loads the landing scene again. If `clearData` is true, the player is logged out.
void ScreensManager::Relaunch(bool clearData, bool triggerRemoteConfig) {
    CloseScreensTill(ScreenName::None, true);
    const bool isInRace = ManageScenes::CurrentScene == Scenes::Game_Play;
    const bool needsRemoteConfig = triggerRemoteConfig || isInRace;
    startAfterRelaunch = [clearData, needsRemoteConfig] {
        EndAccountSession(clearData);
        if (needsRemoteConfig) {
            instance->FetchRemoteConfig();
            return;
        }
        ShowPosters();
        instance->ContinueWithLogin();
    };
    if (isInRace && GameManager::instance) {
        GameManager::instance->ExitFromGameScene();
        return;
    }
    ShowLoading(false);
    ManageScenes::LoadScene(Scenes::Skydashrs_X);
}

} // namespace zento
