#include "game/social/FriendsListPanel.h"

#include "game/multiplayer/MySocketManager.h"

#include <algorithm>

namespace zento {

static const RegisterComponent<FriendsListPanel> friendsListPanel("FriendsListPanel");

void FriendsListPanel::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("pagelistManager", pagelistManager)("assetReferenceToInstantiate", assetReferenceToInstantiate);
    fields("thisScreenObj", thisScreenObj)("noPlayersObj", noPlayersObj);
}

void FriendsListPanel::OnEnable_Custom(FriendsListType type) {
    OnDisable_Custom();
    currentListType = type;
    pagelistManager->SetCanLoadRightOrBottom(true);
    pagelistManager->SetCanLoadLeftOrTop(false);
    object.SetActive(true);
    GetFriendsList([this](const Entries& page) {
        UpdateListToDictionary(page);
        UpdateDataInScroll();
    });
}

void FriendsListPanel::OnDisable_Custom() {
    ++opening;
    startIndex = 0;
    friendsInfo.clear();
    constexpr bool destroysRows = false;
    pagelistManager->Clear(destroysRows);
    noPlayersObj->SetActive(false);
    object.SetActive(false);
}

void FriendsListPanel::GetFriendsList(std::function<void(const Entries&)> completion) {
    if (!pagelistManager->CanLoadRightOrBottom()) return completion({});
    const char* event = currentListType == FriendsListType::MM_MyFriends ? "mm_friends" : "mm_find_players";
    const auto onPage = WhileThere(this, [this, asked = opening, completion](const Friends_ListData<FriendInfo>& page) {
        if (opening != asked) return;
        const bool hasMore = page.load_more == 1;
        pagelistManager->SetCanLoadRightOrBottom(hasMore);
        if (hasMore) startIndex = page.end_index;
        completion(page.data);
    });
    const auto onFailure = WhileThere(this, [this, asked = opening, completion] {
        if (opening != asked) return;
        if (friendsInfo.empty()) ShowPlaceholder(true);
        else completion({}); // ends the wait for a further page
    });
    MySocketManager::instance->GetFriendsList<FriendInfo>(event, onPage, onFailure, {startIndex});
}

void FriendsListPanel::UpdateListToDictionary(const Entries& page) {
    for (const FriendInfo& info : page) {
        if (std::ranges::any_of(friendsInfo, [&](const auto& known) { return known->user_id == info.user_id; })) continue;
        const auto entry = std::make_shared<FriendInfo>(info);
        entry->connection_status = FriendConnectionStatus::Send_Invite;
        friendsInfo.push_back(entry);
    }
}

void FriendsListPanel::ShowPlaceholder(bool hasNoPlayers) {
    noPlayersObj->SetActive(hasNoPlayers);
    thisScreenObj->SetActive(!hasNoPlayers);
}

void FriendsListPanel::UpdateDataInScroll() {
    ShowPlaceholder(friendsInfo.empty());
    if (friendsInfo.empty()) return pagelistManager->SetContentSizeToZero();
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

void FriendsListPanel::SetCellData(ICell& cell, int index) {
    if (size_t(index) < friendsInfo.size()) cell.ConfigureCell(index, friendsInfo[size_t(index)], {});
}

} // namespace zento
