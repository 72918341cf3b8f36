#pragma once
#include "game/core/content/AddressableManager.h"
#include "game/core/ui/Screen_Base_Anim.h"
#include "game/online/records/ProfileRecords.h"

#include <optional>

namespace zento {

class CustomButton;

// What the player has reached, with tabs for name and picture, the season's leagues, and the races that were driven.
// It also fetches the profile for others, whether it is shown or not.
class ProfileController : public Screen_Base_Anim {
public:
    // As of the latest reply.
    std::vector<OwnedUnitIDs> owned_UnitIds; // cars that can be the player's picture
    Stats stats;
    Owned owned;
    CLeague c_league;
    std::optional<Season> season;

    void ProfileDetailsAPI();
    void RefreshInBackground();
    void RefreshIfOutdated(); // quietly, when the player did not wait for the latest request
    void OpenProfileEditScreen(int index);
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
    enum Tab { Overview = 0, Edit = 1, Leagues = 2, History = 3 };
    void OpenTab(Tab tab);
    void OnReply(const Value& reply);
    void ShowHeader();
    void ShowVerification();
    void ShowLeague();
    void PlaceRank(float degrees, float glow);
    void PlayerProfileScreen_UIUpdate();
    void ShowSeasonEnd();
    void StopSeasonCountdown();

    RoutineHandle request;
    bool isOutdated = false; // the latest request has had no answer
    std::string o_unit;
    int batch_id = 0;     // the badge's number, from 1
    std::string timerKey; // of the season's countdown; empty: none runs
    int selectedProfileIndex = Overview;
    AssetHandle<Sprite> leaguePicOP;
    Sequence rank_Sq; // the emblem turns in
    Tween rankPulse;

    Asset<Sprite> defaultSprite, defaultSpriteLeague;
    std::vector<Asset<Sprite>> rankGlow_Sprite; // of four leagues each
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
