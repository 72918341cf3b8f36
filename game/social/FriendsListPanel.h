#pragma once
#include "game/core/ui/PaginatedResueScrollList.h"
#include "game/multiplayer/FriendRecords.h"
#include "game/social/ConnectionBox.h"

#include <map>

namespace zento {

enum class FriendsListType : uint8_t {
    MyFriends = 0,
    FindFriends = 1,
    Notifications = 2,
    Chat = 3,
    BlockedList = 4,
    FriendRequests = 5,
    SearchList = 6,
    MM_MyFriends = 7,
    MM_OnlinePlayers = 8,
    None = 9,
};

// What a row asks of its list.
class IFriendListPanel {
public:
    virtual ~IFriendListPanel() = default;
    virtual FriendsListType _listType() const = 0;
    virtual void OnClickChatButton(const FriendInfo& info) = 0;
    virtual void RefreshUI() = 0;
};

// A list of players, which comes page by page from the friends' server. What has come is kept for each kind of list, and
// follows the news.
class FriendsListPanel : public Component, public ICellDataSource, public IFriendListPanel {
public:
    void OnEnable_Custom(FriendsListType type) { Open(type, true); }
    void OnDisable_Custom();
    void RefreshUI() override; // from what is kept
    void Clear();              // forgets all lists
    void Reload();             // asks for the open one anew, and forgets the others
    void OnReceiveNotificationUpdateThisScreen(const FriendInfo& info);
    bool IsWaiting() const { return cover.IsShown(); }
    void UpdateSearchText(const std::string& text) { searchText = text; }

    int GetItemCount() override { return int(friendsInfo.size()); }
    void SetCellData(ICell& cell, int index) override;
    FriendsListType _listType() const override { return currentListType; }
    void OnClickChatButton(const FriendInfo& info) override;
    void Describe(Fields& fields) override;

private:
    using Entries = std::vector<FriendInfo>;
    using Records = std::vector<std::shared_ptr<FriendInfo>>; // shared with the rows, in the order in which they came
    struct CacheData {
        int startIndex = 0; // of the next page
        bool loadMore = true, fetchedFromServer = false;
        Records friendsInfo;
        Records::iterator Find(const FriendInfo& info);
        void AddOrUpdate(const FriendInfo& info);
        void Remove(const FriendInfo& info);
        void MergeFirstPage(const Friends_ListData<FriendInfo>& page);
    };

    bool IsInMatchMaking() const { return currentListType == FriendsListType::MM_MyFriends || currentListType == FriendsListType::MM_OnlinePlayers; }
    void Open(FriendsListType type, bool hasCover); // while it loads
    void GetFriendsList(std::function<void(const Entries&)> completion, bool hasCover = true);
    void CatchUp(); // with what has changed on the server, while the player looks at the list
    void OnFetchFailed(std::function<void(const Entries&)> completion);
    void UpdateListToDictionary(const Entries& page);
    void UpdateDataInScroll();
    void ShowPlaceholder(bool hasNoPlayers);
    void DropRequest();

    Ref<PaginatedResueScrollList> pagelistManager;
    std::string assetReferenceToInstantiate; // content key of a row
    Ref<SceneObject> thisScreenObj, noPlayersObj;
    Ref<SceneObject> wayToFriends; // shown to who has none yet; not every list has it
    Ref<Label> noPlayerObjText;
    std::string searchText;
    std::map<FriendsListType, CacheData> cacheData;
    FriendsListType currentListType = FriendsListType::None;
    WaitingCover cover;
    int opening = 0;     // a page for an earlier one comes too late
    Records friendsInfo; // shown now
};

} // namespace zento
