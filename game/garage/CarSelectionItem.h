#pragma once
#include "game/core/ui/ReuseScrollList.h"
#include "game/online/records/CarDetails.h"

namespace zento {

class PaginatedResueScrollList;

// A car in the garage's list.
class CarSelectionItem : public Component, public ICell {
public:
    void init(SpriteAsset defaultImg, ToggleGroup* toggleGroup, PaginatedResueScrollList* list); // once
    void ConfigureCell(int index, const Parameter& dataObject, Action OnClickAction) override;   // an OwnedUnits
    void DoSetIsOn() override;                                                                   // also when it is on already
    void SetIndicatorBasedOnSelection(bool isOn, bool setOnWithoutNotify);
    void UpdateLockStatus(bool status, bool freeStatus);
    void UpdateSpinCarStatus(bool status); // lock and stamp
    static std::string GetStampValue(CarTypeEnum unit_status);
    void Describe(Fields& fields) override;

private:
    void Clear();
    void UpdateCarSprite(bool status, SpriteAsset sprite);
    Routine KeepOnIfSelected(int index);

    Ref<Picture> spriteImg, carStampIcon_Img;
    Ref<SceneObject> carSelectionGlow_GO, carLockIcon_GO, carStampIcon_GO;
    Ref<Label> stampText;
    Ref<Toggle> selectionTg;
    SpriteAsset defaultSprite;
    Asset<Sprite> signUp_sprite, spin_sprite;
    Ref<PaginatedResueScrollList> carPagelistManager;
    std::string keyName; // of the picture that is asked for
};

} // namespace zento
