#pragma once
#include "game/core/ui/Screen_Base_Anim.h"
#include "game/economy/CoinTypes.h"
#include "game/economy/SpinVictory_container.h"
#include "game/online/records/RewardRecords.h"

namespace engine {
class ContentOperation;
}

namespace zento {

class ArrowSound;
class CustomToggle;

// The wheel of fortune. The backend has chosen the slot before it turns; here it only stops there, reports, celebrates,
// and shows what was won.
class SpinWheelScreen : public Screen_Base_Anim {
public:
    bool isSpinning() const { return _isSpinning; } // until the reward is there

    void Show() override;
    void ShowAgain(ScreenName prevScreen) override;
    void Hide(Action OnAnimComplete = {}) override;
    void DeviceBack() override;
    void FirstFrame() override;
    void LateFrame() override;
    void Destroyed() override;
    void Describe(Fields& fields) override;

    void Spin();
    void SwitchSpinWheelType(bool isOn);
    void OnClickAdsBtnAction();
    void OnClick_RefreshBtn();
    void OnBlockerClick();

private:
    // ---- what the backend says ----
    void SpinWheelApi();
    void OnWheel(const Value& reply);
    void ResetSpinWheel();
    void SpinDataAssign();
    void ShowControls();
    void ProductImageUpdate(const std::string& url, size_t slot);
    void FetchSpinWheelPic();
    void ShowPictures(const std::map<std::string, SpriteAsset>& byKey);
    void ReleasePictures();
    void SetTimer();
    void OnReset();
    void ClaimExtraSpin(const std::string& requestId);

    // ---- a spin (SpinWheelTurning.cpp) ----
    void ResetSpin();
    void ShowSpinsLeft(int count);
    void OnStopped();
    void VictoryParticleAnimation();
    void GlowAnimation(Action then);
    void Celebrate(Action then);
    bool IsFreeSpinSlot() const;
    void SpinCallBackApi();
    void OnReward(const Value& reply);
    void CoinAnimation(CoinTypes kind, float reward);
    void Release(); // the player may touch and leave again
    void EnableCloseButtonAfterAnimComplete();

    SpinWheelData freeSpinData;
    int spinCountLeft = 0;
    bool _isSpinning = false;
    bool isSpin = false;                                  // the wheel turns
    float pieceAngle = 0, halfPieceAngleWithPaddings = 0; // degrees
    std::string spinRequestId;                            // the same until it is answered
    std::vector<std::string> spinWheelKeys;               // of the wheel's own pictures: wheel, pointer, stand, centre
    std::vector<ContentOperation> handler;
    std::vector<Vector3> uprightAngles; // of the slots' contents
    Colour glowColour, highlightColour;
    Sequence glow;
    Celebration celebration;
    RoutineHandle ending; // of the celebration

    // ---- authored; of the lists, one entry a slot ----
    int spinDuration = 10; // seconds
    Ref<UiRect> wheelCircle;
    std::vector<Ref<UiRect>> spinwheelSlots_Rect;
    std::vector<Ref<Picture>> spinwheelSlots_Img, glowLights, _highLighter;
    Ref<ArrowSound> arrow;
    Ref<Picture> spinWheelMainImg, spinWheelStand, spinWheelArrow, centreLogo;
    Asset<Sprite> defaultSprite;
    Ref<ToggleGroup> tglGroup;
    Ref<CustomToggle> freeSpinTgl;
    Ref<SceneObject> spinWheelPanel_GO, spinBtnGO, spinAd_BtnGO, spinWheelBlocker_GO, blockerBg, closeButton, refreshBtn_GO;
    Ref<UiRect> refreshBtn_Rect;
    Ref<Picture> infoTost;
    Ref<Label> infoTostText, spinNotAvailableText, spinLeftText, nextSpinTimeFree;
    Ref<UiRect> coinPos, zcTarget, qpTarget, liTarget;
    Asset<Template> spinVictory_Par;
};

} // namespace zento
