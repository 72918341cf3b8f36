#pragma once
#include "engine/time/Routine.h"
#include "engine/ui/PointerEvents.h"
#include "game/core/content/AddressableManager.h"
#include "game/online/records/ProfileRecords.h"

#include <optional>

namespace zento {

class CustomButton;
class ProfileController;

// A car that can be the player's picture. It fetches its own, and tries again when that fails.
class ProfileItemToggle : public Component, public HoverListener {
public:
    using Selected = std::function<void(bool isOn, int index, SpriteAsset picture)>;

    void Init(SpriteAsset placeholder, const OwnedUnitIDs& unit, ToggleGroup* group, int index, Selected onSelected, float delay);
    void Clear();
    void OnPointerEnter(PointerEvent&) override;
    void OnPointerExit(PointerEvent&) override;
    void Deactivated() override;
    void Describe(Fields& fields) override;

private:
    bool IsCurrentAvatar() const;
    Routine FetchPicture();
    void ShowPicture(SpriteAsset picture);
    void OnToggled(bool isOn);

    Ref<Toggle> profileTg;
    Ref<Picture> profileImage, defaultImage;
    Colour hoverColor, defaultColor;
    int currentIndex = -1;
    OwnedUnitIDs unit;
    SpriteAsset currentSprite, defaultSprite;
    float delayTime = 0; // seconds; the pictures come one after the other
    Selected OnSelectionAction;
    RoutineHandle fetching;
};

// The tab of the profile in which players choose their name and picture. Only what differs is sent.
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
        std::string nickname;               // trimmed
        std::optional<OwnedUnitIDs> avatar; // that is selected
        bool isNameNew = false, isAvatarNew = false;
    };
    Changes FindChanges() const;
    bool isEdited() const;
    void ProfilePicSpawn();
    void ReleaseCells();
    void OnSelected(int index, SpriteAsset picture);
    void RemoveSpaces();
    void ShowDone();
    void Send(const Changes& changes);
    void OnUpdated(const Changes& changes);

    Ref<InputField> name_inputField;
    Ref<Label> name_errroTxt;
    Ref<Picture> editProfileDisplay;
    Ref<ScrollView> scrollRect;
    Ref<CustomButton> profileEditDone;
    Asset<Sprite> defaultSprite;
    AssetReference assetReferenceToInstantiate; // a ProfileItemToggle
    Ref<SceneObject> profileTransParent;
    std::vector<InstanceHandle> profliePicList;
    Ref<ToggleGroup> toggleGrp;
    int lastSelectedProfilePic = -1; // among the profile's cars
    Ref<ProfileController> profileController;
};

} // namespace zento
