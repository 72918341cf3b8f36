/*
 * Fills one tournament cell from an event record and handles its race and standings buttons. The
 * record is stored first, because the state update and both click handlers read it from
 * eventDetails.
 */
#include "game/menus/TournamentItem.h"

#include "game/core/ui/LayoutParts.h"
#include "game/core/ui/ScreensManager.h"

namespace zento {

static const RegisterComponent<TournamentItem> tournamentItem("TournamentItem");

void TournamentItem::Initialize(const RaceModesEvent& raceEvent, int index, OnRace onComplete) {
    eventDetails = raceEvent;
    SetActive(bg1, raceEvent.bg_img == 1);
    SetActive(bg2, raceEvent.bg_img == 2);
    SetText(titleTxt, raceEvent.rd.title);
    SetText(timingValueTxt, raceEvent.timing);
    SetText(prizeValueTxt, raceEvent.prize);
    SetText(playersValueTxt, raceEvent.players);
    SetText(entryValueTxt, raceEvent.entry);
    SetText(winnersValueTxt, raceEvent.winners);
    SetText(racersValueTxt, raceEvent.races_available);
    UpdateUIBasedOnTState();
    // The handler keeps its own index and callback, since it runs after this call has returned.
    ListenToRaceButton([this, index, onComplete = std::move(onComplete)] { OnClickRace(index, onComplete); });
}

void TournamentItem::OnClickRace(int index, const OnRace& onComplete) {
    if (!onComplete) return;
    const bool isRegister = eventDetails.reg == "Y";
    // Only registration checks the entry fee. With any reg value other than "Y", the callback runs
    // at once with isRegister false.
    if (isRegister && !RequireEntryFee()) return;
    onComplete(isRegister, index, eventDetails.rd);
}

void TournamentItem::UpdateUIBasedOnTState() {
    RaceModesCell::UpdateUIBasedOnTState();
    // Depends on eventDetails, so Initialize() must store the record before this runs.
    SetActive(standingsButton, eventDetails.t_state != upcoming);
}

void TournamentItem::OnClickStandings() {
    ScreensManager::instance->ShowScreen(ScreenName::TournamentResults, {eventDetails.rd.event_id, eventDetails.rd.mode});
}

void TournamentItem::Describe(Fields& fields) {
    RaceModesCell::Describe(fields);
    fields("bg1", bg1)("bg2", bg2)("standingsButton", standingsButton);
    fields.Operation("OnClickStandings", &TournamentItem::OnClickStandings, this);
}

} // namespace zento
