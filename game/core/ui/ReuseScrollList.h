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
    virtual void DoSetIsOn() {} // chooses it, with its event; for lists in which one item is chosen
};

// Knows the items.
class ICellDataSource {
public:
    virtual ~ICellDataSource() = default;
    virtual int GetItemCount() = 0;
    virtual void SetCellData(ICell& cell, int index) = 0;
};

enum class LIST_DIRECTION : uint8_t { HORIZONTAL = 0, VERTICAL = 1 };
enum class LIST_SNAP_ALIGNMENT : uint8_t { CENTER_ALIGN = 0, TOP_OR_LEFT_ALIGN = 1 };
std::span<const EnumName> NamesOf(LIST_DIRECTION);
std::span<const EnumName> NamesOf(LIST_SNAP_ALIGNMENT);

// A long list or grid that has only as many cells as can be seen, and a few more. Cells that leave at one end come in
// at the other with another item.
class ReuseScrollList : public Component {
public:
    using CreateCell = std::function<SceneObject*(SceneObject* cellTemplate, SceneObject* parent)>;

    float Spacing = 0;
    int numBuffer = 2; // cells beyond the visible ones
    LIST_DIRECTION Direction = LIST_DIRECTION::HORIZONTAL;
    LIST_SNAP_ALIGNMENT Alignment = LIST_SNAP_ALIGNMENT::CENTER_ALIGN;
    int Grid_Fixed_Cells_Count = 0; // above 0: so many beside each other
    float Grid_Fixed_Cells_SPACING = 0;
    int Position_Factor = 1; // -1: the other way
    float lerpTimeMilliSeconds = 200;

    // ---- set-up; all but the first return the list ----
    ReuseScrollList* SetCellTemplate(SceneObject* newTemplate); // none when it has no ICell
    ReuseScrollList* SetCreateFunction(CreateCell create);
    ReuseScrollList* SetOnInstantiateAction(std::function<void(ICell&)> action);
    ReuseScrollList* SetOnClearAction(std::function<void(SceneObject*)> action); // takes the cells over

    // The data source has to outlive the list, or its Clear.
    virtual void Init(ICellDataSource& dataSource, Action OnComplete = {});
    virtual void InitAsync(ICellDataSource& dataSource, const std::string& templateKey, Action OnComplete = {});
    virtual void SetContentSize(int pageNewItemSize); // after a change: how many items are new in front; -1 for none
    virtual void SmoothLerpToIndex(int index);
    virtual void MoveToIndex(int index);
    virtual ICell* GetCellAtIndex(int index) const; // none when no cell shows it
    virtual Vector2 CalculateTargetPoisition(int index) const;
    virtual void ForceUpdateCellData();
    virtual void Clear(bool destroyObjects);
    void SetContentSizeToZero();
    void ToggleScrollBarOnLessItems();
    void UpdatePositionFactor(int factor) { Position_Factor = factor; }
    bool IsLoadingNow() const { return mIsUpdatingNow; }
    void SetIsLoadingNow(bool isLoading); // no input meanwhile
    const std::vector<Ref<ICell>>& GetAllCellItems() const { return cellItemList; }
    UiGroup* GetCanvasGroup() const { return mCanvasGroup; }
    UiRect* mContainerRT() const;

    static constexpr int frameOrder = -1; // moves the content before the scroll view tells where it is
    void LateFrame() override;
    void Describe(Fields& fields) override;

protected:
    virtual void InitInternal(ICellDataSource& dataSource);
    virtual int CalculateOutOfViewsFromScrollPos(float normPos) const; // items before the first one in view
    virtual void ReorderItemsByPosOnScrollChange(float normPos);
    virtual bool MoveItemByIndex(UiRect& item, int slot, int index); // true: it shows another item now
    virtual void ToggleListernersForMove(bool isOn);
    virtual void OnScrollValueChangeListener(Vector2 position);

    Ref<ScrollView> mScrollRect;
    Ref<UiGroup> mCanvasGroup;
    Ref<UiRect> maskRT; // viewport
    int maxSize = 1;    // items
    int numVisible = 0, numItems = 0;
    float containerHalfSize = 0, cellStep = 0, gridCellStep = 0;
    Vector2 startPos, offsetVec, offsetVec_GridCell, templateSize;
    bool mIsUpdatingNow = false;
    bool isLerping = false;
    double lerpStartedAt = 0;
    Vector2 lerpStartPos, lerpTargetPos;
    std::vector<Ref<ICell>> cellItemList;        // by slot
    std::vector<Ref<UiRect>> itemRectList;       // by slot
    std::vector<Ref<SceneObject>> cacheList;     // spare ones
    std::map<int, std::pair<int, int>> itemDict; // instance id of a cell: its item and slot
    CreateCell OnCreateFunction;
    std::function<void(ICell&)> OnInstantiateAction;
    std::function<void(SceneObject*)> OnClearAction;
    Ref<SceneObject> cellTemplate;
    ICellDataSource* cellDataSource = nullptr;

private:
    int Axis() const { return Direction == LIST_DIRECTION::VERTICAL ? 1 : 0; }
    int CellsPerRow() const { return std::max(1, Grid_Fixed_Cells_Count); }
    int RowOf(int index) const { return index / CellsPerRow(); }
    float ViewLength() const;
    float Reach() const { return std::max(0.0f, containerHalfSize * 2 - ViewLength()); } // how far it can be scrolled
    float ScrolledAt(Vector2 place) const;                                               // of the content: how far from the first item, in units
    Vector2 PlaceAt(float scrolled) const;                                               // as far as the content goes
    Vector2 PositionOf(int index) const;
    void AddCell(int index);
    void ReleaseCells(size_t from); // to the spare ones
    void SetTakesInput(bool takesInput);
    void EndLerp(); // where it is, and takes input again

    Ref<SceneObject> firstCell; // out of the content, and not in use yet
    int setUps = 0;             // so that a late template is not taken for the next set-up
};

} // namespace zento
