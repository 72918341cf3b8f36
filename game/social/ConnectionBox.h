#pragma once
#include "game/core/ui/PopupManager.h"
#include "game/core/ui/Screen_Base.h"
#include "game/core/ui/ScreensManager.h"

namespace zento {

// After a request to the friends' server that brought no answer. Who has left the screen meanwhile waits for none. The other
// way out is that of the back key, unless the player is somewhere else than at the friends.
void OfferToRetry(const Object* owner, const Screen_Base* screen, Action retry, bool goesBack = true);

// After one that was answered by a no.
void TellRefusal(const std::string& event, const std::string& playerName);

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
