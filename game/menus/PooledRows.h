#pragma once
#include "game/core/SimplePool.h"

namespace zento {

// Rows of a list that are used again each time it is filled; idle ones wait under another parent.
template <class Row> class PooledRows {
public:
    void Prepare(const Ref<Row>& blueprint, SceneObject* shownUnder, SceneObject* parkedUnder, int madeAtOnce = 0) {
        shownParent = shownUnder;
        pool = SimplePool<Row>(blueprint, nullptr, [parked = Ref<SceneObject>(parkedUnder)](const Ref<Row>& row) {
            if constexpr (requires { row->ResetOnDisable(); }) row->ResetOnDisable();
            row->object.SetActive(false);
            row->object.SetParent(parked, SceneObject::KeepPose::Local);
        });
        if (blueprint) pool.Populate(madeAtOnce);
    }
    Row* Add() {
        const Ref<Row> row = pool.Pop();
        if (!row) return nullptr;
        row->object.SetParent(shownParent, SceneObject::KeepPose::Local);
        row->object.SetActive(true);
        shown.push_back(row);
        return row;
    }
    void Clear() { pool.Push(std::exchange(shown, {})); }
    const std::vector<Ref<Row>>& VisibleRows() const { return shown; }

private:
    SimplePool<Row> pool;
    std::vector<Ref<Row>> shown;
    Ref<SceneObject> shownParent;
};

} // namespace zento
