#include "engine/app/App.h"
#include "engine/data/Log.h"
#include "engine/net/Http.h"
#include "game/core/GameDataManager.h"
#include "game/core/content/AddressableManager.h"
#include "game/core/content/PreDownloadingScreen.h"
#include "game/core/ui/ScreensManager.h"
#include "game/online/OnlineServices.h"

namespace zento {

// Stands in for the start of the game in scenes/download_demo.json: brings the content onto the device over a slow
// line that breaks half-way, and then goes for a look at the desert.
class DownloadDemo : public Component {
public:
    void Created() override {
        StartupChain::landingStarted = [demo = Ref<DownloadDemo>(this)] {
            if (demo) demo->StartRoutine(demo->SpoilTheLine());
        };
    }
    void Destroyed() override { StartupChain::landingStarted = nullptr; }

    // Each of the three attempts at the largest bundle gets a little further, and no more.
    Routine SpoilTheLine() {
        const HttpFields faults[] = {{{"path", "/content/desert"}, {"times", "3"}, {"bytesPerSecond", "250000"}, {"cutAfter", "400000"}},
                                     {{"path", "/content/"}, {"times", "0"}, {"bytesPerSecond", "250000"}}};
        for (const HttpFields& fault : faults) {
            const HttpRequest request{.url = App::Options().backend + "/admin/fault", .form = fault};
            const HttpCall call = Http::Send(request);
            co_await call;
        }
        GameDataManager::instance->gameTipsArray = {{"", "Save your nitrous for the long straight after a slow corner."},
                                                    {"", "Lift off before the bend, not in it: the car turns in better."},
                                                    {"", "Police cars brake late. Pass them on the inside."}};
        Download();
    }
    void Download() {
        ScreensManager::instance->ShowLoading(false, "Connecting");
        panel->ShowPreDownloading({"CITY_EVENING", "DESERT_EVENING", "CITY_Traffic Vehicle - 1", "Bot - 1"}, [this] { Enter(); },
                                  [this](int64_t, int64_t, float) { hasDownloaded = true; }, [this] { Download(); });
    }
    void Enter() {
        Log("DownloadDemo: ready, ", hasDownloaded ? "after a download" : "without a download");
        AddressableManager::Instance()->LoadScene("DESERT_EVENING", {}, {}, {}, false);
    }

    void Describe(Fields& fields) override {
        Component::Describe(fields);
        fields("panel", panel);
    }

private:
    Ref<PreDownloadingScreen> panel;
    bool hasDownloaded = false;
};
static const RegisterComponent<DownloadDemo> downloadDemo("DownloadDemo");

} // namespace zento
