/*
 * Fills the stats window with the selected car's record and animates it. EnableAttributesWindow
 * writes the texts and slides the window in or out. On opening, it passes the remembered panel to
 * CarStatsOnClick_Btn, which selects the tab and lets OpenAttributed1DArrayIndex open the panel.
 * The three car stats panels go through SwitchStatsPanel, which creates statsSq, and then add
 * their bar animations to it. attriSubIndex1DIndex remembers the panel across tabs, while
 * carAttributesSelected_Index tells SliderAnimationReset which bars to empty. Race points are
 * counted in tunableData until they are sent, and the car's record keeps the old total meanwhile.
 */
#include "engine/data/Preferences.h"
#include "engine/render/ParticleEffect.h"
#include "engine/ui/Label.h"
#include "engine/ui/Layout.h"
#include "engine/ui/UiTweens.h"
#include "game/core/ClockText.h"
#include "game/core/EventTimer.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/audio/ClickSound.h"
#include "game/core/ui/CustomToggle.h"
#include "game/core/ui/PopupManager.h"
#include "game/core/ui/ProgressAnimButton.h"
#include "game/garage/Garage_CarSelection.h"
#include "game/garage/RPTuneUpgradeItem.h"
#include "game/vehicle/appearance/CarMaker.h"

#include <algorithm>

// The stats window on the right: level, damage and charge of the car, and the three panels of the tab "Car stats".
namespace zento {

// Turns a percentage into a fill amount: 45 * 0.01 = 0.45.
static constexpr float percent = 0.01f;

// Selects one of a row of tabs: shows its content and disables its button.
static void SelectTab(const std::vector<Ref<CustomButton>>& tabs, const std::vector<Ref<SceneObject>>& contents, int selectedIndex) {
    // The same index is used for both lists, so contents needs an entry for each tab, in the same
    // order. An index that matches no tab hides all contents and leaves all buttons enabled.
    for (size_t i = 0; i < tabs.size(); ++i) {
        const bool isSelected = int(i) == selectedIndex;
        tabs[i]->SetInteractable(!isSelected);
        contents[i]->SetActive(isSelected);
    }
}

// ---- texts ----

void Garage_CarSelection::UpdateStatsTexts() {
    // There is no check for null here, so callers need a selected car. EnableAttributesWindow
    // returns early without one.
    const CarDetails& car = *SelectedCar();
    const CarXp& level = car.level;
    statsWindow.carType_Txt->object.SetActive(!car.carCatergory.empty());
    statsWindow.carType_Txt->SetText(car.carCatergory);
    statsWindow.rarity_Txt->SetText(car.rarity);
    statsWindow.currentXp_Txt->SetText(std::to_string(level.cur_bp) + " XP");
    // Cards and XP are the same number. OnUpgraded also writes these two labels as a pair, so
    // change both places together.
    statsWindow.currentCards_Txt->SetText(std::to_string(level.cur_bp) + " CARDS");
    statsWindow.cardsNeeded_Txt->SetText(std::to_string(level.max_bp) + " CARDS");
    ShowLevel(level.c_lvl);
    statsWindow.tyreDamage_Txt->SetText(std::to_string(car.repair.tyre_repair.v));
    statsWindow.bodyDamage_Txt->SetText(std::to_string(car.repair.body_repair.v));

    const CarAttributes& attributes = car.attr;
    // The entries 0 to 3 are top speed, acceleration, handling and brakes. ImprovedStatsValues and
    // CarSelectionAttributesSlidersAnimation rely on the same order.
    statsWindow.attributes[0].value->SetText(attributes.top_speedData.vis.value + " KMPH");
    statsWindow.attributes[1].value->SetText(attributes.acceleration_Data.vis.value + " SEC/100 KMPH");
    statsWindow.attributes[2].value->SetText(attributes.handling_Data.vis.value + "%");
    statsWindow.attributes[3].value->SetText(attributes.brake_Data.vis.value);
    statsWindow.weight_Txt->SetText(std::to_string(attributes.weight) + " KG");
    ImprovedStatsValues(attributes);
}

void Garage_CarSelection::ShowLevel(int level) { statsWindow.level_Txt->SetText("<size=30> LVL </size>\n" + std::to_string(level)); }

// Shows by how much upgrades have improved an attribute. The sign is "+" if higher values are better, and "-" if lower ones are.
static void ShowImprovement(const AttributeBar& bar, const char* sign, const std::string& improvement) {
    // An empty text means that there is no improvement, and hides the mark.
    bar.improvedMark->SetActive(!improvement.empty());
    bar.improved->SetText(sign + improvement);
}

void Garage_CarSelection::ImprovedStatsValues(const CarAttributes& attributes) {
    ShowImprovement(statsWindow.attributes[0], "+ ", attributes.top_speedData.vis.improvedValue);
    // An improvement of "0.3" is shown as "- 0.3" here, because fewer seconds to 100 km/h are
    // better.
    ShowImprovement(statsWindow.attributes[1], "- ", attributes.acceleration_Data.vis.improvedValue);
    ShowImprovement(statsWindow.attributes[2], "+ ", attributes.handling_Data.vis.improvedValue);
    ShowImprovement(statsWindow.attributes[3], "- ", attributes.brake_Data.vis.improvedValue);
}

// ---- opening and closing ----

void Garage_CarSelection::EnableAttributesWindow(bool open) {
    // Without a selected car, or before the onboarding is complete, neither the window nor its
    // switch changes.
    const CarDetails* car = SelectedCar();
    if (!car || !GameDataManager::instance->playerData->_isOnBoardingComplete) return;
    // From here on, HasAssignedPoints returns false until the upgrades panel is opened again. When
    // the window closes, SliderAnimationReset empties the attribute bars because of this value.
    carAttributesSelected_Index = AttributesPanel;
    UpdateStatsTexts();
    statsWindow.rarity_Txt->object.SetActive(false);
    // OpenStatsWindow turns the row and the rarity on again. After closing, they stay off.
    statsWindow.typeRarityRow->SetEnabled(false);
    EmptyLevelAndDamageBars();
    statsWindow.tyreDamage_FillImage->SetColour(damageColour);
    statsWindow.bodyDamage_FillImage->SetColour(damageColour);
    // A button can be used only if the record has "Y" in its c_s_btn field. CloseStatsWindow
    // disables the level button again, whatever the record says.
    carXpUpgradesBtnAnim->SetInteractable(car->level.c_s_btn == "Y");
    bodyRepairBtnAnim->SetInteractable(car->repair.body_repair.c_s_btn == "Y");
    tyreRepairBtnAnim->SetInteractable(car->repair.tyre_repair.c_s_btn == "Y");

    buttons.statsTgl->SetOnWithoutNotify(open);
    // Stop a slide that is still running, or the old and the new one would both move the panel.
    // The new sequence is empty until one of the two methods below fills it.
    statsWindowSlide.Stop();
    statsWindowSlide = TweenSequence(this);
    if (open) OpenStatsWindow();
    else CloseStatsWindow();
}

void Garage_CarSelection::EmptyLevelAndDamageBars() {
    // Needed before opening, so that the bars grow from zero, and after closing, so that no old
    // values are left in them.
    statsWindow.carXpLevelSlider->SetFillAmount(0);
    statsWindow.tyreDamage_FillImage->SetFillAmount(0);
    statsWindow.bodyDamage_FillImage->SetFillAmount(0);
}

void Garage_CarSelection::OpenStatsWindow() {
    const CarDetails& car = *SelectedCar();
    statsWindow.rarity_Txt->object.SetActive(!car.rarity.empty());
    statsWindow.rarity_Txt->SetText(car.rarity);
    statsWindow.typeRarityRow->SetEnabled(true);

    constexpr float duration = 0.3f; // of each step
    // The panel slides in first. Append starts the level bar after that, and Join lets both damage
    // bars fill along with it, so the whole sequence takes 0.3 + 0.3 = 0.6 seconds. Tyre damage of
    // 40 fills its bar to 0.4.
    statsWindowSlide.Append(TweenAnchoredPosition(*panels.attributesPanel, Axis::X, statsWindowShownX, duration));
    statsWindowSlide.Append(TweenFill(*statsWindow.carXpLevelSlider, float(car.level.percentage) * percent, duration));
    statsWindowSlide.Join(TweenFill(*statsWindow.tyreDamage_FillImage, float(car.repair.tyre_repair.v) * percent, duration));
    statsWindowSlide.Join(TweenFill(*statsWindow.bodyDamage_FillImage, float(car.repair.body_repair.v) * percent, duration));

    // CarStatsOnClick_Btn refuses the tabs for add-ons and inventory if the car can still be
    // bought or claimed. The remembered panel may belong to one of them, so such a car starts with
    // its attributes.
    if (CanBuyOrClaimCar()) attriSubIndex1DIndex = AttributesPanel;
    else attriSubIndex1DIndex = Preferences::GetInt("AttriSubIndexPrefs", AttributesPanel);
    CarStatsOnClick_Btn(TabOfPanel(attriSubIndex1DIndex));
    // The charge isn't part of UpdateStatsTexts. It depends on a running timer and may cause a new
    // request, so it is brought up to date separately on opening.
    UpdatedChargeForSelectedCar();
    CarLvlReachedMaxLevelUIUpdate();
}

void Garage_CarSelection::CloseStatsWindow() {
    constexpr float duration = 0.2f;
    // Runs after the slide, when the panel has reached its hidden position. If the window is
    // opened again before that, EnableAttributesWindow stops the sequence.
    const auto onClosed = [this] {
        SliderAnimationReset();
        statsWindow.tyreDamage_Txt->SetText("");
        statsWindow.bodyDamage_Txt->SetText("");
        EmptyLevelAndDamageBars();
        sheildshineSq.Pause();
        shineSq.Pause();
    };
    carXpUpgradesBtnAnim->SetInteractable(false);
    statsWindowSlide.Append(TweenAnchoredPosition(*panels.attributesPanel, Axis::X, statsWindowHiddenX, duration));
    statsWindowSlide.Call(onClosed);
}

void Garage_CarSelection::UpdateAdOnsForTradableCar() {
    // A closed window is left alone. An open one goes through the handler of its button again to
    // show the changed car.
    if (!isAttributesOpened) return;
    buttons.statsTgl->SetOnWithoutNotify(true);
    AttributesOpenBtnOnClick();
}

// ---- tabs ----

void Garage_CarSelection::CarStatsOnClick_Btn(int tab) {
    // A row of the table below. The row for the car stats has no refusal and no sound, because
    // both are used only for the other two tabs.
    struct Tab {
        const char* event;
        StatsPanel defaultPanel;
        const char* refusal; // shown if the player doesn't own the car yet
        SoundType sound;
    };
    // The position in this table is the tab number. It is also the index into statsWindow.tabs and
    // tabContents, so all three need the same order.
    static constexpr Tab tabs[] = {{"car_stats", AttributesPanel, "", SoundType::None},
                                   {"addons", AccessoriesPanel, "Purchase this car to customize with addons", SoundType::AddOnsBtnClick},
                                   {"inventory", PacksPanel, "Purchase this car to use inventory", SoundType::InventryBtnClick}};
    // Tab numbers outside the table are ignored, which also protects the array access below.
    if (tab < 0 || tab >= int(std::size(tabs))) return;
    const Tab& selectedTab = tabs[tab];
    const bool isCarStats = tab == 0;
    // The car stats need no sound here, because SwitchStatsPanel plays the one of the panel that
    // opens.
    if (!isCarStats) PlayClickSound(selectedTab.sound);
    LogGarageEvent(selectedTab.event);
    // Returns before anything is selected, so the previous tab and the remembered panel stay as
    // they are. The event has been logged by then, so refused clicks are counted as well.
    if (!isCarStats && CanBuyOrClaimCar()) {
        PopupManager::instance->ShowPopup(selectedTab.refusal, "INFO", "GOT IT", {}, false, {}, {}, {}, true);
        return;
    }

    // Open the panel that was opened last, if it belongs to this tab.
    if (TabOfPanel(attriSubIndex1DIndex) != tab) attriSubIndex1DIndex = selectedTab.defaultPanel;
    // The tab changes at once, even if its data has yet to be fetched.
    SelectTab(statsWindow.tabs, statsWindow.tabContents, tab);
    // The car stats come from the car's record, but the other tabs need addOnsData. If a request
    // for it is already running, no second one is started.
    const bool isLoaded = isCarStats || addOnsData;
    if (isLoaded) OpenAttributed1DArrayIndex(attriSubIndex1DIndex);
    else if (!get_addons_corotuine) FetchAddOnsData(); // opens the panel when the reply arrives
}

void Garage_CarSelection::OpenAttributed1DArrayIndex(int index) {
    // OpenStatsWindow reads this value the next time it opens the window for a car that can't be
    // bought or claimed.
    Preferences::SetInt("AttriSubIndexPrefs", index);
    switch (index) {
    case UpgradesPanel: CarSelectionUpgradesSlidersAnimation(); break;
    case AttributesPanel: CarSelectionAttributesSlidersAnimation(); break;
    case AiLearningPanel: CarSelectionAISlidersAnimation(); break;
    case AccessoriesPanel: OnClick_AddOns_Accessories(); break;
    case WeaponsPanel: OnClick_AddOns_Weapons(); break;
    case BluePrintsPanel: OnClick_Inventory_BluePrints(); break;
    case PacksPanel: OnClick_Inventory_Packs(); break;
    default: break;
    }
}

// ---- the three panels of the car stats ----

// Opens one of the three panels with empty bars. Then the caller adds the animations that fill the bars to statsSq.
void Garage_CarSelection::SwitchStatsPanel(StatsPanel panel, SoundType sound, const char* event) {
    PlayClickSound(sound);
    // Has to be set before SliderAnimationReset, which uses it to choose the bars to empty. These
    // are the bars of the panel that opens, so that they can fill from zero.
    carAttributesSelected_Index = panel;
    attriSubIndex1DIndex = panel;
    Preferences::SetInt("AttriSubIndexPrefs", panel);
    // The value of the panel is used as an index here and as a factor for the glowing line below.
    // The values of the three panels therefore have to match the order of the tabs on the screen.
    SelectTab(statsWindow.statsTabs, statsWindow.statsContents, panel);
    SliderAnimationReset();

    // The glowing line moves by this distance per tab: a panel with the value 2 puts it at x =
    // 420.
    constexpr float tabWidth = 210;
    // SliderAnimationReset must come before this assignment, because it stops whatever statsSq
    // holds. The line's move is the first entry, and the callers insert their bars alongside it.
    statsSq = TweenSequence(this);
    statsSq.Append(TweenAnchoredPosition(*statsWindow.glowLine, Axis::X, float(panel) * tabWidth, 0.2f));
    LogGarageEvent(event);
}

// Stops the animations of the car stats and empties the bars of the selected panel.
void Garage_CarSelection::SliderAnimationReset() {
    // Stop the animations before emptying the bars, or a running one would fill them again.
    statsSq.Stop();
    hX9GlowAnimation.Stop();
    // The bars of the other panels may keep their values. SwitchStatsPanel empties them when their
    // panel is opened.
    if (carAttributesSelected_Index == UpgradesPanel) {
        for (const Ref<RPTuneUpgradeItem>& row : statsWindow.upgradesItems) row->Clear();
    } else if (carAttributesSelected_Index == AttributesPanel) {
        for (const AttributeBar& bar : statsWindow.attributes) {
            bar.minimum->SetFillAmount(0);
            bar.current->SetFillAmount(0);
            bar.maximum->SetFillAmount(0);
        }
    } else if (carAttributesSelected_Index == AiLearningPanel) {
        for (const Ref<Picture>& bar : statsWindow.aiSliders) bar->SetFillAmount(0);
    }
}

void Garage_CarSelection::CarSelectionUpgradesSlidersAnimation() {
    // SendWorkshopRequest may have left this text on.
    statsWindow.plsWaitTxt_GO->SetActive(false);
    SwitchStatsPanel(UpgradesPanel, SoundType::GarageUpgrade, "upgrades");
    const CarDetails& car = *SelectedCar();
    // Stays disabled until OnTunePositiveBtnClicked accepts a point, since there is nothing to
    // send before that.
    tuneUpBtnAnim->SetInteractable(false);
    // tunableData is the working copy of the points. Assigning counts it down while the record
    // stays unchanged, so the difference is what the player has assigned: with 5 in the record and
    // 3 here, it is 2. Opening the panel again discards this difference.
    tunableData = RacePoints();
    ShowRacePoints(tunableData);

    // The car with the id "1" can be tuned even if its status is locked. Any other car has to be
    // unlocked, and both need at least one race point.
    const bool isStarterCar = car.unit_id == "1";
    const bool canAssignPoints = tunableData > 0 && (isStarterCar || car.unit_status != CarTypeEnum::IsLocked);
    const std::string pendingColour = statsWindow.racePoint_Txt->GetColour().ToHex();
    // A row asks before it changes its count. The handler answers through confirm: whether the
    // step is accepted, and whether the row may add or subtract further points.
    const auto onAdd = [this](UpgradeData row, const RPTuneUpgradeItem::Confirm& confirm) { OnTunePositiveBtnClicked(int(row), confirm); };
    const auto onSubtract = [this](UpgradeData row, const RPTuneUpgradeItem::Confirm& confirm) { OnTuneNegativeBtnClicked(int(row), confirm); };

    // The order is that of UpgradeData, because the index is cast to it below. CarTuneUPButton and
    // OnTunedUp go through the rows in the same order.
    const std::array<const UpgradePercentage*, 4> upgrades{&car.upgr.body_durabality, &car.upgr.luck_factor, &car.upgr.ai_chip, &car.upgr.tyre_durabality};
    for (size_t i = 0; i < upgrades.size(); ++i) {
        RPTuneUpgradeItem& row = *statsWindow.upgradesItems[i];
        row.Init(UpgradeData(i), pendingColour, *upgrades[i], canAssignPoints, onAdd, onSubtract);
        // The bars overlap: they start at 0, 0.1, 0.2 and 0.3 seconds and take 0.3 seconds each.
        // With the wait put in front at the end, the last one is full after 0.2 + 0.3 + 0.3 = 0.8
        // seconds.
        const float startTime = float(i) * 0.1f;
        constexpr float duration = 0.3f;
        statsSq.Insert(startTime, TweenFill(*row.GetSlider(), upgrades[i]->percentage * percent, duration));
        // The row is told when its own bar is full, not when all are. It is captured by reference,
        // so the rows have to exist as long as statsSq can run.
        statsSq.CallAt(startTime + duration, [&row] { row.SetTuneOnAfterAnim(); });
    }
    // Shifts everything that is in the sequence by now, including the glowing line, so it has to
    // come last.
    statsSq.PrependWait(0.2f);
}

// Opens the upgrades panel unless it is open already. Called before an upgrade or a repair.
void Garage_CarSelection::OpenUpgradesPanel() {
    // Returning here also keeps race points that are assigned but not sent. Opening the panel
    // again would reset tunableData and the rows.
    if (attriSubIndex1DIndex == UpgradesPanel) return;
    // Has to be set before the call. Otherwise CarStatsOnClick_Btn could open the panel used last,
    // or the tab's default, which is the attributes panel.
    attriSubIndex1DIndex = UpgradesPanel;
    CarStatsOnClick_Btn(TabOfPanel(UpgradesPanel));
}

void Garage_CarSelection::CarSelectionAttributesSlidersAnimation() {
    // Comes first, because it empties the bars and creates the sequence that the loop fills.
    SwitchStatsPanel(AttributesPanel, SoundType::GarageAttribute, "attributes");
    const CarAttributes& attributes = SelectedCar()->attr;
    const std::array<const AttributesValues*, 4> values{&attributes.top_speedData.vis, &attributes.acceleration_Data.vis, &attributes.handling_Data.vis,
                                                        &attributes.brake_Data.vis};
    for (size_t i = 0; i < values.size(); ++i) {
        const AttributeBar& bar = statsWindow.attributes[i];
        const float startTime = float(i) * 0.1f;
        constexpr float duration = 0.2f;
        // The three bars of an attribute fill together, and each attribute starts 0.1 seconds
        // after the one before. The last starts at 0.3 and ends at 0.5 seconds.
        statsSq.Insert(startTime, TweenFill(*bar.minimum, values[i]->min_percentage * percent, duration));
        statsSq.Insert(startTime, TweenFill(*bar.current, float(values[i]->percentage) * percent, duration));
        statsSq.Insert(startTime, TweenFill(*bar.maximum, values[i]->max_percentage * percent, duration));
    }
}

void Garage_CarSelection::CarSelectionAISlidersAnimation() {
    SwitchStatsPanel(AiLearningPanel, SoundType::GarageAIMode, "ai_mode");
    const CarAIMode& ai = SelectedCar()->ai;
    // The order has to match aiSliders and aiValues, which are accessed with the same index.
    const std::array<int, 5> percentages{ai.obstacle_aware_acceleration.percentage, ai.optimal_steer_tracking.percentage, ai.drift_control.percentage,
                                         ai.r_p_monitering.percentage, ai.a_c_management.percentage};
    for (size_t i = 0; i < percentages.size(); ++i) {
        const float startTime = float(i) * 0.1f;
        constexpr float duration = 0.2f;
        statsSq.Insert(startTime, TweenFill(*statsWindow.aiSliders[i], float(percentages[i]) * percent, duration));
        // The number appears at once, while its bar is still filling.
        statsWindow.aiValues[i]->SetText(std::to_string(percentages[i]) + "%");
    }
    constexpr Vector3 halfTurn{0, 0, 180};
    constexpr float halfTurnDuration = 5;
    // Each repeat adds another half turn to the angle reached so far, so the ring turns on without
    // jumping back, once around in 10 seconds. Linear easing keeps the speed even from one repeat
    // to the next. SliderAnimationReset ends it.
    hX9GlowAnimation = TweenRotationBy(statsWindow.glowRing->transform, halfTurn, halfTurnDuration);
    hX9GlowAnimation.Eased(Ease::Linear).Repeat(endless, Loop::Incremental);
}

// ---- assigning race points ----

int Garage_CarSelection::RacePoints() const { return SelectedCar()->upgr.race_point; }
// Takes the number as a parameter, because the label often differs from the record: it shows
// tunableData while points are being assigned, and values in between while OnUpgraded counts.
void Garage_CarSelection::ShowRacePoints(int points) { statsWindow.racePoint_Txt->SetText(std::to_string(points) + " RP"); }

// Returns true if the player has assigned race points, but not sent them yet.
bool Garage_CarSelection::HasAssignedPoints() const {
    // The rows only count while the upgrades panel is selected. Counts left in them under another
    // panel are ignored.
    const auto hasPoints = [](const Ref<RPTuneUpgradeItem>& row) { return row->GetTunedCount() > 0; };
    return carAttributesSelected_Index == UpgradesPanel && std::ranges::any_of(statsWindow.upgradesItems, hasPoints);
}

// Called when the player wants to assign a race point to this row.
void Garage_CarSelection::OnTunePositiveBtnClicked(int row, const RPTuneUpgradeItem::Confirm& confirm) {
    // With 1 point left, the click is accepted and tunableData becomes 0. arePointsLeft is worked
    // out after that, so it is false and no row can add another point.
    const bool isAccepted = tunableData > 0;
    if (isAccepted) {
        --tunableData;
        ShowRacePoints(tunableData);
    }
    const bool arePointsLeft = tunableData > 0;
    confirm(isAccepted, arePointsLeft, true);
    tuneUpBtnAnim->SetInteractable(true);
    SetButtonsOfOtherRows(row, arePointsLeft, true);
}

// Called when the player wants to take back a race point that they have assigned to this row, but not sent yet.
void Garage_CarSelection::OnTuneNegativeBtnClicked(int row, const RPTuneUpgradeItem::Confirm& confirm) {
    // RacePoints() is still the total from the record, so there is something to take back only
    // while tunableData is lower. With 5 in the record and 4 here, the click is accepted, both are
    // 5 again, and the button for tuning is disabled.
    const bool isAccepted = tunableData < RacePoints();
    if (isAccepted) {
        ++tunableData;
        ShowRacePoints(tunableData);
    }
    const bool arePointsAssigned = tunableData < RacePoints();
    confirm(isAccepted, true, arePointsAssigned);
    tuneUpBtnAnim->SetInteractable(arePointsAssigned);
    SetButtonsOfOtherRows(row, true, arePointsAssigned);
}

void Garage_CarSelection::SetButtonsOfOtherRows(int row, bool canAdd, bool canSubtract) {
    // The clicked row is left out, because confirm has already told it the state of its buttons.
    for (size_t i = 0; i < statsWindow.upgradesItems.size(); ++i)
        if (int(i) != row) statsWindow.upgradesItems[i]->ToggleTuneUpBtns(canAdd, canSubtract);
}

// ---- the highest level ----

// Shows the car's progress to the next level, or the panel for the highest level.
void Garage_CarSelection::CarLvlReachedMaxLevelUIUpdate() {
    constexpr int maxLevel = 30;
    constexpr float scaleDuration = 0.2f;
    // Level 29 still shows the progress, while level 30 and anything above it shows the other
    // panel.
    const bool isMaxLevel = SelectedCar()->level.c_lvl >= maxLevel;
    // Moves the reflections back before the sequences are restarted below, so that they don't
    // start from wherever they were paused.
    if (isMaxLevel) ResetShineValuesAndKillAnimation();
    statsWindow.levelPanel->object.SetActive(!isMaxLevel);
    statsWindow.maxLevelPanel->object.SetActive(isMaxLevel);
    TweenScale(statsWindow.levelPanel->transform, isMaxLevel ? 0 : 1, scaleDuration);
    TweenScale(statsWindow.maxLevelPanel->transform, isMaxLevel ? 1 : 0, scaleDuration);
    if (isMaxLevel) {
        sheildshineSq.Restart();
        shineSq.Restart();
    } else {
        // Below the highest level the reflections aren't visible, so their sequences only pause.
        // CloseStatsWindow pauses them, too.
        sheildshineSq.Pause();
        shineSq.Pause();
    }
}

// Stops the reflections on the panel for the highest level and moves them back to where they start.
void Garage_CarSelection::ResetShineValuesAndKillAnimation() {
    constexpr Vector2 shieldShineStart{-69, -69};
    sheildshineSq.Pause();
    shineSq.Pause();
    for (const Ref<Picture>& shine : statsWindow.maxShines) {
        shine->SetAlpha(0);
        UiRect* rect = UiRect::On(shine->object);
        // Only X goes back to the start. Each reflection keeps its own height.
        rect->SetAnchoredPosition({0, rect->AnchoredPosition().y});
    }
    statsWindow.shieldShine_Rect->SetAnchoredPosition(shieldShineStart);
}

// ---- charge ----

static std::string ChargeTimerKey(const CarDetails& car) { return TimerKey(TimerEventType::CarChargeTimer, car.unit_id); }

// Starts a timer that ends when the selected car gets its next charge. The timer keeps running if the player selects another car.
void Garage_CarSelection::StartChargeTimer() {
    const CarDetails& car = *SelectedCar();
    // Remove the car's earlier timer first, so that the new one counts from the time in the
    // current record. This also clears it if the car turns out to be full.
    EventTimer::instance->RemoveEvent(ChargeTimerKey(car));
    const bool isFull = car.charge.charge_time <= 0;
    if (isFull) return;
    // Copies the id instead of keeping a pointer to the record, because the timer can outlast the
    // selection and the record. Comparing ids tells whether the car is still the selected one.
    const auto isSelected = [this, unitId = car.unit_id] { return SelectedCar() && SelectedCar()->unit_id == unitId; };
    const auto onTick = [this, isSelected](int) {
        if (isSelected()) ShowTimeToNextCharge();
    };
    const auto onCharged = [this, isSelected, unitId = car.unit_id] {
        // The cached record still has the old charge. It is dropped even if another car is
        // selected by now, or that car would later be shown with a charge too few.
        cachedCarDetails.erase(unitId);
        if (object.IsActive() && isSelected()) UpdatedChargeForSelectedCar();
    };
    EventTimer::instance->RegisterForTimer(ChargeTimerKey(car), car.charge.charge_time, onTick, onCharged, this);
}

// Shows the charge of the selected car. If the car has gained a charge since its record was requested, requests the record again.
void Garage_CarSelection::UpdatedChargeForSelectedCar() {
    const CarDetails& car = *SelectedCar();
    // Shown as current and highest charge, such as "3/5".
    statsWindow.charge_Txt->SetText(std::to_string(car.charge.cur_chrg) + "/" + std::to_string(car.charge.max_chrg));
    ShowTimeToNextCharge();
    const bool isTimerRunning = EventTimer::instance->ExpiryTime(ChargeTimerKey(car)) != 0;
    // The record says that a charge was still due, but its timer is no longer running. So the time
    // has passed, and the record is out of date.
    const bool hasNewCharge = car.charge.charge_time > 0 && !isTimerRunning;
    if (hasNewCharge) RefreshCarInBackground();
}

void Garage_CarSelection::ShowTimeToNextCharge() {
    const CarDetails& car = *SelectedCar();
    const int secondsLeft = EventTimer::instance->RemainingTime(ChargeTimerKey(car));
    constexpr int secondsPerHour = 3600;
    // Chosen by the whole charge time instead of the time left, so that the format doesn't change
    // during the countdown. With a charge time of 7200 seconds, the last 90 are still shown with
    // hours. Exactly 3600 counts as short.
    const bool showsHours = car.charge.charge_time > secondsPerHour;
    std::string time;
    // Without a running countdown the text stays empty, which clears the label.
    if (secondsLeft > 0) time = showsHours ? ClockTextWithHours(secondsLeft) : ClockText(secondsLeft);
    statsWindow.chargeTimer_Txt->SetText(time);
}

// ---- special effects: flames and invisibility ----

// Sets the switch to what the car shows now: on if the car looks normal, off if it burns or is invisible.
void Garage_CarSelection::UpdateEffectsSwitchState() {
    const CarMaker* maker = SelectedCarMaker();
    const CarDetails* car = SelectedCar();
    // Until the car is built, its materials and flames say nothing about its look, so the switch
    // keeps its state.
    if (!maker || !maker->isCarBuilt || !car) return;
    // During the transition, the car counts as invisible from the point where the value passes
    // 0.5.
    const bool isInvisible = car->invisibility == 1 && maker->bodyMat && maker->bodyMat->GetFloat("_Value") > 0.5f;
    const auto isPlaying = [](const Ref<ParticleEffect>& flame) { return flame && flame->IsPlaying(); };
    // Checking the wheels is enough, because ToggleSpecialEffects starts and stops all flames
    // together.
    const bool isBurning = car->flames == 1 && std::ranges::any_of(maker->wheelFlames, isPlaying);
    buttons.vfxToggle->SetOnWithoutNotify(!isInvisible && !isBurning);
}

// Returns the flames on the bonnet, the grille and the wheels. Some may be null.
static std::vector<ParticleEffect*> FlamesOf(const CarMaker& maker) {
    std::vector<ParticleEffect*> flames;
    // Needs flamesGO, so callers have to check it first, as ToggleSpecialEffects does.
    for (int i = 0; i < maker.flamesGO->ChildCount(); ++i) flames.push_back(maker.flamesGO->Child(i)->Get<ParticleEffect>());
    for (const Ref<ParticleEffect>& wheelFlame : maker.wheelFlames) flames.push_back(wheelFlame);
    return flames;
}

void Garage_CarSelection::ToggleSpecialEffects(bool isOn) {
    if (!isOn) PlayClickSound(SoundType::PopupClose);
    CarMaker* maker = SelectedCarMaker();
    const CarDetails* car = SelectedCar();
    if (!maker || !maker->isCarBuilt || !car) return;
    // On means the normal look, so switching on stops the flames and switching off lights them. A
    // car can have both effects, so the two conditions are independent.
    if (car->flames == 1 && maker->flamesGO) {
        for (ParticleEffect* flame : FlamesOf(*maker)) {
            if (!flame) continue;
            if (isOn) flame->Stop();
            else flame->Play();
        }
    }
    if (car->invisibility == 1) {
        // The mesh has to be active before the transition to 1 begins. On the way back to 0, it
        // isn't switched here.
        if (!isOn && maker->invisibleMesh) maker->invisibleMesh->SetActive(true);
        maker->AnimateTransitionForInvisibleCar(isOn ? 0 : 1);
    }
}

} // namespace zento
