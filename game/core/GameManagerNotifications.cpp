#include "engine/ui/UiTweens.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/ManageScenes.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/ui/AtRest.h"
#include "game/core/ui/ScreensManager.h"
#include "game/multiplayer/MySocketManager.h"
#include "game/race/hud/GameHud_Training.h"
#include "game/rewards/SpinWheelScreen.h"
#include "game/social/FriendDetails.h"
#include "game/social/FriendsScreen.h"
#include "game/social/Opponent_playerInfo.h"
#include "game/social/ReferralPopup.h"

#include <algorithm>
#include <functional>

// Codes from links and push messages, and the card that slides in to show a notification from a friend.
namespace zento {

static ScreenName CurrentScreen() { return ScreensManager::instance ? ScreensManager::instance->currentScreen : ScreenName::None; }

// ---- codes from links and push messages ----

static ScreenName ScreenForLink(const std::string& key) {
    if (key == "refer") return ScreenName::ReferralPopup;
    if (key == "pr") return ScreenName::PrivateRaceScreen;
    return ScreenName::None;
}

static bool HasReferralCodeFor(ScreenName screen) {
    return std::ranges::any_of(GameManager::instance->dynamicReferrals, [screen](const auto& referral) { return referral.first == screen; });
}

// Returns true if a link can open this screen now. If the player is looking at an invitation, a private race has to wait, because the
// invitation would be lost.
static bool CanOpenLinkedScreen(ScreenName linkedScreen) {
    const auto* referralPopup = FindScreen<ReferralPopup>(ScreenName::ReferralPopup);
    const bool isInvitationShown = CurrentScreen() == ScreenName::ReferralPopup && referralPopup && referralPopup->HasInvitation();
    return CanOpenScreenNow() && (!isInvitationShown || linkedScreen == ScreenName::ReferralPopup);
}

// Opens the screen of a link. If the player or the main menu opens the screen first, the screen takes the code, and nothing is left to do.
static Routine OpenLinkedScreenWhenPossible(ScreenName screen) {
    const auto canContinue = [screen] { return CanOpenLinkedScreen(screen) || !HasReferralCodeFor(screen); };
    co_await Until(canContinue);
    if (HasReferralCodeFor(screen)) ScreensManager::instance->DeepLinkWhenAppIsOpen(screen);
}

void GameManager::AddReferralsToTheList(const std::string& key, const std::string& code) {
    const ScreenName screen = ScreenForLink(key);
    if (screen == ScreenName::None) return;
    if (!HasReferralCodeFor(screen)) dynamicReferrals.emplace_back(screen, code);
    StartRoutine(OpenLinkedScreenWhenPossible(screen));

    // The screen opens after the race. End a single-player race now. The player stays in a multiplayer race, because the opponents go on racing.
    const bool isRaceSceneLoaded = ManageScenes::CurrentScene == Scenes::Game_Play && _gameStatus != GameStatus::AssetsDownloading;
    if (!isRaceSceneLoaded || IsOnboarding()) return;
    if (auto* singlePlayerHud = FindScreen<GameHud_Training>(ScreenName::GameHudTraining)) singlePlayerHud->Exit();
}

std::optional<std::string> GameManager::CheckAndGetDeeplinkCode(ScreenName screen) {
    const auto found = std::ranges::find_if(dynamicReferrals, [screen](const auto& referral) { return referral.first == screen; });
    if (found == dynamicReferrals.end()) return {};
    std::string code = std::move(found->second);
    dynamicReferrals.erase(found);
    return code;
}

// ---- which friend notifications are shown ----

static bool IsChatMessage(const FriendInfo& info) { return info.msg_type == Friend_Message_Types::ChatMessage; }

static bool NeedsNotification(const FriendInfo& info) {
    switch (info.connection_status) {
    case FriendConnectionStatus::RequestReceived:
    case FriendConnectionStatus::Receive_Invite: return true;
    case FriendConnectionStatus::Friend: return info.show.empty() || IsChatMessage(info);
    default: return IsChatMessage(info);
    }
}

// Returns true if the card already shows this chat message. The server sends a message again if the connection was lost before our reply arrived.
static bool IsMessageOnCard(const FriendInfo& info, const FriendDetails* card) {
    const FriendInfo* shownInfo = card ? card->ShownPlayer() : nullptr;
    return shownInfo && IsChatMessage(info) && shownInfo->user_id == info.user_id && shownInfo->t == info.t;
}

// Requests and invitations are outdated after a race. Chat messages stay in the queue, because the server won't send them again.
static bool StaysInQueueDuringRace(const std::shared_ptr<const FriendInfo>& notification) { return IsChatMessage(*notification); }

// `serverList` contains the invitations and friend requests that are still valid.
static bool IsOutdated(const FriendInfo& notification, const Friends_ListData<FriendInfo>& serverList) {
    const FriendConnectionStatus status = notification.connection_status;
    const bool isKindListed = status == FriendConnectionStatus::Receive_Invite || status == FriendConnectionStatus::RequestReceived;
    const bool isListComplete = serverList.load_more == 0;
    const auto isSameNotification = [&notification](const FriendInfo& listed) {
        return listed.user_id == notification.user_id && listed.connection_status == notification.connection_status && listed.roomid == notification.roomid;
    };
    return isKindListed && isListComplete && std::ranges::none_of(serverList.data, isSameNotification);
}

// ---- screens that show friends ----

// Returns true if the player is already reading the chat that this message belongs to.
static bool IsShownInOpenChat(const FriendInfo& info) {
    const auto* friendsScreen = FindScreen<FriendsScreen>(ScreenName::FriendsScreen);
    return IsChatMessage(info) && friendsScreen && friendsScreen->IsShowingChatWith(info.user_id);
}

static void UpdateFriendsScreen(const FriendInfo& info) {
    auto* friendsScreen = FindScreen<FriendsScreen>(ScreenName::FriendsScreen);
    if (friendsScreen && friendsScreen->isActive) friendsScreen->UpdateDataReceivedFromNotification(info);
}

static void UpdateProfilePopup(const FriendInfo& info) {
    const bool changesFriendship = info.connection_status <= FriendConnectionStatus::Friend && !IsChatMessage(info);
    if (CurrentScreen() != ScreenName::OpponentProfileInfoPopup || !changesFriendship) return;
    auto* profilePopup = FindScreen<Opponent_playerInfo>(ScreenName::OpponentProfileInfoPopup);
    if (profilePopup) profilePopup->UpdateStatus(info.user_id, info.connection_status, info.is_b);
}

// ---- the queue of friend notifications ----

void GameManager::DismissNotificationsIf(const std::function<bool(const FriendInfo&)>& shouldDismiss) {
    std::erase_if(manageFriendsNotifications, [&shouldDismiss](const auto& notification) { return shouldDismiss(*notification); });
    const FriendInfo* shownInfo = notify_FriendInfoTab ? notify_FriendInfoTab->ShownPlayer() : nullptr;
    if (shownInfo && shouldDismiss(*shownInfo)) NotifiCationCLoseAnimation();
}

void GameManager::DismissFriendRequestFrom(int userId) {
    DismissNotificationsIf([userId](const FriendInfo& notification) { return notification.IsFriendRequestFrom(userId); });
}

static void DismissNotificationsMissingFrom(const Friends_ListData<FriendInfo>& serverList) {
    GameManager::instance->DismissNotificationsIf([&serverList](const FriendInfo& notification) { return IsOutdated(notification, serverList); });
}

// While the connection was lost, friends may have withdrawn their requests or closed the rooms of their invitations.
void GameManager::RemoveOutdatedNotifications() {
    if (manageFriendsNotifications.empty()) return;
    MySocketManager::instance->GetFriendsList<FriendInfo>("notifications", DismissNotificationsMissingFrom, {}, {0});
}

void GameManager::DismissAllNotifications() {
    waitingToShowCard.Stop();
    waitingToShowCard = {};
    manageFriendsNotifications.clear();
    NotifiCationCLoseAnimation();
    SetFriendNotiCount(0);
}

void GameManager::AddToNotificationsList(const FriendInfo& info) {
    const FriendConnectionStatus status = info.connection_status;
    const bool endsFriendRequest = status == FriendConnectionStatus::None || status == FriendConnectionStatus::Friend;
    if (endsFriendRequest) DismissFriendRequestFrom(info.user_id);

    if (status == FriendConnectionStatus::Invitation_Rejected) { // the room was closed, or the local player has already joined it
        DismissNotificationsIf([room = info.roomid](const FriendInfo& notification) { return notification.IsInvitationTo(room); });
        UpdateFriendsScreen(info);
        return;
    }

    const bool isAlreadyShown = IsShownInOpenChat(info) || IsMessageOnCard(info, notify_FriendInfoTab);
    if (NeedsNotification(info) && !isAlreadyShown && !IsRacingOrMatchmaking()) QueueNotification(info);

    if (status > FriendConnectionStatus::Receive_Invite) return;
    UpdateFriendsScreen(info);
    UpdateProfilePopup(info);
}

// Adds the notification to the queue. Replaces an older notification from the same friend.
void GameManager::QueueNotification(const FriendInfo& info) {
    auto notification = std::make_shared<const FriendInfo>(info);
    const auto isFromSameFriend = [&info](const auto& queued) { return queued->user_id == info.user_id; };
    const auto olderNotification = std::ranges::find_if(manageFriendsNotifications, isFromSameFriend);
    if (olderNotification != manageFriendsNotifications.end()) *olderNotification = std::move(notification);
    else manageFriendsNotifications.push_back(std::move(notification));

    if (CurrentScreen() == ScreenName::SpinWheelPopup) StartRoutine(DelayNotificationWhenSpinWheelRotating());
    else CheckAndShowNotification();
}

// ---- the card that shows a friend notification ----

Routine GameManager::DelayNotificationToShow() {
    // Also continue when a race starts. CheckAndShowNotification() then removes the requests and invitations from the queue.
    const auto canContinue = [this] {
        return CanOpenScreenNow() || (IsRacingOrMatchmaking() && !std::ranges::all_of(manageFriendsNotifications, StaysInQueueDuringRace));
    };
    co_await Until(canContinue);
    waitingToShowCard = {}; // allows CheckAndShowNotification() to wait again
    CheckAndShowNotification();
}

Routine GameManager::DelayNotificationWhenSpinWheelRotating() {
    const auto hasWheelStopped = [] {
        const auto* spinWheel = FindScreen<SpinWheelScreen>(ScreenName::SpinWheelPopup);
        return !spinWheel || !spinWheel->isSpinning();
    };
    co_await Until(hasWheelStopped);
    CheckAndShowNotification();
}

// Returns the card's position on the current screen, relative to the middle of the upper edge.
static Vector2 CardPosition(const UiRect& card) {
    constexpr float minWidthOfWideScreen = 2200;
    constexpr float centredCardY = -120, margin = 14, widthOfBalances = 700;
    const float screenWidth = card.Parent() ? card.Parent()->Width() : minWidthOfWideScreen;
    const float rightmostX = (screenWidth - card.Width()) / 2 - margin;

    const auto* friendsScreen = FindScreen<FriendsScreen>(ScreenName::FriendsScreen);
    const bool isFriendsScreenOpen = friendsScreen && friendsScreen->isActive;
    if (isFriendsScreenOpen) {
        const float xBesideList = friendsScreen->IsPanelOnTheRight() ? -rightmostX : rightmostX; // on the side without the list of friends
        return {xBesideList, -margin};
    }

    const bool isCentreFree = screenWidth >= minWidthOfWideScreen || CurrentScreen() == ScreenName::MainMenu;
    if (isCentreFree) return {0, centredCardY};
    return {rightmostX - widthOfBalances, -margin};
}

// Moves the card when another screen opens, because titles and buttons are elsewhere on that screen. Closes the card when the player must
// not be interrupted.
static Routine RepositionCardWhenScreenChanges(Ref<UiRect> card) {
    while (CanInterruptPlayer()) {
        const auto hasScreenChanged = [screen = CurrentScreen()] { return CurrentScreen() != screen || !CanInterruptPlayer(); };
        co_await Until(hasScreenChanged);
        if (CanInterruptPlayer()) card->SetAnchoredPosition(CardPosition(*card));
    }
    GameManager::instance->NotifiCationCLoseAnimation();
}

void GameManager::CheckAndShowNotification() {
    if (IsRacingOrMatchmaking()) std::erase_if(manageFriendsNotifications, std::not_fn(StaysInQueueDuringRace));
    if (manageFriendsNotifications.empty()) return;
    if (!CanOpenScreenNow()) {
        if (!waitingToShowCard) waitingToShowCard = StartRoutine(DelayNotificationToShow());
        return;
    }
    PlaySfx(SoundType::Notification);
    if (!isNotificationShown && notify_FriendInfoTab && notify_FriendInfoTabRect) ShowNextNotification();
}

void GameManager::ShowNextNotification() {
    isNotificationShown = true;
    notify_FriendInfoTab->object.SetActive(true);
    const std::shared_ptr<const FriendInfo> notification = manageFriendsNotifications.front();
    manageFriendsNotifications.erase(manageFriendsNotifications.begin());
    notify_FriendInfoTab->Notification_ConfigureCell(*notification);
    notify_FriendInfoTab->NotificationReceived(*notification);

    constexpr float slideDuration = 0.3f, displayDuration = 4; // s
    notifySequence.Stop();
    notifySequence = TweenSequence(this);
    const Vector2 position = CardPosition(*notify_FriendInfoTabRect);
    notify_FriendInfoTabRect->SetAnchoredPosition({position.x, notify_FriendInfoTabRect->AnchoredPosition().y});
    notifySequence.Append(TweenAnchoredPosition(*notify_FriendInfoTabRect, Axis::Y, position.y, slideDuration));
    notifySequence.Wait(displayDuration).Call([this] { NotifiCationCLoseAnimation(); }).InRealTime();
    cardPlacement = StartRoutine(RepositionCardWhenScreenChanges(notify_FriendInfoTabRect));
}

void GameManager::NotifiCationCLoseAnimation() {
    if (!isNotificationShown || !notify_FriendInfoTabRect) return;
    cardPlacement.Stop();
    notifySequence.Stop();
    notifySequence = TweenSequence(this);
    constexpr float hiddenY = 100, slideDuration = 0.2f; // hiddenY is above the upper edge of the screen
    notifySequence.Append(TweenAnchoredPosition(*notify_FriendInfoTabRect, Axis::Y, hiddenY, slideDuration)).InRealTime();
    notifySequence.Then([this] { OnCardClosed(); });
}

void GameManager::OnCardClosed() {
    isNotificationShown = false;
    if (notify_FriendInfoTab) notify_FriendInfoTab->object.SetActive(false);
    if (!manageFriendsNotifications.empty()) CheckAndShowNotification();
}

} // namespace zento
