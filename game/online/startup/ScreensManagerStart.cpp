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
#include "game/economy/ADPosterManager.h"
#include "game/economy/AdsManager.h"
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
#include "game/social/CommunityPopup.h"
#include "game/social/FriendsConnectFloatingScript.h"
#include "game/vehicle/CarMaker.h"

#include <charconv>

// From the first frame of the landing scene to the main menu:
//
//   StartLandingScene -> FetchRemoteConfig -> login screen, or AutoLogin -> OnAfterLoginSuccess -> ProceedAfterLogin
//   -> GetDashBoardAPIDataAndProceed -> LoadCarInLandingScreen -> OnCarLoaded
namespace zento {

namespace {

constexpr int slowCall = 45; // seconds

void Quit() {
    if (GameManager::instance) GameManager::instance->QuitApplication();
}

void ConnectFriends() {
    if (MySocketManager::instance) MySocketManager::instance->Connect_FriendsList_Socket();
}

void ShowPosters() {
    if (ADPosterManager* posters = ADPosterManager::instance) posters->StartRoutine(posters->LandingScreenPoster());
}

int NumberIn(const std::string& text) {
    int number = 0;
    std::from_chars(text.data(), text.data() + text.size(), number);
    return number;
}

void StoreToken(const std::string& token) {
    GameDataManager* data = GameDataManager::instance;
    if (data && !token.empty()) data->playerData->UpdatePlayerDetails(data->EmailId(), token, data->Gid());
}

} // namespace

// ---- the scene begins ----

static Action startAnew; // what the next landing scene begins with when the account ends

void ScreensManager::StartLandingScene() {
    if (startAnew) return CallOnce(startAnew);
    if (ManageScenes::PreviousScene != Scenes::Game_Play) return FetchRemoteConfig();
    const ScreenName link = deepLinkScreen.first;
    if (link != ScreenName::None) Toggle_FloaterIcon_ShowHide(true);
    if (link == ScreenName::MainMenu || link == ScreenName::Garage_CarSelection || link == ScreenName::GameModesSelectionScreen) {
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
    } else {
        GetDashBoardAPIDataAndProceed();
        ShowPosters();
    }
}

void ScreensManager::FetchRemoteConfig() {
    NetworkManager* network = NetworkManager::instance;
    if (!network) return LogError("ScreensManager: there is no NetworkManager to ask for the configuration.");
    ShowLoading(false);
    network->RegisterTimeOutErrorCallbacks(WhileAlive(this, [this] { FetchRemoteConfig(); }), nullptr);
    network->GetRemoteConfigData(
        WhileAlive(this, [this](const ResponseData* reply) { RemoteConfig::Apply(*reply, WhileAlive(this, [this] { ContinueWithLogin(); })); }));
}

void ScreensManager::ContinueWithLogin() {
    HideLoading();
    if (GameDataManager::instance && !GameDataManager::instance->Token().empty()) return AutoLogin();
    ShowScreen(ScreenName::LoginScreen);
}

// ---- login ----

void ScreensManager::AutoLogin() {
    NetworkManager* network = NetworkManager::instance;
    if (!network) return;
    ShowLoading(false);
    network->RegisterTimeOutErrorCallbacks(WhileAlive(this, [this] { AutoLogin(); }), Quit);
    network->GetApiData("check_logindetails", {}, WhileAlive(this, [this](const ResponseData* reply) { OnLoginChecked(reply->jObject); }));
}

void ScreensManager::OnLoginChecked(const Value& reply) {
    HideLoading();
    GameDataManager* data = GameDataManager::instance;
    const std::string message = reply["msg"].ToText();
    data->gameTipsArray.clear();
    ReadRecord(reply["game_tips"], data->gameTipsArray, "game_tips");
    if (reply["response_code"].ToInt() != 1) return ShowMessageBox(message, "LOGIN ERROR", "QUIT", Quit);
    data->playerData->guestUser = reply["g_u"].ToText() == "Y";
    if (GameManager::instance) GameManager::instance->Referral_Bonus = reply["r_bonus"].ToInt();
    if (reply["od_login"].ToText() != "Y") return OnAfterLoginSuccess(reply);
    const Action takeOver = WhileAlive(this, [this, reply] { TakeOverLoginFromOtherDevice(reply); });
    ShowMessageBox(message, "LOGIN ERROR", "CONTINUE", takeOver, "BACK", WhileAlive(this, [this] { LogOutAndRestart(); }));
}

void ScreensManager::TakeOverLoginFromOtherDevice(const Value& loginReply) {
    ShowLoading(true);
    GameDataManager::instance->DeleteStoryData(); // the other device may have gone further
    NetworkManager::instance->RegisterTimeOutErrorCallbacks(WhileAlive(this, [this, loginReply] { TakeOverLoginFromOtherDevice(loginReply); }), Quit);
    NetworkManager::instance->GetApiData("update_otherdevicelogin", {}, WhileAlive(this, [this, loginReply](const ResponseData* reply) {
                                             StoreToken(reply->jObject["token"].ToText());
                                             HideLoading();
                                             OnAfterLoginSuccess(loginReply);
                                         }));
}

void ScreensManager::LogOutAndRestart() {
    ShowLoading(true);
    NetworkManager::Options options{.ignoreError = true};
    options.timeOut = slowCall;
    NetworkManager::instance->GetApiData("logout", {},
                                         WhileAlive(this,
                                                    [this](const ResponseData*) {
                                                        HideLoading();
                                                        RelaunchAPI(true, false);
                                                    }),
                                         options);
}

void ScreensManager::OnAfterLoginSuccess(const Value& reply) {
    constexpr int needsNickname = 1;
    if (reply["l_code"].ToInt() == needsNickname) {
        ShowLoading(false);
        LoadScreen(ScreenName::LoginScreen, WhileAlive(this, [this] {
                       SendMessageToScreen(ScreenName::LoginScreen, {true});
                       ShowScreen(ScreenName::LoginScreen);
                       HideLoading();
                   }));
        return;
    }
    const Value* claim = reply.FindIgnoringCase("dn_claim_pop");
    const std::string answer = claim ? claim->ToText() : "";
    if (answer != "Y" && answer != "y") return ProceedAfterLogin();
    const auto proceed = WhileAlive(this, [this] {
        GameDataManager::instance->SetAsDunemarrPortedUserPrefs();
        ProceedAfterLogin();
    });
    if (Preferences::Has("BC")) proceed(); // the earlier game's coins
    else StartRoutine(ShowDunemarrClaimPopup(true, proceed));
}

Routine ScreensManager::ShowDunemarrClaimPopup(bool toCallAPI, Action OnComplete) {
    if (!AddressableManager::instance) co_return;
    const InstanceHandle popup = AddressableManager::instance->InstantiateAsyncHandler("Dunemar_Reward_Claim", &object);
    co_await popup;
    const Ref<SceneObject> shown = popup.Result();
    CustomButtonNormal* button = shown ? shown->GetInChildren<CustomButtonNormal>() : nullptr;
    const auto finish = [shown, OnComplete] {
        if (OnComplete) OnComplete();
        if (shown && AddressableManager::instance) AddressableManager::instance->ReleaseInstance(shown);
    };
    if (!button) { // the player must not be held up by what cannot be shown
        finish();
        co_return;
    }
    button->onClick.Add(this, [toCallAPI, finish, button = Ref(button)] {
        if (!toCallAPI || !NetworkManager::instance) return finish();
        button->SetInteractable(false);
        NetworkManager::instance->RegisterTimeOutErrorCallbacks({}, finish); // it is offered again with the next start
        NetworkManager::instance->GetApiData("dunemarr_claim", {}, [finish](const ResponseData*) { finish(); });
    });
}

void ScreensManager::ProceedAfterLogin() {
    ShowLoading(false);
    GameManager::instance->CheckAndPreDownloadAllMaps(WhileAlive(this,
                                                                 [this] {
                                                                     if (!GameDataManager::instance->CheckAndShowLoanOrFreeCar())
                                                                         GetDashBoardAPIDataAndProceed();
                                                                 }),
                                                      WhileAlive(this, [this] { ProceedAfterLogin(); }));
    Preferences::SetInt("OldAppVersion", GameConfigSO::Instance().appVersionCode);
}

// ---- dashboard ----

void ScreensManager::GetDashBoardAPIDataAndProceed(Action customAction) {
    ShowLoading(false);
    LoggerUtils::Log(&object, {"get_dashboarddetails Continue"});
    if (!NetworkManager::instance) return;
    const Action fetch = WhileAlive(this, [this, customAction] {
        NetworkManager* network = NetworkManager::instance;
        network->RegisterTimeOutErrorCallbacks(WhileAlive(this, [this, customAction] { GetDashBoardAPIDataAndProceed(customAction); }), nullptr);
        NetworkManager::Options options{.byPassUTBalance = true};
        options.showQuitOnError = true;
        network->GetApiData("get_dashboarddetails", {},
                            WhileAlive(this, [this, customAction](const ResponseData* reply) { OnDashboardReceived(reply->jObject, customAction); }), options);
    });
    if (GameDataManager::instance) GameDataManager::instance->SendPendingResults(true, fetch); // the dashboard tells what they have won
    else fetch();
    constexpr float fadeSeconds = 2;
    PlayScreenSounds(ScreenName::MainMenu, fadeSeconds);
}

static void KeepProfile(const Value& reply) {
    const auto profile = std::make_shared<ProfileDetails>();
    ReadRecord(reply["profile_details"], *profile, "profile_details");
    CoinsBalance balance;
    ReadRecord(reply["coin_bal"], balance, "coin_bal");
    profile->UpdateBalances(balance);
    GameDataManager::instance->UpdateProfileDetails(profile);
    if (NetworkManager::instance->IsOutdated(reply)) NetworkManager::instance->RefreshBalancesInBackground(); // newer ones went with the old profile
}

static void SendPushToken() {
    PlayerDetails& player = *GameDataManager::instance->playerData;
    const std::string uploaded = PushNotificationController::UploadedToken();
    if (player._fcmToken.empty() && !uploaded.empty()) player.UpdateFCMToken(uploaded);
    if (PushNotificationController::instance) PushNotificationController::instance->UpdateFCMTokenToServer(player._fcmToken);
}

void ScreensManager::OnDashboardReceived(const Value& reply, const Action& customAction) {
    GameDataManager& data = *GameDataManager::instance;
    data.mainMenuRewardsData = {reply["iap_premium_pass"].ToBool(), reply["iap_no_ads"].ToBool(), {}};
    ReadRecord(reply["free_coin"], data.mainMenuRewardsData.free_coinData, "free_coin");
    data._apiDataVersion = {};
    ReadRecord(reply["static"], data._apiDataVersion, "static");
    KeepProfile(reply);
    GetUserGameSettings();
    data._alertsData = {};
    ReadRecord(reply["alerts"], data._alertsData, "alerts");
    data.UpdateCarDetails(WriteJson(reply["selected_car"]["car_details"]));
    MainScreen::StoreUpcomingTournament(reply["u_tour"]);

    PlayerDetails& player = *data.playerData;
    const bool hasJustStarted = ManageScenes::PreviousScene == Scenes::Skydashrs_X;
    if (deepLinkScreen.first != ScreenName::None && hasJustStarted) player._isOnBoardingComplete = player._isGarageOnBoardingComplete = true;
    SendPushToken();
    if (data.adsSettings.enable_ads && player._isOnBoardingComplete && player._isGarageOnBoardingComplete && AdsManager::instance)
        AdsManager::instance->InitializeAdSdk();

    const Value lastSession = customAction ? Value() : reply["last_session"];
    if (!lastSession.IsNull()) player._isOnBoardingComplete = true;
    const bool hasMessage = reply.Has("response_code") && reply["response_code"].ToInt() == 0;
    LoadCarInLandingScreen([this, customAction, lastSession, message = hasMessage ? reply["msg"].ToText() : ""] {
        HideLoading();
        if (customAction) {
            if (!message.empty()) ShowMessageBox(message, "", "OK");
            customAction();
            return;
        }
        OnCarLoaded(lastSession);
    });
}

static bool HasAnswer(const ResponseData* reply) { return reply && reply->jObject["response_code"].ToInt(1) == 1; }

// Nobody waits for these texts: what fails is fetched with the next dashboard.
void ScreensManager::GetUserGameSettings() {
    GameDataManager* data = GameDataManager::instance;
    if (!data || !data->gameData || !NetworkManager::instance) return;
    UpdateUserGameSettings(); // what could not be sent before
    const StaticApiDataVersion& saved = data->gameData->staticApiData;
    if (saved.settingsVersion != data->_apiDataVersion.settingsVersion)
        NetworkManager::instance->GetApiData("get_gamesettings", {},
                                             [sentChanges = data->userSettings->sentChanges](const ResponseData* reply) {
                                                 if (HasAnswer(reply)) StoreUserSettings(*reply, sentChanges);
                                             },
                                             {.ignoreError = true});
    if (saved.communityVersion != data->_apiDataVersion.communityVersion)
        NetworkManager::instance->GetApiData("get_communitypage", {},
                                             [](const ResponseData* reply) {
                                                 if (HasAnswer(reply)) StoreCommunityPage(reply->jObject);
                                             },
                                             {.ignoreError = true});
}

// ---- the car on the podium, and the main menu ----

void ScreensManager::LoadCarInLandingScreen(Action onCarLoaded) {
    GameDataManager* data = GameDataManager::instance;
    if (!data) return onCarLoaded(); // the scene's own car stays
    constexpr int attempts = 2;
    constexpr float secondsBetween = 2;
    const auto maker = data->selectedCarMaker = std::make_shared<CarMaker>();
    maker->RegisterGlobalAction("Player");
    maker->SetPremiumUser(data->playerData->isPremiumUser);
    maker->SetCarDetails(data->selectedCarDetails);
    maker->SetRetry(attempts, secondsBetween);
    maker->SetActioOnComplete(WhileAlive(this, [onCarLoaded](SceneObject& car) {
        car.transform.SetPosition({0, 0.5f, 0});
        onCarLoaded();
    }));
    maker->SetActioOnError(WhileAlive(this, [this, onCarLoaded](const std::string&, const std::string&) {
        const CarDetails* car = GameDataManager::instance->selectedCarDetails.get();
        if (car && !IsModelSupported(*car)) SelectSupportedCar(onCarLoaded);
        else OfferCarLoadRetry(onCarLoaded);
    }));
    maker->BuildCar();
}

void ScreensManager::OfferCarLoadRetry(const Action& onCarLoaded) {
    HideLoading();
    const auto again = WhileAlive(this, [this, onCarLoaded] {
        ShowLoading(false);
        LoadCarInLandingScreen(onCarLoaded);
    });
    ShowMessageBox("Your car could not be loaded. Check your Internet connection and try again.", "ALERT", "RETRY", again, "QUIT", Quit);
}

// Who has won a newer car on another device still gets into the game here, with one of his others.
void ScreensManager::SelectSupportedCar(const Action& onCarLoaded) {
    const FormFields form{{"asset_type", std::to_string(int(AssetType::NonTradableCars))}, {"refresh_garage", "False"}};
    const auto onList = [this, onCarLoaded](const ResponseData* reply) {
        std::vector<OwnedUnits> cars;
        if (reply) ReadRecord(reply->jObject["owned_units"], cars, "get_garagedetails");
        std::erase_if(cars, [](const OwnedUnits& car) { return car.unit_status != CarTypeEnum::Default && car.unit_status != CarTypeEnum::OnLoan; });
        SelectFirstSupportedCar(std::move(cars), onCarLoaded);
    };
    NetworkManager::instance->GetApiData(this, "get_garagedetails", form, onList, {.ignoreError = true});
}

void ScreensManager::SelectFirstSupportedCar(std::vector<OwnedUnits> cars, const Action& onCarLoaded) {
    if (cars.empty()) {
        onCarLoaded(); // the podium stays empty
        RequireSupportedCar();
        return;
    }
    const OwnedUnits next = cars.front();
    cars.erase(cars.begin());
    const FormFields form{{"unit_id", next.unit_id}, {"data_required", "1"}, {"car_type", std::to_string(int(next.car_type))}};
    const auto onCar = [this, cars = std::move(cars), onCarLoaded](const ResponseData* reply) {
        GameDataManager& data = *GameDataManager::instance;
        if (reply && reply->jObject["car_details"].IsObject()) data.UpdateCarDetails(WriteJson(reply->jObject["car_details"]));
        if (data.selectedCarDetails && IsModelSupported(*data.selectedCarDetails)) LoadCarInLandingScreen(onCarLoaded);
        else SelectFirstSupportedCar(cars, onCarLoaded);
    };
    NetworkManager::instance->GetApiData(this, "set_lastselectedcar", form, onCar, {.ignoreError = true});
}

void ScreensManager::RotateLandingScreenSkyBox() {
    if (!Environment::running.All().empty()) Environment::running.All().back()->settings._Rotation = Random::Range(0.0f, 360.0f);
}

void ScreensManager::OnCarLoaded(const Value& lastSession) {
    if (const auto mode = std::exchange(PushNotificationController::gameModeFromMessage, {})) GameManager::_gameMode = *mode;
    InitialShowToggle_FloaterIcon(true);
    Toggle_FloaterIcon_ShowHide(true);
    ShowScreen(ScreenName::MainMenu);
    ConnectFriends();
    if (!lastSession.IsNull()) ShowLastSessionContinuePopup(lastSession); // links wait for the answer

    GameManager* game = GameManager::instance;
    if (game) game->InitializeReviewInfo();
    const bool isOnboarded = GameDataManager::instance && GameDataManager::instance->playerData->_isOnBoardingComplete;
    if (game && !game->dynamicReferrals.empty() && isOnboarded && CanOpenScreenNow()) {
        const auto [screen, code] = game->dynamicReferrals.front();
        DeepLinkToScreen(screen, code);
    } else if (deepLinkScreen.first != ScreenName::None && isOnboarded) {
        const auto [screen, code] = deepLinkScreen;
        DeepLinkToScreen(screen, code);
    } else {
        PlayScreenSounds(ScreenName::MainMenu); // also when a link was to lead on, and doesn't
    }
}

void ScreensManager::DeepLinkToScreen(ScreenName screen, const std::string& code) {
    std::string name = NameOf(screen);
    for (char& character : name) character = char(std::tolower(uint8_t(character)));
    if (GameManager::instance) GameManager::instance->FirebaseLogEvent("zen_deeplink", "screename", name);
    switch (screen) {
    case ScreenName::Garage_MapSelection: break;
    case ScreenName::Garage_CarSelection:
        if (auto* menu = GetScreen<MainScreen>(ScreenName::MainMenu)) menu->OpenGarage();
        break;
    case ScreenName::PrivateRaceScreen:
        GameManager::_gameMode = GameMode::PRIVATERACE;
        ShowScreen(CanOpen(ScreenName::GameModesSelectionScreen) ? ScreenName::GameModesSelectionScreen : screen);
        break;
    case ScreenName::ShopScreen:
        LoadScreen(screen, WhileAlive(this, [this, screen, tab = NumberIn(code)] {
                       SendMessageToScreen(screen, {tab});
                       ShowScreen(screen);
                   }));
        break;
    case ScreenName::FriendsScreen:
        if (friendsConnectFloaterIconScript) friendsConnectFloaterIconScript->OnClick_FriendsScreenButton(NumberIn(code));
        break;
    default: ShowScreen(screen);
    }
    deepLinkScreen = {};
}

void ScreensManager::DeepLinkWhenAppIsOpen(ScreenName screen) { DeepLinkToScreen(screen, {}); }

void ScreensManager::ShowLastSessionContinuePopup(const Value& last_session, Action) {
    if (MySocketManager::HasRaceEnded(last_session["r_id"].ToText())) return; // the line was lost before the server knew
    // A message's screen of races would ask once more, over the race.
    deepLinkScreen = {};
    const auto rejoin = [last_session] {
        // A link to this very race leads nowhere after it.
        if (GameManager* game = GameManager::instance)
            std::erase(game->dynamicReferrals, std::pair(ScreenName::PrivateRaceScreen, last_session["r_id"].ToText()));
        MultiplayerRaceDetails race;
        ReadRecord(last_session["rd"], race, "last_session");
        if (MySocketManager::instance) MySocketManager::instance->ContinueRace(race);
    };
    ShowMessageBox("Last race is still active. Please continue the race", "ALERT", "CONTINUE", rejoin);
}

// ---- soft restart ----

void ScreensManager::RelaunchAPI(bool clearData, bool triggerRemoteConfig) {
    if (PopupManager::instance) PopupManager::instance->DismissAll();
    const Action relaunch = WhileAlive(this, [this, clearData, triggerRemoteConfig] { Relaunch(clearData, triggerRemoteConfig); });
    auto* garage = GetScreen<Garage_CarSelection>(ScreenName::Garage_CarSelection);
    if (ManageScenes::CurrentScene == Scenes::GarageScene && garage) garage->OnBackUnloadSceneAndContinue(relaunch);
    else relaunch();
}

// Whoever comes next finds nothing of who has played: all screens, and what they hold, go with their scene.
void ScreensManager::Relaunch(bool clearData, bool triggerRemoteConfig) {
    CloseScreensTill(ScreenName::None, true);
    const bool isInRace = ManageScenes::CurrentScene == Scenes::Game_Play;
    startAnew = [clearData, needsConfig = triggerRemoteConfig || isInRace] {
        EndAccount(clearData);
        if (needsConfig) return instance->FetchRemoteConfig();
        ShowPosters();
        instance->ContinueWithLogin();
    };
    if (isInRace && GameManager::instance) return GameManager::instance->ExitFromGameScene();
    ShowLoading(false);
    ManageScenes::LoadScene(Scenes::Skydashrs_X);
}

} // namespace zento
