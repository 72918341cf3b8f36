#pragma once
#include "game/Game.h"

#include <algorithm>
#include <cstdint>
#include <map>
#include <span>

namespace zento {

// A component that shows one item of a list.
class ICell {
public:
    virtual ~ICell() = default;
    virtual void ConfigureCell(int index, const Parameter& dataObject, Action OnClickAction) = 0;
    virtual void DoSetIsOn() {} // selects the cell as a click does; only for lists with a selected item
};

// Provides the items of a list.
class ICellDataSource {
public:
    virtual ~ICellDataSource() = default;
    virtual int GetItemCount() = 0;
    virtual void SetCellData(ICell& cell, int index) = 0; // makes the cell show this item
};

enum class LIST_DIRECTION : uint8_t { HORIZONTAL = 0, VERTICAL = 1 };
enum class LIST_SNAP_ALIGNMENT : uint8_t { CENTER_ALIGN = 0, TOP_OR_LEFT_ALIGN = 1 };
std::span<const EnumName> NamesOf(LIST_DIRECTION);
std::span<const EnumName> NamesOf(LIST_SNAP_ALIGNMENT);

// A scrolling list or grid that stays fast with thousands of items. It only has a few more cells than fit into the viewport. When the
// list scrolls, cells that leave the view are moved to the other end and show another item.
//
// Call SetCellTemplate and Init, or InitAsync to load the template of the cells. Call SetContentSize when the items have changed, and
// Clear to empty the list.
//
// "Row" means the cells next to each other, at a right angle to the scroll direction. Only grids have more than one cell in a row.
class ReuseScrollList : public Component {
public:
    using CreateCell = std::function<SceneObject*(SceneObject* cellTemplate, SceneObject* parent)>;

    // ---- set in the template ----
    float Spacing = 0; // units between two rows
    int numBuffer = 2; // number of cells in addition to the visible ones; a grid always has two additional rows
    LIST_DIRECTION Direction = LIST_DIRECTION::HORIZONTAL;
    LIST_SNAP_ALIGNMENT Alignment = LIST_SNAP_ALIGNMENT::CENTER_ALIGN; // position of the items if they don't fill the viewport
    int Grid_Fixed_Cells_Count = 0;                                    // cells per row of a grid; 0 for a plain list
    float Grid_Fixed_Cells_SPACING = 0;                                // units between two cells of the same row
    int Position_Factor = 1;                                           // -1: the items run from right to left, or upwards
    float lerpTimeMilliSeconds = 200;                                  // duration of SmoothLerpToIndex

    // ---- setup; these functions return the list itself ----
    ReuseScrollList* SetCellTemplate(SceneObject* newTemplate);                  // returns null if the template has no ICell
    ReuseScrollList* SetCreateFunction(CreateCell create);                       // creates cells instead of copying the template
    ReuseScrollList* SetOnInstantiateAction(std::function<void(ICell&)> action); // called for each cell that is added to the list
    // Receives all cells when the list is cleared without destroying them. The action is then responsible for the cells.
    ReuseScrollList* SetOnClearAction(std::function<void(SceneObject*)> action);

    // The data source must exist until the list is cleared or destroyed.
    virtual void Init(ICellDataSource& dataSource, Action OnComplete = {});
    virtual void InitAsync(ICellDataSource& dataSource, const std::string& templateKey, Action OnComplete = {});
    // Call this when the number of items has changed. The visible items stay in place. `pageNewItemSize` is the number of items that were
    // inserted at the front. It is 0 if items were only added at the end, and -1 if any item may have changed.
    virtual void SetContentSize(int pageNewItemSize);
    virtual void SmoothLerpToIndex(int index);                 // scrolls to the item
    virtual void MoveToIndex(int index);                       // jumps to the item
    virtual ICell* GetCellAtIndex(int index) const;            // returns null if no cell shows the item at the moment
    virtual Vector2 CalculateTargetPoisition(int index) const; // position of the content that centres the item
    virtual void ForceUpdateCellData();                        // sets the data of all cells again
    virtual void Clear(bool destroyObjects);
    void SetContentSizeToZero();
    void ToggleScrollBarOnLessItems(); // enables scrolling only if there are enough items to fill the viewport
    void UpdatePositionFactor(int factor) { Position_Factor = factor; }
    bool IsLoadingNow() const { return mIsUpdatingNow; }
    void SetIsLoadingNow(bool isLoading); // the player can't scroll or click while the list is loading
    const std::vector<Ref<ICell>>& GetAllCellItems() const { return cellItemList; }
    UiGroup* GetCanvasGroup() const { return mCanvasGroup; }
    UiRect* mContainerRT() const; // the content: parent of all cells

    static constexpr int frameOrder = -1; // LateFrame must move the content before the ScrollView reports its position
    void LateFrame() override;
    void Describe(Fields& fields) override;

protected:
    struct ShownItem {
        int itemIndex = 0;
        int slot = 0; // slot of the cell that shows the item
    };

    virtual void InitInternal(ICellDataSource& dataSource);
    virtual void FitCellsToViewport(); // adds or removes cells after the viewport's size has changed, for example with the window
    // In these functions, `normPos` is a scroll position from 0 to 1, as in ScrollView.
    virtual int CalculateOutOfViewsFromScrollPos(float normPos) const; // returns the number of items before the first visible one
    virtual void ReorderItemsByPosOnScrollChange(float normPos);       // makes the cells show the items that are visible at this position
    virtual bool MoveItemByIndex(UiRect& item, int slot, int index);   // returns true if the cell has to show another item now
    virtual void ToggleListernersForMove(bool isOn);                   // starts or stops listening to the scroll position
    virtual void OnScrollValueChangeListener(Vector2 position);

    Ref<ScrollView> mScrollRect;
    Ref<UiGroup> mCanvasGroup; // receives no clicks while the list is loading or scrolls by itself
    Ref<UiRect> maskRT;        // the viewport
    int maxSize = 1;           // number of items
    int numVisible = 0;        // number of cells that fit into the viewport
    int numItems = 0;          // number of cells in use
    float viewLength = 0;      // length of the viewport for which the cells were laid out, in units

    // ---- layout of the cells, in units ----
    float containerHalfSize = 0; // half the length of the content
    float cellStep = 0;          // distance from one row to the next
    float gridCellStep = 0;      // distance from one cell to the next in the same row
    Vector2 startPos;            // position of the first item
    Vector2 offsetVec;           // direction from one row to the next
    Vector2 offsetVec_GridCell;  // direction from one cell to the next in the same row
    Vector2 templateSize;

    bool mIsUpdatingNow = false;    // true while the list is loading
    bool scrollsOnlyIfFull = false; // true after the first call of ToggleScrollBarOnLessItems

    // ---- SmoothLerpToIndex ----
    bool isLerping = false;
    double lerpStartedAt = 0; // real time in seconds
    Vector2 lerpStartPos, lerpTargetPos;

    // ---- cells (a slot is an index into cellItemList and itemRectList) ----
    std::vector<Ref<ICell>> cellItemList;
    std::vector<Ref<UiRect>> itemRectList;
    std::vector<Ref<SceneObject>> cacheList; // inactive cells that can be used again
    std::map<int, ShownItem> itemDict;       // the item that each cell shows; the key is the instance id of the cell's object

    CreateCell OnCreateFunction;
    std::function<void(ICell&)> OnInstantiateAction;
    std::function<void(SceneObject*)> OnClearAction;
    Ref<SceneObject> cellTemplate;
    ICellDataSource* cellDataSource = nullptr;

private:
    int Axis() const { return Direction == LIST_DIRECTION::VERTICAL ? 1 : 0; } // the scroll direction; 0 is x, 1 is y
    bool IsGrid() const { return Grid_Fixed_Cells_Count > 0; }
    int CellsPerRow() const { return std::max(1, Grid_Fixed_Cells_Count); }
    int RowOf(int index) const { return index / CellsPerRow(); }

    // ---- distances in units ----
    float CurrentViewLength() const;
    float MaxScrollDistance() const { return std::max(0.0f, containerHalfSize * 2 - viewLength); }
    float ScrollDistance(Vector2 contentPosition) const;   // distance from the start of the list
    Vector2 ContentPositionAt(float scrollDistance) const; // the reverse of ScrollDistance; never beyond the ends of the list
    Vector2 CellPosition(int index) const;

    void InitWithFirstCell(ICellDataSource& dataSource, SceneObject* cell, const Action& OnComplete); // the cell is also the template
    void MeasureViewport();                                                                           // updates `viewLength` and `numVisible`
    void ResizeContent(UiRect& content);
    bool AddCell(); // returns false if there is no valid cell
    SceneObject* TakeOrCreateCell();
    SceneObject* TakeCachedCell();           // returns null if the cache is empty
    void MoveCellsToCache(size_t firstSlot); // moves the cells from this slot on
    void PassCellsToClearAction();           // includes the cached cells
    void DestroyCachedCells();
    void SetInputEnabled(bool isEnabled);
    void StopLerp();

    Ref<SceneObject> firstCell; // the loaded template, until it is used as the first cell
    int setupCount = 0;         // incremented by Init and Clear; shows whether a template was loaded for an earlier setup
};

} // namespace zento
