#pragma once
#include "engine/data/Fields.h"
#include "game/multiplayer/FriendConnectionStatus.h"
#include "game/online/records/AssetType.h"

// The records that the client and the friends server exchange.
namespace zento {

// One page of a list that the server sends in parts.
template <class T> struct Friends_ListData {
    int load_more = 0; // 1: more pages follow
    int end_index = 0; // index at which the next page starts
    std::vector<T> data;
    void Describe(engine::Fields& fields) { fields("load_more", load_more)("end_index", end_index)("data", data); }
};

enum class Friend_Message_Types : uint8_t { None = 0, ChatMessage = 1 };

struct FriendInfo {
    std::string name;
    int user_id = 0, level = 0;
    std::string pic_id, pic_url;
    AssetType a_car_type{};
    int active_status = 0;
    FriendConnectionStatus connection_status = FriendConnectionStatus::None;
    std::string roomid;
    int is_b = 0; // 1: blocked
    Friend_Message_Types msg_type = Friend_Message_Types::None;
    std::string msg;
    int64_t t = 0;
    std::string show;
    int nav_key = 0;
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
    std::string m;
    int64_t t = 0;
    int mine = 0; // 1: written by the local player
    void Describe(engine::Fields& fields) { fields("m", m)("t", t)("mine", mine); }
};

struct OpponentProfileInfo {
    std::string name, pic_id, pic_url;
    int a_car_type = 0;
    std::string ln;
    int l = 0, w = 0, wr = 0;
    bool is_rep = false;
    int c_rep = 0, is_nft = -1, batch_id = -1, result_ListIndex = 0, user_id = 0;
    FriendConnectionStatus connection_status = FriendConnectionStatus::None;
    int is_b = 0, a_s = 0;
    void Describe(engine::Fields& fields) {
        fields("name", name)("pic_id", pic_id)("pic_url", pic_url)("a_car_type", a_car_type)("ln", ln)("l", l)("w", w)("wr", wr);
        fields("is_rep", is_rep)("c_rep", c_rep)("is_nft", is_nft)("batch_id", batch_id)("result_ListIndex", result_ListIndex);
        fields("user_id", user_id)("connection_status", connection_status)("is_b", is_b)("a_s", a_s);
    }
};

} // namespace zento
