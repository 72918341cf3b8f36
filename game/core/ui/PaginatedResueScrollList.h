#pragma once
#include "game/core/ui/ReuseScrollList.h"

namespace zento {

class CustomButton;

using FetchComplete = std::function<void(int sizeToAppened, bool isNext)>;
using PagingEvent = Event<bool, FetchComplete>; // is it the next page? And what to call when its items are there
using IntEvent = Event<int>;

// A list whose items come page by page. It has a selected item, and asks for more at its ends.
class PaginatedResueScrollList : public ReuseScrollList {
public:
    int PageSize = 0, TotalPages = 0, StartPage = 0, EndPage = 0; // as of the client's ListPagerHelper
    PagingEvent OnPagingChanged;
    IntEvent OnSelectedIndexChanged;

    int NextPage() const { return mNextPageIndex; }
    void SetNextPage(int page);
    int PrevPage() const { return mPrevsPageIndex; }
    void SetPrevPage(int page);
    bool CanLoadRightOrBottom() const { return mCanLoadRight; }
    void SetCanLoadRightOrBottom(bool canLoad);
    bool CanLoadLeftOrTop() const { return mCanLoadLeft; }
    void SetCanLoadLeftOrTop(bool canLoad);
    int SelectedIndex() const { return mSelectedIndex; }
    void SetSelectedIndex(int index); // one past the last asks for the next page
    void SetSelectedIndexWithoutNotify(int index);

    PaginatedResueScrollList* SetNextPreClickedAction(std::function<void(bool isNext)> action); // in place of the buttons' own
    void ToggleNextPrevBtns(bool hideNext, bool hidePrev);                                      // true shows them
    void ToggleNextBtns(bool hideNext);
    void OnFetchComplete(int sizeToAppened, bool isNext);
    void FetchContentToRight();
    void FetchContentToLeft();
    Routine SetSelectedItemToOn(int newSelectedIndex);

    void Created() override;
    void Init(ICellDataSource& dataSource, Action OnComplete = {}) override;
    void InitAsync(ICellDataSource& dataSource, const std::string& templateKey, Action OnComplete = {}) override;
    void Clear(bool destroyObjects) override;
    void Describe(Fields& fields) override;

private:
    void NextItemSelected();
    void PreviousItemSelected();
    void Fetch(bool isNext);
    void EndFetch();
    void OnReachedEnd(Vector2 position);
    Action WithSelection(Action OnComplete);
    Ref<CustomButton> prevButton, nextButton;
    bool canLoadRightOrBottom = true, canLoadLeftOrTop = true; // at all
    bool mCanLoadRight = true, mCanLoadLeft = true;            // there is a further page
    int mNextPageIndex = 0, mPrevsPageIndex = 0;
    int mSelectedIndex = 0, mNewSelectedIndex = 0;
    std::function<void(bool)> OnNextPreClickedAction;
    int fetches = 0;               // only the latest one may still be completed
    bool hasComeToNothing = false; // it brought no items
    Vector2 lastPlace;             // of the view
    RoutineHandle endOfFetch;
};

} // namespace zento
