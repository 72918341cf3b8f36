#pragma once
#include "engine/time/Routine.h"
#include "engine/ui/PointerEvents.h"
#include "game/core/content/AddressableManager.h"
#include "game/online/records/ProfileRecords.h"

#include <optional>

namespace zento {

class CustomButton;
class ProfileController;

// One of the pictures that players can choose as their profile picture. Each shows one of the player's cars.
class ProfileItemToggle : public Component, public HoverListener {
public:
    using Selected = std::function<void(bool isOn, int index, SpriteAsset picture)>;

    // `index` is passed to `onSelected`. The picture starts to load after `delay` seconds.
    void Init(SpriteAsset placeholder, const OwnedUnitIDs& unit, ToggleGroup* group, int index, Selected onSelected, float delay);
    void Clear();
    void OnPointerEnter(PointerEvent&) override;
    void OnPointerExit(PointerEvent&) override;
    void Deactivated() override;
    void Describe(Fields& fields) override;

private:
    bool IsCurrentAvatar() const; // true if this is the player's profile picture now
    Routine LoadPictureWithRetries();
    void ShowPicture(SpriteAsset picture);
    void OnToggled(bool isOn);

    Ref<Toggle> profileTg;
    Ref<Picture> profileImage, defaultImage;
    Colour hoverColor, defaultColor; // the colours of defaultImage
    int currentIndex = -1;
    OwnedUnitIDs unit; // the car
    SpriteAsset currentSprite, defaultSprite;
    float delayTime = 0; // seconds; different for each picture, so that they don't all load at once
    Selected OnSelectionAction;
    RoutineHandle loading;
};

// The profile's tab where players change their name and picture.
class ProfileUpdatePanel : public Component {
public:
    void Created() override;
    void FirstFrame() override;
    void Activated() override;
    void Deactivated() override;
    void OnUpdateProfileBtnClick();
    void Describe(Fields& fields) override;

private:
    struct Changes {
        std::string nickname;               // without spaces at the start and end
        std::optional<OwnedUnitIDs> avatar; // the selected car; empty if none is selected
        bool isNameNew = false, isAvatarNew = false;
    };
    Changes FindChanges() const;
    bool isEdited() const;
    void ProfilePicSpawn();
    void FillCell(const InstanceHandle& cellHandle, const OwnedUnitIDs& unit, int index);
    void ReleaseCells();
    void OnPictureSelected(int index, SpriteAsset picture);
    void RemoveSpaces();
    void UpdateDoneButton();
    void SendChanges(const Changes& changes);
    void ApplyChanges(const Changes& changes);

    Ref<InputField> name_inputField;
    Ref<Label> name_errroTxt;
    Ref<Picture> editProfileDisplay; // the selected picture
    Ref<ScrollView> scrollRect;
    Ref<CustomButton> profileEditDone;
    Asset<Sprite> defaultSprite;
    AssetReference assetReferenceToInstantiate; // the template of a ProfileItemToggle
    Ref<SceneObject> profileTransParent;
    std::vector<InstanceHandle> profliePicList; // the pictures to choose from
    Ref<ToggleGroup> toggleGrp;
    int lastSelectedProfilePic = -1; // index of the selected car in ProfileController::owned_UnitIds
    Ref<ProfileController> profileController;
};

} // namespace zento
