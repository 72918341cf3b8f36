#pragma once
#include "game/core/content/AddressableManager.h"
#include "game/core/ui/Screen_Base_Anim.h"
#include "game/online/records/ProfileRecords.h"

#include <optional>

namespace zento {

class CustomButton;

// The player's profile: an overview, a tab to edit the name and picture, and a tab with the leagues. This class also requests the profile from the
// backend for other screens, even while its own screen is closed.
class ProfileController : public Screen_Base_Anim {
public:
    // Parts of the player's profile, as the backend last sent them.
    std::vector<OwnedUnitIDs> owned_UnitIds; // the player's cars, whose pictures can be used as the profile picture
    Stats stats;
    Owned owned;
    CLeague c_league;
    std::optional<Season> season;

    void ProfileDetailsAPI();              // requests the profile while an overlay covers the screen
    void RefreshInBackground();            // requests the profile without interrupting the player
    void RefreshIfOutdated();              // does the same, but only if the latest request was never answered
    void OpenProfileEditScreen(int index); // opens any of the tabs, see the enum Tab
    void OnClick_VerifyButton();

    void Activated() override;
    void Deactivated() override;
    void Show() override;
    void ShowAgain(ScreenName prevScreen) override;
    void Hide(Action OnAnimComplete = {}) override;
    void DeviceBack() override;
    void Destroyed() override;
    void Describe(Fields& fields) override;

private:
    enum Tab { Overview = 0, Edit = 1, Leagues = 2, History = 3 }; // History opens a screen of its own
    void SelectTab(Tab tab);
    void OnProfileReceived(const Value& reply);
    void ReplaceHeldProfile(const Value& profileDetails);
    void ShowNameAndLevel();
    void LoadProfilePicture(const std::string& key);
    void ShowProfilePicture(const SpriteAsset& picture);
    void ShowVerificationState();
    void ShowLeague();
    void LoadEmblem();
    void StartEmblemPulse();
    void HideEmblem();
    void PlayerProfileScreen_UIUpdate();
    void ShowSeasonEnd();
    void StopSeasonCountdown();

    RoutineHandle request;
    bool isOutdated = false; // true until the latest request has been answered
    std::string o_unit;
    int batch_id = 0;     // number of the player's badge; the first one is 1
    std::string timerKey; // name of the countdown to the end of the season; empty if there is none
    int selectedProfileIndex = Overview;
    AssetHandle<Sprite> leaguePicOP;
    Sequence rank_Sq; // makes the league's emblem appear
    Tween emblemPulse;

    Asset<Sprite> defaultSprite, defaultSpriteLeague;
    std::vector<Asset<Sprite>> rankGlow_Sprite; // one for each league; the top league uses the second one, in red
    Ref<SceneObject> profileScreen, profileEditScreen, rankScreen, raceHistoryScreen;
    std::vector<Ref<CustomButton>> tabs;
    Ref<Label> popUpTitle, verify_Text, nickName, currentLevel, CurrentDisplayXP, minXpText;
    Ref<CustomButton> verifyCustomButton;
    Ref<Picture> profileDisplay, badgeIcon, rankImage, rankGlow_Image;
    Ref<UiRect> rankImage_Rect;
    Ref<Slider> xpLevelbar_Sliver;
    Ref<Label> totalRacesWonText, winningStreakText, winningRatioText, currentRRText, highestLeagueText, seasonEndsDurationText;
    Ref<Label> totalmapsOwnedText, totalCarsOwnedText, garageUnlockedText;
};

} // namespace zento
