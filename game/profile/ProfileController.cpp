/*
 * Runs the player's profile screen: its tabs, the name and picture, the league's emblem, the
 * statistics and the countdown to the end of the season. Show first displays the profile that
 * GameDataManager already holds, and requests a new one once the opening animation is over. Both
 * ways of requesting, with a loading display or in the background, end in OnProfileReceived, which
 * fills the records before it updates the display. Pictures, emblems and replies can arrive late,
 * so their handlers check whether the result still fits. Hide and Destroyed stop the countdown and
 * release the emblem.
 */
#include "game/profile/ProfileController.h"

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

// ---- opening and closing ----

void ProfileController::Activated() { GameManager::instance->OnProfileDetailsChange.Add(this, &ProfileController::ShowNameAndLevel); }
void ProfileController::Deactivated() {
    // The manager may already be gone when the game shuts down.
    if (GameManager::instance) GameManager::instance->OnProfileDetailsChange.Remove(this);
}

void ProfileController::Show() {
    PlaySfx(SoundType::PopupOpen);
    OpenProfileEditScreen(Overview);
    // Set before Screen_Base_Anim::Show starts the animation whose end triggers it. The request
    // and its loading display thus wait until the screen has opened.
    _showAnimComplete = [this] { ProfileDetailsAPI(); };
    ShowVerificationState();
    HideEmblem(); // until the backend has sent the player's league
    Screen_Base_Anim::Show();
    // Fills in the held profile at once, so that the player sees a name and level before the reply
    // arrives.
    ShowNameAndLevel();
}

void ProfileController::ShowAgain(ScreenName prevScreen) {
    ShowVerificationState();                                             // the player may have verified their account in the screen that has closed
    const bool wasInHistory = prevScreen == ScreenName::MyWinningScreen; // this screen looks like another tab of the profile
    // The History tab opens a separate screen. On return the profile starts at Overview, whichever
    // tab was selected before.
    if (wasInHistory) OpenProfileEditScreen(Overview);
    Screen_Base_Anim::ShowAgain(prevScreen);
}

void ProfileController::ShowVerificationState() {
    const bool isGuest = GameDataManager::instance->playerData->guestUser;
    verifyCustomButton->SetInteractable(isGuest);
    SetText(verify_Text, isGuest ? "ACCOUNT YET TO BE VERIFIED" : "ACCOUNT VERIFIED");
}

void ProfileController::Hide(Action OnAnimComplete) {
    StopSeasonCountdown();
    rank_Sq.Stop();
    emblemPulse.Stop();
    Screen_Base_Anim::Hide([this, OnAnimComplete = std::move(OnAnimComplete)]() mutable {
        HideEmblem();
        // The image must let go of the league's sprite before the handle that keeps it loaded is
        // released. This waits for the end of the animation, because the emblem is visible until
        // then.
        rankImage->SetSprite(defaultSpriteLeague.value);
        leaguePicOP.Release();
        // An empty handle keeps Destroyed from releasing the same emblem a second time.
        leaguePicOP = {};
        CallOnce(OnAnimComplete);
    });
}

void ProfileController::DeviceBack() {
    // Back works in two steps: from another tab it returns to Overview, and only from there does
    // it close the screen.
    if (selectedProfileIndex != Overview) {
        PlaySfx(SoundType::ButtonClick_Light);
        OpenProfileEditScreen(Overview);
        return;
    }
    PlaySfx(SoundType::PopupClose);
    ScreensManager::instance->ShowPreviousScreen();
}

// Repeats part of the cleanup from Hide, because the object can be destroyed without having been
// hidden first.
void ProfileController::Destroyed() {
    StopSeasonCountdown();
    leaguePicOP.Release();
    Screen_Base_Anim::Destroyed();
}

// ---- tabs ----

void ProfileController::SelectTab(Tab tab) {
    selectedProfileIndex = tab;
    SetActive(profileScreen, tab == Overview);
    SetActive(profileEditScreen, tab == Edit);
    SetActive(rankScreen, tab == Leagues);
    SetActive(raceHistoryScreen, false);
    // The position in `tabs` is compared with the value of Tab, so both must keep the same order.
    for (size_t i = 0; i < tabs.size(); ++i) tabs[i]->SetInteractable(int(i) != tab); // the selected tab can't be pressed
}

void ProfileController::OpenProfileEditScreen(int index) {
    const auto logClick = [](const char* tab) { GameManager::instance->FirebaseLogEvent("zen_player_profile", tab, "clicked"); };
    switch (index) {
    // selectedProfileIndex doesn't change here, because no tab of this screen gets selected.
    case History: ScreensManager::instance->ShowScreen(ScreenName::MyWinningScreen); break;
    case Leagues:
        PlaySfx(SoundType::ButtonClick_Light);
        SetText(popUpTitle, "LEAGUE");
        SelectTab(Leagues);
        logClick("league");
        break;
    case Edit:
        SetText(popUpTitle, "PROFILE");
        SelectTab(Edit);
        logClick("profile_edit");
        break;
    // Overview and any unknown index end up here. There is no click sound, because Show and
    // DeviceBack play their own before they call this.
    default:
        SetText(popUpTitle, "PROFILE");
        SelectTab(Overview);
        break;
    }
}

void ProfileController::OnClick_VerifyButton() {
    GameManager::instance->FirebaseLogEvent("zen_guest", "profile", "verify_account");
    ScreensManager::instance->ShowScreen(ScreenName::VerifyAccountPopUp);
}

// ---- requests ----

void ProfileController::ProfileDetailsAPI() {
    // Stays true until OnProfileReceived has run, so a failed request leaves the profile marked
    // for RefreshIfOutdated.
    isOutdated = true;
    ScreensManager& screens = *ScreensManager::instance;
    screens.ShowLoading(true);
    NetworkManager& network = *NetworkManager::instance;
    const auto retry = [this] { ProfileDetailsAPI(); };
    const auto leave = [this] {
        if (isActive) DeviceBack(); // this screen isn't open if another screen has asked for the profile
    };
    network.RegisterTimeOutErrorCallbacks(this, retry, leave);
    request = network.GetApiData(this, "get_profiledetails", {}, [this](const ResponseData* reply) {
        // If the reply has no profile, the old data stays on display and still counts as outdated.
        // The loading display is hidden either way.
        if (reply->jObject["profile_details"].IsObject()) OnProfileReceived(reply->jObject);
        ScreensManager::instance->HideLoading();
    });
    // The profile can also be requested while another screen is open. The request isn't handed to
    // that screen as one that it may cancel.
    if (screens.currentScreen == ScreenName::Profile) screens.SetCancellableRequest(request);
}

void ProfileController::RefreshInBackground() {
    isOutdated = true;
    RefreshIfOutdated();
}

void ProfileController::RefreshIfOutdated() {
    const bool isRequestRunning = request.IsRunning(); // the reply to ProfileDetailsAPI will bring the new profile
    // Also ends the retries: if ProfileDetailsAPI has brought the profile in the meantime,
    // isOutdated is false and no further request goes out.
    if (!isOutdated || isRequestRunning) return;
    const auto onReply = [this](const ResponseData* reply) {
        // A failed request is repeated, and so is one whose reply was overtaken by a newer change.
        // `callerRetries` goes with this, since the repeating happens here.
        const bool mustAskAgain = !reply || NetworkManager::instance->IsOutdated(reply->jObject);
        if (mustAskAgain) RefreshIfOutdated();
        else if (reply->jObject["profile_details"].IsObject()) OnProfileReceived(reply->jObject);
    };
    NetworkManager::instance->GetApiData(this, "get_profiledetails", {}, onReply, {.ignoreError = true, .callerRetries = true});
}

void ProfileController::OnProfileReceived(const Value& reply) {
    isOutdated = false;
    const auto readMember = [&reply](const char* key, auto& record) {
        // Resets the record first, so that a value missing from this reply doesn't survive from
        // the last one.
        record = {};
        ReadRecord(reply[key], record, key);
    };
    o_unit = reply["o_unit"].ToText();
    batch_id = reply["batch_id"].ToInt();
    owned_UnitIds.clear();
    for (const Value& unit : reply["owned_unit"].Items()) ReadRecord(unit, owned_UnitIds.emplace_back(), "owned_unit");
    readMember("stats", stats);
    readMember("owned", owned);
    readMember("c_league", c_league);
    // ShowSeasonEnd reads `season` without checking it, so it has to be filled before
    // PlayerProfileScreen_UIUpdate runs.
    readMember("season", season.emplace());
    // Replaces the alerts for the whole game, including the inbox flag that Inbox::Show sets to
    // "N".
    readMember("alerts", GameDataManager::instance->_alertsData);
    ReplaceHeldProfile(reply["profile_details"]);
    ShowLeague();
    PlayerProfileScreen_UIUpdate();
}

// Replaces the profile that GameDataManager holds. The balances stay the same, because "profile_details" doesn't contain them.
void ProfileController::ReplaceHeldProfile(const Value& profileDetails) {
    constexpr bool ignoreInvoke = true; // UpdateProfileDetails notifies the listeners
    const auto newProfile = std::make_shared<ProfileDetails>();
    ReadRecord(profileDetails, *newProfile, "profile_details");
    // For the first profile there are no balances to carry over. Otherwise they are copied before
    // the new profile is handed over, so that listeners don't see it without them.
    if (const auto oldProfile = GameDataManager::instance->profileDetails) {
        newProfile->UpdatePlayerUt(oldProfile->ut_balance, ignoreInvoke);
        newProfile->UpdatePlayerQp(oldProfile->qp_balance, ignoreInvoke);
        newProfile->UpdatePlayerLi(oldProfile->li_balance, ignoreInvoke);
        newProfile->UpdatePlayerEarnedQp(oldProfile->earnedQp_balance, ignoreInvoke);
        newProfile->UpdatePlayerMarketPlaceQp(oldProfile->marketPlaceQp_balance, ignoreInvoke);
    }
    GameDataManager::instance->UpdateProfileDetails(newProfile);
}

// ---- name, level and picture ----

void ProfileController::ShowNameAndLevel() {
    const auto profile = GameDataManager::instance->profileDetails;
    // Before the first reply there may be no profile. The texts then keep what they show.
    if (!profile) return;
    SetText(nickName, LiteralText(profile->nickname()) + " #" + std::to_string(profile->user_id));
    SetText(currentLevel, "LEVEL " + std::to_string(profile->xp_level));
    SetText(CurrentDisplayXP, profile->d_xp);
    SetText(minXpText, profile->min_xp + " XP");
    xpLevelbar_Sliver->SetValue(float(profile->p_p));
    LoadProfilePicture(profile->profilePicKey);
}

// Until the picture has been loaded, the previous picture stays. The first time, the frame is empty.
void ProfileController::LoadProfilePicture(const std::string& key) {
    if (key.empty()) {
        ShowProfilePicture(defaultSprite.value);
        return;
    }
    const auto onLoaded = [this, key](bool isSuccess, const SpriteAsset& picture) {
        const auto profile = GameDataManager::instance->profileDetails;
        // The player may have closed the screen or changed the picture while this one was loading.
        // If key "a" arrives after the profile has switched to "b", it is ignored.
        const bool isStillNeeded = isActive && profile && profile->profilePicKey == key;
        // A failed download shows the default picture, the same as an empty key.
        if (isStillNeeded) ShowProfilePicture(isSuccess ? picture : defaultSprite.value);
    };
    NetworkManager::instance->GetTexture(this, GameManager::instance->PROFILE_SPRITES_URL + key, onLoaded);
}

void ProfileController::ShowProfilePicture(const SpriteAsset& picture) {
    profileDisplay->SetSprite(picture);
    profileDisplay->object.SetActive(true);
}

// ---- the league's emblem ----

// Turns the emblem edge-on, so that it can't be seen. It turns back in ShowLeague.
void ProfileController::HideEmblem() {
    rankImage_Rect->transform.SetLocalEuler({0, 90, 0});
    rankGlow_Image->SetAlpha(0);
}

void ProfileController::ShowLeague() {
    LoadEmblem();

    constexpr int leaguesPerGlow = 4, topLeague = 16;
    constexpr Colour fireRed{253 / 255.0f, 32 / 255.0f, 32 / 255.0f, 1};
    const bool isTopLeague = c_league.c_l >= topLeague;
    // Four leagues share a glow: 3 / 4 gives sprite 0, 4 to 7 give 1, and 15 / 4 gives 3. From
    // league 16 on, sprite 1 is used again but coloured red. max keeps negative leagues at 0.
    const size_t glowIndex = size_t(isTopLeague ? 1 : std::max(0, c_league.c_l / leaguesPerGlow));
    // If the list has too few sprites, the previous glow stays.
    if (glowIndex < rankGlow_Sprite.size()) rankGlow_Image->SetSprite(rankGlow_Sprite[glowIndex].value);
    rankGlow_Image->SetColour(isTopLeague ? fireRed : Colour::White());

    // A sequence that is still running would turn the emblem back into view after HideEmblem.
    rank_Sq.Stop();
    HideEmblem();
    // A background refresh can get here while the screen is closed. The emblem stays hidden then,
    // and the request after the next Show brings it back.
    if (!isActive) return;
    rank_Sq = TweenSequence(this);
    // The emblem turns to face the player from 0.5 to 0.7 seconds, and then the glow fades in
    // until 1.2 seconds.
    rank_Sq.Insert(0.5f, TweenRotation(rankImage_Rect->transform, {}, 0.2f)).Insert(0.7f, TweenAlpha(*rankGlow_Image, 1, 0.5f));
}

void ProfileController::LoadEmblem() {
    leaguePicOP.Release();
    leaguePicOP = AddressableManager::instance->LoadAssetHandler<Sprite>("League_" + std::to_string(c_league.c_l));
    leaguePicOP.WhenDone(this, [this, loadedLeague = c_league.c_l](const AssetHandle<Sprite>& emblem) {
        // If a newer reply has changed the league while this emblem was loading, the emblem is
        // dropped. The later LoadEmblem call brings the right one.
        if (loadedLeague != c_league.c_l) return;
        rankImage->SetSprite(emblem.Result());
        if (isActive) StartEmblemPulse();
    });
}

void ProfileController::StartEmblemPulse() {
    constexpr float smallScale = 0.86f, seconds = 0.8f;
    emblemPulse.Stop();
    // A stopped pulse leaves the emblem at whatever size it had. Starting from 0.9, for example,
    // the new pulse would only swing between 0.9 and 0.86.
    rankImage->transform.SetLocalScale(1);
    emblemPulse = TweenScale(rankImage->transform, smallScale, seconds);
    emblemPulse.Repeat(endless, Loop::Yoyo);
}

// ---- statistics and the end of the season ----

void ProfileController::PlayerProfileScreen_UIUpdate() {
    const auto& badges = GameManager::instance->badgeIcon_Sprite;
    // Badge numbers start at 1, so batch 1 uses sprite 0. A number of 0 or one beyond the last
    // sprite hides the badge.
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
    // Must come before timerKey gets a new value, because the old timer can only be removed by its
    // old key.
    StopSeasonCountdown();
    const bool isInDays = season->s_expiry.i_d == "Y";
    const int timeLeft = season->s_expiry.t; // days or seconds
    // Seconds must be above zero. A countdown that is already over would request the profile again
    // at once, and the reply could start the next one.
    const bool isShown = season->canShowSeasonTime == "Y" && (isInDays || timeLeft > 0);
    SetActive(seasonEndsDurationText, isShown);
    if (!isShown) return;

    const auto showTimeLeft = [this](const std::string& text) { SetText(seasonEndsDurationText, "SEASON ENDS IN " + text); };
    if (isInDays) {
        showTimeLeft(std::to_string(timeLeft) + " DAYS");
        return;
    }
    timerKey = TimerKey(TimerEventType::ProfileScreenSeasonTimer, season->s_name + std::to_string(timeLeft));
    // Decided once for the whole countdown, so the format doesn't change on the way: 3601 seconds
    // show hours until the end, 3600 don't.
    const bool hasHours = timeLeft > 3600;
    const auto showSecondsLeft = [showTimeLeft, hasHours](int secondsLeft) { showTimeLeft(ShortClockText(secondsLeft, hasHours)); };
    // When the time is up, the new reply brings the next season's data and OnProfileReceived
    // starts a new countdown.
    const auto reload = [this] { ProfileDetailsAPI(); };
    EventTimer::instance->RegisterForTimer(timerKey, timeLeft, showSecondsLeft, reload, this);
}

void ProfileController::StopSeasonCountdown() {
    if (!timerKey.empty() && EventTimer::instance) EventTimer::instance->RemoveEvent(timerKey);
    // The empty key makes another call harmless, for example when Destroyed follows Hide.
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
    // Bound by name with an int parameter, so an index from outside isn't limited to the values of
    // Tab. The default case handles the rest.
    fields.Operation("OpenProfileEditScreen", &ProfileController::OpenProfileEditScreen, this);
    fields.Operation("OnClick_VerifyButton", &ProfileController::OnClick_VerifyButton, this);
}

} // namespace zento
