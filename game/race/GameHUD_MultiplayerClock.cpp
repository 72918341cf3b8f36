// The clock of a race against others.
#include "engine/ui/UiTweens.h"
#include "game/core/EventTimer.h"
#include "game/core/GameManager.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/multiplayer/MultiplayerPlayersController.h"
#include "game/multiplayer/MySocketManager.h"
#include "game/race/GameHUD_Multiplayer.h"

namespace zento {

void GameHUD_Multiplayer::UpdateRaceTimer() {
    EventTimer* timer = EventTimer::instance;
    if (!timer || !MySocketManager::instance) return;
    const std::string key = TimerKey(TimerEventType::MultiplayerRaceCompletionTimer);
    // Drops a timer that still runs under this key, so a second call starts over with the socket's
    // present raceTime instead of leaving two timers.
    timer->RemoveEvent(key);
    timer->RegisterForTimer(
        key, MySocketManager::instance->raceTime, [this](int secondsLeft) { OnRaceTimer(secondsLeft); }, [this] { OnRaceTimeOut(); }, this);
}

void GameHUD_Multiplayer::OnRaceTimer(int secondsLeft) {
    if (gameTimer) gameTimer->SetText(ClockText(secondsLeft));
    // nextEliminationTime is a time on the same falling clock. With 95 s left in the race and the
    // next elimination at 80, 15 s are passed on.
    if (GameManager::_gameMode == GameMode::ELIMINATION) ShowEliminationTime(secondsLeft - MySocketManager::instance->nextEliminationTime);
    else ShowTimeLeft(secondsLeft);
}

void GameHUD_Multiplayer::ShowEliminationTime(int secondsLeft) {
    if (!timeLeftElimination_text) return;
    timeLeftElimination_text->SetText(ClockText(secondsLeft));
    constexpr int warning = 10;
    // Above 10 s each tick ends the warning, which also clears it once the next elimination time
    // has moved on. At exactly 10 it starts.
    if (secondsLeft > warning) return EndWarning();
    const MySocketManager& socket = *MySocketManager::instance;
    // The exchange lets the flashing and the sound start once per warning, though this runs at
    // each tick.
    if (!std::exchange(isTimeLeftON, true)) {
        constexpr float flash = 0.25f;
        eliminationTimerColor = TweenSequence(this);
        eliminationTimerColor.Append(TweenColour(*timeLeftElimination_text, urgent, flash));
        eliminationTimerColor.Append(TweenColour(*timeLeftElimination_text, Colour::White(), flash)).Repeat(endless);
        if (AudioManager* audio = AudioManager::Instance()) timerEndAudio.Play(audio->ambientGrp, SoundType::EliminationTimerEnd);
    }
    // With 5 active players and 4 of them finished, 5 == 4 + 1 holds. isTimeLeftON stays true, so
    // the next tick doesn't start the warning again.
    if (socket.activePlayers != socket.raceCompletedPlayersCount + 1 || !timerEndAudio) return;
    timerEndAudio.Stop(); // only the winner is left
    eliminationTimerColor.Stop();
    timeLeftElimination_text->SetColour(Colour::White());
}

void GameHUD_Multiplayer::ShowTimeLeft(int secondsLeft) {
    constexpr int hurry = 60, last = 30, enoughFinished = 3;
    // The clock turns urgent at 60 s or as soon as three have finished, whichever is first. The
    // check for 0 makes this happen once.
    if (blinkFactor == 0 && (secondsLeft <= hurry || MySocketManager::instance->raceCompletedPlayersCount >= enoughFinished)) {
        blinkFactor = 1;
        if (gameTimer) gameTimer->SetColour(urgent);
    }
    if (secondsLeft > last || !timeLeft_GO || !timeLeft_Rect) return;
    if (!std::exchange(isTimeLeftON, true)) {
        constexpr float above = 350, slide = 0.3f;
        timeLeft_GO->SetActive(true);
        // Starts the panel at y 350 and slides it to 0. Later ticks skip this block and just write
        // the time.
        timeLeft_Rect->SetAnchoredPosition({timeLeft_Rect->AnchoredPosition().x, above});
        TweenAnchoredPosition(*timeLeft_Rect, Axis::Y, 0, slide);
        if (AudioManager* audio = AudioManager::Instance()) timerEndAudio.Play(audio->sfxGrp, SoundType::TimerEnd);
        if (timeLeftTitle) timeLeftTitle->SetText("TIME LEFT");
    }
    if (timeLeft) timeLeft->SetText(ClockText(secondsLeft));
}

void GameHUD_Multiplayer::EndWarning() {
    timerEndAudio.Stop();
    eliminationTimerColor.Stop();
    if (timeLeftElimination_text) timeLeftElimination_text->SetColour(Colour::White());
    isTimeLeftON = false;
}

// Leaves isTimeLeftON as it is, so the sound doesn't start again within the same warning.
void GameHUD_Multiplayer::StopTimerudio() { timerEndAudio.Stop(); }

void GameHUD_Multiplayer::OnRaceTimeOut() {
    // The player has finished already, or the time-out was handled, so the waiting screen must not
    // be opened twice.
    if (GameManager::_gameStatus == GameStatus::Result || GameManager::_gameStatus == GameStatus::WaitingForResult) return;
    ScreensManager& screens = *ScreensManager::instance;
    if (GameManager::_gameStatus == GameStatus::MultiplayerInGameReconnecting) screens.HideTopScreen(); // which says so
    timerEndAudio.Stop();
    MySocketManager::instance->StartWaitingForResultTimer();
    // The function runs when the screen is loaded and captures nothing of this HUD. The message
    // goes out before the screen is shown, and its 0 stands against the 1 that
    // TransferDataToPreResultScreenAndShow sends for a finish.
    screens.LoadScreen(ScreenName::WaitingForResult, [] {
        constexpr int timedOut = 0;
        GameManager::_gameStatus = GameStatus::WaitingForResult;
        ScreensManager::instance->SendMessageToScreen(ScreenName::WaitingForResult, {timedOut});
        if (MultiplayerPlayersController* players = MultiplayerPlayersController::instance) players->RaceTimeOut();
        ScreensManager::instance->ShowScreen(ScreenName::WaitingForResult);
    });
}

} // namespace zento
