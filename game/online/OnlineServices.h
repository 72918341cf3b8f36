#pragma once
#include "game/Game.h"
#include "game/core/ui/ScreenName.h"
#include "game/online/records/ResponseData.h"

#include <optional>

// What the core calls of the online services. While one is missing, its `instance` or hook is none.
namespace zento {

using FormFields = std::vector<std::pair<std::string, std::string>>;

// The client of the REST backend.
class NetworkManager : public Component {
public:
    static inline Ref<NetworkManager> instance;

    struct Options {
        bool ignoreError = false;        // the callback gets no reply, and the player no box
        bool byPassUTBalance = false;    // the reply's balances are not applied
        int timeOut = 20;                // seconds
        bool showQuitOnError = false;
        bool showLoadingOnError = true;  // again after RETRY
    };
    using Response = std::function<void(const ResponseData* reply)>; // none: it failed, and errors are ignored
    using TextureDone = std::function<void(bool isSuccess, SpriteAsset picture)>;

    // What the next error box offers.
    virtual void RegisterTimeOutErrorCallbacks(Action retryAction, Action cancelAction) = 0;
    virtual RoutineHandle GetApiData(const std::string& appendURL, FormFields fields, Response response, Options options) = 0;
    virtual void UploadAFile(const std::string& urlAppend, const std::string& filePath, const std::string& type, const std::string& fileName,
                             std::function<void(bool isSuccess)> onComplete) = 0;
    virtual void GetTexture(const std::string& url, TextureDone callback, bool cache = true) = 0;
};

// Starts the service of analytics, push messages and links.
class FireBaseInit : public Component {
public:
    static inline Ref<FireBaseInit> instance;
    bool firebaseInitialized = false;
};

// What happens between the first frame and the main menu. ScreensManager calls these.
struct StartupChain {
    static inline Action landingStarted; // the landing scene's screens are there, under the loading overlay
    static inline std::function<void(bool clearData, bool triggerRemoteConfig)> relaunch;
    static inline std::function<void(ScreenName screen)> openDeepLink;
};

} // namespace zento
