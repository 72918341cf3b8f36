#pragma once
#include "game/Game.h"
#include "game/core/ui/ScreenName.h"

namespace zento {

// A full screen or a popup. It registers with the ScreensManager of its scene when it is created, and hides itself.
class Screen_Base : public Component {
public:
    ScreenName _screenName = ScreenName::None;
    bool showAsPopup = false;  // opens over the current screen
    bool overLapPopup = false; // a popup that opens from here replaces it
    bool isActive = false;     // kept by the ScreensManager

    virtual void OnInitiateShow() {} // before the screen before it goes
    void Created() override;
    virtual void Show();
    virtual void ShowAgain(ScreenName prevScreen);
    virtual void Hide(Action OnAnimComplete = {}); // called at the end of the animation
    virtual void GoToBackground(ScreenName /*topScreen*/) {}
    virtual void NextScreen(ScreenName /*nextScreen*/) {}
    virtual void DeviceBack();                                      // the back key
    virtual void OnReceiveMessage(const Parameters& /*_params*/) {} // each screen fixes its own
    virtual bool CanLeaveWhileLoading() const { return false; }     // by the back key; what is still to come is then dropped

    void Describe(Fields& fields) override;
};

} // namespace zento
