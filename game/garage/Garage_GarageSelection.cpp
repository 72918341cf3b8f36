/*
 * Fills a one-page list with garages and keeps the selected cell, the garage shown around the car
 * and the player's current garage in step. Activated collects the garage numbers, sets up the page
 * and starts creating cells, which get their content from SetCellData; OnListReady then makes the
 * list visible. A press on a cell goes from its toggle to SetSelectedIndex and from there to
 * OnSelectedIndexChanged, which shows the garage and brings in the buy button if it is locked. The
 * code relies on a garage's number, its index in the list and its index in garageSprites being the
 * same value.
 */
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

// The garage shown around the car. It is either the player's current garage or a preview of one that they can buy.
static int ShownGarage() { return GameDataManager::instance->tempGarageScene; }

// Called for a garage that is unlocked or has just been bought. A mere preview must not end up
// here.
static void SetCurrentGarage(int garageID) { GameDataManager::instance->playerData->_currentGarageScene = garageID; }

// ---- a cell ----

void GarageSelectionItem::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("spriteImg", spriteImg)("carSelectionGlow_GO", carSelectionGlow_GO)("garageLockIcon_GO", garageLockIcon_GO);
    fields("unLoclkLvl_Text", unLoclkLvl_Text)("selectionTg", selectionTg);
}

void GarageSelectionItem::ConfigureCell(int index, const Parameter& dataObject, Action OnClickAction) {
    // The list can configure a cell again for another garage. The handler of the earlier one, with
    // its old OnClickAction, has to go first.
    selectionTg->changed.Remove(this);
    UpdateLockStatus(false);
    if (const auto* picture = dataObject.Get<SpriteAsset>()) spriteImg->SetSprite(*picture);
    // An index can be compared with a garage number because ListGarages numbers the garages from
    // 0. If garage 2 is shown, only the cell with index 2 starts out selected.
    SetIndicatorBasedOnSelection(index == ShownGarage(), true);
    // The toggle also reports when it goes off because another cell was selected. Then only the
    // glow changes, without a sound or OnClickAction.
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
    // Skipped when the toggle itself has reported the change, because it is already in this state
    // and only the glow has to follow.
    if (setOnWithoutNotify) selectionTg->SetOnWithoutNotify(isOn);
}

void GarageSelectionItem::DoSetToggleGroup(ToggleGroup* group) { selectionTg->SetGroup(group); }
// Unlike SetOnWithoutNotify, this lets the toggle report the change, so that the handler from
// ConfigureCell runs as if the player had pressed the cell.
void GarageSelectionItem::DoSetIsOn() { selectionTg->SetOn(true); }

// ---- the list ----

void Garage_GarageSelection::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("garage_CarSelection", garage_CarSelection)("assetReferenceToInstantiate", assetReferenceToInstantiate);
    fields("garagePagelistManager", garagePagelistManager)("toggleGroup", toggleGroup)("garageSprites", garageSprites);
}

void Garage_GarageSelection::Activated() {
    if (!garage_CarSelection || !GameDataManager::instance) return;
    garage_CarSelection->unlockSelectedGarage = [this] { UnlockCurrentGarage(); };
    toggleGroup->SetAllowsNone(true); // no cell is selected until the list is ready
    // The order matters: SetUpPage looks up the shown garage in the numbers that ListGarages
    // collects, and the cells read them too.
    ListGarages();
    SetUpPage();
    CreateListCells();
}

// Lists all garages that the backend knows and this version of the game has pictures for. Garage 0 is always in the list.
void Garage_GarageSelection::ListGarages() {
    // The garage number is also the index of the picture, so the number of pictures is the upper
    // limit. With 7 garages from the backend and 5 pictures, 5 are listed; with none from the
    // backend, 1 is. There must be at least one picture, because std::clamp needs a lower bound
    // that isn't above the upper one.
    const size_t garageCount = std::clamp(garage_CarSelection->GetOwnedGarageData().size(), size_t(1), garageSprites.size());
    ownedGarageData.resize(garageCount);
    std::iota(ownedGarageData.begin(), ownedGarageData.end(), 0);
}

// Puts all garages on one page and selects the garage that is shown.
void Garage_GarageSelection::SetUpPage() {
    const auto shownGarage = std::ranges::find(ownedGarageData, ShownGarage());
    // -1 stands for a shown garage that isn't in the list, for example because it has no picture
    // here.
    const int selectedIndex = shownGarage == ownedGarageData.end() ? -1 : int(shownGarage - ownedGarageData.begin());

    PaginatedResueScrollList& list = *garagePagelistManager;
    // The garage is already on show, so nothing has to react to this selection.
    list.SetSelectedIndexWithoutNotify(selectedIndex);
    list.PageSize = 10;
    list.TotalPages = 1;
    list.StartPage = 1;
    list.EndPage = 1;
    list.SetNextPage(1);
    list.SetPrevPage(1);
    list.SetCanLoadRightOrBottom(false);
    list.SetCanLoadLeftOrTop(false);
}

// Creates the cells of the list, which stays invisible until OnListReady.
void Garage_GarageSelection::CreateListCells() {
    PaginatedResueScrollList& list = *garagePagelistManager;
    // Steps from the selected garage: from index 2, the buttons lead to 3 or 1.
    list.SetNextPreClickedAction([this](bool isNext) { StartRoutine(SetSelectedItemToOn(garagePagelistManager->SelectedIndex() + (isNext ? 1 : -1))); });
    list.GetCanvasGroup()->SetAlpha(0);
    // All cells join the same group, so that selecting one deselects the one before.
    list.SetOnInstantiateAction([this](ICell& cell) {
        if (auto* item = dynamic_cast<GarageSelectionItem*>(&cell)) item->DoSetToggleGroup(toggleGroup);
    });
    list.SetOnClearAction([](SceneObject* cell) { World::Destroy(cell); });
    const Action onReady = [this] { OnListReady(); };
    // Creating the cells takes time. WhileAlive ties the callback to the life of this component,
    // and OnListReady also checks IsRunning, because a closed list can still be alive.
    list.InitAsync(*this, assetReferenceToInstantiate.RuntimeKey(), WhileAlive(this, onReady));
}

void Garage_GarageSelection::OnListReady() {
    if (!IsRunning()) return; // the list has been closed meanwhile
    PaginatedResueScrollList& list = *garagePagelistManager;
    list.GetCanvasGroup()->SetAlpha(1);
    // This routine waits for the scrolling before it switches the cell on. By then, the listener
    // below has been added and hears of the selection.
    StartRoutine(SetSelectedItemToOn(list.SelectedIndex()));
    toggleGroup->SetAllowsNone(false);
    list.OnSelectedIndexChanged.Add(this, &Garage_GarageSelection::OnSelectedIndexChanged);
    // SetUpPage set the index without a notification, so the button has to be updated here.
    UpdateNextButton(list.SelectedIndex());
}

void Garage_GarageSelection::SetCellData(ICell& cell, int index) {
    auto* item = dynamic_cast<GarageSelectionItem*>(&cell);
    if (!item || index >= GetItemCount()) return;
    const int garageID = ownedGarageData[size_t(index)];
    item->ConfigureCell(index, garageSprites[size_t(garageID)].value, [this, index] { garagePagelistManager->SetSelectedIndex(index); });
    // Has to come after ConfigureCell, which hides the padlock.
    item->UpdateLockStatus(!garage_CarSelection->IsGarageUnlocked(garageID));
}

// The button for the next garage only leads to garages that are unlocked. The player can still press the cells of the others.
void Garage_GarageSelection::UpdateNextButton(int selectedIndex) {
    const int nextIndex = selectedIndex + 1;
    // With 5 garages and index 2 selected, this asks about garage 3. At index 4, the first
    // condition fails, so garage 5 is never looked up.
    const bool isNextUnlocked = nextIndex < GetItemCount() && garage_CarSelection->IsGarageUnlocked(nextIndex);
    garagePagelistManager->ToggleNextBtns(isNextUnlocked);
}

void Garage_GarageSelection::OnSelectedIndexChanged(int index) {
    UpdateNextButton(index);
    garage_CarSelection->GarageEditOnClickGarageBtn(index);
    const bool isUnlocked = garage_CarSelection->IsGarageUnlocked(index);
    // A locked garage stays a preview: the car is shown in it, but the player's current garage
    // doesn't change.
    if (isUnlocked) SetCurrentGarage(index);
    garage_CarSelection->BuyButtonIn(!isUnlocked);
    const std::vector<GarageUnits>& garages = garage_CarSelection->GetOwnedGarageData();
    // The list contains garage 0 even if the backend returned no garages, so there may be no data
    // for this index.
    if (size_t(index) < garages.size()) garage_CarSelection->SetGarageBuyButton(garages[size_t(index)]);
}

Routine Garage_GarageSelection::SetSelectedItemToOn(int index) {
    constexpr float scrollDuration = 0.2f; // seconds
    garagePagelistManager->SmoothLerpToIndex(index);
    co_await RealSeconds(scrollDuration);
    // The cell is looked up only after the scrolling time. If there is none at this index, nothing
    // is selected.
    if (ICell* cell = garagePagelistManager->GetCellAtIndex(index)) cell->DoSetIsOn();
}

void Garage_GarageSelection::UnlockCurrentGarage() {
    // The garage is already shown as a preview, so only the player's current garage has to change.
    SetCurrentGarage(ShownGarage());
    garage_CarSelection->BuyButtonIn(false);
    const int index = garagePagelistManager->SelectedIndex();
    if (auto* item = dynamic_cast<GarageSelectionItem*>(garagePagelistManager->GetCellAtIndex(index))) item->UpdateLockStatus(false);
    UpdateNextButton(index);
}

void Garage_GarageSelection::Deactivated() {
    if (garage_CarSelection) {
        // The callback refers to this component, so it must not stay behind after the list is
        // closed.
        garage_CarSelection->unlockSelectedGarage = nullptr;
        garage_CarSelection->BuyButtonIn(false);
    }
    if (garagePagelistManager) garagePagelistManager->Clear(true);
}

} // namespace zento
