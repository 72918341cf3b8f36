#include "game/core/ui/PaginatedResueScrollList.h"

#include "engine/ui/ScrollView.h"
#include "game/core/ui/CustomButton.h"

namespace zento {

static const RegisterComponent<PaginatedResueScrollList> registration("PaginatedResueScrollList");

// ---- set-up ----

void PaginatedResueScrollList::Created() {
    ReuseScrollList::Created();
    if (nextButton) nextButton->onClick.Add(this, &PaginatedResueScrollList::NextItemSelected);
    if (prevButton) prevButton->onClick.Add(this, &PaginatedResueScrollList::PreviousItemSelected);
}

Action PaginatedResueScrollList::WithSelection(Action OnComplete) {
    return [this, OnComplete = std::move(OnComplete)] {
        SetSelectedIndex(mSelectedIndex);
        EndFetch();
        if (OnComplete) OnComplete();
    };
}

void PaginatedResueScrollList::Init(ICellDataSource& dataSource, Action OnComplete) { ReuseScrollList::Init(dataSource, WithSelection(std::move(OnComplete))); }

void PaginatedResueScrollList::InitAsync(ICellDataSource& dataSource, const std::string& templateKey, Action OnComplete) {
    ReuseScrollList::InitAsync(dataSource, templateKey, WithSelection(std::move(OnComplete)));
}

void PaginatedResueScrollList::Clear(bool destroyObjects) {
    ++fetches;
    endOfFetch.Stop();
    if (mScrollRect) mScrollRect->changed.Remove(this, &PaginatedResueScrollList::OnReachedEnd);
    ReuseScrollList::Clear(destroyObjects);
    OnNextPreClickedAction = nullptr;
    OnPagingChanged.Clear();
    OnSelectedIndexChanged.Clear();
    ToggleNextPrevBtns(false, false);
    mNextPageIndex = mSelectedIndex = mPrevsPageIndex = 0;
    mCanLoadRight = canLoadRightOrBottom;
    mCanLoadLeft = canLoadLeftOrTop;
    StartPage = EndPage = PageSize = TotalPages = 0;
    hasComeToNothing = false;
}

// ---- pages ----

void PaginatedResueScrollList::SetNextPage(int page) {
    mNextPageIndex = std::min(page, EndPage);
    if (canLoadRightOrBottom) mCanLoadRight = page <= EndPage;
}

void PaginatedResueScrollList::SetPrevPage(int page) {
    mPrevsPageIndex = std::max(page, StartPage);
    if (canLoadLeftOrTop) mCanLoadLeft = page >= StartPage;
}

void PaginatedResueScrollList::SetCanLoadRightOrBottom(bool canLoad) { canLoadRightOrBottom = mCanLoadRight = canLoad; }
void PaginatedResueScrollList::SetCanLoadLeftOrTop(bool canLoad) { canLoadLeftOrTop = mCanLoadLeft = canLoad; }

void PaginatedResueScrollList::FetchContentToRight() { Fetch(true); }
void PaginatedResueScrollList::FetchContentToLeft() { Fetch(false); }

void PaginatedResueScrollList::Fetch(bool isNext) {
    if (IsLoadingNow() || endOfFetch || !OnPagingChanged.HasListeners()) return;
    SetIsLoadingNow(true);
    mScrollRect->changed.Remove(this, &PaginatedResueScrollList::OnReachedEnd);
    if (CustomButton* button = isNext ? nextButton : prevButton) button->SetInteractable(false);
    OnPagingChanged.Raise(isNext, WhileAlive(this, [this, fetch = ++fetches](int sizeToAppened, bool wasNext) {
                              if (fetches != fetch) return;
                              hasComeToNothing = sizeToAppened == 0;
                              OnFetchComplete(sizeToAppened, wasNext);
                          }));
}

void PaginatedResueScrollList::OnFetchComplete(int sizeToAppened, bool isNext) {
    ++fetches;
    const int newInFront = isNext ? 0 : sizeToAppened;
    mNewSelectedIndex += newInFront;
    mSelectedIndex += newInFront;
    SetContentSize(newInFront);
    SetSelectedIndexWithoutNotify(mSelectedIndex);
    constexpr float settleSeconds = 0.05f;
    endOfFetch.Stop();
    endOfFetch = CallAfterRealTime(settleSeconds, WhileAlive(this, [this] { EndFetch(); }));
}

void PaginatedResueScrollList::EndFetch() {
    endOfFetch.Stop();
    SetIsLoadingNow(false);
    SetSelectedIndexWithoutNotify(mSelectedIndex);
    lastPlace = mScrollRect->Position();
    mScrollRect->changed.Remove(this, &PaginatedResueScrollList::OnReachedEnd);
    mScrollRect->changed.Add(this, &PaginatedResueScrollList::OnReachedEnd);
}

void PaginatedResueScrollList::OnReachedEnd(Vector2 position) {
    if (IsLoadingNow() || isLerping) return;
    const bool isVertical = Direction == LIST_DIRECTION::VERTICAL;
    const float place = isVertical ? position.y : position.x;
    const float before = isVertical ? lastPlace.y : lastPlace.x;
    lastPlace = position;
    bool isLow = place <= 0.1f, isHigh = place >= 0.99f;
    if (hasComeToNothing) { // whoever leaves that end has given up; at the very end he asks again
        isLow = place < 0.001f && place < before;
        isHigh = place > 0.999f && place > before;
    }
    // The low end of a vertical list is its last item.
    if (isLow && (isVertical ? mCanLoadRight : mCanLoadLeft)) Fetch(isVertical);
    else if (isHigh && (isVertical ? mCanLoadLeft : mCanLoadRight)) Fetch(!isVertical);
}

// ---- selection ----

PaginatedResueScrollList* PaginatedResueScrollList::SetNextPreClickedAction(std::function<void(bool isNext)> action) {
    OnNextPreClickedAction = std::move(action);
    return this;
}

void PaginatedResueScrollList::NextItemSelected() {
    if (OnNextPreClickedAction) OnNextPreClickedAction(true);
    else SetSelectedIndex(mSelectedIndex + 1);
}

void PaginatedResueScrollList::PreviousItemSelected() {
    if (OnNextPreClickedAction) OnNextPreClickedAction(false);
    else SetSelectedIndex(mSelectedIndex - 1);
}

void PaginatedResueScrollList::SetSelectedIndexWithoutNotify(int index) {
    mSelectedIndex = index;
    const bool overflows = numVisible < maxSize;
    ToggleNextPrevBtns(overflows && index < maxSize - 1, overflows && index > 0);
}

void PaginatedResueScrollList::SetSelectedIndex(int index) {
    if (index < 0 || index > maxSize) return;
    if (index == maxSize) { // there is no such item yet
        if (index > mSelectedIndex && mCanLoadRight && canLoadRightOrBottom) FetchContentToRight();
        return;
    }
    SetSelectedIndexWithoutNotify(index);
    SmoothLerpToIndex(index);
    OnSelectedIndexChanged.Raise(index);
}

Routine PaginatedResueScrollList::SetSelectedItemToOn(int newSelectedIndex) {
    mNewSelectedIndex = newSelectedIndex;
    SmoothLerpToIndex(newSelectedIndex);
    co_await RealSeconds(0.2f);
    co_await Until([this] { return !IsLoadingNow(); });
    if (ICell* cell = GetCellAtIndex(mNewSelectedIndex)) cell->DoSetIsOn();
}

void PaginatedResueScrollList::ToggleNextPrevBtns(bool hideNext, bool hidePrev) {
    for (const auto& [button, isShown] : {std::pair(nextButton, hideNext), std::pair(prevButton, hidePrev)}) {
        if (!button) continue;
        button->object.SetActive(isShown);
        button->SetInteractable(isShown);
    }
}

void PaginatedResueScrollList::ToggleNextBtns(bool hideNext) {
    if (nextButton) nextButton->SetInteractable(hideNext);
}

void PaginatedResueScrollList::Describe(Fields& fields) {
    ReuseScrollList::Describe(fields);
    fields("prevButton", prevButton)("nextButton", nextButton);
    fields("canLoadRightOrBottom", canLoadRightOrBottom)("canLoadLeftOrTop", canLoadLeftOrTop);
}

} // namespace zento
