/*
 * Fills one row of a player list, or the notification card, from a player record and sends the
 * requests that its buttons start. Filling stores the record in friendData, and SetUI then derives
 * the texts, the picture and the visible buttons from it. Most buttons lead to SendRequest, which
 * covers the screen until the server answers. If the server agrees to a change, the reply handler
 * alters the record first and then calls CheckANdRefreshUI, which redraws from it. A row can be
 * refilled while a request is running, so the callbacks carry the record they started with and
 * don't rely on friendData.
 */
#include "game/social/FriendDetails.h"

#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "engine/ui/Selectable.h"
#include "game/core/EventTimer.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/ui/CustomButton.h"
#include "game/multiplayer/MySocketManager.h"
#include "game/online/rest/NetworkManager.h"
#include "game/social/ConnectionBox.h"
#include "game/social/FriendsConnectFloatingScript.h"
#include "game/social/FriendsScreen.h"
#include "game/social/Opponent_playerInfo.h"

namespace zento {

using Status = FriendConnectionStatus;

static const RegisterComponent<FriendDetails> friendDetails("FriendDetails");

// Channels run from 0 to 1, so 235 of 255 becomes about 0.92 and 4 becomes about 0.016. The f
// suffix matters: integer division would give 0 for both.
static constexpr Colour yellow{1, 235 / 255.0f, 4 / 255.0f, 1}, grey{0.5f, 0.5f, 0.5f, 1}, green{0, 1, 0, 1};

// The quoted names are plain strings, so the compiler won't notice if one no longer matches its
// member after a rename.
void FriendDetails::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("playerNameText", playerNameText)("subText", subText)("invite_or_joinText", invite_or_joinText);
    fields("profilePic", profilePic)("active_status_Image", active_status_Image);
    fields("invite_or_joinButton", invite_or_joinButton)("thisButton", thisButton);
    fields("accept_reject_optionsObj", accept_reject_optionsObj)("invite_accept_reject_optionsObj", invite_accept_reject_optionsObj);
    fields("viewProfileButtonObj", viewProfileButtonObj)("unBlockBtnObj", unBlockBtnObj);
    fields("addFriendObj", addFriendObj)("cancelRequestObj", cancelRequestObj);
    fields.Operation("OnClick_Add_Or_Remove_Friend", &FriendDetails::OnClick_Add_Or_Remove_Friend, this);
    fields.Operation("OnClick_Accept_Request", &FriendDetails::OnClick_Accept_Request, this);
    fields.Operation("OnClick_Reject_Request", &FriendDetails::OnClick_Reject_Request, this);
    fields.Operation("OnClick_ViewProfile", &FriendDetails::OnClick_ViewProfile, this);
    fields.Operation("OnClick_InviteToGame", &FriendDetails::OnClick_InviteToGame, this);
    fields.Operation("OnClick_InviteAccept", &FriendDetails::OnClick_InviteAccept, this);
    fields.Operation("OnClick_InviteReject", &FriendDetails::OnClick_InviteReject, this);
    fields.Operation("OnClick_BlockButton", &FriendDetails::OnClick_BlockButton, this);
    fields.Operation("OnClick_UnBlockButton", &FriendDetails::OnClick_UnBlockButton, this);
    fields.Operation("OnClick_ChatButton", &FriendDetails::OnClick_ChatButton, this);
}

// ---- display ----

void FriendDetails::ConfigureCell(int, const Parameter& dataObject, Action) {
    // Without a record the row stays as it is and goes on showing its former player.
    const auto* player = dataObject.Get<SharedInfo>();
    if (!player || !*player) return;
    friendData = *player;
    isNotification = false;
    SetUI();
}

void FriendDetails::Notification_ConfigureCell(const FriendInfo& info) {
    // Makes a copy, unlike ConfigureCell, which shares the list's record. A change made from the
    // card therefore reaches a list only when CheckANdRefreshUI passes the record on.
    friendData = std::make_shared<FriendInfo>(info);
    isNotification = true;
    SetUI();
}

void FriendDetails::SetUI() {
    playerNameText->SetText(LiteralText(friendData->name) + " #" + std::to_string(friendData->user_id));
    // Must come before the row is filled any further. A download for the former player could
    // otherwise finish later and put the wrong picture in this row.
    pictureLoad.Stop();
    // The row is also filled again when only the player's status has changed. Their picture stays visible then.
    const bool hasPicture = IsFriend() && !friendData->pic_url.empty() && friendData->pic_url == shownPictureKey;
    // A row that passes from friend A to friend B shows the default picture until B's has loaded.
    // If A is filled in again with the same `pic_url`, the picture stays. A player who is no
    // longer a friend loses it here.
    if (!hasPicture) ShowDefaultPicture();
    if (object.IsActive()) Activated(); // loads the new player's picture
    // The card has no list, so its tap action is left alone here and set by NotificationReceived.
    if (friendListPanel) UpdateThisButton();
    UpdateConnectionStatus();
}

// Keeps the sprite and shownPictureKey in step: the key is empty whenever the default picture has
// been set.
void FriendDetails::ShowDefaultPicture() {
    profilePic->SetSprite(GameDataManager::instance ? GameDataManager::instance->defaultProfilePic.value : SpriteAsset());
    shownPictureKey.clear();
}

// A row can be activated before it has been filled, so friendData may still be null. Players who
// don't count as friends load nothing and keep the default picture.
void FriendDetails::Activated() {
    if (friendData && IsFriend() && !friendData->pic_url.empty()) pictureLoad = StartRoutine(LoadPicture(friendData->pic_url));
}

// A player with status Send_Invite counts as a friend in the MM_MyFriends list and gets a picture
// there. In another list the same status gives false.
bool FriendDetails::IsFriend() const {
    // In the lobby of a private race, the status of friends is about their invitation.
    const bool isInListOfFriends = friendListPanel && friendListPanel->_listType() == FriendsListType::MM_MyFriends;
    return isInListOfFriends || friendData->connection_status == Status::Friend;
}

// Takes the key by value, because the routine runs on after the caller has returned and friendData
// may point to another player by then. A null picture leads to the next attempt. With four
// failures the waits add up to 0.1 + 1 + 1 + 1 = 3.1 seconds, plus the downloads, and the row
// keeps the picture it has.
Routine FriendDetails::LoadPicture(std::string pictureKey) {
    constexpr int maxAttempts = 4;
    constexpr float firstDelay = 0.1f; // seconds; rows that scroll past quickly don't load their pictures
    constexpr float retryDelay = 1;    // seconds
    for (int attempt = 0; attempt < maxAttempts; ++attempt) {
        co_await RealSeconds(attempt == 0 ? firstDelay : retryDelay);
        // Empty until the reply arrives. If the download has failed, the reply is a null picture.
        const auto reply = std::make_shared<std::optional<SpriteAsset>>();
        // The callback owns a share of the reply, so a download that ends after the routine was
        // stopped still has a valid place to write to. Its result is then simply dropped.
        const auto onReply = [reply](bool, SpriteAsset picture) { *reply = std::move(picture); };
        NetworkManager::instance->GetTexture(GameManager::instance->picsUrl() + pictureKey, onReply, false);
        const auto hasReply = [reply] { return reply->has_value(); };
        co_await Until(hasReply);

        const SpriteAsset picture = **reply;
        if (!picture) continue;
        profilePic->SetSprite(picture);
        shownPictureKey = pictureKey;
        co_return;
    }
}

// Needs a list, so callers must check friendListPanel first.
void FriendDetails::UpdateThisButton() {
    const FriendsListType list = friendListPanel->_listType();
    const bool showsProfiles = list == FriendsListType::MyFriends || list == FriendsListType::FindFriends || list == FriendsListType::SearchList;
    const bool opensProfile = showsProfiles && friendData->connection_status != Status::Receive_Invite;
    const bool opensChat = list == FriendsListType::Chat;
    // Rows are reused. Without this, the handlers of earlier fills would pile up and a single tap
    // would run all of them.
    thisButton->onClick.Clear();
    thisButton->SetInteractable(opensProfile || opensChat);
    if (opensProfile) thisButton->onClick.Add(this, &FriendDetails::OnClick_ViewProfile);
    if (opensChat) thisButton->onClick.Add(this, &FriendDetails::OnClick_ChatButton);
}

void FriendDetails::ShowStatus(const std::string& text, const Colour& colour) {
    subText->SetText(LiteralText(text));
    subText->SetColour(colour);
}

// Clears the image and the text first, because UpdateStatusText sets only what its case needs.
// Send_Invite, for example, writes on the button and leaves subText empty.
void FriendDetails::UpdateConnectionStatus() {
    UpdateButtons();
    active_status_Image->object.SetActive(false);
    subText->SetText("");
    UpdateStatusText();
}

void FriendDetails::UpdateButtons() {
    const Status status = friendData->connection_status;
    const bool isChatMessage = friendData->msg_type != Friend_Message_Types::None;
    const bool isBlocked = friendData->is_b == 1;
    const bool isInChatList = friendListPanel && friendListPanel->_listType() == FriendsListType::Chat;
    // Chat messages and blocked players have none of the buttons that depend on the status.
    const auto hasStatus = [&](Status wantedStatus) { return !isChatMessage && !isBlocked && status == wantedStatus; };

    // A friend request can arrive while the player is pressing ADD. Keep the button until it is released. It then accepts the request.
    const auto* addButton = addFriendObj->Get<Selectable>();
    const bool keepsAddButton = hasStatus(Status::RequestReceived) && addButton->CurrentState() == Selectable::State::Pressed;
    // While ADD is held down, the accept and reject buttons stay hidden even though a request has
    // arrived. An update after the release swaps them in, unless the release itself has accepted
    // the request through AddOrRemoveFriend.
    accept_reject_optionsObj->SetActive(hasStatus(Status::RequestReceived) && !keepsAddButton);
    invite_accept_reject_optionsObj->SetActive(hasStatus(Status::Receive_Invite));
    invite_or_joinButton->object.SetActive(hasStatus(Status::Send_Invite));
    invite_or_joinButton->SetInteractable(hasStatus(Status::Send_Invite));

    // A friend gets the profile button in the friends list, but not in the chat list, and the card
    // never shows it.
    const bool isFriendOutsideChats = hasStatus(Status::Friend) && !isInChatList;
    const bool canViewProfile = hasStatus(Status::None) || hasStatus(Status::RequestSent) || isFriendOutsideChats;
    viewProfileButtonObj->SetActive(!isNotification && canViewProfile);
    addFriendObj->SetActive(!isNotification && (hasStatus(Status::None) || keepsAddButton));
    cancelRequestObj->SetActive(hasStatus(Status::RequestSent));
    // Tests isBlocked directly, because hasStatus is false for every status of a blocked player.
    unBlockBtnObj->SetActive(!isChatMessage && isBlocked);
}

// The order of the checks sets the priority: a chat message hides the blocked state, and the
// blocked state hides the connection status. A blocked friend without a message therefore shows
// "Blocked" and not "Online".
void FriendDetails::UpdateStatusText() {
    if (friendData->msg_type != Friend_Message_Types::None) return ShowStatus(friendData->msg, yellow);
    if (friendData->is_b == 1) return ShowStatus("Blocked", grey);
    switch (friendData->connection_status) {
    case Status::None:
    case Status::Friend: UpdateActiveStatus(); break;
    case Status::RequestSent: ShowStatus("Request Sent", yellow); break;
    case Status::RequestReceived: ShowStatus("Friend Request", yellow); break;
    // Passes the label's present colour back in, so only the text changes.
    case Status::Receive_Invite: ShowStatus(friendData->msg, subText->GetColour()); break;
    case Status::Send_Invite: invite_or_joinText->SetText("INVITE"); break;
    case Status::Invitation_Sent: ShowStatus("Invited", yellow); break;
    case Status::Invitation_Accepted: ShowStatus("Joined", yellow); break;
    case Status::Invitation_Rejected: break;
    }
}

void FriendDetails::UpdateActiveStatus() {
    // On the card, the status stands for the answer to a friend request: Friend means accepted and
    // None means declined. The same texts appear after the player has answered a request on the
    // card itself, because accepting sets Friend and rejecting sets None.
    if (isNotification) {
        const bool isFriend = friendData->connection_status == Status::Friend;
        ShowStatus(isFriend ? "   REQUEST ACCEPTED" : "   REQUEST DECLINED", yellow);
        return;
    }
    // Any value other than 0 counts as online. Only the image changes colour; the text is grey in
    // both cases.
    const bool isOnline = friendData->active_status != 0;
    active_status_Image->object.SetActive(true);
    active_status_Image->SetColour(isOnline ? green : grey);
    ShowStatus(isOnline ? "   Online" : "   Offline", grey);
}

// ---- the notification card ----

void FriendDetails::NotificationReceived(const FriendInfo& info) {
    const bool isFriendRequest = info.connection_status == Status::RequestReceived;
    const bool isNewFriend = info.connection_status == Status::Friend;
    const bool isChatMessage = info.msg_type != Friend_Message_Types::None;
    const bool isInFriendsScreen = ScreensManager::instance->currentScreen == ScreenName::FriendsScreen;
    // Invitations to a race can't be tapped, because they have buttons of their own.
    const bool opensFriendsScreen = (isFriendRequest || isNewFriend || isChatMessage) && !isInFriendsScreen;

    // The card is reused too, so the tap action of the previous notification has to go, even if
    // the new one gets none.
    thisButton->onClick.Clear();
    thisButton->SetInteractable(opensFriendsScreen);
    if (!opensFriendsScreen) return;
    // Copies the notification, because `info` is only a reference and the tap comes later.
    thisButton->onClick.Add(this, [this, notification = std::make_shared<FriendInfo>(info)] { OpenFriendsScreen(notification); });
}

void FriendDetails::OpenFriendsScreen(const SharedInfo& notification) {
    ScreensManager& screens = *ScreensManager::instance;
    // A tap during loading is ignored but keeps its handler, so the player can tap the card again
    // afterwards.
    if (screens.isLoadingOpened) return;
    thisButton->onClick.Clear();
    GameManager::instance->NotifiCationCLoseAnimation();
    if (auto* friendsButton = screens.friendsConnectFloaterIconScript.Get()) friendsButton->OpenFriendsScreen(notification->nav_key);

    const bool isChatMessage = notification->msg_type != Friend_Message_Types::None;
    // Friend requests and new friends are done once the screen has been opened. Only chat messages
    // go on to the chat.
    if (!isChatMessage) return;
    if (auto* friends = FindScreen<FriendsScreen>(ScreenName::FriendsScreen)) friends->OnClickChatButton(*notification);
}

// ---- changing the relationship ----

void FriendDetails::CheckANdRefreshUI(const SharedInfo& player) {
    // Compares the record itself, not the user ID. If the row was refilled with another record
    // during the request, it isn't redrawn from here. The caller must have changed the record
    // already, since this function only spreads the change.
    const bool isShownInThisRow = friendData == player;
    if (isShownInThisRow) UpdateConnectionStatus();

    // An action in a list also settles the player's friend request, so remove its notification.
    if (!isNotification) GameManager::instance->DismissFriendRequestFrom(player->user_id);

    auto* friends = FindScreen<FriendsScreen>(ScreenName::FriendsScreen);
    if (friends && friends->isActive) friends->UpdateDataReceivedFromNotification(*player);
    if (!isShownInThisRow && friendListPanel) friendListPanel->RefreshUI(); // another row may show the player now

    // Everything below is for the profile popup only. Updates that are needed on other screens
    // belong above this return.
    if (ScreensManager::instance->currentScreen != ScreenName::OpponentProfileInfoPopup) return;
    if (auto* profile = FindScreen<Opponent_playerInfo>(ScreenName::OpponentProfileInfoPopup))
        profile->UpdateStatus(player->user_id, player->connection_status, player->is_b);
}

// Nothing changes locally until the server agrees: the record is altered only in the reply
// handler, so a refusal or a missing reply leaves it as it was. The lambdas copy their arguments
// because they run after this call has returned.
void FriendDetails::RequestChange(const SharedInfo& player, const std::string& event, std::function<void(FriendInfo&)> applyChange, AnalyticsEntry analytics,
                                  const Value::List& moreParameters) {
    const auto onReply = [this, player, event, applyChange, analytics](const bool& isAccepted) {
        if (!isAccepted) {
            ShowRefusal(event, player->name);
            return;
        }
        // Comes before the refresh, which reads the new values from the record.
        applyChange(*player);
        if (analytics.value) GameManager::instance->FirebaseLogEvent("zen_social", analytics.parameter, analytics.value);
        CheckANdRefreshUI(player);
    };
    const Action retry = [this, player, event, applyChange, analytics, moreParameters] {
        RequestChange(player, event, applyChange, analytics, moreParameters);
    };
    // Works on a copy, so the list kept by `retry` doesn't contain the user ID. Each attempt then
    // inserts it exactly once, as the first parameter.
    Value::List parameters = moreParameters;
    parameters.insert(parameters.begin(), player->user_id);
    SendRequest<bool>(event, parameters, onReply, retry);
}

void FriendDetails::RequestStatusChange(const SharedInfo& player, const std::string& event, Status newStatus, AnalyticsEntry analytics,
                                        const Value::List& moreParameters) {
    const auto setStatus = [newStatus](FriendInfo& info) { info.connection_status = newStatus; };
    RequestChange(player, event, setStatus, analytics, moreParameters);
}

// One button serves opposite actions, and the status at the time of the tap decides between them.
// Removing a friend and withdrawing a request send the same event and differ only in what is
// logged.
void FriendDetails::AddOrRemoveFriend(const SharedInfo& player) {
    switch (player->connection_status) {
    case Status::None: RequestStatusChange(player, "request", Status::RequestSent, {"player", "add_friend"}); break;
    case Status::RequestReceived: AcceptRequest(player); break; // the friend request arrived while ADD was pressed
    case Status::Friend: RequestStatusChange(player, "cancel", Status::None, {"player", "remove_friend"}); break;
    case Status::RequestSent: RequestStatusChange(player, "cancel", Status::None, {"player", "cancel_request"}); break;
    // The null value keeps RequestChange from logging anything for the remaining statuses.
    default: RequestStatusChange(player, "cancel", Status::None, {"player", nullptr}); break;
    }
}

void FriendDetails::AcceptRequest(const SharedInfo& player) { RequestStatusChange(player, "accept", Status::Friend, {"notifications", "accept_request"}); }
// Sends "remove", not the "cancel" of AddOrRemoveFriend, although both end with status None.
void FriendDetails::OnClick_Reject_Request() { RequestStatusChange(friendData, "remove", Status::None, {"notifications", "remove_request"}); }

// Leaves connection_status untouched. Setting is_b is enough, because UpdateButtons and
// UpdateStatusText check it before the status.
void FriendDetails::BlockPlayer(const SharedInfo& player) {
    const auto setBlocked = [](FriendInfo& info) { info.is_b = 1; };
    RequestChange(player, "block", setBlocked, {"player", "block"});
}

void FriendDetails::OnClick_InviteToGame() {
    const int secondsUntilRace = EventTimer::instance->RemainingTime(TimerKey(TimerEventType::MultiplayerMatchMaking));
    // With 25 seconds left, RequestChange sends the user ID, the room ID and 25, in this order.
    const Value::List invitation{MySocketManager::instance->roomId, secondsUntilRace};
    RequestStatusChange(friendData, "invite", Status::Invitation_Sent, {"player", "invite_private_race"}, invitation);
}

// Goes straight to the socket manager, so there is no loading overlay and no offer to retry. If
// the rejection isn't confirmed, the invitation stays as it is.
void FriendDetails::OnClick_InviteReject() {
    const auto onReply = [this, inviter = friendData](bool isDone) {
        if (isDone) OnInvitationRejected(inviter);
    };
    MySocketManager::instance->EmitInviteReject(friendData->roomid, WhileAlive(this, onReply));
}

void FriendDetails::OnInvitationRejected(const SharedInfo& inviter) {
    // The same invitation may be on the notification card or still wait to be shown there.
    const auto isRejectedInvitation = [&inviter](const FriendInfo& notification) { return notification.IsInvitationTo(inviter->roomid); };
    GameManager::instance->DismissNotificationsIf(isRejectedInvitation);
    ScreensManager::instance->Toggle_FloaterIcon_ShowHide(true);
    // Set before the refresh below. With this status an invitation row has neither status text nor
    // accept and reject buttons.
    inviter->connection_status = Status::Invitation_Rejected;
    GameManager::instance->FirebaseLogEvent("zen_social", "player", "reject_private_race");
    CheckANdRefreshUI(inviter);
}

void FriendDetails::OnClick_ChatButton() {
    if (friendListPanel) friendListPanel->OnClickChatButton(*friendData);
}

// ---- requests to the friends server ----

static const std::string viewProfileEvent = "view_details";
// Shared by all rows, so the wait can be checked or cancelled without knowing which row started
// it. The pointer is weak: the overlay object lives only as long as the callbacks of its request
// hold it.
static std::weak_ptr<WaitingCover> profileCover; // the loading overlay of the last request for a profile

bool FriendDetails::IsLoadingProfile() {
    const auto cover = profileCover.lock();
    return cover && cover->IsShown();
}

// Hiding the overlay is the whole cancellation: both callbacks in SendRequest give up when they
// find it hidden. Nothing is sent to the server.
void FriendDetails::CancelProfileRequest() {
    if (const auto cover = profileCover.lock()) cover->Hide();
}

// The overlay also serves as the flag that tells whether an answer is still wanted. The reply and
// the failure both check it and then hide it, so whichever comes first is handled and the other
// does nothing. The template is defined in this source file, so it can only be used here.
template <class T>
void FriendDetails::SendRequest(const std::string& event, const Value::List& parameters, std::function<void(const T&)> onReply, Action retry) {
    // The notification card lies above the loading overlay. Ignore its buttons while another request is running.
    if (isNotification && ScreensManager::instance->isLoadingOpened) return;

    const auto cover = std::make_shared<WaitingCover>();
    cover->Show();
    // Other requests leave profileCover alone, so CancelProfileRequest can't cancel a block or an
    // invitation.
    if (event == viewProfileEvent) profileCover = cover;

    // If the overlay has been hidden already, the player has cancelled the request.
    const auto onAnswered = [cover, guardedReply = WhileAlive(this, onReply)](bool, const T& reply) {
        if (!cover->IsShown()) return;
        // Stays outside the guarded reply, so the overlay disappears even if the row no longer
        // exists. It is hidden before the reply is handled, because the handler may open a screen
        // or a message box.
        cover->Hide();
        guardedReply(reply);
    };
    // Looked up now, because another screen may be the current one when the request fails.
    const Ref screen = FindScreen<Screen_Base>(ScreensManager::instance->currentScreen);
    const CancelAction cancelAction = isNotification ? CancelAction::None : CancelAction::GoBack;
    const auto offerRetry = WhileAlive(this, [this, screen, retry, cancelAction] { OfferToRetry(this, screen, retry, cancelAction); });
    const auto onFailure = [cover, offerRetry] {
        if (!cover->IsShown()) return;
        cover->Hide();
        offerRetry();
    };
    // The socket manager is told not to repeat the request. Whether to try again is left to the
    // player through offerRetry.
    constexpr uint8_t noRetry = 0;
    MySocketManager::instance->Emit_ManageFriends_SingleEvent_ResponseData<T>(event, onAnswered, onFailure, noRetry, parameters);
}

// Doesn't use RequestChange, because the server answers with the player's new status and not with
// yes or no. Both the block and the status are replaced by what the reply implies.
void FriendDetails::UnblockPlayer(const SharedInfo& player) {
    const auto onReply = [this, player](const Status& newStatus) {
        player->is_b = 0;
        player->connection_status = newStatus;
        GameManager::instance->FirebaseLogEvent("zen_social", "player", "unblock");
        CheckANdRefreshUI(player);
    };
    SendRequest<Status>("unblock", {player->user_id}, onReply, [this, player] { UnblockPlayer(player); });
}

// Carries out the actions of the buttons in a player's profile. The row may show another player before the profile is closed, so this class
// keeps the player of the profile.
class FriendDetails::ProfileActions : public IFriendDetails {
public:
    ProfileActions(FriendDetails* row, const SharedInfo& player) : row(row), player(player) {}
    // The button actions run through the row, which sends the request and refreshes the screens.
    // Without the row they do nothing.
    void OnClick_Add_Or_Remove_Friend() override {
        if (row) row->AddOrRemoveFriend(player);
    }
    void OnClick_Accept_Request() override {
        if (row) row->AcceptRequest(player);
    }
    void OnClick_UnBlockButton() override {
        if (row) row->UnblockPlayer(player);
    }
    void OnClick_BlockButton() override {
        if (row) row->BlockPlayer(player);
    }
    // Works without the row, because it only writes to the shared record. It doesn't redraw
    // anything.
    void UpdateFriendConnectionStatus(Status status) override { player->connection_status = status; }

private:
    Ref<FriendDetails> row; // null after the list has been destroyed
    SharedInfo player;
};

void FriendDetails::RequestProfile(const SharedInfo& player) {
    const auto onReply = [this, player](const OpponentProfileInfo& profile) {
        const bool isEmpty = profile.l == 0; // levels start at 1
        if (isEmpty) {
            OnAccountMissing(*player);
            return;
        }
        // The profile is copied, because the reply is only a reference and the popup may still
        // have to load. The row may disappear during that time too, hence the second guard.
        const auto showProfile = WhileAlive(this, [this, player, profile] { ShowProfile(player, profile); });
        ScreensManager::instance->LoadScreen(ScreenName::OpponentProfileInfoPopup, showProfile);
    };
    SendRequest<OpponentProfileInfo>(viewProfileEvent, {player->user_id}, onReply, [this, player] { RequestProfile(player); });
}

void FriendDetails::OnAccountMissing(const FriendInfo& player) {
    ShowMessageBox(LiteralText(player.name) + " has deleted their account.", "ALERT", "OK");
    if (friendListPanel) friendListPanel->Reload();
}

void FriendDetails::ShowProfile(const SharedInfo& player, OpponentProfileInfo profile) {
    auto* popup = FindScreen<Opponent_playerInfo>(ScreenName::OpponentProfileInfoPopup);
    const bool isStillShown = friendData == player && object.IsActive(); // false if the list was scrolled or closed in the meantime
    if (!popup || !isStillShown) return;

    // Name, ID and relationship come from the record and replace whatever the reply held. The
    // online status goes the other way, from the reply into the record: if the record says 0 and
    // the reply 1, the row changes from "Offline" to "Online".
    profile.name = player->name;
    profile.user_id = player->user_id;
    profile.connection_status = player->connection_status;
    profile.is_b = player->is_b;

    const bool hasOnlineStatusChanged = player->active_status != profile.a_s;
    player->active_status = profile.a_s;
    if (hasOnlineStatusChanged) UpdateConnectionStatus();

    GameManager::instance->FirebaseLogEvent("zen_social", "player", "view_profile");
    // The popup gets its data before it is shown. ProfileActions holds the same record as the
    // list, so changes made in the profile reach the list as well.
    popup->CacheProfileInfoDetails(profile, std::make_shared<ProfileActions>(this, player));
    ScreensManager::instance->ShowScreenOnTop(ScreenName::OpponentProfileInfoPopup);
}

void FriendDetails::OnClick_InviteAccept() { JoinRace(friendData); }

// Identifies the race by the inviter's room, so the room ID is the only parameter. The status
// isn't changed and no refresh follows; AcceptInvitation takes over with the race details from the
// reply.
void FriendDetails::JoinRace(const SharedInfo& inviter) {
    // Don't remove the invitation yet. The player may still decline the bet, or lose the connection before joining.
    const auto onReply = [inviter](const MultiplayerRaceDetails& details) {
        GameManager::instance->FirebaseLogEvent("zen_social", "player", "join_private_race");
        MySocketManager::instance->AcceptInvitation(details, inviter->roomid);
    };
    SendRequest<MultiplayerRaceDetails>("join", {inviter->roomid}, onReply, [this, inviter] { JoinRace(inviter); });
}

} // namespace zento
