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
struct Kind {
    const char *event, *emptyText; // without a text the one before stays
};
constexpr Kind kinds[] = {
    {"get_frds", "NO FRIENDS"},    {"find_players", "NO PLAYER FOUND"}, {"notifications", "NO NEW NOTIFICATION"},
    {"get_frds", "NO NEW CHAT"},   {"blocklist", "NO ONE BLOCKED"},     {"friend_request", ""},
    {"search", "NO PLAYER FOUND"}, {"mm_friends", "NO FRIENDS YET"},    {"mm_find_players", "NOBODY IS ONLINE"},
};

// An invitation has an entry of its own, beside what else there is to tell of that player.
bool IsInvitation(const FriendInfo& info) { return info.connection_status >= Status::Receive_Invite; }

enum class Change { None, Enter, Update, Leave };

// What news of a player do to a list.
Change ChangeOf(Type list, const FriendInfo& info) {
    const auto enterOnly = [list](std::initializer_list<Type> lists) { return std::ranges::find(lists, list) != lists.end() ? Change::Enter : Change::Leave; };
    if (list > Type::FriendRequests) return Change::None;
    if (info.connection_status == Status::Invitation_Rejected) return list == Type::Notifications ? Change::Leave : Change::None;
    if (info.is_b == 1) return enterOnly({Type::BlockedList});
    switch (info.connection_status) {
    case Status::None: return enterOnly({Type::FindFriends});
    case Status::RequestSent: return Change::Update; // asked from another list, or from his profile
    case Status::Friend: return enterOnly({Type::MyFriends, Type::Chat});
    case Status::RequestReceived: return list == Type::BlockedList ? Change::None : enterOnly({Type::Notifications, Type::FriendRequests});
    default: return Change::None;
    }
}

// The server may go on with a list as it was when the first page was asked for, with those who have left it since.
bool BelongsTo(Type list, const FriendInfo& info) {
    const bool isFriend = info.connection_status == Status::Friend, isBlocked = info.is_b == 1;
    if (list == Type::MyFriends || list == Type::Chat) return isFriend;
    if (list == Type::FindFriends) return !isFriend && !isBlocked;
    return isBlocked || list != Type::BlockedList;
}
} // namespace

void FriendsListPanel::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("pagelistManager", pagelistManager)("assetReferenceToInstantiate", assetReferenceToInstantiate);
    fields("thisScreenObj", thisScreenObj)("noPlayersObj", noPlayersObj)("noPlayerObjText", noPlayerObjText)("wayToFriends", wayToFriends);
}

// ---- what is kept ----

FriendsListPanel::Records::iterator FriendsListPanel::CacheData::Find(const FriendInfo& info) {
    return std::ranges::find_if(friendsInfo, [&](const auto& known) { return known->user_id == info.user_id && IsInvitation(*known) == IsInvitation(info); });
}

void FriendsListPanel::CacheData::AddOrUpdate(const FriendInfo& info) {
    if (const auto known = Find(info); known != friendsInfo.end()) return (*known)->UpdateValues_Screen(info);
    friendsInfo.insert(IsInvitation(info) ? friendsInfo.begin() : friendsInfo.end(), std::make_shared<FriendInfo>(info));
}

void FriendsListPanel::CacheData::Remove(const FriendInfo& info) {
    const auto known = Find(info);
    if (known == friendsInfo.end()) return;
    friendsInfo.erase(known);
    startIndex = std::max(0, startIndex - 1); // the server's list may move up, too
}

// Who is not on it may be on a later page, if there is one.
void FriendsListPanel::CacheData::MergeFirstPage(const Friends_ListData<FriendInfo>& page) {
    Records merged;
    for (const FriendInfo& info : page.data) {
        const auto known = Find(info);
        const bool isKnown = known != friendsInfo.end();
        merged.push_back(isKnown ? *known : std::make_shared<FriendInfo>(info));
        if (!isKnown) continue;
        *merged.back() = info;
        friendsInfo.erase(known);
    }
    loadMore = page.load_more == 1;
    if (loadMore) merged.insert(merged.end(), friendsInfo.begin(), friendsInfo.end());
    startIndex = page.end_index; // what follows may have moved, too
    friendsInfo = std::move(merged);
}

void FriendsListPanel::Clear() {
    DropRequest();
    cacheData.clear();
    friendsInfo.clear();
}

void FriendsListPanel::OnReceiveNotificationUpdateThisScreen(const FriendInfo& received) {
    const FriendInfo info = received; // it may be an entry that leaves its list here
    if (info.connection_status == Status::Receive_Invite) {
        const auto notifications = cacheData.find(Type::Notifications);
        if (notifications != cacheData.end() && notifications->second.fetchedFromServer) notifications->second.AddOrUpdate(info);
    } else {
        for (auto& [list, cache] : cacheData) {
            const Change change = ChangeOf(list, info);
            if (change == Change::Enter || (change == Change::Update && cache.Find(info) != cache.friendsInfo.end())) cache.AddOrUpdate(info);
            else if (change == Change::Leave) cache.Remove(info);
        }
    }
    if (currentListType == Type::SearchList) {
        CacheData& found = cacheData[Type::SearchList];
        if (const auto entry = found.Find(info); entry != found.friendsInfo.end()) (*entry)->UpdateValues_Screen(info);
    }
    if (ScreensManager::instance->currentScreen == ScreenName::FriendsScreen) RefreshUI();
}

// ---- opening and closing ----

void FriendsListPanel::Open(FriendsListType type, bool hasCover) {
    OnDisable_Custom();
    currentListType = type;
    if (type != Type::SearchList) searchText.clear();
    CacheData& cache = cacheData[type];
    pagelistManager->SetCanLoadRightOrBottom(cache.loadMore);
    pagelistManager->SetCanLoadLeftOrTop(false);
    object.SetActive(true);
    if (cache.fetchedFromServer) {
        friendsInfo = cache.friendsInfo;
        return UpdateDataInScroll();
    }
    GetFriendsList(
        [this](const Entries& page) {
            UpdateListToDictionary(page);
            UpdateDataInScroll();
        },
        hasCover);
}

void FriendsListPanel::OnDisable_Custom() {
    DropRequest();
    if (currentListType == Type::SearchList || IsInMatchMaking()) cacheData.erase(currentListType);
    friendsInfo.clear();
    constexpr bool destroysRows = false;
    pagelistManager->Clear(destroysRows);
    ShowPlaceholder(false);
    object.SetActive(false);
}

void FriendsListPanel::Reload() {
    std::erase_if(cacheData, [this](const auto& kept) { return kept.first != currentListType; });
    const auto open = cacheData.find(currentListType);
    if (open != cacheData.end() && open->second.fetchedFromServer) return CatchUp();
    const bool isOpen = object.IsActiveSelf();
    Clear();
    constexpr bool hasCover = false; // nobody has asked for it
    Open(currentListType, hasCover);
    object.SetActive(isOpen); // a chat may be in its place
}

void FriendsListPanel::CatchUp() {
    Value::List parameters{0};
    if (currentListType == Type::SearchList) parameters.push_back(searchText);
    const auto onPage = WhileAlive(this, [this, asked = opening](const Friends_ListData<FriendInfo>& page) {
        if (opening != asked) return;
        cacheData[currentListType].MergeFirstPage(page);
        pagelistManager->SetCanLoadRightOrBottom(cacheData[currentListType].loadMore);
        RefreshUI();
    });
    MySocketManager::instance->GetFriendsList<FriendInfo>(kinds[size_t(currentListType)].event, onPage, {}, parameters);
}

// What is in view stays there.
void FriendsListPanel::RefreshUI() {
    const auto cache = cacheData.find(currentListType);
    if (!object.IsActiveSelf() || cache == cacheData.end() || !cache->second.fetchedFromServer) return;
    const bool wasEmpty = std::exchange(friendsInfo, cache->second.friendsInfo).empty();
    if (wasEmpty || friendsInfo.empty()) {
        constexpr bool destroysRows = false;
        pagelistManager->Clear(destroysRows);
        return UpdateDataInScroll();
    }
    constexpr int changed = -1;
    pagelistManager->SetContentSize(changed);
}

// ---- pages ----

void FriendsListPanel::DropRequest() {
    ++opening;
    cover.Hide();
}

void FriendsListPanel::GetFriendsList(std::function<void(const Entries&)> completion, bool hasCover) {
    if (!pagelistManager->CanLoadRightOrBottom()) return completion({});
    if (hasCover && !IsInMatchMaking()) cover.Show();
    const auto onPage = WhileAlive(this, [this, asked = opening, completion](const Friends_ListData<FriendInfo>& page) {
        if (opening != asked) return;
        cover.Hide();
        CacheData& cache = cacheData[currentListType];
        cache.loadMore = page.load_more == 1;
        if (cache.loadMore) cache.startIndex = page.end_index;
        pagelistManager->SetCanLoadRightOrBottom(cache.loadMore);
        completion(page.data);
    });
    const auto onFailure = WhileAlive(this, [this, asked = opening, completion] {
        if (opening != asked) return;
        cover.Hide();
        OnFetchFailed(completion);
    });
    Value::List parameters{cacheData[currentListType].startIndex};
    if (currentListType == Type::SearchList) parameters.push_back(searchText);
    MySocketManager::instance->GetFriendsList<FriendInfo>(kinds[size_t(currentListType)].event, onPage, onFailure, parameters);
}

void FriendsListPanel::OnFetchFailed(std::function<void(const Entries&)> completion) {
    if (!IsInMatchMaking())
        return OfferToRetry(this, FindScreen<Screen_Base>(ScreenName::FriendsScreen), [this, asked = opening, completion] {
            if (opening == asked) GetFriendsList(completion);
        });
    if (!friendsInfo.empty()) return completion({}); // ends the wait for a further page
    noPlayerObjText->SetText("");
    ShowPlaceholder(true);
}

void FriendsListPanel::UpdateListToDictionary(const Entries& page) {
    CacheData& cache = cacheData[currentListType];
    for (FriendInfo info : page) {
        if (!BelongsTo(currentListType, info)) continue;
        if (IsInMatchMaking()) info.connection_status = Status::Send_Invite;
        const auto known = cache.Find(info);
        if (known == cache.friendsInfo.end()) cache.friendsInfo.push_back(std::make_shared<FriendInfo>(info));
        else if (currentListType == Type::Notifications) **known = info;
    }
    cache.fetchedFromServer = true;
    friendsInfo = cache.friendsInfo;
}

void FriendsListPanel::UpdateDataInScroll() {
    ShowPlaceholder(friendsInfo.empty());
    if (friendsInfo.empty()) {
        const std::string text = kinds[size_t(currentListType)].emptyText;
        if (!text.empty()) noPlayerObjText->SetText(text);
        return pagelistManager->SetContentSizeToZero();
    }
    pagelistManager->OnPagingChanged.Clear();
    pagelistManager->OnPagingChanged.Add(this, [this](bool isNext, const FetchComplete& onFetched) {
        if (!isNext) return onFetched(0, false);
        GetFriendsList([this, onFetched](const Entries& page) {
            const int before = GetItemCount();
            UpdateListToDictionary(page);
            onFetched(GetItemCount() - before, true);
        });
    });
    pagelistManager->InitAsync(*this, assetReferenceToInstantiate, [this] { pagelistManager->ToggleScrollBarOnLessItems(); });
}

void FriendsListPanel::ShowPlaceholder(bool hasNoPlayers) {
    if (wayToFriends) wayToFriends->SetActive(currentListType == Type::MyFriends || currentListType == Type::Chat);
    noPlayersObj->SetActive(hasNoPlayers);
    thisScreenObj->SetActive(!hasNoPlayers);
}

// ---- rows ----

void FriendsListPanel::SetCellData(ICell& cell, int index) {
    if (size_t(index) >= friendsInfo.size()) return;
    if (auto* row = dynamic_cast<FriendDetails*>(&cell)) row->UpdateListTypeVariable(this);
    cell.ConfigureCell(index, friendsInfo[size_t(index)], {});
}

void FriendsListPanel::OnClickChatButton(const FriendInfo& info) {
    if (auto* friends = FindScreen<FriendsScreen>(ScreenName::FriendsScreen)) friends->OnClickChatButton(info);
}

} // namespace zento
