#include "engine/app/App.h"
#include "game/core/LoggerUtils.h"

using zento::LoggerUtils;

int main(int argumentCount, char** arguments) {
    constexpr int exitCodeForWrongArguments = 2;
    engine::AppOptions options;
    if (!engine::App::ReadCommandLine(argumentCount, arguments, options)) return exitCodeForWrongArguments;
    if (options.scene.empty()) options.scene = "scenes/Skydashrs_X.json";
    LoggerUtils::ToogleLogOnDevice(options.writesGameLog);
    // Also print the game's log to the console. If the game crashes, the log file isn't written.
    if (options.writesGameLog) LoggerUtils::SetLogProfile({.Level = zento::LogLevel::Verbose, .Output = zento::LogOutput::Console, .SaveToFile = true});

    const bool isStarted = engine::App::Start(options);
    if (isStarted) engine::App::Run();
    engine::App::Stop();
    if (options.writesGameLog) LoggerUtils::SaveLogFile();
    return isStarted ? engine::App::ExitCode() : 1;
}
