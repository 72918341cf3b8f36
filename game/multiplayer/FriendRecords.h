#pragma once
#include "engine/data/Fields.h"
#include "game/multiplayer/FriendConnectionStatus.h"
#include "game/online/records/AssetType.h"

// The data in the messages between the client and the friends server.
namespace zento {

// One page of a long list, such as the player's friends.
template <class T> struct Friends_ListData {
    int load_more = 0; // 1: more pages follow
    int end_index = 0; // index at which the next page starts
    std::vector<T> data;
    void Describe(engine::Fields& fields) { fields("load_more", load_more)("end_index", end_index)("data", data); }
};

enum class Friend_Message_Types : uint8_t { None = 0, ChatMessage = 1 };

// Another player in a list, or a notification about that player.
struct FriendInfo {
    std::string name;
    int user_id = 0, level = 0;
    std::string pic_id, pic_url;
    AssetType a_car_type{};
    int active_status = 0; // 0: offline
    FriendConnectionStatus connection_status = FriendConnectionStatus::None;
    std::string roomid; // ID of the private room that the player invites to
    int is_b = 0;       // 1: blocked
    Friend_Message_Types msg_type = Friend_Message_Types::None;
    std::string msg;                                   // a chat message, or the text of the notification
    int64_t t = 0;                                     // time of the chat message; milliseconds since 1970
    std::string show;                                  // if this is not empty, a new friend is not announced
    int nav_key = 0;                                   // tab of the friends screen that opens when the notification is tapped
    void UpdateValues_Screen(const FriendInfo& other); // copies everything except `pic_url`, `show` and `nav_key`
    bool IsFriendRequestFrom(int userId) const { return user_id == userId && connection_status == FriendConnectionStatus::RequestReceived; }
    bool IsInvitationTo(const std::string& room) const { return connection_status == FriendConnectionStatus::Receive_Invite && roomid == room; }
    void Describe(engine::Fields& fields) {
        fields("name", name)("user_id", user_id)("level", level)("pic_id", pic_id)("pic_url", pic_url)("a_car_type", a_car_type);
        fields("active_status", active_status)("connection_status", connection_status)("roomid", roomid)("is_b", is_b);
        fields("msg_type", msg_type)("msg", msg)("t", t)("show", show)("nav_key", nav_key);
    }
};

struct ChatMessageDetails {
    std::string m; // the text
    int64_t t = 0; // milliseconds since 1970
    int mine = 0;  // 1: written by the local player
    void Describe(engine::Fields& fields) { fields("m", m)("t", t)("mine", mine); }
};

// The profile of another player.
struct OpponentProfileInfo {
    std::string name, pic_id, pic_url;
    int a_car_type = 0;
    std::string ln;           // name of the league
    int l = 0, w = 0, wr = 0; // level, number of wins, wins in % of the races
    bool is_rep = false;      // true if the local player has reported this player
    int c_rep = 0;            // 1: the local player can report this player
    int is_nft = -1;
    int batch_id = -1;        // number of the badge, from 1; 0 or less: no badge
    int result_ListIndex = 0; // the player's row on the result screen
    int user_id = 0;
    FriendConnectionStatus connection_status = FriendConnectionStatus::None;
    int is_b = 0; // 1: blocked
    int a_s = 0;  // 0: offline
    void Describe(engine::Fields& fields) {
        fields("name", name)("pic_id", pic_id)("pic_url", pic_url)("a_car_type", a_car_type)("ln", ln)("l", l)("w", w)("wr", wr);
        fields("is_rep", is_rep)("c_rep", c_rep)("is_nft", is_nft)("batch_id", batch_id)("result_ListIndex", result_ListIndex);
        fields("user_id", user_id)("connection_status", connection_status)("is_b", is_b)("a_s", a_s);
    }
};

} // namespace zento
