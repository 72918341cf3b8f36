/*
 * Shows the player's races and winnings as lists that are filled through ServerPages. A panel
 * opens its pages when it is activated, or the screen when it is shown, and closes them on
 * leaving; in between, ConfigureCell fills a row from one record. Race rows are made from an
 * addressable asset and hold a league emblem they must release. Rows of winnings come from a pool
 * shared by the panel and the screen, so they are handed back and not destroyed.
 */
#include "engine/ui/Picture.h"
#include "game/core/SimplePool.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/ui/CustomToggle.h"
#include "game/core/ui/GainColour.h"
#include "game/core/ui/LayoutParts.h"
#include "game/core/ui/Screen_Base_Anim.h"
#include "game/economy/ServerPages.h"
#include "game/online/records/ProfileRecords.h"

// What the player has raced and won.
namespace zento {

// ---- races ----

class RaceHistoryRefContainer : public Component, public ICell {
public:
    void ConfigureCell(int, const Parameter& dataObject, Action) override {
        const auto* race = dataObject.Get<RaceHistory>();
        // A parameter that holds another type gives null, and the row stays as it was.
        if (!race) return;
        // pos is text ready for display, with its markup, and is compared as a whole:
        // "1<size=35>ST" gets the flag and the first colour, a plain "1ST" would not.
        const bool isTimeOut = race->pos == "TIME OUT", isFirst = race->pos == "1<size=35>ST";
        SetActive(_flagImage, isFirst);
        SetActive(noPositionResultImage, isTimeOut);
        SetActive(positionHideText, true);
        // For a time-out the position stays empty, and the label below says TIME OUT in place of
        // POSITION.
        SetText(positionText, isTimeOut ? "" : race->pos);
        positionText->SetColour(isFirst ? firstColour : otherColour);
        SetText(positionOrTimeOutText, isTimeOut ? "TIME OUT" : "POSITION");
        SetText(modeText, race->mode);
        SetText(mapText, race->map);
        SetText(rrUpdatetext, race->rr + " RR");
        SetText(earned_ut, race->earned_ut);
        SetText(earned_rr, race->earned_rr);
        // The sign is read from the text: "-12" counts as a loss, while "12", "0" and an empty
        // text do not.
        SetGainOrLossColour(earned_rr, race->earned_rr.starts_with('-'));
        SetText(r_date, race->r_date);
        SetText(r_time, race->r_time);
        ShowLeague(race->league_id);
    }
    // The row owns its emblem handle, so the last one is given back here.
    void Destroyed() override { emblem.Release(); }
    void Describe(Fields& fields) override {
        Component::Describe(fields);
        fields("positionText", positionText)("positionOrTimeOutText", positionOrTimeOutText)("modeText", modeText)("mapText", mapText);
        fields("rrUpdatetext", rrUpdatetext)("earned_ut", earned_ut)("earned_rr", earned_rr)("r_date", r_date)("r_time", r_time);
        fields("_leagueImage", _leagueImage)("_flagImage", _flagImage)("positionHideText", positionHideText);
        fields("noPositionResultImage", noPositionResultImage)("firstColour", firstColour)("otherColour", otherColour);
    }

private:
    void ShowLeague(int league) {
        SetActive(_leagueImage, false); // the row before had another one
        // Rows are configured again for other races, so the former league's handle is released
        // before it is overwritten.
        emblem.Release();
        // The key is made from the number: league 7 loads "League_7".
        emblem = AddressableManager::instance->LoadAssetHandler<Sprite>("League_" + std::to_string(league));
        emblem.WhenDone(this, [this](const AssetHandle<Sprite>& done) {
            // Drops the answer to an earlier request: if the row has been given another race
            // since, emblem is a newer handle and the old league must not appear.
            if (done != emblem) return;
            _leagueImage->SetSprite(done.Result());
            // After a failed load the image stays hidden.
            SetActive(_leagueImage, done.HasSucceeded());
        });
    }

    Ref<Label> positionText, positionOrTimeOutText, modeText, mapText, rrUpdatetext, earned_ut, earned_rr, r_date, r_time;
    Ref<Picture> _leagueImage;
    Ref<SceneObject> _flagImage, positionHideText, noPositionResultImage;
    Colour firstColour, otherColour;
    AssetHandle<Sprite> emblem;
};
static const RegisterComponent<RaceHistoryRefContainer> raceHistoryRefContainer("RaceHistoryRefContainer");

class RaceHistoryPanel : public Component, public ServerPages<RaceHistory> {
public:
    // Component is the first base and is therefore constructed before ServerPages receives the
    // reference to this object.
    RaceHistoryPanel() : ServerPages(*this, {"get_racehistory", "data"}) {}
    void Activated() override {
        // Hides the notice left from an earlier visit before the pages are opened again.
        SetActive(emptyState, false);
        // The scroll bar is judged in InitAsync's completion action, not right after the call, as
        // the rows are made asynchronously.
        Open([this] { list->InitAsync(*this, assetReferenceToInstantiate.RuntimeKey(), [this] { list->ToggleScrollBarOnLessItems(); }); },
             [] { ScreensManager::instance->HideLoading(); });
    }
    void Deactivated() override { Close(); }
    void Describe(Fields& fields) override {
        Component::Describe(fields);
        fields("historyPagelistManager", list)("raceHistoryScreen", listObject)("NoRaceHistoryGO", emptyState);
        fields("assetReferenceToInstantiate", assetReferenceToInstantiate);
    }

private:
    AssetReference assetReferenceToInstantiate;
};
static const RegisterComponent<RaceHistoryPanel> raceHistoryPanel("RaceHistoryPanel");

// ---- winnings ----

class MyWinningsRefContainer : public Component, public ICell {
public:
    void ConfigureCell(int, const Parameter& dataObject, Action) override {
        const auto* won = dataObject.Get<MyWinnings>();
        if (!won) return;
        SetText(rankText, won->r);
        SetText(tournamentText, won->t);
        SetText(lbPointText, won->s);
        SetText(earningsText, won->rewardValue);
        SetText(dateText, won->date);
        // A reward type other than ZC or QP falls back to empty_Sprite. If the chosen sprite is
        // not set, the image is hidden below.
        const auto& sprite = won->rewardType == "ZC" ? ZC_Sprite : won->rewardType == "QP" ? QP_Sprite : empty_Sprite;
        rewardImage->SetSprite(sprite.value);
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

// A list of winnings, in a panel or in a screen of its own. The rows come from a pool that all of them share.
template <class Base> class MyWinningsList : public Base, public ServerPages<MyWinnings> {
public:
    // The rows belong to the pool, so the pages must not destroy them.
    MyWinningsList() : ServerPages(*this, {"get_mywinnings", "winnings"}) { destroysCells = false; }
    void Created() override {
        constexpr int readyRows = 5;
        Base::Created();
        auto& pool = Pool();
        // Replaces the pool's content and hooks with ones built on this object's prefab and
        // parents, so the list created last decides them.
        pool = SimplePool<MyWinningsRefContainer>(myWinningsItemPrefab);
        const auto put = [](const Ref<MyWinningsRefContainer>& row, const Ref<SceneObject>& parent, bool isShown) {
            // A missing row or parent is skipped and nothing is moved.
            if (!row || !parent) return;
            row->object.SetParent(parent, SceneObject::KeepPose::Local);
            row->object.SetActive(isShown);
        };
        // A returned row waits hidden under prePoolTrans; a row taken out is shown under
        // onPoolTrans. The hooks hold copies of the parents and not this list, so they do not
        // reach into it later.
        pool.OnPush = [put, parent = prePoolTrans](const Ref<MyWinningsRefContainer>& row) { put(row, parent, false); };
        pool.OnPop = [put, parent = onPoolTrans](const Ref<MyWinningsRefContainer>& row) { put(row, parent, true); };
        // Comes after both hooks are set, so that they are in place from the first row on.
        pool.Populate(readyRows);
    }
    void Destroyed() override {
        Pool().Clear();
        Base::Destroyed();
    }
    void Describe(Fields& fields) override {
        Base::Describe(fields);
        fields("myWinningsPageListManager", list)("myWinningListGO", listObject)("noWinningDataGO", emptyState);
        fields("myWinningsItemPrefab", myWinningsItemPrefab)("prePoolTrans", prePoolTrans)("onPoolTrans", onPoolTrans);
    }

protected:
    void ShowRows(Action onDone = {}) {
        // The template and both functions have to be set before Init, which starts the list with
        // them.
        list->SetCellTemplate(myWinningsItemPrefab ? &myWinningsItemPrefab->object : nullptr);
        // The two objects passed in are ignored: the row comes from the pool, and OnPop gives it
        // its parent. An empty result from the pool is passed on as null.
        list->SetCreateFunction([](SceneObject*, SceneObject*) -> SceneObject* {
            const Ref<MyWinningsRefContainer> row = Pool().Pop();
            return row ? &row->object : nullptr;
        });
        // The counterpart of the create function: a cleared row goes back to the pool, ready for
        // the next Pop.
        list->SetOnClearAction([](SceneObject* row) { Pool().Push(row->Get<MyWinningsRefContainer>()); });
        list->Init(*this, std::move(onDone));
    }

private:
    // The panel and the screen use different instances of this template, so a static member would
    // exist once for each. Looking the pool up by name gives both the same one.
    static SimplePool<MyWinningsRefContainer>& Pool() { return SimplePoolHelper::GetPool<MyWinningsRefContainer>("myWinnings"); }
    Ref<MyWinningsRefContainer> myWinningsItemPrefab;
    Ref<SceneObject> prePoolTrans, onPoolTrans;
};

class MyWinningsPanel : public MyWinningsList<Component> {
public:
    void Activated() override {
        Open([this] { ShowRows([this] { list->ToggleScrollBarOnLessItems(); }); }, [] { ScreensManager::instance->HideLoading(); });
    }
    void Deactivated() override { Close(); }
};
static const RegisterComponent<MyWinningsPanel> myWinningsPanel("MyWinningsPanel");

class MyWinningsScreen : public MyWinningsList<Screen_Base_Anim> {
public:
    void Show() override {
        Screen_Base_Anim::Show();
        // Here the second action leaves the screen, while in the panel it only hides the loading
        // display, as the surrounding screen stays open.
        Open([this] { ShowRows(); }, [this] { DeviceBack(); });
    }
    void Hide(Action OnAnimComplete = {}) override {
        // The pages are closed before the base class starts hiding the screen.
        Close();
        Screen_Base_Anim::Hide(std::move(OnAnimComplete));
    }
};
static const RegisterComponent<MyWinningsScreen> myWinningsScreen("MyWinningsScreen");

// ---- both, each behind its tab ----

class RaceHistoryScreen : public Screen_Base_Anim {
public:
    void Show() override {
        Screen_Base_Anim::Show();
        // Each showing starts with the races, whichever tab was on before.
        raceHistoryToggle->SetIsOn(true);
    }
    void Hide(Action OnAnimComplete = {}) override {
        constexpr bool destroysRows = true;
        // Race rows have no shared pool to return to, so they are destroyed, and each then
        // releases its emblem in Destroyed.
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
