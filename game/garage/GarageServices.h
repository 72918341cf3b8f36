#pragma once
#include "game/core/ui/ReuseScrollList.h"
#include "game/core/ui/Screen_Base.h"
#include "game/online/records/AssetType.h"

// What the core calls of the garage. While the screen is missing, ScreensManager::GetScreen gives none.
namespace zento {

enum class GarageModeEnum : int {
    DefaultView = 0,
    FullView = 1,
    NumPlateEditView = 2,
    UpgradeVFXView = 3,
    GarageEditView = 4,
    ShareOnView = 5,
    ShareOffView = 6,
    BackgroundView = 7,
    CinematicView = 8,
    AddOnsScreenView = 9,
    AddOnsScreenOffView = 10,
};

class Garage_CarSelection : public Screen_Base {
public:
    GarageModeEnum m_GarageModeEnum = GarageModeEnum::DefaultView;
    virtual void Initialize(AssetType /*requiresType*/, Action onComplete) { CallOnce(onComplete); } // before it is shown; if it cannot be, it calls MainScreen::LeaveGarage
    virtual void AssignGarageSceneInstance(Scene* /*instance*/) {} // of content; it is unloaded with the garage
    virtual void OnBackUnloadSceneAndContinue(Action customAction) = 0;
    bool canTakeInput() const {
        return m_GarageModeEnum == GarageModeEnum::DefaultView || m_GarageModeEnum == GarageModeEnum::FullView || m_GarageModeEnum == GarageModeEnum::AddOnsScreenView;
    }
};

// A cell of the garage's car list.
class CarSelectionItem : public Component, public ICell {
public:
    virtual void DoSetIsOn() = 0; // with its event
};

} // namespace zento
