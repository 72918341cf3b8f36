/*
 * Turns the tournament record in eventDetails into button text, status colour and time display,
 * and moves that record on when a countdown runs out. UpdateUIBasedOnTState() is the central
 * redraw. For a live tournament, or an upcoming one whose start is given in seconds, it also
 * starts a countdown in EventTimer. The end of the countdown changes eventDetails and redraws,
 * which starts the next countdown if the tournament has just become live. timerKey is kept so that
 * ResetOnDisable() can take a running countdown out again.
 */
#include "game/menus/RaceModesCell.h"

#include "engine/time/Time.h"
#include "engine/ui/Picture.h"
#include "game/core/ClockText.h"
#include "game/core/EventTimer.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/TypedText.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/coins/CoinTypes.h"
#include "game/core/ui/CustomButton.h"
#include "game/core/ui/LayoutParts.h"
#include "game/core/ui/PopupManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/menus/MainScreen.h"

namespace zento {

// ---- the buttons ----

void RaceModesCell::ListenToRaceButton(Action onClick) {
    if (!btn) return;
    // Without this, a second call would add a second listener, and one click would run the old
    // action too.
    btn->onClick.Clear();
    btn->onClick.Add(this, [onClick = std::move(onClick)] {
        PlaySfx(SoundType::RaceStartButton);
        onClick();
    });
}

// The value is cast from a plain number in the event, so it may match no case. RequireEntryFee()
// recognises the last return as an unknown currency.
static std::string NameOfCurrency(CoinTypes currency) {
    switch (currency) {
    case CoinTypes::ZC: return "ZC";
    case CoinTypes::QP: return "QP";
    case CoinTypes::LI: return "LI";
    }
    return "";
}

bool RaceModesCell::RequireEntryFee() const {
    // A free race passes before entry_method is looked at, so its currency doesn't matter.
    if (eventDetails.entry_fee <= 0) return true;
    const auto currency = CoinTypes(eventDetails.entry_method);
    const std::string currencyName = NameOfCurrency(currency);
    const std::shared_ptr<ProfileDetails> profile = GameDataManager::instance->profileDetails;
    // Refuses without a popup, because there is no currency to name or no balance to compare.
    if (currencyName.empty() || !profile) return false;
    // The exact amount is enough: with a fee of 50, a balance of 50 passes and 49.5 doesn't.
    if (BalanceOf(*profile, currency) >= float(eventDetails.entry_fee)) return true;
    InsufficientPopUP(" " + currencyName, "INSUFFICIENT " + currencyName);
    return false;
}

void RaceModesCell::InsufficientPopUP(const std::string& code, const std::string& title) {
    const auto visitShop = [] {
        if (auto* menu = FindScreen<MainScreen>(ScreenName::MainMenu)) menu->OpenShop();
    };
    const Action onOk;
    const auto onBackKey = [] {}; // without an action of its own, the back key would open the shop
    // The code brings its own blank, so " ZC" gives "You have insufficient ZC balance. Visit our
    // Shop for more ZC".
    const std::string text = "You have insufficient" + code + " balance. Visit our Shop for more" + code;
    PopupManager::instance->ShowPopup(text, title, "OK", "VISIT SHOP", false, onOk, visitShop, onBackKey);
}

void RaceModesCell::OnClickInfoBtn() {
    ScreensManager::instance->ShowScreen(ScreenName::TournamentInfo, {eventDetails, int(GameManager::_gameMode), timerKey});
}

// ---- the state of the tournament ----

void RaceModesCell::UpdateUIBasedOnTState() {
    SetText(btnTxt, eventDetails.btn_txt);
    UpdateStatus();
    if (btn) btn->SetInteractable(!eventDetails.btn_disabled);
    // Needs both: a registered player sees no highlight before the start, and an unregistered one
    // sees none during the race time.
    const bool canRaceNow = eventDetails.t_state == live && eventDetails.registered;
    for (const Ref<SceneObject>& highlight : raceNow) SetActive(highlight, canRaceNow);
    UpdateTime();
}

void RaceModesCell::UpdateStatus() {
    // These values are for a completed tournament, and also for any t_state that is neither live
    // nor upcoming.
    std::string colourCode = "#B2B2B2";
    const char* status = "COMPLETED";
    const char* timeCaption = "Ended";
    if (eventDetails.t_state == live) {
        colourCode = liveColour;
        status = "LIVE";
        timeCaption = "Ends in";
    } else if (eventDetails.t_state == upcoming) {
        colourCode = "#FF7B00";
        status = "UPCOMING";
        timeCaption = "Starts in";
    }
    Colour colour;
    if (statusImage && Colour::Parse(colourCode, colour)) statusImage->SetColour(colour);
    SetText(statusValueTxt, status);
    SetText(startsInTxt, timeCaption);
}

void RaceModesCell::UpdateTime() {
    const RaceModesTTime& time = eventDetails.t_time;
    // A state without a case leaves the time text as it was.
    switch (eventDetails.t_state) {
    case upcoming: {
        // s_time has two meanings: with "N" it is a number of seconds to count down, otherwise a
        // text that is shown as it is.
        const bool isInSeconds = time.i_d == "N";
        if (isInSeconds) TournamentTimerUpdate(time.s_time);
        else SetText(startsInValueTxt, time.s_time);
        break;
    }
    case live: DoDelayTournamentEventsTimer(); break;
    case completed: SetText(startsInValueTxt, time.e_time); break;
    }
}

// ---- the countdown ----

void RaceModesCell::DoDelayTournamentEventsTimer() { TournamentTimerUpdate(eventDetails.t_time.e_time); }

void RaceModesCell::TournamentTimerUpdate(const std::string& timer) {
    const std::optional<int> seconds = ParseWholeNumber(timer);
    if (!seconds || !EventTimer::instance) {
        SetText(startsInValueTxt, timer);
        return;
    }
    // The event id is part of the key, so that the cells of different tournaments count down
    // independently.
    timerKey = TimerKey(TimerEventType::RaceModesItemTimer, std::to_string(eventDetails.rd.event_id));
    countdownEnd = Time::RealNow() + *seconds;
    const auto onTick = [this](int secondsLeft) { ShowRemainingTime(secondsLeft); };
    const auto onEnd = [this] { OnCountdownEnded(); };
    // With "10", countdownEnd is 10 seconds from now, but the timer is given 11. The state
    // therefore changes just after the announced moment, not before it.
    EventTimer::instance->RegisterForTimer(timerKey, *seconds + 1, onTick, onEnd, this);
}

void RaceModesCell::ShowRemainingTime(int seconds) {
    constexpr int hour = 3600, day = 24 * hour;
    if (seconds < day) {
        SetText(startsInValueTxt, ClockTextWithHours(seconds));
        return;
    }
    // From a full day on, minutes and seconds are dropped: 100000 seconds are 1 day with 13600
    // left over, which makes 3 hours, so the text is "1 Days 3 Hrs".
    const int days = seconds / day;
    const int hours = seconds % day / hour;
    SetText(startsInValueTxt, Join(days, " Days ", hours, " Hrs"));
}

// The countdown may end late, because the device was asleep. An upcoming tournament can then be over already.
void RaceModesCell::OnCountdownEnded() {
    const bool wasUpcoming = eventDetails.t_state == upcoming;
    const bool wasLive = eventDetails.t_state == live;
    if (!wasUpcoming && !wasLive) return;

    std::string& endTime = eventDetails.t_time.e_time; // for an upcoming tournament, the backend sends its length in seconds
    const std::optional<int> length = ParseWholeNumber(endTime);
    const int secondsSinceStart = int(Time::RealNow() - countdownEnd); // only valid if the tournament was upcoming
    // For an upcoming tournament with a length of 600, a countdown that ends 200 seconds after the
    // start makes it live, and one that ends 700 seconds after makes it completed. If the length
    // isn't a number, the tournament becomes live.
    const bool isOver = wasLive || (length && *length <= secondsSinceStart);
    if (isOver) {
        eventDetails.t_state = completed;
        eventDetails.btn_txt = "COMPLETED";
        endTime = "-";
        eventDetails.btn_disabled = true;
    } else {
        eventDetails.t_state = live;
        // The live countdown starts from now, so the time already missed is taken off: 600 with
        // 200 seconds gone becomes "400".
        if (length) endTime = std::to_string(*length - secondsSinceStart);
        // Players who aren't registered keep the button text they had.
        if (eventDetails.registered) eventDetails.btn_txt = "RACE NOW";
        eventDetails.btn_disabled = false;
    }
    // For a tournament that is now live, this also starts the countdown to its end.
    UpdateUIBasedOnTState();
}

void RaceModesCell::ResetOnDisable() {
    // The callbacks write into this cell. A countdown left running would still change it after its
    // return to the pool.
    if (!timerKey.empty() && EventTimer::instance) EventTimer::instance->RemoveEvent(timerKey);
    timerKey.clear();
}

void RaceModesCell::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("btn", btn)("btnTxt", btnTxt)("raceNow", raceNow)("titleTxt", titleTxt)("statusImage", statusImage)("statusValueTxt", statusValueTxt);
    fields("startsInTxt", startsInTxt)("startsInValueTxt", startsInValueTxt)("entryValueTxt", entryValueTxt)("winnersValueTxt", winnersValueTxt);
    fields("timingValueTxt", timingValueTxt)("prizeValueTxt", prizeValueTxt)("playersValueTxt", playersValueTxt)("racersValueTxt", racersValueTxt);
    fields.Operation("OnClickInfoBtn", &RaceModesCell::OnClickInfoBtn, this);
}

} // namespace zento
