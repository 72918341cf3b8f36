/*
 * Links the numbers of SoundType to their names as text. The position of a name in the table is
 * its number, and NamesOf() turns the table into pairs of number and name the first time it is
 * called. Later calls return a view of the same list. The assertion below the table compares only
 * the number of entries, so two swapped names would still compile, and each would stand for the
 * other's sound.
 */
#include "game/core/audio/SoundType.h"

#include <vector>

namespace zento {

// The names of all sounds, in the order of SoundType.
// clang-format off
static constexpr const char* names[] = {
    "None", "BgmNormal", "BgmGamePlay", "ButtonClick_Light", "OnPopupOpen", "OnPopupClose", "OnGameWon", "OnGameLost", "OnTimerEnds",
    "OnExit", "CarAccelaration", "CarDriving", "CarDrivingSlow", "RaceCountDown", "CityAmbience1", "CityAmbience2", "Construction1",
    "Construction2", "Beach1", "Beach2", "SeaGulls", "Birds", "Conversation1", "Conversation2", "Conversation3", "CarAlarm1", "CarAlarm2",
    "CarAlarm3", "HumanHit1", "HumanHit2", "HumanHit3", "HumanHit4", "MaleVoice1", "MaleVoice2", "MaleVoice3", "MaleVoice4", "MaleVoice5",
    "FemaleVoice1", "FemaleVoice2", "FemaleVoice3", "FemaleVoice4", "BikeEngine", "ScooterEngine", "F1CarEngine", "NormalCarEngine",
    "PoliceSiren", "MaleAngry1", "MaleAngry2", "MaleAngry3", "MaleAngry4", "MaleAngry5", "FemaleAngry1", "FemaleAngry2", "FemaleAngry3",
    "MetalImpactLight1", "MetalImpactLight2", "MetalImpactLight3", "MetalImpacthard1", "MetalImpacthard2", "MetalImpacthard3",
    "WoodImpact1", "WoodImpact2", "WoodImpact3", "BoxHit", "SoftImpact2", "BallImpact", "BannerHit1", "BannerHit2", "OtherCarCrash1",
    "CarCrashWall1", "CarCrashWall2", "OtherCarCrash2", "Landing1", "Landing2", "Booster", "Dragger", "Teleport", "Recharge", "Repair",
    "Bomb", "PickUp", "Winning1", "Losing1", "Intro1", "Three", "Two", "One", "Go_1", "Go_2", "RaceStartButton", "GarageUpgrade",
    "GarageAttribute", "GarageAIMode", "GarageRepairButton", "GarageCarUpgradeButton", "GarageTuneUpButton", "PopupOpen", "PopupClose",
    "CoinClaim", "ClaimProcessing", "SpinTick", "SpinWheel", "SpinVictory", "IronHit", "Box", "TrafficLightsHit", "AngryMan1",
    "AngryMan2", "AngryFemale1", "AngryFemale2", "VehicleCrash1", "VehicleCrash2", "TrafficVehicleEngine", "ArrowHit1", "ArrowHit2",
    "SandRoll", "TimerEnd", "MaleAngry6", "MaleAngry7", "MaleAngry8", "GarageCarUnlock", "GarageCarRevv", "Emoji0", "Emoji1", "Emoji2",
    "Emoji3", "Emoji4", "Emoji5", "Emoji6", "Emoji7", "RocketLauncherFire", "RocketLauncherBlast", "DoubleBarrelFire", "FreeGunFire",
    "MissileLauncherFire", "MissileExplotion", "BulletHit", "GarageButtonClick", "RaceButtonClick", "ConeHit", "OilCanHit",
    "PlasticCanHit", "RoadBarrier", "NormalButtonClick", "GameModesButtonClick", "ButtonClick_Settings", "GarageAmbient", "GarageBGM",
    "BottomButtonClick", "GameModeScreenOpen", "ChangeGameModeBtnClick", "AddOnsBtnClick", "InventryBtnClick", "FriendsBtnClick",
    "Notification", "PremiumPackBtnClick", "LoginScreenBgm", "MatchFound", "GarageCarSelection", "BluePrintSlide", "BluePrintClick",
    "PremiumSucces", "PoliceCar1", "PoliceCar2", "PoliceCar3", "PoliceCar4", "PoliceCar5", "PoliceCar6", "PoliceCar7",
    "EliminationTimerEnd", "PlayerEliminated", "EliminationWonSound", "CommentryIn", "CommentryOut", "RankUp", "LevelUp",
};
// clang-format on
static_assert(std::size(names) == size_t(SoundType::LevelUp) + 1);

// The parameter has no name because only its type matters: it selects this function, and the value
// passed makes no difference.
std::span<const engine::EnumName> NamesOf(SoundType) {
    // The list is static because the returned span doesn't own its elements; a local list would be
    // gone when the caller reads it. It is filled once, even if several threads make the first
    // call together.
    static const std::vector<engine::EnumName> enumNames = [] {
        std::vector<engine::EnumName> result;
        // The size is read before the name is added, so it is the index of that name: None gets 0
        // from the empty list, BgmNormal gets 1, and LevelUp, the last of 176 names, gets 175.
        for (const char* name : names) result.push_back({int(result.size()), name});
        return result;
    }();
    return enumNames;
}

} // namespace zento
