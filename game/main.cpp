#include "engine/app/App.h"

int main(int argumentCount, char** arguments) {
    engine::AppOptions options;
    if (!engine::App::ReadCommandLine(argumentCount, arguments, options)) return 2;
    if (options.scene.empty()) options.scene = "scenes/Skydashrs_X.json";
    const bool isStarted = engine::App::Start(options);
    if (isStarted) engine::App::Run();
    engine::App::Stop();
    return isStarted ? engine::App::ExitCode() : 1;
}
