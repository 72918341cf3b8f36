#pragma once
#include "game/core/ui/ReuseScrollList.h"

namespace zento {

class CustomButton;

using FetchComplete = std::function<void(int sizeToAppened, bool isNext)>;
using PagingEvent = Event<bool, FetchComplete>;
using IntEvent = Event<int>;

// A list that loads its items page by page, and has a selected item. When the player scrolls to one of its ends, the list raises
// OnPagingChanged. The listener loads the next or the previous page, adds its items to the data source, and calls the FetchComplete
// function with the number of added items. ListPagerHelper calculates which items are on a page.
class PaginatedResueScrollList : public ReuseScrollList {
public:
    int PageSize = 0, TotalPages = 0; // for the listener; the list doesn't use them
    int StartPage = 0, EndPage = 0;   // the first and last page that can be loaded
    PagingEvent OnPagingChanged;      // raised when a page is needed; true: the next page, false: the previous page
    IntEvent OnSelectedIndexChanged;

    int NextPage() const { return mNextPageIndex; }
    void SetNextPage(int page); // the page to load at the end of the list; if it is after EndPage, there is nothing left to load
    int PrevPage() const { return mPrevsPageIndex; }
    void SetPrevPage(int page); // the page to load at the start of the list; if it is before StartPage, there is nothing left to load
    bool CanLoadRightOrBottom() const { return mCanLoadRight; }
    void SetCanLoadRightOrBottom(bool canLoad);
    bool CanLoadLeftOrTop() const { return mCanLoadLeft; }
    void SetCanLoadLeftOrTop(bool canLoad);
    int SelectedIndex() const { return mSelectedIndex; }
    void SetSelectedIndex(int index); // also scrolls to the item; the index after the last item loads the next page instead
    void SetSelectedIndexWithoutNotify(int index);

    // Sets what the next and previous buttons do. By default, they select the next or previous item.
    PaginatedResueScrollList* SetNextPreClickedAction(std::function<void(bool isNext)> action);
    void ToggleNextPrevBtns(bool hideNext, bool hidePrev); // despite the names, true shows a button and false hides it
    void ToggleNextBtns(bool hideNext);                    // true makes the next button interactable
    void OnFetchComplete(int sizeToAppened, bool isNext);
    void FetchContentToRight();                        // loads the next page
    void FetchContentToLeft();                         // loads the previous page
    Routine SetSelectedItemToOn(int newSelectedIndex); // scrolls to the item and then selects it as a click does

    void Created() override;
    void Init(ICellDataSource& dataSource, Action OnComplete = {}) override;
    void InitAsync(ICellDataSource& dataSource, const std::string& templateKey, Action OnComplete = {}) override;
    void Clear(bool destroyObjects) override;
    void Describe(Fields& fields) override;

private:
    void FitCellsToViewport() override;
    bool CanScroll() const { return numVisible < maxSize; }
    void NextItemSelected();
    void PreviousItemSelected();
    void OnInitialized(const Action& OnComplete);
    void Fetch(bool isNext);
    void AllowNextFetch();
    void FetchAtEnds(Vector2 position); // called when the list scrolls; fetches a page near one of its ends

    Ref<CustomButton> prevButton, nextButton;
    bool canLoadRightOrBottom = true, canLoadLeftOrTop = true; // false if the list never loads pages at this end
    bool mCanLoadRight = true, mCanLoadLeft = true;            // false if there are no more pages at this end
    int mNextPageIndex = 0, mPrevsPageIndex = 0;
    int mSelectedIndex = 0;
    int mNewSelectedIndex = 0; // the item that SetSelectedItemToOn is going to select
    std::function<void(bool)> OnNextPreClickedAction;

    int fetchCount = 0;             // identifies the latest fetch; the results of earlier fetches are ignored
    bool wasLastFetchEmpty = false; // true if the last fetch added no items
    Vector2 lastScrollPosition;
    RoutineHandle pauseAfterFetch; // no page is fetched during this short pause
};

} // namespace zento
