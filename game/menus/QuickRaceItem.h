#pragma once
#include "engine/time/Tween.h"
#include "game/menus/RaceModesCell.h"

namespace zento {

// One of the player's own tournaments.
class QuickRaceItem : public RaceModesCell {
public:
    using OnClickAction = std::function<void(bool isRegister, const std::string& entryFee, const MultiplayerRaceDetails& rd)>;
    std::string info;

    QuickRaceItem() { liveColour = "#0E9B07"; }
    void InitQP(const RaceModesEvent& details, OnClickAction onClick);
    void OnboardingClickRaceBtn();
    void ResetOnDisable() override;

    void Describe(Fields& fields) override;
    void Activated() override;
    void Destroyed() override { ResetOnDisable(); }

protected:
    void UpdateUIBasedOnTState() override;

private:
    void QuickRaceItem_RectUpdate();
    void OnClickRace(const OnClickAction& onClick);

    Ref<UiRect> quickRaceItem_Rect;
    Ref<SceneObject> qpPanel, infoButton, zcPanel, lock_GO, borderImg;
    Ref<Label> lock_Text;
    Ref<Picture> bg_Img;
    Ref<SceneObject> raceBtnReg;             // over the button of who waits for the start
    Colour registeredColour, disabledColour; // of the button's text while it is disabled
    Ref<UiRect> shine_Rect;
    Ref<Picture> shine_Img, flash_Img;
    Sequence sq; // the shine
};

} // namespace zento
