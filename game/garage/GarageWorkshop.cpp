#include "engine/ui/Label.h"
#include "engine/ui/UiTweens.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/ui/CustomToggle.h"
#include "game/core/ui/PaginatedResueScrollList.h"
#include "game/core/ui/PopupManager.h"
#include "game/core/ui/ProgressAnimButton.h"
#include "game/core/ui/ScreensManager.h"
#include "game/economy/CoinTypes.h"
#include "game/garage/Garage_CarSelection.h"
#include "game/garage/RPTuneUpgradeItem.h"
#include "game/garage/UpgradesVfx.h"
#include "game/online/rest/NetworkManager.h"
#include "game/vehicle/CarMaker.h"

#include <algorithm>
#include <cctype>

// Levels, repairs and tuning.
namespace zento {

// ---- what all of them have in common ----

void Garage_CarSelection::ResetWork(ProgressAnimButton& button, bool isInteractable) {
    button.ToggleFillAnim(false);
    button.SetInteractable(isInteractable);
    window.plsWaitTxt_GO->SetActive(false);
    panels.blockerImgGO->SetActive(false);
}

void Garage_CarSelection::Work(ProgressAnimButton& button, const std::string& progressText, const std::string& endpoint, FormFields form,
                               std::function<void(const Value&)> onDone) {
    ResetWork(button, true);
    panels.blockerImgGO->SetActive(true);
    button.ToggleFillAnim(true, progressText);
    TweenFill(*button.GetFilledImage(), 0.25f, 0.25f);
    window.plsWaitTxt_GO->SetActive(true);
    const auto giveUp = [this, &button] {
        ResetWork(button, true);
        AskForAllAnew();
    };
    const auto again = [=, this, &button] { Work(button, progressText, endpoint, form, onDone); };
    NetworkManager::instance->RegisterTimeOutErrorCallbacks(this, again, giveUp);
    NetworkManager::instance->GetApiData(this, endpoint, form, [this, giveUp, onDone](const ResponseData* reply) {
        if (reply->jObject["response_code"].ToInt() == 1) return onDone(reply->jObject);
        panels.blockerImgGO->SetActive(false);
        const std::string title = reply->jObject["popup_title"].ToText();
        PopupManager::instance->ShowPopup(this, reply->jObject["msg"].ToText(), title.empty() ? "ERROR" : title, "OK", {}, false, giveUp);
    });
}

FormFields Garage_CarSelection::WorkForm(const FormFields& more) const {
    FormFields form = UnitForm();
    form.emplace_back("request_id", NetworkManager::NewRequestId());
    form.insert(form.end(), more.begin(), more.end());
    return form;
}

static void VisitShop() { ScreensManager::instance->ShowScreen(ScreenName::ShopScreen); }

// The bar of what was done flashes, and is at rest again.
static void Flash(Graphic& graphic, int times, Action then = {}) { TweenAlpha(graphic, 0, 0.4f).Repeat(times, Loop::Yoyo).Then(std::move(then)); }

// ---- level ----

void Garage_CarSelection::CarUpgradeButton() {
    ShowUpgrades();
    const CarDetails& car = *Car();
    const bool isOrdinary = car.tradeable_type == AssetType::NonTradableCars, isMarket = car.tradeable_type == AssetType::TradableCars;
    const std::string currency = isOrdinary ? "ZC" : isMarket ? "QP" : "", price = std::to_string(car.level.zc) + " " + currency;
    const float balance = currency.empty() ? 0 : BalanceOf(*GameDataManager::instance->profileDetails, isOrdinary ? CoinTypes::ZC : CoinTypes::QP);
    PopupManager& box = *PopupManager::instance;
    if (balance >= float(car.level.zc))
        return box.ShowPopup(this, "Upgrade cost " + price + ", click PROCEED to continue", "ALERT", "PROCEED", "CANCEL", false, [this, asked = car.level.zc] {
            if (Car()->level.zc == asked) CarUpgradeAction();
            else CarUpgradeButton(); // an earlier level has turned out to be reached meanwhile
        });
    const std::string message = "You don’t have enough " + currency + ", " + price + " Required.";
    if (isOrdinary) box.ShowPopup(message, "INSUFFICIENT " + currency, "VISIT SHOP", "OK", false, VisitShop, {}, {}, true);
    else box.ShowPopup(message, "INSUFFICIENT " + currency, "GOT IT");
}

void Garage_CarSelection::CarUpgradeAction() {
    const FormFields form = WorkForm({{"zc", std::to_string(Car()->level.zc)}}); // the price that the player agreed to
    Work(*carXpUpgradesBtnAnim, "Upgrading", "upgrade_car_xplevel", form, [this](const Value& reply) { OnUpgraded(reply); });
}

void Garage_CarSelection::OnUpgraded(const Value& reply) {
    CarUpgradeResult result;
    result.zc = Car()->level.zc; // unless there is word of it
    ReadRecord(reply, result, "upgrade_car_xplevel");
    LogGarage("car_upgrade", "level_number_" + std::to_string(result.lvl));
    window.currentXp_Txt->SetText(std::to_string(result.min_bp) + " XP");
    window.currentCards_Txt->SetText(std::to_string(result.min_bp) + " CARDS");
    window.cardsNeeded_Txt->SetText(std::to_string(result.max_bp) + " CARDS");

    constexpr float fade = 0.4f;
    constexpr int flashes = 6;
    const CarDetails& car = *Car();
    workSq = TweenSequence(this);
    workSq.Insert(0, TweenFill(*carXpUpgradesBtnAnim->GetFilledImage(), 1, 0.5f));
    workSq.Insert(0, TweenBetween(car.level.c_lvl, result.lvl, 0.3f, [this](int level) { ShowLevel(level); }));
    workSq.Insert(0, TweenBetween(RacePoints(), result.rp, 0.5f, [this](int points) { ShowRacePoints(points); }));
    for (const auto& text : {window.level_Txt, window.racePoint_Txt}) {
        Tween flash = TweenAlpha(*text, 0, fade);
        workSq.Insert(0.3f, flash.Repeat(flashes, Loop::Yoyo));
    }
    workSq.Insert(0.4f, TweenFill(*window.carXpLevelSlider, float(result.percentage) / 100, 0.3f));
    workSq.PrependWait(0.2f).Then([this, reply, result] { PlayUpgrade(reply, result); });
}

void Garage_CarSelection::PlayUpgrade(const Value& reply, const CarUpgradeResult& result) {
    CarDetails& car = *Car();
    car.level = {result.lvl, result.percentage, result.min_bp, result.min_bp, result.max_bp, result.zc, result.c_s_btn};
    car.upgr.race_point = tunableData = result.rp;
    cachedCarDetails.clear(); // other cars of this model have lost the cards, too
    SetGarageModeView(GarageModeEnum::UpgradeVFXView);
    CarMaker& maker = *Maker();
    if (reply["upgr_visualization"].IsObject()) {
        ReadRecord(reply["upgr_visualization"], car.upgr_visualization, "upgrade_car_xplevel");
        maker.UpgradeVisualization();
    }
    PlaySfx(SoundType::GarageCarUpgradeButton);
    ResetWork(*carXpUpgradesBtnAnim, result.c_s_btn == "Y");
    CarLvlReachedMaxLevelUIUpdate();
    UpgradesVfx::instance->UpgradeCar(*maker.carGO, car.baseCarID, WhileAlive(this, Action([this, reply] {
                                                                                  SetGarageModeView(GarageModeEnum::DefaultView);
                                                                                  panels.blockerImgGO->SetActive(false);
                                                                                  if (!reply["reload_api"].ToBool())
                                                                                      StartRoutine(FetchAllApisAfterUpgradeFinished());
                                                                                  else if (reply["show_info"].ToBool())
                                                                                      PopupManager::instance->ShowPopup(reply["info"].ToText(), "INFO", "Ok",
                                                                                                                        {}, false, {}, {}, {}, true);
                                                                              })));
}

Routine Garage_CarSelection::FetchAllApisAfterUpgradeFinished() {
    FetchAddOnsData();
    co_await get_addons_corotuine;
    RefreshCar();
}

// ---- repairs ----

void Garage_CarSelection::CarBodyRepairButton() { AskToRepair(true); }
void Garage_CarSelection::CarTyreRepairButton() { AskToRepair(false); }

RepairSystem& Garage_CarSelection::DamageOf(bool isBody) const { return isBody ? Car()->repair.body_repair : Car()->repair.tyre_repair; }

void Garage_CarSelection::AskToRepair(bool isBody) {
    ShowUpgrades();
    const int price = DamageOf(isBody).ut;
    PopupManager& box = *PopupManager::instance;
    if (GameDataManager::instance->profileDetails->ut_balance < float(price)) {
        const std::string message = std::string("You don’t have enough ZC") + (isBody ? ". " : ", ") + std::to_string(price) + " ZC Required.";
        return box.ShowPopup(message, "INSUFFICIENT ZC", "VISIT SHOP", "OK", false, VisitShop, {}, {}, true);
    }
    const std::string message = std::string(isBody ? "Body" : "Tyre") + " repair will cost " + std::to_string(price) + " ZC, tap PROCEED to repair.";
    box.ShowPopup(this, message, "ALERT", "PROCEED", "CANCEL", false, [this, isBody] { RepairAction(isBody); });
}

void Garage_CarSelection::RepairAction(bool isBody) {
    Work(isBody ? *bodyRepairBtnAnim : *tyreRepairBtnAnim, "Repairing", "repair_car", WorkForm({{"repair_type", isBody ? "2" : "1"}}),
         [this, isBody](const Value&) { OnRepaired(isBody); });
}

void Garage_CarSelection::OnRepaired(bool isBody) {
    PlaySfx(SoundType::GarageRepairButton);
    SetGarageModeView(GarageModeEnum::UpgradeVFXView);
    LogGarage("repair", isBody ? "body" : "tyre");
    CarMaker& maker = *Maker();
    if (isBody) {
        maker.CleanBodyDamage();
        UpgradesVfx::instance->RepairEffect();
    }
    UpgradesVfx::instance->Repair(isBody ? maker.bodyMat : maker.wheelTireMat, WhileAlive(this, Action([this, isBody] {
                                                                                              SetGarageModeView(GarageModeEnum::DefaultView);
                                                                                              constexpr float pause = 0.2f;
                                                                                              CallAfter(pause, [this, isBody] { EmptyDamageBar(isBody); });
                                                                                          })));
}

void Garage_CarSelection::EmptyDamageBar(bool isBody) {
    ProgressAnimButton& button = isBody ? *bodyRepairBtnAnim : *tyreRepairBtnAnim;
    Picture& bar = isBody ? *window.bodyDamage_FillImage : *window.tyreDamage_FillImage;
    Label& text = isBody ? *window.bodyDamage_Txt : *window.tyreDamage_Txt;
    constexpr float seconds = 0.5f;
    static constexpr Colour repaired{0, 1, 1, 1};
    constexpr int flashes = 4;
    workSq = TweenSequence(this);
    workSq.Insert(0, TweenFill(*button.GetFilledImage(), 1, seconds)).Insert(0, TweenFill(bar, 0, seconds));
    workSq.Insert(0, TweenBetween(DamageOf(isBody).v, 0, seconds, [&text](int damage) { text.SetText(std::to_string(damage)); }));
    workSq.Then([this, isBody, &bar, &button] {
        bar.SetFillAmount(1);
        bar.SetColour(repaired);
        Flash(bar, flashes, [this, isBody, &bar, &button] {
            bar.SetFillAmount(0);
            bar.SetColour(damageColour);
            DamageOf(isBody).v = 0;
            DamageOf(isBody).c_s_btn = "N";
            ResetWork(button, false);
            FetchCarQuietly();
        });
    });
}

// ---- tuning ----

void Garage_CarSelection::CarTuneUPButton() {
    static constexpr const char* fields[] = {"body", "luck", "ai", "tyre"};
    FormFields points;
    for (size_t i = 0; i < std::size(fields); ++i) points.emplace_back(fields[i], std::to_string(window.upgradesItems[i]->GetTunedCount()));
    Work(*tuneUpBtnAnim, "Tuning", "tuneup_car", WorkForm(points), [this](const Value& reply) { OnTunedUp(reply); });
}

void Garage_CarSelection::OnTunedUp(const Value& reply) {
    const auto isLeft = [](const Value::Member& member) {
        return std::ranges::equal(member.key, std::string_view("rp_balance"), {}, [](char sign) { return std::tolower(uint8_t(sign)); });
    };
    for (const Value::Member& member : reply.Entries())
        if (isLeft(member)) tunableData = member.value.ToInt();
    std::array<int, 4> given{};
    CarUpgrade& values = Car()->upgr;
    const std::array<UpgradePercentage*, 4> records{&values.body_durabality, &values.luck_factor, &values.ai_chip, &values.tyre_durabality};
    values.race_point = tunableData;
    LogGarage("car_upgrade", "tuned_up");

    constexpr float delay = 0.1f, seconds = 0.3f;
    workSq = TweenSequence(this);
    workSq.Insert(0, TweenAnchoredPosition(*window.glowLine, Axis::X, 0, 0.2f)).Insert(0, TweenFill(*tuneUpBtnAnim->GetFilledImage(), 1, 0.5f));
    for (size_t i = 0; i < records.size(); ++i) {
        RPTuneUpgradeItem& row = *window.upgradesItems[i];
        given[i] = row.GetTunedCount();
        *records[i] = row.GetUpdatedData();
        workSq.Insert(float(i) * delay, TweenFill(*row.GetSlider(), row.GetTunedPercentageOnSuccess(), seconds));
    }
    workSq.PrependWait(0.2f).Then([this, given] {
        PlaySfx(SoundType::GarageTuneUpButton);
        SetGarageModeView(GarageModeEnum::UpgradeVFXView);
        const CarMaker& maker = *Maker();
        UpgradesVfx::instance->TuneVfx(given, maker.bodyMat, maker.wheelTireMat, *maker.carGO, WhileAlive(this, Action([this] { OnTuneUpSeen(); })));
    });
}

void Garage_CarSelection::OnTuneUpSeen() {
    SetGarageModeView(GarageModeEnum::DefaultView);
    constexpr float pause = 0.2f;
    CallAfter(pause, [this] {
        for (const Ref<RPTuneUpgradeItem>& row : window.upgradesItems) {
            row->SetTuneUpOnSuccess();
            row->ToggleTuneUpBtns(tunableData > 0, false);
        }
        ResetWork(*tuneUpBtnAnim, false);
        FetchCarQuietly();
    });
}

} // namespace zento
