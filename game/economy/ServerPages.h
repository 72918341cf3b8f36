#pragma once
#include "game/core/ui/PaginatedResueScrollList.h"
#include "game/core/ui/ScreensManager.h"
#include "game/online/rest/NetworkManager.h"

#include <charconv>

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
        const char* rows; // their key in the reply
    };
    ServerPages(const Object& owner, Source source) : owner(owner), source(source) {}

    // From the first page on. `onRows` has the list made, unless there are none.
    void Open(Action onRows, Action onCancel) {
        Close();
        list->SetCanLoadRightOrBottom(true);
        list->SetCanLoadLeftOrTop(false);
        cancel = std::move(onCancel);
        Fetch([this, onRows = std::move(onRows)](std::vector<Record> page) {
            rows = std::move(page);
            if (emptyState) emptyState->SetActive(rows.empty());
            if (listObject) listObject->SetActive(!rows.empty());
            if (rows.empty()) return;
            onRows();
            list->OnPagingChanged.Add(&owner, [this](bool isNext, const FetchComplete& onFetched) {
                if (!isNext) return onFetched(0, false);
                Fetch([this, onFetched](const std::vector<Record>& next) {
                    rows.insert(rows.end(), next.begin(), next.end());
                    onFetched(int(next.size()), true);
                });
            });
        });
    }
    void Close() {
        ++opening;
        startIndex = 0;
        rows.clear();
        list->Clear(destroysCells);
    }

    std::vector<Record> rows;
    int startIndex = 0;
    Ref<PaginatedResueScrollList> list;
    Ref<SceneObject> listObject, emptyState;
    bool destroysCells = true; // else they go where the list's clear action puts them

private:
    using Completion = std::function<void(std::vector<Record> page)>;
    void Fetch(Completion completion) {
        ScreensManager::instance->ShowLoading(true);
        NetworkManager& network = *NetworkManager::instance;
        network.RegisterTimeOutErrorCallbacks(&owner, [this, completion] { Fetch(completion); }, cancel);
        network.GetApiData(&owner, source.endpoint, {{"start_index", std::to_string(startIndex)}}, [this, completion, asked = opening](const ResponseData* reply) {
            ScreensManager::instance->HideLoading();
            if (opening == asked) completion(Read(reply->jObject));
        });
    }
    std::vector<Record> Read(const Value& reply) {
        const std::string more = reply["load_more"].ToText(), next = reply["end_index"].ToText();
        const bool isNumber = std::from_chars(next.data(), next.data() + next.size(), startIndex).ec == std::errc();
        list->SetCanLoadRightOrBottom(isNumber && (more == "Y" || more == "y"));
        std::vector<Record> page;
        for (const Value& row : reply[source.rows].Items()) ReadRecord(row, page.emplace_back(), source.rows);
        return page;
    }

    const Object& owner;
    Source source;
    Action cancel;
    int opening = 0; // what was asked for before it is not shown any more
};

} // namespace zento
