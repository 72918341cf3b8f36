#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/LoggerUtils.h"
#include "game/core/ui/AtRest.h"
#include "game/core/ui/ScreensManager.h"
#include "game/multiplayer/MySocketManager.h"
#include "game/online/rest/NetworkManager.h"
#include "game/social/FriendsScreen.h"

// The friends server, which shares a connection with the race server.
namespace zento {

void MySocketManager::Connect_FriendsList_Socket() {
    options.autoConnect = true;
    // The server closes a connection when the login that opened it ends. A new login therefore needs a new connection.
    if (requestHeaders["Authorization"] != GameDataManager::instance->Token()) DropManager();
    SetHeadersFor_FriendsList();
    InitializeManager(NetworkManager::instance->mp_base_url);
}

void MySocketManager::SetHeadersFor_FriendsList() { requestHeaders = {{"Authorization", GameDataManager::instance->Token()}}; }

void MySocketManager::ListenFriendsEvents() {
    Socket& socket = *_socket_ManageFriends;
    const auto log = [this](const char* text) { return [this, text] { LoggerUtils::Log(&object, {text}); }; };
    socket.Once(SOCKET_CONNECT, log("Manage Friends Socket CONNECTED"));
    socket.On(SOCKET_CONNECTING, log("Manage Friends CONNECTING..."));
    socket.On(SOCKET_RECONNECTED, log("Manage Friends RECONNECTED"));
    socket.On(SOCKET_RECONNECTING, log("Manage Friends RE-CONNECTING..."));
    socket.On(SOCKET_CONNECTION_ERROR, log("Manage Friends Connection Error"));
    socket.On(SOCKET_DISCONNECTED, [this] {
        LoggerUtils::Log(&object, {"Manage Friends Socket DISCONNECTED"});
        SetFriendsRegistered(false);
    });
    constexpr int registered = 1;
    socket.On("register", [this](int state) {
        hasFriendsLoginEnded = state != registered;
        SetFriendsRegistered(!hasFriendsLoginEnded);
        if (!hasFriendsLoginEnded) GameManager::instance->RemoveOutdatedNotifications();
    });
    socket.On("nc", [this](int count) {
        LoggerUtils::Log(&object, {"Manage Friends Notifications Count :: ", count});
        GameManager::instance->SetFriendNotiCount(count);
    });
    socket.On("friend_notification", [this](const std::vector<FriendInfo>& news, const SocketReply& reply) {
        LoggerUtils::Log(&object, {"friend_notification :: ", int(news.size())});
        for (const FriendInfo& info : news) GameManager::instance->AddToNotificationsList(info);
        reply(!IsRacingOrMatchmaking()); // false: not announced during a race, so the server sends chat messages again later
    });
    socket.On("get_chat", To(&MySocketManager::OnChatRequested));
}

void MySocketManager::SetFriendsRegistered(bool isRegistered) {
    isFriendsSocketActive = isRegistered;
    socialRegister.Raise(isRegistered);
}

// Sends the server the chat history with a player, as far as this client has it.
void MySocketManager::OnChatRequested(int userId, const SocketReply& reply) {
    Friends_ListData<ChatMessageDetails> chat;
    if (auto* friends = FindScreen<FriendsScreen>(ScreenName::FriendsScreen)) friends->GetChat(userId, chat);
    LoggerUtils::Log(&object, {"SEND CHAT HISTORY :: ", int(chat.data.size())}); // only the number: the messages are private
    reply(chat);
}

// ---- requests ----

void MySocketManager::Emit_ManageFriends_SingleEvents(const std::string& event, std::function<void(bool)> onComplete, Value::List parameters) {
    const auto complete = [onComplete](bool isDone) {
        if (onComplete) onComplete(isDone);
    };
    AskFriendsServer<bool>(
        event, parameters, [complete] { complete(false); },
        [event, complete](const bool& reply) {
            LogFriendsReply(event, " ACK RECEIVED ", reply);
            complete(reply);
        });
}

void MySocketManager::EmitInviteReject(const std::string& invitedRoomId, std::function<void(bool)> onComplete) {
    LoggerUtils::Log(&object, {"Private Race Invite Reject ", invitedRoomId});
    if (!_socket_ManageFriends) return;
    _socket_ManageFriends->Emit(EVENT_PRIVATE_RACE_INVITE_REJECT, {invitedRoomId}, [onComplete](bool isDone) {
        if (onComplete) onComplete(isDone);
    });
}

int MySocketManager::StartFriendsCountdown(Action onTimeOut) {
    constexpr int patience = 15; // seconds
    const int request = ++lastFriendsRequest;
    friendsRequests.insert(request);
    const auto giveUp = [this, request, onTimeOut] {
        friendsRequests.erase(request);
        if (onTimeOut) onTimeOut();
    };
    EventTimer::instance->RegisterForTimer(TimerKey(TimerEventType::ManageFriendsTimeOut, std::to_string(request)), patience, {}, giveUp, this);
    return request;
}

bool MySocketManager::EndFriendsCountdown(int request) {
    EventTimer::instance->RemoveEvent(TimerKey(TimerEventType::ManageFriendsTimeOut, std::to_string(request)));
    return friendsRequests.erase(request) > 0;
}

void MySocketManager::LogFriendsRequest(const std::string& event, const Value::List& parameters) {
    LoggerUtils::Log({"EMIT ", event});
    const bool isPrivate = event == "send_msg" || event.starts_with("report") || event.starts_with("view_details_report");
    for (size_t i = 0; i < parameters.size(); ++i) {
        if (isPrivate && parameters[i].IsText()) LoggerUtils::Log({int(i), " text of ", int(parameters[i].ToText().size())});
        else LoggerUtils::Log({int(i), " ", parameters[i]});
    }
}

void MySocketManager::LogFriendsReply(const std::string& event, const char* what, const Value& reply) { LoggerUtils::Log({event, what, reply}); }

} // namespace zento
