#include "game/Game.h"
#include "game/core/GameManager.h"
#include "game/drivers/AiCarContrtoller.h"
#include "game/drivers/TrafficCarManager.h"
#include "game/race/hud/GameHud_Training.h"

#include <ctime>

namespace zento {

// Logs how much processor time a race needs per frame. Unlike the frame rate, this hardly depends on what else the computer is doing. The script
// tests/play/cost uses this component.
class RaceCost : public Component {
public:
    bool isAlone = false; // true: hides the other cars and the HUD, to measure only the track and the player's car
    int frames = 1500;    // number of frames to measure; about one lap

    void Describe(Fields& fields) override {
        Component::Describe(fields);
        fields("isAlone", isAlone)("frames", frames);
    }

    void Frame() override {
        if (GameManager::_gameStatus != GameStatus::Race) return;
        constexpr int firstMeasuredFrame = 200; // the start of the race isn't typical
        if (frame == firstMeasuredFrame / 2 && isAlone) HideOtherCarsAndHud();
        if (frame == firstMeasuredFrame) timeAtStart = ReadProcessorTime();
        if (frame == firstMeasuredFrame + frames) LogCost();
        ++frame;
    }

private:
    // Processor time in milliseconds.
    struct ProcessorTime {
        double mainThread = 0;
        double allThreads = 0;
    };
    static double ReadClock(clockid_t clock) {
        timespec time{};
        clock_gettime(clock, &time);
        return double(time.tv_sec) * 1e3 + double(time.tv_nsec) * 1e-6;
    }
    static ProcessorTime ReadProcessorTime() { return {ReadClock(CLOCK_THREAD_CPUTIME_ID), ReadClock(CLOCK_PROCESS_CPUTIME_ID)}; }

    void LogCost() const {
        const ProcessorTime timeAtEnd = ReadProcessorTime();
        const double mainThreadPerFrame = (timeAtEnd.mainThread - timeAtStart.mainThread) / frames;
        const double allThreadsPerFrame = (timeAtEnd.allThreads - timeAtStart.allThreads) / frames;
        Log("RaceCost: ", mainThreadPerFrame, " ms of the main thread, ", allThreadsPerFrame, " ms of all a frame");
    }

    static void HideOtherCarsAndHud() {
        for (const auto& [id, vehicle] : TrafficCarManager::instance->trafficVehicles)
            if (vehicle) vehicle->object.SetActive(false);
        if (GameHud_Training* hud = World::FindComponent<GameHud_Training>()) hud->object.SetActive(false);
    }

    int frame = 0;             // number of the current frame, from the start of the race
    ProcessorTime timeAtStart; // when the measurement began
};

static const RegisterComponent<RaceCost> raceCost("RaceCost");

} // namespace zento
