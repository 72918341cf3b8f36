#pragma once
#include "game/core/ui/PaginatedResueScrollList.h"
#include "game/multiplayer/FriendRecords.h"

#include <map>

namespace zento {

enum class FriendsListType : uint8_t {
    MyFriends = 0, FindFriends = 1, Notifications = 2, Chat = 3, BlockedList = 4, FriendRequests = 5, SearchList = 6, MM_MyFriends = 7,
    MM_OnlinePlayers = 8, None = 9,
};

// A list of players, which comes page by page from the friends' server. Each opening asks anew.
class FriendsListPanel : public Component, public ICellDataSource {
public:
    void OnEnable_Custom(FriendsListType type);
    void OnDisable_Custom();

    int GetItemCount() override { return int(friendsInfo.size()); }
    void SetCellData(ICell& cell, int index) override;
    void Describe(Fields& fields) override;

private:
    using Entries = std::vector<FriendInfo>;
    void GetFriendsList(std::function<void(const Entries&)> completion);
    void UpdateListToDictionary(const Entries& page);
    void UpdateDataInScroll();
    void ShowPlaceholder(bool hasNoPlayers);

    Ref<PaginatedResueScrollList> pagelistManager;
    std::string assetReferenceToInstantiate; // content key of a row
    Ref<SceneObject> thisScreenObj, noPlayersObj;
    FriendsListType currentListType = FriendsListType::None;
    int startIndex = 0; // of the next page
    int opening = 0;    // a page of an earlier one comes too late
    std::vector<std::shared_ptr<FriendInfo>> friendsInfo; // each player once, in the order in which they came
};

} // namespace zento
