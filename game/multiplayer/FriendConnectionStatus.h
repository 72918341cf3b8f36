#pragma once
#include <cstdint>

namespace zento {

// How another player stands to this one; the numbers are those of the friends' server.
enum class FriendConnectionStatus : uint8_t {
    None = 0,
    RequestSent = 1,
    RequestReceived = 2,
    Friend = 3,
    Receive_Invite = 4,
    Send_Invite = 5,
    Invitation_Sent = 6,
    Invitation_Accepted = 7,
    Invitation_Rejected = 8,
};

} // namespace zento
