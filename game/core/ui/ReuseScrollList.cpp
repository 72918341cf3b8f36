#include "game/core/ui/ReuseScrollList.h"

#include "engine/data/Log.h"
#include "engine/time/Time.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Ui.h"
#include "engine/ui/UiGroup.h"
#include "game/core/content/AddressableManager.h"

namespace zento {

static const RegisterComponent<ReuseScrollList> registration("ReuseScrollList");

std::span<const EnumName> NamesOf(LIST_DIRECTION) {
    static const EnumName names[] = {{0, "HORIZONTAL"}, {1, "VERTICAL"}};
    return names;
}
std::span<const EnumName> NamesOf(LIST_SNAP_ALIGNMENT) {
    static const EnumName names[] = {{0, "CENTER_ALIGN"}, {1, "TOP_OR_LEFT_ALIGN"}};
    return names;
}

// ---- set-up ----

ReuseScrollList* ReuseScrollList::SetCellTemplate(SceneObject* newTemplate) {
    const UiRect* rect = newTemplate && newTemplate->Get<ICell>() ? UiRect::On(*newTemplate) : nullptr;
    if (!rect) return nullptr;
    cellTemplate = newTemplate;
    templateSize = rect->Size();
    return this;
}

ReuseScrollList* ReuseScrollList::SetCreateFunction(CreateCell create) {
    OnCreateFunction = std::move(create);
    return this;
}

ReuseScrollList* ReuseScrollList::SetOnInstantiateAction(std::function<void(ICell&)> action) {
    OnInstantiateAction = std::move(action);
    return this;
}

ReuseScrollList* ReuseScrollList::SetOnClearAction(std::function<void(SceneObject*)> action) {
    OnClearAction = std::move(action);
    return this;
}

void ReuseScrollList::InitInternal(ICellDataSource& dataSource) {
    ToggleListernersForMove(false);
    ReleaseCells(0); // of an earlier set-up
    ++setUps;
    cellDataSource = &dataSource;
    mScrollRect->scrollsHorizontally = Axis() == 0;
    mScrollRect->scrollsVertically = Axis() == 1;
    Ui::LayOutNow(object); // the viewport may have been shown just now

    const int axis = Axis();
    cellStep = std::max(1.0f, AxisValue(templateSize, axis) + Spacing);
    gridCellStep = AxisValue(templateSize, 1 - axis) + Grid_Fixed_Cells_SPACING;
    numVisible = int(ViewLength() / cellStep) * CellsPerRow();
    if (Grid_Fixed_Cells_Count > 0) numBuffer = 2 * Grid_Fixed_Cells_Count;
    const Vector2 right{1, 0}, down{0, -1};
    offsetVec = (axis == 1 ? down : right) * float(Position_Factor);
    offsetVec_GridCell = axis == 1 ? right : down;

    UiRect& content = *mContainerRT();
    content.SetAnchors({0.5f, 0.5f}, {0.5f, 0.5f});
    content.SetPivot({0.5f, 0.5f});
    content.SetAnchoredPosition({});
    containerHalfSize = 0;
    SetContentSize(-1);
    ToggleListernersForMove(numItems > 0);
}

void ReuseScrollList::Init(ICellDataSource& dataSource, Action OnComplete) {
    if (!cellTemplate || !mContainerRT()) return LogError(object.Path(), ": the list needs a cell template and a scroll view with a content.");
    InitInternal(dataSource);
    if (OnComplete) OnComplete();
}

void ReuseScrollList::InitAsync(ICellDataSource& dataSource, const std::string& templateKey, Action OnComplete) {
    if (!mContainerRT()) return LogError(object.Path(), ": the list needs a scroll view with a content.");
    const auto begin = [this, &dataSource, OnComplete = std::move(OnComplete)](SceneObject* first) {
        if (!SetCellTemplate(first)) {
            LogError(object.Path(), ": the cell template \"", first->name, "\" has no cell.");
            if (!Content::ReleaseInstance(first)) World::Destroy(first);
            return;
        }
        firstCell = first;
        InitInternal(dataSource);
        if (firstCell) { // there are no items
            firstCell->SetActive(false);
            cacheList.push_back(std::exchange(firstCell, nullptr));
        }
        if (OnComplete) OnComplete();
    };

    std::erase_if(cacheList, [](const Ref<SceneObject>& spare) { return !spare; });
    if (!OnCreateFunction && !cacheList.empty()) {
        const Ref<SceneObject> first = cacheList.front();
        cacheList.erase(cacheList.begin());
        return begin(first);
    }
    AddressableManager* content = AddressableManager::Instance();
    if (!content) return LogError(object.Path(), ": without the content manager there is no template \"", templateKey, "\".");
    const int wanted = ++setUps;
    content->InstantiateAsyncGO(
        this, templateKey,
        [this, wanted, begin](bool isSuccess, SceneObject* first) {
            if (!isSuccess || !first) return;
            if (setUps == wanted) begin(first);
            else if (!Content::ReleaseInstance(first)) World::Destroy(first);
        },
        &mContainerRT()->object);
}

// ---- cells ----

void ReuseScrollList::AddCell(int index) {
    SceneObject& content = mContainerRT()->object;
    std::erase_if(cacheList, [](const Ref<SceneObject>& spare) { return !spare; });
    SceneObject* made = nullptr;
    if (firstCell) {
        made = std::exchange(firstCell, nullptr);
    } else if (OnCreateFunction) {
        made = OnCreateFunction(cellTemplate, &content);
    } else if (!cacheList.empty()) {
        made = cacheList.front();
        cacheList.erase(cacheList.begin());
    } else if (cellTemplate) {
        made = &World::Copy(*cellTemplate, &content);
    }
    auto* cell = made ? made->Get<ICell>() : nullptr;
    UiRect* rect = made ? UiRect::On(*made) : nullptr;
    if (!cell || !rect) return LogError(object.Path(), ": no cell could be made for item ", index, ".");

    made->SetActive(true);
    rect->SetAnchors({0.5f, 0.5f}, {0.5f, 0.5f});
    rect->SetPivot({0.5f, 0.5f});
    rect->SetSize(templateSize);
    itemRectList.push_back(rect);
    cellItemList.push_back(cell);
    if (OnInstantiateAction) OnInstantiateAction(*cell);
}

void ReuseScrollList::ReleaseCells(size_t from) {
    for (size_t slot = from; slot < itemRectList.size(); ++slot) {
        if (!itemRectList[slot]) continue;
        SceneObject& cell = itemRectList[slot]->object;
        itemDict.erase(cell.InstanceId());
        cell.SetActive(false);
        cacheList.push_back(&cell);
    }
    if (from >= itemRectList.size()) return;
    itemRectList.resize(from);
    cellItemList.resize(from);
}

void ReuseScrollList::SetContentSize(int pageNewItemSize) {
    UiRect* content = mContainerRT();
    if (!cellDataSource || !content) return;
    if (pageNewItemSize >= 0) SetIsLoadingNow(true);
    mScrollRect->StopMoving();
    const float scrolled = ScrolledAt(content->AnchoredPosition());

    maxSize = std::max(0, cellDataSource->GetItemCount());
    numItems = std::min(maxSize, numVisible + numBuffer);
    const int rows = (maxSize + CellsPerRow() - 1) / CellsPerRow();
    float length = cellStep * float(rows);
    if (Grid_Fixed_Cells_Count > 0 || Alignment == LIST_SNAP_ALIGNMENT::TOP_OR_LEFT_ALIGN) length = std::max(length, ViewLength());
    const float across = Grid_Fixed_Cells_Count > 0 ? gridCellStep * float(CellsPerRow()) : AxisValue(templateSize, 1 - Axis());
    content->SetSize(Axis() == 1 ? Vector2{across, length} : Vector2{length, across});
    containerHalfSize = length / 2;
    startPos = offsetVec * (cellStep / 2 - containerHalfSize);
    if (Grid_Fixed_Cells_Count > 0) startPos += offsetVec_GridCell * (gridCellStep * float(1 - CellsPerRow()) / 2);

    // What was in view stays where it was, also when items came in before it.
    content->SetAnchoredPosition(PlaceAt(scrolled + cellStep * float(RowOf(std::max(0, pageNewItemSize)))));

    ReleaseCells(size_t(numItems));
    while (int(itemRectList.size()) < numItems) {
        const size_t before = itemRectList.size();
        AddCell(int(before));
        if (itemRectList.size() == before) numItems = int(before);
    }
    if (pageNewItemSize != 0) itemDict.clear(); // the same index may be another item now
    ReorderItemsByPosOnScrollChange(mScrollRect->Position(Axis()));
    isLerping = false;
    SetIsLoadingNow(false);
}

// ---- positions ----

UiRect* ReuseScrollList::mContainerRT() const { return mScrollRect ? mScrollRect->Content() : nullptr; }

float ReuseScrollList::ViewLength() const {
    const UiRect* view = maskRT ? maskRT.Get() : mScrollRect ? mScrollRect->Viewport() : nullptr;
    return view ? AxisValue(view->Size(), Axis()) : 0;
}

float ReuseScrollList::ScrolledAt(Vector2 place) const { return Reach() / 2 - (place.x * offsetVec.x + place.y * offsetVec.y); }

Vector2 ReuseScrollList::PlaceAt(float scrolled) const {
    Vector2 place = mContainerRT()->AnchoredPosition();
    SetAxisValue(place, Axis(), AxisValue(offsetVec, Axis()) * (Reach() / 2 - std::clamp(scrolled, 0.0f, Reach())));
    return place;
}

Vector2 ReuseScrollList::PositionOf(int index) const {
    if (Grid_Fixed_Cells_Count <= 0) return startPos + offsetVec * (float(index) * cellStep);
    return startPos + offsetVec * (float(RowOf(index)) * cellStep) + offsetVec_GridCell * (float(index % CellsPerRow()) * gridCellStep);
}

int ReuseScrollList::CalculateOutOfViewsFromScrollPos(float normPos) const {
    float part = Axis() == 1 ? 1 - normPos : normPos;
    if (Position_Factor < 0) part = 1 - part;
    if (Reach() <= 0) return 0;
    return int(std::clamp(part, 0.0f, 1.0f) * Reach() / cellStep) * CellsPerRow();
}

void ReuseScrollList::ReorderItemsByPosOnScrollChange(float normPos) {
    if (!cellDataSource || numItems <= 0) return;
    // A slot always shows items of the same remainder, so that only cells that left the view change.
    const int first = std::clamp(CalculateOutOfViewsFromScrollPos(normPos), 0, maxSize - numItems);
    for (int index = first; index < first + numItems; ++index) {
        const int slot = index % numItems;
        if (slot >= int(itemRectList.size()) || !itemRectList[size_t(slot)]) continue;
        if (MoveItemByIndex(*itemRectList[size_t(slot)], slot, index)) cellDataSource->SetCellData(*cellItemList[size_t(slot)], index);
    }
}

bool ReuseScrollList::MoveItemByIndex(UiRect& item, int slot, int index) {
    item.SetAnchoredPosition(PositionOf(index));
    const std::pair<int, int> place{index, slot};
    const auto [entry, isNew] = itemDict.try_emplace(item.object.InstanceId(), place);
    if (!isNew && entry->second.first == index) return false;
    entry->second = place;
    return true;
}

void ReuseScrollList::ForceUpdateCellData() {
    if (!cellDataSource) return;
    for (const auto& [cell, place] : std::map(itemDict)) {
        const auto [index, slot] = place;
        if (slot < int(cellItemList.size()) && cellItemList[size_t(slot)]) cellDataSource->SetCellData(*cellItemList[size_t(slot)], index);
    }
}

ICell* ReuseScrollList::GetCellAtIndex(int index) const {
    for (const auto& [cell, place] : itemDict)
        if (place.first == index) return place.second < int(cellItemList.size()) ? cellItemList[size_t(place.second)].Get() : nullptr;
    return nullptr;
}

// ---- moving ----

void ReuseScrollList::ToggleListernersForMove(bool isOn) {
    if (!mScrollRect) return;
    mScrollRect->changed.Remove(this, &ReuseScrollList::OnScrollValueChangeListener);
    if (isOn) mScrollRect->changed.Add(this, &ReuseScrollList::OnScrollValueChangeListener);
}

void ReuseScrollList::OnScrollValueChangeListener(Vector2 position) { ReorderItemsByPosOnScrollChange(AxisValue(position, Axis())); }

Vector2 ReuseScrollList::CalculateTargetPoisition(int index) const {
    Vector2 place = mContainerRT() ? mContainerRT()->AnchoredPosition() : Vector2{};
    const Vector2 item = startPos + offsetVec * (float(RowOf(index)) * cellStep);
    SetAxisValue(place, Axis(), -AxisValue(item, Axis()));
    return place;
}

void ReuseScrollList::MoveToIndex(int index) {
    if (!mContainerRT() || numVisible >= maxSize) return;
    EndLerp();
    mScrollRect->StopMoving();
    mContainerRT()->SetAnchoredPosition(PlaceAt(ScrolledAt(CalculateTargetPoisition(index))));
    ReorderItemsByPosOnScrollChange(mScrollRect->Position(Axis()));
}

void ReuseScrollList::SmoothLerpToIndex(int index) {
    if (!mContainerRT() || numVisible >= maxSize) return;
    if (index <= 0 || index >= maxSize - 1) return MoveToIndex(index);
    mScrollRect->StopMoving();
    lerpStartPos = mContainerRT()->AnchoredPosition();
    lerpTargetPos = PlaceAt(ScrolledAt(CalculateTargetPoisition(index)));
    lerpStartedAt = Time::RealNow();
    isLerping = true;
    SetTakesInput(false);
}

void ReuseScrollList::LateFrame() {
    if (!isLerping || !mContainerRT()) return;
    const float passed = float((Time::RealNow() - lerpStartedAt) * 1000);
    const float part = lerpTimeMilliSeconds > 0 ? std::clamp(passed / lerpTimeMilliSeconds, 0.0f, 1.0f) : 1;
    mContainerRT()->SetAnchoredPosition(part < 1 ? lerpStartPos + (lerpTargetPos - lerpStartPos) * part : lerpTargetPos);
    if (part >= 1) EndLerp();
}

void ReuseScrollList::EndLerp() {
    if (std::exchange(isLerping, false)) SetTakesInput(!mIsUpdatingNow);
}

void ReuseScrollList::SetTakesInput(bool takesInput) {
    if (mCanvasGroup) mCanvasGroup->SetBlocksPointers(takesInput);
}

void ReuseScrollList::SetIsLoadingNow(bool isLoading) {
    mIsUpdatingNow = isLoading;
    if (isLoading) isLerping = false;
    if (mScrollRect) {
        mScrollRect->scrollsHorizontally = !isLoading && Axis() == 0;
        mScrollRect->scrollsVertically = !isLoading && Axis() == 1;
    }
    SetTakesInput(!isLoading);
}

void ReuseScrollList::ToggleScrollBarOnLessItems() {
    if (!mScrollRect) return;
    const bool canScroll = maxSize >= numVisible;
    for (const int axis : {0, 1})
        if (ScrollBar* bar = mScrollRect->Bar(axis)) bar->SetInteractable(canScroll);
    mScrollRect->scrollsHorizontally = canScroll && Axis() == 0;
    mScrollRect->scrollsVertically = canScroll && Axis() == 1;
}

// ---- the end ----

void ReuseScrollList::SetContentSizeToZero() {
    if (mContainerRT()) mContainerRT()->SetSize({});
}

void ReuseScrollList::Clear(bool destroyObjects) {
    ToggleListernersForMove(false);
    if (isLerping || mIsUpdatingNow) SetIsLoadingNow(false);
    isLerping = false;
    ++setUps;
    if (!destroyObjects && OnClearAction) {
        for (const Ref<UiRect>& cell : itemRectList)
            if (cell) cacheList.push_back(&cell->object);
        for (const Ref<SceneObject>& cell : std::exchange(cacheList, {}))
            if (cell) OnClearAction(cell);
    } else {
        ReleaseCells(0);
    }
    if (destroyObjects)
        for (const Ref<SceneObject>& cell : std::exchange(cacheList, {}))
            if (cell && !Content::ReleaseInstance(cell)) World::Destroy(cell);
    OnCreateFunction = nullptr;
    OnInstantiateAction = nullptr;
    OnClearAction = nullptr;
    cellTemplate = nullptr;
    cellDataSource = nullptr;
    cellItemList.clear();
    itemRectList.clear();
    itemDict.clear();
    maxSize = numItems = 0;
    if (mContainerRT()) mContainerRT()->SetAnchoredPosition({});
}

void ReuseScrollList::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("Spacing", Spacing)("numBuffer", numBuffer)("Direction", Direction)("Alignment", Alignment);
    fields("Grid_Fixed_Cells_Count", Grid_Fixed_Cells_Count)("Grid_Fixed_Cells_SPACING", Grid_Fixed_Cells_SPACING);
    fields("Position_Factor", Position_Factor)("lerpTimeMilliSeconds", lerpTimeMilliSeconds);
    fields("mScrollRect", mScrollRect)("mCanvasGroup", mCanvasGroup)("maskRT", maskRT);
}

} // namespace zento
