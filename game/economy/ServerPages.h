#pragma once
#include "game/core/ui/PaginatedResueScrollList.h"
#include "game/core/ui/ScreensManager.h"
#include "game/online/rest/NetworkManager.h"

#include <strings.h>

namespace zento {

// Rows that the backend gives page by page, and the list that shows them. A component derives from this, too.
template <class Record> class ServerPages : public ICellDataSource {
public:
    int GetItemCount() override { return int(rows.size()); }
    void SetCellData(ICell& cell, int index) override {
        if (size_t(index) < rows.size()) cell.ConfigureCell(index, rows[size_t(index)], {});
    }

protected:
    struct Source {
        const char* endpoint;
        const char* rows;             // their key in the reply
        const char* firstIndex = "0"; // what is asked for at first
    };
    ServerPages(const Object& owner, Source source) : owner(owner), source(source) {}

    // From the first page on. `onRows` has the list made, unless there are none.
    void Open(Action onRows, Action onCancel) {
        Close();
        list->SetCanLoadRightOrBottom(true);
        list->SetCanLoadLeftOrTop(false);
        makeList = std::move(onRows);
        cancel = std::move(onCancel);
        FetchRows();
    }
    // The first ones, or those behind others that are gone.
    void FetchRows() {
        const auto onFirst = [this](std::vector<Record> page) {
            rows = std::move(page);
            ShowWhetherEmpty();
            if (rows.empty()) return;
            makeList();
            list->OnPagingChanged.Add(&owner, [this](bool isNext, const FetchComplete& onFetched) {
                if (!isNext) return onFetched(0, false);
                const auto onNext = [this, onFetched](const std::vector<Record>& next) {
                    rows.insert(rows.end(), next.begin(), next.end());
                    onFetched(int(next.size()), true);
                };
                Fetch(onNext, [onFetched] { onFetched(0, true); }); // the rows that are there stay
            });
        };
        Fetch(onFirst, cancel);
    }
    void ShowWhetherEmpty() {
        if (emptyState) emptyState->SetActive(rows.empty());
        if (listObject) listObject->SetActive(!rows.empty());
    }
    void Close() {
        ++opening;
        startIndex = source.firstIndex;
        rows.clear();
        list->Clear(destroysCells);
    }

    std::vector<Record> rows;
    int opening = 0; // what was asked for before it is not shown any more
    Ref<PaginatedResueScrollList> list;
    Ref<SceneObject> listObject, emptyState;
    bool destroysCells = true; // else they go where the list's clear action puts them

private:
    using Completion = std::function<void(std::vector<Record> page)>;
    void Fetch(Completion completion, Action onCancel) {
        ScreensManager::instance->ShowLoading(true);
        NetworkManager& network = *NetworkManager::instance;
        network.RegisterTimeOutErrorCallbacks(
            &owner, [this, completion, onCancel] { Fetch(completion, onCancel); }, onCancel);
        const auto onReply = [this, completion, asked = opening](const ResponseData* reply) {
            ScreensManager::instance->HideLoading();
            if (opening == asked) completion(Read(reply->jObject));
        };
        ScreensManager::instance->SetCancellableRequest(network.GetApiData(&owner, source.endpoint, {{"start_index", startIndex}}, onReply));
    }
    std::vector<Record> Read(const Value& reply) {
        const bool hasMore = strcasecmp(reply["load_more"].ToText().c_str(), "Y") == 0;
        list->SetCanLoadRightOrBottom(hasMore);
        if (hasMore) startIndex = reply["end_index"].ToText();
        std::vector<Record> page;
        for (const Value& row : reply[source.rows].Items()) ReadRow(row, page.emplace_back());
        return page;
    }
    void ReadRow(const Value& row, Record& record) const { ReadRecord(row, record, source.rows); }
    template <class Shared> void ReadRow(const Value& row, std::shared_ptr<Shared>& record) const {
        ReadRecord(row, *(record = std::make_shared<Shared>()), source.rows);
    }

    const Object& owner;
    Source source;
    std::string startIndex;
    Action makeList, cancel;
};

} // namespace zento
