/*
 * Lets the player pick one of their cars as profile picture and edit their nickname, then sends
 * what has changed to the backend. Each time the tab is activated, the panel resets its state from
 * the stored profile and creates one cell per car; every cell loads its own picture and reports a
 * selection back by index. Edits to the name and selections both end in UpdateDoneButton, which
 * compares them with the stored profile. The stored profile changes when the backend has accepted
 * the request, and listeners are then notified. Deactivating the tab stops the loading and
 * releases the cells.
 */
#include "game/profile/ProfileUpdatePanel.h"

#include "engine/input/Input.h"
#include "engine/ui/InputField.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Toggle.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/TypedText.h"
#include "game/core/audio/ClickSound.h"
#include "game/core/ui/CustomButton.h"
#include "game/core/ui/LayoutParts.h"
#include "game/core/ui/PopupManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/online/rest/NetworkManager.h"
#include "game/profile/ProfileController.h"

namespace zento {

static const RegisterComponent<ProfileItemToggle> profileItemToggle("ProfileItemToggle");
static const RegisterComponent<ProfileUpdatePanel> profileUpdatePanel("ProfileUpdatePanel");

static constexpr int overviewTab = 0; // parameter of ProfileController::OpenProfileEditScreen

static ProfileDetails& PlayerProfile() { return *GameDataManager::instance->profileDetails; }
// A car is identified by its ID and type together, so both have to match.
static bool IsPlayersAvatar(const OwnedUnitIDs& unit) { return unit.unit_ID == PlayerProfile().avatar && unit.car_Type == PlayerProfile().avatar_type; }

// ---- a picture to choose ----

void ProfileItemToggle::Init(SpriteAsset placeholder, const OwnedUnitIDs& newUnit, ToggleGroup* group, int index, Selected onSelected, float delay) {
    // The toggle is reset without notification and before the listener is added, so setting up a
    // cell neither plays the click sound nor reports a selection.
    defaultSprite = std::move(placeholder);
    currentSprite = defaultSprite;
    unit = newUnit;
    currentIndex = index;
    delayTime = delay;
    OnSelectionAction = std::move(onSelected);
    profileImage->SetSprite(defaultSprite);
    profileTg->SetOnWithoutNotify(false);
    profileTg->SetGroup(group);
    profileTg->changed.Add(this, &ProfileItemToggle::OnToggled);
    loading.Stop();
    loading = StartRoutine(LoadPictureWithRetries());
}

// Undoes Init, and has to run before the cell's instance is released. Loading stops first, so the
// routine can't put a picture back after the placeholder has been restored.
void ProfileItemToggle::Clear() {
    loading.Stop();
    profileTg->changed.Remove(this);
    profileTg->SetOnWithoutNotify(false);
    profileImage->SetSprite(defaultSprite);
    currentSprite = nullptr;
    unit = {};
    delayTime = 0;
}

void ProfileItemToggle::Deactivated() { loading.Stop(); }

bool ProfileItemToggle::IsCurrentAvatar() const { return IsPlayersAvatar(unit); }

// Tries up to four times, waiting 0.1 seconds before the first attempt and 2 seconds before each
// later one. If all of them fail, the waits add up to 6.1 seconds, plus the cell's own delay and
// the time that the requests take.
Routine ProfileItemToggle::LoadPictureWithRetries() {
    constexpr int maxAttempts = 4;
    constexpr float retryAttemptDelay = 2, firstAttemptDelay = 0.1f; // seconds
    co_await NextFrame();
    // The current profile picture skips the staggered delay, because ShowPicture selects it when
    // it arrives.
    if (!IsCurrentAvatar()) co_await Seconds(delayTime);
    for (int attempt = 0; attempt < maxAttempts; ++attempt) {
        co_await Seconds(attempt == 0 ? firstAttemptDelay : retryAttemptDelay);
        // The result is shared with the callback, so it still exists if the reply comes after this
        // routine has been stopped.
        const auto result = std::make_shared<std::optional<SpriteAsset>>(); // empty while the picture loads; contains null if loading has failed
        const auto onLoaded = [result](bool isSuccess, SpriteAsset picture) { *result = isSuccess ? std::move(picture) : nullptr; };
        NetworkManager::instance->GetTexture(this, GameManager::instance->PROFILE_SPRITES_URL + unit.pic_url, onLoaded);
        const std::function<bool()> hasEnded = [result] { return result->has_value(); };
        co_await Until(hasEnded);
        // The outer optional has a value by now, so reading it is valid. The pointer inside is
        // null after a failed attempt, which leads to the next one.
        const SpriteAsset picture = **result;
        if (picture) {
            ShowPicture(picture);
            co_return;
        }
    }
    // Reached when the last attempt has failed too; a success leaves the routine earlier. The cell
    // keeps its placeholder and can still be selected.
    GameManager::instance->ShowAddressableException("Make sure you have proper internet and enough available space");
}

void ProfileItemToggle::ShowPicture(SpriteAsset picture) {
    currentSprite = std::move(picture);
    profileImage->SetSprite(currentSprite);
    // If the player has selected this item before its picture was loaded, the panel still shows the placeholder.
    if (profileTg->IsOn() && OnSelectionAction) OnSelectionAction(true, currentIndex, currentSprite);

    // At the start, the player's current picture is selected.
    ToggleGroup* group = profileTg->Group();
    // A choice that the player made while the pictures were loading has priority over the
    // automatic selection.
    const bool hasSelection = group && group->Chosen();
    if (!IsCurrentAvatar() || hasSelection) return;
    // ProfilePicSpawn allows an empty selection because the cells start switched off. Once the
    // current picture is about to be selected, that is no longer needed.
    if (group) group->SetAllowsNone(false);
    // This one does notify, unlike the calls in Init and Clear: OnToggled has to enlarge the cell
    // and pass the picture to the panel.
    profileTg->SetOn(true);
}

// Switching off only restores the size. The panel isn't told, so it keeps the last selected index
// until another cell is switched on.
void ProfileItemToggle::OnToggled(bool isOn) {
    constexpr float selectedScale = 1.05f;
    const float scale = isOn ? selectedScale : 1;
    object.transform.SetLocalScale({scale, scale, 1});
    if (!isOn) return;
    PlayClickSound(SoundType::ButtonClick_Light);
    // This may still be the placeholder. ShowPicture reports the selection again when the real
    // picture has arrived.
    if (OnSelectionAction) OnSelectionAction(true, currentIndex, currentSprite);
}

void ProfileItemToggle::OnPointerEnter(PointerEvent&) {
    // Hover colours are used only with a mouse; without one, the cell keeps its colour.
    if (Input::HasMouse()) defaultImage->SetColour(hoverColor);
}
void ProfileItemToggle::OnPointerExit(PointerEvent&) {
    if (Input::HasMouse()) defaultImage->SetColour(defaultColor);
}

void ProfileItemToggle::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("profileTg", profileTg)("profileImage", profileImage)("defaultImage", defaultImage)("hoverColor", hoverColor)("defaultColor", defaultColor);
}

// ---- the tab ----

void ProfileUpdatePanel::Created() {
    // Searches upwards from the parent and takes the nearest controller. If there is none,
    // profileController stays null and Activated returns without filling the tab.
    for (SceneObject* ancestor = object.Parent(); ancestor && !profileController; ancestor = ancestor->Parent())
        profileController = ancestor->Get<ProfileController>();
    profileEditDone->onClick.Add(this, &ProfileUpdatePanel::OnUpdateProfileBtnClick);
}

void ProfileUpdatePanel::FirstFrame() {
    name_inputField->changed.Add(this, [this](const std::string&) { RemoveSpaces(); });
    // Ignores a second space in a row.
    name_inputField->validate = [](const std::u32string& text, int position, char32_t character) -> char32_t {
        return InputField::IsSecondSpace(text, position, character) ? 0 : character;
    };
}

void ProfileUpdatePanel::Activated() {
    // PlayerProfile dereferences the profile without a check, so nothing below may run before a
    // profile has been received.
    if (!profileController || !GameDataManager::instance->profileDetails) return;
    const ProfileDetails& profile = PlayerProfile();
    const bool canEditName = profile.can_edit_nickname == "Y" || profile.can_edit_nickname == "y";
    // The index refers to the cells of the previous opening, so it is cleared before new cells are
    // created.
    lastSelectedProfilePic = -1;
    name_inputField->SetInteractable(canEditName);
    SetText(name_errroTxt, profile.nick_name_msg); // says how often, or from which day on, the name can be changed
    // Without notification, because RemoveSpaces would otherwise treat this as an edit by the
    // player and could replace the message set above.
    name_inputField->SetTextWithoutNotify(profile.nickname());
    editProfileDisplay->SetSprite(defaultSprite.value);
    SetActive(profileEditDone, false);
    // Horizontal scrolling is off while the list returns to its start and the new cells are
    // requested.
    scrollRect->scrollsHorizontally = false;
    scrollRect->SetHorizontalPosition(0);
    ProfilePicSpawn();
    scrollRect->scrollsHorizontally = true;
}

void ProfileUpdatePanel::Deactivated() {
    editProfileDisplay->SetSprite(defaultSprite.value);
    ReleaseCells();
}

void ProfileUpdatePanel::ReleaseCells() {
    // The member is emptied first, and the loop works on the old handles. A handle without an
    // object has no cell to clear, but is released all the same.
    const std::vector<InstanceHandle> oldCells = std::exchange(profliePicList, {});
    for (const InstanceHandle& handle : oldCells) {
        const Ref<SceneObject> cellObject = handle.Result();
        if (auto* cell = cellObject ? cellObject->Get<ProfileItemToggle>() : nullptr) cell->Clear();
        handle.Release();
    }
}

// Creates a picture for each of the player's cars.
void ProfileUpdatePanel::ProfilePicSpawn() {
    ReleaseCells();
    GameManager::instance->isErrorShownOnAddressable = false;
    toggleGrp->SetAllowsNone(true);
    const std::vector<OwnedUnitIDs>& units = profileController->owned_UnitIds;
    // Has to come before ShowLoading: without cars no callback would run, and nothing here would
    // hide the loading overlay again.
    if (units.empty()) return;
    ScreensManager::instance->ShowLoading(true);
    // One counter shared by all callbacks. It starts at the full number of cars, so a cell that is
    // finished at once can't end the loading early: with three cars it goes 3, 2, 1, 0, and the
    // overlay is hidden at 0.
    const auto cellsToLoad = std::make_shared<size_t>(units.size());
    for (size_t i = 0; i < units.size(); ++i) {
        profliePicList.push_back(AddressableManager::instance->InstantiateAsyncHandler(assetReferenceToInstantiate.RuntimeKey(), profileTransParent));
        // The car is copied into the callback, because owned_UnitIds may have been replaced by the
        // time the cell exists.
        profliePicList.back().WhenDone(this, [this, cellsToLoad, i, unit = units[i]](const InstanceHandle& cellHandle) {
            FillCell(cellHandle, unit, int(i));
            // A cell that FillCell couldn't set up counts as well; otherwise the overlay would
            // stay.
            --*cellsToLoad;
            if (*cellsToLoad == 0) ScreensManager::instance->HideLoading();
        });
    }
}

void ProfileUpdatePanel::FillCell(const InstanceHandle& cellHandle, const OwnedUnitIDs& unit, int index) {
    constexpr float secondsBetweenPictures = 0.08f;
    const Ref<SceneObject> cellObject = cellHandle.Result();
    auto* cell = cellObject ? cellObject->Get<ProfileItemToggle>() : nullptr;
    if (!cell) return;
    const auto onSelected = [this](bool, int selectedIndex, SpriteAsset picture) { OnPictureSelected(selectedIndex, std::move(picture)); };
    // The delay grows with the index, which spreads the downloads: the first car waits 0 seconds,
    // the second 0.08 and the eleventh 0.8.
    cell->Init(defaultSprite.value, unit, toggleGrp, index, WhileAlive(this, onSelected), float(index) * secondsBetweenPictures);
}

// ---- changes ----

void ProfileUpdatePanel::OnPictureSelected(int index, SpriteAsset picture) {
    editProfileDisplay->SetSprite(std::move(picture));
    lastSelectedProfilePic = index;
    UpdateDoneButton();
}

// Called when the player has edited the name. While the name is too short, removes all spaces and shows a hint.
void ProfileUpdatePanel::RemoveSpaces() {
    std::string text = name_inputField->Text();
    // Decided before the spaces are removed, so the hint below matches the text as the player
    // typed it.
    const bool isTooShort = !IsLongEnoughName(text);
    if (isTooShort) {
        const size_t removedSpaces = std::erase(text, ' ');
        // Runs inside the field's own change event; notifying again would call this method
        // recursively.
        if (removedSpaces > 0) name_inputField->SetTextWithoutNotify(text);
    }
    SetText(name_errroTxt, isTooShort ? nameTooShortHint : PlayerProfile().nick_name_msg);
    UpdateDoneButton();
}

// Compares the input with the stored profile instead of recording edits, so typing the old name
// again or selecting the current picture counts as no change.
ProfileUpdatePanel::Changes ProfileUpdatePanel::FindChanges() const {
    Changes changes;
    changes.nickname = Trimmed(name_inputField->Text());
    changes.isNameNew = changes.nickname != PlayerProfile().nickname();
    const std::vector<OwnedUnitIDs>& units = profileController->owned_UnitIds;
    // The index is checked against the present list, which may have become shorter since the
    // selection. The value -1 means that nothing is selected.
    const bool hasSelection = lastSelectedProfilePic >= 0 && lastSelectedProfilePic < int(units.size());
    if (hasSelection) changes.avatar = units[size_t(lastSelectedProfilePic)];
    changes.isAvatarNew = changes.avatar && !IsPlayersAvatar(*changes.avatar);
    return changes;
}

// The name has to be long enough even if only the picture is new. Another car with the old, valid
// name gives true; another car with a name that is too short gives false.
bool ProfileUpdatePanel::isEdited() const {
    const Changes changes = FindChanges();
    return IsLongEnoughName(changes.nickname) && (changes.isNameNew || changes.isAvatarNew);
}

void ProfileUpdatePanel::UpdateDoneButton() { SetActive(profileEditDone, isEdited()); }

// ---- saving ----

void ProfileUpdatePanel::OnUpdateProfileBtnClick() {
    const Changes changes = FindChanges();
    if (changes.isNameNew || changes.isAvatarNew) SendChanges(changes);
    else profileController->OpenProfileEditScreen(overviewTab);
}

void ProfileUpdatePanel::SendChanges(const Changes& changes) {
    FormFields form;
    // Only what has changed is sent. The picture needs two fields, since a car is identified by ID
    // and type.
    if (changes.isNameNew) form.push_back({"nickname", changes.nickname});
    if (changes.isAvatarNew) {
        form.push_back({"avatar", changes.avatar->unit_ID});
        form.push_back({"car_type", std::to_string(int(changes.avatar->car_Type))});
    }
    ScreensManager::instance->ShowLoading(true);
    NetworkManager& network = *NetworkManager::instance;
    // Keeps a copy of the changes, so a retry sends the same values even if the player has edited
    // the fields meanwhile.
    const auto retry = [this, changes] { SendChanges(changes); };
    network.RegisterTimeOutErrorCallbacks(this, retry, nullptr);
    network.GetApiData(this, "update_profiledetails", std::move(form), [this, changes](const ResponseData* reply) {
        ScreensManager::instance->HideLoading();
        // If the backend refuses, the stored profile stays as it was, and the tab stays open with
        // the player's input.
        const bool isAccepted = reply->jObject["response_code"].ToInt(1) == 1;
        if (isAccepted) ApplyChanges(changes);
        else PopupManager::instance->ShowPopup(reply->jObject["msg"].ToText(), "ALERT", "OK");
    });
}

// Stores the accepted changes in the player's profile.
void ProfileUpdatePanel::ApplyChanges(const Changes& changes) {
    ProfileDetails& profile = PlayerProfile();
    if (changes.isNameNew) {
        profile.SetNickname(changes.nickname);
        // Takes effect locally without a new profile request: the next Activated reads this and
        // makes the name field read-only.
        profile.can_edit_nickname = "N"; // players can change their name only once in a while
    }
    if (changes.avatar) {
        profile.avatar = changes.avatar->unit_ID;
        profile.avatar_type = changes.avatar->car_Type;
        profile.pic_url = changes.avatar->pic_url;
        // Called after the fields above have been set, so that they already describe the new car.
        profile.UpdateProfilePicKey();
    }
    // Raised after all fields are stored, so listeners that read the profile see the new values
    // together.
    GameManager::instance->OnProfileDetailsChange.Raise();
    GameManager::instance->FirebaseLogEvent("zen_player_profile", "update_profile", "updated");
    // The reply may arrive after the player has left this tab; in that case the screen shouldn't
    // jump to the overview.
    if (object.IsActive()) profileController->OpenProfileEditScreen(overviewTab);
}

void ProfileUpdatePanel::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("name_inputField", name_inputField)("name_errroTxt", name_errroTxt)("editProfileDisplay", editProfileDisplay)("scrollRect", scrollRect);
    fields("profileEditDone", profileEditDone)("defaultSprite", defaultSprite)("assetReferenceToInstantiate", assetReferenceToInstantiate);
    fields("profileTransParent", profileTransParent)("toggleGrp", toggleGrp);
}

} // namespace zento
