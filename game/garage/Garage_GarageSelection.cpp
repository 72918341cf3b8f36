#include "game/garage/Garage_GarageSelection.h"

#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "engine/ui/Toggle.h"
#include "engine/ui/UiGroup.h"
#include "game/core/GameDataManager.h"
#include "game/core/audio/ClickSound.h"
#include "game/core/ui/PaginatedResueScrollList.h"
#include "game/garage/Garage_CarSelection.h"

#include <algorithm>
#include <numeric>

namespace zento {

static const RegisterComponent<GarageSelectionItem> garageSelectionItem("GarageSelectionItem");
static const RegisterComponent<Garage_GarageSelection> garageSelection("Garage_GarageSelection");

static int& PlayersGarage() { return GameDataManager::instance->playerData->_currentGarageScene; }
static int ShownGarage() { return GameDataManager::instance->tempGarageScene; } // that one, or one that is on offer

// ---- a place ----

void GarageSelectionItem::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("spriteImg", spriteImg)("carSelectionGlow_GO", carSelectionGlow_GO)("garageLockIcon_GO", garageLockIcon_GO);
    fields("unLoclkLvl_Text", unLoclkLvl_Text)("selectionTg", selectionTg);
}

void GarageSelectionItem::ConfigureCell(int index, const Parameter& dataObject, Action OnClickAction) {
    selectionTg->changed.Remove(this);
    UpdateLockStatus(false);
    if (const auto* picture = dataObject.Get<SpriteAsset>()) spriteImg->SetSprite(*picture);
    SetIndicatorBasedOnSelection(index == ShownGarage(), true);
    selectionTg->changed.Add(this, [this, OnClickAction](bool isOn) {
        SetIndicatorBasedOnSelection(isOn, false);
        if (isOn) PlayClickSound(SoundType::GarageCarSelection);
        if (isOn && OnClickAction) OnClickAction();
    });
}

void GarageSelectionItem::UpdateLockStatus(bool status) {
    garageLockIcon_GO->SetActive(status);
    unLoclkLvl_Text->SetText("LOCKED");
}

void GarageSelectionItem::SetIndicatorBasedOnSelection(bool isOn, bool setOnWithoutNotify) {
    carSelectionGlow_GO->SetActive(isOn);
    if (setOnWithoutNotify) selectionTg->SetOnWithoutNotify(isOn);
}

void GarageSelectionItem::DoSetToggleGroup(ToggleGroup* group) { selectionTg->SetGroup(group); }
void GarageSelectionItem::DoSetIsOn() { selectionTg->SetOn(true); }

// ---- all of them ----

void Garage_GarageSelection::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("garage_CarSelection", garage_CarSelection)("assetReferenceToInstantiate", assetReferenceToInstantiate);
    fields("garagePagelistManager", garagePagelistManager)("toggleGroup", toggleGroup)("garageSprites", garageSprites);
}

void Garage_GarageSelection::Activated() {
    if (!garage_CarSelection || !GameDataManager::instance) return;
    garage_CarSelection->unlockSelectedGarage = [this] { UnlockCurrentGarage(); };
    toggleGroup->SetAllowsNone(true);
    const size_t offered = std::clamp(garage_CarSelection->GetOwnedGarageData().size(), size_t(1), garageSprites.size());
    ownedGarageData.resize(offered);
    std::iota(ownedGarageData.begin(), ownedGarageData.end(), 0);

    PaginatedResueScrollList& list = *garagePagelistManager;
    const auto current = std::ranges::find(ownedGarageData, ShownGarage());
    list.SetSelectedIndexWithoutNotify(current == ownedGarageData.end() ? -1 : int(current - ownedGarageData.begin()));
    list.PageSize = 10;
    list.TotalPages = list.StartPage = list.EndPage = 1;
    list.SetNextPage(1);
    list.SetPrevPage(1);
    list.SetCanLoadRightOrBottom(false);
    list.SetCanLoadLeftOrTop(false);
    list.SetNextPreClickedAction([this](bool isNext) { StartRoutine(SetSelectedItemToOn(garagePagelistManager->SelectedIndex() + (isNext ? 1 : -1))); });
    list.GetCanvasGroup()->SetAlpha(0);
    list.SetOnInstantiateAction([this](ICell& cell) {
        if (auto* item = dynamic_cast<GarageSelectionItem*>(&cell)) item->DoSetToggleGroup(toggleGroup);
    });
    list.SetOnClearAction([](SceneObject* cell) { World::Destroy(cell); });
    list.InitAsync(*this, assetReferenceToInstantiate.RuntimeKey(), WhileAlive(this, Action([this] { OnListReady(); })));
}

void Garage_GarageSelection::OnListReady() {
    if (!IsRunning()) return;
    PaginatedResueScrollList& list = *garagePagelistManager;
    list.GetCanvasGroup()->SetAlpha(1);
    StartRoutine(SetSelectedItemToOn(list.SelectedIndex()));
    toggleGroup->SetAllowsNone(false);
    list.OnSelectedIndexChanged.Add(this, &Garage_GarageSelection::OnSelectedIndexChanged);
    ShowWhetherNextIsUnlocked(list.SelectedIndex());
}

void Garage_GarageSelection::SetCellData(ICell& cell, int index) {
    auto* item = dynamic_cast<GarageSelectionItem*>(&cell);
    if (!item || index >= GetItemCount()) return;
    const int garage = ownedGarageData[size_t(index)];
    item->ConfigureCell(index, garageSprites[size_t(garage)].value, [this, index] { garagePagelistManager->SetSelectedIndex(index); });
    item->UpdateLockStatus(!garage_CarSelection->IsUnlocked(garage));
}

void Garage_GarageSelection::ShowWhetherNextIsUnlocked(int index) {
    garagePagelistManager->ToggleNextBtns(index + 1 < GetItemCount() && garage_CarSelection->IsUnlocked(index + 1));
}

void Garage_GarageSelection::OnSelectedIndexChanged(int index) {
    ShowWhetherNextIsUnlocked(index);
    garage_CarSelection->GarageEditOnClickGarageBtn(index);
    const bool isUnlocked = garage_CarSelection->IsUnlocked(index);
    if (isUnlocked) PlayersGarage() = index;
    garage_CarSelection->BuyButtonIn(!isUnlocked);
    const auto& garages = garage_CarSelection->GetOwnedGarageData();
    if (size_t(index) < garages.size()) garage_CarSelection->SetGarageBuyButton(garages[size_t(index)]);
}

Routine Garage_GarageSelection::SetSelectedItemToOn(int index) {
    garagePagelistManager->SmoothLerpToIndex(index);
    co_await RealSeconds(0.2f);
    if (ICell* cell = garagePagelistManager->GetCellAtIndex(index)) cell->DoSetIsOn();
}

void Garage_GarageSelection::UnlockCurrentGarage() {
    PlayersGarage() = GameDataManager::instance->tempGarageScene;
    garage_CarSelection->BuyButtonIn(false);
    const int index = garagePagelistManager->SelectedIndex();
    if (auto* item = dynamic_cast<GarageSelectionItem*>(garagePagelistManager->GetCellAtIndex(index))) item->UpdateLockStatus(false);
    ShowWhetherNextIsUnlocked(index);
}

void Garage_GarageSelection::Deactivated() {
    if (garage_CarSelection) {
        garage_CarSelection->unlockSelectedGarage = nullptr;
        garage_CarSelection->BuyButtonIn(false);
    }
    if (garagePagelistManager) garagePagelistManager->Clear(true);
}

} // namespace zento
