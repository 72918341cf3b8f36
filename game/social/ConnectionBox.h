#pragma once
#include "game/core/ui/PopupManager.h"
#include "game/core/ui/Screen_Base.h"
#include "game/core/ui/ScreensManager.h"

// Feedback for requests to the friends server: message boxes for failed and refused requests, and the loading overlay.
namespace zento {

enum class CancelAction { GoBack, None }; // GoBack: the same as the device's back key

// Shows a message box with RETRY and CANCEL after a request has failed. Does nothing if `screen` has been closed since the request.
void OfferToRetry(const Object* owner, const Screen_Base* screen, Action retry, CancelAction cancelAction = CancelAction::GoBack);

// Tells the player that the friends server has refused a request. `event` is the name of the request, such as "invite".
void ShowRefusal(const std::string& event, const std::string& playerName);

enum class LoadingCover { Shown, Hidden }; // whether the player has to wait for a request

// Shows the loading overlay while a request is running. Hide() only hides an overlay that this object has shown in the same scene.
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
    Ref<ScreensManager> screens; // null while the overlay is hidden, and after a change of scene
};

} // namespace zento
