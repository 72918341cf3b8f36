/*
 * Loads lists of players page by page, keeps them in a cache per list type and feeds the rows of
 * the scroll list. OpenList() shows a cached list at once or requests its first page; later pages
 * arrive through LoadNextPage() and are added to the same cache. Notifications change the cache
 * first, and RefreshUI() then copies it to friendsInfo, from which the rows are filled. Each
 * request remembers listVersion, so a reply that arrives after the list was closed or replaced is
 * dropped.
 */
#include "game/social/FriendsListPanel.h"

#include "engine/ui/Label.h"
#include "game/multiplayer/MySocketManager.h"
#include "game/social/FriendDetails.h"
#include "game/social/FriendsScreen.h"

#include <algorithm>

namespace zento {

using Type = FriendsListType;
using Status = FriendConnectionStatus;

static const RegisterComponent<FriendsListPanel> friendsListPanel("FriendsListPanel");

namespace {
struct ListSettings {
    const char* event;     // name of the request to the friends server
    const char* emptyText; // shown if the list has no players; if this is empty, the previous text stays
};
// Indexed by FriendsListType.
constexpr ListSettings listSettings[] = {
    {"get_frds", "NO FRIENDS"},    {"find_players", "NO PLAYER FOUND"}, {"notifications", "NO NEW NOTIFICATION"},
    {"get_frds", "NO NEW CHAT"},   {"blocklist", "NO ONE BLOCKED"},     {"friend_request", ""},
    {"search", "NO PLAYER FOUND"}, {"mm_friends", "NO FRIENDS YET"},    {"mm_find_players", "NOBODY ELSE IS ONLINE"},
};

// Relies on the order of the enum: Receive_Invite and all values after it count as invitations.
bool IsInvitation(const FriendInfo& info) { return info.connection_status >= Status::Receive_Invite; }

enum class ListChange { None, AddOrUpdate, UpdateOnly, Remove };

// Returns how a cached list has to change when a notification about a player arrives.
ListChange ChangeForNotification(Type list, const FriendInfo& info) {
    // A player who moves must leave the old lists, so each list that isn't named gets Remove.
    // Example: when a player becomes a Friend, Chat gets AddOrUpdate and FindFriends gets Remove.
    const auto moveTo = [list](std::initializer_list<Type> newLists) {
        const bool isInNewLists = std::ranges::find(newLists, list) != newLists.end();
        return isInNewLists ? ListChange::AddOrUpdate : ListChange::Remove;
    };
    // Relies on the order of FriendsListType: SearchList (6) and the values after it are greater
    // than FriendRequests (5).
    const bool isUpdatedElsewhere = list > Type::FriendRequests; // search results and the lists for private races
    if (isUpdatedElsewhere) return ListChange::None;
    // Must come before the test for blocked players: a rejected invitation only removes the entry
    // from Notifications and says nothing about the other lists.
    if (info.connection_status == Status::Invitation_Rejected) return list == Type::Notifications ? ListChange::Remove : ListChange::None;
    // Being blocked takes precedence over the connection status, so a blocked friend is removed
    // from MyFriends and Chat.
    if (info.is_b == 1) return moveTo({Type::BlockedList});
    switch (info.connection_status) {
    case Status::None: return moveTo({Type::FindFriends});
    // The row of this player may need a new look, but a list that doesn't contain the player must
    // not gain an entry.
    case Status::RequestSent: return ListChange::UpdateOnly;
    case Status::Friend: return moveTo({Type::MyFriends, Type::Chat});
    case Status::RequestReceived: return list == Type::BlockedList ? ListChange::None : moveTo({Type::Notifications, Type::FriendRequests});
    default: return ListChange::None;
    }
}

// Returns false if a player has left the list since its first page was loaded. The server may still send such players in later pages.
bool BelongsTo(Type list, const FriendInfo& info) {
    const bool isFriend = info.connection_status == Status::Friend;
    const bool isBlocked = info.is_b == 1;
    switch (list) {
    case Type::MyFriends:
    case Type::Chat: return isFriend;
    case Type::FindFriends: return !isFriend && !isBlocked;
    case Type::BlockedList: return isBlocked;
    default: return true;
    }
}
} // namespace

void FriendsListPanel::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("pagelistManager", pagelistManager)("assetReferenceToInstantiate", assetReferenceToInstantiate);
    fields("thisScreenObj", thisScreenObj)("noPlayersObj", noPlayersObj)("noPlayerObjText", noPlayerObjText)("wayToFriends", findFriendsButton);
}

// ---- the cache ----

FriendsListPanel::SharedInfos::iterator FriendsListPanel::CacheData::Find(const FriendInfo& info) {
    // Both the user ID and the kind of entry must match. A player with ID 42 can therefore have
    // two entries in Notifications, one for a friend request and one for an invitation, and
    // removing one leaves the other.
    const auto isSameEntry = [&info](const std::shared_ptr<FriendInfo>& entry) {
        return entry->user_id == info.user_id && IsInvitation(*entry) == IsInvitation(info);
    };
    return std::ranges::find_if(friendsInfo, isSameEntry);
}

void FriendsListPanel::CacheData::AddOrUpdate(const FriendInfo& info) {
    const auto entry = Find(info);
    if (entry != friendsInfo.end()) {
        (*entry)->UpdateValues_Screen(info);
        return;
    }
    // Invitations are urgent, so they go to the top of the list.
    const auto position = IsInvitation(info) ? friendsInfo.begin() : friendsInfo.end();
    friendsInfo.insert(position, std::make_shared<FriendInfo>(info));
}

void FriendsListPanel::CacheData::Remove(const FriendInfo& info) {
    const auto entry = Find(info);
    if (entry == friendsInfo.end()) return;
    friendsInfo.erase(entry);
    // The server may have removed the player from its list, too. Start the next page one player earlier, so that nobody is skipped.
    startIndex = std::max(0, startIndex - 1);
}

void FriendsListPanel::CacheData::MergeFirstPage(const Friends_ListData<FriendInfo>& page) {
    // Example: the cache holds A, B, C, D and the new first page is B, E. With more pages on the
    // server the result is B, E, A, C, D; without more pages it is B, E. Entries that were matched
    // are erased from friendsInfo on the way, so what remains there at the end are the players
    // missing from the page.
    SharedInfos mergedInfos;
    for (const FriendInfo& info : page.data) {
        const auto entry = Find(info);
        if (entry == friendsInfo.end()) {
            mergedInfos.push_back(std::make_shared<FriendInfo>(info));
            continue;
        }
        // Keep the object, because rows may share it.
        **entry = info;
        // Copy the pointer before erasing, because erase() makes `entry` invalid.
        mergedInfos.push_back(*entry);
        friendsInfo.erase(entry);
    }

    // Players who are missing from the first page may be on a later page. If there is no later page, they have left the list.
    loadMore = page.load_more == 1;
    if (loadMore) mergedInfos.insert(mergedInfos.end(), friendsInfo.begin(), friendsInfo.end());
    startIndex = page.end_index; // load the later pages again, because they may have changed, too
    friendsInfo = std::move(mergedInfos);
}

// currentListType stays as it is, so Reload() can open the same list again afterwards.
void FriendsListPanel::Clear() {
    CancelPageRequest();
    cacheData.clear();
    invitations.clear();
    friendsInfo.clear();
}

void FriendsListPanel::OnReceiveNotificationUpdateThisScreen(const FriendInfo& received) {
    const FriendInfo info = received; // a copy, because `received` may be a cache entry that is removed below
    UpdateInvitations(info);
    if (info.connection_status == Status::Receive_Invite) {
        const auto notifications = cacheData.find(Type::Notifications);
        // A list that was not loaded yet is left alone, because its first page is still to come
        // from the server. The invitation is kept in `invitations` in any case.
        if (notifications != cacheData.end() && notifications->second.fetchedFromServer) notifications->second.AddOrUpdate(info);
    } else {
        // This includes a list whose first page is still on its way, because OpenList() creates
        // the cache entry before it sends the request.
        for (auto& [list, cache] : cacheData) {
            const ListChange change = ChangeForNotification(list, info);
            const bool mustUpdate = change == ListChange::UpdateOnly && cache.Find(info) != cache.friendsInfo.end();
            if (change == ListChange::AddOrUpdate || mustUpdate) cache.AddOrUpdate(info);
            else if (change == ListChange::Remove) cache.Remove(info);
        }
    }
    // ChangeForNotification() returns None for search results, so they are updated here. Players
    // are neither added nor removed, because the results have to match the search text and not the
    // status.
    if (currentListType == Type::SearchList) {
        CacheData& searchResults = cacheData[Type::SearchList];
        const auto entry = searchResults.Find(info);
        if (entry != searchResults.friendsInfo.end()) (*entry)->UpdateValues_Screen(info);
    }
    if (ScreensManager::instance->currentScreen == ScreenName::FriendsScreen) RefreshUI();
}

void FriendsListPanel::UpdateInvitations(const FriendInfo& info) {
    // There is one invitation per host, so a newer one replaces the older one.
    if (info.connection_status == Status::Receive_Invite) invitations[info.user_id] = std::make_shared<FriendInfo>(info);
    if (info.connection_status != Status::Invitation_Rejected) return;
    const auto invitation = invitations.find(info.user_id);
    // Compare the rooms, because the end of an old invitation can arrive after a new one. Example:
    // if the host has invited to room 9 since then, a rejection for room 7 must not remove the new
    // invitation.
    if (invitation != invitations.end() && invitation->second->roomid == info.roomid) invitations.erase(invitation);
}

// ---- opening and closing ----

void FriendsListPanel::OpenList(FriendsListType type, LoadingCover loadingCover) {
    // Must run before currentListType changes, because it uses the old type to decide which cache
    // to drop. A second search also depends on this: the old results are erased, so the new text
    // is requested.
    OnDisable_Custom();
    currentListType = type;
    if (type != Type::SearchList) searchText.clear();
    CacheData& cache = cacheData[type];
    // Must be set before GetFriendsList(), which sends no request if the scroll list can't load
    // more. A new cache entry starts with loadMore set to true.
    pagelistManager->SetCanLoadRightOrBottom(cache.loadMore);
    pagelistManager->SetCanLoadLeftOrTop(false);
    object.SetActive(true);
    if (cache.fetchedFromServer) {
        friendsInfo = cache.friendsInfo;
        UpdateDataInScroll();
        return;
    }
    // UpdateListToDictionary() has to come first, because it fills friendsInfo, which
    // UpdateDataInScroll() checks for being empty.
    const auto onFirstPage = [this](const PageEntries& page) {
        UpdateListToDictionary(page);
        UpdateDataInScroll();
    };
    GetFriendsList(onFirstPage, loadingCover);
}

void FriendsListPanel::OnDisable_Custom() {
    CancelPageRequest();
    // Search results and the lists for private races are loaded again each time.
    if (currentListType == Type::SearchList || IsInMatchMaking()) cacheData.erase(currentListType);
    friendsInfo.clear();
    constexpr bool destroysRows = false;
    pagelistManager->Clear(destroysRows);
    ShowPlaceholder(false);
    object.SetActive(false);
}

void FriendsListPanel::Reload() {
    // The other lists are loaded from the server again when they are opened next time.
    std::erase_if(cacheData, [this](const auto& cachedList) { return cachedList.first != currentListType; });
    invitations.clear();
    const auto openList = cacheData.find(currentListType);
    if (openList != cacheData.end() && openList->second.fetchedFromServer) {
        UpdateFirstPage();
        return;
    }
    const bool wasVisible = object.IsActiveSelf(); // false while a chat is shown instead of the list
    Clear();
    OpenList(currentListType, LoadingCover::Hidden); // the player hasn't requested anything, so don't block the screen
    // OpenList() activates the object, which would show the list on top of an open chat.
    object.SetActive(wasVisible);
}

void FriendsListPanel::UpdateFirstPage() {
    constexpr int firstPage = 0;
    Value::List parameters{firstPage};
    if (currentListType == Type::SearchList) parameters.push_back(searchText);
    // The list on the screen stays usable during this request. If it is closed or replaced in the
    // meantime, listVersion differs and the page is ignored, since it would otherwise be merged
    // into the cache of another list.
    const auto onPage = WhileAlive(this, [this, requestedVersion = listVersion](const Friends_ListData<FriendInfo>& page) {
        if (listVersion != requestedVersion) return;
        CacheData& cache = cacheData[currentListType];
        cache.MergeFirstPage(page);
        pagelistManager->SetCanLoadRightOrBottom(cache.loadMore);
        RefreshUI();
    });
    MySocketManager::instance->GetFriendsList<FriendInfo>(listSettings[size_t(currentListType)].event, onPage, {}, parameters);
}

void FriendsListPanel::RefreshUI() {
    const auto cache = cacheData.find(currentListType);
    // While the object is inactive, for example during a chat, the rows are not updated. Whoever
    // activates it again has to call this method afterwards.
    if (!object.IsActiveSelf() || cache == cacheData.end() || !cache->second.fetchedFromServer) return;
    const bool wasEmpty = friendsInfo.empty();
    friendsInfo = cache->second.friendsInfo;
    // Changing between no players and some players switches the placeholder, so the scroll list is
    // built again. Otherwise it only learns the new size and keeps its position.
    if (wasEmpty || friendsInfo.empty()) {
        constexpr bool destroysRows = false;
        pagelistManager->Clear(destroysRows);
        UpdateDataInScroll();
        return;
    }
    constexpr int anyItemMayHaveChanged = -1;
    pagelistManager->SetContentSize(anyItemMayHaveChanged);
}

// ---- pages ----

void FriendsListPanel::CancelPageRequest() {
    // The request itself goes on, but its reply no longer matches. Example: a request made at
    // version 4 is ignored once the version is 5.
    ++listVersion;
    cover.Hide();
}

void FriendsListPanel::GetFriendsList(PageCallback completion, LoadingCover loadingCover) {
    // Completing with an empty page lets the caller finish in the usual way: a first page shows
    // the placeholder, a later page reports no new rows.
    if (!pagelistManager->CanLoadRightOrBottom()) {
        completion({});
        return;
    }
    if (loadingCover == LoadingCover::Shown && !IsInMatchMaking()) cover.Show();
    const auto onPage = WhileAlive(this, [this, requestedVersion = listVersion, completion](const Friends_ListData<FriendInfo>& page) {
        if (listVersion != requestedVersion) return;
        cover.Hide();
        CacheData& cache = cacheData[currentListType];
        cache.loadMore = page.load_more == 1;
        // After the last page the index stays, as no further page will be requested from it.
        if (cache.loadMore) cache.startIndex = page.end_index;
        pagelistManager->SetCanLoadRightOrBottom(cache.loadMore);
        completion(page.data);
    });
    const auto onFailure = WhileAlive(this, [this, requestedVersion = listVersion, completion] {
        if (listVersion != requestedVersion) return;
        cover.Hide();
        OnFetchFailed(completion);
    });
    // Example: the first request sends 0. If its page has the end_index 20 and more pages follow,
    // the next request sends 20.
    Value::List parameters{cacheData[currentListType].startIndex};
    if (currentListType == Type::SearchList) parameters.push_back(searchText);
    MySocketManager::instance->GetFriendsList<FriendInfo>(listSettings[size_t(currentListType)].event, onPage, onFailure, parameters);
}

void FriendsListPanel::OnFetchFailed(PageCallback completion) {
    if (!IsInMatchMaking()) {
        // The version is taken again at the time of the failure, so the retry does nothing if the
        // player has opened another list while the question was shown.
        const Action retry = [this, requestedVersion = listVersion, completion] {
            if (listVersion == requestedVersion) GetFriendsList(completion);
        };
        OfferToRetry(this, FindScreen<Screen_Base>(ScreenName::FriendsScreen), retry);
        return;
    }
    // Don't offer to retry: a message box would interrupt the preparation of the race.
    if (!friendsInfo.empty()) {
        completion({}); // the scroll list stops waiting for the next page
        return;
    }
    noPlayerObjText->SetText("");
    ShowPlaceholder(true);
}

void FriendsListPanel::UpdateListToDictionary(const PageEntries& page) {
    CacheData& cache = cacheData[currentListType];
    // Each entry is copied, because its status may be changed below.
    for (FriendInfo info : page) {
        if (!BelongsTo(currentListType, info)) continue;
        if (IsInMatchMaking()) info.connection_status = Status::Send_Invite; // the row then shows the button INVITE
        // Pages can overlap, so a player who is already cached isn't added twice. The cached entry
        // keeps its values, except in Notifications, where the page replaces them.
        const auto entry = cache.Find(info);
        if (entry == cache.friendsInfo.end()) cache.friendsInfo.push_back(std::make_shared<FriendInfo>(info));
        else if (currentListType == Type::Notifications) **entry = info;
    }
    // Also set for an empty page, so that an empty list counts as loaded and isn't requested each
    // time it is opened.
    cache.fetchedFromServer = true;
    // This copies only the pointers. The cache and the shown list share the records, so a changed
    // value is seen in both.
    friendsInfo = cache.friendsInfo;
}

void FriendsListPanel::UpdateDataInScroll() {
    ShowPlaceholder(friendsInfo.empty());
    if (friendsInfo.empty()) {
        const std::string emptyText = listSettings[size_t(currentListType)].emptyText;
        if (!emptyText.empty()) noPlayerObjText->SetText(emptyText);
        pagelistManager->SetContentSizeToZero();
        return;
    }
    // This method runs again for each list that is opened, and without clearing, one scroll would
    // load several pages.
    pagelistManager->OnPagingChanged.Clear();
    pagelistManager->OnPagingChanged.Add(this, &FriendsListPanel::LoadNextPage);
    pagelistManager->InitAsync(*this, assetReferenceToInstantiate, [this] { pagelistManager->ToggleScrollBarOnLessItems(); });
}

void FriendsListPanel::LoadNextPage(bool isNext, FetchComplete onFetched) {
    if (!isNext) { // the list always starts with the first page, so there is no previous page
        onFetched(0, false);
        return;
    }
    const auto onPage = [this, onFetched](const PageEntries& page) {
        // Report the growth of the list and not the size of the page, because some players may be
        // filtered out or cached already. Example: 40 rows and a page of 20 with 3 known players
        // give 57 rows, so 17 are reported.
        const int previousCount = GetItemCount();
        UpdateListToDictionary(page);
        onFetched(GetItemCount() - previousCount, true);
    };
    GetFriendsList(onPage);
}

void FriendsListPanel::ShowPlaceholder(bool hasNoPlayers) {
    if (findFriendsButton) findFriendsButton->SetActive(currentListType == Type::MyFriends || currentListType == Type::Chat);
    noPlayersObj->SetActive(hasNoPlayers);
    thisScreenObj->SetActive(!hasNoPlayers);
}

// ---- rows ----

void FriendsListPanel::SetCellData(ICell& cell, int index) {
    // A negative index becomes a huge number in the cast, so it is rejected here, too.
    if (size_t(index) >= friendsInfo.size()) return;
    if (auto* row = dynamic_cast<FriendDetails*>(&cell)) row->UpdateListTypeVariable(this);
    std::shared_ptr<FriendInfo> info = friendsInfo[size_t(index)];
    const auto invitation = invitations.find(info->user_id);
    // Only this row gets the invitation; the search result stays unchanged, so the row shows it
    // again when the invitation has ended.
    if (currentListType == Type::SearchList && invitation != invitations.end()) info = invitation->second;
    cell.ConfigureCell(index, info, {});
}

void FriendsListPanel::OnClickChatButton(const FriendInfo& info) {
    if (auto* friends = FindScreen<FriendsScreen>(ScreenName::FriendsScreen)) friends->OnClickChatButton(info);
}

} // namespace zento
