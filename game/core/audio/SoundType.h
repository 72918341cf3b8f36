/*
 * Defines the numbers that identify sounds, and declares the function that lists their names.
 * SoundEffect uses these numbers as keys for downloaded clips, so two sounds with one number would
 * share a clip. The enum has to stay in step with the name table in SoundType.cpp, where the
 * position of a name is its number.
 */
#pragma once
#include "engine/data/Fields.h"

#include <span>

namespace zento {

// Identifies a sound. The collections in the content refer to the sounds by these names. Each sound has the number that follows the previous one.
// clang-format off
enum class SoundType : int {
    None = 0, BgmNormal, BgmGamePlay, ButtonClick_Light, OnPopupOpen, OnPopupClose, OnGameWon, OnGameLost, OnTimerEnds, OnExit,
    // The written numbers repeat what counting gives anyway, here 10 after OnExit with 9. They
    // don't move when a sound is inserted before them: one more sound in the row above would make
    // OnExit 10 as well, and the compiler accepts two names for one number.
    CarAccelaration = 10, CarDriving, CarDrivingSlow, RaceCountDown, CityAmbience1, CityAmbience2, Construction1, Construction2, Beach1,
    Beach2,
    SeaGulls = 20, Birds, Conversation1, Conversation2, Conversation3, CarAlarm1, CarAlarm2, CarAlarm3, HumanHit1, HumanHit2,
    HumanHit3 = 30, HumanHit4, MaleVoice1, MaleVoice2, MaleVoice3, MaleVoice4, MaleVoice5, FemaleVoice1, FemaleVoice2, FemaleVoice3,
    FemaleVoice4 = 40, BikeEngine, ScooterEngine, F1CarEngine, NormalCarEngine, PoliceSiren, MaleAngry1, MaleAngry2, MaleAngry3,
    MaleAngry4,
    MaleAngry5 = 50, FemaleAngry1, FemaleAngry2, FemaleAngry3, MetalImpactLight1, MetalImpactLight2, MetalImpactLight3, MetalImpacthard1,
    MetalImpacthard2, MetalImpacthard3,
    WoodImpact1 = 60, WoodImpact2, WoodImpact3, BoxHit, SoftImpact2, BallImpact, BannerHit1, BannerHit2, OtherCarCrash1, CarCrashWall1,
    CarCrashWall2 = 70, OtherCarCrash2, Landing1, Landing2, Booster, Dragger, Teleport, Recharge, Repair, Bomb,
    PickUp = 80, Winning1, Losing1, Intro1, Three, Two, One, Go_1, Go_2, RaceStartButton,
    GarageUpgrade = 90, GarageAttribute, GarageAIMode, GarageRepairButton, GarageCarUpgradeButton, GarageTuneUpButton, PopupOpen,
    PopupClose, CoinClaim, ClaimProcessing,
    SpinTick = 100, SpinWheel, SpinVictory, IronHit, Box, TrafficLightsHit, AngryMan1, AngryMan2, AngryFemale1, AngryFemale2,
    VehicleCrash1 = 110, VehicleCrash2, TrafficVehicleEngine, ArrowHit1, ArrowHit2, SandRoll, TimerEnd, MaleAngry6, MaleAngry7,
    MaleAngry8,
    GarageCarUnlock = 120, GarageCarRevv, Emoji0, Emoji1, Emoji2, Emoji3, Emoji4, Emoji5, Emoji6, Emoji7,
    RocketLauncherFire = 130, RocketLauncherBlast, DoubleBarrelFire, FreeGunFire, MissileLauncherFire, MissileExplotion, BulletHit,
    GarageButtonClick, RaceButtonClick, ConeHit,
    OilCanHit = 140, PlasticCanHit, RoadBarrier, NormalButtonClick, GameModesButtonClick, ButtonClick_Settings, GarageAmbient, GarageBGM,
    BottomButtonClick, GameModeScreenOpen,
    ChangeGameModeBtnClick = 150, AddOnsBtnClick, InventryBtnClick, FriendsBtnClick, Notification, PremiumPackBtnClick, LoginScreenBgm,
    MatchFound, GarageCarSelection, BluePrintSlide,
    BluePrintClick = 160, PremiumSucces, PoliceCar1, PoliceCar2, PoliceCar3, PoliceCar4, PoliceCar5, PoliceCar6, PoliceCar7,
    EliminationTimerEnd,
    // LevelUp is 175. The assertion in SoundType.cpp takes it as the last sound, so a sound added
    // after it needs a name at the end of the table, and the assertion has to refer to the new
    // sound.
    PlayerEliminated = 170, EliminationWonSound, CommentryIn, CommentryOut, RankUp, LevelUp,
};
// clang-format on
std::span<const engine::EnumName> NamesOf(SoundType);

} // namespace zento
