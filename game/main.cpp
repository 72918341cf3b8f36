#include "engine/app/App.h"

int main(int argumentCount, char** arguments) {
    engine::AppOptions options;
    int exitCode = 0;
    if (!engine::App::ReadCommandLine(argumentCount, arguments, options, exitCode)) return exitCode;
    if (options.scene.empty()) options.scene = "scenes/Skydashrs_X.json";
    const bool isStarted = engine::App::Start(options);
    if (isStarted) engine::App::Run();
    engine::App::Stop();
    return isStarted ? engine::App::ExitCode() : 1;
}
