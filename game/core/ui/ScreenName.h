#pragma once
#include "engine/data/Fields.h"

#include <cstdint>
#include <span>
#include <string>

namespace zento {

// Identifies a screen or popup. Templates set it in the field `_screenName` of the screen.
enum class ScreenName : uint8_t {
    None = 0,
    LoginScreen = 1,
    MainMenu = 2,
    LeaderBoard = 3,
    Help = 4,
    Profile = 5,
    LoadingScreen = 6,
    Inbox = 7,
    Settings = 8,
    Missions = 9,
    ReferralPopup = 10,
    CommunityPopup = 11,
    Garage_MapSelection = 12,
    Garage_CarSelection = 13,
    MultiplayerRoomsSelection = 15,
    MatchMakingScreen = 16,
    LoanOrFreeCarOptionScreen = 17,
    CoinAnimationScreen = 18,
    MiniLoadingScreen = 19,
    GameHudMultiplayer = 20,
    GameHudTraining = 21,
    ResultScreen = 22,
    WaitingForResult = 23,
    ReconnectionPopup = 24,
    TrainingModeResultScreen = 25,
    SpinWheelPopup = 27,
    MyWinningScreen = 30,
    FeedBackPopUp = 32,
    WelcomeScreen = 33,
    VerifyAccountPopUp = 34,
    GameModesSelectionScreen = 35,
    PrivateRaceScreen = 36,
    TournamentInfo = 37,
    ShopScreen = 38,
    FriendsScreen = 39,
    OpponentProfileInfoPopup = 40,
    BluePrintCardsPanel = 41,
    PremiumPassPopUp = 42,
    PremiumPassRewardScreen = 43,
    RateUsNowScreen = 44,
    CustomizableScreen = 45,
    DailyLoginRewards = 46,
    PlayerRankUpgradeScreen = 47,
    PlayerLevelUpgradeScreen = 48,
    CrateRewardScreen = 49,
    PowerupSelectionScreen = 50,
    DeleteAccountScreen = 51,
    TournamentResults = 52,
};
std::span<const engine::EnumName> NamesOf(ScreenName);
std::string NameOf(ScreenName screen);
// Returns the content key of the screen's template. Returns an empty string if the screen can't be loaded because it is part of a scene.
std::string ContentKeyOf(ScreenName screen);

} // namespace zento
