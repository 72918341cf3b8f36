/*
 * Holds the state of a screen that lists the racers' results in rows, shows what the local player
 * has gained and offers blueprint cards to turn over. The result data is kept in _AllData, and
 * myListIndex marks the local player's entry there. Three flags record which stages are still to
 * come, and ShowProgress takes them one after another. The filling side and the animated side are
 * split over two source files but share all these members, so a flag or index changed in one is
 * felt in the other.
 */
#pragma once
#include "engine/time/Tween.h"
#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "engine/ui/Selectable.h"
#include "game/core/ui/CustomButtonNormal.h"
#include "game/core/ui/Screen_Base.h"
#include "game/multiplayer/RaceRecords.h"
#include "game/race/RaceResultVictory_container.h"

namespace zento {

// The result of a race against others: the places, what the player and the car have gained, and the way on.
class RaceResultScreen : public Screen_Base {
public:
    // Bundles the references of one racer's row, which the methods that take a row number work on.
    struct ResultScreen_Player { // a row
        Ref<SceneObject> row;
        Ref<Label> _playerRankText, _playerNameText, _playerScoreText, _finishTimeText, _mostDrifterText, _perfectTurnerText, _perfectRacerText;
        Ref<Button> reportButton;
        Ref<SceneObject> highlight;
        Ref<Picture> leagueIcon, ownCarBadge;
        void Describe(Fields& fields);
    };
    struct LuckRewardSlot {
        Ref<Picture> image;
        Ref<Label> text;
        // Each member goes in beside its name, so a new Ref needs its own pair here or it stays
        // undescribed.
        void Describe(Fields& fields) { fields("image", image)("text", text); }
    };
    struct BluePrintCard {
        Ref<UiRect> card;
        Ref<SceneObject> back, reward; // its two sides
        Ref<Picture> image;
        Ref<Label> title;
        void Describe(Fields& fields) { fields("card", card)("back", back)("reward", reward)("image", image)("title", title); }
    };

    std::string raceId;

    void ShowProgress(); // the next of: risen league, risen level, result
    void OnPlayerInfoButtonClick(int row);
    void OnClickBluePrintCard(int index);
    void OnClickContinueBtn();                        // of the blueprint cards
    void GetToken(int row, std::string& token) const; // for a report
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
    // The default is an empty Action, so a caller with nothing to do afterwards can leave it out,
    // and it has to be tested before it is called.
    void Hide(Action OnAnimComplete = {}) override;
    // The empty override swallows the device's back button, so the way on leads through the
    // screen's own buttons.
    void DeviceBack() override {}
    void Describe(Fields& fields) override;
    void Created() override;
    void Destroyed() override;

private:
    // RaceResultScreen.cpp
    void FillRow(ResultScreen_Player& slot, const ResultEachPlayerData& data, int row);
    void FillOwnRow(ResultScreen_Player& slot, const ResultEachPlayerData& data);
    void FillPlayer(const ResultEachPlayerData& data);
    void FillCar(const ResultEachPlayerData& data);
    void FillLuckRewards(const ResultEachPlayerData& data);
    void LoadLeagueIcon(Picture* picture, int league);
    // Gives a pointer where the Fill methods take references, so that having no entry can be told
    // by null; myListIndex starts out without one.
    const ResultEachPlayerData* Own() const;
    void Leave(ScreenName target, const char* reported);
    void LogResult(const std::string& value) const;

    // RaceResultPresentation.cpp
    void ShowResult();
    // A coroutine, so members that it reads after a wait can have changed since it started.
    Routine Present();
    void RaceResultResetAnim();
    void RaceResultScreenAnimation();
    void RaceResultValuesUpdateAnimation();
    void ShowLeague(const ResultEachPlayerData& data);
    void CountXp(const ResultEachPlayerData& data);
    void CountXpStep(int from, int gained, int minimum, int maximum, int gainedBefore, Action then);
    void RaiseLevel(const ResultEachPlayerData& data, int carry);
    void DealBluePrintCards(const std::vector<BPCardsResultData>& cards);
    Sequence OpenBluePrints(bool isOpen);
    void GlowBorders();
    void SlideCardsIn(const std::vector<BPCardsResultData>& cards);
    void StartVictory();
    void EndVictory();
    void StopAnimations();

    // Entries are held by value: a pointer or reference to one goes stale when the list is
    // replaced or grows.
    std::vector<ResultEachPlayerData> _AllData;
    // Test for -1 before indexing, because converted to size_t it becomes a huge number.
    int myListIndex = -1; // the local player's row
    int myRank = 0;       // 0: none
    int totalScore = 0;
    int lb_Event_id = 0;
    // With these defaults only the presentation is pending, so a risen league or level has to be
    // flagged before its stage can be shown.
    bool showsLeague = false, showsLevel = false, showsPresentation = true; // still to come
    std::string leagueName;                                                 // of the one the player is in now
    // Keeps hold of the running sequences, so that they can still be reached when they have to
    // stop early.
    std::vector<Sequence> animations;

    std::vector<ResultScreen_Player> rows;
    Ref<Label> finishHeader, placeText, scoreText, modeTitle;
    Ref<UiRect> placeGroup, leftFlag, rightFlag, bottomBar;
    std::vector<Ref<Picture>> headerFills;

    Ref<Label> xpText, xpGainText, lowerXpText, upperXpText, levelText, rrText, rrGainText;
    Ref<Picture> levelBar, levelGlow, leagueImage, leagueGlow;
    std::vector<Colour> leagueGlowColours; // for every four leagues
    Ref<Label> zcText, zcGainText, qpText, qpGainText;
    std::vector<LuckRewardSlot> luckRewards;
    std::vector<Asset<Sprite>> luckRewardSprites;
    Ref<SceneObject> noLuckReward;

    Ref<Label> carLevelText, carMinimumText, carMaximumText, carXpText, carGainText, bodyText, tyreText, chargeText;
    Ref<Picture> carXpBar, bodyBar, tyreBar, carIcon;
    Ref<SceneObject> carXpPanel, carMaximumReached, upgradeAvailable;

    Ref<SceneObject> leaderboardButton, garageButton, freeCoins;
    Ref<Label> freeCoinsText;

    bool isRewardsScreen = false; // the blueprint cards are open
    // Has to go back to 0 for each new deal, or cards of the previous one are counted too.
    int cardscollect_Count = 0;   // turned over
    Ref<SceneObject> bluePrintPanel;
    Ref<Label> bluePrintTitle, bluePrintPlace;
    Ref<UiRect> titleMask, contentMask; // open and close over it
    Ref<SceneObject> cupIcon;
    Ref<Picture> middleBorder, bigBorder;
    // Held apart from the animations list, so clearing that list does not touch it.
    Sequence borderLoop;
    std::vector<BluePrintCard> bluePrintCards;
    Ref<CustomButtonNormal> bluePrintContinue;
    Ref<SceneObject> bluePrintHint; // while a card is still to be turned
    // Its Play runs out by itself after the emitting and settling times, while Stop hides the
    // paper at once.
    Ref<RaceResultVictory_container> victory_GO;
};

} // namespace zento
