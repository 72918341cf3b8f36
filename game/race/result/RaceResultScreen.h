#pragma once
#include "engine/time/Tween.h"
#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "engine/ui/Selectable.h"
#include "game/core/ui/CustomButtonNormal.h"
#include "game/core/ui/Screen_Base.h"
#include "game/multiplayer/RaceRecords.h"
#include "game/race/result/RaceResultVictory_container.h"

namespace zento {

struct OpponentProfileInfo;

// The result of a multiplayer race: the ranking, and the rewards for the player and the car. If the race has ended while the game was closed,
// the screen opens in the menus.
class RaceResultScreen : public Screen_Base {
public:
    // The widgets of one racer's row.
    struct ResultScreen_Player {
        Ref<SceneObject> row;
        Ref<Label> _playerRankText, _playerNameText, _playerScoreText, _finishTimeText, _mostDrifterText, _perfectTurnerText, _perfectRacerText;
        Ref<Button> reportButton; // opens the racer's profile, from which the player can report the racer
        Ref<SceneObject> highlight;
        Ref<Picture> leagueIcon, ownCarBadge;
        void Describe(Fields& fields);
    };
    struct LuckRewardSlot {
        Ref<Picture> image;
        Ref<Label> text;
        void Describe(Fields& fields) { fields("image", image)("text", text); }
    };
    struct BluePrintCard {
        Ref<UiRect> card;
        Ref<SceneObject> back, reward; // the two sides of the card
        Ref<Picture> image;
        Ref<Label> title;
        void Describe(Fields& fields) { fields("card", card)("back", back)("reward", reward)("image", image)("title", title); }
    };

    std::string raceId;

    // Shows the next part of the result that is due: the popup for a new league, the popup for a new level, or the result itself.
    void ShowProgress();
    void OnPlayerInfoButtonClick(int row); // opens the profile of the racer in this row
    void OnClickBluePrintCard(int index);
    void OnClickContinueBtn();                        // closes the blueprint cards
    void GetToken(int row, std::string& token) const; // returns the token that identifies the racer in a report
    void SetAsReported(int row);
    void UpdateConnectionStatus(int row, FriendConnectionStatus status);
    void UpdateBlockedStatus(int row, int isBlocked);
    void OnClick_Continue();
    void OnClick_Garage();
    void OnClick_Home();
    void OnClick_Leaderboard();
    void OnClick_FreeCoins();

    void OnReceiveMessage(const Parameters& message) override;
    void Show() override;
    void ShowAgain(ScreenName prevScreen) override;
    void Hide(Action OnAnimComplete = {}) override;
    void DeviceBack() override {}
    void Describe(Fields& fields) override;
    void Created() override;
    void Destroyed() override;

private:
    // ---- RaceResultScreen.cpp ----
    void FillRow(ResultScreen_Player& widgets, const ResultEachPlayerData& data, int row);
    void MarkOwnRow(ResultScreen_Player& widgets);
    void StoreOwnProgress(const ResultEachPlayerData& data);
    void ShowOwnRankAndScore(const ResultEachPlayerData& data);
    static void CountWin(); // adds a win to the number that is saved on the device
    void FillPlayerPanel(const ResultEachPlayerData& data);
    void FillCarPanel(const ResultEachPlayerData& data);
    void LoadCarPicture(const ResultEachPlayerData& data);
    void ShowUpgradeButton(bool isShown);
    void FillLuckRewards(const ResultEachPlayerData& data);
    static void LoadLeagueIcon(Picture* picture, int league);
    const ResultEachPlayerData* OwnResult() const; // returns null if the local player isn't in the result
    void OnOpponentProfileReceived(OpponentProfileInfo info, const OpponentProfileInfo& profile);
    void OnExitButtonClicked(const char* loggedValue);
    void OfferSignIn();
    void OpenSignInPopup();

    // ---- RaceResultPresentation.cpp ----
    void ShowResult();
    Routine PlayPresentation();
    void RaceResultResetAnim();             // sets the state from which the animations start
    void RaceResultScreenAnimation();       // shows the rows one by one
    void RaceResultValuesUpdateAnimation(); // shows the player's rank and the buttons
    void AnimateLeague(const ResultEachPlayerData& data);
    Colour LeagueGlowColour(int league) const;

    // A part of the XP that the player has gained. It ends at the latest when the player reaches the next level.
    struct XpStep {
        int startXp = 0, gainedXp = 0;
        int levelStart = 0, levelEnd = 0; // XP at which the level begins and ends
        int gainedBefore = 0;             // XP gained in earlier steps
    };
    void AnimateXp(const ResultEachPlayerData& data);
    void AnimateXpStep(const XpStep& step, Action onComplete);
    void AnimateLevelUp(const ResultEachPlayerData& data, int xpInNewLevel);
    void AnimateRankRating(const ResultEachPlayerData& data);
    void AnimateScore();

    void OpenBluePrintPanel(const std::vector<BPCardsResultData>& cards);
    Sequence AnimateBluePrintWidth(float width);
    void SlideCardsIn(const std::vector<BPCardsResultData>& cards);
    void FillCard(const BluePrintCard& card, const BPCardsResultData& data);
    void AnimateBluePrintBorders();
    void StartConfetti();
    void StopConfetti();
    void StopAnimations();

    std::vector<ResultEachPlayerData> _AllData; // the result of each row
    int myListIndex = -1;                       // the local player's row; -1: not in the result
    int myRank = 0;                             // from 1; 0: no rank
    int totalScore = 0;
    int lb_Event_id = 0;    // id of the race's event, for the leaderboard
    std::string leagueName; // the player's league after the race
    bool isLeaguePopupDue = false, isLevelPopupDue = false, isPresentationDue = true;
    std::vector<Sequence> animations; // all started animations; they are stopped when the screen is destroyed

    std::vector<Ref<SceneObject>> pageParts; // everything on the page except the background; hidden until the presentation begins

    // ---- the ranking and the header ----
    std::vector<ResultScreen_Player> rows;
    Ref<Label> finishHeader; // above the finish times
    Ref<Label> placeText, scoreText, modeTitle;
    Ref<UiRect> placeGroup, leftFlag, rightFlag, bottomBar;
    std::vector<Ref<Picture>> headerFills; // lines that grow at the beginning

    // ---- the player's progress ----
    Ref<Label> xpText, xpGainText, levelText;
    Ref<Label> lowerXpText, upperXpText; // XP at which the level begins and ends
    Ref<Label> rrText, rrGainText;       // rank rating
    Ref<Picture> levelBar, levelGlow, leagueImage, leagueGlow;
    std::vector<Colour> leagueGlowColours; // each colour is for four leagues
    Ref<Label> zcText, zcGainText, qpText, qpGainText;
    std::vector<LuckRewardSlot> luckRewards;
    std::vector<Asset<Sprite>> luckRewardSprites;
    Ref<SceneObject> noLuckReward;

    // ---- the car's progress ----
    Ref<Label> carLevelText, carMinimumText, carMaximumText, carXpText, carGainText, bodyText, tyreText, chargeText;
    Ref<Picture> carXpBar, bodyBar, tyreBar, carIcon;
    Ref<SceneObject> carXpPanel, upgradeAvailable;
    Ref<SceneObject> carMaximumReached; // shown instead of carXpPanel if the car has the highest level

    Ref<SceneObject> leaderboardButton, freeCoins;
    Ref<Label> freeCoinsText;

    // ---- the panel with the blueprint cards that the player has won ----
    bool isRewardsScreen = false; // true while the panel is open
    int cardscollect_Count = 0;   // cards that the player has turned over
    Ref<SceneObject> bluePrintPanel;
    Ref<Label> bluePrintTitle, bluePrintPlace;
    Ref<UiRect> titleMask, contentMask; // their width grows when the panel opens
    Ref<SceneObject> cupIcon;
    Ref<Picture> middleBorder, bigBorder;
    Sequence borderLoop;
    std::vector<BluePrintCard> bluePrintCards;
    Ref<CustomButtonNormal> bluePrintContinue; // disabled until all cards are turned over
    Ref<SceneObject> bluePrintHint;            // tells the player to turn over the cards

    Ref<RaceResultVictory_container> victory_GO; // confetti for the winner
};

} // namespace zento
