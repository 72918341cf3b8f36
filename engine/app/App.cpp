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

static volatile std::sig_atomic_t endingSignal = 0;

// The first signal ends the game in order, another one ends it at once.
static void EndOnSignals() {
    for (const int signal : {SIGTERM, SIGINT, SIGHUP}) {
        const auto earlier = std::signal(signal, [](int number) {
            endingSignal = number;
            std::signal(number, SIG_DFL);
        });
        if (earlier == SIG_IGN) std::signal(signal, SIG_IGN); // whoever started the game wants it to stay
    }
}

// Nothing can be drawn any more, nor the renderer taken down: what is kept is saved, as before a phone ends the game.
[[noreturn]] static void EndWithoutDisplay() {
    static bool isEnding = false;
    if (!std::exchange(isEnding, true)) {
        LogError("The display is gone. The game is saved and ends.");
        World::SetPaused(true);
        World::Quit();
        Preferences::Save();
    }
    std::_Exit(1);
}

bool App::Start(const AppOptions& chosen) {
    options = chosen;
    std::signal(SIGPIPE, SIG_IGN); // writing to a server or a pipe that has gone is an error, and would end the game without a word
    if (options.seed) Random::Seed(options.seed);
    AssetFiles::SetBuiltInFolder(options.contentFolder);
    for (const auto& [key, value] : options.preferences) value.empty() ? Preferences::Delete(key) : Preferences::SetText(key, value);
    if (!options.link.empty()) DynamicLinks::Receive(options.link);
    if (!options.isHeadless && !Window::Open("Zento", options.width, options.height, options.isFullScreen)) return false;
    Window::displayLost.Add(EndWithoutDisplay);
    Window::pausedChanged.Add([](bool paused) {
        Audio::SetPaused(paused);
        World::SetPaused(paused);
    });
    if (!options.soundFile.empty()) Audio::StartRecording(options.soundFile);
    else if (!options.isHeadless) Audio::Start();
    if (!options.isHeadless && !Renderer::Start()) return false;
    if (!options.script.empty() && !PlayDriver::Start(options.script, options.outFolder)) return false;
    if (!options.scene.empty() && !SceneLoading::LoadNow(options.scene)) return false;
    return true;
}

// The order that everything relies on.
void App::Frame(float realSeconds) {
    Window::PumpEvents();
    if (realSeconds >= 0) Time::BeginFrame(realSeconds);
    else Time::BeginFrame();
    Input::Update();
    MainThread::RunPosted();

    Physics::BeginSteps();
    while (Time::BeginFixedStep()) {
        World::RunFirstFrames();
        World::RunFixedSteps();
        Physics::Step(Time::FixedDelta());
        Routines::RunFixedStep();
    }
    Time::EndFixedSteps();
    Physics::EndSteps(Time::FixedFraction());

    World::RunFirstFrames();
    Ui::Update();
    World::RunFrames();
    Tweens::Update();
    Routines::RunFrame();
    World::RunFirstFrames();
    World::RunLateFrames();
    Ui::Draw();

    Audio::Update();
    if (PlayDriver::ShouldDrawFrame()) Renderer::Draw();
    Routines::RunEndOfFrame();
    World::DestroyPending();
    Preferences::Update();
}

static constexpr std::chrono::milliseconds unseenFrame(20); // no screen sets the pace then

void App::Run() {
    EndOnSignals();
    while (!isQuitting && !endingSignal && !Window::WantsToClose()) {
        const float length = std::max(options.stepSeconds, PlayDriver::FrameLength());
        const auto next = std::chrono::steady_clock::now() + unseenFrame;
        Frame(length > 0 ? length : -1);
        if (options.isHeadless && length <= 0) std::this_thread::sleep_until(next);
    }
    if (endingSignal) Log("Ended by a signal: ", strsignal(endingSignal));
    else if (!isQuitting) Log("The window was closed.");
    World::Quit();
}

void App::Quit(int code) {
    isQuitting = true;
    exitCode = code;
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
    if (!PlayDriver::Finish() && exitCode == 0) exitCode = 1;
}

} // namespace engine
