/*
 * Fills two scrolling lists from pages of backend data and shows them in tabs, or the prizes alone
 * on a screen of their own. A list's owner opens its ServerPages when it appears and closes them
 * when it goes away; the action given to Open creates the rows, and ConfigureCell fills each row
 * from one record. Rows are reused, so ConfigureCell has to set everything that the previous
 * record may have left behind. Race rows are created from a template asset and hold a loaded
 * emblem, while prize rows are borrowed from a shared pool and returned to it.
 */
#include "engine/ui/Picture.h"
#include "game/core/SimplePool.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/ui/CustomToggle.h"
#include "game/core/ui/GainColour.h"
#include "game/core/ui/LayoutParts.h"
#include "game/core/ui/Screen_Base_Anim.h"
#include "game/online/records/ProfileRecords.h"
#include "game/profile/ServerPages.h"

// The lists of the races that the player has driven, and of the prizes that they have won in tournaments.
namespace zento {

// ---- races ----

// A row with a race and its result.
class RaceHistoryRefContainer : public Component, public ICell {
public:
    void ConfigureCell(int, const Parameter& dataObject, Action) override {
        const auto* race = dataObject.Get<RaceHistory>();
        // Data of another type leaves the row unchanged.
        if (!race) return;
        const bool isTimeOut = race->pos == "TIME OUT";
        // The whole text has to match, including the markup. If the backend changes the size tag,
        // the winner's flag and colour no longer appear.
        const bool isFirst = race->pos == "1<size=35>ST"; // the backend sends the position with markup
        SetActive(_flagImage, isFirst);
        SetActive(noPositionResultImage, isTimeOut);
        SetActive(positionHideText, true);
        // For a race that timed out, the position stays blank and the label below says so.
        // Otherwise the label reads POSITION and the backend's text is shown with its markup.
        SetText(positionText, isTimeOut ? "" : race->pos);
        positionText->SetColour(isFirst ? firstColour : otherColour);
        SetText(positionOrTimeOutText, isTimeOut ? "TIME OUT" : "POSITION");
        SetText(modeText, race->mode);
        SetText(mapText, race->map);
        // The unit is added here, so a rating of "1200" is shown as "1200 RR".
        SetText(rrUpdatetext, race->rr + " RR");
        SetText(earned_ut, race->earned_ut);
        SetText(earned_rr, race->earned_rr);
        // The amount is text, so its sign is read from the first character: "-12" counts as a
        // loss, while "12" and "0" don't.
        const bool hasLostRating = race->earned_rr.starts_with('-');
        SetGainOrLossColour(earned_rr, hasLostRating);
        SetText(r_date, race->r_date);
        SetText(r_time, race->r_time);
        LoadLeagueEmblem(race->league_id);
    }
    // The row keeps its emblem loaded between calls of ConfigureCell, so the last one has to be
    // released here.
    void Destroyed() override { emblem.Release(); }
    void Describe(Fields& fields) override {
        Component::Describe(fields);
        fields("positionText", positionText)("positionOrTimeOutText", positionOrTimeOutText)("modeText", modeText)("mapText", mapText);
        fields("rrUpdatetext", rrUpdatetext)("earned_ut", earned_ut)("earned_rr", earned_rr)("r_date", r_date)("r_time", r_time);
        fields("_leagueImage", _leagueImage)("_flagImage", _flagImage)("positionHideText", positionHideText);
        fields("noPositionResultImage", noPositionResultImage)("firstColour", firstColour)("otherColour", otherColour);
    }

private:
    void LoadLeagueEmblem(int league) {
        SetActive(_leagueImage, false); // the cell is reused, and still shows the emblem of another race
        // Each row holds one emblem at a time; the previous handle is given back before it is
        // overwritten, or it could no longer be released.
        emblem.Release();
        // The asset's name is built from the league's number, so league 3 loads "League_3".
        emblem = AddressableManager::instance->LoadAssetHandler<Sprite>("League_" + std::to_string(league));
        emblem.WhenDone(this, [this](const AssetHandle<Sprite>& loadedEmblem) {
            // A row can be given another race while its emblem is still loading. The member then
            // holds a newer handle, and the late result is ignored, so it can't replace the right
            // emblem.
            const bool isOutdated = loadedEmblem != emblem;
            if (isOutdated) return;
            _leagueImage->SetSprite(loadedEmblem.Result());
            // The picture becomes visible after its sprite has been set, and stays hidden if
            // loading has failed.
            SetActive(_leagueImage, loadedEmblem.HasSucceeded());
        });
    }

    Ref<Label> positionText, positionOrTimeOutText, modeText, mapText, rrUpdatetext, earned_ut, earned_rr, r_date, r_time;
    Ref<Picture> _leagueImage;
    Ref<SceneObject> _flagImage, positionHideText, noPositionResultImage;
    Colour firstColour, otherColour; // of positionText: if the player has won the race, and if not
    AssetHandle<Sprite> emblem;
};
static const RegisterComponent<RaceHistoryRefContainer> raceHistoryRefContainer("RaceHistoryRefContainer");

// The list of races.
class RaceHistoryPanel : public Component, public ServerPages<RaceHistory> {
public:
    // Bases are constructed in the order of their declaration, so the Component part already
    // exists when ServerPages receives this object. Component has to stay first in the list of
    // bases.
    RaceHistoryPanel() : ServerPages(*this, {.endpoint = "get_racehistory", .rowsKey = "data"}) {}
    void Activated() override {
        // Hides the notice left from an earlier opening, so it isn't visible while the races are
        // being requested.
        SetActive(emptyState, false);
        // Whether the scroll bar is needed depends on the rows, so this is passed on as a callback
        // instead of being called right after InitAsync.
        const auto onRowsCreated = [this] { list->ToggleScrollBarOnLessItems(); };
        const auto createRows = [this, onRowsCreated] { list->InitAsync(*this, assetReferenceToInstantiate.RuntimeKey(), onRowsCreated); };
        const auto hideLoading = [] { ScreensManager::instance->HideLoading(); };
        // The second action just hides the loading overlay, because this panel is one tab of a
        // larger screen. MyWinningsScreen passes DeviceBack in its place and so leaves the screen.
        Open(createRows, hideLoading);
    }
    void Deactivated() override { Close(); }
    void Describe(Fields& fields) override {
        Component::Describe(fields);
        fields("historyPagelistManager", list)("raceHistoryScreen", listObject)("NoRaceHistoryGO", emptyState);
        fields("assetReferenceToInstantiate", assetReferenceToInstantiate);
    }

private:
    AssetReference assetReferenceToInstantiate; // the template of a RaceHistoryRefContainer
};
static const RegisterComponent<RaceHistoryPanel> raceHistoryPanel("RaceHistoryPanel");

// ---- tournament prizes ----

// A row with a prize.
class MyWinningsRefContainer : public Component, public ICell {
public:
    void ConfigureCell(int, const Parameter& dataObject, Action) override {
        const auto* winnings = dataObject.Get<MyWinnings>();
        if (!winnings) return;
        SetText(rankText, winnings->r);
        SetText(tournamentText, winnings->t);
        SetText(lbPointText, winnings->s);
        SetText(earningsText, winnings->rewardValue);
        SetText(dateText, winnings->date);
        // "ZC" and "QP" have pictures of their own, and any other type gets empty_Sprite.
        const Asset<Sprite>& sprite = winnings->rewardType == "ZC" ? ZC_Sprite : winnings->rewardType == "QP" ? QP_Sprite : empty_Sprite;
        rewardImage->SetSprite(sprite.value);
        // If the chosen sprite isn't assigned, the picture is hidden. Setting it in both cases
        // also brings it back when a reused row gets a prize with a sprite.
        SetActive(rewardImage, sprite.value != nullptr);
    }
    void Describe(Fields& fields) override {
        Component::Describe(fields);
        fields("rankText", rankText)("tournamentText", tournamentText)("lbPointText", lbPointText)("earningsText", earningsText)("dateText", dateText);
        fields("rewardImage", rewardImage)("ZC_Sprite", ZC_Sprite)("QP_Sprite", QP_Sprite)("empty_Sprite", empty_Sprite);
    }

private:
    Ref<Label> rankText, tournamentText, lbPointText, earningsText, dateText;
    Ref<Picture> rewardImage;
    Asset<Sprite> ZC_Sprite, QP_Sprite, empty_Sprite;
};
static const RegisterComponent<MyWinningsRefContainer> myWinningsRefContainer("MyWinningsRefContainer");

// The list of prizes. `Base` is Component for a list in a panel, or Screen_Base_Anim for a screen that contains only this list. All lists share a pool
// of rows.
template <class Base> class MyWinningsList : public Base, public ServerPages<MyWinnings> {
public:
    // The rows belong to the pool and have to survive the clearing of the list, which hands them
    // to returnRowToPool instead.
    MyWinningsList() : ServerPages(*this, {.endpoint = "get_mywinnings", .rowsKey = "winnings"}) { destroysCells = false; }
    void Created() override {
        constexpr int spareRows = 5;
        Base::Created();
        SimplePool<MyWinningsRefContainer>& pool = Pool();
        // Assigns to the shared pool itself, through the reference. Its template and parents are
        // therefore those of the list that was created last.
        pool = SimplePool<MyWinningsRefContainer>(myWinningsItemPrefab);
        // Both callbacks are set before Populate, so they are in place when the spare rows are
        // created. They capture the parent objects and not this list, because the pool is stored
        // outside it.
        pool.OnPush = [parent = prePoolTrans](const Ref<MyWinningsRefContainer>& row) { MoveRow(row, parent, false); };
        pool.OnPop = [parent = onPoolTrans](const Ref<MyWinningsRefContainer>& row) { MoveRow(row, parent, true); };
        pool.Populate(spareRows);
    }
    void Destroyed() override {
        // The pool isn't a member and wouldn't disappear with this object, so it is emptied
        // explicitly, before the base class cleans up.
        Pool().Clear();
        Base::Destroyed();
    }
    void Describe(Fields& fields) override {
        Base::Describe(fields);
        fields("myWinningsPageListManager", list)("myWinningListGO", listObject)("noWinningDataGO", emptyState);
        fields("myWinningsItemPrefab", myWinningsItemPrefab)("prePoolTrans", prePoolTrans)("onPoolTrans", onPoolTrans);
    }

protected:
    // Connects the list with the pool. The template and both functions have to be set before Init,
    // which starts to use them.
    void CreateRows(Action onCreated = {}) {
        // The arguments are ignored: the pool has its own template, and OnPop already places the
        // row under its parent. Returns null if the pool has no row to give.
        const auto takeRowFromPool = [](SceneObject*, SceneObject*) -> SceneObject* {
            const Ref<MyWinningsRefContainer> row = Pool().Pop();
            return row ? &row->object : nullptr;
        };
        const auto returnRowToPool = [](SceneObject* row) { Pool().Push(row->Get<MyWinningsRefContainer>()); };
        list->SetCellTemplate(myWinningsItemPrefab ? &myWinningsItemPrefab->object : nullptr);
        list->SetCreateFunction(takeRowFromPool);
        list->SetOnClearAction(returnRowToPool);
        list->Init(*this, std::move(onCreated));
    }

private:
    // Each instantiation of this template has its own copy of this function, but the common name
    // "myWinnings" leads them to the same pool.
    static SimplePool<MyWinningsRefContainer>& Pool() { return SimplePoolHelper::GetPool<MyWinningsRefContainer>("myWinnings"); }
    static void MoveRow(const Ref<MyWinningsRefContainer>& row, const Ref<SceneObject>& newParent, bool isShown) {
        if (!row || !newParent) return;
        // Keeps the local position and scale, so the row takes its place relative to the new
        // parent and not where it was on the screen.
        row->object.SetParent(newParent, SceneObject::KeepPose::Local);
        row->object.SetActive(isShown);
    }

    Ref<MyWinningsRefContainer> myWinningsItemPrefab;
    Ref<SceneObject> prePoolTrans, onPoolTrans; // the parents of the spare rows and of those in use
};

// The list of prizes in a tab of the RaceHistoryScreen.
class MyWinningsPanel : public MyWinningsList<Component> {
public:
    void Activated() override {
        const auto onRowsCreated = [this] { list->ToggleScrollBarOnLessItems(); };
        // The scroll bar is adjusted in the callback, once the rows exist. MyWinningsScreen
        // creates its rows without this step.
        const auto createRows = [this, onRowsCreated] { CreateRows(onRowsCreated); };
        const auto hideLoading = [] { ScreensManager::instance->HideLoading(); };
        Open(createRows, hideLoading);
    }
    void Deactivated() override { Close(); }
};
static const RegisterComponent<MyWinningsPanel> myWinningsPanel("MyWinningsPanel");

// A screen that contains only the list of prizes.
class MyWinningsScreen : public MyWinningsList<Screen_Base_Anim> {
public:
    void Show() override {
        Screen_Base_Anim::Show();
        // The second action leaves the screen, since it has nothing to show besides this list.
        Open([this] { CreateRows(); }, [this] { DeviceBack(); });
    }
    void Hide(Action OnAnimComplete = {}) override {
        // The pages are closed before the closing animation starts, not when it ends.
        Close();
        Screen_Base_Anim::Hide(std::move(OnAnimComplete));
    }
};
static const RegisterComponent<MyWinningsScreen> myWinningsScreen("MyWinningsScreen");

// ---- the screen with both lists ----

// Shows the races and the prizes, each in a tab.
class RaceHistoryScreen : public Screen_Base_Anim {
public:
    void Show() override {
        Screen_Base_Anim::Show();
        raceHistoryToggle->SetIsOn(true); // opens the tab with the races
    }
    void Hide(Action OnAnimComplete = {}) override {
        constexpr bool destroysRows = true;
        // The rows are destroyed, not kept for the next opening. This also frees their emblems,
        // because each race row releases its own in Destroyed.
        historyPagelistManager->Clear(destroysRows);
        Screen_Base_Anim::Hide(std::move(OnAnimComplete));
    }
    void DeviceBack() override {
        PlaySfx(SoundType::ButtonClick_Light);
        Screen_Base_Anim::DeviceBack();
    }
    void Describe(Fields& fields) override {
        Screen_Base_Anim::Describe(fields);
        fields("raceHistoryToggle", raceHistoryToggle)("myWinningsToggle", myWinningsToggle)("historyPagelistManager", historyPagelistManager);
    }

private:
    Ref<CustomToggle> raceHistoryToggle, myWinningsToggle;
    Ref<PaginatedResueScrollList> historyPagelistManager;
};
static const RegisterComponent<RaceHistoryScreen> raceHistoryScreen("RaceHistoryScreen");

} // namespace zento
