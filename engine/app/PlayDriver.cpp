#include "engine/app/PlayDriver.h"

#include "engine/app/App.h"
#include "engine/app/PlayDriverObjects.h"
#include "engine/app/PlayScript.h"
#include "engine/app/Watchdog.h"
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

// ---- texts ----

// Replaces each run of blanks and line breaks with a single blank.
std::string CollapseWhitespace(const std::string& text) {
    std::istringstream words(text);
    std::string line;
    for (std::string word; words >> word;) {
        if (!line.empty()) line += " ";
        line += word;
    }
    return line;
}

// Compares the whole text with the pattern. In the pattern, * stands for any number of characters.
bool MatchesPattern(std::string_view pattern, std::string_view text) {
    if (pattern.empty()) return text.empty();
    const std::string_view restOfPattern = pattern.substr(1);
    if (pattern.front() != '*') return text.starts_with(pattern.front()) && MatchesPattern(restOfPattern, text.substr(1));
    for (size_t skippedCount = 0; skippedCount <= text.size(); ++skippedCount)
        if (MatchesPattern(restOfPattern, text.substr(skippedCount))) return true;
    return false;
}

std::string WithoutQuotes(const std::string& text) {
    const bool isQuoted = text.size() > 1 && text.front() == '"' && text.back() == '"';
    return isQuoted ? text.substr(1, text.size() - 2) : text;
}

// ---- components ----

// Returns false if the component has no such field, or if the field can't have this value.
bool SetField(Component& component, const std::string& field, const std::string& value) {
    FieldReader reader("the script");
    reader.isStrict = true;
    reader.component = &component;
    Value fields = Value::MakeObject();
    fields.Set(field, value);
    reader.ReadFields(fields, [&](Fields& described) { component.Describe(described); });
    return reader.errors.empty();
}

// Returns false if the component has no such operation. If `argument` is empty, calls the operation without one.
bool CallOperation(Component& component, const std::string& name, const std::string& argument) {
    const auto operation = FindOperation(name, [&](Fields& described) { component.Describe(described); });
    if (!operation) return false;
    operation(argument.empty() ? Value() : Value(argument));
    return true;
}

// ---- time ----

// The time at which a command stops waiting. It must be reached by both the game's clock and the real clock: while `fast` is on, the game's clock runs
// faster, but the backend doesn't answer any faster.
class Deadline {
public:
    explicit Deadline(float seconds) : gameEnd(Time::RealNow() + seconds), realEnd(Clock::now() + std::chrono::duration<float>(seconds)) {}
    bool IsOver() const { return Time::RealNow() >= gameEnd && Clock::now() >= realEnd; }

private:
    using Clock = std::chrono::steady_clock;
    double gameEnd;
    std::chrono::time_point<Clock, std::chrono::duration<double>> realEnd;
};

// ---- the script that is being played ----

// Plays one script. Every command has a function that runs it. These functions are routines, because most commands take several frames. Routines can't
// return a value, so a command that fails stores the reason in `failure`.
class Session {
public:
    Session(std::vector<PlayCommand> commands, std::string outFolder) : commands(std::move(commands)), outFolder(std::move(outFolder)) {
        logListener = AddLogListener([this](LogLevel, const std::string& line) {
            const std::lock_guard lock(logMutex);
            logLines.push_back(line);
        });
    }
    ~Session() {
        watchdogRoutine.Stop();
        filmRoutine.Stop();
        scriptRoutine.Stop();
        RemoveLogListener(logListener);
    }

    void Begin() {
        RunFirstPosts();
        watchdogRoutine = RunRoutine(ReportFramesToWatchdog());
        scriptRoutine = RunRoutine(Play());
    }

    // If the game has ended before the script, reports the remaining commands. Returns true if all commands of the script succeeded.
    bool Finish() {
        while (HasNextCommand()) {
            failure = isActionDone ? "" : "the game has ended";
            isActionDone = false; // it was only true for the command that was running; the following commands have never started
            ReportResult(commands[commandIndex]);
            ++commandIndex;
        }
        PrintSummary();
        return failedCount == 0;
    }

    bool IsPlaying() const { return scriptRoutine.IsRunning(); }
    float FixedFrameSeconds() const {
        constexpr float fastFrameSeconds = 0.02f;
        return isFast ? fastFrameSeconds : 0;
    }
    bool ShouldDrawFrame() const { return !isFast || isDrawingForScreenshot || filmRoutine.IsRunning(); }

private:
    // Returns false at the end of the script and at a `quit` command.
    bool HasNextCommand() const { return commandIndex < commands.size() && commands[commandIndex].name != "quit"; }

    // Runs the `post` commands at the top of the script before the game's first frame. They prepare the backend for the game's first requests.
    void RunFirstPosts() {
        while (HasNextCommand() && commands[commandIndex].name == "post") {
            const PlayCommand& command = commands[commandIndex];
            const HttpCall call = SendPost(command);
            while (!call.IsDone()) {
                std::this_thread::sleep_for(std::chrono::milliseconds(1));
                MainThread::RunPosted();
            }
            failure = call.Reply().error;
            ReportResult(command);
            ++commandIndex;
        }
    }

    Routine ReportFramesToWatchdog() {
        while (true) {
            watchdog.NoteFrame();
            co_await NextFrame();
        }
    }

    Routine Play() {
        co_await NextFrame();
        while (HasNextCommand()) {
            const PlayCommand& command = commands[commandIndex];
            failure.clear();
            co_await Run(command);
            if (!failure.empty() && Renderer::IsRunning()) {
                co_await EndOfDrawnFrame();
                SaveScreenshot("failed-line-" + std::to_string(command.line));
            }
            isActionDone = false;
            ReportResult(command);
            ++commandIndex;
        }
        commandIndex = commands.size();
        App::Quit(App::ExitCode());
    }

    Routine Run(const PlayCommand& command) {
        const CommandType* type = FindCommandType(command.name);
        if (!type) {
            failure = "there is no such command";
            co_return;
        }
        const int argumentCount = command.object.empty() ? 0 : command.rest.empty() ? 1 : 2;
        if (argumentCount < type->minArguments) {
            failure = "an argument is missing";
            co_return;
        }
        co_await (this->*type->run)(command);
    }

    struct CommandType {
        const char* name;
        int minArguments; // 0 to 2; the second argument may have several words
        Routine (Session::*run)(const PlayCommand&);
    };

    // Returns null if there is no such command.
    static const CommandType* FindCommandType(const std::string& name) {
        static const CommandType types[] = {
            {"wait", 1, &Session::WaitForObject},
            {"sleep", 1, &Session::Sleep},
            {"expect", 1, &Session::ExpectText},
            {"log", 1, &Session::WaitForLogLine},
            {"click", 1, &Session::Click},
            {"hold", 2, &Session::HoldFinger},
            {"drag", 2, &Session::Drag},
            {"pinch", 2, &Session::Pinch},
            {"wheel", 1, &Session::TurnMouseWheel},
            {"type", 1, &Session::TypeText},
            {"key", 1, &Session::PressKey},
            {"set", 2, &Session::SetFieldOfObject},
            {"call", 2, &Session::CallOperationOfObject},
            {"add", 2, &Session::AddComponent},
            {"put", 2, &Session::PutBody},
            {"fast", 1, &Session::SetFast},
            {"post", 1, &Session::Post},
            {"screenshot", 1, &Session::TakeScreenshot},
            {"film", 1, &Session::StartOrStopFilm},
            {"state", 0, &Session::SaveState},
            {"listen", 0, &Session::StartListening},
            {"heard", 2, &Session::CheckLoudness},
        };
        const auto type = std::find_if(std::begin(types), std::end(types), [&](const CommandType& known) { return name == known.name; });
        return type == std::end(types) ? nullptr : type;
    }

    // ---- waiting and checking ----

    // Tries something once. Returns an empty text if it succeeded, otherwise the reason why not.
    using Attempt = std::function<std::string()>;

    // Makes an attempt in every frame until one succeeds or the time is over. If the last attempt fails, its reason stays in `failure`.
    Routine TryFor(float seconds, Attempt attempt) {
        const Deadline deadline(seconds);
        failure = attempt();
        while (!failure.empty() && !deadline.IsOver()) {
            co_await NextFrame();
            failure = attempt();
        }
    }

    Routine WaitForObject(const PlayCommand& command) {
        const float seconds = command.rest.empty() ? 2 * PlayDriver::objectTimeout : std::strtof(command.rest.c_str(), nullptr);
        const Attempt findObject = [&] { return FindActiveObject(command.object).error; };
        co_await TryFor(seconds, findObject);
    }

    Routine Sleep(const PlayCommand& command) {
        constexpr float maxSeconds = 3600;
        char* end = nullptr;
        const float seconds = std::strtof(command.object.c_str(), &end);
        const bool isNumber = *end == '\0';
        const bool isValid = isNumber && seconds >= 0 && seconds <= maxSeconds;
        if (isValid) co_await RealSeconds(seconds);
        else failure = "a number of seconds is missing";
    }

    Routine ExpectText(const PlayCommand& command) {
        const std::string expectedText = CollapseWhitespace(WithoutQuotes(command.rest));
        const Attempt compareText = [&]() -> std::string {
            const FoundObject found = FindActiveObject(command.object);
            if (!found.object) return found.error;
            const std::optional<std::string> visibleText = VisibleText(*found.object);
            if (!visibleText) return "it shows no text";
            const std::string text = CollapseWhitespace(*visibleText);
            return MatchesPattern(expectedText, text) ? "" : "it reads \"" + text + "\"";
        };
        co_await TryFor(PlayDriver::objectTimeout, compareText);
    }

    Routine WaitForLogLine(const PlayCommand& command) {
        const std::string expectedText = command.Arguments();
        const auto containsText = [&](const std::string& line) { return line.find(expectedText) != std::string::npos; };
        const Attempt findLine = [&]() -> std::string {
            const std::lock_guard lock(logMutex);
            return std::any_of(logLines.begin(), logLines.end(), containsText) ? "" : "no such line came";
        };
        co_await TryFor(2 * PlayDriver::objectTimeout, findLine);
    }

    void ClearLogLines() {
        const std::lock_guard lock(logMutex);
        logLines.clear();
    }

    // ---- touches ----

    static constexpr int firstFinger = 1; // ID of the finger that clicks and drags; a pinch also uses the next ID
    static constexpr int heldFinger = 3;  // ID of the finger of `hold`, which stays down while other commands click and drag

    // Waits until the object can be touched and has stopped moving. Stores where to touch it in `touchPoint`.
    Routine WaitForTouchPoint(const PlayCommand& command, Vector2& touchPoint) {
        const Attempt findTouchPoint = [&]() -> std::string {
            const FoundObject found = FindActiveObject(command.object);
            if (!found.object) return found.error;
            const TouchPoint current = FindTouchPoint(*found.object);
            constexpr float minMovement = 1; // pixels per frame; a slower object counts as standing still
            const bool isMoving = Distance(touchPoint, current.position) >= minMovement;
            touchPoint = current.position;
            if (!current.error.empty()) return current.error;
            return isMoving ? "it keeps moving" : "";
        };
        co_await TryFor(PlayDriver::objectTimeout, findTouchPoint);
    }

    Routine Click(const PlayCommand& command) {
        ClearLogLines();
        Vector2 touchPoint{-1, -1};
        co_await WaitForTouchPoint(command, touchPoint);
        if (!failure.empty()) co_return;
        Input::SimulateTouch(firstFinger, Touch::Phase::Began, touchPoint);
        co_await NextFrame();
        co_await NextFrame();
        Input::SimulateTouch(firstFinger, Touch::Phase::Ended, touchPoint);
        isActionDone = true;
        co_await NextFrame();
        co_await NextFrame();
    }

    Routine HoldFinger(const PlayCommand& command) {
        const bool isDown = command.rest == "down";
        if (!isDown && command.rest != "up") {
            failure = "a finger goes down or up";
            co_return;
        }
        if (isDown) co_await WaitForTouchPoint(command, heldPoint);
        if (!failure.empty()) co_return;
        Input::SimulateTouch(heldFinger, isDown ? Touch::Phase::Began : Touch::Phase::Ended, heldPoint);
        isActionDone = true;
        co_await NextFrame();
    }

    // The path of a finger across the screen. Positions are fractions of the window's size, measured from its lower left corner.
    struct FingerPath {
        Vector2 start, end;
        Vector2 PixelAt(float progress) const {
            const Vector2 windowSize{float(Window::Width()), float(Window::Height())};
            return (start + (end - start) * progress) * windowSize;
        }
    };

    // Moves one finger along each path, all at the same time.
    Routine MoveFingers(std::vector<FingerPath> paths, float seconds) {
        const auto touchAll = [&](Touch::Phase phase, float progress) {
            for (size_t i = 0; i < paths.size(); ++i) Input::SimulateTouch(firstFinger + int(i), phase, paths[i].PixelAt(progress));
        };
        ClearLogLines();
        touchAll(Touch::Phase::Began, 0);
        const double startTime = Time::RealNow();
        float progress = 0;
        while (progress < 1) {
            co_await NextFrame();
            progress = seconds > 0 ? Clamp01(float(Time::RealNow() - startTime) / seconds) : 1;
            touchAll(Touch::Phase::Moved, progress);
        }
        co_await NextFrame();
        touchAll(Touch::Phase::Ended, 1);
        isActionDone = true;
        co_await NextFrame();
    }

    // Returns the command's arguments as numbers. The command fails if there are too few, or if one of them isn't a number.
    std::vector<float> ReadNumbers(const PlayCommand& command, size_t minCount) {
        std::istringstream words(command.Arguments());
        std::vector<float> numbers;
        for (float number; words >> number;) numbers.push_back(number);
        const bool areAllNumbers = words.eof();
        if (numbers.size() < minCount || !areAllNumbers) failure = "it needs " + std::to_string(minCount) + " numbers";
        return numbers;
    }

    Routine Drag(const PlayCommand& command) {
        const std::vector<float> numbers = ReadNumbers(command, 5);
        if (!failure.empty()) co_return;
        const Vector2 start{numbers[0], numbers[1]}, end{numbers[2], numbers[3]};
        const float seconds = numbers[4];
        std::vector<FingerPath> paths;
        paths.push_back({start, end});
        co_await MoveFingers(std::move(paths), seconds);
    }

    Routine Pinch(const PlayCommand& command) {
        const std::vector<float> numbers = ReadNumbers(command, 3);
        if (!failure.empty()) co_return;
        const float startDistance = numbers[0], endDistance = numbers[1], seconds = numbers[2];
        const auto leftOfCentre = [](float distance) { return Vector2{0.5f - 0.5f * distance, 0.5f}; };
        const auto rightOfCentre = [](float distance) { return Vector2{0.5f + 0.5f * distance, 0.5f}; };
        std::vector<FingerPath> paths;
        paths.push_back({leftOfCentre(startDistance), leftOfCentre(endDistance)});
        paths.push_back({rightOfCentre(startDistance), rightOfCentre(endDistance)});
        co_await MoveFingers(std::move(paths), seconds);
    }

    // ---- mouse wheel and keys ----

    Routine TurnMouseWheel(const PlayCommand& command) {
        const std::vector<float> numbers = ReadNumbers(command, 1);
        if (failure.empty()) Input::SimulateWheel({0, numbers[0]});
        co_await NextFrame();
    }

    static void TapKey(const std::string& key) {
        Input::SimulateKey(key, true);
        Input::SimulateKey(key, false);
    }

    Routine TypeText(const PlayCommand& command) {
        co_await Click(command);
        isActionDone = false; // the click was only the first part
        if (!failure.empty()) co_return;
        const bool isFieldSelected = Ui::Selected() && Ui::Selected()->Get<InputField>();
        if (!isFieldSelected) {
            failure = "it takes no text";
            co_return;
        }
        // Ctrl+A selects the old text, so that the new one replaces it.
        Input::SimulateKey("leftCtrl", true);
        TapKey("a");
        Input::SimulateKey("leftCtrl", false);
        if (command.rest.empty()) TapKey("delete");
        else Input::SimulateText(command.rest);
        co_await NextFrame();
        co_await NextFrame();
    }

    Routine PressKey(const PlayCommand& command) {
        const std::string& key = command.object;
        const std::string action = command.rest.empty() ? "tap" : command.rest;
        if (!IsKeyName(key)) failure = "there is no key " + key;
        else if (action != "down" && action != "up" && action != "tap") failure = "a key goes down or up, or is tapped";
        if (!failure.empty()) co_return;
        ClearLogLines();
        if (action != "up") Input::SimulateKey(key, true);
        co_await NextFrame();
        if (action != "down") Input::SimulateKey(key, false);
        isActionDone = true;
        co_await NextFrame();
    }

    // ---- changing the game ----

    Routine SetFieldOfObject(const PlayCommand& command) {
        std::string_view words = command.rest;
        const std::string field = TakeWord(words);
        const std::string value(words);
        const Attempt setField = [&]() -> std::string {
            const FoundObject found = FindActiveObject(command.object);
            if (!found.object) return found.error;
            for (Component* component : found.object->Components())
                if (SetField(*component, field, value)) return {};
            return "it has no such field that could be " + value;
        };
        co_await TryFor(PlayDriver::objectTimeout, setField);
    }

    Routine CallOperationOfObject(const PlayCommand& command) {
        std::string_view words = command.rest;
        const std::string name = TakeWord(words);
        const std::string argument(words);
        const Attempt callOperation = [&]() -> std::string {
            const FoundObject found = FindActiveObject(command.object);
            if (!found.object) return found.error;
            for (Component* component : found.object->Components())
                if (CallOperation(*component, name, argument)) return {};
            return "it has no operation " + name;
        };
        ClearLogLines();
        co_await TryFor(PlayDriver::objectTimeout, callOperation);
        isActionDone = true;
    }

    Routine AddComponent(const PlayCommand& command) {
        const FoundObject found = FindActiveObject(command.object);
        const ComponentType* type = FindComponentType(command.rest);
        if (!found.object) failure = found.error;
        else if (!type) failure = "there is no such component";
        else found.object->Add(*type);
        co_return;
    }

    Routine PutBody(const PlayCommand& command) {
        std::string_view words = command.rest;
        const std::string targetName = TakeWord(words);
        const float distance = std::strtof(TakeWord(words).c_str(), nullptr); // metres
        const float speed = std::strtof(TakeWord(words).c_str(), nullptr);    // m/s
        const Attempt putBody = [&]() -> std::string {
            const FoundObject moved = FindActiveObject(command.object);
            const FoundObject target = FindActiveObject(targetName);
            if (!moved.object || !target.object) return moved.error + target.error;
            RigidBody* body = moved.object->GetInParents<RigidBody>();
            if (!body) return "it is no body";

            constexpr float heightAboveTarget = 0.3f; // metres, so that the body doesn't touch the ground
            const Transform& transform = target.object->transform;
            const Vector3 position = transform.Position() + transform.Forward() * distance + transform.Up() * heightAboveTarget;
            body->Teleport(position, Quaternion::LookRotation(-transform.Forward()));
            body->Stop();
            body->SetVelocity(transform.Forward() * -speed);
            return {};
        };
        co_await TryFor(PlayDriver::objectTimeout, putBody);
    }

    Routine SetFast(const PlayCommand& command) {
        if (command.object == "on") isFast = true;
        else if (command.object == "off") isFast = false;
        else failure = "it is on or off";
        co_return;
    }

    static HttpCall SendPost(const PlayCommand& command) {
        HttpRequest request;
        request.url = App::Options().backend + command.object;
        request.isPost = true;
        request.timeout = 120; // seconds; some requests wait for another client
        std::istringstream words(command.rest);
        for (std::string field; words >> field;) {
            const size_t equals = field.find('=');
            const std::string value = equals == std::string::npos ? "" : field.substr(equals + 1);
            request.form.emplace_back(field.substr(0, equals), value);
        }
        return Http::Send(request);
    }

    Routine Post(const PlayCommand& command) {
        const HttpCall call = SendPost(command);
        co_await call;
        failure = call.Reply().error;
    }

    // ---- output files ----

    // Returns the path of a file in the output folder, and creates the folders that it needs. Returns an empty text if the file would be outside.
    std::string PrepareOutputPath(const std::string& name, const char* ending) const {
        if (!IsSafeRelativePath(name)) return {};
        const std::string fileName = name.ends_with(ending) ? name : name + ending;
        const std::filesystem::path path = std::filesystem::path(outFolder) / fileName;
        std::error_code error;
        std::filesystem::create_directories(path.parent_path(), error);
        return path.string();
    }

    static constexpr const char* badFileName = "this cannot be the name of a file";

    // Returns an empty text, or the reason if the screenshot can't be saved.
    std::string SaveScreenshot(const std::string& name) const {
        const std::string path = PrepareOutputPath(name, ".png");
        if (path.empty()) return badFileName;
        if (!Renderer::IsRunning()) return "there is no picture without a window";
        return Renderer::SaveScreenshot(path) ? "" : path + " cannot be written";
    }

    // Waits until the end of a frame that is drawn. While `fast` is on, drawing is switched on for this purpose.
    Routine EndOfDrawnFrame() {
        if (isFast) {
            // Particle effects don't advance in frames that aren't drawn. Give them time to finish, as they would have in a normal game.
            constexpr float effectsDuration = 0.7f; // seconds
            isDrawingForScreenshot = true;
            co_await RealSeconds(effectsDuration);
        }
        co_await EndOfFrame();
        isDrawingForScreenshot = false;
    }

    Routine TakeScreenshot(const PlayCommand& command) {
        co_await EndOfDrawnFrame();
        failure = SaveScreenshot(command.Arguments());
    }

    Routine StartOrStopFilm(const PlayCommand& command) {
        filmRoutine.Stop();
        const std::string name = command.Arguments();
        if (name != "off") filmRoutine = RunRoutine(SaveEachFrame(name));
        co_return;
    }

    Routine SaveEachFrame(std::string name) {
        std::string error;
        for (int frame = 0; error.empty(); ++frame) {
            co_await EndOfFrame();
            error = SaveScreenshot(name + "-" + std::to_string(frame));
        }
        LogError("The film has ended: ", error);
    }

    Routine SaveState(const PlayCommand& command) {
        const std::string path = PrepareOutputPath(command.object.empty() ? "state" : command.Arguments(), ".json");
        if (path.empty()) failure = badFileName;
        else if (!Files::WriteAtomically(path, WriteJson(DescribeActiveObjects(), true))) failure = path + " cannot be written";
        co_return;
    }

    // ---- sound ----

    Routine StartListening(const PlayCommand&) {
        SoundLevels* levels = Audio::RecordedLevels();
        if (levels) levels->Clear();
        else failure = "no sound is recorded";
        co_return;
    }

    // Returns an empty text, or the reason if the sound isn't as the command expects.
    static std::string FindLoudnessProblem(const SoundLevels& levels, const PlayCommand& command) {
        constexpr float maxPeak = -0.1f; // dB; at 0 dB the output is cut off, which sounds distorted
        float share = 0;                 // part of the time for which the sound must reach `minLevel`, from 0 to 1
        float minLevel = 0;              // dB
        std::istringstream numbers(command.rest);
        if (!(numbers >> share >> minLevel)) return "it needs a share of the time and a level";
        const float level = levels.LevelReachedFor(command.object, share);
        if (level < minLevel) return "it had only " + std::to_string(int(level)) + " dB";
        if (levels.Peak() > maxPeak) return "all of it together was too loud";
        return {};
    }

    Routine CheckLoudness(const PlayCommand& command) {
        const SoundLevels* levels = Audio::RecordedLevels();
        if (!levels) {
            failure = "no sound is recorded";
            co_return;
        }
        failure = FindLoudnessProblem(*levels, command);
        if (!failure.empty()) Log(levels->Report());
    }

    // ---- results ----

    // Prints and counts the result of a command that has just ended.
    void ReportResult(const PlayCommand& command) {
        if (failure.empty()) {
            ++passedCount;
            std::printf("ok    %d: %s\n", command.line, command.text.c_str());
        } else {
            ++failedCount;
            std::printf("FAIL  %d: %s: %s\n", command.line, command.text.c_str(), failure.c_str());
        }
        std::fflush(stdout);
    }
    void PrintSummary() const {
        std::printf("%d passed, %d failed\n", int(passedCount), int(failedCount));
        std::fflush(stdout);
    }

    // Called on the watchdog's thread.
    void ReportHang() {
        failure = "the game hangs";
        if (commandIndex < commands.size()) ReportResult(commands[commandIndex]);
        else ++failedCount;
        PrintSummary();
    }

    const std::vector<PlayCommand> commands;
    const std::string outFolder;
    RoutineHandle scriptRoutine, watchdogRoutine, filmRoutine;

    // These numbers are atomic, because the watchdog's thread reads them.
    std::atomic<size_t> commandIndex = 0; // index of the running command
    std::atomic<int> passedCount = 0, failedCount = 0;

    std::string failure; // why the running command has failed; empty if it hasn't
    // True while the running command only waits for the game to react, for example after a click. If the game ends now, the command has succeeded.
    bool isActionDone = false;

    bool isFast = false;
    bool isDrawingForScreenshot = false;
    Vector2 heldPoint; // where `hold` has put its finger, in pixels

    int logListener = 0;
    std::mutex logMutex; // guards `logLines`, because any thread may write to the log
    std::vector<std::string> logLines;

    Watchdog watchdog{PlayDriver::hangTimeout, [this] { ReportHang(); }}; // declared last, because its thread uses the other members
};

std::unique_ptr<Session> session;

} // namespace

bool PlayDriver::Start(const std::string& scriptPath, const std::string& outFolder) {
    std::ifstream script(scriptPath);
    if (!script || std::filesystem::is_directory(scriptPath)) {
        LogError("The script ", scriptPath, " cannot be read.");
        return false;
    }
    session = std::make_unique<Session>(ReadPlayScript(script), outFolder);
    session->Begin();
    return true;
}

bool PlayDriver::Finish() {
    if (!session) return true;
    const std::unique_ptr<Session> finishedSession = std::move(session);
    return finishedSession->Finish();
}

bool PlayDriver::IsPlaying() { return session && session->IsPlaying(); }
float PlayDriver::FixedFrameSeconds() { return session ? session->FixedFrameSeconds() : 0; }
bool PlayDriver::ShouldDrawFrame() { return !session || session->ShouldDrawFrame(); }

} // namespace engine
