/*
 * Keeps the client in contact with the friends server: one part connects and listens, the other
 * sends requests. ListenFriendsEvents turns the server's messages into notifications, a chat reply
 * and the active state that `socialRegister` passes on. A connection counts as active after a
 * "register" message that confirms the login, not as soon as the socket is open. Requests are
 * numbered, and `pendingFriendsRequests` holds the numbers still waiting, so that a reply and a
 * time-out cannot both finish the same request.
 */
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/LoggerUtils.h"
#include "game/core/ui/AtRest.h"
#include "game/core/ui/ScreensManager.h"
#include "game/multiplayer/MySocketManager.h"
#include "game/online/rest/NetworkManager.h"
#include "game/social/FriendsScreen.h"

// The messages of the friends server: friend requests, invitations and chat.
namespace zento {

void MySocketManager::Connect_FriendsList_Socket() {
    options.autoConnect = true;
    // The server closes a connection when the login that opened it ends. A new login therefore needs a new connection.
    const bool isNewLogin = requestHeaders["Authorization"] != GameDataManager::instance->Token();
    // This comparison has to come before SetHeadersFor_FriendsList, which stores the current token
    // in `requestHeaders`. After that call the two tokens would be equal, and a new login would go
    // unnoticed.
    if (isNewLogin) CloseServerConnection();
    SetHeadersFor_FriendsList();
    OpenServerConnection(NetworkManager::instance->mp_base_url);
}

// Replaces the complete set of headers, so a header added elsewhere is lost after this call.
void MySocketManager::SetHeadersFor_FriendsList() { requestHeaders = {{"Authorization", GameDataManager::instance->Token()}}; }

// ---- messages from the friends server ----

void MySocketManager::ListenFriendsEvents() {
    // The friends socket must exist before this function is called, because the pointer is used
    // without a check.
    Socket& socket = *_socket_ManageFriends;
    socket.Once(SOCKET_CONNECT, [this] { LoggerUtils::Log(&object, {"Manage Friends Socket CONNECTED"}); });
    socket.On(SOCKET_CONNECTING, [this] { LoggerUtils::Log(&object, {"Manage Friends CONNECTING..."}); });
    socket.On(SOCKET_RECONNECTED, [this] { LoggerUtils::Log(&object, {"Manage Friends RECONNECTED"}); });
    socket.On(SOCKET_RECONNECTING, [this] { LoggerUtils::Log(&object, {"Manage Friends RE-CONNECTING..."}); });
    socket.On(SOCKET_CONNECTION_ERROR, [this] { LoggerUtils::Log(&object, {"Manage Friends Connection Error"}); });
    // A lost connection makes the friends socket inactive at once. The reconnection handlers just
    // log, so it stays inactive until the server sends "register" again.
    socket.On(SOCKET_DISCONNECTED, [this] {
        LoggerUtils::Log(&object, {"Manage Friends Socket DISCONNECTED"});
        SetFriendsSocketActive(false);
    });
    // A state of 1 means logged in, and every other value counts as an ended login.
    // `hasFriendsLoginEnded` is set before the active state, so that listeners of `socialRegister`
    // already find the new value.
    socket.On("register", [this](int loginState) {
        constexpr int loggedIn = 1;
        hasFriendsLoginEnded = loginState != loggedIn;
        SetFriendsSocketActive(!hasFriendsLoginEnded);
        if (!hasFriendsLoginEnded) GameManager::instance->RemoveOutdatedNotifications();
    });
    socket.On("nc", [this](int notificationCount) {
        LoggerUtils::Log(&object, {"Manage Friends Notifications Count :: ", notificationCount});
        GameManager::instance->SetFriendNotiCount(notificationCount);
    });
    socket.On("friend_notification", Bind(&MySocketManager::OnFriendNotifications));
    socket.On("get_chat", Bind(&MySocketManager::OnChatRequested));
}

// The field is stored before the event is raised, so a listener that reads it sees the same state
// as the one it is given.
void MySocketManager::SetFriendsSocketActive(bool isActive) {
    isFriendsSocketActive = isActive;
    socialRegister.Raise(isActive);
}

// The server gets one reply for the whole batch, however many notifications it contains.
void MySocketManager::OnFriendNotifications(const std::vector<FriendInfo>& notifications, const SocketReply& reply) {
    LoggerUtils::Log(&object, {"friend_notification :: ", int(notifications.size())});
    for (const FriendInfo& notification : notifications) GameManager::instance->AddToNotificationsList(notification);
    // During a race, chat messages are not shown. The reply `false` makes the server send them again later.
    const bool areShown = !IsRacingOrMatchmaking();
    reply(areShown);
}

// Sends the server the chat messages that this client has loaded from the chat with one player.
void MySocketManager::OnChatRequested(int userId, const SocketReply& reply) {
    // If the friends screen does not exist, `chat` stays empty and is sent like that, so the
    // server's question is answered in either case.
    Friends_ListData<ChatMessageDetails> chat;
    if (auto* friends = FindScreen<FriendsScreen>(ScreenName::FriendsScreen)) friends->GetChat(userId, chat);
    LoggerUtils::Log(&object, {"SEND CHAT HISTORY :: ", int(chat.data.size())}); // only the number: the messages are private
    reply(chat);
}

// ---- requests to the friends server ----

void MySocketManager::Emit_ManageFriends_SingleEvents(const std::string& event, std::function<void(bool)> onComplete, Value::List parameters) {
    // A failed request and a reply of `false` look the same to `onComplete`. The handlers run
    // later, so they hold their own copies of `event` and `onComplete`. The callback is optional,
    // hence the checks.
    const auto reportFailure = [onComplete] {
        if (onComplete) onComplete(false);
    };
    const auto reportReply = [event, onComplete](const bool& reply) {
        LogFriendsReply(event, " ACK RECEIVED ", reply);
        if (onComplete) onComplete(reply);
    };
    SendFriendsRequest<bool>(event, parameters, reportFailure, reportReply);
}

// Emits directly on the socket, without the numbering and the time limit of StartFriendsRequest.
// Without a socket it returns and does not call `onComplete`.
void MySocketManager::EmitInviteReject(const std::string& invitedRoomId, std::function<void(bool)> onComplete) {
    LoggerUtils::Log(&object, {"Private Race Invite Reject ", invitedRoomId});
    if (!_socket_ManageFriends) return;
    _socket_ManageFriends->Emit(EVENT_PRIVATE_RACE_INVITE_REJECT, {invitedRoomId}, [onComplete](bool isDone) {
        if (onComplete) onComplete(isDone);
    });
}

// The request's number is part of the key, so that requests running at the same time have separate
// timers.
static std::string FriendsTimerKey(int request) { return TimerKey(TimerEventType::ManageFriendsTimeOut, std::to_string(request)); }

// Returns the number with which EndFriendsRequest must be called when the reply comes. If the last
// request was 7, this one is 8 and has 15 seconds.
int MySocketManager::StartFriendsRequest(Action onTimeOut) {
    constexpr int timeLimit = 15; // seconds
    ++lastFriendsRequest;
    const int request = lastFriendsRequest;
    pendingFriendsRequests.insert(request);
    const auto giveUp = [this, request, onTimeOut] {
        // The number is erased before `onTimeOut` runs. A reply that comes afterwards then gets
        // `false` from EndFriendsRequest.
        pendingFriendsRequests.erase(request);
        if (onTimeOut) onTimeOut();
    };
    EventTimer::instance->RegisterForTimer(FriendsTimerKey(request), timeLimit, {}, giveUp, this);
    return request;
}

// Returns true if the request was still waiting. False means that it has timed out or was ended
// before, so the reply is too late to be used.
bool MySocketManager::EndFriendsRequest(int request) {
    EventTimer::instance->RemoveEvent(FriendsTimerKey(request));
    const size_t removedCount = pendingFriendsRequests.erase(request);
    return removedCount > 0;
}

// ---- logging ----

// Logs a request and its parameters. Of chat messages and reports, only the length is logged, since their texts are private.
void MySocketManager::LogFriendsRequest(const std::string& event, const Value::List& parameters) {
    LoggerUtils::Log({"EMIT ", event});
    const bool isPrivate = event == "send_msg" || event.starts_with("report") || event.starts_with("view_details_report");
    for (size_t i = 0; i < parameters.size(); ++i) {
        // Other values of a private event, such as numbers, are logged in full. The text "hello"
        // as parameter 1 is logged as "1 text of 5".
        if (isPrivate && parameters[i].IsText()) LoggerUtils::Log({int(i), " text of ", int(parameters[i].ToText().size())});
        else LoggerUtils::Log({int(i), " ", parameters[i]});
    }
}

void MySocketManager::LogFriendsReply(const std::string& event, const char* what, const Value& reply) { LoggerUtils::Log({event, what, reply}); }

} // namespace zento
