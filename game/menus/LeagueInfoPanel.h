#pragma once
#include "engine/time/Routine.h"
#include "game/core/content/AddressableManager.h"
#include "game/online/records/ProfileRecords.h"

namespace zento {

class ProfileController;

// A level: its emblem, and the rank rating that it takes.
class LeagueRowItem : public Component {
public:
    void Init(const Level& currentLevel);
    void DisableObject(); // gives the emblem back
    void Describe(Fields& fields) override;

private:
    Ref<Picture> leagueImage;
    Ref<Label> leagueValue;
    AssetHandle<Sprite> emblem;
};

// A league, with its levels one over the other.
class LeagueColumnItem : public Component {
public:
    Routine Init(League currentLeague);
    void DisableObject();
    void Describe(Fields& fields) override;

private:
    AssetReference assetReferenceLeague;
    Ref<SceneObject> rowItemParent;
    Ref<Label> leagueTitleTxt;
    std::vector<InstanceHandle> leagueList;
};

// The leagues of the season, inside the profile. It is made anew each time it is opened.
class LeagueInfoPanel : public Component {
public:
    void Created() override;
    void Activated() override;
    void Deactivated() override;
    void Describe(Fields& fields) override;

private:
    Routine ShowDelayWork(Season season);

    AssetReference assetReferenceLeagueCol, assetReferencePremium;
    Ref<SceneObject> leaguesTransParent, pleagueTransParent;
    std::vector<InstanceHandle> leagueColumnList, premimumLeagueList;
    Ref<ProfileController> profileController;
    RoutineHandle building;
};

} // namespace zento
