/*
 * Runs the profile screen: its tabs, the player's header, the league emblem, the statistics and
 * the season countdown. Show puts up what is already held and leaves the request for fresh details
 * to the end of the opening animation. Both the request under a loading cover and the one in the
 * background end in OnReply, which stores the records and then redraws from them. The flag
 * isOutdated stays set until such a reply has been taken in. The emblem, the picture and the
 * countdown outlast a single call, so they check or stop what an earlier call left behind.
 */
#include "game/economy/ProfileController.h"

#include "engine/ui/Slider.h"
#include "engine/ui/UiTweens.h"
#include "game/core/ClockText.h"
#include "game/core/EventTimer.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/ui/CustomButton.h"
#include "game/core/ui/LayoutParts.h"
#include "game/core/ui/ScreensManager.h"
#include "game/online/rest/NetworkManager.h"

namespace zento {

static const RegisterComponent<ProfileController> profileController("ProfileController");

// ---- coming and going ----

void ProfileController::Activated() { GameManager::instance->OnProfileDetailsChange.Add(this, &ProfileController::ShowHeader); }
void ProfileController::Deactivated() {
    // GameManager may already be gone when the game shuts down.
    if (GameManager::instance) GameManager::instance->OnProfileDetailsChange.Remove(this);
}

void ProfileController::Show() {
    PlaySfx(SoundType::PopupOpen);
    OpenProfileEditScreen(Overview);
    // Set before the base class starts the animation, at whose end it is to run.
    _showAnimComplete = [this] { ProfileDetailsAPI(); };
    ShowVerification();
    Screen_Base_Anim::Show();
    ShowHeader();
}

void ProfileController::ShowAgain(ScreenName prevScreen) {
    ShowVerification();                                                             // which may just have been done
    if (prevScreen == ScreenName::MyWinningScreen) OpenProfileEditScreen(Overview); // it was opened as another tab
    Screen_Base_Anim::ShowAgain(prevScreen);
}

void ProfileController::ShowVerification() {
    const bool isGuest = GameDataManager::instance->playerData->guestUser;
    // Only a guest can press the button; for others it just tells the state.
    verifyCustomButton->SetInteractable(isGuest);
    SetText(verify_Text, isGuest ? "ACCOUNT YET TO BE VERIFIED" : "ACCOUNT VERIFIED");
}

void ProfileController::Hide(Action OnAnimComplete) {
    // The countdown and the tweens stop at once, but the pictures are put back only after the
    // closing animation, so they do not change in view.
    StopSeasonCountdown();
    rank_Sq.Stop();
    rankPulse.Stop();
    Screen_Base_Anim::Hide([this, OnAnimComplete = std::move(OnAnimComplete)]() mutable {
        PlaceRank(90, 0);
        // The default sprite goes in before the handle is released, so the image does not go on
        // using a released asset. The handle is then emptied, and a later Release finds nothing of
        // the old one.
        rankImage->SetSprite(defaultSpriteLeague.value);
        leaguePicOP.Release();
        leaguePicOP = {};
        profileDisplay->SetSprite(defaultSprite.value);
        CallOnce(OnAnimComplete);
    });
}

void ProfileController::DeviceBack() {
    // From another tab, back leads to the overview first; only from there does it leave the
    // screen.
    if (selectedProfileIndex != Overview) {
        PlaySfx(SoundType::ButtonClick_Light);
        return OpenProfileEditScreen(Overview);
    }
    PlaySfx(SoundType::PopupClose);
    ScreensManager::instance->ShowPreviousScreen();
}

void ProfileController::Destroyed() {
    // The countdown is held by EventTimer under its key, so it has to be removed there.
    StopSeasonCountdown();
    leaguePicOP.Release();
    Screen_Base_Anim::Destroyed();
}

// ---- tabs ----

void ProfileController::OpenTab(Tab tab) {
    selectedProfileIndex = tab;
    SetActive(profileScreen, tab == Overview);
    SetActive(profileEditScreen, tab == Edit);
    SetActive(rankScreen, tab == Leagues);
    SetActive(raceHistoryScreen, false);
    // The buttons have to be listed in the order of the Tab values, as the index is compared with
    // the tab.
    for (size_t i = 0; i < tabs.size(); ++i) tabs[i]->SetInteractable(int(i) != tab); // one that is off is the chosen one
}

void ProfileController::OpenProfileEditScreen(int index) {
    const auto log = [](const char* what) { GameManager::instance->FirebaseLogEvent("zen_player_profile", what, "clicked"); };
    switch (index) {
    // The history is a screen of its own, so the tab chosen here stays as it was; ShowAgain goes
    // to the overview on the way back. Any number without a case of its own also opens the
    // overview.
    case History: return ScreensManager::instance->ShowScreen(ScreenName::MyWinningScreen);
    case Leagues:
        PlaySfx(SoundType::ButtonClick_Light);
        SetText(popUpTitle, "LEAGUE");
        OpenTab(Leagues);
        return log("league");
    case Edit:
        SetText(popUpTitle, "PROFILE");
        OpenTab(Edit);
        return log("profile_edit");
    default: SetText(popUpTitle, "PROFILE"); OpenTab(Overview);
    }
}

void ProfileController::OnClick_VerifyButton() {
    GameManager::instance->FirebaseLogEvent("zen_guest", "profile", "verify_account");
    ScreensManager::instance->ShowScreen(ScreenName::VerifyAccountPopUp);
}

// ---- the profile ----

void ProfileController::ProfileDetailsAPI() {
    // Stays set if the reply lacks profile_details, so a later RefreshIfOutdated asks again.
    isOutdated = true;
    ScreensManager& screens = *ScreensManager::instance;
    screens.ShowLoading(true);
    NetworkManager& network = *NetworkManager::instance;
    network.RegisterTimeOutErrorCallbacks(
        this, [this] { ProfileDetailsAPI(); },
        [this] {
            if (isActive) DeviceBack(); // others may have asked, and stay
        });
    request = network.GetApiData(this, "get_profiledetails", {}, [this](const ResponseData* reply) {
        if (reply->jObject["profile_details"].IsObject()) OnReply(reply->jObject);
        ScreensManager::instance->HideLoading();
    });
    // The season countdown can also lead here, so the request is made cancellable only while this
    // screen is the current one.
    if (screens.currentScreen == ScreenName::Profile) screens.SetCancellableRequest(request);
}

// For who goes on meanwhile: an answer to the other takes every cover away, also those of the next screen.
void ProfileController::RefreshInBackground() {
    isOutdated = true;
    RefreshIfOutdated();
}

void ProfileController::RefreshIfOutdated() {
    // A request under the loading cover will bring the same details, so none is sent beside it.
    if (!isOutdated || request) return;
    const auto onReply = [this](const ResponseData* reply) {
        // A failed or overtaken reply leads back to the check above, which ends the round once
        // another reply has cleared isOutdated.
        if (!reply || NetworkManager::instance->IsOutdated(reply->jObject)) return RefreshIfOutdated(); // the name may have been changed since
        if (reply->jObject["profile_details"].IsObject()) OnReply(reply->jObject);
    };
    NetworkManager::instance->GetApiData(this, "get_profiledetails", {}, onReply, {.ignoreError = true, .callerRetries = true});
}

void ProfileController::OnReply(const Value& reply) {
    isOutdated = false;
    const auto read = [&reply](const char* key, auto& record) {
        // Each record is emptied first, so a field missing from this reply does not keep its value
        // from the last one.
        record = {};
        ReadRecord(reply[key], record, key);
    };
    o_unit = reply["o_unit"].ToText();
    batch_id = reply["batch_id"].ToInt();
    owned_UnitIds.clear();
    for (const Value& unit : reply["owned_unit"].Items()) ReadRecord(unit, owned_UnitIds.emplace_back(), "owned_unit");
    read("stats", stats);
    read("owned", owned);
    read("c_league", c_league);
    read("season", season.emplace());

    const auto profile = std::make_shared<ProfileDetails>();
    ReadRecord(reply["profile_details"], *profile, "profile_details");
    GameDataManager& data = *GameDataManager::instance;
    read("alerts", data._alertsData);
    // The held balances are copied over those of the reply, so a profile request does not change
    // them. This has to come before UpdateProfileDetails puts the new profile in the place of the
    // held one. With the first reply nothing is held, and the new profile stays as it was read.
    if (const auto held = data.profileDetails) { // it has the balances already
        profile->UpdatePlayerUt(held->ut_balance, true);
        profile->UpdatePlayerQp(held->qp_balance, true);
        profile->UpdatePlayerLi(held->li_balance, true);
        profile->UpdatePlayerEarnedQp(held->earnedQp_balance, true);
        profile->UpdatePlayerMarketPlaceQp(held->marketPlaceQp_balance, true);
    }
    data.UpdateProfileDetails(profile);
    ShowLeague();
    PlayerProfileScreen_UIUpdate();
}

void ProfileController::ShowHeader() {
    const auto profile = GameDataManager::instance->profileDetails;
    if (!profile) return;
    SetText(nickName, LiteralText(profile->nickname()) + " #" + std::to_string(profile->user_id));
    SetText(currentLevel, "LEVEL " + std::to_string(profile->xp_level));
    SetText(CurrentDisplayXP, profile->d_xp);
    SetText(minXpText, profile->min_xp + " XP");
    xpLevelbar_Sliver->SetValue(float(profile->p_p));
    // The default covers the time of the fetch, so another picture is not left standing, and it
    // remains if there is no key.
    profileDisplay->SetSprite(defaultSprite.value);
    const std::string key = profile->profilePicKey;
    if (key.empty()) return;
    GameManager::instance->GetSpriteFromServer(key, WhileAlive(this, [this, key](bool, const SpriteAsset& picture) {
                                                   const auto held = GameDataManager::instance->profileDetails;
                                                   // By the time the picture comes, the player may have
                                                   // chosen another or left the screen, so its key is
                                                   // compared with the one held now.
                                                   if (isActive && held && held->profilePicKey == key) profileDisplay->SetSprite(picture);
                                               }));
}

// ---- the league ----

void ProfileController::PlaceRank(float degrees, float glow) {
    // Turned by 90 degrees about the vertical axis the emblem is seen edge-on, and so not at all;
    // 0 faces the viewer.
    rankImage_Rect->transform.SetLocalEuler({0, degrees, 0});
    rankGlow_Image->SetAlpha(glow);
}

void ProfileController::ShowLeague() {
    constexpr float pulseScale = 0.86f, pulseSeconds = 0.8f;
    constexpr int leaguesPerGlow = 4, glows = 4;
    constexpr Colour aboveAllColour{253 / 255.0f, 32 / 255.0f, 32 / 255.0f, 1};
    leaguePicOP.Release();
    leaguePicOP = AddressableManager::instance->LoadAssetHandler<Sprite>("League_" + std::to_string(c_league.c_l));
    leaguePicOP.WhenDone(this, [this, wanted = c_league.c_l](const AssetHandle<Sprite>& done) {
        // The league may have changed while its emblem was loading; c_league holds the latest one.
        if (wanted != c_league.c_l) return;
        rankImage->SetSprite(done.Result());
        if (!isActive) return;
        // A pulse goes from the current scale to 0.86 and back. Started in the middle of an old
        // one, say at 0.9, it would swing only between 0.9 and 0.86, so the scale returns to 1
        // first.
        rankPulse.Stop();
        rankImage->transform.SetLocalScale(1);
        rankPulse = TweenScale(rankImage->transform, pulseScale, pulseSeconds);
        rankPulse.Repeat(endless, Loop::Yoyo);
    });

    // Four leagues share a glow: league 6 gives band 1 and league 15 band 3, both in white. League
    // 16 gives band 4, which is above all, and takes sprite 1 in red.
    const int band = c_league.c_l / leaguesPerGlow;
    const bool isAboveAll = band >= glows;
    const size_t glow = size_t(isAboveAll ? 1 : std::max(0, band));
    if (glow < rankGlow_Sprite.size()) rankGlow_Image->SetSprite(rankGlow_Sprite[glow].value);
    rankGlow_Image->SetColour(isAboveAll ? aboveAllColour : Colour::White());

    rank_Sq.Stop();
    // Has to follow SetColour, which brings an alpha of its own and would leave the glow visible.
    PlaceRank(90, 0);
    if (!isActive) return;
    rank_Sq = TweenSequence(this);
    // After half a second the emblem turns to the front within 0.2, and at 0.7, when it stands,
    // the glow comes up.
    rank_Sq.Insert(0.5f, TweenRotation(rankImage_Rect->transform, {}, 0.2f)).Insert(0.7f, TweenAlpha(*rankGlow_Image, 1, 0.5f));
}

// ---- numbers, and the end of the season ----

void ProfileController::PlayerProfileScreen_UIUpdate() {
    const auto& badges = GameManager::instance->badgeIcon_Sprite;
    // Badges count from 1 and sprites from 0: with five sprites, id 5 takes index 4, while 0 and 6
    // hide the icon.
    const bool hasBadge = batch_id >= 1 && batch_id <= int(badges.size());
    SetActive(badgeIcon, hasBadge);
    if (hasBadge) badgeIcon->SetSprite(badges[size_t(batch_id - 1)].value);
    SetText(totalRacesWonText, stats.w);
    SetText(winningStreakText, std::to_string(stats.s));
    SetText(winningRatioText, std::to_string(stats.r) + "%");
    SetText(currentRRText, c_league.rr);
    SetText(highestLeagueText, c_league.h_l_name);
    SetText(totalmapsOwnedText, std::to_string(owned.m));
    SetText(totalCarsOwnedText, std::to_string(owned.c));
    SetText(garageUnlockedText, owned.grg_unlocked);
    ShowSeasonEnd();
}

void ProfileController::ShowSeasonEnd() {
    // The old countdown goes first, as its key is overwritten below and could not be removed
    // afterwards. The season itself is filled by OnReply, which has to come before this.
    StopSeasonCountdown();
    const bool isShown = season->canShowSeasonTime == "Y";
    SetActive(seasonEndsDurationText, isShown);
    if (!isShown) return;
    const int time = season->s_expiry.t;
    const auto show = [this](const std::string& left) { SetText(seasonEndsDurationText, "SEASON ENDS IN " + left); };
    // Here the time is in days and stands still; otherwise it is in seconds and counts down.
    if (season->s_expiry.i_d == "Y") return show(std::to_string(time) + " DAYS");
    if (time <= 0) return SetActive(seasonEndsDurationText, false);
    constexpr int hour = 3600;
    timerKey = TimerKey(TimerEventType::ProfileScreenSeasonTimer, season->s_name + std::to_string(time));
    // The form is settled by the starting time: a countdown from 7200 keeps its hours to the end,
    // one from 3600 or less starts without them.
    const auto tick = [show, withHours = time > hour](int seconds) { show(ShortClockText(seconds, withHours)); };
    EventTimer::instance->RegisterForTimer(
        timerKey, time, tick, [this] { ProfileDetailsAPI(); }, this);
}

void ProfileController::StopSeasonCountdown() {
    // Clearing the key makes a second call do nothing, as when Destroyed follows Hide. EventTimer
    // may be gone by then.
    if (!timerKey.empty() && EventTimer::instance) EventTimer::instance->RemoveEvent(timerKey);
    timerKey.clear();
}

void ProfileController::Describe(Fields& fields) {
    Screen_Base_Anim::Describe(fields);
    fields("defaultSprite", defaultSprite)("defaultSpriteLeague", defaultSpriteLeague)("rankGlow_Sprite", rankGlow_Sprite);
    fields("profileScreen", profileScreen)("profileEditScreen", profileEditScreen)("rankScreen", rankScreen)("raceHistoryScreen", raceHistoryScreen);
    fields("tabs", tabs)("popUpTitle", popUpTitle)("verifyCustomButton", verifyCustomButton)("verify_Text", verify_Text);
    fields("nickName", nickName)("currentLevel", currentLevel)("CurrentDisplayXP", CurrentDisplayXP)("minXpText", minXpText);
    fields("xpLevelbar_Sliver", xpLevelbar_Sliver)("profileDisplay", profileDisplay)("badgeIcon", badgeIcon);
    fields("rankImage", rankImage)("rankImage_Rect", rankImage_Rect)("rankGlow_Image", rankGlow_Image);
    fields("totalRacesWonText", totalRacesWonText)("winningStreakText", winningStreakText)("winningRatioText", winningRatioText);
    fields("currentRRText", currentRRText)("highestLeagueText", highestLeagueText)("seasonEndsDurationText", seasonEndsDurationText);
    fields("totalmapsOwnedText", totalmapsOwnedText)("totalCarsOwnedText", totalCarsOwnedText)("garageUnlockedText", garageUnlockedText);
    fields.Operation("OpenProfileEditScreen", &ProfileController::OpenProfileEditScreen, this);
    fields.Operation("OnClick_VerifyButton", &ProfileController::OnClick_VerifyButton, this);
}

} // namespace zento
