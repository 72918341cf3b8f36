#include "engine/ui/UiTweens.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/ManageScenes.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/ui/AtRest.h"
#include "game/core/ui/ScreensManager.h"
#include "game/economy/SpinWheelScreen.h"
#include "game/multiplayer/MySocketManager.h"
#include "game/race/GameHud_Training.h"
#include "game/social/FriendDetails.h"
#include "game/social/FriendsScreen.h"
#include "game/social/Opponent_playerInfo.h"
#include "game/social/ReferralPopup.h"

#include <algorithm>
#include <functional>

// Codes that links and push messages bring, and the tab that slides in with news of friends.
namespace zento {

static ScreenName CurrentScreen() { return ScreensManager::instance ? ScreensManager::instance->currentScreen : ScreenName::None; }

// ---- codes ----

static bool HasCodeFor(ScreenName screen) {
    return std::ranges::any_of(GameManager::instance->dynamicReferrals, [screen](const auto& referral) { return referral.first == screen; });
}

// Nothing that is yet to be finished would be covered, nor the code of an invitation, which a race would lose.
static bool MayOpen(ScreenName linked) {
    const auto* invitation = FindScreen<ReferralPopup>(ScreenName::ReferralPopup);
    const bool isInvited = CurrentScreen() == ScreenName::ReferralPopup && invitation && invitation->HasInvitation();
    return CanOpenScreenNow() && (!isInvited || linked == ScreenName::ReferralPopup);
}

// Unless the menu, or the player, has opened that screen meanwhile.
static Routine OpenWhenAtRest(ScreenName screen) {
    const auto isDue = [screen] { return MayOpen(screen) || !HasCodeFor(screen); };
    co_await Until(isDue);
    if (HasCodeFor(screen)) ScreensManager::instance->DeepLinkWhenAppIsOpen(screen);
}

void GameManager::AddReferralsToTheList(const std::string& key, const std::string& code) {
    const ScreenName screen = key == "refer" ? ScreenName::ReferralPopup : key == "pr" ? ScreenName::PrivateRaceScreen : ScreenName::None;
    if (screen == ScreenName::None) return;
    if (!HasCodeFor(screen)) dynamicReferrals.emplace_back(screen, code);
    StartRoutine(OpenWhenAtRest(screen));

    // The menu opens it after the race. One by oneself is left for it; the others would go on without the player.
    if (_gameStatus == GameStatus::AssetsDownloading || ManageScenes::CurrentScene != Scenes::Game_Play || IsOnboarding()) return;
    if (auto* hud = FindScreen<GameHud_Training>(ScreenName::GameHudTraining)) hud->Exit();
}

std::optional<std::string> GameManager::CheckAndGetDeeplinkCode(ScreenName screen) {
    const auto found = std::ranges::find_if(dynamicReferrals, [&](const auto& referral) { return referral.first == screen; });
    if (found == dynamicReferrals.end()) return {};
    std::string code = std::move(found->second);
    dynamicReferrals.erase(found);
    return code;
}

// ---- news of friends ----

static bool IsWorthShowing(const FriendInfo& info) {
    switch (info.connection_status) {
    case FriendConnectionStatus::RequestReceived:
    case FriendConnectionStatus::Receive_Invite: return true;
    case FriendConnectionStatus::Friend: return info.show.empty() || info.msg_type == Friend_Message_Types::ChatMessage;
    default: return info.msg_type == Friend_Message_Types::ChatMessage;
    }
}

// A message comes again when the line has swallowed the answer to it.
static bool IsShownAlready(const FriendInfo& info, const FriendDetails* card) {
    const FriendInfo* shown = card ? card->ShownPlayer() : nullptr;
    return shown && info.msg_type == Friend_Message_Types::ChatMessage && shown->user_id == info.user_id && shown->t == info.t;
}

// What else waits is old after a race, but the server has been told that a message is announced.
static bool OutlastsRace(const std::shared_ptr<const FriendInfo>& news) { return news->msg_type == Friend_Message_Types::ChatMessage; }

void GameManager::DismissNotificationsIf(const std::function<bool(const FriendInfo&)>& isOver) {
    std::erase_if(manageFriendsNotifications, [&isOver](const auto& news) { return isOver(*news); });
    const FriendInfo* shown = notify_FriendInfoTab ? notify_FriendInfoTab->ShownPlayer() : nullptr;
    if (shown && isOver(*shown)) NotifiCationCLoseAnimation();
}

void GameManager::DismissFriendRequestFrom(int userId) {
    DismissNotificationsIf([userId](const FriendInfo& news) { return news.IsFriendRequestFrom(userId); });
}

// Whoever has closed a room meanwhile, or withdrawn a request, has told nobody.
void GameManager::RemoveOutdatedNotifications() {
    if (manageFriendsNotifications.empty()) return;
    const auto forgetOthers = [](const Friends_ListData<FriendInfo>& page) {
        instance->DismissNotificationsIf([&page](const FriendInfo& news) {
            const auto isSame = [&news](const FriendInfo& known) {
                return known.user_id == news.user_id && known.connection_status == news.connection_status && known.roomid == news.roomid;
            };
            const bool isListed =
                news.connection_status == FriendConnectionStatus::Receive_Invite || news.connection_status == FriendConnectionStatus::RequestReceived;
            return isListed && page.load_more == 0 && std::ranges::none_of(page.data, isSame);
        });
    };
    MySocketManager::instance->GetFriendsList<FriendInfo>("notifications", forgetOthers, {}, {0});
}

void GameManager::DismissAllNotifications() {
    std::exchange(cardDelay, {}).Stop();
    manageFriendsNotifications.clear();
    NotifiCationCLoseAnimation();
    SetFriendNotiCount(0);
}

void GameManager::AddToNotificationsList(const FriendInfo& info) {
    const bool isAnswer = info.connection_status == FriendConnectionStatus::None || info.connection_status == FriendConnectionStatus::Friend;
    if (isAnswer) DismissFriendRequestFrom(info.user_id);
    auto* friends = FindScreen<FriendsScreen>(ScreenName::FriendsScreen);
    if (info.connection_status == FriendConnectionStatus::Invitation_Rejected) { // the room has closed, or this player is in it
        DismissNotificationsIf([room = info.roomid](const FriendInfo& news) { return news.IsInvitationTo(room); });
        if (friends && friends->isActive) friends->UpdateDataReceivedFromNotification(info);
        return;
    }
    const bool isRead = info.msg_type == Friend_Message_Types::ChatMessage && friends && friends->IsShowingChatWith(info.user_id);
    if (!IsRacingOrMatchmaking() && !isRead && IsWorthShowing(info) && !IsShownAlready(info, notify_FriendInfoTab)) {
        auto news = std::make_shared<const FriendInfo>(info);
        const auto older = std::ranges::find_if(manageFriendsNotifications, [&](const auto& queued) { return queued->user_id == info.user_id; });
        if (older != manageFriendsNotifications.end()) *older = std::move(news);
        else manageFriendsNotifications.push_back(std::move(news));

        if (CurrentScreen() == ScreenName::SpinWheelPopup) StartRoutine(DelayNotificationWhenSpinWheelRotating());
        else CheckAndShowNotification();
    }

    if (info.connection_status > FriendConnectionStatus::Receive_Invite) return;
    if (friends && friends->isActive) friends->UpdateDataReceivedFromNotification(info);
    const bool isRelation = info.connection_status <= FriendConnectionStatus::Friend && info.msg_type != Friend_Message_Types::ChatMessage;
    if (CurrentScreen() != ScreenName::OpponentProfileInfoPopup || !isRelation) return;
    if (auto* profile = FindScreen<Opponent_playerInfo>(ScreenName::OpponentProfileInfoPopup))
        profile->UpdateStatus(info.user_id, info.connection_status, info.is_b);
}

Routine GameManager::DelayNotificationToShow() {
    const auto isDue = [this] { return CanOpenScreenNow() || (IsRacingOrMatchmaking() && !std::ranges::all_of(manageFriendsNotifications, OutlastsRace)); };
    co_await Until(isDue);
    cardDelay = {};
    CheckAndShowNotification();
}

Routine GameManager::DelayNotificationWhenSpinWheelRotating() {
    const auto isAtRest = [] {
        const auto* wheel = FindScreen<SpinWheelScreen>(ScreenName::SpinWheelPopup);
        return !wheel || !wheel->isSpinning();
    };
    co_await Until(isAtRest);
    CheckAndShowNotification();
}

// From the middle of the upper edge. The friends screen has to stay in reach.
static Vector2 PlaceOfNews(const UiRect& card) {
    constexpr float below = -120, edge = 14, roomy = 2200, balances = 700;
    const float width = card.Parent() ? card.Parent()->Width() : roomy, aside = (width - card.Width()) / 2 - edge;
    const auto* friends = FindScreen<FriendsScreen>(ScreenName::FriendsScreen);
    if (!friends || !friends->isActive) {
        if (width >= roomy || CurrentScreen() == ScreenName::MainMenu) return {0, below};
        return {aside - balances, -edge}; // there a screen's title and its panels leave no room between them
    }
    return {friends->IsPanelOnTheRight() ? -aside : aside, -edge};
}

// Other screens have their titles and buttons elsewhere, and some must not be interrupted.
static Routine FollowScreens(Ref<UiRect> card) {
    while (CanInterruptPlayer()) {
        const auto hasChanged = [screen = CurrentScreen()] { return CurrentScreen() != screen || !CanInterruptPlayer(); };
        co_await Until(hasChanged);
        if (CanInterruptPlayer()) card->SetAnchoredPosition(PlaceOfNews(*card));
    }
    GameManager::instance->NotifiCationCLoseAnimation();
}

void GameManager::CheckAndShowNotification() {
    if (IsRacingOrMatchmaking()) std::erase_if(manageFriendsNotifications, std::not_fn(OutlastsRace));
    if (manageFriendsNotifications.empty()) return; // they were over before their card could come
    if (!CanOpenScreenNow()) {
        if (!cardDelay) cardDelay = StartRoutine(DelayNotificationToShow());
        return;
    }
    PlaySfx(SoundType::Notification);
    if (isNotificationShown || !notify_FriendInfoTab || !notify_FriendInfoTabRect) return;
    isNotificationShown = true;
    notify_FriendInfoTab->object.SetActive(true);
    const std::shared_ptr<const FriendInfo> next = manageFriendsNotifications.front();
    manageFriendsNotifications.erase(manageFriendsNotifications.begin());
    notify_FriendInfoTab->Notification_ConfigureCell(*next);
    notify_FriendInfoTab->NotificationReceived(*next);

    notifySequence.Stop();
    notifySequence = TweenSequence(this);
    const Vector2 place = PlaceOfNews(*notify_FriendInfoTabRect);
    notify_FriendInfoTabRect->SetAnchoredPosition({place.x, notify_FriendInfoTabRect->AnchoredPosition().y});
    notifySequence.Append(TweenAnchoredPosition(*notify_FriendInfoTabRect, Axis::Y, place.y, 0.3f));
    notifySequence.Wait(4).Call([this] { NotifiCationCLoseAnimation(); }).InRealTime();
    cardWatch = StartRoutine(FollowScreens(notify_FriendInfoTabRect));
}

void GameManager::NotifiCationCLoseAnimation() {
    if (!isNotificationShown || !notify_FriendInfoTabRect) return;
    cardWatch.Stop();
    notifySequence.Stop();
    notifySequence = TweenSequence(this);
    notifySequence.Append(TweenAnchoredPosition(*notify_FriendInfoTabRect, Axis::Y, 100, 0.2f)).InRealTime();
    notifySequence.Then([this] {
        isNotificationShown = false;
        if (notify_FriendInfoTab) notify_FriendInfoTab->object.SetActive(false);
        if (!manageFriendsNotifications.empty()) CheckAndShowNotification();
    });
}

} // namespace zento
