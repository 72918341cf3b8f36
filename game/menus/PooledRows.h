#pragma once
#include "game/core/SimplePool.h"

namespace zento {

// The rows of a list. When the list is cleared, the rows return to a pool, so that they can be used again. Row is a component on each row. If it
// has a function ResetOnDisable(), this function is called when the row returns to the pool.
template <class Row> class PooledRows {
public:
    // Call this before the first Add(). initialCount is the number of rows that are created in advance.
    void Prepare(const Ref<Row>& rowTemplate, SceneObject* listParent, SceneObject* poolParent, int initialCount = 0) {
        visibleParent = listParent;
        const auto onReturn = [pooledParent = Ref<SceneObject>(poolParent)](const Ref<Row>& row) {
            if constexpr (requires { row->ResetOnDisable(); }) row->ResetOnDisable();
            row->object.SetActive(false);
            row->object.SetParent(pooledParent, SceneObject::KeepPose::Local);
        };
        pool = SimplePool<Row>(rowTemplate, nullptr, onReturn);
        if (rowTemplate) pool.Populate(initialCount);
    }

    // Adds a row to the end of the list. Returns null if Prepare() got no template.
    Row* Add() {
        const Ref<Row> row = pool.Pop();
        if (!row) return nullptr;
        row->object.SetParent(visibleParent, SceneObject::KeepPose::Local);
        row->object.SetActive(true);
        visibleRows.push_back(row);
        return row;
    }

    void Clear() {
        const std::vector<Ref<Row>> returnedRows = std::exchange(visibleRows, {});
        pool.Push(returnedRows);
    }

    const std::vector<Ref<Row>>& VisibleRows() const { return visibleRows; }

private:
    SimplePool<Row> pool;
    std::vector<Ref<Row>> visibleRows;
    Ref<SceneObject> visibleParent;
};

} // namespace zento
