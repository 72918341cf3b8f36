// All that the garage can do, one got-it after the other.
#include "game/core/GameDataManager.h"
#include "game/core/ui/LayoutParts.h"
#include "game/core/ui/ProgressAnimButton.h"
#include "game/core/ui/ScreensManager.h"
#include "game/garage/Garage_CarSelection.h"
#include "game/menus/MainScreen.h"
#include "game/menus/OnBoardingController.h"

namespace zento {

static Garage_CarSelection* Garage() { return FindScreen<Garage_CarSelection>(ScreenName::Garage_CarSelection); }

namespace {
struct GarageStep {
    const char* hint;
    const char* parameter; // logged when it is read
    const SceneObject* (*control)(const Garage_CarSelection&);
    void (*open)(Garage_CarSelection&); // the panel that the control is in; none when it is there
};
template <class T> const SceneObject* ObjectOf(const Ref<T>& part) { return part ? &part->object : nullptr; }

const SceneObject* ShopButton(const Garage_CarSelection&) {
    const auto* menu = FindScreen<MainScreen>(ScreenName::MainMenu);
    return menu ? menu->ShopButton() : nullptr;
}

using Garage_ = Garage_CarSelection;
const std::array<GarageStep, 11> garageSteps{{
    {"View the performance statistics of the <color=#E5AD0F>Car’s Top Speed, Acceleration, Handling & Brake.</color>", "garage_attributes",
     [](const Garage_& garage) { return ObjectOf(garage.attributesBtn_Rect); }, nullptr},
    {"Repair <color=#E5AD0F>BODY DAMAGE</color> caused, to maintain the top speed.", "garage_body_repair",
     [](const Garage_& garage) { return ObjectOf(garage.bodyRepairBtnAnim); }, nullptr},
    {"Repair <color=#E5AD0F>TYRE DAMAGE</color> caused, to maintain the handling of the car.", "garage_tyre_repair",
     [](const Garage_& garage) { return ObjectOf(garage.tyreRepairBtnAnim); }, nullptr},
    {"Once your collect enough <color=#E5AD0F>BLUEPRINT CARDS</color>, <color=#E5AD0F>UPGRADE</color> to the next level & \ncollect <color=#E5AD0F>RACE POINTS "
     "(RP).</color>",
     "garage_car_upgrade", [](const Garage_& garage) { return ObjectOf(garage.carXpUpgradesBtnAnim); }, nullptr},
    {"You can use the <color=#E5AD0F>RACE POINTS (RP)</color> to increase your <color=#E5AD0F>Car’s Body & Tyre durability, Good Charm & AI learning "
     "ability.</color>",
     "garage_upgrade", [](const Garage_& garage) { return ObjectOf(garage.upgradesOpenBtn_Rect); },
     [](Garage_& garage) { garage.CarSelectionUpgradesSlidersAnimation(); }},
    {"Don’t forget to <color=#E5AD0F>TUNE UP</color> after\nusing <color=#E5AD0F>RACE POINTS (RP).</color>", "garage_tuneup",
     [](const Garage_& garage) { return ObjectOf(garage.tuneUpBtnAnim); }, nullptr},
    {"You can change the <color=#E5AD0F>NAMEPLATE</color> of the car. ", "garage_change_nameplate",
     [](const Garage_& garage) { return ObjectOf(garage.changeNamePlate_Rect); }, nullptr},
    {"Check the <color=#E5AD0F>CAR’S AI STATS</color> learnt from you for the autonomous mode in the future!", "garage_ai_mode",
     [](const Garage_& garage) { return ObjectOf(garage.aiBtn_Rect); }, [](Garage_& garage) { garage.CarSelectionAISlidersAnimation(); }},
    {"You can recharge your car by using\n<color=#E5AD0F>ENERGY PACKS</color>", "garage_packs",
     [](const Garage_& garage) { return ObjectOf(garage.inventoryPacksBtn_Rect); },
     [](Garage_& garage) {
         constexpr int inventory = 2;
         garage.CarStatsOnClick_Btn(inventory);
     }},
    {"You can see your earned <color=#E5AD0F>BLUEPRINT CARDS</color>\n here.", "garage_blueprints",
     [](const Garage_& garage) { return ObjectOf(garage.inventoryBluePrintsBtn_Rect); },
     [](Garage_& garage) {
         constexpr int bluePrints = 6;
         garage.OpenAttributed1DArrayIndex(bluePrints);
     }},
    {"Grab exciting deals from <color=#E5AD0F>ZENTO SHOP</color> to unlock stunning cars & many more!", "garage_shop", ShopButton, nullptr},
}};
} // namespace

void OnBoardingController::ShowGarageStep() {
    Garage_CarSelection* garage = Garage();
    if (!garage) return;
    const GarageStep& step = garageSteps[size_t(selection_Index)];
    ShowHint(step.hint, Arrow::Right);
    if (step.open) step.open(*garage);
    PointAt(step.control(*garage));
    if (selection_Index != 0) return;
    ShowPanel(true);
    OnBoardingScreenFadeIn();
}

void OnBoardingController::GarageFlow() {
    if (selection_Index < 0 || size_t(selection_Index) >= garageSteps.size()) return;
    if (selection_Index == 0) Log("garage", "session_start");
    const char* parameter = garageSteps[size_t(selection_Index)].parameter;
    if (size_t(selection_Index) + 1 < garageSteps.size()) {
        ++selection_Index;
        ShowGarageStep();
        return Log(parameter, "start");
    }
    EndGarageTour();
    ScreensManager::instance->ShowScreen(ScreenName::ShopScreen);
    Log(parameter, "session_completed");
}

void OnBoardingController::OnClick_GarageOnBoardingSkipBtn() {
    EndGarageTour();
    Log("garage", "session_skipped");
}

void OnBoardingController::EndGarageTour() {
    SetOnBoardingCore(OnBoardingCoreFlow::None);
    GameDataManager& data = *GameDataManager::instance;
    data.playerData->_isGarageOnBoardingComplete = true;
    data.saveData();
    if (Garage_CarSelection* garage = Garage()) garage->OnBoardingBlockerStatus(false);
    ScreensManager::instance->Toggle_FloaterIcon_ShowHide(true);
}

} // namespace zento
