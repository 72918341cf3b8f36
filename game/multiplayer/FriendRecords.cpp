/*
 * Replaces a record but restores three old values, saved before the assignment overwrites them.
 */
#include "game/multiplayer/FriendRecords.h"

namespace zento {

void FriendInfo::UpdateValues_Screen(const FriendInfo& other) {
    const FriendInfo oldInfo = *this;
    *this = other;
    pic_url = oldInfo.pic_url;
    show = oldInfo.show;
    nav_key = oldInfo.nav_key;
}

} // namespace zento
