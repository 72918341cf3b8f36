#pragma once
#include "game/core/ui/PaginatedResueScrollList.h"
#include "game/core/ui/ScreensManager.h"
#include "game/online/rest/NetworkManager.h"

#include <strings.h>

namespace zento {

// Fetches rows from the backend page by page, and supplies them to a list. A screen or panel with such a list derives from this class and from its
// own component class. The next page is fetched when the player scrolls to the end of the list.
template <class Record> class ServerPages : public ICellDataSource {
public:
    int GetItemCount() override { return int(rows.size()); }
    void SetCellData(ICell& cell, int index) override {
        if (size_t(index) < rows.size()) cell.ConfigureCell(index, rows[size_t(index)], {});
    }

protected:
    struct Source {
        const char* endpoint;
        const char* rowsKey;          // the member of a reply that contains the rows
        const char* firstIndex = "0"; // the value of "start_index" for the first page
    };
    ServerPages(const Object& owner, Source source) : owner(owner), source(source) {}

    // Fetches the first page, then calls `createList`, unless there are no rows. `onCancel` is called if the connection fails and the player doesn't want
    // to try again.
    void Open(Action createList, Action onCancel) {
        Close();
        list->SetCanLoadRightOrBottom(true);
        list->SetCanLoadLeftOrTop(false);
        createListAction = std::move(createList);
        cancelAction = std::move(onCancel);
        FetchFirstRows();
    }
    // Fetches the rows for an empty list. They don't have to be the very first ones. The player may have deleted all rows before them.
    void FetchFirstRows() {
        const auto onFetched = [this](std::vector<Record> page) { ShowFirstRows(std::move(page)); };
        FetchPage(onFetched, cancelAction);
    }
    void ShowListOrEmptyState() {
        if (emptyState) emptyState->SetActive(rows.empty());
        if (listObject) listObject->SetActive(!rows.empty());
    }
    void Close() {
        ++sessionId;
        startIndex = source.firstIndex;
        rows.clear();
        list->Clear(destroysCells);
    }

    std::vector<Record> rows; // the rows that have been fetched so far
    int sessionId = 0;        // changes whenever the list is opened or closed; replies to requests from an earlier session are ignored
    Ref<PaginatedResueScrollList> list;
    Ref<SceneObject> listObject, emptyState; // only one of them is shown; emptyState says that there are no rows
    bool destroysCells = true;               // false if the list's clear action keeps the cells for later

private:
    using OnFetched = std::function<void(std::vector<Record> page)>;

    void ShowFirstRows(std::vector<Record> page) {
        rows = std::move(page);
        ShowListOrEmptyState();
        if (rows.empty()) return;
        createListAction();
        list->OnPagingChanged.Remove(&owner); // listen only once, though the list may already have been filled before
        list->OnPagingChanged.Add(&owner, [this](bool isNext, const FetchComplete& onComplete) {
            if (isNext) FetchNextPage(onComplete);
            else onComplete(0, false); // the list always starts with the first row
        });
    }
    void FetchNextPage(const FetchComplete& onComplete) {
        const auto onFetched = [this, onComplete](const std::vector<Record>& page) {
            rows.insert(rows.end(), page.begin(), page.end());
            onComplete(int(page.size()), true);
        };
        const auto onPageCancelled = [onComplete] { onComplete(0, true); };
        FetchPage(onFetched, onPageCancelled);
    }

    void FetchPage(OnFetched onFetched, Action onPageCancelled) {
        ScreensManager::instance->ShowLoading(true);
        NetworkManager& network = *NetworkManager::instance;
        const auto retry = [this, onFetched, onPageCancelled] { FetchPage(onFetched, onPageCancelled); };
        network.RegisterTimeOutErrorCallbacks(&owner, retry, onPageCancelled);

        const auto onReply = [this, onFetched, requestSession = sessionId](const ResponseData* reply) {
            ScreensManager::instance->HideLoading();
            if (sessionId == requestSession) onFetched(ReadPage(reply->jObject));
        };
        const RoutineHandle request = network.GetApiData(&owner, source.endpoint, {{"start_index", startIndex}}, onReply);
        ScreensManager::instance->SetCancellableRequest(request);
    }
    std::vector<Record> ReadPage(const Value& reply) {
        const bool hasMore = strcasecmp(reply["load_more"].ToText().c_str(), "Y") == 0;
        list->SetCanLoadRightOrBottom(hasMore);
        if (hasMore) startIndex = reply["end_index"].ToText();
        std::vector<Record> page;
        for (const Value& row : reply[source.rowsKey].Items()) ReadRow(row, page.emplace_back());
        return page;
    }
    void ReadRow(const Value& row, Record& record) const { ReadRecord(row, record, source.rowsKey); }
    template <class Shared> void ReadRow(const Value& row, std::shared_ptr<Shared>& record) const {
        record = std::make_shared<Shared>();
        ReadRecord(row, *record, source.rowsKey);
    }

    const Object& owner;
    Source source;
    std::string startIndex; // tells the backend where the next page starts
    Action createListAction, cancelAction;
};

} // namespace zento
