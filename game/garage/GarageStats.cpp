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
#include "game/vehicle/CarMaker.h"

#include <algorithm>

// The window at the right: level, damage and charge, and the three panels of the car's stats.
namespace zento {

static constexpr float percent = 0.01f;
static constexpr int carStats = 0, accessories = 3, none = 5, packs = 7; // sub-panels: three a tab

// The chosen one of a row of tabs cannot be pressed again, and its content is the one that shows.
static void ShowTab(const std::vector<Ref<CustomButton>>& tabs, const std::vector<Ref<SceneObject>>& contents, int chosen) {
    for (size_t i = 0; i < tabs.size(); ++i) {
        tabs[i]->SetInteractable(int(i) != chosen);
        contents[i]->SetActive(int(i) == chosen);
    }
}

// ---- opening ----

void Garage_CarSelection::ShowWindowTexts() {
    const CarDetails& car = *Car();
    const CarXp& level = car.level;
    window.carType_Txt->object.SetActive(!car.carCatergory.empty());
    window.carType_Txt->SetText(car.carCatergory);
    window.rarity_Txt->SetText(car.rarity);
    window.currentXp_Txt->SetText(std::to_string(level.cur_bp) + " XP");
    window.currentCards_Txt->SetText(std::to_string(level.cur_bp) + " CARDS");
    window.cardsNeeded_Txt->SetText(std::to_string(level.max_bp) + " CARDS");
    ShowLevel(level.c_lvl);
    window.tyreDamage_Txt->SetText(std::to_string(car.repair.tyre_repair.v));
    window.bodyDamage_Txt->SetText(std::to_string(car.repair.body_repair.v));

    const auto& [speed, acceleration, handling, brake, weight] = car.attr;
    const std::array<std::string, 4> values{speed.vis.value + " KMPH", acceleration.vis.value + " SEC/100 KMPH", handling.vis.value + "%", brake.vis.value};
    for (size_t i = 0; i < values.size(); ++i) window.attributes[i].value->SetText(values[i]);
    window.weight_Txt->SetText(std::to_string(weight) + " KG");
    ImprovedStatsValues(car.attr);
}

void Garage_CarSelection::ShowLevel(int level) { window.level_Txt->SetText("<size=30> LVL </size>\n" + std::to_string(level)); }

void Garage_CarSelection::ImprovedStatsValues(const CarAttributes& attributes) {
    const std::array<std::pair<const char*, const AttributesVisValues*>, 4> marks{
        {{"+ ", &attributes.top_speedData}, {"- ", &attributes.acceleration_Data}, {"+ ", &attributes.handling_Data}, {"- ", &attributes.brake_Data}}};
    for (size_t i = 0; i < marks.size(); ++i) {
        const std::string& improved = marks[i].second->vis.improvedValue;
        window.attributes[i].improvedMark->SetActive(!improved.empty());
        window.attributes[i].improved->SetText(marks[i].first + improved);
    }
}

void Garage_CarSelection::EnableAttributesWindow(bool open) {
    const CarDetails* car = Car();
    if (!car || !GameDataManager::instance->playerData->_isOnBoardingComplete) return;
    carAttributesSelected_Index = 1;
    ShowWindowTexts();
    window.rarity_Txt->object.SetActive(false);
    window.typeRarityRow->SetEnabled(false);
    for (const auto& bar : {window.carXpLevelSlider, window.tyreDamage_FillImage, window.bodyDamage_FillImage}) bar->SetFillAmount(0);
    for (const auto& bar : {window.tyreDamage_FillImage, window.bodyDamage_FillImage}) bar->SetColour(damageColour);
    carXpUpgradesBtnAnim->SetInteractable(car->level.c_s_btn == "Y");
    bodyRepairBtnAnim->SetInteractable(car->repair.body_repair.c_s_btn == "Y");
    tyreRepairBtnAnim->SetInteractable(car->repair.tyre_repair.c_s_btn == "Y");

    buttons.statsTgl->SetOnWithoutNotify(open);
    windowSlide.Stop();
    windowSlide = TweenSequence(this);
    constexpr float in = 0.3f, out = 0.2f;
    if (!open) {
        carXpUpgradesBtnAnim->SetInteractable(false);
        windowSlide.Append(TweenAnchoredPosition(*panels.attributesPanel, Axis::X, windowOut, out)).Call([this] {
            SliderAnimationReset();
            for (const auto& text : {window.tyreDamage_Txt, window.bodyDamage_Txt}) text->SetText("");
            for (const auto& bar : {window.carXpLevelSlider, window.tyreDamage_FillImage, window.bodyDamage_FillImage}) bar->SetFillAmount(0);
            sheildshineSq.Pause();
            shineSq.Pause();
        });
        return;
    }
    window.rarity_Txt->object.SetActive(!car->rarity.empty());
    window.rarity_Txt->SetText(car->rarity);
    window.typeRarityRow->SetEnabled(true);
    windowSlide.Append(TweenAnchoredPosition(*panels.attributesPanel, Axis::X, windowIn, in));
    windowSlide.Append(TweenFill(*window.carXpLevelSlider, float(car->level.percentage) * percent, in));
    windowSlide.Join(TweenFill(*window.tyreDamage_FillImage, float(car->repair.tyre_repair.v) * percent, in));
    windowSlide.Join(TweenFill(*window.bodyDamage_FillImage, float(car->repair.body_repair.v) * percent, in));

    attriSubIndex1DIndex = IsNotOwned() ? 1 : Preferences::GetInt("AttriSubIndexPrefs", 1);
    CarStatsOnClick_Btn(attriSubIndex1DIndex / 3);
    UpdatedChargeForSelectedCar();
    CarLvlReachedMaxLevelUIUpdate();
}

void Garage_CarSelection::UpdateAdOnsForTradableCar() {
    if (!isAttributesOpened) return;
    buttons.statsTgl->SetOnWithoutNotify(true);
    AttributesOpenBtnOnClick();
}

// ---- tabs ----

void Garage_CarSelection::CarStatsOnClick_Btn(int tab) {
    struct Tab {
        const char* event;
        int first, last, usual; // sub-panels
        const char* refusal;    // while the car is not the player's
        SoundType sound;
    };
    static constexpr Tab tabs[] = {{"car_stats", carStats, 2, 1, "", SoundType::None},
                                   {"addons", accessories, none, accessories, "Purchase this car to customize with addons", SoundType::AddOnsBtnClick},
                                   {"inventory", 6, packs, packs, "Purchase this car to use inventory", SoundType::InventryBtnClick}};
    if (tab < 0 || tab >= int(std::size(tabs))) return;
    const Tab& chosen = tabs[tab];
    if (tab > 0) PlayClickSound(chosen.sound);
    LogGarage(chosen.event);
    if (tab > 0 && IsNotOwned()) return PopupManager::instance->ShowPopup(chosen.refusal, "INFO", "GOT IT", {}, false, {}, {}, {}, true);
    if (attriSubIndex1DIndex < chosen.first || attriSubIndex1DIndex > chosen.last) attriSubIndex1DIndex = chosen.usual;
    ShowTab(window.tabs, window.tabContents, tab);
    if (tab == 0 || addOnsData) OpenAttributed1DArrayIndex(attriSubIndex1DIndex);
    else if (!get_addons_corotuine) FetchAddOnsData();
}

void Garage_CarSelection::OpenAttributed1DArrayIndex(int index) {
    Preferences::SetInt("AttriSubIndexPrefs", index);
    switch (index) {
    case 0: return CarSelectionUpgradesSlidersAnimation();
    case 1: return CarSelectionAttributesSlidersAnimation();
    case 2: return CarSelectionAISlidersAnimation();
    case 3: return OnClick_AddOns_Accessories();
    case 4: return OnClick_AddOns_Weapons();
    case 6: return OnClick_Inventory_BluePrints();
    case 7: return OnClick_Inventory_Packs();
    default: return;
    }
}

// ---- the three panels of the stats ----

void Garage_CarSelection::ShowStatsPanel(int panel, SoundType sound, const char* event) {
    PlayClickSound(sound);
    carAttributesSelected_Index = attriSubIndex1DIndex = panel; // it comes again with new data
    Preferences::SetInt("AttriSubIndexPrefs", panel);
    ShowTab(window.statsTabs, window.statsContents, panel);
    SliderAnimationReset();
    constexpr float tabWidth = 210, seconds = 0.2f;
    statsSq = TweenSequence(this);
    statsSq.Append(TweenAnchoredPosition(*window.glowLine, Axis::X, float(panel) * tabWidth, seconds));
    LogGarage(event);
}

void Garage_CarSelection::SliderAnimationReset() {
    statsSq.Stop();
    hX9GlowAnimation.Stop();
    if (carAttributesSelected_Index == 0)
        for (const Ref<RPTuneUpgradeItem>& row : window.upgradesItems) row->Clear();
    if (carAttributesSelected_Index == 1)
        for (const AttributeBar& bar : window.attributes)
            for (const auto& mark : {bar.minimum, bar.current, bar.maximum}) mark->SetFillAmount(0);
    if (carAttributesSelected_Index == 2)
        for (const Ref<Picture>& bar : window.aiSliders) bar->SetFillAmount(0);
}

void Garage_CarSelection::CarSelectionUpgradesSlidersAnimation() {
    window.plsWaitTxt_GO->SetActive(false);
    ShowStatsPanel(0, SoundType::GarageUpgrade, "upgrades");
    const CarDetails& car = *Car();
    tuneUpBtnAnim->SetInteractable(false);
    tunableData = RacePoints();
    ShowRacePoints(tunableData);
    const bool isAvailable = tunableData > 0 && (car.unit_id == "1" || car.unit_status != CarTypeEnum::IsLocked);
    const std::array<const UpgradePercentage*, 4> values{&car.upgr.body_durabality, &car.upgr.luck_factor, &car.upgr.ai_chip, &car.upgr.tyre_durabality};
    const std::string colour = window.racePoint_Txt->GetColour().ToHex();
    for (size_t i = 0; i < values.size(); ++i) {
        RPTuneUpgradeItem& row = *window.upgradesItems[i];
        row.Init(
            UpgradeData(i), colour, *values[i], isAvailable,
            [this](UpgradeData which, RPTuneUpgradeItem::Reply reply) { OnTunePositiveBtnClicked(int(which), reply); },
            [this](UpgradeData which, RPTuneUpgradeItem::Reply reply) { OnTuneNegativeBtnClicked(int(which), reply); });
        constexpr float delay = 0.1f, seconds = 0.3f;
        statsSq.Insert(float(i) * delay, TweenFill(*row.GetSlider(), values[i]->percentage * percent, seconds));
        statsSq.CallAt(float(i) * delay + seconds, [&row] { row.SetTuneOnAfterAnim(); });
    }
    statsSq.PrependWait(0.2f);
}

// What work on the car changes, whatever the window shows.
void Garage_CarSelection::ShowUpgrades() {
    if (attriSubIndex1DIndex == 0) return;
    attriSubIndex1DIndex = 0;
    CarStatsOnClick_Btn(carStats);
}

void Garage_CarSelection::CarSelectionAttributesSlidersAnimation() {
    ShowStatsPanel(1, SoundType::GarageAttribute, "attributes");
    const CarAttributes& car = Car()->attr;
    const std::array<const AttributesValues*, 4> values{&car.top_speedData.vis, &car.acceleration_Data.vis, &car.handling_Data.vis, &car.brake_Data.vis};
    for (size_t i = 0; i < values.size(); ++i) {
        constexpr float delay = 0.1f, seconds = 0.2f;
        const AttributeBar& bar = window.attributes[i];
        statsSq.Insert(float(i) * delay, TweenFill(*bar.minimum, values[i]->min_percentage * percent, seconds));
        statsSq.Insert(float(i) * delay, TweenFill(*bar.current, float(values[i]->percentage) * percent, seconds));
        statsSq.Insert(float(i) * delay, TweenFill(*bar.maximum, values[i]->max_percentage * percent, seconds));
    }
}

void Garage_CarSelection::CarSelectionAISlidersAnimation() {
    ShowStatsPanel(2, SoundType::GarageAIMode, "ai_mode");
    const CarAIMode& ai = Car()->ai;
    const std::array<int, 5> values{ai.obstacle_aware_acceleration.percentage, ai.optimal_steer_tracking.percentage, ai.drift_control.percentage,
                                    ai.r_p_monitering.percentage, ai.a_c_management.percentage};
    for (size_t i = 0; i < values.size(); ++i) {
        constexpr float delay = 0.1f, seconds = 0.2f;
        statsSq.Insert(float(i) * delay, TweenFill(*window.aiSliders[i], float(values[i]) * percent, seconds));
        window.aiValues[i]->SetText(std::to_string(values[i]) + "%");
    }
    constexpr Vector3 halfTurn{0, 0, 180};
    hX9GlowAnimation = TweenRotationBy(window.glowRing->transform, halfTurn, 5);
    hX9GlowAnimation.Eased(Ease::Linear).Repeat(endless, Loop::Incremental);
}

// ---- giving out race points ----

int Garage_CarSelection::RacePoints() const { return Car()->upgr.race_point; }
void Garage_CarSelection::ShowRacePoints(int points) { window.racePoint_Txt->SetText(std::to_string(points) + " RP"); }

void Garage_CarSelection::OnTunePositiveBtnClicked(int row, const RPTuneUpgradeItem::Reply& confirm) {
    const bool wereFree = tunableData > 0;
    if (wereFree) ShowRacePoints(--tunableData);
    const bool areFree = tunableData > 0;
    confirm(wereFree, areFree, true);
    tuneUpBtnAnim->SetInteractable(true);
    ToggleOtherRows(row, areFree, true);
}

void Garage_CarSelection::OnTuneNegativeBtnClicked(int row, const RPTuneUpgradeItem::Reply& confirm) {
    const bool isReturned = tunableData < RacePoints();
    if (isReturned) ShowRacePoints(++tunableData);
    const bool areGiven = tunableData < RacePoints();
    confirm(isReturned, true, areGiven);
    tuneUpBtnAnim->SetInteractable(areGiven);
    ToggleOtherRows(row, true, areGiven);
}

void Garage_CarSelection::ToggleOtherRows(int row, bool canAdd, bool canSubtract) {
    for (size_t i = 0; i < window.upgradesItems.size(); ++i)
        if (int(i) != row) window.upgradesItems[i]->ToggleTuneUpBtns(canAdd, canSubtract);
}

// ---- the highest level ----

void Garage_CarSelection::CarLvlReachedMaxLevelUIUpdate() {
    constexpr int highest = 30;
    constexpr float seconds = 0.2f;
    const bool isHighest = Car()->level.c_lvl >= highest;
    if (isHighest) ResetShineValuesAndKillAnimation();
    window.levelPanel->object.SetActive(!isHighest);
    window.maxLevelPanel->object.SetActive(isHighest);
    TweenScale(window.levelPanel->transform, isHighest ? 0 : 1, seconds);
    TweenScale(window.maxLevelPanel->transform, isHighest ? 1 : 0, seconds);
    for (Sequence* shine : {&sheildshineSq, &shineSq}) {
        if (isHighest) shine->Restart();
        else shine->Pause();
    }
}

void Garage_CarSelection::ResetShineValuesAndKillAnimation() {
    constexpr Vector2 rest{-69, -69};
    sheildshineSq.Pause();
    shineSq.Pause();
    for (const Ref<Picture>& shine : window.maxShines) {
        shine->SetAlpha(0);
        UiRect* strip = UiRect::On(shine->object);
        strip->SetAnchoredPosition({0, strip->AnchoredPosition().y});
    }
    window.shieldShine_Rect->SetAnchoredPosition(rest);
}

// ---- charge ----

static std::string ChargeTimer(const CarDetails& car) { return TimerKey(TimerEventType::CarChargeTimer, car.unit_id); }

// It goes on whichever car is shown.
void Garage_CarSelection::CountToNextCharge() {
    const CarDetails& car = *Car();
    EventTimer::instance->RemoveEvent(ChargeTimer(car));
    if (car.charge.charge_time <= 0) return; // it is full
    const auto updateIfShown = [this, unit = car.unit_id](int) {
        if (Car() && Car()->unit_id == unit) ShowTimeToNextCharge();
    };
    const auto askForCharge = [this, unit = car.unit_id] {
        cachedCarDetails.erase(unit);
        if (object.IsActive() && Car() && Car()->unit_id == unit) UpdatedChargeForSelectedCar();
    };
    EventTimer::instance->RegisterForTimer(ChargeTimer(car), car.charge.charge_time, updateIfShown, askForCharge, this);
}

void Garage_CarSelection::UpdatedChargeForSelectedCar() {
    const CarDetails& car = *Car();
    window.charge_Txt->SetText(std::to_string(car.charge.cur_chrg) + "/" + std::to_string(car.charge.max_chrg));
    ShowTimeToNextCharge();
    const bool hasCharged = car.charge.charge_time > 0 && EventTimer::instance->ExpiryTime(ChargeTimer(car)) == 0;
    if (hasCharged) FetchCarQuietly();
}

void Garage_CarSelection::ShowTimeToNextCharge() {
    const CarDetails& car = *Car();
    const int seconds = EventTimer::instance->RemainingTime(ChargeTimer(car));
    const bool hasHours = car.charge.charge_time > 3600;
    window.chargeTimer_Txt->SetText(seconds <= 0 ? "" : hasHours ? ClockTextWithHours(seconds) : ClockText(seconds));
}

// ---- fire, and invisibility ----

// The switch stands as the car is: on while it shows nothing special.
void Garage_CarSelection::ReadEffectsSwitch() {
    const CarMaker* maker = Maker();
    const CarDetails* car = Car();
    if (!maker || !maker->isCarBuilt || !car) return;
    const bool isHidden = car->invisibility == 1 && maker->bodyMat && maker->bodyMat->GetFloat("_Value") > 0.5f;
    const auto isPlaying = [](const Ref<ParticleEffect>& flame) { return flame && flame->IsPlaying(); };
    const bool isBurning = car->flames == 1 && std::ranges::any_of(maker->wheelFlames, isPlaying);
    buttons.vfxToggle->SetOnWithoutNotify(!isHidden && !isBurning);
}

void Garage_CarSelection::ToggleSpecialEffects(bool isOn) {
    if (!isOn) PlayClickSound(SoundType::PopupClose);
    CarMaker* maker = Maker();
    const CarDetails* car = Car();
    if (!maker || !maker->isCarBuilt || !car) return;
    if (car->flames == 1 && maker->flamesGO) {
        std::vector<ParticleEffect*> fires;
        for (int i = 0; i < maker->flamesGO->ChildCount(); ++i) fires.push_back(maker->flamesGO->Child(i)->Get<ParticleEffect>()); // bonnet and grille
        for (const Ref<ParticleEffect>& flame : maker->wheelFlames) fires.push_back(flame);
        for (ParticleEffect* fire : fires) {
            if (!fire) continue;
            if (isOn) fire->Stop();
            else fire->Play();
        }
    }
    if (car->invisibility != 1) return;
    if (!isOn && maker->invisibleMesh) maker->invisibleMesh->SetActive(true);
    maker->AnimateTransitionForInvisibleCar(isOn ? 0 : 1);
}

} // namespace zento
