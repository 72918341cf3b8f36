/*
 * Extends the reusable list with loading of further pages at both ends and with a selected item
 * that next and previous buttons can move. Scrolling to an end leads through FetchAtEnds to Fetch,
 * which raises OnPagingChanged; the listener loads the data and reports the number of added items
 * through the callback it receives. OnFetchComplete then updates the content and the indexes, and
 * after a short pause AllowNextFetch listens to scrolling again. The loading state, the pause and
 * fetchCount together keep fetches from overlapping.
 */
#include "game/core/ui/PaginatedResueScrollList.h"

#include "engine/ui/ScrollView.h"
#include "game/core/ui/CustomButton.h"

namespace zento {

static const RegisterComponent<PaginatedResueScrollList> registration("PaginatedResueScrollList");

// ---- setup ----

void PaginatedResueScrollList::Created() {
    ReuseScrollList::Created();
    if (nextButton) nextButton->onClick.Add(this, &PaginatedResueScrollList::NextItemSelected);
    if (prevButton) prevButton->onClick.Add(this, &PaginatedResueScrollList::PreviousItemSelected);
}

void PaginatedResueScrollList::Init(ICellDataSource& dataSource, Action OnComplete) {
    ReuseScrollList::Init(dataSource, [this, OnComplete] { OnInitialized(OnComplete); });
}

void PaginatedResueScrollList::InitAsync(ICellDataSource& dataSource, const std::string& templateKey, Action OnComplete) {
    ReuseScrollList::InitAsync(dataSource, templateKey, [this, OnComplete] { OnInitialized(OnComplete); });
}

void PaginatedResueScrollList::OnInitialized(const Action& OnComplete) {
    // In an empty list, index 0 equals maxSize, so this returns without raising an event;
    // AllowNextFetch still updates the buttons.
    SetSelectedIndex(mSelectedIndex);
    AllowNextFetch();
    if (OnComplete) OnComplete();
}

void PaginatedResueScrollList::Clear(bool destroyObjects) {
    // Makes the callback of a running fetch outdated, so that late data cannot change the cleared
    // list.
    ++fetchCount;
    // Otherwise the pending AllowNextFetch would attach the scroll listener again.
    pauseAfterFetch.Stop();
    if (mScrollRect) mScrollRect->changed.Remove(this, &PaginatedResueScrollList::FetchAtEnds);
    ReuseScrollList::Clear(destroyObjects);
    OnNextPreClickedAction = nullptr;
    // Listeners have to be added again after Clear; without one, Fetch does nothing.
    OnPagingChanged.Clear();
    OnSelectedIndexChanged.Clear();
    constexpr bool showsNext = false, showsPrevious = false;
    ToggleNextPrevBtns(showsNext, showsPrevious);
    mNextPageIndex = 0;
    mPrevsPageIndex = 0;
    mSelectedIndex = 0;
    // Loading returns to the configured setting, even if the last page had been reached.
    mCanLoadRight = canLoadRightOrBottom;
    mCanLoadLeft = canLoadLeftOrTop;
    StartPage = 0;
    EndPage = 0;
    PageSize = 0;
    TotalPages = 0;
    wasLastFetchEmpty = false;
}

void PaginatedResueScrollList::FitCellsToViewport() {
    // Read this first, because the base method can change it.
    const bool couldScroll = CanScroll();
    ReuseScrollList::FitCellsToViewport();                   // also enables scrolling
    const bool canLoadPages = mCanLoadRight || mCanLoadLeft; // the player has to scroll to load them
    if (scrollsOnlyIfFull && !canLoadPages) ToggleScrollBarOnLessItems();
    if (CanScroll() != couldScroll) SetSelectedIndexWithoutNotify(mSelectedIndex); // shows or hides the buttons
}

// ---- pages ----

void PaginatedResueScrollList::SetNextPage(int page) {
    mNextPageIndex = std::min(page, EndPage);
    // A page past the end is clamped but also stops loading: with EndPage 5, page 6 gives index 5
    // and mCanLoadRight false.
    if (canLoadRightOrBottom) mCanLoadRight = page <= EndPage;
}

void PaginatedResueScrollList::SetPrevPage(int page) {
    mPrevsPageIndex = std::max(page, StartPage);
    // The same at the front: with StartPage 1, page 0 gives index 1 and mCanLoadLeft false.
    if (canLoadLeftOrTop) mCanLoadLeft = page >= StartPage;
}

void PaginatedResueScrollList::SetCanLoadRightOrBottom(bool canLoad) {
    // Sets both the lasting permission, which Clear restores, and the current state, which
    // SetNextPage changes as pages load.
    canLoadRightOrBottom = canLoad;
    mCanLoadRight = canLoad;
}

void PaginatedResueScrollList::SetCanLoadLeftOrTop(bool canLoad) {
    canLoadLeftOrTop = canLoad;
    mCanLoadLeft = canLoad;
}

void PaginatedResueScrollList::FetchContentToRight() { Fetch(true); }
void PaginatedResueScrollList::FetchContentToLeft() { Fetch(false); }

void PaginatedResueScrollList::Fetch(bool isNext) {
    // Requests made during a fetch or the pause after it are dropped, not queued.
    if (IsLoadingNow() || pauseAfterFetch || !OnPagingChanged.HasListeners()) return;
    SetIsLoadingNow(true);
    mScrollRect->changed.Remove(this, &PaginatedResueScrollList::FetchAtEnds);
    if (CustomButton* button = isNext ? nextButton : prevButton) button->SetInteractable(false);

    ++fetchCount;
    // The callback keeps the number of its own fetch. Clear and OnFetchComplete both raise
    // fetchCount, so a late or second call no longer matches.
    const auto onFetched = [this, thisFetch = fetchCount](int addedItemCount, bool isNextPage) {
        const bool isOutdated = thisFetch != fetchCount; // the list has been cleared, or this fetch is already complete
        if (isOutdated) return;
        wasLastFetchEmpty = addedItemCount == 0;
        OnFetchComplete(addedItemCount, isNextPage);
    };
    OnPagingChanged.Raise(isNext, WhileAlive(this, onFetched));
}

void PaginatedResueScrollList::OnFetchComplete(int sizeToAppened, bool isNext) {
    ++fetchCount; // each fetch can only be completed once
    const int itemsInsertedAtFront = isNext ? 0 : sizeToAppened;
    // Items inserted at the front move the existing ones back: if item 3 is selected and 10 items
    // arrive before it, it becomes item 13. Items added at the end change no index.
    mNewSelectedIndex += itemsInsertedAtFront;
    mSelectedIndex += itemsInsertedAtFront;
    SetContentSize(itemsInsertedAtFront);
    SetSelectedIndexWithoutNotify(mSelectedIndex);
    constexpr float pauseSeconds = 0.05f;
    pauseAfterFetch.Stop();
    // The list still counts as loading during the pause, so scroll events caused by the new
    // content cannot start another fetch.
    pauseAfterFetch = CallAfterRealTime(pauseSeconds, WhileAlive(this, [this] { AllowNextFetch(); }));
}

void PaginatedResueScrollList::AllowNextFetch() {
    pauseAfterFetch.Stop();
    SetIsLoadingNow(false);
    SetSelectedIndexWithoutNotify(mSelectedIndex);
    lastScrollPosition = mScrollRect->Position();
    // Removing the listener before adding it keeps it registered only once, however often this
    // method runs.
    mScrollRect->changed.Remove(this, &PaginatedResueScrollList::FetchAtEnds);
    mScrollRect->changed.Add(this, &PaginatedResueScrollList::FetchAtEnds);
}

void PaginatedResueScrollList::FetchAtEnds(Vector2 position) {
    // Scrolling by the list itself must not load pages.
    if (IsLoadingNow() || isLerping) return;
    const bool isVertical = Direction == LIST_DIRECTION::VERTICAL;
    const float scrollPosition = isVertical ? position.y : position.x;
    const float previousPosition = isVertical ? lastScrollPosition.y : lastScrollPosition.x;
    lastScrollPosition = position;

    bool isAtLowEnd = scrollPosition <= 0.1f, isAtHighEnd = scrollPosition >= 0.99f;
    // Without this, a player resting near the end would trigger one empty fetch after another. In
    // a horizontal list, moving from 0.98 to 0.995 is normally enough; after an empty fetch, the
    // position has to rise above 0.999.
    if (wasLastFetchEmpty) { // only fetch again if the player has just scrolled all the way to the end
        isAtLowEnd = scrollPosition < 0.001f && scrollPosition < previousPosition;
        isAtHighEnd = scrollPosition > 0.999f && scrollPosition > previousPosition;
    }
    // In a vertical list, the scroll position is 0 at the last item. In a horizontal list, it is 0 at the first item.
    const bool isAtLastItem = isVertical ? isAtLowEnd : isAtHighEnd;
    const bool isAtFirstItem = isVertical ? isAtHighEnd : isAtLowEnd;
    if (isAtLastItem && mCanLoadRight) FetchContentToRight();
    else if (isAtFirstItem && mCanLoadLeft) FetchContentToLeft();
}

// ---- selection ----

PaginatedResueScrollList* PaginatedResueScrollList::SetNextPreClickedAction(std::function<void(bool isNext)> action) {
    OnNextPreClickedAction = std::move(action);
    return this;
}

void PaginatedResueScrollList::NextItemSelected() {
    // The action replaces the default step, so it has to change the selection itself if that is
    // wanted.
    if (OnNextPreClickedAction) OnNextPreClickedAction(true);
    else SetSelectedIndex(mSelectedIndex + 1);
}

void PaginatedResueScrollList::PreviousItemSelected() {
    if (OnNextPreClickedAction) OnNextPreClickedAction(false);
    else SetSelectedIndex(mSelectedIndex - 1);
}

void PaginatedResueScrollList::SetSelectedIndexWithoutNotify(int index) {
    mSelectedIndex = index;
    // With 10 items, the next button is visible up to index 8, and the previous button from index
    // 1. A list that cannot scroll shows neither.
    const bool showsNext = CanScroll() && index < maxSize - 1;
    const bool showsPrevious = CanScroll() && index > 0;
    ToggleNextPrevBtns(showsNext, showsPrevious);
}

void PaginatedResueScrollList::SetSelectedIndex(int index) {
    if (index < 0 || index > maxSize) return;
    const bool isAfterLastItem = index == maxSize;
    if (isAfterLastItem) {
        // The index just after the last item asks for the next page: with 20 items, index 20
        // starts a fetch, while the selection stays where it is.
        if (index > mSelectedIndex && mCanLoadRight && canLoadRightOrBottom) FetchContentToRight();
        return;
    }
    SetSelectedIndexWithoutNotify(index);
    SmoothLerpToIndex(index);
    OnSelectedIndexChanged.Raise(index);
}

Routine PaginatedResueScrollList::SetSelectedItemToOn(int newSelectedIndex) {
    constexpr float scrollSeconds = 0.2f;
    // Kept in a field, not only in the parameter, because OnFetchComplete shifts it if items are
    // inserted at the front during the waits below.
    mNewSelectedIndex = newSelectedIndex;
    SmoothLerpToIndex(newSelectedIndex);
    co_await RealSeconds(scrollSeconds);
    co_await Until([this] { return !IsLoadingNow(); });
    // There may be no cell for this index; then nothing is switched on. mSelectedIndex is not
    // changed here.
    if (ICell* cell = GetCellAtIndex(mNewSelectedIndex)) cell->DoSetIsOn();
}

static void ShowButton(CustomButton* button, bool isShown) {
    if (!button) return;
    button->object.SetActive(isShown);
    button->SetInteractable(isShown);
}

// For both parameters, true shows the button and makes it clickable, and false hides it.
void PaginatedResueScrollList::ToggleNextPrevBtns(bool hideNext, bool hidePrev) {
    ShowButton(nextButton, hideNext);
    ShowButton(prevButton, hidePrev);
}

void PaginatedResueScrollList::ToggleNextBtns(bool hideNext) {
    // Only changes whether the button reacts; it stays visible or hidden as before.
    if (nextButton) nextButton->SetInteractable(hideNext);
}

void PaginatedResueScrollList::Describe(Fields& fields) {
    ReuseScrollList::Describe(fields);
    fields("prevButton", prevButton)("nextButton", nextButton);
    fields("canLoadRightOrBottom", canLoadRightOrBottom)("canLoadLeftOrTop", canLoadLeftOrTop);
}

} // namespace zento
