/*
 * Gives screens their default behaviour: showing and hiding just switches the object on and off.
 * Hide has no animation here, so it completes before it returns; derived classes can delay that
 * step.
 */
#include "game/core/ui/Screen_Base.h"

#include "engine/data/Log.h"
#include "game/core/ui/ScreensManager.h"

namespace zento {

void Screen_Base::Created() {
    if (ScreensManager::instance) ScreensManager::instance->RegisterScreen(_screenName, this);
    else LogError(object.Path(), ": there is no ScreensManager that this screen could register with.");
    // This also runs if registration failed, so such a screen stays hidden too.
    object.SetActive(false);
}

void Screen_Base::Show() { object.SetActive(true); }

void Screen_Base::ShowAgain(ScreenName) {
    if (!object.IsActiveSelf()) Show(); // a screen that was only behind a popup needs no change
}

void Screen_Base::Hide(Action OnAnimComplete) {
    object.SetActive(false);
    // Runs after the deactivation, so the action already finds the screen hidden.
    CallOnce(OnAnimComplete);
}

void Screen_Base::DeviceBack() {
    if (ScreensManager::instance) ScreensManager::instance->ShowPreviousScreen();
}

void Screen_Base::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("_screenName", _screenName)("showAsPopup", showAsPopup)("overLapPopup", overLapPopup);
    fields.Operation("DeviceBack", &Screen_Base::DeviceBack, this);
}

static const RegisterComponent<Screen_Base> screenBase("Screen_Base");

} // namespace zento
