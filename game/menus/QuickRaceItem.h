#pragma once
#include "engine/time/Tween.h"
#include "game/menus/RaceModesCell.h"

namespace zento {

// A cell in the list of tournaments that the player has registered for.
class QuickRaceItem : public RaceModesCell {
public:
    // isRegister is true if the player wants to register, and false if they want to race.
    using OnClickAction = std::function<void(bool isRegister, const std::string& entryFee, const MultiplayerRaceDetails& rd)>;
    std::string info; // description of the tournament

    QuickRaceItem() { liveColour = "#0E9B07"; }
    void InitQP(const RaceModesEvent& details, OnClickAction onClick); // onClick is called when the race button is pressed
    void OnboardingClickRaceBtn();                                     // does the same as a press on the race button
    void ResetOnDisable() override;

    void Describe(Fields& fields) override;
    void Activated() override;
    void Destroyed() override { ResetOnDisable(); }

protected:
    void UpdateUIBasedOnTState() override;

private:
    void QuickRaceItem_RectUpdate(); // sets the size of the cell
    void OnClickRace(const OnClickAction& onClick);

    // ---- set in the template ----
    Ref<UiRect> quickRaceItem_Rect;
    Ref<SceneObject> qpPanel, infoButton; // always shown
    Ref<SceneObject> zcPanel;             // never shown
    Ref<SceneObject> lock_GO;             // covers the cell if the tournament is locked
    Ref<Label> lock_Text;
    Ref<SceneObject> borderImg;
    Ref<Picture> bg_Img;
    Ref<SceneObject> raceBtnReg; // look of the race button while a registered player waits for the start
    Colour registeredColour;     // colour of the button's text while a registered player waits for the start
    Colour disabledColour;       // colour of the button's text in all other cases in which the button is disabled

    // ---- the shine that crosses the cell ----
    Ref<UiRect> shine_Rect;
    Ref<Picture> shine_Img, flash_Img;
    Sequence sq; // animation of the shine
};

} // namespace zento
