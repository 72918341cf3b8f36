#pragma once
#include "game/Game.h"
#include "game/core/ui/ScreenName.h"

namespace zento {

// Base class of all screens and popups. A screen registers with the ScreensManager of its scene when it is created, and starts hidden.
// ScreensManager decides when to show and hide it, and calls the virtual functions below.
class Screen_Base : public Component {
public:
    ScreenName _screenName = ScreenName::None;
    bool showAsPopup = false;  // true for popups: they open on top of the current screen
    bool overLapPopup = false; // true if popups replace this screen instead of opening on top of it
    bool isActive = false;     // true while the screen is shown, also behind a popup; set by ScreensManager

    virtual void OnInitiateShow() {} // called when the screen is about to open; the current screen is still visible
    virtual void Show();
    // Called instead of Show if the screen was already open, for example when a popup on top of it has closed.
    virtual void ShowAgain(ScreenName prevScreen);
    virtual void Hide(Action OnAnimComplete = {});                  // runs `OnAnimComplete` at the end of the hide animation
    virtual void GoToBackground(ScreenName /*topScreen*/) {}        // called when a popup opens on top of this screen
    virtual void NextScreen(ScreenName /*nextScreen*/) {}           // called before another screen takes the place of this screen
    virtual void DeviceBack();                                      // handles the back key; returns to the previous screen by default
    virtual void OnReceiveMessage(const Parameters& /*_params*/) {} // each screen defines its own parameters
    // Returns true if the back key also works while the loading overlay is visible. The screen must then ignore data that arrives later.
    virtual bool CanLeaveWhileLoading() const { return false; }

    void Created() override;
    void Describe(Fields& fields) override;
};

} // namespace zento
