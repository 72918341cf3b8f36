#include "game/multiplayer/FriendRecords.h"

namespace zento {

void FriendInfo::UpdateValues_Screen(const FriendInfo& other) {
    const FriendInfo before = *this;
    *this = other;
    pic_url = before.pic_url;
    show = before.show;
    nav_key = before.nav_key;
}

} // namespace zento
