/*
 * Fills the profile's edit tab from the held details and sends the server only what the player
 * changed. ProfilePicSpawn makes a toggle for each car in the ProfileController's owned_UnitIds; a
 * toggle fetches its own picture and reports a choice as an index into that list. Typing and
 * choosing both end in ShowDone, which compares the input with the held details through
 * FindChanges. After a good reply OnUpdated writes the sent values into those shared details, then
 * tells the listeners.
 */
#include "game/economy/ProfileUpdatePanel.h"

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
#include "game/economy/ProfileController.h"
#include "game/online/rest/NetworkManager.h"

namespace zento {

static const RegisterComponent<ProfileItemToggle> profileItemToggle("ProfileItemToggle");
static const RegisterComponent<ProfileUpdatePanel> profileUpdatePanel("ProfileUpdatePanel");

// The details must exist: Activated returns early without them, before a cell or the name field
// can need them.
static ProfileDetails& Held() { return *GameDataManager::instance->profileDetails; }
// Both parts must match; an equal unit_ID with another car_Type is a different car.
static bool IsAvatar(const OwnedUnitIDs& unit) { return unit.unit_ID == Held().avatar && unit.car_Type == Held().avatar_type; }

// ---- a picture ----

void ProfileItemToggle::Init(SpriteAsset placeholder, const OwnedUnitIDs& newUnit, ToggleGroup* group, int index, Selected onSelected, float delay) {
    defaultSprite = currentSprite = std::move(placeholder);
    unit = newUnit;
    currentIndex = index;
    delayTime = delay;
    OnSelectionAction = std::move(onSelected);
    profileImage->SetSprite(defaultSprite);
    // Switched off silently and before the listener is added, so that setting up a cell does not
    // count as a choice by the player.
    profileTg->SetOnWithoutNotify(false);
    profileTg->SetGroup(group);
    profileTg->changed.Add(this, &ProfileItemToggle::OnToggled);
    // Ends a fetch from an earlier Init, which would otherwise go on beside the new one and show
    // its picture in the same cell.
    fetching.Stop();
    fetching = StartRoutine(FetchPicture());
}

void ProfileItemToggle::Clear() {
    // The fetch goes first, so that it cannot put a picture back after the placeholder is restored
    // below.
    fetching.Stop();
    profileTg->changed.Remove(this);
    profileTg->SetOnWithoutNotify(false);
    profileImage->SetSprite(defaultSprite);
    currentSprite = nullptr;
    unit = {};
    delayTime = 0;
}

void ProfileItemToggle::Deactivated() { fetching.Stop(); }

bool ProfileItemToggle::IsCurrentAvatar() const { return IsAvatar(unit); }

// Tries up to four times, waiting 0.1 seconds before the first attempt and 2 before each later
// one. The current avatar skips delayTime and so comes ahead of the queue; another cell with index
// 10 first waits 10 * 0.08 = 0.8 seconds.
Routine ProfileItemToggle::FetchPicture() {
    constexpr int attempts = 4;
    constexpr float retryAttemptDelay = 2, settleSeconds = 0.1f;
    co_await NextFrame();
    if (!IsCurrentAvatar()) co_await Seconds(delayTime);
    for (int attempt = 0; attempt < attempts; ++attempt) {
        co_await Seconds(attempt == 0 ? settleSeconds : retryAttemptDelay);
        // Three states: an empty optional means no answer yet, a null picture means failure,
        // otherwise it is the picture. The callback shares ownership, so an answer that comes
        // after the routine was stopped still has a place to be written.
        const auto answer = std::make_shared<std::optional<SpriteAsset>>(); // none in it: it failed
        NetworkManager::instance->GetTexture(this, GameManager::instance->PROFILE_SPRITES_URL + unit.pic_url,
                                             [answer](bool isSuccess, SpriteAsset picture) { *answer = isSuccess ? std::move(picture) : nullptr; });
        const std::function<bool()> isAnswered = [answer] { return answer->has_value(); };
        co_await Until(isAnswered);
        if (**answer) {
            ShowPicture(**answer);
            co_return;
        }
    }
    // Reached only when all four attempts have failed; the placeholder stays in the cell.
    GameManager::instance->ShowAddressableException("Make sure you have proper internet and enough available space");
}

void ProfileItemToggle::ShowPicture(SpriteAsset picture) {
    // Stored before the toggle is touched, because SetOn below leads to OnToggled, which passes
    // currentSprite on.
    currentSprite = std::move(picture);
    profileImage->SetSprite(currentSprite);
    // A toggle chosen while its picture was still loading has reported the placeholder, so it
    // reports again with the real picture.
    if (profileTg->IsOn() && OnSelectionAction) OnSelectionAction(true, currentIndex, currentSprite); // the player was faster
    ToggleGroup* group = profileTg->Group();
    // Preselects the avatar in use, but only while nothing is chosen, so a late picture does not
    // override the player's pick.
    if (!IsCurrentAvatar() || (group && group->Chosen())) return;
    if (group) group->SetAllowsNone(false);
    profileTg->SetOn(true);
}

// Only switching on is reported. Switching off just restores the size, as the newly chosen cell
// makes its own report.
void ProfileItemToggle::OnToggled(bool isOn) {
    constexpr float chosenScale = 1.05f;
    object.transform.SetLocalScale({isOn ? chosenScale : 1, isOn ? chosenScale : 1, 1});
    if (!isOn) return;
    PlayClickSound(SoundType::ButtonClick_Light);
    if (OnSelectionAction) OnSelectionAction(true, currentIndex, currentSprite);
}

void ProfileItemToggle::OnPointerEnter(PointerEvent&) {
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
    // Climbs from the parent to the first object that has a ProfileController. If none has, the
    // reference stays null and Activated does nothing.
    for (SceneObject* above = object.Parent(); above && !profileController; above = above->Parent()) profileController = above->Get<ProfileController>();
    profileEditDone->onClick.Add(this, &ProfileUpdatePanel::OnUpdateProfileBtnClick);
}

void ProfileUpdatePanel::FirstFrame() {
    name_inputField->changed.Add(this, [this](const std::string&) { RemoveSpaces(); });
    name_inputField->validate = [](const std::u32string& text, int position, char32_t character) -> char32_t {
        return InputField::IsSecondSpace(text, position, character) ? 0 : character; // of shorter names each is removed
    };
}

void ProfileUpdatePanel::Activated() {
    if (!profileController || !GameDataManager::instance->profileDetails) return;
    const ProfileDetails& held = Held();
    const bool canEditName = held.can_edit_nickname == "Y" || held.can_edit_nickname == "y";
    // -1 stands for no choice, so FindChanges finds no avatar until a cell reports one.
    lastSelectedProfilePic = -1;
    name_inputField->SetInteractable(canEditName);
    SetText(name_errroTxt, held.nick_name_msg); // also before the first change: it counts for long
    // Set silently, so that RemoveSpaces does not run on the held name and alter it.
    name_inputField->SetTextWithoutNotify(held.nickname());
    editProfileDisplay->SetSprite(defaultSprite.value);
    SetActive(profileEditDone, false);
    // Horizontal scrolling is off while the position is reset and the cells are requested, and
    // comes back at the end.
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
    // The list is emptied before the loop, so a second call, such as from ProfilePicSpawn after
    // Deactivated, releases nothing twice.
    for (const InstanceHandle& instance : std::exchange(profliePicList, {})) {
        // An instance that is still loading or has failed has no object to clear; its handle is
        // released all the same.
        const Ref<SceneObject> made = instance.Result();
        if (auto* cell = made ? made->Get<ProfileItemToggle>() : nullptr) cell->Clear();
        instance.Release();
    }
}

void ProfileUpdatePanel::ProfilePicSpawn() {
    constexpr float secondsBetween = 0.08f;
    ReleaseCells();
    GameManager::instance->isErrorShownOnAddressable = false;
    // All cells start switched off, so the group must accept that. ShowPicture withdraws it when
    // it preselects the avatar.
    toggleGrp->SetAllowsNone(true);
    const auto& units = profileController->owned_UnitIds;
    // Must come before ShowLoading: without units no callback would run to hide the loading
    // display again.
    if (units.empty()) return;
    ScreensManager::instance->ShowLoading(true);
    // Shared by all callbacks and lowered by each, whether its cell was made or not. With three
    // units it goes 3, 2, 1, 0, and the third callback hides the loading display.
    const auto waiting = std::make_shared<size_t>(units.size());
    for (size_t i = 0; i < units.size(); ++i) {
        profliePicList.push_back(AddressableManager::instance->InstantiateAsyncHandler(assetReferenceToInstantiate.RuntimeKey(), profileTransParent));
        // The unit is copied, because owned_UnitIds can be replaced by a later reply while the
        // cell is loading.
        profliePicList.back().WhenDone(this, [this, waiting, i, unit = units[i]](const InstanceHandle& done) {
            const Ref<SceneObject> made = done.Result();
            if (auto* cell = made ? made->Get<ProfileItemToggle>() : nullptr)
                cell->Init(defaultSprite.value, unit, toggleGrp, int(i),
                           WhileAlive(this, [this](bool, int index, SpriteAsset picture) { OnSelected(index, std::move(picture)); }),
                           float(i) * secondsBetween);
            if (--*waiting == 0) ScreensManager::instance->HideLoading();
        });
    }
}

// ---- what differs ----

void ProfileUpdatePanel::OnSelected(int index, SpriteAsset picture) {
    editProfileDisplay->SetSprite(std::move(picture));
    lastSelectedProfilePic = index;
    ShowDone();
}

void ProfileUpdatePanel::RemoveSpaces() {
    std::string text = name_inputField->Text();
    const bool isTooShort = !IsLongEnoughName(text);
    // Written back only when a space was really removed, and silently, so that this handler does
    // not call itself.
    if (isTooShort && std::erase(text, ' ') > 0) name_inputField->SetTextWithoutNotify(text);
    SetText(name_errroTxt, isTooShort ? nameTooShortHint : Held().nick_name_msg);
    ShowDone();
}

ProfileUpdatePanel::Changes ProfileUpdatePanel::FindChanges() const {
    // The name is compared after trimming, so spaces added at its ends are no change.
    Changes changes{.nickname = Trimmed(name_inputField->Text()), .avatar = {}};
    changes.isNameNew = changes.nickname != Held().nickname();
    const auto& units = profileController->owned_UnitIds;
    // The index is checked against the list as it is now, which may be shorter than when the cells
    // were made.
    if (lastSelectedProfilePic >= 0 && lastSelectedProfilePic < int(units.size())) changes.avatar = units[size_t(lastSelectedProfilePic)];
    // The preselected avatar is a selection too, so avatar can be set while isAvatarNew is false.
    changes.isAvatarNew = changes.avatar && !IsAvatar(*changes.avatar);
    return changes;
}

bool ProfileUpdatePanel::isEdited() const {
    const Changes changes = FindChanges();
    // The name must be long enough even when only the picture is new.
    return IsLongEnoughName(changes.nickname) && (changes.isNameNew || changes.isAvatarNew);
}

void ProfileUpdatePanel::ShowDone() { SetActive(profileEditDone, isEdited()); }

// ---- sending it ----

void ProfileUpdatePanel::OnUpdateProfileBtnClick() {
    const Changes changes = FindChanges();
    // With nothing new, no request is made and the panel goes straight on.
    if (changes.isNameNew || changes.isAvatarNew) Send(changes);
    else profileController->OpenProfileEditScreen(0);
}

void ProfileUpdatePanel::Send(const Changes& changes) {
    FormFields form;
    if (changes.isNameNew) form.push_back({"nickname", changes.nickname});
    if (changes.isAvatarNew) {
        form.push_back({"avatar", changes.avatar->unit_ID});
        form.push_back({"car_type", std::to_string(int(changes.avatar->car_Type))});
    }
    ScreensManager::instance->ShowLoading(true);
    NetworkManager& network = *NetworkManager::instance;
    // A retry sends the captured changes again, not what the fields hold by then.
    network.RegisterTimeOutErrorCallbacks(
        this, [this, changes] { Send(changes); }, nullptr);
    network.GetApiData(this, "update_profiledetails", std::move(form), [this, changes](const ResponseData* reply) {
        ScreensManager::instance->HideLoading();
        if (reply->jObject["response_code"].ToInt(1) == 1) OnUpdated(changes);
        else PopupManager::instance->ShowPopup(reply->jObject["msg"].ToText(), "ALERT", "OK");
    });
}

void ProfileUpdatePanel::OnUpdated(const Changes& changes) {
    ProfileDetails& held = Held();
    if (changes.isNameNew) {
        held.SetNickname(changes.nickname);
        held.can_edit_nickname = "N"; // until a later profile says otherwise
    }
    // Tests avatar, not isAvatarNew: after a change of name alone, the same car is written again
    // with the pic_url from the list.
    if (changes.avatar) {
        held.avatar = changes.avatar->unit_ID;
        held.avatar_type = changes.avatar->car_Type;
        held.pic_url = changes.avatar->pic_url;
        held.UpdateProfilePicKey();
    }
    // Raised after all fields are written, so that listeners read the new name and picture
    // together.
    GameManager::instance->OnProfileDetailsChange.Raise();
    GameManager::instance->FirebaseLogEvent("zen_player_profile", "update_profile", "updated");
    // The player may have left the tab before the reply came; then no other screen is forced on
    // them.
    if (object.IsActive()) profileController->OpenProfileEditScreen(0);
}

void ProfileUpdatePanel::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("name_inputField", name_inputField)("name_errroTxt", name_errroTxt)("editProfileDisplay", editProfileDisplay)("scrollRect", scrollRect);
    fields("profileEditDone", profileEditDone)("defaultSprite", defaultSprite)("assetReferenceToInstantiate", assetReferenceToInstantiate);
    fields("profileTransParent", profileTransParent)("toggleGrp", toggleGrp);
}

} // namespace zento
