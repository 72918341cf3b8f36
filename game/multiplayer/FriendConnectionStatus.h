#pragma once
#include <cstdint>

namespace zento {

// The relationship between the local player and another player, including friend requests and invitations to races. The friends server uses
// the same numbers, so don't change them.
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
