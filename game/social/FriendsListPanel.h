#pragma once
#include "game/core/ui/PaginatedResueScrollList.h"
#include "game/multiplayer/FriendRecords.h"
#include "game/social/ConnectionBox.h"

#include <map>

namespace zento {

// The first five lists are the tabs of the friends screen, in the same order. The MM lists contain players to invite to a private race.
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

// The interface through which rows call the list that contains them.
class IFriendListPanel {
public:
    virtual ~IFriendListPanel() = default;
    virtual FriendsListType _listType() const = 0;
    virtual void OnClickChatButton(const FriendInfo& info) = 0;
    virtual void RefreshUI() = 0;
    virtual void Reload() = 0;
};

// Shows a list of players, such as the friends or the blocked players. Loads the list from the friends server page by page while the player
// scrolls. Caches all loaded lists and updates them when a notification arrives.
class FriendsListPanel : public Component, public ICellDataSource, public IFriendListPanel {
public:
    void OnEnable_Custom(FriendsListType type) { OpenList(type, LoadingCover::Shown); } // opens a list
    void OnDisable_Custom();                                                            // closes the open list
    void RefreshUI() override;                                          // shows the current content of the cache; the rows in view stay in place
    void Clear();                                                       // removes all lists from the cache
    void Reload() override;                                             // updates the open list from the server and removes all others from the cache
    void OnReceiveNotificationUpdateThisScreen(const FriendInfo& info); // updates the cached lists
    bool IsWaiting() const { return cover.IsShown(); }                  // true while the player waits for a page
    void UpdateSearchText(const std::string& text) { searchText = text; }

    int GetItemCount() override { return int(friendsInfo.size()); }
    void SetCellData(ICell& cell, int index) override;
    FriendsListType _listType() const override { return currentListType; }
    void OnClickChatButton(const FriendInfo& info) override;
    void Describe(Fields& fields) override;

private:
    using PageEntries = std::vector<FriendInfo>;
    using PageCallback = std::function<void(const PageEntries&)>;
    using SharedInfos = std::vector<std::shared_ptr<FriendInfo>>; // shared with the rows

    struct CacheData {
        int startIndex = 0;   // index of the next page
        bool loadMore = true; // true if the server has more pages
        bool fetchedFromServer = false;
        SharedInfos friendsInfo;

        // Finds the entry for the same player. An invitation to a race has an entry of its own.
        SharedInfos::iterator Find(const FriendInfo& info);
        void AddOrUpdate(const FriendInfo& info);
        void Remove(const FriendInfo& info);
        void MergeFirstPage(const Friends_ListData<FriendInfo>& page); // updates the list with a new version of its first page
    };

    bool IsInMatchMaking() const { return currentListType == FriendsListType::MM_MyFriends || currentListType == FriendsListType::MM_OnlinePlayers; }
    void OpenList(FriendsListType type, LoadingCover loadingCover);

    // Requests the next page. Calls `completion` with an empty page if there are no more pages.
    void GetFriendsList(PageCallback completion, LoadingCover loadingCover = LoadingCover::Shown);
    void OnFetchFailed(PageCallback completion);
    void LoadNextPage(bool isNext, FetchComplete onFetched); // called when the player scrolls to an end of the list
    void UpdateFirstPage();                                  // requests the first page again without blocking the screen
    void CancelPageRequest();

    void UpdateListToDictionary(const PageEntries& page); // adds a page to the cache
    void UpdateDataInScroll();                            // fills the scroll list, or shows a text if there are no players
    void ShowPlaceholder(bool hasNoPlayers);
    void UpdateInvitations(const FriendInfo& info); // adds an invitation, or removes it when it has ended

    Ref<PaginatedResueScrollList> pagelistManager;
    std::string assetReferenceToInstantiate; // content key of the template for a row
    Ref<SceneObject> thisScreenObj, noPlayersObj;
    Ref<SceneObject> findFriendsButton; // button that opens the tab FIND FRIENDS; can be null
    Ref<Label> noPlayerObjText;
    std::string searchText;
    // Invitations to private races, by the user ID of the host. In the search results, they are shown in the row of the host.
    std::map<int, std::shared_ptr<FriendInfo>> invitations;
    std::map<FriendsListType, CacheData> cacheData;
    FriendsListType currentListType = FriendsListType::None;
    WaitingCover cover;
    int listVersion = 0;     // incremented when a list is opened or closed; replies to earlier requests are ignored
    SharedInfos friendsInfo; // the players that are shown now
};

} // namespace zento
