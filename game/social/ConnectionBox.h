#pragma once
#include "game/core/ui/PopupManager.h"
#include "game/core/ui/Screen_Base.h"
#include "game/core/ui/ScreensManager.h"

namespace zento {

// After a request to the friends' server that brought no answer. Who has left the screen meanwhile waits for none. The other
// way out is that of the back key.
inline void OfferToRetry(const Object* owner, const Screen_Base* screen, Action retry) {
    if (!screen || !screen->isActive) return;
    const auto goBack = [] { ScreensManager::instance->ManualDeviceBack(); };
    PopupManager::instance->ShowPopup(owner, "Check your Internet connection and try again.", "ALERT", "RETRY", "CANCEL", false, std::move(retry), goBack);
}

// The loading cover of one who waits. It leaves that of others alone, as that of a scene that came later.
class WaitingCover {
public:
    void Show() {
        if (screens) return;
        screens = ScreensManager::instance;
        screens->ShowLoading(true);
    }
    void Hide() {
        if (screens) screens->HideLoading();
        screens = nullptr;
    }
    bool IsShown() const { return screens; }

private:
    Ref<ScreensManager> screens;
};

} // namespace zento
