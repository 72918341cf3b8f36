#pragma once
#include "engine/content/Content.h"
#include "engine/object/Template.h"
#include "game/core/ui/Screen_Base_Anim.h"
#include "game/online/records/RewardRecords.h"

namespace zento {

class AchievementsRefContainer;
class CustomMenuToggle;
class MissionsReferenceContainer;

// Shows the daily missions and the achievements, each in a tab. Players claim the rewards here.
class MissionsPopup : public Screen_Base_Anim {
public:
    void Show() override;
    void Hide(Action OnAnimComplete = {}) override;
    void DeviceBack() override;
    void Destroyed() override;
    void Describe(Fields& fields) override;

    void OnToggleChange(int tab); // called when a tab is switched on or off
    void OnClick_RefreshBtn();
    void ResetToggleSwitch(); // switches all tabs off, without calling OnToggleChange

private:
    enum Tab { daily, achievements, tabCount };
    struct Panel { // the contents of a tab
        Ref<SceneObject> missionGO;
        Ref<CustomMenuToggle> toggle; // the tab itself
        Ref<UiRect> buttonRect;       // grows when the tab is selected
        Ref<UiRect> rows;             // the parent of the rows
        std::string rowKey;           // the content key of a row's template
        ContentHandle<std::shared_ptr<const Template>> row;
        void Describe(Fields& fields);
    };

    void ResetTabsAndLists();
    void SelectTabWithoutAnimation(int tab);
    void MissionsAPI(); // requests the list of the selected tab
    void OnListReceived(int tab, const Value& reply);
    void PointToAchievements();
    void LoadRowAndFillList(int tab);
    void FillMissions();
    void FillAchievements();
    template <class Row> Row* ShowRow(std::vector<Ref<Row>>& rows, size_t index, const Panel& panel);
    void ReloadList(int tab);
    void StartDailyCountdown();
    static std::vector<Achievements> CategorizeAchievementsOrder(const std::vector<Achievements>& received);

    int missionType = daily;       // the selected tab
    bool hasRewardToClaim = false; // when the popup opens, true if the main menu showed a red dot
    bool isListLoaded[tabCount]{}; // by tab; the list is requested when its tab is selected
    std::vector<Mission> dailyMissionData;
    std::vector<Achievements> achievementsData;
    int end_time = 0; // seconds until there are new missions
    std::vector<Ref<MissionsReferenceContainer>> dailyMissionItemRows;
    std::vector<Ref<AchievementsRefContainer>> achievementsItemRows;

    // ---- set in the template ----
    std::vector<Panel> panels; // by tab
    Ref<ToggleGroup> tglGroup;
    Ref<UiRect> target_RectTransform, targetLI_RectTransform; // the balances of ZC and LI; coins fly to them
    Ref<Label> dailyMissionsRemainingtime_Text;
    Ref<SceneObject> refreshBtn_GO;
    Ref<UiRect> refreshBtn_Rect;
};

} // namespace zento
