#pragma once
#include "game/core/ui/PopupManager.h"
#include "game/core/ui/ScreensManager.h"

namespace zento {

// After a request to the friends' server that brought no answer. The other way out is that of the back key.
inline void OfferToRetry(const Object* owner, Action retry) {
    ScreensManager::instance->HideLoading();
    const auto goBack = [] { ScreensManager::instance->ManualDeviceBack(); };
    PopupManager::instance->ShowPopup(owner, "Check your Internet connection and try again.", "ALERT", "RETRY", "CANCEL", false, std::move(retry), goBack);
}

} // namespace zento
