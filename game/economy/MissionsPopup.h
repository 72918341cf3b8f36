#pragma once
#include "engine/content/Content.h"
#include "engine/object/Template.h"
#include "game/core/ui/Screen_Base_Anim.h"
#include "game/online/records/RewardRecords.h"

namespace zento {

class AchievementsRefContainer;
class CustomToggle;
class MissionsReferenceContainer;

// The missions of the day and the achievements, each under its tab. What is done is claimed here.
class MissionsPopup : public Screen_Base_Anim {
public:
    void Show() override;
    void Hide(Action OnAnimComplete = {}) override;
    void DeviceBack() override;
    void Destroyed() override;
    void Describe(Fields& fields) override;

    void OnToggleChange(int tab); // when a tab is switched on or off
    void OnClick_RefreshBtn();
    void ResetToggleSwitch(); // to none, silently

private:
    enum Tab { daily, achievements, tabs };
    struct Panel { // of a tab
        Ref<SceneObject> missionGO;
        Ref<CustomToggle> toggle;
        Ref<UiRect> buttonRect, rows; // the rows' parent
        std::string rowKey;           // the content key of a row
        ContentHandle<std::shared_ptr<const Template>> row;
        void Describe(Fields& fields);
    };

    void Forget(); // both lists, and the tab
    void MissionsAPI();
    void OnReply(int tab, const Value& reply);
    void Fill(int tab); // once its row is loaded
    template <class Row> Row* RowAt(std::vector<Ref<Row>>& rows, size_t index, const Panel& panel);
    void FillMissions();
    void FillAchievements();
    void DailyCountdown();
    static std::vector<Achievements> CategorizeAchievementsOrder(const std::vector<Achievements>& received);
    void AskAgain(int tab);
    void SelectTab(int tab); // at once and silently

    int missionType = daily;
    bool isHeld[tabs]{}; // there is a list for it; else it is fetched when its tab is selected
    std::vector<Mission> dailyMissionData;
    std::vector<Achievements> achievementsData;
    int end_time = 0; // seconds until there are new missions
    std::vector<Ref<MissionsReferenceContainer>> dailyMissionItemRows;
    std::vector<Ref<AchievementsRefContainer>> achievementsItemRows;

    // ---- authored ----
    std::vector<Panel> panels;
    Ref<ToggleGroup> tglGroup;
    Ref<UiRect> target_RectTransform, targetLI_RectTransform; // where coins fly to
    Ref<Label> dailyMissionsRemainingtime_Text;
    Ref<SceneObject> refreshBtn_GO;
    Ref<UiRect> refreshBtn_Rect;
};

} // namespace zento
