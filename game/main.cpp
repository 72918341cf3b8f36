#include "engine/app/App.h"

int main(int argumentCount, char** arguments) {
    engine::AppOptions options;
    int exitCode = 0;
    if (!engine::App::ReadCommandLine(argumentCount, arguments, options, exitCode)) return exitCode;
    if (options.scene.empty()) options.scene = "scenes/Skydashrs_X.json";
    if (!engine::App::Start(options)) return 1;
    engine::App::Run();
    engine::App::Stop();
    return engine::App::ExitCode();
}
