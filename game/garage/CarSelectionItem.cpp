/*
 * Fills a reusable list cell with one car at a time and keeps its toggle, glow and picture in
 * step. init must run first, because it supplies the default picture and the list that later calls
 * use. ConfigureCell then clears what the previous car left behind, shows the new status and
 * selection, and requests the picture, which arrives through a callback. Presses come in through
 * the toggle's `changed` event.
 */
#include "game/garage/CarSelectionItem.h"

#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "engine/ui/Toggle.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/ui/PaginatedResueScrollList.h"
#include "game/online/records/GarageRecords.h"

#include <algorithm>

namespace zento {

static const RegisterComponent<CarSelectionItem> carSelectionItem("CarSelectionItem");

void CarSelectionItem::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("spriteImg", spriteImg)("carSelectionGlow_GO", carSelectionGlow_GO)("carLockIcon_GO", carLockIcon_GO)("carStampIcon_GO", carStampIcon_GO);
    fields("carStampIcon_Img", carStampIcon_Img)("stampText", stampText)("selectionTg", selectionTg)("signUp_sprite", signUp_sprite)("spin_sprite",
                                                                                                                                     spin_sprite);
}

void CarSelectionItem::init(SpriteAsset defaultImg, ToggleGroup* toggleGroup, PaginatedResueScrollList* list) {
    keyName.clear();
    defaultSprite = std::move(defaultImg);
    spriteImg->SetSprite(defaultSprite);
    selectionTg->SetGroup(toggleGroup);
    selectionTg->changed.Remove(this);
    carPagelistManager = list;
}

void CarSelectionItem::Clear() {
    spriteImg->SetSprite(defaultSprite);
    // Unsubscribing needs the old key, so it has to come before the key is cleared. Otherwise a
    // late download for the previous car could replace the picture of the next one.
    if (!keyName.empty()) GameManager::instance->UnSubscribeSpriteDownloadCompleteListener(keyName, this);
    keyName.clear();
    selectionTg->changed.Remove(this);
    SetIndicatorBasedOnSelection(false, true);
}

void CarSelectionItem::ConfigureCell(int index, const Parameter& dataObject, Action OnClickAction) {
    const auto* unit = dataObject.Get<OwnedUnits>();
    GameDataManager* data = GameDataManager::instance;
    // This check comes before Clear, so a call with unusable data leaves the cell as it was.
    if (!unit || !data) return;
    Clear();
    const CarTypeEnum status = unit->unit_status;
    if (status == CarTypeEnum::IsSpinCar) UpdateSpinCarStatus(true);
    else UpdateLockStatus(status == CarTypeEnum::IsLocked, status == CarTypeEnum::GuestUserFreeCar);
    if (stampText) stampText->SetText(GetStampValue(status));

    const bool isSelected = data->selectedCarDetails && unit->unit_id == data->selectedCarDetails->unit_id;
    // The toggle is set silently and before the handler is added, so showing the current selection
    // doesn't count as a press and OnClickAction isn't called.
    SetIndicatorBasedOnSelection(isSelected, true);
    selectionTg->changed.Add(this, [this, index, OnClickAction](bool isOn) {
        SetIndicatorBasedOnSelection(isOn, false);
        // Switching off can mean that another car was pressed or this one again. The routine
        // decides that a frame later, from the list's selected index.
        if (!isOn) StartRoutine(KeepOnIfSelected(index));
        else if (OnClickAction) OnClickAction();
    });

    keyName = unit->pic_url;
    // `myCarsList` holds each picture key once. The picture is requested below whether or not the
    // key is new.
    const bool isNewPicture = std::ranges::find(data->myCarsList, keyName) == data->myCarsList.end();
    if (isNewPicture) data->myCarsList.push_back(keyName);
    const auto onDownloaded = [this](bool isSuccess, SpriteAsset picture) { UpdateCarSprite(isSuccess, std::move(picture)); };
    GameManager::instance->GetSpriteFromServer_Garage(keyName, onDownloaded, this);
}

// Keeps the car selected if the player has pressed the selected car again.
Routine CarSelectionItem::KeepOnIfSelected(int index) {
    co_await NextFrame();
    if (carPagelistManager && carPagelistManager->SelectedIndex() == index) SetIndicatorBasedOnSelection(true, true);
}

void CarSelectionItem::DoSetIsOn() {
    // Switching off silently first makes the next call a real change from off to on, so the
    // `changed` handler runs even for a selected car.
    selectionTg->SetOnWithoutNotify(false);
    selectionTg->SetOn(true);
}

// The toggle's own handler passes false for `setOnWithoutNotify`, because the toggle already has
// the new state then. Other callers in this class pass true to bring the toggle in line.
void CarSelectionItem::SetIndicatorBasedOnSelection(bool isOn, bool setOnWithoutNotify) {
    if (setOnWithoutNotify) selectionTg->SetOnWithoutNotify(isOn);
    carSelectionGlow_GO->SetActive(isOn);
    spriteImg->transform.SetLocalScale(isOn ? 1.1f : 1);
}

void CarSelectionItem::UpdateLockStatus(bool status, bool freeStatus) {
    carLockIcon_GO->SetActive(status);
    carStampIcon_GO->SetActive(freeStatus);
    // Set even while the stamp is hidden, since a reused cell may still hold the spin sprite.
    carStampIcon_Img->SetSprite(signUp_sprite.value);
}

void CarSelectionItem::UpdateSpinCarStatus(bool status) {
    carLockIcon_GO->SetActive(status);
    carStampIcon_GO->SetActive(status);
    carStampIcon_Img->SetSprite(spin_sprite.value);
}

void CarSelectionItem::UpdateCarSprite(bool status, SpriteAsset sprite) {
    // After a failed download the default picture stays, which Clear has put there.
    if (status) spriteImg->SetSprite(std::move(sprite));
}

std::string CarSelectionItem::GetStampValue(CarTypeEnum unit_status) {
    switch (unit_status) {
    case CarTypeEnum::OnLoan: return "ON LOAN";
    case CarTypeEnum::RentedOut: return "RENTED OUT";
    case CarTypeEnum::RentedIn: return "RENTED IN";
    case CarTypeEnum::ListedForSale: return "LISTED FOR SALE";
    case CarTypeEnum::ListedForRent: return "LISTED FOR RENT";
    // The empty text also matters: ConfigureCell writes it to the label and so erases the stamp of
    // the previous car.
    default: return {};
    }
}

} // namespace zento
