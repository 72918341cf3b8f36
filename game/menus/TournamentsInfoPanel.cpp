#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "game/core/ClockText.h"
#include "game/core/EventTimer.h"
#include "game/core/GameManager.h"
#include "game/core/ui/CustomButton.h"
#include "game/core/ui/Screen_Base_Anim.h"
#include "game/core/ui/ScreensManager.h"
#include "game/menus/GameModesSelections.h"
#include "game/menus/TableParts.h"
#include "game/menus/TourInfoPlayerRankItem.h"
#include "game/online/records/TournamentRecords.h"
#include "game/online/rest/NetworkManager.h"

namespace zento {

// A tournament: what it is about, what its places are worth, and how the player stands.
class TournamentsInfoPanel : public Screen_Base_Anim {
public:
    void Created() override {
        Screen_Base_Anim::Created();
        rows.Prepare(tournamentInfoRefContainerPrefab, onPoolTrans, prePoolTrans);
    }
    void OnReceiveMessage(const Parameters& message) override {
        eventDetails = ParameterAt<RaceModesEvent>(message, 0);
        timerKey = ParameterAt<std::string>(message, 2);
    }
    void Show() override {
        title_Text->SetText(eventDetails.rd.title);
        for (const Ref<Label>& text : {remainingTimer_Text, info_Text, note_Text, rank_Text, totalRaces_Text, totalWins_Text, lbPoints_Text, winnings_Text})
            text->SetText(""); // they told of the last one
        coinIcon->object.SetActive(false);
        RequestInfo();
        Screen_Base_Anim::Show();
    }
    void Hide(Action OnAnimComplete = {}) override {
        if (EventTimer::instance) EventTimer::instance->UnSubscribeForTimer(timerKey, this);
        Screen_Base_Anim::Hide([this, OnAnimComplete = std::move(OnAnimComplete)]() mutable {
            rows.Clear();
            CallOnce(OnAnimComplete);
        });
    }

    void OnClickLeaderboard() {
        GameManager::instance->leaderBoardModeType = 1;
        ScreensManager::instance->ShowScreen(ScreenName::LeaderBoard, {eventDetails.rd.event_id});
    }
    void OnClickEntry() {
        const std::string fee = eventDetails.entry_fee > 0 ? std::to_string(eventDetails.entry_fee) + " QP" : "";
        // When this has gone, so that the next screen opens over the choice of modes.
        ScreensManager::instance->RegisterHideAnimCompleteEvent([event = eventDetails, fee] {
            if (auto* modes = FindScreen<GameModesSelections>(ScreenName::GameModesSelectionScreen))
                modes->OnClick_RaceButton_Tournaments(event.reg == "Y", fee, event.rd);
        });
        DeviceBack();
    }

    void Describe(Fields& fields) override {
        Screen_Base_Anim::Describe(fields);
        fields("title_Text", title_Text)("remainingTimer_Text", remainingTimer_Text)("info_Text", info_Text)("note_Text", note_Text);
        fields("rank_Text", rank_Text)("totalRaces_Text", totalRaces_Text)("totalWins_Text", totalWins_Text)("lbPoints_Text", lbPoints_Text);
        fields("winningsTitle_Text", winningsTitle_Text)("winnings_Text", winnings_Text)("lb_CustomButton", lb_CustomButton)(
            "entry_CustomButton", entry_CustomButton)("entryBtn_Text", entryBtn_Text);
        fields("coinIcon", coinIcon)("emptySprite", emptySprite)("prePoolTrans", prePoolTrans)("onPoolTrans", onPoolTrans);
        fields("tournamentInfoRefContainerPrefab", tournamentInfoRefContainerPrefab);
        fields.Operation("OnClickLeaderboard", &TournamentsInfoPanel::OnClickLeaderboard, this)
            .Operation("OnClickEntry", &TournamentsInfoPanel::OnClickEntry, this);
    }

private:
    void RequestInfo() {
        rows.Clear();
        ScreensManager::instance->ShowLoading(true);
        NetworkManager& network = *NetworkManager::instance;
        network.RegisterTimeOutErrorCallbacks(
            this, [this] { RequestInfo(); }, [this] { DeviceBack(); });
        const FormFields fields{{"event_id", std::to_string(eventDetails.rd.event_id)}, {"mode", std::to_string(eventDetails.rd.mode)}};
        const auto onReply = [this](const ResponseData* reply) {
            TournamentsInfoData data;
            ReadRecord(reply->jObject, data, "get_racemodes_info");
            if (data.response_code == 1) Fill(data);
            else info_Text->SetText(reply->jObject["msg"].ToText());
            ScreensManager::instance->HideLoading();
        };
        ScreensManager::instance->SetCancellableRequest(network.GetApiData(this, "get_racemodes_info", fields, onReply));
    }

    void Fill(const TournamentsInfoData& data) {
        for (const Reward& reward : data.reward)
            if (TourInfoPlayerRankItem* row = rows.Add()) row->Init(reward.p, reward.r_v, reward.r_t);
        info_Text->SetText(data.info);
        note_Text->SetText(data.note);
        rank_Text->SetText(RankText(data.stats.r));
        totalRaces_Text->SetText(std::to_string(data.stats.t_r));
        totalWins_Text->SetText(std::to_string(data.stats.t_w));
        lbPoints_Text->SetText(std::to_string(data.stats.lb));
        constexpr int over = 3;
        winningsTitle_Text->SetText(eventDetails.t_state == over ? "Won" : "Prize now");
        winnings_Text->SetText(data.stats.w);
        if (data.stats.w == "0") coinIcon->SetSprite(emptySprite.value);
        else ShowCoin(coinIcon, data.stats.r_t);
        coinIcon->object.SetActive(coinIcon->GetSprite() != nullptr);
        entry_CustomButton->SetInteractable(!eventDetails.btn_disabled);
        entryBtn_Text->SetText(eventDetails.btn_txt);
        lb_CustomButton->object.SetActive(ScreensManager::instance->CanOpen(ScreenName::LeaderBoard));
        ShowTime();
    }

    void ShowTime() {
        constexpr int upcoming = 1, live = 2, over = 3;
        const auto& [state, time] = std::pair(eventDetails.t_state, eventDetails.t_time);
        timeStatus = state == upcoming ? "STARTS IN " : state == live ? "ENDS IN " : "ENDED ";
        const auto show = [this](const std::string& text) { remainingTimer_Text->SetText("[" + timeStatus + text + "]"); };
        if (state == over && time.e_time == "-") return remainingTimer_Text->SetText("[ENDED]"); // a moment ago, with its cell in view
        if (state == over) return show(time.e_time);
        if (state == upcoming && time.i_d != "N") return show(time.s_time);
        if (state != upcoming && state != live) return;
        const auto tick = [show](int seconds) { show(ClockTextWithHours(seconds)); };
        // The countdown of the tournament's cell.
        if (const int left = EventTimer::instance->RemainingTime(timerKey)) tick(left);
        const auto close = [this] { // with what is open over it, but not under a search for opponents
            if (object.IsActive()) ScreensManager::instance->CloseScreensTill(ScreenName::GameModesSelectionScreen, false);
        };
        EventTimer::instance->SubscribeForTimer(timerKey, tick, close, this);
    }

    RaceModesEvent eventDetails;
    std::string timerKey, timeStatus;
    PooledRows<TourInfoPlayerRankItem> rows;
    Ref<Label> title_Text, remainingTimer_Text, info_Text, note_Text, rank_Text, totalRaces_Text, totalWins_Text, lbPoints_Text, winningsTitle_Text,
        winnings_Text, entryBtn_Text;
    Ref<CustomButton> lb_CustomButton, entry_CustomButton;
    Ref<Picture> coinIcon;
    Asset<Sprite> emptySprite;
    Ref<SceneObject> prePoolTrans, onPoolTrans;
    Ref<TourInfoPlayerRankItem> tournamentInfoRefContainerPrefab;
};
static const RegisterComponent<TournamentsInfoPanel> tournamentsInfoPanel("TournamentsInfoPanel");

} // namespace zento
