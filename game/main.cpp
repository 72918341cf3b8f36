#include "engine/app/App.h"
#include "game/core/LoggerUtils.h"

using zento::LoggerUtils;

int main(int argumentCount, char** arguments) {
    engine::AppOptions options;
    if (!engine::App::ReadCommandLine(argumentCount, arguments, options)) return 2;
    if (options.scene.empty()) options.scene = "scenes/Skydashrs_X.json";
    LoggerUtils::ToogleLogOnDevice(options.writesGameLog);
    // Seen at once, too: a game that crashes saves nothing.
    if (options.writesGameLog) LoggerUtils::SetLogProfile({zento::LogLevel::Verbose, zento::LogOutput::Console, true});
    const bool isStarted = engine::App::Start(options);
    if (isStarted) engine::App::Run();
    engine::App::Stop();
    if (options.writesGameLog) LoggerUtils::SaveLogFile();
    return isStarted ? engine::App::ExitCode() : 1;
}
