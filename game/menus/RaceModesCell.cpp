#include "game/menus/RaceModesCell.h"

#include "engine/time/Time.h"
#include "engine/ui/Picture.h"
#include "game/core/ClockText.h"
#include "game/core/EventTimer.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/TypedText.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/ui/CustomButton.h"
#include "game/core/ui/LayoutParts.h"
#include "game/core/ui/PopupManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/economy/CoinTypes.h"
#include "game/menus/MainScreen.h"

#include <map>

namespace zento {

namespace {
struct StateLook {
    std::string colour;
    const char* status;
    const char* timeLabel;
};

} // namespace

void RaceModesCell::ListenToRaceButton(Action onClick) {
    if (!btn) return;
    btn->onClick.Clear();
    btn->onClick.Add(this, [onClick = std::move(onClick)] {
        PlaySfx(SoundType::RaceStartButton);
        onClick();
    });
}

bool RaceModesCell::CanPayEntry() const {
    if (eventDetails.entry_fee <= 0) return true;
    static const std::map<int, std::pair<CoinTypes, std::string>> currencies{
        {1, {CoinTypes::ZC, "ZC"}}, {2, {CoinTypes::QP, "QP"}}, {3, {CoinTypes::LI, "LI"}}};
    const auto currency = currencies.find(eventDetails.entry_method);
    const std::shared_ptr<ProfileDetails> profile = GameDataManager::instance->profileDetails;
    if (currency == currencies.end() || !profile) return false;
    const auto& [coin, name] = currency->second;
    if (BalanceOf(*profile, coin) >= float(eventDetails.entry_fee)) return true;
    InsufficientPopUP(" " + name, "INSUFFICIENT " + name);
    return false;
}

void RaceModesCell::InsufficientPopUP(const std::string& code, const std::string& title) {
    const auto visitShop = [] {
        if (auto* menu = FindScreen<MainScreen>(ScreenName::MainMenu)) menu->OpenShop();
    };
    const auto stay = [] {}; // the back key
    PopupManager::instance->ShowPopup("You have insufficient" + code + " balance. Visit our Shop for more" + code, title, "OK", "VISIT SHOP", false, {},
                                      visitShop, stay);
}

void RaceModesCell::OnClickInfoBtn() {
    ScreensManager::instance->ShowScreen(ScreenName::TournamentInfo, {eventDetails, int(GameManager::_gameMode), timerKey});
}

void RaceModesCell::UpdateUIBasedOnTState() {
    SetText(btnTxt, eventDetails.btn_txt);
    const StateLook look = eventDetails.t_state == live       ? StateLook{liveColour, "LIVE", "Ends in"}
                           : eventDetails.t_state == upcoming ? StateLook{"#FF7B00", "UPCOMING", "Starts in"}
                                                              : StateLook{"#B2B2B2", "COMPLETED", "Ended"};
    Colour colour;
    if (statusImage && Colour::Parse(look.colour, colour)) statusImage->SetColour(colour);
    SetText(statusValueTxt, look.status);
    SetText(startsInTxt, look.timeLabel);
    if (btn) btn->SetInteractable(!eventDetails.btn_disabled);
    for (const Ref<SceneObject>& mark : raceNow) SetActive(mark, eventDetails.t_state == live && eventDetails.registered);

    const RaceModesTTime& time = eventDetails.t_time;
    if (eventDetails.t_state == upcoming && time.i_d == "N") TournamentTimerUpdate(time.s_time);
    else if (eventDetails.t_state == upcoming) SetText(startsInValueTxt, time.s_time);
    else if (eventDetails.t_state == live) DoDelayTournamentEventsTimer();
    else if (eventDetails.t_state == completed) SetText(startsInValueTxt, time.e_time);
}

// ---- the countdown ----

void RaceModesCell::DoDelayTournamentEventsTimer() { TournamentTimerUpdate(eventDetails.t_time.e_time); }

void RaceModesCell::TournamentTimerUpdate(const std::string& timer) {
    const std::optional<int> seconds = ParseWholeNumber(timer);
    if (!seconds || !EventTimer::instance) return SetText(startsInValueTxt, timer);
    timerKey = TimerKey(TimerEventType::RaceModesItemTimer, std::to_string(eventDetails.rd.event_id));
    countdownEnd = Time::RealNow() + *seconds;
    EventTimer::instance->RegisterForTimer(
        timerKey, *seconds + 1, [this](int left) { ShowRemaining(left); }, [this] { OnCountdownOver(); }, this);
}

void RaceModesCell::ShowRemaining(int seconds) {
    constexpr int hour = 3600, day = 24 * hour;
    SetText(startsInValueTxt, seconds >= day ? Join(seconds / day, " Days ", seconds % day / hour, " Hrs") : ClockTextWithHours(seconds));
}

void RaceModesCell::OnCountdownOver() {
    if (eventDetails.t_state != live && eventDetails.t_state != upcoming) return;
    // Its length counts from its start. Start and end may both have passed while the device slept.
    std::string& end = eventDetails.t_time.e_time;
    const std::optional<int> length = ParseWholeNumber(end);
    const int since = int(Time::RealNow() - countdownEnd);
    if (eventDetails.t_state == live || (length && *length <= since)) {
        eventDetails.t_state = completed;
        eventDetails.btn_txt = "COMPLETED";
        end = "-";
        eventDetails.btn_disabled = true;
    } else {
        eventDetails.t_state = live;
        if (length) end = std::to_string(*length - since);
        if (eventDetails.registered) eventDetails.btn_txt = "RACE NOW";
        eventDetails.btn_disabled = false;
    }
    UpdateUIBasedOnTState();
}

void RaceModesCell::ResetOnDisable() {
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
