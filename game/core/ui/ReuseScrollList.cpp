/*
 * Shows a long list with a few cells, which are moved and refilled during scrolling. Init uses the
 * template from SetCellTemplate, while InitAsync obtains one itself; both lead to InitInternal,
 * which measures the viewport and lets SetContentSize make the cells. Scroll events then reach
 * ReorderItemsByPosOnScrollChange, which places the cells and requests data where a cell gets
 * another item. itemRectList and cellItemList share their slot numbers, and itemDict records the
 * item that each cell shows. Unused cells wait inactive in cacheList.
 */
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

// ---- setup ----

ReuseScrollList* ReuseScrollList::SetCellTemplate(SceneObject* newTemplate) {
    const UiRect* rect = newTemplate && newTemplate->Get<ICell>() ? UiRect::On(*newTemplate) : nullptr;
    // A template needs both an ICell and a UiRect. If one is missing, the old template stays and
    // the result is null, so check it before chaining another call.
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
    // No scroll events during the setup, as they would place cells with values that are only
    // partly updated. The old cells go to the cache for reuse.
    ToggleListernersForMove(false);
    MoveCellsToCache(0);
    ++setupCount;
    cellDataSource = &dataSource;
    mScrollRect->scrollsHorizontally = Axis() == 0;
    mScrollRect->scrollsVertically = Axis() == 1;
    Ui::LayOutNow(object); // the size of the viewport may be outdated

    const int axis = Axis(), crossAxis = 1 - axis;
    // At least 1, because scroll distances are divided by it. A cell of 100 with a Spacing of 10
    // gives a step of 110.
    cellStep = std::max(1.0f, AxisValue(templateSize, axis) + Spacing);
    gridCellStep = AxisValue(templateSize, crossAxis) + Grid_Fixed_Cells_SPACING;
    MeasureViewport();
    // A grid has two extra rows, such as 6 cells with 3 per row, so that its buffer consists of
    // whole rows.
    if (IsGrid()) numBuffer = 2 * Grid_Fixed_Cells_Count;
    const Vector2 right{1, 0}, down{0, -1};
    // Points from one row to the next: down in a vertical list and right in a horizontal one, or
    // the opposite way if Position_Factor is -1. offsetVec_GridCell points from one column to the
    // next.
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

// Cells that were loaded by a content key must be released. Copies are destroyed.
static void ReleaseOrDestroy(SceneObject* cell) {
    if (!Content::ReleaseInstance(cell)) World::Destroy(cell);
}

void ReuseScrollList::InitAsync(ICellDataSource& dataSource, const std::string& templateKey, Action OnComplete) {
    if (!mContainerRT()) return LogError(object.Path(), ": the list needs a scroll view with a content.");
    SceneObject* cachedCell = OnCreateFunction ? nullptr : TakeCachedCell();
    // A cell left from an earlier setup can be the template. Nothing is loaded then, and
    // OnComplete runs before InitAsync returns.
    if (cachedCell) {
        InitWithFirstCell(dataSource, cachedCell, OnComplete);
        return;
    }

    AddressableManager* content = AddressableManager::Instance();
    if (!content) return LogError(object.Path(), ": without the content manager there is no template \"", templateKey, "\".");
    // Makes earlier loads outdated. If two calls set the count to 6 and 7, the result of the first
    // compares 6 with 7 and is released. The callback holds a pointer to the data source, which
    // must therefore exist until the load ends, unless the list is cleared or set up again.
    ++setupCount;
    const auto onLoaded = [this, thisSetup = setupCount, source = &dataSource, OnComplete](bool isSuccess, SceneObject* loadedTemplate) {
        if (!isSuccess || !loadedTemplate) return;
        const bool isOutdated = setupCount != thisSetup; // the list has been initialized again or cleared in the meantime
        if (isOutdated) ReleaseOrDestroy(loadedTemplate);
        else InitWithFirstCell(*source, loadedTemplate, OnComplete);
    };
    content->InstantiateAsyncGO(this, templateKey, onLoaded, &mContainerRT()->object);
}

void ReuseScrollList::InitWithFirstCell(ICellDataSource& dataSource, SceneObject* cell, const Action& OnComplete) {
    if (!SetCellTemplate(cell)) {
        LogError(object.Path(), ": the cell template \"", cell->name, "\" has no cell.");
        ReleaseOrDestroy(cell);
        return;
    }
    // The object is both the template and the cell of the first item. It must be set before
    // InitInternal, whose first AddCell takes it.
    firstCell = cell;
    InitInternal(dataSource);
    const bool isListEmpty = firstCell; // if there are items, InitInternal has used `firstCell` for the first one
    if (isListEmpty) {
        firstCell->SetActive(false);
        cacheList.push_back(firstCell);
        firstCell = nullptr;
    }
    if (OnComplete) OnComplete();
}

// ---- cells ----

bool ReuseScrollList::AddCell() {
    SceneObject* cellObject = TakeOrCreateCell();
    auto* cell = cellObject ? cellObject->Get<ICell>() : nullptr;
    UiRect* rect = cellObject ? UiRect::On(*cellObject) : nullptr;
    if (!cell || !rect) {
        LogError(object.Path(), ": no cell could be made for item ", itemRectList.size(), ".");
        return false;
    }
    // Cells from the cache are inactive. The centred anchors and pivot below are needed because
    // CellPosition measures from the centre of the content to the centre of a cell.
    cellObject->SetActive(true);
    rect->SetAnchors({0.5f, 0.5f}, {0.5f, 0.5f});
    rect->SetPivot({0.5f, 0.5f});
    rect->SetSize(templateSize);
    itemRectList.push_back(rect);
    cellItemList.push_back(cell);
    // Also called for cells from the cache, so the action can get the same cell more than once.
    if (OnInstantiateAction) OnInstantiateAction(*cell);
    return true;
}

SceneObject* ReuseScrollList::TakeOrCreateCell() {
    SceneObject* content = &mContainerRT()->object;
    // The order matters: first the cell that InitAsync prepared, then the caller's function, then
    // the cache, and a new copy only if all of these are unavailable. With an OnCreateFunction the
    // cache isn't used.
    if (firstCell) {
        SceneObject* cell = firstCell;
        firstCell = nullptr;
        return cell;
    }
    if (OnCreateFunction) return OnCreateFunction(cellTemplate, content);
    if (SceneObject* cell = TakeCachedCell()) return cell;
    return cellTemplate ? &World::Copy(*cellTemplate, content) : nullptr;
}

SceneObject* ReuseScrollList::TakeCachedCell() {
    std::erase_if(cacheList, [](const Ref<SceneObject>& cell) { return !cell; }); // cells that have been destroyed
    if (cacheList.empty()) return nullptr;
    SceneObject* cell = cacheList.front();
    cacheList.erase(cacheList.begin());
    return cell;
}

void ReuseScrollList::MoveCellsToCache(size_t firstSlot) {
    // Without this check, resize would lengthen the lists with empty slots.
    if (firstSlot >= itemRectList.size()) return;
    for (size_t slot = firstSlot; slot < itemRectList.size(); ++slot) {
        if (!itemRectList[slot]) continue;
        SceneObject& cell = itemRectList[slot]->object;
        // Otherwise the cell, when reused for the same item, would seem up to date and get no
        // data.
        itemDict.erase(cell.InstanceId());
        cell.SetActive(false);
        cacheList.push_back(&cell);
    }
    itemRectList.resize(firstSlot);
    cellItemList.resize(firstSlot);
}

// ---- size of the list ----

void ReuseScrollList::SetContentSize(int pageNewItemSize) {
    UiRect* content = mContainerRT();
    if (!cellDataSource || !content) return;
    // The argument tells what has changed: -1 for a new list, 0 for items added only at the end,
    // and a larger number for that many items inserted at the start.
    if (pageNewItemSize >= 0) SetIsLoadingNow(true);
    mScrollRect->StopMoving();
    // Must be read before ResizeContent. The position is measured from the middle of the list, so
    // the same position means another distance once the length changes.
    const float oldScrollDistance = ScrollDistance(content->AnchoredPosition());

    maxSize = std::max(0, cellDataSource->GetItemCount());
    // If 5 items fit and numBuffer is 2, there are 7 cells, or 4 if the list has only 4 items.
    numItems = std::min(maxSize, numVisible + numBuffer);
    ResizeContent(*content);
    // With one item per row and a step of 110, 20 inserted items move the view by 2200.
    const float insertedLength = cellStep * float(RowOf(std::max(0, pageNewItemSize)));
    content->SetAnchoredPosition(ContentPositionAt(oldScrollDistance + insertedLength)); // keeps the visible items in place

    MoveCellsToCache(size_t(numItems));
    while (int(itemRectList.size()) < numItems) {
        const bool wasAdded = AddCell();
        // Lowers the target to the number of cells that exist, which ends the loop.
        if (!wasAdded) numItems = int(itemRectList.size());
    }
    // After an insertion at the start, index 3 stands for another item, although itemDict would
    // still report its cell as up to date.
    const bool hasOnlyAddedItemsAtEnd = pageNewItemSize == 0;
    if (!hasOnlyAddedItemsAtEnd) itemDict.clear(); // so that all cells get new data
    ReorderItemsByPosOnScrollChange(mScrollRect->Position(Axis()));
    isLerping = false;
    // Also needed if nothing was loading: an animated scroll blocks input, and clearing isLerping
    // alone wouldn't give it back.
    SetIsLoadingNow(false);
}

void ReuseScrollList::MeasureViewport() {
    viewLength = CurrentViewLength();
    // Counts only rows that fit completely: a length of 600 with a step of 110 gives 5 rows, or 15
    // items with 3 per row.
    numVisible = int(viewLength / cellStep) * CellsPerRow();
}

void ReuseScrollList::FitCellsToViewport() {
    // Read before MeasureViewport changes viewLength, on which the scroll range depends. The
    // content is then placed at the same distance, which SetContentSize preserves.
    const float scrollDistance = ScrollDistance(mContainerRT()->AnchoredPosition());
    MeasureViewport();
    mContainerRT()->SetAnchoredPosition(ContentPositionAt(scrollDistance));
    SetContentSize(0);
}

void ReuseScrollList::ResizeContent(UiRect& content) {
    // Rounds up: 7 items with 3 per row need 3 rows.
    const int rowCount = (maxSize + CellsPerRow() - 1) / CellsPerRow();
    float length = cellStep * float(rowCount);
    const bool fillsViewport = IsGrid() || Alignment == LIST_SNAP_ALIGNMENT::TOP_OR_LEFT_ALIGN;
    // The content is centred in the viewport, so a shorter one would put a few items in the middle
    // instead of at the start.
    if (fillsViewport) length = std::max(length, viewLength);
    const float crossLength = IsGrid() ? gridCellStep * float(CellsPerRow()) : AxisValue(templateSize, 1 - Axis());
    content.SetSize(Axis() == 1 ? Vector2{crossLength, length} : Vector2{length, crossLength});

    containerHalfSize = length / 2;
    // The centre of the first cell. With 10 rows of 110 the length is 1100, and 55 - 550 = -495
    // along offsetVec, which is 495 above the centre in a vertical list.
    startPos = offsetVec * (cellStep / 2 - containerHalfSize);
    // Centres the columns: 3 columns with a step of 100 start at -100, followed by 0 and 100.
    if (IsGrid()) startPos += offsetVec_GridCell * (gridCellStep * float(1 - CellsPerRow()) / 2);
}

// ---- positions ----

UiRect* ReuseScrollList::mContainerRT() const { return mScrollRect ? mScrollRect->Content() : nullptr; }

float ReuseScrollList::CurrentViewLength() const {
    const UiRect* viewport = maskRT;
    if (!viewport && mScrollRect) viewport = mScrollRect->Viewport();
    return viewport ? AxisValue(viewport->Size(), Axis()) : 0;
}

// The content's position is measured from the centre of the viewport. It is 0 when the list is halfway between its ends.
float ReuseScrollList::ScrollDistance(Vector2 contentPosition) const {
    // In a vertical list that can scroll by 500, a content position of -250 gives 250 - 250 = 0,
    // the start, and 250 gives 500, the end.
    return MaxScrollDistance() / 2 - (contentPosition.x * offsetVec.x + contentPosition.y * offsetVec.y);
}

Vector2 ReuseScrollList::ContentPositionAt(float scrollDistance) const {
    // The reverse of ScrollDistance, but limited to the ends of the list. The position across the
    // scroll axis stays the same.
    const float distance = std::clamp(scrollDistance, 0.0f, MaxScrollDistance());
    Vector2 contentPosition = mContainerRT()->AnchoredPosition();
    SetAxisValue(contentPosition, Axis(), AxisValue(offsetVec, Axis()) * (MaxScrollDistance() / 2 - distance));
    return contentPosition;
}

Vector2 ReuseScrollList::CellPosition(int index) const {
    const Vector2 rowStart = startPos + offsetVec * (float(RowOf(index)) * cellStep);
    if (!IsGrid()) return rowStart;
    const int column = index % CellsPerRow();
    return rowStart + offsetVec_GridCell * (float(column) * gridCellStep);
}

int ReuseScrollList::CalculateOutOfViewsFromScrollPos(float normPos) const {
    if (MaxScrollDistance() <= 0) return 0;
    // A vertical scroll position is 1 at the top. With a range of 500 and a step of 110, 0.4 means
    // 0.6 from the start, or 300, so 2 rows are out of view.
    float fractionFromStart = Axis() == 1 ? 1 - normPos : normPos;
    if (Position_Factor < 0) fractionFromStart = 1 - fractionFromStart;
    const float scrollDistance = std::clamp(fractionFromStart, 0.0f, 1.0f) * MaxScrollDistance();
    return int(scrollDistance / cellStep) * CellsPerRow();
}

void ReuseScrollList::ReorderItemsByPosOnScrollChange(float normPos) {
    if (!cellDataSource || numItems <= 0) return;
    // Stops early enough for every cell to have an item: with 10 items and 7 cells, the first
    // index is at most 3.
    const int firstIndex = std::clamp(CalculateOutOfViewsFromScrollPos(normPos), 0, maxSize - numItems);
    // With 7 cells, scrolling from item 2 to item 3 only changes slot 2: item 2 leaves it, and
    // item 9 takes it because 9 % 7 = 2.
    for (int index = firstIndex; index < firstIndex + numItems; ++index) {
        const int slot = index % numItems; // an item always gets the same slot, so a cell only changes when its item leaves the view
        if (slot >= int(itemRectList.size()) || !itemRectList[size_t(slot)]) continue;
        const bool showsAnotherItem = MoveItemByIndex(*itemRectList[size_t(slot)], slot, index);
        if (showsAnotherItem) cellDataSource->SetCellData(*cellItemList[size_t(slot)], index);
    }
}

bool ReuseScrollList::MoveItemByIndex(UiRect& item, int slot, int index) {
    // Done even if the item stays the same, because a new content length moves all positions.
    item.SetAnchoredPosition(CellPosition(index));
    const int cellId = item.object.InstanceId();
    const auto shownItem = itemDict.find(cellId);
    if (shownItem != itemDict.end() && shownItem->second.itemIndex == index) return false;
    itemDict[cellId] = {index, slot};
    return true;
}

void ReuseScrollList::ForceUpdateCellData() {
    if (!cellDataSource) return;
    const std::map<int, ShownItem> shownItems = itemDict; // a copy, because SetCellData may change the list
    for (const auto& [cellId, shown] : shownItems) {
        // Checked for each cell, because an earlier SetCellData may have shortened the list.
        const bool hasCell = shown.slot < int(cellItemList.size()) && cellItemList[size_t(shown.slot)];
        if (hasCell) cellDataSource->SetCellData(*cellItemList[size_t(shown.slot)], shown.itemIndex);
    }
}

ICell* ReuseScrollList::GetCellAtIndex(int index) const {
    // itemDict is keyed by cell, so the item has to be searched for. The result is null if no cell
    // holds it at the moment.
    for (const auto& [cellId, shown] : itemDict) {
        if (shown.itemIndex != index) continue;
        return shown.slot < int(cellItemList.size()) ? cellItemList[size_t(shown.slot)].Get() : nullptr;
    }
    return nullptr;
}

// ---- scrolling ----

void ReuseScrollList::ToggleListernersForMove(bool isOn) {
    if (!mScrollRect) return;
    // Removed first, so that turning it on twice doesn't register the listener twice.
    mScrollRect->changed.Remove(this, &ReuseScrollList::OnScrollValueChangeListener);
    if (isOn) mScrollRect->changed.Add(this, &ReuseScrollList::OnScrollValueChangeListener);
}

void ReuseScrollList::OnScrollValueChangeListener(Vector2 position) { ReorderItemsByPosOnScrollChange(AxisValue(position, Axis())); }

Vector2 ReuseScrollList::CalculateTargetPoisition(int index) const {
    Vector2 contentPosition = mContainerRT() ? mContainerRT()->AnchoredPosition() : Vector2{};
    const Vector2 rowPosition = startPos + offsetVec * (float(RowOf(index)) * cellStep);
    // Brings the row to the centre of the viewport, even beyond the ends of the list. MoveToIndex
    // and SmoothLerpToIndex limit it with ContentPositionAt, so the first item ends up at the edge
    // and not in the centre.
    SetAxisValue(contentPosition, Axis(), -AxisValue(rowPosition, Axis()));
    return contentPosition;
}

void ReuseScrollList::MoveToIndex(int index) {
    // If all items fit, there is nothing to scroll.
    if (!mContainerRT() || numVisible >= maxSize) return;
    StopLerp();
    mScrollRect->StopMoving();
    mContainerRT()->SetAnchoredPosition(ContentPositionAt(ScrollDistance(CalculateTargetPoisition(index))));
    ReorderItemsByPosOnScrollChange(mScrollRect->Position(Axis()));
}

void ReuseScrollList::SmoothLerpToIndex(int index) {
    if (!mContainerRT() || numVisible >= maxSize) return;
    const bool isFirstOrLast = index <= 0 || index >= maxSize - 1;
    if (isFirstOrLast) {
        MoveToIndex(index);
        return;
    }
    mScrollRect->StopMoving();
    lerpStartPos = mContainerRT()->AnchoredPosition();
    // Limited to the ends before the animation starts, so the list doesn't overshoot and jump
    // back.
    lerpTargetPos = ContentPositionAt(ScrollDistance(CalculateTargetPoisition(index)));
    lerpStartedAt = Time::RealNow();
    isLerping = true;
    // The player can't drag the list against the animation. StopLerp gives the input back.
    SetInputEnabled(false);
}

void ReuseScrollList::LateFrame() {
    const bool canFitCells = cellDataSource && mContainerRT() && !mIsUpdatingNow;
    // Compares the length in each frame, so the list adapts when its viewport is resized. During
    // loading this waits, as SetContentSize is still to come.
    if (canFitCells && CurrentViewLength() != viewLength) FitCellsToViewport();
    if (!isLerping || !mContainerRT()) return;
    const float elapsedMilliseconds = float((Time::RealNow() - lerpStartedAt) * 1000);
    // A duration of 0 goes straight to the target and avoids a division by zero.
    const float progress = lerpTimeMilliSeconds > 0 ? std::clamp(elapsedMilliseconds / lerpTimeMilliSeconds, 0.0f, 1.0f) : 1;
    const bool isAtTarget = progress >= 1;
    mContainerRT()->SetAnchoredPosition(isAtTarget ? lerpTargetPos : lerpStartPos + (lerpTargetPos - lerpStartPos) * progress);
    if (isAtTarget) StopLerp();
}

void ReuseScrollList::StopLerp() {
    if (!isLerping) return;
    isLerping = false;
    // If a load is in progress, the input stays blocked until that ends.
    SetInputEnabled(!mIsUpdatingNow);
}

void ReuseScrollList::SetInputEnabled(bool isEnabled) {
    if (mCanvasGroup) mCanvasGroup->SetBlocksPointers(isEnabled);
}

void ReuseScrollList::SetIsLoadingNow(bool isLoading) {
    // While this is true, the player can't scroll. Whoever turns it on must turn it off again or
    // call SetContentSize, which does so at its end.
    mIsUpdatingNow = isLoading;
    if (isLoading) isLerping = false;
    if (mScrollRect) {
        mScrollRect->scrollsHorizontally = !isLoading && Axis() == 0;
        mScrollRect->scrollsVertically = !isLoading && Axis() == 1;
    }
    SetInputEnabled(!isLoading);
}

void ReuseScrollList::ToggleScrollBarOnLessItems() {
    scrollsOnlyIfFull = true;
    if (!mScrollRect) return;
    const bool canScroll = maxSize >= numVisible;
    for (const int axis : {0, 1})
        if (ScrollBar* bar = mScrollRect->Bar(axis)) bar->SetInteractable(canScroll);
    mScrollRect->scrollsHorizontally = canScroll && Axis() == 0;
    mScrollRect->scrollsVertically = canScroll && Axis() == 1;
}

// ---- clearing ----

void ReuseScrollList::SetContentSizeToZero() {
    if (mContainerRT()) mContainerRT()->SetSize({});
}

void ReuseScrollList::Clear(bool destroyObjects) {
    ToggleListernersForMove(false);
    if (isLerping || mIsUpdatingNow) SetIsLoadingNow(false);
    isLerping = false;
    // A template that is still loading is now outdated and will be released when it arrives.
    ++setupCount;
    // Cells have three possible ends: the clear action takes them, they are destroyed, or they
    // stay in the cache for the next setup. With destroyObjects, the clear action isn't called.
    if (!destroyObjects && OnClearAction) {
        PassCellsToClearAction();
    } else {
        MoveCellsToCache(0);
        if (destroyObjects) DestroyCachedCells();
    }
    // The functions and the template don't survive a Clear. Set them again before the next Init,
    // which fails without a template.
    OnCreateFunction = nullptr;
    OnInstantiateAction = nullptr;
    OnClearAction = nullptr;
    cellTemplate = nullptr;
    cellDataSource = nullptr;
    cellItemList.clear();
    itemRectList.clear();
    itemDict.clear();
    maxSize = 0;
    numItems = 0;
    if (mContainerRT()) mContainerRT()->SetAnchoredPosition({});
}

void ReuseScrollList::PassCellsToClearAction() {
    for (const Ref<UiRect>& cell : itemRectList)
        if (cell) cacheList.push_back(&cell->object);
    // The cache is emptied before the calls, so the loop doesn't depend on cacheList if the action
    // uses the list.
    const std::vector<Ref<SceneObject>> cells = std::exchange(cacheList, {});
    for (const Ref<SceneObject>& cell : cells)
        if (cell) OnClearAction(cell);
}

void ReuseScrollList::DestroyCachedCells() {
    // Includes cells that earlier setups left in the cache, not only those that were just shown.
    const std::vector<Ref<SceneObject>> cells = std::exchange(cacheList, {});
    for (const Ref<SceneObject>& cell : cells)
        if (cell) ReleaseOrDestroy(cell);
}

void ReuseScrollList::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("Spacing", Spacing)("numBuffer", numBuffer)("Direction", Direction)("Alignment", Alignment);
    fields("Grid_Fixed_Cells_Count", Grid_Fixed_Cells_Count)("Grid_Fixed_Cells_SPACING", Grid_Fixed_Cells_SPACING);
    fields("Position_Factor", Position_Factor)("lerpTimeMilliSeconds", lerpTimeMilliSeconds);
    fields("mScrollRect", mScrollRect)("mCanvasGroup", mCanvasGroup)("maskRT", maskRT);
}

} // namespace zento
