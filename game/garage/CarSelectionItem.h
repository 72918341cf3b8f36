#pragma once
#include "game/core/ui/ReuseScrollList.h"
#include "game/online/records/CarDetails.h"

namespace zento {

class PaginatedResueScrollList;

// A cell of the list of cars in the garage. It shows the car's picture, a padlock or stamp for its ownership status, and whether the car is
// selected.
class CarSelectionItem : public Component, public ICell {
public:
    // Call this once, when the cell has been created.
    void init(SpriteAsset defaultImg, ToggleGroup* toggleGroup, PaginatedResueScrollList* list);
    // dataObject: an OwnedUnits. OnClickAction is called when the player selects the car.
    void ConfigureCell(int index, const Parameter& dataObject, Action OnClickAction) override;
    void DoSetIsOn() override; // selects the car and calls OnClickAction, even if the car is selected already
    void SetIndicatorBasedOnSelection(bool isOn, bool setOnWithoutNotify);
    void UpdateLockStatus(bool status, bool freeStatus); // status: shows the padlock; freeStatus: shows the stamp "sign up"
    void UpdateSpinCarStatus(bool status);               // shows the padlock and the stamp of the spin wheel
    static std::string GetStampValue(CarTypeEnum unit_status);
    void Describe(Fields& fields) override;

private:
    void Clear();
    void UpdateCarSprite(bool status, SpriteAsset sprite);
    Routine KeepOnIfSelected(int index);

    Ref<Picture> spriteImg;
    Ref<Picture> carStampIcon_Img;
    Ref<SceneObject> carSelectionGlow_GO, carLockIcon_GO, carStampIcon_GO;
    Ref<Label> stampText;
    Ref<Toggle> selectionTg;   // on while the car is selected
    SpriteAsset defaultSprite; // shown until the picture has been downloaded
    Asset<Sprite> signUp_sprite, spin_sprite;
    Ref<PaginatedResueScrollList> carPagelistManager;
    std::string keyName; // key of the car's picture; empty if none has been requested
};

} // namespace zento
