#pragma once
#include "game/core/content/AssetReference.h"
#include "game/core/ui/ReuseScrollList.h"

namespace zento {

class Garage_CarSelection;
class PaginatedResueScrollList;

// A place to show the car in.
class GarageSelectionItem : public Component, public ICell {
public:
    void ConfigureCell(int index, const Parameter& dataObject, Action OnClickAction) override; // a SpriteAsset
    void UpdateLockStatus(bool status);
    void SetIndicatorBasedOnSelection(bool isOn, bool setOnWithoutNotify);
    void DoSetToggleGroup(ToggleGroup* group);
    void DoSetIsOn() override;
    void Describe(Fields& fields) override;

private:
    Ref<Picture> spriteImg;
    Ref<SceneObject> carSelectionGlow_GO, garageLockIcon_GO;
    Ref<Label> unLoclkLvl_Text;
    Ref<Toggle> selectionTg;
};

// Lets the player choose that place, while it is active.
class Garage_GarageSelection : public Component, public ICellDataSource {
public:
    int GetItemCount() override { return int(ownedGarageData.size()); }
    void SetCellData(ICell& cell, int index) override;
    Routine SetSelectedItemToOn(int index);
    void UnlockCurrentGarage();

    void Activated() override;
    void Deactivated() override;
    void Describe(Fields& fields) override;

private:
    void OnListReady();
    void OnSelectedIndexChanged(int index);
    void ShowWhetherNextIsUnlocked(int index);

    Ref<Garage_CarSelection> garage_CarSelection;
    AssetReference assetReferenceToInstantiate; // of the cells
    Ref<PaginatedResueScrollList> garagePagelistManager;
    Ref<ToggleGroup> toggleGroup;
    std::vector<Asset<Sprite>> garageSprites; // by garage
    std::vector<int> ownedGarageData;         // garages that are offered
};

} // namespace zento
