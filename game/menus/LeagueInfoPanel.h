#pragma once
#include "engine/time/Routine.h"
#include "game/core/content/AddressableManager.h"
#include "game/online/records/ProfileRecords.h"

namespace zento {

class ProfileController;

// Shows a level of a league: its emblem, and the rating that players need to reach it.
class LeagueRowItem : public Component {
public:
    void Init(const Level& currentLevel);
    void DisableObject(); // releases the emblem
    void Describe(Fields& fields) override;

private:
    Ref<Picture> leagueImage; // the emblem
    Ref<Label> leagueValue;   // the rating
    AssetHandle<Sprite> emblem;
};

// Shows a league as a column with a row for each level.
class LeagueColumnItem : public Component {
public:
    Routine Init(League currentLeague); // ends when all rows have been created
    void DisableObject();               // destroys the rows
    void Describe(Fields& fields) override;

private:
    AssetReference assetReferenceLeague; // template of a row
    Ref<SceneObject> rowItemParent;
    Ref<Label> leagueTitleTxt;
    std::vector<InstanceHandle> leagueList; // the rows
};

// The part of the profile screen that shows the leagues of the season. Its columns and rows are created each time it opens, and destroyed when it
// closes.
class LeagueInfoPanel : public Component {
public:
    void Created() override;
    void Activated() override;
    void Deactivated() override;
    void Describe(Fields& fields) override;

private:
    Routine ShowDelayWork(Season season); // creates the columns and rows

    AssetReference assetReferenceLeagueCol, assetReferencePremium; // templates of a column and of a premium row
    Ref<SceneObject> leaguesTransParent, pleagueTransParent;       // their parents
    std::vector<InstanceHandle> leagueColumnList, premimumLeagueList;
    Ref<ProfileController> profileController; // the profile screen
    RoutineHandle creation;                   // runs while the columns and rows are being created
};

} // namespace zento
