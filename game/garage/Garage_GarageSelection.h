#pragma once
#include "game/core/content/AssetReference.h"
#include "game/core/ui/ReuseScrollList.h"

namespace zento {

class Garage_CarSelection;
class PaginatedResueScrollList;

// A cell of the list of garages. It shows a picture of the garage, and a padlock if the player hasn't bought it.
class GarageSelectionItem : public Component, public ICell {
public:
    // dataObject: the picture as a SpriteAsset. OnClickAction is called when the player selects the garage.
    void ConfigureCell(int index, const Parameter& dataObject, Action OnClickAction) override;
    void UpdateLockStatus(bool status); // true: the garage is locked
    void SetIndicatorBasedOnSelection(bool isOn, bool setOnWithoutNotify);
    void DoSetToggleGroup(ToggleGroup* group);
    void DoSetIsOn() override; // selects the garage and calls OnClickAction
    void Describe(Fields& fields) override;

private:
    Ref<Picture> spriteImg;
    Ref<SceneObject> carSelectionGlow_GO, garageLockIcon_GO;
    Ref<Label> unLoclkLvl_Text;
    Ref<Toggle> selectionTg; // on while the garage is selected
};

// The list of garages at the bottom of the garage screen. Selecting a garage moves the car there at once. If the player hasn't bought that
// garage, it is only a preview, and the buy button appears. Garage_CarSelection activates this component while the list is open.
class Garage_GarageSelection : public Component, public ICellDataSource {
public:
    int GetItemCount() override { return int(ownedGarageData.size()); }
    void SetCellData(ICell& cell, int index) override;
    Routine SetSelectedItemToOn(int index); // scrolls to this garage and selects it
    void UnlockCurrentGarage();             // called when the player has bought the previewed garage

    void Activated() override;
    void Deactivated() override;
    void Describe(Fields& fields) override;

private:
    void ListGarages();
    void SetUpPage();
    void CreateListCells();
    void OnListReady();
    void OnSelectedIndexChanged(int index);
    void UpdateNextButton(int selectedIndex);

    Ref<Garage_CarSelection> garage_CarSelection;
    AssetReference assetReferenceToInstantiate; // template of the list's cells
    Ref<PaginatedResueScrollList> garagePagelistManager;
    Ref<ToggleGroup> toggleGroup;
    std::vector<Asset<Sprite>> garageSprites; // pictures, by garage number
    std::vector<int> ownedGarageData;         // numbers of all garages in the list, including those that the player can buy
};

} // namespace zento
