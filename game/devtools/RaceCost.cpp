#include "game/Game.h"
#include "game/core/GameManager.h"
#include "game/drivers/AiCarContrtoller.h"
#include "game/drivers/TrafficCarManager.h"
#include "game/race/GameHud_Training.h"

#include <ctime>

namespace zento {

// Tells what a frame of a race costs in processor time, which stays about the same while others are busy. Alone: without
// opponents, traffic and the screen of the race, but with the player's car. See tests/play/cost.
class RaceCost : public Component {
public:
    bool isAlone = false;
    int frames = 1500; // about a lap

    void Describe(Fields& fields) override {
        Component::Describe(fields);
        fields("isAlone", isAlone)("frames", frames);
    }

    void Frame() override {
        if (GameManager::_gameStatus != GameStatus::Race) return;
        constexpr int untilUnderWay = 200; // frames
        if (frame == untilUnderWay / 2 && isAlone) ClearTrack();
        if (frame == untilUnderWay) began = Now();
        if (++frame != untilUnderWay + frames + 1) return;
        const Cost now = Now();
        Log("RaceCost: ", (now.mainThread - began.mainThread) / frames, " ms of the main thread, ", (now.process - began.process) / frames,
            " ms of all a frame");
    }

private:
    struct Cost { // ms of processor time
        double mainThread = 0, process = 0;
    };
    static double Read(clockid_t clock) {
        timespec time{};
        clock_gettime(clock, &time);
        return double(time.tv_sec) * 1e3 + double(time.tv_nsec) * 1e-6;
    }
    static Cost Now() { return {Read(CLOCK_THREAD_CPUTIME_ID), Read(CLOCK_PROCESS_CPUTIME_ID)}; }

    static void ClearTrack() {
        for (const auto& [id, vehicle] : TrafficCarManager::instance->trafficVehicles)
            if (vehicle) vehicle->object.SetActive(false);
        if (GameHud_Training* screen = World::FindComponent<GameHud_Training>()) screen->object.SetActive(false);
    }

    int frame = 0; // of the race
    Cost began;
};

static const RegisterComponent<RaceCost> raceCost("RaceCost");

} // namespace zento
