#include "engine/app/App.h"

#include "engine/app/PlayDriver.h"
#include "engine/app/Window.h"
#include "engine/audio/Audio.h"
#include "engine/content/Assets.h"
#include "engine/content/Content.h"
#include "engine/data/Log.h"
#include "engine/data/Preferences.h"
#include "engine/device/DynamicLinks.h"
#include "engine/input/Input.h"
#include "engine/math/Random.h"
#include "engine/net/Http.h"
#include "engine/net/SocketTransport.h"
#include "engine/object/SceneLoading.h"
#include "engine/object/World.h"
#include "engine/physics/Physics.h"
#include "engine/render/Renderer.h"
#include "engine/time/MainThread.h"
#include "engine/time/Time.h"
#include "engine/time/Tween.h"
#include "engine/ui/Ui.h"

#include <algorithm>
#include <chrono>
#include <csignal>
#include <cstdlib>
#include <cstring>
#include <thread>

namespace engine {

static AppOptions options;
static bool isQuitting = false;
static int exitCode = 0;

const AppOptions& App::Options() { return options; }
int App::ExitCode() { return exitCode; }

// ---- signals ----

static volatile std::sig_atomic_t receivedSignal = 0; // 0 while the process hasn't been told to end

static void HandleSignal(int signal) {
    receivedSignal = signal;
    std::signal(signal, SIG_DFL); // a second signal of the same kind ends the process at once
}

// Lets the game save and shut down when another program tells it to end.
static void QuitOnSignals() {
    for (const int signal : {SIGTERM, SIGINT, SIGHUP}) {
        const auto previousHandler = std::signal(signal, HandleSignal);
        const bool wasIgnored = previousHandler == SIG_IGN; // by `nohup`, for example
        if (wasIgnored) std::signal(signal, SIG_IGN);
    }
}

// ---- start ----

// Saves the game and ends the process. App::Stop can't be used here, because it needs the display to shut down the renderer.
[[noreturn]] static void SaveAndExitWithoutDisplay() {
    static bool isSaving = false;
    if (!isSaving) { // saving may use the lost display, which calls this function a second time
        isSaving = true;
        LogError("The display is gone. The game is saved and ends.");
        World::NotifyPaused(true); // components save their data when the game is paused
        World::NotifyQuit();
        Preferences::Save();
    }
    std::_Exit(1);
}

static void SetGamePaused(bool isPaused) {
    Audio::SetPaused(isPaused);
    World::NotifyPaused(isPaused);
}

static void StorePreferencesFromOptions() {
    for (const auto& [key, text] : options.preferences) {
        if (text.empty()) Preferences::Delete(key);
        else Preferences::SetText(key, text);
    }
}

bool App::Start(const AppOptions& newOptions) {
    options = newOptions;
    std::signal(SIGPIPE, SIG_IGN); // writing to a closed connection then fails with an error, instead of ending the process
    if (options.seed != 0) Random::Seed(options.seed);
    AssetFiles::SetBuiltInFolder(options.contentFolder);
    StorePreferencesFromOptions();
    if (!options.link.empty()) DynamicLinks::Receive(options.link);

    if (!options.isHeadless && !Window::Open("Zento", options.width, options.height, options.isFullScreen)) return false;
    Window::displayLost.Add(SaveAndExitWithoutDisplay);
    Window::pausedChanged.Add(SetGamePaused);

    if (!options.soundFile.empty()) Audio::StartRecording(options.soundFile);
    else if (!options.isHeadless) Audio::Start();
    if (!options.isHeadless && !Renderer::Start()) return false;

    if (!options.script.empty() && !PlayDriver::Start(options.script, options.outFolder)) return false;
    if (!options.scene.empty() && !SceneLoading::LoadNow(options.scene)) return false;
    return true;
}

// ---- frames ----

// Everything that happens in a frame, in order. The game's components rely on this order.
void App::Frame(std::optional<float> realSeconds) {
    // Read the clock and the input.
    Window::PumpEvents();
    if (realSeconds) Time::BeginFrame(*realSeconds);
    else Time::BeginFrame();
    Input::Update();
    MainThread::RunPosted(); // runs the functions that were passed to MainThread::Post since the last frame

    // Advance the physics in steps of equal length. A long frame has several steps, a short one may have none.
    Physics::BeginSteps();
    while (Time::BeginFixedStep()) {
        World::RunFirstFrames(); // calls FirstFrame of all components that are new
        World::RunFixedSteps();  // calls FixedStep of all components
        Physics::Step(Time::FixedDelta());
        Routines::RunFixedStep(); // continues the routines that wait for a fixed step
    }
    Time::EndFixedSteps();
    Physics::EndSteps(Time::FixedFraction()); // shows moving bodies between their last two steps, for smooth movement

    // Run the game.
    World::RunFirstFrames();
    Ui::Update();       // passes touches and clicks to the user interface
    World::RunFrames(); // calls Frame of all components
    Tweens::Update();
    Routines::RunFrame(); // continues the routines that wait for a frame, a time or a condition
    World::RunFirstFrames();
    World::RunLateFrames(); // calls LateFrame of all components

    // Show the result.
    Ui::Draw();
    Audio::Update();
    if (PlayDriver::ShouldDrawFrame()) Renderer::Draw();

    // Finish the frame.
    Routines::RunEndOfFrame(); // continues the routines that wait for the end of the frame
    World::DestroyPending();   // destroys the objects that the game has removed during the frame
    Preferences::Update();     // saves the preferences if they have changed
}

void App::Run() {
    constexpr std::chrono::milliseconds hiddenFrameTime(20); // while nothing is shown, nothing else limits the number of frames
    QuitOnSignals();
    while (!isQuitting && !receivedSignal && !Window::WantsToClose()) {
        const float fixedSeconds = std::max(options.stepSeconds, PlayDriver::FixedFrameSeconds());
        if (fixedSeconds > 0) {
            Frame(fixedSeconds);
            continue;
        }
        const auto nextFrameTime = std::chrono::steady_clock::now() + hiddenFrameTime;
        Frame();
        if (options.isHeadless || Window::IsPaused()) std::this_thread::sleep_until(nextFrameTime);
    }
    if (receivedSignal) Log("Ended by a signal: ", strsignal(receivedSignal));
    else if (!isQuitting) Log("The window was closed.");
    World::NotifyQuit();
}

void App::Quit(int newExitCode) {
    isQuitting = true;
    exitCode = newExitCode;
}

void App::Stop() {
    World::Clear();
    Content::Reset();
    Http::Stop();
    SocketTransport::Stop();
    MainThread::DiscardPosted();
    Audio::Stop();
    Preferences::Save();
    Renderer::Stop();
    Window::Close();
    const bool hasScriptSucceeded = PlayDriver::Finish();
    if (!hasScriptSucceeded && exitCode == 0) exitCode = 1;
}

} // namespace engine
