/*
 * Fills the result screen from one message and then shows it in steps. OnReceiveMessage stores the
 * results, finds the player's own entry by join order and writes the texts, bars and icons; along
 * with that it puts league, XP limit and level into GameDataManager. Show compares those values
 * and therefore has to come after it. ShowProgress then goes through the league screen, the level
 * screen and the presentation, one per call. The exit buttons differ by scene: within the race
 * they end it, elsewhere they close or open screens.
 */
#include "game/race/RaceResultScreen.h"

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
#include "game/economy/AdsManager.h"
#include "game/economy/FreeCoins.h"
#include "game/menus/MainScreen.h"
#include "game/multiplayer/MySocketManager.h"
#include "game/online/account/VerifyAccount.h"
#include "game/online/rest/NetworkManager.h"
#include "game/race/RaceClock.h"
#include "game/social/Opponent_playerInfo.h"

namespace zento {

static const RegisterComponent<RaceResultScreen> raceResultScreen("RaceResultScreen");

void RaceResultScreen::ResultScreen_Player::Describe(Fields& fields) {
    fields("row", row)("_playerRankText", _playerRankText)("_playerNameText", _playerNameText)("_playerScoreText", _playerScoreText);
    fields("_finishTimeText", _finishTimeText)("_mostDrifterText", _mostDrifterText)("_perfectTurnerText", _perfectTurnerText);
    fields("_perfectRacerText", _perfectRacerText)("reportButton", reportButton)("highlight", highlight)("leagueIcon", leagueIcon)("ownCarBadge", ownCarBadge);
}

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
    fields("upgradeAvailable", upgradeAvailable)("leaderboardButton", leaderboardButton)("garageButton", garageButton);
    fields("freeCoins", freeCoins)("freeCoinsText", freeCoinsText)("bluePrintPanel", bluePrintPanel)("bluePrintTitle", bluePrintTitle);
    fields("bluePrintPlace", bluePrintPlace)("bluePrintCards", bluePrintCards)("bluePrintContinue", bluePrintContinue)("bluePrintHint", bluePrintHint);
    fields("victory_GO", victory_GO)("titleMask", titleMask)("contentMask", contentMask)("cupIcon", cupIcon);
    fields("middleBorder", middleBorder)("bigBorder", bigBorder);
    // Serves the handlers without an argument. The two that take a card or row index are
    // registered directly, as they do not fit this pointer type.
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

// The result can also be shown in another scene, where leaving means closing screens and not
// ending the race scene.
static bool IsInRace() { return ManageScenes::CurrentScene == Scenes::Game_Play; }
static bool IsElimination() { return GameManager::_gameMode == GameMode::ELIMINATION; }
static void SetFill(const Ref<Picture>& bar, float amount) {
    if (bar) bar->SetFillAmount(amount);
}
// Share(950, 500, 1000) is 0.9. Values outside the range are clamped to 0 or 1, and an empty range
// gives 0 where the division would fail.
static float Share(int value, int minimum, int maximum) { return maximum > minimum ? Clamp01(float(value - minimum) / float(maximum - minimum)) : 0; }

void RaceResultScreen::Created() {
    showAsPopup = showAsPopup || !IsInRace();
    Screen_Base::Created();
}

void RaceResultScreen::Destroyed() { StopAnimations(); }

// ---- filling it ----

const ResultEachPlayerData* RaceResultScreen::Own() const { return myListIndex < 0 ? nullptr : &_AllData[size_t(myListIndex)]; }

// Expects the result, the event id and the race id in this order. Running it again replaces the
// stored results, so pointers from Own() must not be kept across messages.
void RaceResultScreen::OnReceiveMessage(const Parameters& message) {
    const FinalResultData result = ParameterAt<FinalResultData>(message, 0);
    lb_Event_id = ParameterAt<int>(message, 1);
    raceId = ParameterAt<std::string>(message, 2);
    _AllData = result.result;
    // Stays -1 when no entry has the player's join order; Own() then returns null and the player,
    // car and luck parts are left alone. The search must come before FillRow, which uses the index
    // to recognise the own row.
    myListIndex = -1;
    for (size_t i = 0; i < _AllData.size(); ++i)
        if (_AllData[i].jo == MySocketManager::instance->player_JoinOrder) myListIndex = int(i);

    const FreeCoinsReward& reward = GameDataManager::instance->mainMenuRewardsData.free_coinData; // none when the menu was last shown without
    // The offer needs all of these: the "Y" in the result, a product id in the menu's reward data
    // and an AdsManager.
    SetActive(freeCoins, result.show_ads == "Y" && !reward.product_id.empty() && AdsManager::instance);
    SetText(freeCoinsText, reward.value);
    if (IsElimination()) SetText(finishHeader, "RESULT");
    for (size_t i = 0; i < rows.size(); ++i) {
        SetActive(rows[i].row, false); // they come one after the other
        if (i < _AllData.size()) FillRow(rows[i], _AllData[i], int(i));
    }
    if (const ResultEachPlayerData* own = Own()) {
        FillPlayer(*own);
        FillCar(*own);
        FillLuckRewards(*own);
    }
}

void RaceResultScreen::FillRow(ResultScreen_Player& slot, const ResultEachPlayerData& data, int row) {
    SetText(slot._playerRankText, data.r);
    SetText(slot._playerNameText, LiteralText(MySocketManager::instance->nameOfPlayer(data.jo, data.n)));
    SetText(slot._playerScoreText, data.s);
    const bool hasFinished = data.ft > -1;
    // A time of -1 or less means not finished and gives a dash. In elimination no time is shown:
    // place "1" reads WINNER, other finishers ELIMINATED.
    SetText(slot._finishTimeText, !hasFinished ? "-" : !IsElimination() ? FinishTimeText(data.ft) : data.r == "1" ? "WINNER" : "ELIMINATED");
    const auto score = [](int value) { return IsElimination() ? "-" : std::to_string(value); };
    SetText(slot._mostDrifterText, score(data.dp));
    SetText(slot._perfectTurnerText, score(data.np));
    SetText(slot._perfectRacerText, score(data.ap));
    LoadLeagueIcon(slot.leagueIcon, data.cl);
    const auto& badges = GameManager::instance->badgeIcon_Sprite;
    // Badge ids count from 1, so id 1 takes sprite 0, and an id of 0 or past the list hides the
    // badge.
    const bool hasBadge = data.batch_id >= 1 && data.batch_id <= int(badges.size());
    if (slot.ownCarBadge) {
        slot.ownCarBadge->object.SetActive(hasBadge);
        if (hasBadge) slot.ownCarBadge->SetSprite(badges[size_t(data.batch_id - 1)].value);
    }
    const bool isOwn = row == myListIndex;
    SetActive(slot.highlight, isOwn);
    // The own row gets no button, and the others get one only when the popup behind it can be
    // opened.
    if (slot.reportButton) slot.reportButton->object.SetActive(!isOwn && ScreensManager::instance->CanOpen(ScreenName::OpponentProfileInfoPopup));
    if (isOwn) FillOwnRow(slot, data);
}

// Besides the row this writes the shared player data. Show finds a league rise and a new level by
// comparing the previous and current values set here.
void RaceResultScreen::FillOwnRow(ResultScreen_Player& slot, const ResultEachPlayerData& data) {
    for (const auto& text : {slot._playerRankText, slot._playerNameText, slot._playerScoreText, slot._finishTimeText, slot._mostDrifterText,
                             slot._perfectTurnerText, slot._perfectRacerText})
        if (text) text->SetColour(Colour::Black());
    GameDataManager& player = *GameDataManager::instance;
    player.prev_League = data.pl;
    player.current_League = data.cl;
    leagueName = data.ln;
    player.prev_maxXP = data.pmxp;
    player.current_maxXP = data.mxp;
    player.current_level = data.l;
    if (const auto profile = player.profileDetails) { // the menus show it before they have asked again, which a lost line keeps them from
        profile->UpdatePlayerUt(float(data.zc));
        profile->UpdatePlayerQp(float(data.qp));
    }

    // A place that is not a whole number gives rank 0 and is shown as received, without an ending;
    // "2" is followed by a smaller ND.
    const std::optional<int> place = ParseWholeNumber(data.r);
    myRank = place.value_or(0);
    SetText(placeText, !place ? data.r : data.r + "<size=35>" + (myRank == 1 ? "ST" : myRank == 2 ? "ND" : myRank == 3 ? "RD" : "TH") + "</size>");
    GameManager& game = *GameManager::instance;
    if (myRank == 1 && game.Is_Multiplayer) Preferences::SetInt("WinCount", ++game.winCount);
    totalScore = ParseWholeNumber(data.s).value_or(0);
    // Present counts a positive score up from this 0. Text that is not a number, or a score of 0
    // or less, is shown as received.
    SetText(scoreText, totalScore > 0 ? "0" : data.s);
}

void RaceResultScreen::LoadLeagueIcon(Picture* picture, int league) {
    if (!picture || !AddressableManager::instance) return;
    // The sprite comes through the callback. The picture is held by a Ref and tested there, since
    // it can be gone by then; a failed load keeps the old icon.
    AddressableManager::instance->FetchAsset<Sprite>("League_" + std::to_string(league), [picture = Ref(picture)](bool isLoaded, SpriteAsset icon) {
        if (isLoaded && picture) picture->SetSprite(std::move(icon));
    });
}

// Shows XP, level, RR and league as they were before the race, because the presentation counts or
// swaps from there. ZC and QP are written as received and are not animated.
void RaceResultScreen::FillPlayer(const ResultEachPlayerData& data) {
    const auto number = [](int value, const char* unit) { return std::to_string(value) + unit; };
    SetText(xpText, number(data.xp, " XP"));
    SetText(lowerXpText, number(data.pmixp, " XP"));
    SetText(upperXpText, number(data.pmxp, " XP"));
    SetFill(levelBar, Share(data.xp, data.pmixp, data.pmxp));
    SetFill(levelGlow, Share(data.xp, data.pmixp, data.pmxp));
    SetText(levelText, "LEVEL " + std::to_string(data.l));
    SetText(rrText, number(data.rr, " RR"));
    SetText(zcGainText, "+" + std::to_string(data.e_zc));
    SetText(zcText, number(data.zc, " ZC"));
    SetText(qpGainText, "+" + std::to_string(data.e_qp));
    SetText(qpText, number(data.qp, " QP"));
    LoadLeagueIcon(leagueImage, data.pl);
}

void RaceResultScreen::FillCar(const ResultEachPlayerData& data) {
    const std::string& known = MySocketManager::instance->pic_url;
    const std::string picture = known.empty() ? data.pic_url : known; // the race may have ended while the game was closed
    if (!picture.empty())
        GameManager::instance->GetSpriteFromServer(picture, [icon = carIcon](bool isLoaded, SpriteAsset sprite) {
            if (isLoaded && icon) icon->SetSprite(std::move(sprite));
        });
    const auto cards = [](int count) { return std::to_string(count) + (count < 2 ? " CARD" : " CARDS"); };
    SetText(carLevelText, "LEVEL " + std::to_string(data.car_l));
    SetText(carMinimumText, cards(data.car_min_xp));
    SetText(carMaximumText, cards(data.car_max_xp));
    SetText(carXpText, cards(data.car_c_xp));
    SetText(carGainText, "(+" + cards(data.e_car_xp) + ")");
    SetText(bodyText, std::to_string(data.b_rp));
    SetText(tyreText, std::to_string(data.t_rp));
    SetText(chargeText, data.c_cr);
    SetFill(carXpBar, Share(data.car_c_xp, data.car_min_xp, data.car_max_xp));
    SetFill(bodyBar, Share(data.b_rp, 0, 100));
    SetFill(tyreBar, Share(data.t_rp, 0, 100));
    // An upgrade needs the cards to stand exactly at the maximum and a real range: with minimum
    // and maximum both 0, equal counts are no upgrade.
    const bool canUpgrade = data.car_c_xp == data.car_max_xp && data.car_max_xp > data.car_min_xp;
    SetActive(upgradeAvailable, canUpgrade);
    if (carXpText) carXpText->object.SetActive(!canUpgrade);
    if (!canUpgrade || !upgradeAvailable) return;
    constexpr float beat = 0.5f;
    Sequence& pulse = animations.emplace_back(TweenSequence(this));
    // Repeats without end, so it is kept in animations, where StopAnimations reaches it when the
    // screen is destroyed.
    pulse.Append(TweenScale(upgradeAvailable->transform, 1.2f, beat)).Append(TweenScale(upgradeAvailable->transform, 1, beat)).Repeat(endless);
}

void RaceResultScreen::FillLuckRewards(const ResultEachPlayerData& data) {
    // An absent list is treated like an empty one: the slots are hidden and noLuckReward is shown.
    const std::vector<LuckReward> gained = data.lr.value_or(std::vector<LuckReward>());
    SetActive(noLuckReward, gained.empty());
    for (size_t i = 0; i < luckRewards.size(); ++i) {
        const LuckRewardSlot& slot = luckRewards[i];
        const bool isShown = i < gained.size();
        if (slot.image) slot.image->object.SetActive(isShown);
        if (slot.text) slot.text->object.SetActive(isShown);
        if (!isShown) continue;
        SetText(slot.text, gained[i].value);
        // These picture numbers count from 0, unlike the badge ids and blueprint pictures, which
        // count from 1.
        const int picture = gained[i].img;
        if (slot.image && picture >= 0 && picture < int(luckRewardSprites.size())) slot.image->SetSprite(luckRewardSprites[size_t(picture)].value);
    }
}

// ---- showing it ----

void RaceResultScreen::Show() {
    GameManager::instance->ShowPing(false);
    Screen_Base::Show();
    const GameDataManager& player = *GameDataManager::instance;
    const ScreensManager& screens = *ScreensManager::instance;
    // Decided here and used up by ShowProgress. Only a rise counts, from 5 to 6 for instance; an
    // equal or lower league gives no celebration.
    showsLeague = player.prev_League < player.current_League && screens.CanOpen(ScreenName::PlayerRankUpgradeScreen);
    // A new level shows as a changed XP limit, such as 1000 before and 2000 now. Equal limits skip
    // the level screen.
    showsLevel = player.prev_maxXP != player.current_maxXP && screens.CanOpen(ScreenName::PlayerLevelUpgradeScreen);
    if (showsLevel) ScreensManager::instance->LoadScreen(ScreenName::PlayerLevelUpgradeScreen, {}); // while the league is celebrated
    SetActive(garageButton, screens.CanOpen(ScreenName::Garage_CarSelection));
    SetActive(leaderboardButton, GameManager::_gameMode == GameMode::TOURNAMENTS && screens.CanOpen(ScreenName::LeaderBoard));
    ShowProgress();
}

// Unlike Show it leaves the flags as they are, so a return to this screen goes on with the next
// step and does not decide the celebrations again.
void RaceResultScreen::ShowAgain(ScreenName) {
    Screen_Base::Show();
    ShowProgress();
}

// Takes one step per call. std::exchange clears a flag as it is read, and the else keeps later
// flags untouched until their turn: with both celebrations due, Show opens the league screen, the
// first ShowAgain the level screen, and the second runs ShowResult if showsPresentation is set.
// Once the flags are used up, a call does nothing.
void RaceResultScreen::ShowProgress() {
    if (std::exchange(showsLeague, false)) ScreensManager::instance->ShowScreen(ScreenName::PlayerRankUpgradeScreen, {leagueName});
    else if (std::exchange(showsLevel, false)) ScreensManager::instance->ShowScreen(ScreenName::PlayerLevelUpgradeScreen);
    else if (std::exchange(showsPresentation, false)) ShowResult();
}

void RaceResultScreen::Hide(Action OnAnimComplete) {
    EndVictory();
    Screen_Base::Hide(std::move(OnAnimComplete));
}

// ---- the opponents ----

void RaceResultScreen::OnPlayerInfoButtonClick(int row) {
    // Opens the popup in stages: a card is made from the stored result, the profile request adds
    // the connection and block status, and the popup is loaded, filled and shown.
    if (row < 0 || row >= int(_AllData.size())) return;
    const ResultEachPlayerData& data = _AllData[size_t(row)];
    OpponentProfileInfo card;
    card.name = MySocketManager::instance->nameOfPlayer(data.jo, data.n);
    card.pic_url = data.pi;
    card.a_car_type = data.a_car_type;
    card.ln = data.ln;
    card.l = data.l;
    card.w = data.w;
    card.wr = data.wr;
    card.is_rep = data.isreported;
    card.c_rep = 1;
    card.is_nft = data.is_nft;
    card.batch_id = data.batch_id;
    card.result_ListIndex = row;
    ScreensManager::instance->ShowLoading(true);
    const auto onProfile = WhileAlive(this, [this, asked = card](bool isKnown, const OpponentProfileInfo& profile) {
        ScreensManager& screens = *ScreensManager::instance;
        // Hidden before the test below, so the loading sign does not stay when the profile is
        // unknown or the screen is no longer active.
        screens.HideLoading();
        if (!isKnown || !isActive) return;
        OpponentProfileInfo card = asked;
        card.connection_status = profile.connection_status;
        card.user_id = profile.user_id;
        card.is_b = profile.is_b;
        // |= keeps a report known from either side; a plain assignment could lose one stored by
        // SetAsReported.
        card.is_rep |= profile.is_rep; // after an earlier race
        screens.LoadScreen(ScreenName::OpponentProfileInfoPopup, [card] {
            auto* popup = FindScreen<Opponent_playerInfo>(ScreenName::OpponentProfileInfoPopup);
            if (!popup) return;
            popup->CacheProfileInfoDetails(card, nullptr);
            ScreensManager::instance->ShowScreen(ScreenName::OpponentProfileInfoPopup);
        });
    });
    const auto onFailure = WhileAlive(this, [] { ScreensManager::instance->HideLoading(); });
    constexpr uint8_t noRetry = 0;
    MySocketManager::instance->Emit_ManageFriends_SingleEvent_ResponseData<OpponentProfileInfo>("view_details_report", onProfile, onFailure, noRetry, {data.t});
}

// A row outside the list leaves token as it was, so the caller has to set it beforehand.
void RaceResultScreen::GetToken(int row, std::string& token) const {
    if (row >= 0 && row < int(_AllData.size())) token = _AllData[size_t(row)].t;
}
// Kept in the stored entry, so the next card made for this row starts as reported.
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
    // The button disappears in the callback and not on the click itself.
    ShowFreeCoinsAd(*this, zcText, [this] { SetActive(freeCoins, false); });
}

// ---- the ways on ----

void RaceResultScreen::LogResult(const std::string& value) const {
    // Modes other than these three give null and are not logged.
    const char* mode = GameManager::_gameMode == GameMode::PRIVATERACE   ? "private"
                       : GameManager::_gameMode == GameMode::TOURNAMENTS ? "tournament"
                       : GameManager::_gameMode == GameMode::QUICKRACE   ? "quickrace"
                                                                         : nullptr;
    if (mode) GameManager::instance->FirebaseLogEvent("zen_game_result", mode, value);
}

// Common to the exits. In the race scene it stores target in deepLinkScreen and leaves the scene;
// elsewhere it plays the sound, stops the victory and logs, and the caller has to move between
// screens itself.
void RaceResultScreen::Leave(ScreenName target, const char* reported) {
    PlaySfx(SoundType::ButtonClick_Light);
    EndVictory();
    LogResult(reported);
    if (IsInRace()) {
        ScreensManager::deepLinkScreen = {target, {}};
        GameManager::instance->ExitFromGameScene();
    }
}

void RaceResultScreen::OnClick_Continue() {
    if (IsInRace()) {
        PlaySfx(SoundType::ButtonClick_Light);
        EndVictory();
        LogResult("next_race");
        return MySocketManager::instance->ExitMultiplayer();
    }
    // Reached only outside the race scene, where Leave does not use its target.
    Leave(ScreenName::None, "next_race");
    ScreensManager& screens = *ScreensManager::instance;
    screens.HideTopScreen(true);
    if (screens.CanOpen(ScreenName::GameModesSelectionScreen)) screens.ShowScreen(ScreenName::GameModesSelectionScreen);
}

void RaceResultScreen::OnClick_Garage() {
    // Read before Leave, whose scene exit could change the answer; the steps after the return are
    // for the menus alone.
    const bool wasInRace = IsInRace();
    Leave(ScreenName::Garage_CarSelection, "garage");
    if (wasInRace) return;
    if (AudioManager* audio = AudioManager::Instance()) audio->JustStopSounds();
    ScreensManager::instance->CloseScreensTill(ScreenName::MainMenu, false);
    if (auto* menu = FindScreen<MainScreen>(ScreenName::MainMenu)) menu->OpenGarage();
}

void RaceResultScreen::OnClick_Home() {
    const bool wasInRace = IsInRace();
    Leave(ScreenName::MainMenu, "home");
    // In the race scene Leave has already stored the main menu as the target.
    if (!wasInRace) ScreensManager::instance->CloseScreensTill(ScreenName::MainMenu, false);
}

void RaceResultScreen::OnClick_Leaderboard() {
    PlaySfx(SoundType::ButtonClick_Light);
    GameManager& game = *GameManager::instance;
    if (GameDataManager::instance->playerData->guestUser) {
        game.FirebaseLogEvent("zen_guest", "leaderboard", "race_result_clicked");
        PopupManager::instance->ShowPopup(
            this, "Leaderboard are only available to Registered Users. Sign In to Continue.", "INFO", "OK", "SIGN IN", false, {},
            [this] {
                GameManager::instance->FirebaseLogEvent("zen_guest", "leaderboard", "race_result_verify_account");
                ScreensManager::instance->LoadScreen(ScreenName::VerifyAccountPopUp, WhileAlive(this, [this] {
                                                         auto* popup = FindScreen<VerifyAccount>(ScreenName::VerifyAccountPopUp);
                                                         // After registering, the click is run again from the
                                                         // start, guest test included, so the board opens
                                                         // once the account is no longer a guest's.
                                                         if (popup) popup->AssignRegisterSuccessAction(WhileAlive(this, [this] { OnClick_Leaderboard(); }));
                                                         ScreensManager::instance->ShowScreen(ScreenName::VerifyAccountPopUp);
                                                     }));
            },
            [] {}); // back does not sign in
        return;
    }
    // Compares positions in the enum, so moving modes around MYTOURNAMENTS changes which ones are
    // logged and set the board type. In this group, a mode that is neither quick nor private
    // counts as a tournament.
    if (int(GameManager::_gameMode) <= int(GameMode::MYTOURNAMENTS)) {
        const GameMode mode = GameManager::_gameMode;
        game.FirebaseLogEvent("zen_game_result",
                              mode == GameMode::QUICKRACE     ? "quickrace"
                              : mode == GameMode::PRIVATERACE ? "private"
                                                              : "tournament",
                              "leaderboard");
        game.leaderBoardModeType = 1;
    }
    ScreensManager::instance->LoadScreen(ScreenName::LeaderBoard, [event = lb_Event_id] {
        // Sent before the screen is shown, so the board has been given its event when it appears.
        ScreensManager::instance->SendMessageToScreen(ScreenName::LeaderBoard, {event});
        ScreensManager::instance->ShowScreen(ScreenName::LeaderBoard);
    });
}

} // namespace zento
