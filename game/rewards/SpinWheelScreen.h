#pragma once
#include "game/core/coins/CoinTypes.h"
#include "game/core/ui/Screen_Base_Anim.h"
#include "game/online/records/RewardRecords.h"
#include "game/rewards/SpinVictory_container.h"

#include <map>

namespace engine {
class ContentOperation;
}

namespace zento {

class ArrowSound;
class CustomToggle;

// The wheel of fortune. The backend decides what the player wins before the wheel turns. This screen stops the wheel at that slot, reports the spin,
// and then shows the reward.
class SpinWheelScreen : public Screen_Base_Anim {
public:
    bool isSpinning() const { return _isSpinning; } // true from the press on the button until the reward has been shown

    void Show() override;
    void ShowAgain(ScreenName prevScreen) override;
    void Hide(Action OnAnimComplete = {}) override;
    void DeviceBack() override;
    void FirstFrame() override;
    void LateFrame() override;
    void Destroyed() override;
    void Describe(Fields& fields) override;

    void Spin();
    void SwitchSpinWheelType(bool isOn); // called when the tab above the wheel is switched on or off
    void OnClickAdsBtnAction();
    void OnClick_RefreshBtn();
    void OnBlockerClick(); // says that there are no spins left today

private:
    using PicturesByKey = std::map<std::string, SpriteAsset>;

    // ---- the wheel's data and pictures (SpinWheelScreen.cpp) ----
    void SpinWheelApi();
    void OnWheelDataReceived(const Value& reply);
    void ResetSpinWheel();
    void SpinDataAssign();
    void UpdateButtons();
    void ProductImageUpdate(const std::string& url, size_t slot);
    void FetchSpinWheelPic();
    void OnWheelPicturesLoaded(bool isSuccess, const PicturesByKey& pictures, const std::vector<ContentOperation>& handles);
    void ShowWheelPictures(const PicturesByKey& pictures);
    void ReleaseWheelPictures();
    void SetTimer();
    void OfferRefresh();
    void ClaimExtraSpin(const std::string& requestId);

    // ---- a spin (SpinWheelTurning.cpp) ----
    void ResetSpin();
    void SetSpinsLeft(int count);
    void OnWheelStopped();
    void VictoryParticleAnimation();
    void PlayGlowAnimation(Action onComplete);
    void Celebrate(Action onComplete);
    bool HasWonFreeSpin() const;
    void SpinCallBackApi();
    void ShowReward(const Value& reply);
    void CoinAnimation(CoinTypes kind, float reward);
    void UnlockScreen();
    void EnableCloseButtonAfterAnimComplete();

    SpinWheelData freeSpinData;
    int spinCountLeft = 0;
    bool _isSpinning = false;               // see isSpinning()
    bool isSpin = false;                    // true while the wheel turns
    float pieceAngle = 0;                   // degrees from one slot to the next
    float halfPieceAngleWithPaddings = 0;   // maximum distance in degrees from a slot's centre to where the wheel stops
    std::string spinRequestId;              // stays the same if the spin is reported again, so that the player is rewarded only once
    std::vector<std::string> spinWheelKeys; // content keys of the pictures of the wheel, the pointer, the stand and the centre
    std::vector<ContentOperation> handler;  // keep these pictures loaded
    std::vector<Vector3> uprightAngles;     // the world rotation of each slot's picture; it stays the same while the wheel turns
    Colour glowColour, highlightColour;     // the colours of glowLights and _highLighter when nothing has been won
    Sequence glow;
    Celebration celebration;
    RoutineHandle celebrationTimeout;

    // ---- set in the template ----
    int spinDuration = 10; // seconds; must be a multiple of 5, or the wheel stops at the wrong slot
    Ref<UiRect> wheelCircle;
    std::vector<Ref<UiRect>> spinwheelSlots_Rect;
    std::vector<Ref<Picture>> spinwheelSlots_Img;
    std::vector<Ref<Picture>> glowLights;
    std::vector<Ref<Picture>> _highLighter; // one for each slot
    Ref<ArrowSound> arrow;
    Ref<Picture> spinWheelMainImg, spinWheelStand, spinWheelArrow, centreLogo;
    Asset<Sprite> defaultSprite;
    Ref<ToggleGroup> tglGroup;
    Ref<CustomToggle> freeSpinTgl;
    Ref<SceneObject> spinWheelPanel_GO, spinBtnGO, spinAd_BtnGO, spinWheelBlocker_GO, blockerBg, closeButton, refreshBtn_GO;
    Ref<UiRect> refreshBtn_Rect;
    Ref<Picture> infoTost;
    Ref<Label> infoTostText, spinNotAvailableText, spinLeftText, nextSpinTimeFree;
    Ref<UiRect> coinPos;                      // where won coins start
    Ref<UiRect> zcTarget, qpTarget, liTarget; // the balances that won coins fly to
    Asset<Template> spinVictory_Par;
};

} // namespace zento
