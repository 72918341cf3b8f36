/*
 * Carries out paid or point-based changes to the selected car in the same steps. A button method
 * builds the form with WorkshopFields and passes it to SendWorkshopRequest, which blocks the
 * screen and calls a handler once the backend agrees. The handlers use workSq for the stats window
 * and UpgradesVfx for the car, and their end callbacks restore the default view. Upgrades and
 * tune-ups animate the window first, while repairs play the effect first. The methods use
 * SelectedCar() without checking it, so a car has to stay selected until the last callback has
 * run.
 */
#include "engine/ui/Label.h"
#include "engine/ui/UiTweens.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/coins/CoinTypes.h"
#include "game/core/ui/CustomToggle.h"
#include "game/core/ui/PaginatedResueScrollList.h"
#include "game/core/ui/PopupManager.h"
#include "game/core/ui/ProgressAnimButton.h"
#include "game/core/ui/ScreensManager.h"
#include "game/garage/Garage_CarSelection.h"
#include "game/garage/RPTuneUpgradeItem.h"
#include "game/garage/UpgradesVfx.h"
#include "game/online/rest/NetworkManager.h"
#include "game/vehicle/appearance/CarMaker.h"

#include <algorithm>
#include <cctype>

// The workshop: raising the car's level, repairing it, and tuning it with race points. All of these work the same way. The button shows its
// progress until the backend has answered. Then the stats window changes to the new values, and an effect plays on the car.
namespace zento {

static void VisitShop() { ScreensManager::instance->ShowScreen(ScreenName::ShopScreen); }

// ---- requests ----

void Garage_CarSelection::ResetWorkshopButton(ProgressAnimButton& button, bool isInteractable) {
    // Ends the waiting state: progress, waiting text and blocker all go away together. The success
    // handlers call this at different times, because the blocker should stay for as long as their
    // animations need it.
    button.ToggleFillAnim(false);
    button.SetInteractable(isInteractable);
    statsWindow.plsWaitTxt_GO->SetActive(false);
    panels.blockerImgGO->SetActive(false);
}

// Sends a request that changes the car. onAccepted is called only if the backend agrees, and has to reset the button.
void Garage_CarSelection::SendWorkshopRequest(ProgressAnimButton& button, const std::string& progressText, const std::string& endpoint, FormFields form,
                                              std::function<void(const Value&)> onAccepted) {
    // Also clears what an earlier attempt has left, since a retry comes through here again. It
    // hides the blocker and the waiting text, so both have to be switched on after it.
    ResetWorkshopButton(button, true);
    panels.blockerImgGO->SetActive(true);
    button.ToggleFillAnim(true, progressText);
    // Fills only a quarter while waiting. The success handlers fill the rest up to 1.
    TweenFill(*button.GetFilledImage(), 0.25f, 0.25f);
    statsWindow.plsWaitTxt_GO->SetActive(true);

    // Used after a timeout and after a refusal. After a timeout, it isn't known whether the
    // backend has made the change, so the car is loaded again instead of trusting the local
    // record.
    const auto onFailed = [this, &button] {
        ResetWorkshopButton(button, true);
        ReloadCarAfterFailedRequest();
    };
    // Passes on the finished form with its request_id. Building the form again here would create a
    // new id, and the backend couldn't recognise the repeated request.
    const auto retry = [this, &button, progressText, endpoint, form, onAccepted] { SendWorkshopRequest(button, progressText, endpoint, form, onAccepted); };
    NetworkManager::instance->RegisterTimeOutErrorCallbacks(this, retry, onFailed);
    NetworkManager::instance->GetApiData(this, endpoint, form, [this, onFailed, onAccepted](const ResponseData* reply) {
        // Only the code 1 means success. The blocker stays on in that case, and the handler has to
        // remove it.
        if (reply->jObject["response_code"].ToInt() == 1) {
            onAccepted(reply->jObject);
            return;
        }
        // Only the blocker goes away now. The button keeps its progress until onFailed runs from
        // the popup.
        panels.blockerImgGO->SetActive(false);
        const std::string title = reply->jObject["popup_title"].ToText();
        PopupManager::instance->ShowPopup(this, reply->jObject["msg"].ToText(), title.empty() ? "ERROR" : title, "OK", {}, false, onFailed);
    });
}

// Returns the form fields for a new request. A retry has to send the same fields again, so that the player doesn't pay twice.
FormFields Garage_CarSelection::WorkshopFields(const FormFields& additionalFields) const {
    FormFields form = SelectedCarFields();
    // Each call creates a new id, so call this once per action of the player and not once per
    // attempt.
    form.emplace_back("request_id", NetworkManager::NewRequestId());
    form.insert(form.end(), additionalFields.begin(), additionalFields.end());
    return form;
}

// ---- raising the level ----

void Garage_CarSelection::CarUpgradeButton() {
    // The panel shows the race points, which OnUpgraded animates later. It opens even if the
    // player then can't pay or cancels.
    OpenUpgradesPanel();
    const CarDetails& car = *SelectedCar();
    const int price = car.level.zc;
    const ProfileDetails& profile = *GameDataManager::instance->profileDetails;
    // Non-tradable cars are paid for in ZC and tradable ones in QP. With any other type the
    // balance stays 0, so a price above 0 is refused.
    std::string currency;
    float balance = 0;
    if (car.tradeable_type == AssetType::NonTradableCars) {
        currency = "ZC";
        balance = BalanceOf(profile, CoinTypes::ZC);
    } else if (car.tradeable_type == AssetType::TradableCars) {
        currency = "QP";
        balance = BalanceOf(profile, CoinTypes::QP);
    }

    const std::string priceText = std::to_string(price) + " " + currency;
    PopupManager& popups = *PopupManager::instance;
    // A balance equal to the price is enough: 100 is accepted for a price of 100.
    if (balance >= float(price)) {
        const auto onConfirmed = [this, price] {
            // The car's record may have been updated while the popup was open. If the price has changed, ask the player again.
            if (SelectedCar()->level.zc == price) CarUpgradeAction();
            else CarUpgradeButton();
        };
        popups.ShowPopup(this, "Upgrade cost " + priceText + ", click PROCEED to continue", "ALERT", "PROCEED", "CANCEL", false, onConfirmed);
        return;
    }
    const std::string message = "You don’t have enough " + currency + ", " + priceText + " Required.";
    const std::string title = "INSUFFICIENT " + currency;
    if (currency == "ZC") popups.ShowPopup(message, title, "VISIT SHOP", "OK", false, VisitShop, {}, {}, true);
    else popups.ShowPopup(message, title, "GOT IT"); // the shop doesn't sell QP
}

void Garage_CarSelection::CarUpgradeAction() {
    const FormFields form = WorkshopFields({{"zc", std::to_string(SelectedCar()->level.zc)}}); // the price that the player has agreed to
    // The handler gets the whole reply, because the animation, the record and the end of the
    // effect each read different parts of it.
    SendWorkshopRequest(*carXpUpgradesBtnAnim, "Upgrading", "upgrade_car_xplevel", form, [this](const Value& reply) { OnUpgraded(reply); });
}

// Animates the stats window until it shows the new values, and then shows the upgrade on the car.
void Garage_CarSelection::OnUpgraded(const Value& reply) {
    CarUpgradeResult result;
    result.zc = SelectedCar()->level.zc; // stays the same if the reply has no new price
    ReadRecord(reply, result, "upgrade_car_xplevel");
    LogGarageEvent("car_upgrade", "level_number_" + std::to_string(result.lvl));
    // After the upgrade, min_bp is what the player has left, so it is shown as the current number.
    // ApplyUpgrade stores it in cur_bp for the same reason.
    statsWindow.currentXp_Txt->SetText(std::to_string(result.min_bp) + " XP");
    statsWindow.currentCards_Txt->SetText(std::to_string(result.min_bp) + " CARDS");
    statsWindow.cardsNeeded_Txt->SetText(std::to_string(result.max_bp) + " CARDS");

    // The record keeps the old values until ApplyUpgrade runs, so the labels can count from old to
    // new, such as from level 4 to 5.
    const int previousLevel = SelectedCar()->level.c_lvl;
    workSq = TweenSequence(this);
    workSq.Insert(0, TweenFill(*carXpUpgradesBtnAnim->GetFilledImage(), 1, 0.5f));
    workSq.Insert(0, TweenBetween(previousLevel, result.lvl, 0.3f, [this](int level) { ShowLevel(level); }));
    workSq.Insert(0, TweenBetween(RacePoints(), result.rp, 0.5f, [this](int points) { ShowRacePoints(points); }));
    for (const auto& text : {statsWindow.level_Txt, statsWindow.racePoint_Txt}) {
        // Has to be even: each pair of runs fades the text out and in again, so it ends visible.
        // The flashing starts when the level has finished counting and takes 6 * 0.4 = 2.4
        // seconds.
        constexpr int flashes = 6;
        Tween flash = TweenAlpha(*text, 0, 0.4f);
        workSq.Insert(0.3f, flash.Repeat(flashes, Loop::Yoyo));
    }
    workSq.Insert(0.4f, TweenFill(*statsWindow.carXpLevelSlider, float(result.percentage) / 100, 0.3f));
    // Delays all animations above, so it comes after the inserts. The flashing is the last to end,
    // at 0.2 + 0.3 + 2.4 = 2.9 seconds, and then the upgrade is applied.
    workSq.PrependWait(0.2f);
    workSq.Then([this, reply, result] { ApplyUpgrade(reply, result); });
}

// Stores the new level in the car's record and plays the effect on the car.
void Garage_CarSelection::ApplyUpgrade(const Value& reply, const CarUpgradeResult& result) {
    CarDetails& car = *SelectedCar();
    // Replaces the whole level record, so each field that should survive has to be listed here.
    car.level = {.c_lvl = result.lvl,
                 .percentage = result.percentage,
                 .min_bp = result.min_bp,
                 .cur_bp = result.min_bp,
                 .max_bp = result.max_bp,
                 .zc = result.zc,
                 .c_s_btn = result.c_s_btn};
    car.upgr.race_point = result.rp;
    // The working copy has to change together with the record, because the difference between the
    // two counts as points assigned by the player.
    tunableData = result.rp;
    cachedCarDetails.clear(); // other cars of the same model have lost these blueprint cards, too
    SetGarageModeView(GarageModeEnum::UpgradeVFXView);
    CarMaker& maker = *SelectedCarMaker();
    // This part of the reply is optional. Without it, the car keeps its look, and only the effect
    // plays.
    if (reply["upgr_visualization"].IsObject()) {
        ReadRecord(reply["upgr_visualization"], car.upgr_visualization, "upgrade_car_xplevel");
        maker.UpgradeVisualization();
    }
    PlaySfx(SoundType::GarageCarUpgradeButton);
    // Comes after the record has been changed, so the button follows the new c_s_btn. For an
    // upgrade, the waiting state ends here, before the effect does.
    ResetWorkshopButton(*carXpUpgradesBtnAnim, result.c_s_btn == "Y");
    CarLvlReachedMaxLevelUIUpdate();
    // Copies the reply, because the effect ends after this method has returned.
    const Action onEnd = [this, reply] { OnUpgradeEffectEnded(reply); };
    UpgradesVfx::instance->UpgradeCar(*maker.carGO, car.baseCarID, WhileAlive(this, onEnd));
}

void Garage_CarSelection::OnUpgradeEffectEnded(const Value& reply) {
    SetGarageModeView(GarageModeEnum::DefaultView);
    panels.blockerImgGO->SetActive(false);
    if (!reply["reload_api"].ToBool()) StartRoutine(FetchAllApisAfterUpgradeFinished());
    else if (reply["show_info"].ToBool()) PopupManager::instance->ShowPopup(reply["info"].ToText(), "INFO", "Ok", {}, false, {}, {}, {}, true);
}

Routine Garage_CarSelection::FetchAllApisAfterUpgradeFinished() {
    FetchAddOnsData();
    // Waits until the add-ons have been fetched before the car itself is loaded again, so the two
    // don't run side by side.
    co_await get_addons_corotuine;
    ReloadSelectedCar();
}

// ---- repairs ----

void Garage_CarSelection::CarBodyRepairButton() { ConfirmRepair(DamagedPart::Body); }
void Garage_CarSelection::CarTyreRepairButton() { ConfirmRepair(DamagedPart::Tyres); }

// Returns a reference into the selected car's record, and FlashRepairedBar writes through it.
// Fetch it anew in each callback instead of storing it, because the record may be replaced in
// between.
RepairSystem& Garage_CarSelection::DamageOf(DamagedPart part) const {
    CarRepair& damage = SelectedCar()->repair;
    return part == DamagedPart::Body ? damage.body_repair : damage.tyre_repair;
}

ProgressAnimButton& Garage_CarSelection::RepairButtonOf(DamagedPart part) const { return part == DamagedPart::Body ? *bodyRepairBtnAnim : *tyreRepairBtnAnim; }

void Garage_CarSelection::ConfirmRepair(DamagedPart part) {
    OpenUpgradesPanel();
    const bool isBody = part == DamagedPart::Body;
    // The fields named ut hold the amounts that the player sees as ZC.
    const int price = DamageOf(part).ut;
    PopupManager& popups = *PopupManager::instance;
    // As with upgrades, a balance that equals the price is enough.
    if (GameDataManager::instance->profileDetails->ut_balance < float(price)) {
        const std::string message = std::string("You don’t have enough ZC") + (isBody ? ". " : ", ") + std::to_string(price) + " ZC Required.";
        popups.ShowPopup(message, "INSUFFICIENT ZC", "VISIT SHOP", "OK", false, VisitShop, {}, {}, true);
        return;
    }
    const std::string message = std::string(isBody ? "Body" : "Tyre") + " repair will cost " + std::to_string(price) + " ZC, tap PROCEED to repair.";
    popups.ShowPopup(this, message, "ALERT", "PROCEED", "CANCEL", false, [this, part] { SendRepair(part); });
}

void Garage_CarSelection::SendRepair(DamagedPart part) {
    // The backend expects "2" for the body and "1" for the tyres.
    const FormFields form = WorkshopFields({{"repair_type", part == DamagedPart::Body ? "2" : "1"}});
    // The reply isn't needed: a repair sets the damage to 0, and the record is requested again at
    // the end.
    SendWorkshopRequest(RepairButtonOf(part), "Repairing", "repair_car", form, [this, part](const Value&) { OnRepaired(part); });
}

// Plays the effect of the repair on the car, and then empties the bar in the stats window.
void Garage_CarSelection::OnRepaired(DamagedPart part) {
    // The button isn't reset yet. It stays in its waiting state through the effect, the emptying
    // and the flashing, until FlashRepairedBar has finished.
    const bool isBody = part == DamagedPart::Body;
    PlaySfx(SoundType::GarageRepairButton);
    SetGarageModeView(GarageModeEnum::UpgradeVFXView);
    LogGarageEvent("repair", isBody ? "body" : "tyre");
    CarMaker& maker = *SelectedCarMaker();
    // These two steps are for the body only. The effect on the material below plays for both
    // parts, with the material of the body or of the tyres.
    if (isBody) {
        maker.CleanBodyDamage();
        UpgradesVfx::instance->RepairEffect();
    }
    const Action onEnd = [this, part] { OnRepairEffectEnded(part); };
    UpgradesVfx::instance->Repair(isBody ? maker.bodyMat : maker.wheelTireMat, WhileAlive(this, onEnd));
}

void Garage_CarSelection::OnRepairEffectEnded(DamagedPart part) {
    constexpr float pause = 0.2f;
    SetGarageModeView(GarageModeEnum::DefaultView);
    // The bar follows only after the view has changed back and a short pause has passed.
    CallAfter(pause, [this, part] { EmptyDamageBar(part); });
}

void Garage_CarSelection::EmptyDamageBar(DamagedPart part) {
    const bool isBody = part == DamagedPart::Body;
    Picture& bar = isBody ? *statsWindow.bodyDamage_FillImage : *statsWindow.tyreDamage_FillImage;
    Label& text = isBody ? *statsWindow.bodyDamage_Txt : *statsWindow.tyreDamage_Txt;
    constexpr float duration = 0.5f;
    workSq = TweenSequence(this);
    // Continues from the quarter that SendWorkshopRequest has filled. The damage bar and its
    // number reach 0 at the same moment as the button is full.
    workSq.Insert(0, TweenFill(*RepairButtonOf(part).GetFilledImage(), 1, duration));
    workSq.Insert(0, TweenFill(bar, 0, duration));
    // Counts down from the damage in the record, such as from 35 to 0. The record itself keeps the
    // 35 until the flashing is over.
    workSq.Insert(0, TweenBetween(DamageOf(part).v, 0, duration, [&text](int damage) { text.SetText(std::to_string(damage)); }));
    workSq.Then([this, part, &bar] { FlashRepairedBar(part, bar); });
}

// Flashes the whole bar, and then ends the repair.
void Garage_CarSelection::FlashRepairedBar(DamagedPart part, Picture& bar) {
    constexpr Colour repairedColour{0, 1, 1, 1};
    // An even number, so that the last run fades back in. The flashing takes 4 * 0.4 = 1.6
    // seconds.
    constexpr int flashes = 4;
    // The bar is empty at this point, so it has to be filled for the flashing to be seen.
    bar.SetFillAmount(1);
    bar.SetColour(repairedColour);
    const auto onFlashed = [this, part, &bar] {
        bar.SetFillAmount(0);
        bar.SetColour(damageColour);
        // Changes the record locally, so that the stats window shows no damage and keeps the
        // repair button disabled until the refreshed record arrives.
        DamageOf(part).v = 0;
        DamageOf(part).c_s_btn = "N";
        ResetWorkshopButton(RepairButtonOf(part), false);
        RefreshCarInBackground();
    };
    TweenAlpha(bar, 0, 0.4f).Repeat(flashes, Loop::Yoyo).Then(onFlashed);
}

// ---- tuning ----

// Sends the race points that the player has assigned.
void Garage_CarSelection::CarTuneUPButton() {
    static constexpr const char* fieldNames[] = {"body", "luck", "ai", "tyre"}; // in the order of UpgradeData
    FormFields assignedPoints;
    // Rows without points are sent as well, with "0". Neither the rows nor the record change here,
    // so a refused request leaves the record as it was.
    for (size_t i = 0; i < std::size(fieldNames); ++i)
        assignedPoints.emplace_back(fieldNames[i], std::to_string(statsWindow.upgradesItems[i]->GetTunedCount()));
    SendWorkshopRequest(*tuneUpBtnAnim, "Tuning", "tuneup_car", WorkshopFields(assignedPoints), [this](const Value& reply) { OnTunedUp(reply); });
}

// Returns the race points that are left after a tune-up. The backend may write the key in upper or lower case.
static std::optional<int> RemainingRacePoints(const Value& reply) {
    // The cast is needed because std::tolower has undefined behaviour for negative values, which a
    // plain char can have.
    const auto toLower = [](char character) { return std::tolower(uint8_t(character)); };
    // Stays empty if the key is missing, so that callers can tell this from a balance of 0.
    std::optional<int> points;
    for (const Value::Member& member : reply.Entries())
        if (std::ranges::equal(member.key, std::string_view("rp_balance"), {}, toLower)) points = member.value.ToInt();
    return points;
}

// Stores the new values in the car's record, fills the bars, and then shows the tune-up on the car.
void Garage_CarSelection::OnTunedUp(const Value& reply) {
    // Without a balance in the reply, the local count stays. The assigned points are already
    // subtracted from it: 5 points with 2 assigned leave 3.
    tunableData = RemainingRacePoints(reply).value_or(tunableData);
    CarUpgrade& upgrades = SelectedCar()->upgr;
    upgrades.race_point = tunableData;
    LogGarageEvent("car_upgrade", "tuned_up");

    // In the order of UpgradeData, like the rows. With another order, values would be stored under
    // the wrong upgrade.
    const std::array<UpgradePercentage*, 4> records{&upgrades.body_durabality, &upgrades.luck_factor, &upgrades.ai_chip, &upgrades.tyre_durabality};
    std::array<int, 4> assignedPoints{};
    workSq = TweenSequence(this);
    workSq.Insert(0, TweenAnchoredPosition(*statsWindow.glowLine, Axis::X, 0, 0.2f));
    workSq.Insert(0, TweenFill(*tuneUpBtnAnim->GetFilledImage(), 1, 0.5f));
    for (size_t i = 0; i < records.size(); ++i) {
        RPTuneUpgradeItem& row = *statsWindow.upgradesItems[i];
        // Copies the counts now, because the effect needs them after the animation. The rows
        // themselves finish the tune-up later, in OnTuneUpEffectEnded.
        assignedPoints[i] = row.GetTunedCount();
        *records[i] = row.GetUpdatedData();
        // The bars start 0.1 seconds apart, as they do when the panel opens.
        workSq.Insert(float(i) * 0.1f, TweenFill(*row.GetSlider(), row.GetTunedPercentageOnSuccess(), 0.3f));
    }
    workSq.PrependWait(0.2f);
    workSq.Then([this, assignedPoints] { PlayTuneUpEffect(assignedPoints); });
}

void Garage_CarSelection::PlayTuneUpEffect(std::array<int, 4> assignedPoints) {
    PlaySfx(SoundType::GarageTuneUpButton);
    SetGarageModeView(GarageModeEnum::UpgradeVFXView);
    const CarMaker& maker = *SelectedCarMaker();
    const Action onEnd = [this] { OnTuneUpEffectEnded(); };
    // The effect gets the number of points per upgrade in the order of UpgradeData, and both
    // materials, since a tune-up can affect body and tyres at once.
    UpgradesVfx::instance->TuneVfx(assignedPoints, maker.bodyMat, maker.wheelTireMat, *maker.carGO, WhileAlive(this, onEnd));
}

void Garage_CarSelection::OnTuneUpEffectEnded() {
    constexpr float pause = 0.2f;
    SetGarageModeView(GarageModeEnum::DefaultView);
    CallAfter(pause, [this] {
        for (const Ref<RPTuneUpgradeItem>& row : statsWindow.upgradesItems) {
            // Has to wait until here, because CarTuneUPButton and OnTunedUp read the assigned
            // counts from the rows.
            row->SetTuneUpOnSuccess();
            // All points have been sent, so there is nothing to take back. Adding is possible
            // again if any are left.
            row->ToggleTuneUpBtns(tunableData > 0, false);
        }
        // Also removes the blocker, which has been on since the request was sent. The button stays
        // disabled until the player assigns another point.
        ResetWorkshopButton(*tuneUpBtnAnim, false);
        // The values so far were worked out locally from the rows. The new record replaces them
        // with those of the backend.
        RefreshCarInBackground();
    });
}

} // namespace zento
