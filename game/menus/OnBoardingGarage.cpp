/*
 * Runs the garage part of the tutorial from a table with one entry per step. SetOnBoardingCore()
 * resets selection_Index to 0 and calls ShowGarageStep(), which shows the entry at that index.
 * Each press on GOT IT reaches GarageFlow(), which moves the index on and shows the next entry, or
 * finishes after the last one. Finishing and skipping both go through EndGarageTutorial(), which
 * stores that this part is complete.
 */
#include "game/core/GameDataManager.h"
#include "game/core/ui/LayoutParts.h"
#include "game/core/ui/ProgressAnimButton.h"
#include "game/core/ui/ScreensManager.h"
#include "game/garage/Garage_CarSelection.h"
#include "game/menus/MainScreen.h"
#include "game/menus/OnBoardingController.h"

// The tutorial for the garage. Each press on the GOT IT button shows the next step.
namespace zento {

// Can be null, so the callers check the result before they use the garage.
static Garage_CarSelection* Garage() { return FindScreen<Garage_CarSelection>(ScreenName::Garage_CarSelection); }

namespace {
struct GarageStep {
    const char* hint;
    const char* loggedName; // reported to analytics when the player presses GOT IT
    const SceneObject* (*findControl)(const Garage_CarSelection&);
    void (*openPanel)(Garage_CarSelection&); // opens the panel that contains the control; null if the panel is already open
};
// Turns an unset reference into null, which PointAt() accepts as "no control".
template <class T> const SceneObject* ObjectOf(const Ref<T>& control) { return control ? &control->object : nullptr; }

// The shop button belongs to the main menu, not to the garage. The unused parameter is there to
// match the type of findControl.
const SceneObject* FindShopButton(const Garage_CarSelection&) {
    const auto* menu = FindScreen<MainScreen>(ScreenName::MainMenu);
    return menu ? menu->ShopButton() : nullptr;
}

using GarageScreen = Garage_CarSelection;
// Indexed by selection_Index, from 0 to 10. The order matters: a step without openPanel relies on
// its control being reachable after the steps before it. When adding a step, raise the array size
// too. A size that is too large would leave an entry whose findControl is null.
const std::array<GarageStep, 11> garageSteps{{
    {"View the performance statistics of the <color=#E5AD0F>Car’s Top Speed, Acceleration, Handling & Brake.</color>", "garage_attributes",
     [](const GarageScreen& garage) { return ObjectOf(garage.attributesBtn_Rect); }, nullptr},
    {"Repair <color=#E5AD0F>BODY DAMAGE</color> caused, to maintain the top speed.", "garage_body_repair",
     [](const GarageScreen& garage) { return ObjectOf(garage.bodyRepairBtnAnim); }, nullptr},
    {"Repair <color=#E5AD0F>TYRE DAMAGE</color> caused, to maintain the handling of the car.", "garage_tyre_repair",
     [](const GarageScreen& garage) { return ObjectOf(garage.tyreRepairBtnAnim); }, nullptr},
    {"Once your collect enough <color=#E5AD0F>BLUEPRINT CARDS</color>, <color=#E5AD0F>UPGRADE</color> to the next level & \ncollect <color=#E5AD0F>RACE POINTS "
     "(RP).</color>",
     "garage_car_upgrade", [](const GarageScreen& garage) { return ObjectOf(garage.carXpUpgradesBtnAnim); }, nullptr},
    {"You can use the <color=#E5AD0F>RACE POINTS (RP)</color> to increase your <color=#E5AD0F>Car’s Body & Tyre durability, Good Charm & AI learning "
     "ability.</color>",
     "garage_upgrade", [](const GarageScreen& garage) { return ObjectOf(garage.upgradesOpenBtn_Rect); },
     [](GarageScreen& garage) { garage.CarSelectionUpgradesSlidersAnimation(); }},
    {"Don’t forget to <color=#E5AD0F>TUNE UP</color> after\nusing <color=#E5AD0F>RACE POINTS (RP).</color>", "garage_tuneup",
     [](const GarageScreen& garage) { return ObjectOf(garage.tuneUpBtnAnim); }, nullptr},
    {"You can change the <color=#E5AD0F>NAMEPLATE</color> of the car. ", "garage_change_nameplate",
     [](const GarageScreen& garage) { return ObjectOf(garage.changeNamePlate_Rect); }, nullptr},
    {"Check the <color=#E5AD0F>CAR’S AI STATS</color> learnt from you for the autonomous mode in the future!", "garage_ai_mode",
     [](const GarageScreen& garage) { return ObjectOf(garage.aiBtn_Rect); }, [](GarageScreen& garage) { garage.CarSelectionAISlidersAnimation(); }},
    {"You can recharge your car by using\n<color=#E5AD0F>ENERGY PACKS</color>", "garage_packs",
     [](const GarageScreen& garage) { return ObjectOf(garage.inventoryPacksBtn_Rect); },
     [](GarageScreen& garage) {
         constexpr int inventory = 2;
         garage.CarStatsOnClick_Btn(inventory);
     }},
    {"You can see your earned <color=#E5AD0F>BLUEPRINT CARDS</color>\n here.", "garage_blueprints",
     [](const GarageScreen& garage) { return ObjectOf(garage.inventoryBluePrintsBtn_Rect); },
     [](GarageScreen& garage) {
         constexpr int bluePrints = 6;
         garage.OpenAttributed1DArrayIndex(bluePrints);
     }},
    {"Grab exciting deals from <color=#E5AD0F>ZENTO SHOP</color> to unlock stunning cars & many more!", "garage_shop", FindShopButton, nullptr},
}};
} // namespace

void OnBoardingController::ShowGarageStep() {
    Garage_CarSelection* garage = Garage();
    if (!garage) return;
    // The index is in range here: it starts at 0, and GarageFlow() raises it only when another
    // step follows.
    const GarageStep& step = garageSteps[size_t(selection_Index)];
    ShowHint(step.hint, Arrow::Right);
    // Open the panel before looking for the control, because PointAt() measures the control at
    // once.
    if (step.openPanel) step.openPanel(*garage);
    PointAt(step.findControl(*garage));
    const bool isFirstStep = selection_Index == 0;
    if (!isFirstStep) return; // the panel is already visible
    // The highlight and the hint were placed above, so the panel appears with both already in
    // position.
    ShowPanel(true);
    OnBoardingScreenFadeIn();
}

void OnBoardingController::GarageFlow() {
    if (selection_Index < 0 || size_t(selection_Index) >= garageSteps.size()) return;
    // The session counts as started at the first press on GOT IT, not when the panel opens.
    if (selection_Index == 0) Log("garage", "session_start");
    // Read before the index changes, so the report names the step that was just finished. A press
    // at index 3 shows step 4 but logs "garage_car_upgrade".
    const char* loggedName = garageSteps[size_t(selection_Index)].loggedName;
    const bool isLastStep = size_t(selection_Index) + 1 == garageSteps.size();
    if (!isLastStep) {
        ++selection_Index;
        ShowGarageStep();
        Log(loggedName, "start");
        return;
    }
    // End the tutorial before the shop opens. This resets selection_Index to 0, so the name and
    // the test for the last step had to be evaluated first.
    EndGarageTutorial();
    ScreensManager::instance->ShowScreen(ScreenName::ShopScreen);
    Log(loggedName, "session_completed");
}

void OnBoardingController::OnClick_GarageOnBoardingSkipBtn() {
    // Skipping also marks the garage part as complete, just like reaching the last step.
    EndGarageTutorial();
    Log("garage", "session_skipped");
}

void OnBoardingController::EndGarageTutorial() {
    // Stops a waiting panel, resets the index and deactivates this object.
    SetOnBoardingCore(OnBoardingCoreFlow::None);
    GameDataManager& data = *GameDataManager::instance;
    // Set the flag before saveData(), or the saved data wouldn't contain it.
    data.playerData->_isGarageOnBoardingComplete = true;
    data.saveData();
    // The garage can be missing here. The progress has been saved by then in either case.
    if (Garage_CarSelection* garage = Garage()) garage->OnBoardingBlockerStatus(false);
    // Reverses the call in HideFriendsIcon().
    ScreensManager::instance->Toggle_FloaterIcon_ShowHide(true);
}

} // namespace zento
