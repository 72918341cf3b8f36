#include "engine/app/PlayDriver.h"

#include "engine/app/App.h"
#include "engine/app/PlayDriverObjects.h"
#include "engine/app/Window.h"
#include "engine/audio/Audio.h"
#include "engine/audio/SoundLevels.h"
#include "engine/content/Assets.h"
#include "engine/data/Files.h"
#include "engine/data/Log.h"
#include "engine/input/Input.h"
#include "engine/input/KeyNames.h"
#include "engine/math/Scalar.h"
#include "engine/net/Http.h"
#include "engine/object/SceneObject.h"
#include "engine/physics/RigidBody.h"
#include "engine/render/Renderer.h"
#include "engine/time/MainThread.h"
#include "engine/time/Routine.h"
#include "engine/time/Time.h"
#include "engine/ui/InputField.h"
#include "engine/ui/VisibleText.h"
#include "engine/ui/Ui.h"

#include <algorithm>
#include <atomic>
#include <chrono>
#include <condition_variable>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <mutex>
#include <sstream>
#include <thread>
#include <vector>

namespace engine {

float PlayDriver::objectTimeout = 5;
float PlayDriver::hangTimeout = 60;

namespace {

constexpr int finger = 1;

struct Command {
    int line = 0;
    std::string text; // as written
    std::string name;
    std::string object; // the first word after the name
    std::string rest;   // everything after that
    std::string All() const { return rest.empty() ? object : object + " " + rest; }
};

std::string TakeWord(std::string_view& text) {
    text.remove_prefix(std::min(text.find_first_not_of(" \t"), text.size()));
    const bool isQuoted = text.starts_with('"') && text.find('"', 1) != std::string_view::npos;
    const size_t end = std::min(isQuoted ? text.find('"', 1) : text.find_first_of(" \t"), text.size());
    const std::string word(text.substr(isQuoted, end - isQuoted));
    text.remove_prefix(std::min(end + isQuoted, text.size()));
    text.remove_prefix(std::min(text.find_first_not_of(" \t"), text.size()));
    return word;
}

std::vector<Command> ReadCommands(std::istream& script) {
    std::vector<Command> commands;
    int line = 0;
    for (std::string text; std::getline(script, text);) {
        ++line;
        text.erase(text.find_last_not_of(" \t\r") + 1);
        text.erase(0, text.find_first_not_of(" \t"));
        if (text.empty() || text.front() == '#') continue;
        std::string_view rest = text;
        Command command{line, text};
        command.name = TakeWord(rest);
        command.object = TakeWord(rest);
        command.rest = rest;
        commands.push_back(std::move(command));
    }
    return commands;
}

// Each run of blanks and line breaks counts as one blank.
std::string OnOneLine(const std::string& text) {
    std::istringstream words(text);
    std::string line;
    for (std::string word; words >> word;) line += (line.empty() ? "" : " ") + word;
    return line;
}

bool Fits(std::string_view text, std::string_view pattern) {
    if (pattern.empty()) return text.empty();
    if (pattern.front() != '*') return !text.empty() && text.front() == pattern.front() && Fits(text.substr(1), pattern.substr(1));
    pattern.remove_prefix(1);
    for (size_t skipped = 0; skipped <= text.size(); ++skipped)
        if (Fits(text.substr(skipped), pattern)) return true;
    return false;
}

using WallClock = std::chrono::steady_clock;

// Over when the game's clock and the one on the wall agree on it: frames of a fixed length can be much faster than
// whatever answers from outside.
class Deadline {
public:
    explicit Deadline(float seconds) : gameEnd(Time::RealNow() + seconds), wallEnd(WallClock::now() + std::chrono::duration<float>(seconds)) {}
    bool IsOver() const { return Time::RealNow() >= gameEnd && WallClock::now() >= wallEnd; }

private:
    double gameEnd;
    std::chrono::time_point<WallClock, std::chrono::duration<double>> wallEnd;
};

// Ends the process when no frame comes any more.
class Watchdog {
public:
    explicit Watchdog(std::function<void()> report) : thread([this, report](std::stop_token stop) { Watch(stop, report); }) {}
    void NoteFrame() { ++frames; }

private:
    void Watch(std::stop_token stop, const std::function<void()>& report) {
        std::unique_lock lock(mutex);
        int seen = -1;
        auto seenAt = WallClock::now();
        while (!wake.wait_for(lock, stop, std::chrono::milliseconds(200), [] { return false; }) && !stop.stop_requested()) {
            if (std::exchange(seen, frames.load()) != frames) seenAt = WallClock::now();
            if (WallClock::now() - seenAt < std::chrono::duration<float>(PlayDriver::hangTimeout)) continue;
            report();
            std::_Exit(1);
        }
    }
    std::atomic<int> frames = 0;
    std::mutex mutex;
    std::condition_variable_any wake;
    std::jthread thread; // last: it uses the others
};

class Session {
public:
    Session(std::vector<Command> commands, std::string outFolder) : commands(std::move(commands)), outFolder(std::move(outFolder)) {
        logListener = AddLogListener([this](LogLevel, const std::string& line) {
            const std::lock_guard lock(logMutex);
            logLines.push_back(line);
        });
    }
    ~Session() {
        noting.Stop();
        playing.Stop();
        RemoveLogListener(logListener);
    }
    void Begin() {
        PrepareBackend();
        noting = RunRoutine(NoteFrames());
        playing = RunRoutine(Play());
    }
    bool IsPlaying() const { return playing.IsRunning(); }
    bool Finish() {
        for (; next < commands.size() && commands[next].name != "quit"; ++next) {
            failure = std::exchange(hasActed, false) ? "" : "the game has ended"; // a click may well end it
            Report(commands[next]);
        }
        PrintSum();
        return failed == 0;
    }

    float FrameLength() const { return isFast ? 0.02f : 0; }
    bool IsSeen() const { return !isFast || isSeen; }

private:
    // Before the game's first frame, which may already ask the backend.
    void PrepareBackend() {
        for (; next < commands.size() && commands[next].name == "post"; ++next) {
            const HttpCall call = SendPost(commands[next]);
            while (!call.IsDone()) {
                std::this_thread::sleep_for(std::chrono::milliseconds(1));
                MainThread::RunPosted();
            }
            failure = call.Reply().error;
            Report(commands[next]);
        }
    }

    Routine NoteFrames() {
        while (true) {
            watchdog.NoteFrame();
            co_await NextFrame();
        }
    }

    Routine Play() {
        co_await NextFrame();
        for (; next < commands.size() && commands[next].name != "quit"; ++next) {
            const Command& command = commands[next];
            failure.clear();
            co_await Run(command);
            if (!failure.empty() && Renderer::IsRunning()) {
                const std::string reason = failure;
                co_await SeenFrame();
                SavePicture("failed-line-" + std::to_string(command.line));
                failure = reason;
            }
            hasActed = false;
            Report(command);
        }
        next = commands.size();
        App::Quit(App::ExitCode());
    }

    using Step = Routine (Session::*)(const Command&);

    Routine Run(const Command& command) {
        static const struct {
            const char* name;
            int words; // that it needs at least
            Step step;
        } steps[] = {
            {"wait", 1, &Session::WaitFor}, {"click", 1, &Session::Click},   {"type", 1, &Session::Type},    {"key", 1, &Session::Key},
            {"sleep", 1, &Session::Sleep},  {"expect", 1, &Session::Expect}, {"log", 1, &Session::AwaitLog}, {"screenshot", 1, &Session::Screenshot},
            {"state", 0, &Session::State},  {"post", 1, &Session::Post},     {"set", 2, &Session::Set},      {"fast", 1, &Session::Fast},
            {"put", 2, &Session::Put},      {"drag", 2, &Session::Drag},     {"pinch", 2, &Session::Pinch},  {"wheel", 1, &Session::Wheel},
            {"hold", 2, &Session::Hold},    {"add", 2, &Session::Add},       {"call", 2, &Session::Call},    {"listen", 0, &Session::Listen},
            {"heard", 2, &Session::Heard},
        };
        const auto known = std::find_if(std::begin(steps), std::end(steps), [&](const auto& step) { return command.name == step.name; });
        if (known == std::end(steps)) failure = "there is no such command";
        else if ((known->words > 0 && command.object.empty()) || (known->words > 1 && command.rest.empty())) failure = "it needs to know what";
        else co_await (this->*known->step)(command);
    }

    // Tries in each frame until there is no error or the time is over; the last error stays.
    Routine Try(std::function<std::string()> attempt, float seconds) {
        const Deadline deadline(seconds);
        while (!(failure = attempt()).empty() && !deadline.IsOver()) co_await NextFrame();
    }

    Routine WaitFor(const Command& command) {
        const float seconds = command.rest.empty() ? 2 * PlayDriver::objectTimeout : std::strtof(command.rest.c_str(), nullptr);
        const std::function<std::string()> isThere = [&] { return FindActiveObject(command.object).error; };
        co_await Try(isThere, seconds);
    }

    Routine AwaitTouchPoint(const Command& command, Vector2& point) {
        const std::function<std::string()> canBeTouched = [&]() -> std::string {
            const FoundObject found = FindActiveObject(command.object);
            if (!found.object) return found.error;
            const TouchPoint touch = FindTouchPoint(*found.object);
            const bool isSteady = Distance(std::exchange(point, touch.position), touch.position) < 1;
            return !touch.error.empty() ? touch.error : isSteady ? "" : "it keeps moving";
        };
        co_await Try(canBeTouched, PlayDriver::objectTimeout);
    }

    Routine Click(const Command& command) {
        ForgetLog();
        Vector2 point{-1, -1};
        co_await AwaitTouchPoint(command, point);
        if (!failure.empty()) co_return;
        Input::SimulateTouch(finger, Touch::Phase::Began, point);
        co_await NextFrame();
        co_await NextFrame();
        Input::SimulateTouch(finger, Touch::Phase::Ended, point);
        hasActed = true;
        co_await NextFrame();
        co_await NextFrame();
    }

    // A finger of its own, which stays while other commands follow.
    Routine Hold(const Command& command) {
        constexpr int thumb = finger + 2;
        const bool isDown = command.rest == "down";
        if (!isDown && command.rest != "up") failure = "a finger goes down or up";
        else if (isDown) co_await AwaitTouchPoint(command, held);
        if (!failure.empty()) co_return;
        Input::SimulateTouch(thumb, isDown ? Touch::Phase::Began : Touch::Phase::Ended, held);
        hasActed = true;
        co_await NextFrame();
    }

    // The numbers that a command names; a failure when there are fewer than it needs.
    std::vector<float> Numbers(const Command& command, size_t needed) {
        std::istringstream words(command.All());
        std::vector<float> numbers;
        for (float number; words >> number;) numbers.push_back(number);
        if (numbers.size() < needed || !words.eof()) failure = "it needs " + std::to_string(needed) + " numbers";
        return numbers;
    }

    // Where each finger begins and ends, as shares of the window.
    using Ways = std::vector<std::pair<Vector2, Vector2>>;
    Routine Swipe(Ways ways, float seconds) {
        const auto touch = [&](Touch::Phase phase, float share) {
            const Vector2 window{float(Window::Width()), float(Window::Height())};
            for (size_t i = 0; i < ways.size(); ++i)
                Input::SimulateTouch(finger + int(i), phase, (ways[i].first + (ways[i].second - ways[i].first) * share) * window);
        };
        ForgetLog();
        touch(Touch::Phase::Began, 0);
        const double start = Time::RealNow();
        for (float share = 0; share < 1;) {
            co_await NextFrame();
            share = seconds > 0 ? Clamp01(float(Time::RealNow() - start) / seconds) : 1;
            touch(Touch::Phase::Moved, share);
        }
        co_await NextFrame();
        touch(Touch::Phase::Ended, 1);
        hasActed = true;
        co_await NextFrame();
    }

    Routine Drag(const Command& command) {
        const std::vector<float> way = Numbers(command, 5);
        if (!failure.empty()) co_return;
        Ways ways(1, {{way[0], way[1]}, {way[2], way[3]}});
        co_await Swipe(std::move(ways), way[4]);
    }

    Routine Pinch(const Command& command) {
        const std::vector<float> apart = Numbers(command, 3);
        if (!failure.empty()) co_return;
        Ways ways;
        for (const float side : {-0.5f, 0.5f}) ways.push_back({{0.5f + side * apart[0], 0.5f}, {0.5f + side * apart[1], 0.5f}});
        co_await Swipe(std::move(ways), apart[2]);
    }

    Routine Wheel(const Command& command) {
        const std::vector<float> notches = Numbers(command, 1);
        if (failure.empty()) Input::SimulateWheel({0, notches[0]});
        co_await NextFrame();
    }

    Routine Type(const Command& command) {
        co_await Click(command);
        hasActed = false;
        if (!failure.empty()) co_return;
        if (!Ui::Selected() || !Ui::Selected()->Get<InputField>()) failure = "it takes no text";
        if (!failure.empty()) co_return;
        Input::SimulateKey("leftCtrl", true);
        Input::SimulateKey("a", true);
        Input::SimulateKey("a", false);
        Input::SimulateKey("leftCtrl", false);
        if (command.rest.empty()) {
            Input::SimulateKey("delete", true);
            Input::SimulateKey("delete", false);
        } else {
            Input::SimulateText(command.rest);
        }
        co_await NextFrame();
        co_await NextFrame();
    }

    Routine Key(const Command& command) {
        const std::string& how = command.rest;
        if (!IsKeyName(command.object)) failure = "there is no key " + command.object;
        else if (!how.empty() && how != "down" && how != "up" && how != "tap") failure = "a key goes down or up, or is tapped";
        if (!failure.empty()) co_return;
        ForgetLog();
        if (how != "up") Input::SimulateKey(command.object, true);
        co_await NextFrame();
        if (how != "down") Input::SimulateKey(command.object, false);
        hasActed = true;
        co_await NextFrame();
    }

    Routine Sleep(const Command& command) {
        char* end = nullptr;
        const float seconds = std::strtof(command.object.c_str(), &end);
        if (*end || !(seconds >= 0 && seconds <= 3600)) failure = "a number of seconds is missing";
        else co_await RealSeconds(seconds);
    }

    Routine Expect(const Command& command) {
        std::string_view text = command.rest;
        if (text.size() > 1 && text.front() == '"' && text.back() == '"') text = text.substr(1, text.size() - 2);
        const std::string wanted = OnOneLine(std::string(text));
        const std::function<std::string()> isShown = [&]() -> std::string {
            const FoundObject found = FindActiveObject(command.object);
            if (!found.object) return found.error;
            const std::optional<std::string> text = VisibleText(*found.object);
            if (!text) return "it shows no text";
            return Fits(OnOneLine(*text), wanted) ? "" : "it reads \"" + OnOneLine(*text) + "\"";
        };
        co_await Try(isShown, PlayDriver::objectTimeout);
    }

    Routine AwaitLog(const Command& command) {
        const std::string wanted = command.All();
        const std::function<std::string()> isWritten = [&]() -> std::string {
            const std::lock_guard lock(logMutex);
            const bool isThere = std::any_of(logLines.begin(), logLines.end(), [&](const std::string& line) { return line.find(wanted) != std::string::npos; });
            return isThere ? "" : "no such line came";
        };
        co_await Try(isWritten, 2 * PlayDriver::objectTimeout);
    }
    void ForgetLog() {
        const std::lock_guard lock(logMutex);
        logLines.clear();
    }

    Routine Listen(const Command&) {
        if (SoundLevels* levels = Audio::RecordedLevels()) levels->Clear();
        else failure = "no sound is recorded";
        co_return;
    }
    Routine Heard(const Command& command) {
        const SoundLevels* levels = Audio::RecordedLevels();
        float share = 0, least = 0;
        std::istringstream numbers(command.rest);
        if (!levels) failure = "no sound is recorded";
        else if (!(numbers >> share >> least)) failure = "it needs a share of the time and a level";
        else if (const float level = levels->LevelReachedFor(command.object, share); level < least)
            failure = "it had only " + std::to_string(int(level)) + " dB";
        else if (levels->Peak() > -0.1f) failure = "all of it together was too loud";
        if (!failure.empty() && levels) Log(levels->Report());
        co_return;
    }

    Routine Set(const Command& command) {
        std::string_view value = command.rest;
        const std::string field = TakeWord(value);
        const std::function<std::string()> isSet = [&]() -> std::string {
            const FoundObject found = FindActiveObject(command.object);
            if (!found.object) return found.error;
            for (Component* component : found.object->Components()) {
                FieldReader reader("the script");
                reader.isStrict = true;
                reader.component = component;
                Value fields = Value::MakeObject();
                fields.Set(field, std::string(value));
                reader.ReadFields(fields, [&](Fields& described) { component->Describe(described); });
                if (reader.errors.empty()) return {};
            }
            return "it has no such field that could be " + std::string(value);
        };
        co_await Try(isSet, PlayDriver::objectTimeout);
    }

    Routine Add(const Command& command) {
        const FoundObject found = FindActiveObject(command.object);
        const ComponentType* type = FindComponentType(command.rest);
        if (found.object && type) found.object->Add(*type);
        else failure = found.object ? "there is no such component" : found.error;
        co_return;
    }

    Routine Call(const Command& command) {
        std::string_view argument = command.rest;
        const std::string name = TakeWord(argument);
        const std::function<std::string()> isCalled = [&]() -> std::string {
            const FoundObject found = FindActiveObject(command.object);
            if (!found.object) return found.error;
            for (Component* component : found.object->Components()) {
                const auto operation = FindOperation(name, [&](Fields& described) { component->Describe(described); });
                if (!operation) continue;
                operation(argument.empty() ? Value() : Value(std::string(argument)));
                return {};
            }
            return "it has no operation " + name;
        };
        ForgetLog();
        co_await Try(isCalled, PlayDriver::objectTimeout);
        hasActed = true;
    }

    Routine Put(const Command& command) {
        std::string_view words = command.rest;
        const std::string target = TakeWord(words);
        const float distance = std::strtof(TakeWord(words).c_str(), nullptr), speed = std::strtof(TakeWord(words).c_str(), nullptr);
        const std::function<std::string()> isPut = [&]() -> std::string {
            const FoundObject moved = FindActiveObject(command.object), place = FindActiveObject(target);
            if (!moved.object || !place.object) return moved.error + place.error;
            RigidBody* body = moved.object->GetInParents<RigidBody>();
            if (!body) return "it is no body";
            const Transform& there = place.object->transform;
            constexpr float above = 0.3f; // m, so that it does not touch the ground
            body->Teleport(there.Position() + there.Forward() * distance + there.Up() * above, Quaternion::LookRotation(-there.Forward()));
            body->Stop();
            body->SetVelocity(there.Forward() * -speed);
            return {};
        };
        co_await Try(isPut, PlayDriver::objectTimeout);
    }

    Routine Fast(const Command& command) {
        if (command.object != "on" && command.object != "off") failure = "it is on or off";
        else isFast = command.object == "on";
        co_return;
    }

    // The end of a frame that is drawn.
    Routine SeenFrame() {
        if (isFast) {
            constexpr float untilEffectsAreOver = 0.7f; // s; they stood still, unseen
            isSeen = true;
            co_await RealSeconds(untilEffectsAreOver);
        }
        co_await EndOfFrame();
        isSeen = false;
    }

    Routine Screenshot(const Command& command) {
        co_await SeenFrame();
        SavePicture(command.All());
    }
    void SavePicture(const std::string& name) {
        const std::string path = OutPath(name, ".png");
        if (path.empty()) return;
        if (!Renderer::IsRunning()) failure = "there is no picture without a window";
        else if (!Renderer::SaveScreenshot(path)) failure = path + " cannot be written";
    }

    Routine State(const Command& command) {
        const std::string path = OutPath(command.object.empty() ? "state" : command.All(), ".json");
        if (!path.empty() && !Files::WriteAtomically(path, WriteJson(DescribeActiveObjects(), true))) failure = path + " cannot be written";
        co_return;
    }

    static HttpCall SendPost(const Command& command) {
        HttpRequest request;
        request.url = App::Options().backend + command.object;
        request.isPost = true;
        request.timeout = 120; // it may wait for another client
        std::istringstream fields(command.rest);
        for (std::string field; fields >> field;) {
            const size_t equals = std::min(field.find('='), field.size());
            request.form.emplace_back(field.substr(0, equals), field.substr(std::min(equals + 1, field.size())));
        }
        return Http::Send(request);
    }
    Routine Post(const Command& command) {
        const HttpCall call = SendPost(command);
        co_await call;
        failure = call.Reply().error;
    }

    // Empty, with a failure, when the name leads elsewhere.
    std::string OutPath(const std::string& name, const char* ending) {
        if (!IsSafeRelativePath(name)) {
            failure = "this cannot be the name of a file";
            return {};
        }
        const std::filesystem::path path = std::filesystem::path(outFolder) / (name.ends_with(ending) ? name : name + ending);
        std::error_code error;
        std::filesystem::create_directories(path.parent_path(), error);
        return path.string();
    }

    void Report(const Command& command) {
        ++(failure.empty() ? passed : failed);
        std::printf(failure.empty() ? "ok    %d: %s\n" : "FAIL  %d: %s: %s\n", command.line, command.text.c_str(), failure.c_str());
        std::fflush(stdout);
    }
    void ReportHang() {
        failure = "the game hangs";
        if (next < commands.size()) Report(commands[next]);
        else ++failed;
        PrintSum();
    }
    void PrintSum() const {
        std::printf("%d passed, %d failed\n", int(passed), int(failed));
        std::fflush(stdout);
    }

    const std::vector<Command> commands;
    const std::string outFolder;
    std::atomic<size_t> next = 0; // read by the watchdog
    std::atomic<int> passed = 0, failed = 0;
    std::string failure; // of the command that runs
    bool isFast = false, isSeen = false;
    Vector2 held;          // where Hold has its finger
    bool hasActed = false; // it has done its part, and only watches what comes of it
    RoutineHandle noting, playing;

    std::mutex logMutex;
    std::vector<std::string> logLines;
    int logListener = 0;
    Watchdog watchdog{[this] { ReportHang(); }};
};

std::unique_ptr<Session> session;

} // namespace

bool PlayDriver::Start(const std::string& scriptPath, const std::string& outFolder) {
    std::ifstream script(scriptPath);
    if (!script || std::filesystem::is_directory(scriptPath)) {
        LogError("The script ", scriptPath, " cannot be read.");
        return false;
    }
    session = std::make_unique<Session>(ReadCommands(script), outFolder);
    session->Begin();
    return true;
}

bool PlayDriver::IsPlaying() { return session && session->IsPlaying(); }

float PlayDriver::FrameLength() { return session ? session->FrameLength() : 0; }
bool PlayDriver::ShouldDrawFrame() { return !session || session->IsSeen(); }

bool PlayDriver::Finish() {
    const std::unique_ptr<Session> finished = std::move(session);
    return !finished || finished->Finish();
}

} // namespace engine
