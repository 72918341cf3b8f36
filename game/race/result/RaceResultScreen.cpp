/*
 * Fills the result page of a race from a received message and controls what opens before, over and
 * after it. OnReceiveMessage stores the results in _AllData, finds the player's own entry and
 * writes the old and new league and XP limits to GameDataManager. Show relies on those values to
 * decide which popups are due, so the message has to come first. ShowProgress then takes one due
 * step per call, and ShowAgain calls it again when a popup closes, until ShowResult starts the
 * animations. The buttons for leaving act differently in the race scene and in the menus, where
 * the page can also be open.
 */
#include "game/race/result/RaceResultScreen.h"

#include "engine/data/Preferences.h"
#include "engine/math/Scalar.h"
#include "engine/ui/UiTweens.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/ManageScenes.h"
#include "game/core/TypedText.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/content/AddressableManager.h"
#include "game/core/ui/LayoutParts.h"
#include "game/core/ui/PopupManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/menus/MainScreen.h"
#include "game/multiplayer/MySocketManager.h"
#include "game/online/account/VerifyAccount.h"
#include "game/online/rest/NetworkManager.h"
#include "game/race/hud/RaceClock.h"
#include "game/shop/AdsManager.h"
#include "game/shop/FreeCoins.h"
#include "game/social/Opponent_playerInfo.h"

namespace zento {

// The constructor of this static object does the registration, so no function here has to call it.
static const RegisterComponent<RaceResultScreen> raceResultScreen("RaceResultScreen");

// The keys are plain strings. Renaming a member doesn't rename its key, so whatever refers to the
// key has to be changed along with it.
void RaceResultScreen::ResultScreen_Player::Describe(Fields& fields) {
    fields("row", row)("_playerRankText", _playerRankText)("_playerNameText", _playerNameText)("_playerScoreText", _playerScoreText);
    fields("_finishTimeText", _finishTimeText)("_mostDrifterText", _mostDrifterText)("_perfectTurnerText", _perfectTurnerText);
    fields("_perfectRacerText", _perfectRacerText)("reportButton", reportButton)("highlight", highlight)("leagueIcon", leagueIcon)("ownCarBadge", ownCarBadge);
}

// The base class describes its own fields first. The operations at the end make the click handlers
// available by name.
void RaceResultScreen::Describe(Fields& fields) {
    Screen_Base::Describe(fields);
    fields("rows", rows)("finishHeader", finishHeader)("placeText", placeText)("scoreText", scoreText)("modeTitle", modeTitle);
    fields("placeGroup", placeGroup)("leftFlag", leftFlag)("rightFlag", rightFlag)("bottomBar", bottomBar)("headerFills", headerFills);
    fields("xpText", xpText)("xpGainText", xpGainText)("lowerXpText", lowerXpText)("upperXpText", upperXpText)("levelText", levelText);
    fields("rrText", rrText)("rrGainText", rrGainText)("levelBar", levelBar)("levelGlow", levelGlow)("leagueImage", leagueImage)("leagueGlow", leagueGlow);
    fields("leagueGlowColours", leagueGlowColours)("zcText", zcText)("zcGainText", zcGainText)("qpText", qpText)("qpGainText", qpGainText);
    fields("luckRewards", luckRewards)("luckRewardSprites", luckRewardSprites)("noLuckReward", noLuckReward);
    fields("carLevelText", carLevelText)("carMinimumText", carMinimumText)("carMaximumText", carMaximumText)("carXpText", carXpText);
    fields("carGainText", carGainText)("bodyText", bodyText)("tyreText", tyreText)("chargeText", chargeText)("carXpBar", carXpBar);
    fields("bodyBar", bodyBar)("tyreBar", tyreBar)("carIcon", carIcon)("carXpPanel", carXpPanel)("carMaximumReached", carMaximumReached);
    fields("upgradeAvailable", upgradeAvailable)("leaderboardButton", leaderboardButton)("pageParts", pageParts);
    fields("freeCoins", freeCoins)("freeCoinsText", freeCoinsText)("bluePrintPanel", bluePrintPanel)("bluePrintTitle", bluePrintTitle);
    fields("bluePrintPlace", bluePrintPlace)("bluePrintCards", bluePrintCards)("bluePrintContinue", bluePrintContinue)("bluePrintHint", bluePrintHint);
    fields("victory_GO", victory_GO)("titleMask", titleMask)("contentMask", contentMask)("cupIcon", cupIcon);
    fields("middleBorder", middleBorder)("bigBorder", bigBorder);
    // Shortens the registration of handlers without parameters. The last two handlers take an int,
    // so they don't fit this signature and are registered directly.
    const auto operation = [&](const char* name, void (RaceResultScreen::*call)()) { fields.Operation(name, call, this); };
    operation("OnClick_Continue", &RaceResultScreen::OnClick_Continue);
    operation("OnClick_Garage", &RaceResultScreen::OnClick_Garage);
    operation("OnClick_Home", &RaceResultScreen::OnClick_Home);
    operation("OnClick_Leaderboard", &RaceResultScreen::OnClick_Leaderboard);
    operation("OnClick_FreeCoins", &RaceResultScreen::OnClick_FreeCoins);
    operation("OnClickContinueBtn", &RaceResultScreen::OnClickContinueBtn);
    fields.Operation("OnClickBluePrintCard", &RaceResultScreen::OnClickBluePrintCard, this);
    fields.Operation("OnPlayerInfoButtonClick", &RaceResultScreen::OnPlayerInfoButtonClick, this);
}

static bool IsInRaceScene() { return ManageScenes::CurrentScene == Scenes::Game_Play; }
static bool IsElimination() { return GameManager::_gameMode == GameMode::ELIMINATION; }

static void SetFill(const Ref<Picture>& bar, float amount) {
    if (bar) bar->SetFillAmount(amount);
}

// Returns where the value is between the minimum (0) and the maximum (1).
static float Fraction(int value, int minimum, int maximum) {
    // An empty or reversed range gives 0 and never reaches the division. Otherwise, 150 between
    // 100 and 300 gives 50 / 200 = 0.25, and 350 is clamped to 1.
    if (maximum <= minimum) return 0;
    return Clamp01(float(value - minimum) / float(maximum - minimum));
}

void RaceResultScreen::Created() {
    // In the menus the page is always a popup. In the race scene the value that is already set
    // stays. This happens before the base class runs, so that its Created finds the final value.
    showAsPopup = showAsPopup || !IsInRaceScene();
    Screen_Base::Created();
}

// The sequences hold callbacks that use this screen, so they must not outlive it.
void RaceResultScreen::Destroyed() { StopAnimations(); }

// ---- filling the widgets ----

const ResultEachPlayerData* RaceResultScreen::OwnResult() const { return myListIndex < 0 ? nullptr : &_AllData[size_t(myListIndex)]; }

// The sender passes the results, the event id and the race id in exactly this order. The rows are
// filled but stay hidden until the animation shows them.
void RaceResultScreen::OnReceiveMessage(const Parameters& message) {
    const FinalResultData result = ParameterAt<FinalResultData>(message, 0);
    lb_Event_id = ParameterAt<int>(message, 1);
    raceId = ParameterAt<std::string>(message, 2);
    _AllData = result.result;
    // -1 means that the player has no entry, and OwnResult then returns null. Resetting it first
    // keeps the index of an earlier message from pointing into the new list.
    myListIndex = -1;
    for (size_t i = 0; i < _AllData.size(); ++i)
        if (_AllData[i].jo == MySocketManager::instance->player_JoinOrder) myListIndex = int(i);

    const FreeCoinsReward& reward = GameDataManager::instance->mainMenuRewardsData.free_coinData; // empty if the main menu has no offer
    // The offer needs the permission in the result, a product and an ads manager. If one of them
    // is missing, the offer is hidden.
    const bool canOfferFreeCoins = result.show_ads == "Y" && !reward.product_id.empty() && AdsManager::instance;
    SetActive(freeCoins, canOfferFreeCoins);
    SetText(freeCoinsText, reward.value);
    if (IsElimination()) SetText(finishHeader, "RESULT");
    for (size_t i = 0; i < rows.size(); ++i) {
        SetActive(rows[i].row, false); // RaceResultScreenAnimation shows the rows one by one
        // A widget row without a result stays hidden and keeps its old texts.
        if (i >= _AllData.size()) continue;
        FillRow(rows[i], _AllData[i], int(i));
        const bool isOwnRow = int(i) == myListIndex;
        if (!isOwnRow) continue;
        MarkOwnRow(rows[i]);
        StoreOwnProgress(_AllData[i]);
        // Has to run before the check for a win, because it sets myRank.
        ShowOwnRankAndScore(_AllData[i]);
        if (myRank == 1) CountWin();
    }
    if (const ResultEachPlayerData* own = OwnResult()) {
        FillPlayerPanel(*own);
        FillCarPanel(*own);
        FillLuckRewards(*own);
    }
}

static std::string FinishText(const ResultEachPlayerData& data) {
    // A finish time of -1 or less means that the player hasn't finished. This is checked first, so
    // "-" also appears in an elimination race.
    const bool hasFinished = data.ft > -1;
    if (!hasFinished) return "-";
    if (!IsElimination()) return FinishTimeText(data.ft);
    return data.r == "1" ? "WINNER" : "ELIMINATED";
}

// Fills one row for any player. The row index is compared with myListIndex, so OnReceiveMessage
// has to set that before it calls this.
void RaceResultScreen::FillRow(ResultScreen_Player& widgets, const ResultEachPlayerData& data, int row) {
    SetText(widgets._playerRankText, data.r);
    // Names are chosen by players, while texts on this page may contain markup such as the size
    // tag in placeText. That is why the name goes through LiteralText.
    SetText(widgets._playerNameText, LiteralText(MySocketManager::instance->nameOfPlayer(data.jo, data.n)));
    SetText(widgets._playerScoreText, data.s);
    SetText(widgets._finishTimeText, FinishText(data));
    // Elimination races show "-" in place of the three scores for driving.
    const auto scoreText = [](int score) { return IsElimination() ? "-" : std::to_string(score); };
    SetText(widgets._mostDrifterText, scoreText(data.dp));
    SetText(widgets._perfectTurnerText, scoreText(data.np));
    SetText(widgets._perfectRacerText, scoreText(data.ap));
    LoadLeagueIcon(widgets.leagueIcon, data.cl);

    const auto& badges = GameManager::instance->badgeIcon_Sprite;
    // batch_id counts from 1, so id 3 takes the picture at index 2. An id outside the list hides
    // the badge instead of showing a wrong one.
    const bool hasBadge = data.batch_id >= 1 && data.batch_id <= int(badges.size());
    if (widgets.ownCarBadge) {
        widgets.ownCarBadge->object.SetActive(hasBadge);
        if (hasBadge) widgets.ownCarBadge->SetSprite(badges[size_t(data.batch_id - 1)].value);
    }

    const bool isOwn = row == myListIndex;
    // The button is hidden in the player's own row and also when the popup for profiles can't be
    // opened at the moment.
    const bool canOpenProfile = !isOwn && ScreensManager::instance->CanOpen(ScreenName::OpponentProfileInfoPopup);
    SetActive(widgets.highlight, isOwn);
    if (widgets.reportButton) widgets.reportButton->object.SetActive(canOpenProfile);
}

void RaceResultScreen::MarkOwnRow(ResultScreen_Player& widgets) {
    for (const auto& text : {widgets._playerRankText, widgets._playerNameText, widgets._playerScoreText, widgets._finishTimeText, widgets._mostDrifterText,
                             widgets._perfectTurnerText, widgets._perfectRacerText})
        if (text) text->SetColour(Colour::Black());
}

// Show compares the pairs of previous and current values that are stored here. A change of the
// league or of the XP limit leads to a popup.
void RaceResultScreen::StoreOwnProgress(const ResultEachPlayerData& data) {
    leagueName = data.ln;
    GameDataManager& player = *GameDataManager::instance;
    player.prev_League = data.pl;
    player.current_League = data.cl;
    player.prev_maxXP = data.pmxp;
    player.current_maxXP = data.mxp;
    player.current_level = data.l;
    if (const auto profile = player.profileDetails) { // the menus show these balances until the backend sends new ones
        profile->UpdatePlayerUt(float(data.zc));
        profile->UpdatePlayerQp(float(data.qp));
    }
}

static const char* OrdinalSuffix(int rank) {
    if (rank == 1) return "ST";
    if (rank == 2) return "ND";
    if (rank == 3) return "RD";
    return "TH";
}

// A rank of "3" gives myRank 3 and a small "RD" behind the number. A rank that isn't a whole
// number is shown as received, and myRank becomes 0, so it counts neither as a win nor for the
// confetti.
void RaceResultScreen::ShowOwnRankAndScore(const ResultEachPlayerData& data) {
    const std::optional<int> rank = ParseWholeNumber(data.r);
    myRank = rank.value_or(0);
    SetText(placeText, rank ? data.r + "<size=35>" + OrdinalSuffix(myRank) + "</size>" : data.r);
    // A score that can't be read counts as 0. The text then shows what was received, and
    // AnimateScore leaves it alone.
    totalScore = ParseWholeNumber(data.s).value_or(0);
    SetText(scoreText, totalScore > 0 ? "0" : data.s); // AnimateScore counts up from 0
}

// Called while a message is handled, so each message with rank 1 adds one win. Races outside
// multiplayer don't count.
void RaceResultScreen::CountWin() {
    GameManager& game = *GameManager::instance;
    if (!game.Is_Multiplayer) return;
    ++game.winCount;
    Preferences::SetInt("WinCount", game.winCount);
}

// The icon arrives later through a callback, which holds a Ref and checks it, because the picture
// may be gone by then. If loading fails, the old icon stays. League 5 is fetched as "League_5".
void RaceResultScreen::LoadLeagueIcon(Picture* picture, int league) {
    if (!picture || !AddressableManager::instance) return;
    const auto onLoaded = [picture = Ref(picture)](bool isLoaded, SpriteAsset icon) {
        if (isLoaded && picture) picture->SetSprite(std::move(icon));
    };
    AddressableManager::instance->FetchAsset<Sprite>("League_" + std::to_string(league), onLoaded);
}

// Shows the values from before the race. The presentation then counts up the XP and the rank rating.
void RaceResultScreen::FillPlayerPanel(const ResultEachPlayerData& data) {
    const auto textOf = [](int value, const char* unit) { return std::to_string(value) + unit; };
    // With 950 XP in a level from 800 to 1000, the bar starts at 150 / 200 = 0.75. Bar and glow
    // start equal, and AnimateXpStep then moves the glow ahead.
    const float levelProgress = Fraction(data.xp, data.pmixp, data.pmxp);
    SetText(xpText, textOf(data.xp, " XP"));
    SetText(lowerXpText, textOf(data.pmixp, " XP"));
    SetText(upperXpText, textOf(data.pmxp, " XP"));
    SetFill(levelBar, levelProgress);
    SetFill(levelGlow, levelProgress);
    SetText(levelText, "LEVEL " + std::to_string(data.l));
    SetText(rrText, textOf(data.rr, " RR"));
    SetText(zcGainText, "+" + std::to_string(data.e_zc));
    // Unlike XP and rating, both balances show their final value at once, with the gain beside it.
    SetText(zcText, textOf(data.zc, " ZC"));
    SetText(qpGainText, "+" + std::to_string(data.e_qp));
    SetText(qpText, textOf(data.qp, " QP"));
    // The league from before the race. AnimateLeague replaces it with the new one.
    LoadLeagueIcon(leagueImage, data.pl);
}

void RaceResultScreen::FillCarPanel(const ResultEachPlayerData& data) {
    LoadCarPicture(data);
    // 0 and 1 give "CARD", 2 and more give "CARDS".
    const auto cardsText = [](int count) { return std::to_string(count) + (count < 2 ? " CARD" : " CARDS"); };
    SetText(carLevelText, "LEVEL " + std::to_string(data.car_l));
    SetText(carMinimumText, cardsText(data.car_min_xp));
    SetText(carMaximumText, cardsText(data.car_max_xp));
    SetText(carXpText, cardsText(data.car_c_xp));
    SetText(carGainText, "(+" + cardsText(data.e_car_xp) + ")");
    SetText(bodyText, std::to_string(data.b_rp));
    SetText(tyreText, std::to_string(data.t_rp));
    SetText(chargeText, data.c_cr);
    SetFill(carXpBar, Fraction(data.car_c_xp, data.car_min_xp, data.car_max_xp));
    SetFill(bodyBar, Fraction(data.b_rp, 0, 100));
    SetFill(tyreBar, Fraction(data.t_rp, 0, 100));
    // The second condition excludes a car whose range is empty. With both limits at 0 and no
    // cards, the first condition alone would offer an upgrade.
    const bool canUpgrade = data.car_c_xp == data.car_max_xp && data.car_max_xp > data.car_min_xp;
    ShowUpgradeButton(canUpgrade);
}

// The address from the race takes precedence over the one in the result. If both are empty or the
// download fails, the present picture stays.
void RaceResultScreen::LoadCarPicture(const ResultEachPlayerData& data) {
    const std::string& urlFromRace = MySocketManager::instance->pic_url; // empty if the race has ended while the game was closed
    const std::string pictureUrl = urlFromRace.empty() ? data.pic_url : urlFromRace;
    if (pictureUrl.empty()) return;
    const auto onLoaded = [icon = carIcon](bool isLoaded, SpriteAsset sprite) {
        if (isLoaded && icon) icon->SetSprite(std::move(sprite));
    };
    GameManager::instance->GetSpriteFromServer(pictureUrl, onLoaded);
}

// The button and the text with the number of cards replace each other, so one of them is hidden
// whenever the other is shown.
void RaceResultScreen::ShowUpgradeButton(bool isShown) {
    SetActive(upgradeAvailable, isShown);
    if (carXpText) carXpText->object.SetActive(!isShown);
    if (!isShown || !upgradeAvailable) return;
    constexpr float pulseScale = 1.2f;
    constexpr float pulseStepTime = 0.5f; // seconds
    Transform& button = upgradeAvailable->transform;
    // The pulse has no end of its own. Because it is kept in animations, StopAnimations can end
    // it.
    Sequence& pulse = animations.emplace_back(TweenSequence(this));
    pulse.Append(TweenScale(button, pulseScale, pulseStepTime)).Append(TweenScale(button, 1, pulseStepTime)).Repeat(endless);
}

void RaceResultScreen::FillLuckRewards(const ResultEachPlayerData& data) {
    // A missing list is treated like an empty one: noLuckReward appears and the slots are hidden.
    const std::vector<LuckReward> rewards = data.lr.value_or(std::vector<LuckReward>());
    SetActive(noLuckReward, rewards.empty());
    for (size_t i = 0; i < luckRewards.size(); ++i) {
        const LuckRewardSlot& slot = luckRewards[i];
        const bool hasReward = i < rewards.size();
        if (slot.image) slot.image->object.SetActive(hasReward);
        if (slot.text) slot.text->object.SetActive(hasReward);
        if (!hasReward) continue;
        SetText(slot.text, rewards[i].value);
        // This index counts from 0, unlike batch_id and the index of the blueprint cards, which
        // count from 1. Outside the list, the slot keeps its picture and still shows the value.
        const int spriteIndex = rewards[i].img;
        const bool hasSprite = spriteIndex >= 0 && spriteIndex < int(luckRewardSprites.size());
        if (slot.image && hasSprite) slot.image->SetSprite(luckRewardSprites[size_t(spriteIndex)].value);
    }
}

// ---- opening and closing the screen ----

void RaceResultScreen::Show() {
    // Works out once which popups are due. They are only remembered here, and ShowProgress opens
    // them one after the other.
    GameManager::instance->ShowPing(false);
    Screen_Base::Show();
    const GameDataManager& player = *GameDataManager::instance;
    ScreensManager& screens = *ScreensManager::instance;
    // Only a rise counts, so moving down a league opens no popup. The popup must also be allowed
    // to open, or it isn't due at all.
    isLeaguePopupDue = player.prev_League < player.current_League && screens.CanOpen(ScreenName::PlayerRankUpgradeScreen);
    // A different XP limit is taken as the sign of a new level.
    isLevelPopupDue = player.prev_maxXP != player.current_maxXP && screens.CanOpen(ScreenName::PlayerLevelUpgradeScreen);
    if (isLevelPopupDue) screens.LoadScreen(ScreenName::PlayerLevelUpgradeScreen, {}); // loads while the popup for the league is open
    SetActive(leaderboardButton, GameManager::_gameMode == GameMode::TOURNAMENTS && screens.CanOpen(ScreenName::LeaderBoard));
    ShowProgress();
}

// Called when a popup that covered this screen has closed.
void RaceResultScreen::ShowAgain(ScreenName) {
    // Calls Show of the base class and not the one above, which would work out the due popups anew
    // and could open the same popup again.
    Screen_Base::Show();
    ShowProgress();
}

// With both popups due, the first call opens the league popup. Closing it leads here again and
// opens the level popup, and closing that one starts the presentation. Each flag is cleared before
// its step, so no step is repeated when the page is shown again, for example after a profile was
// closed.
void RaceResultScreen::ShowProgress() {
    if (isLeaguePopupDue) {
        isLeaguePopupDue = false;
        ScreensManager::instance->ShowScreen(ScreenName::PlayerRankUpgradeScreen, {leagueName});
    } else if (isLevelPopupDue) {
        isLevelPopupDue = false;
        ScreensManager::instance->ShowScreen(ScreenName::PlayerLevelUpgradeScreen);
    } else if (isPresentationDue) {
        isPresentationDue = false;
        ShowResult();
    }
}

// The confetti ends before the closing begins. The action belongs to the base class from here on.
void RaceResultScreen::Hide(Action OnAnimComplete) {
    StopConfetti();
    Screen_Base::Hide(std::move(OnAnimComplete));
}

// ---- profiles of the opponents ----

static OpponentProfileInfo ProfileFromResult(const ResultEachPlayerData& data, int row) {
    // Takes what the race result already knows. The connection status, the user id and the blocked
    // state are added in OnOpponentProfileReceived.
    OpponentProfileInfo info;
    info.name = MySocketManager::instance->nameOfPlayer(data.jo, data.n);
    info.pic_url = data.pi;
    info.a_car_type = data.a_car_type;
    info.ln = data.ln;
    info.l = data.l;
    info.w = data.w;
    info.wr = data.wr;
    info.is_rep = data.isreported;
    info.c_rep = 1; // can be reported
    info.is_nft = data.is_nft;
    info.batch_id = data.batch_id;
    // Keeps the link to the entry in _AllData. GetToken, SetAsReported and the update methods
    // below take such an index.
    info.result_ListIndex = row;
    return info;
}

// Shows the loading screen, asks the server for the rest of the profile and hides the loading
// screen on success and on failure.
void RaceResultScreen::OnPlayerInfoButtonClick(int row) {
    if (row < 0 || row >= int(_AllData.size())) return;
    const ResultEachPlayerData& data = _AllData[size_t(row)];
    ScreensManager::instance->ShowLoading(true);
    // The profile is built now and copied into the callback, so a change of _AllData during the
    // request doesn't affect it.
    const auto onProfile = WhileAlive(this, [this, info = ProfileFromResult(data, row)](bool isSuccess, const OpponentProfileInfo& profile) {
        ScreensManager::instance->HideLoading();
        // The page may have been closed while the request was running. Then no popup opens.
        if (isSuccess && isActive) OnOpponentProfileReceived(info, profile);
    });
    const auto onFailure = WhileAlive(this, [] { ScreensManager::instance->HideLoading(); });
    constexpr uint8_t noRetry = 0;
    MySocketManager::instance->Emit_ManageFriends_SingleEvent_ResponseData<OpponentProfileInfo>("view_details_report", onProfile, onFailure, noRetry, {data.t});
}

// info is passed by value, so it can be completed here and then copied into the callback, which
// may run after this method has returned.
void RaceResultScreen::OnOpponentProfileReceived(OpponentProfileInfo info, const OpponentProfileInfo& profile) {
    info.connection_status = profile.connection_status;
    info.user_id = profile.user_id;
    info.is_b = profile.is_b;
    info.is_rep |= profile.is_rep; // the player may have reported the opponent after an earlier race
    const auto showProfile = [info] {
        auto* popup = FindScreen<Opponent_playerInfo>(ScreenName::OpponentProfileInfoPopup);
        if (!popup) return;
        // The popup gets its data before it is shown, so it doesn't appear with the profile of
        // another player.
        popup->CacheProfileInfoDetails(info, nullptr);
        ScreensManager::instance->ShowScreen(ScreenName::OpponentProfileInfoPopup);
    };
    ScreensManager::instance->LoadScreen(ScreenName::OpponentProfileInfoPopup, showProfile);
}

// For an index outside the list, token keeps its value, so the caller should set it beforehand.
void RaceResultScreen::GetToken(int row, std::string& token) const {
    if (row >= 0 && row < int(_AllData.size())) token = _AllData[size_t(row)].t;
}
// ProfileFromResult reads this mark, so the profile counts as reported when it is opened again,
// whatever the server answers.
void RaceResultScreen::SetAsReported(int row) {
    if (row >= 0 && row < int(_AllData.size())) _AllData[size_t(row)].isreported = true;
}
void RaceResultScreen::UpdateConnectionStatus(int row, FriendConnectionStatus status) {
    if (row >= 0 && row < int(_AllData.size())) _AllData[size_t(row)].c_s = status;
}
void RaceResultScreen::UpdateBlockedStatus(int row, int isBlocked) {
    if (row >= 0 && row < int(_AllData.size())) _AllData[size_t(row)].is_b = isBlocked;
}

// ---- free coins ----

void RaceResultScreen::OnClick_FreeCoins() {
    // The callback hides the offer, so that it can't be taken a second time from this page.
    ShowFreeCoinsAd(*this, zcText, [this] { SetActive(freeCoins, false); });
}

// ---- leaving the screen ----

// Returns null if the analytics have no name for the mode.
static const char* AnalyticsName(GameMode mode) {
    switch (mode) {
    case GameMode::PRIVATERACE: return "private";
    case GameMode::TOURNAMENTS: return "tournament";
    case GameMode::QUICKRACE: return "quickrace";
    default: return nullptr;
    }
}

// Common first step of the buttons that leave the page. loggedValue names the button. Modes
// without a name in AnalyticsName leave no log entry.
void RaceResultScreen::OnExitButtonClicked(const char* loggedValue) {
    PlaySfx(SoundType::ButtonClick_Light);
    StopConfetti();
    const char* mode = AnalyticsName(GameManager::_gameMode);
    if (mode) GameManager::instance->FirebaseLogEvent("zen_game_result", mode, loggedValue);
}

// Leaves the race scene. `target` opens in the menus.
static void ExitRaceTo(ScreenName target) {
    // The target is stored before the exit starts, so that it is in place when the menus open.
    ScreensManager::deepLinkScreen = {target, {}};
    GameManager::instance->ExitFromGameScene();
}

// In the race scene, leaving the multiplayer session is all that happens here. In the menus, this
// page closes first, and then the selection of modes opens if it is allowed to.
void RaceResultScreen::OnClick_Continue() {
    OnExitButtonClicked("next_race");
    if (IsInRaceScene()) {
        MySocketManager::instance->ExitMultiplayer();
        return;
    }
    ScreensManager& screens = *ScreensManager::instance;
    screens.HideTopScreen(true);
    if (screens.CanOpen(ScreenName::GameModesSelectionScreen)) screens.ShowScreen(ScreenName::GameModesSelectionScreen);
}

void RaceResultScreen::OnClick_Garage() {
    OnExitButtonClicked("garage");
    if (IsInRaceScene()) {
        ExitRaceTo(ScreenName::Garage_CarSelection);
        return;
    }
    // In the menus no scene is left, so the sounds are stopped here. The screens above the main
    // menu close before the garage opens from it.
    if (AudioManager* audio = AudioManager::Instance()) audio->JustStopSounds();
    ScreensManager::instance->CloseScreensTill(ScreenName::MainMenu, false);
    if (auto* menu = FindScreen<MainScreen>(ScreenName::MainMenu)) menu->OpenGarage();
}

void RaceResultScreen::OnClick_Home() {
    OnExitButtonClicked("home");
    if (IsInRaceScene()) ExitRaceTo(ScreenName::MainMenu);
    else ScreensManager::instance->CloseScreensTill(ScreenName::MainMenu, false);
}

void RaceResultScreen::OnClick_Leaderboard() {
    PlaySfx(SoundType::ButtonClick_Light);
    GameManager& game = *GameManager::instance;
    // Guests have to sign in first. After that, OpenSignInPopup has this method called again, and
    // a player who is no longer a guest gets past this check.
    if (GameDataManager::instance->playerData->guestUser) {
        game.FirebaseLogEvent("zen_guest", "leaderboard", "race_result_clicked");
        OfferSignIn();
        return;
    }
    const GameMode mode = GameManager::_gameMode;
    // MYTOURNAMENTS is logged as a tournament here, while AnalyticsName has no name for it.
    const char* loggedMode = mode == GameMode::MYTOURNAMENTS ? "tournament" : AnalyticsName(mode);
    if (loggedMode) {
        game.FirebaseLogEvent("zen_game_result", loggedMode, "leaderboard");
        game.leaderBoardModeType = 1;
    }
    // The event id is copied and sent before the leaderboard is shown, so the screen knows its
    // event when it appears.
    const auto showLeaderboard = [eventId = lb_Event_id] {
        ScreensManager::instance->SendMessageToScreen(ScreenName::LeaderBoard, {eventId});
        ScreensManager::instance->ShowScreen(ScreenName::LeaderBoard);
    };
    ScreensManager::instance->LoadScreen(ScreenName::LeaderBoard, showLeaderboard);
}

// Only SIGN IN has an action of its own. It loads the popup for the account, and WhileAlive keeps
// OpenSignInPopup from running if this screen is gone by the time the loading ends.
void RaceResultScreen::OfferSignIn() {
    const auto signIn = [this] {
        GameManager::instance->FirebaseLogEvent("zen_guest", "leaderboard", "race_result_verify_account");
        ScreensManager::instance->LoadScreen(ScreenName::VerifyAccountPopUp, WhileAlive(this, [this] { OpenSignInPopup(); }));
    };
    const auto onBack = [] {}; // without this action, the back key would do the same as the second button, SIGN IN
    constexpr bool showCloseButton = false;
    PopupManager::instance->ShowPopup(this, "Leaderboard are only available to Registered Users. Sign In to Continue.", "INFO", "OK", "SIGN IN",
                                      showCloseButton, {}, signIn, onBack);
}

// The action for success is set before the popup is shown. It leads back to the leaderboard that
// the player wanted, provided that this screen still exists.
void RaceResultScreen::OpenSignInPopup() {
    auto* popup = FindScreen<VerifyAccount>(ScreenName::VerifyAccountPopUp);
    if (popup) popup->AssignRegisterSuccessAction(WhileAlive(this, [this] { OnClick_Leaderboard(); }));
    ScreensManager::instance->ShowScreen(ScreenName::VerifyAccountPopUp);
}

} // namespace zento
