// The clock of a multiplayer race, and the warnings that little time is left.
#include "engine/ui/UiTweens.h"
#include "game/core/EventTimer.h"
#include "game/core/GameManager.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/multiplayer/MultiplayerPlayersController.h"
#include "game/multiplayer/MySocketManager.h"
#include "game/race/hud/GameHUD_Multiplayer.h"

namespace zento {

// Runs the race clock as a timer event: starting it removes the event under its key and registers
// it again with the remaining time from the socket manager. A tick writes the clock, then takes
// one of two paths: elimination races warn before the next elimination, other races make the clock
// urgent and later open a panel. Both paths share `isTimeLeftON`, which makes a warning start once
// instead of on each tick, and `timerEndAudio`. The time-out loads the waiting screen and ends the
// local race in the callback, unless that race is already over.
void GameHUD_Multiplayer::UpdateRaceTimer() {
    EventTimer* timer = EventTimer::instance;
    if (!timer || !MySocketManager::instance) return;
    const std::string key = TimerKey(TimerEventType::MultiplayerRaceCompletionTimer);
    const auto onTick = [this](int secondsLeft) { OnRaceTimerTick(secondsLeft); };
    const auto onTimeOut = [this] { OnRaceTimeOut(); };
    timer->RemoveEvent(key);
    timer->RegisterForTimer(key, MySocketManager::instance->raceTime, onTick, onTimeOut, this);
}

void GameHUD_Multiplayer::OnRaceTimerTick(int secondsLeft) {
    if (gameTimer) gameTimer->SetText(ClockText(secondsLeft));
    const bool isElimination = GameManager::_gameMode == GameMode::ELIMINATION;
    // Both times count down to the end of the race, so their difference is the time until the
    // elimination. With 95 seconds left and `nextEliminationTime` at 60, the text shows 35
    // seconds.
    if (isElimination) ShowTimeUntilElimination(secondsLeft - MySocketManager::instance->nextEliminationTime);
    else ShowTimeLeft(secondsLeft);
}

// ---- elimination races ----

void GameHUD_Multiplayer::ShowTimeUntilElimination(int secondsLeft) {
    if (!timeLeftElimination_text) return;
    timeLeftElimination_text->SetText(ClockText(secondsLeft));
    constexpr int warningSeconds = 10;
    // When `nextEliminationTime` moves on, the difference jumps above 10 again. This branch then
    // ends the old warning and clears `isTimeLeftON`, so that the next elimination gets its own
    // warning.
    if (secondsLeft > warningSeconds) {
        StopTimeWarning();
        return;
    }
    if (!isTimeLeftON) StartEliminationWarning();

    const MySocketManager& server = *MySocketManager::instance;
    // With 4 active players and 3 who have completed the race, 4 == 3 + 1 holds. The warning goes
    // quiet, but `isTimeLeftON` stays true, or the next tick would start it again.
    const bool isOnlyWinnerLeft = server.activePlayers == server.raceCompletedPlayersCount + 1;
    if (!isOnlyWinnerLeft || !timerEndAudio) return;
    timerEndAudio.Stop();
    eliminationTimerColor.Stop();
    timeLeftElimination_text->SetColour(Colour::White());
}

void GameHUD_Multiplayer::StartEliminationWarning() {
    isTimeLeftON = true;
    constexpr float flashSeconds = 0.25f;
    eliminationTimerColor = TweenSequence(this);
    eliminationTimerColor.Append(TweenColour(*timeLeftElimination_text, urgent, flashSeconds));
    eliminationTimerColor.Append(TweenColour(*timeLeftElimination_text, Colour::White(), flashSeconds)).Repeat(endless);
    if (AudioManager* audio = AudioManager::Instance()) timerEndAudio.Play(audio->ambientGrp, SoundType::EliminationTimerEnd);
}

// ---- all other races ----

void GameHUD_Multiplayer::ShowTimeLeft(int secondsLeft) {
    constexpr int pulseSeconds = 60; // the clock starts to pulse when this time is left
    constexpr int panelSeconds = 30; // a panel with the remaining time opens when this time is left
    constexpr int manyFinishers = 3; // the clock also starts to pulse when this many racers have finished
    const bool isUrgent = secondsLeft <= pulseSeconds || MySocketManager::instance->raceCompletedPlayersCount >= manyFinishers;
    // `blinkFactor` also serves as a flag: once it isn't 0, the colour isn't set again on later
    // ticks.
    if (blinkFactor == 0 && isUrgent) {
        blinkFactor = 1;
        if (gameTimer) gameTimer->SetColour(urgent);
    }
    // This return comes after the check for urgency, so the clock turns urgent even without a
    // panel. At 45 seconds, for example, the clock is urgent but the panel is still closed.
    if (secondsLeft > panelSeconds || !timeLeft_GO || !timeLeft_Rect) return;
    if (!isTimeLeftON) OpenTimeLeftPanel();
    if (timeLeft) timeLeft->SetText(ClockText(secondsLeft));
}

void GameHUD_Multiplayer::OpenTimeLeftPanel() {
    isTimeLeftON = true;
    constexpr float aboveScreen = 350, slideSeconds = 0.3f;
    timeLeft_GO->SetActive(true);
    timeLeft_Rect->SetAnchoredPosition({timeLeft_Rect->AnchoredPosition().x, aboveScreen});
    TweenAnchoredPosition(*timeLeft_Rect, Axis::Y, 0, slideSeconds);
    if (AudioManager* audio = AudioManager::Instance()) timerEndAudio.Play(audio->sfxGrp, SoundType::TimerEnd);
    if (timeLeftTitle) timeLeftTitle->SetText("TIME LEFT");
}

// ---- the end ----

void GameHUD_Multiplayer::StopTimeWarning() {
    timerEndAudio.Stop();
    eliminationTimerColor.Stop();
    // The sequence can be stopped in the middle of a flash, so the colour must be set back here.
    if (timeLeftElimination_text) timeLeftElimination_text->SetColour(Colour::White());
    isTimeLeftON = false;
}

void GameHUD_Multiplayer::StopTimerudio() { timerEndAudio.Stop(); }

// Ends the local player's race and opens WaitingForResultScreen, which must be loaded.
static void EndRaceByTimeOut() {
    constexpr int timedOut = 0; // first parameter of the message
    // From now on, `OnRaceTimeOut` returns at once, so another time-out can't open the screen
    // again.
    GameManager::_gameStatus = GameStatus::WaitingForResult;
    ScreensManager::instance->SendMessageToScreen(ScreenName::WaitingForResult, {timedOut});
    if (MultiplayerPlayersController* players = MultiplayerPlayersController::instance) players->RaceTimeOut();
    ScreensManager::instance->ShowScreen(ScreenName::WaitingForResult);
}

void GameHUD_Multiplayer::OnRaceTimeOut() {
    const GameStatus status = GameManager::_gameStatus;
    if (status == GameStatus::Result || status == GameStatus::WaitingForResult) return;
    ScreensManager& screens = *ScreensManager::instance;
    if (status == GameStatus::MultiplayerInGameReconnecting) screens.HideTopScreen(); // the message that the connection is lost
    timerEndAudio.Stop();
    MySocketManager::instance->StartWaitingForResultTimer();
    screens.LoadScreen(ScreenName::WaitingForResult, EndRaceByTimeOut);
}

} // namespace zento
