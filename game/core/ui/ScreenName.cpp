/*
 * Holds one table that links each screen value to its name and to the key of its template. NamesOf
 * turns the table into a list once and then hands out views of it, while NameOf and ContentKeyOf
 * search the table through FindEntry. A value without a row is no error: its name becomes its
 * number and its key an empty string.
 */
#include "game/core/ui/ScreenName.h"

namespace zento {

// A row that leaves out the third value gets an empty `contentKey`, which marks the screen as part
// of a scene.
struct ScreenEntry {
    ScreenName screen;
    const char* name;
    const char* contentKey = ""; // key of the screen's template; empty if the screen is part of a scene
};
// The enum has gaps, so a row's position is not its value: MultiplayerRoomsSelection is 15 but
// stands at index 14. Rows must therefore be searched, not indexed. A new enum value also needs a
// row here, or it has neither a name nor a key. The key can differ from the name, as for Settings
// with "SettingsPopUp".
static constexpr ScreenEntry screens[] = {
    {ScreenName::None, "None"},
    {ScreenName::LoginScreen, "LoginScreen", "LoginScreen"},
    {ScreenName::MainMenu, "MainMenu"},
    {ScreenName::LeaderBoard, "LeaderBoard", "LeaderBoard_PopUp_New"},
    {ScreenName::Help, "Help"},
    {ScreenName::Profile, "Profile"},
    {ScreenName::LoadingScreen, "LoadingScreen"},
    {ScreenName::Inbox, "Inbox"},
    {ScreenName::Settings, "Settings", "SettingsPopUp"},
    {ScreenName::Missions, "Missions"},
    {ScreenName::ReferralPopup, "ReferralPopup"},
    {ScreenName::CommunityPopup, "CommunityPopup"},
    {ScreenName::Garage_MapSelection, "Garage_MapSelection"},
    {ScreenName::Garage_CarSelection, "Garage_CarSelection"},
    {ScreenName::MultiplayerRoomsSelection, "MultiplayerRoomsSelection"},
    {ScreenName::MatchMakingScreen, "MatchMakingScreen"},
    {ScreenName::LoanOrFreeCarOptionScreen, "LoanOrFreeCarOptionScreen", "LoaningScreen_Panel"},
    {ScreenName::CoinAnimationScreen, "CoinAnimationScreen"},
    {ScreenName::MiniLoadingScreen, "MiniLoadingScreen"},
    {ScreenName::GameHudMultiplayer, "GameHudMultiplayer", "GameHUD_Multiplayer"},
    {ScreenName::GameHudTraining, "GameHudTraining", "GameHUD_Training"},
    {ScreenName::ResultScreen, "ResultScreen", "RaceFinalResult"},
    {ScreenName::WaitingForResult, "WaitingForResult", "Waiting For Result"},
    {ScreenName::ReconnectionPopup, "ReconnectionPopup", "ReconnectionPopup"},
    {ScreenName::TrainingModeResultScreen, "TrainingModeResultScreen", "TrainingModeRaceResult"},
    {ScreenName::SpinWheelPopup, "SpinWheelPopup"},
    {ScreenName::MyWinningScreen, "MyWinningScreen"},
    {ScreenName::FeedBackPopUp, "FeedBackPopUp"},
    {ScreenName::WelcomeScreen, "WelcomeScreen"},
    {ScreenName::VerifyAccountPopUp, "VerifyAccountPopUp", "VerifyAccountlPopup"},
    {ScreenName::GameModesSelectionScreen, "GameModesSelectionScreen", "GameModesSelectionScreen"},
    {ScreenName::PrivateRaceScreen, "PrivateRaceScreen"},
    {ScreenName::TournamentInfo, "TournamentInfo"},
    {ScreenName::ShopScreen, "ShopScreen"},
    {ScreenName::FriendsScreen, "FriendsScreen"},
    {ScreenName::OpponentProfileInfoPopup, "OpponentProfileInfoPopup", "OpponentProfileInfoPopup"},
    {ScreenName::BluePrintCardsPanel, "BluePrintCardsPanel", "BluePrintCardsPanel"},
    {ScreenName::PremiumPassPopUp, "PremiumPassPopUp", "PremiumPassPopUp"},
    {ScreenName::PremiumPassRewardScreen, "PremiumPassRewardScreen", "PremiumPassRewardScreen"},
    {ScreenName::RateUsNowScreen, "RateUsNowScreen", "RateUsScreen"},
    {ScreenName::CustomizableScreen, "CustomizableScreen"},
    {ScreenName::DailyLoginRewards, "DailyLoginRewards"},
    {ScreenName::PlayerRankUpgradeScreen, "PlayerRankUpgradeScreen", "PlayerRankUpgradeScreen"},
    {ScreenName::PlayerLevelUpgradeScreen, "PlayerLevelUpgradeScreen", "PlayerLevelUpgradeScreen"},
    {ScreenName::CrateRewardScreen, "CrateRewardScreen", "CrateRewardScreen"},
    {ScreenName::PowerupSelectionScreen, "PowerupSelectionScreen", "PowerupSelectionScreen"},
    {ScreenName::DeleteAccountScreen, "DeleteAccountScreen", "DeleteAccountPopUp"},
    {ScreenName::TournamentResults, "TournamentResults", "TournamentResults"},
};

static std::vector<engine::EnumName> MakeEnumNames() {
    std::vector<engine::EnumName> names;
    for (const ScreenEntry& entry : screens) names.push_back({int(entry.screen), entry.name});
    return names;
}

// The parameter only selects the overload for this enum. The vector is static because the returned
// span points into it; it is built on the first call and lives until the program ends.
std::span<const engine::EnumName> NamesOf(ScreenName) {
    static const std::vector<engine::EnumName> names = MakeEnumNames();
    return names;
}

// Returns null for a value without a row, such as 14. Other results point into the static table,
// so they stay valid.
static const ScreenEntry* FindEntry(ScreenName screen) {
    for (const ScreenEntry& entry : screens)
        if (entry.screen == screen) return &entry;
    return nullptr;
}
std::string NameOf(ScreenName screen) {
    const ScreenEntry* entry = FindEntry(screen);
    // The cast to int matters for unknown values: 14 gives the text "14".
    return entry ? entry->name : std::to_string(int(screen));
}
std::string ContentKeyOf(ScreenName screen) {
    const ScreenEntry* entry = FindEntry(screen);
    // An unknown value gives the same empty string as a screen that belongs to a scene, so callers
    // can't tell the two apart.
    return entry ? entry->contentKey : "";
}

} // namespace zento
