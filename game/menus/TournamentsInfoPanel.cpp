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

// The details of a tournament: its description, its prizes and the player's results. The cells of GameModesSelections open it as
// ScreenName::TournamentInfo. (The class TournamentInfo is another screen, the leaderboard.)
class TournamentsInfoPanel : public Screen_Base_Anim {
public:
    void Created() override {
        Screen_Base_Anim::Created();
        rows.Prepare(tournamentInfoRefContainerPrefab, onPoolTrans, prePoolTrans);
    }
    // Takes the tournament, the game mode (which isn't used), and the name of the cell's countdown.
    void OnReceiveMessage(const Parameters& message) override {
        eventDetails = ParameterAt<RaceModesEvent>(message, 0);
        timerKey = ParameterAt<std::string>(message, 2);
    }
    void Show() override {
        title_Text->SetText(eventDetails.rd.title);
        // Clear the texts about the previous tournament.
        for (const Ref<Label>& text : {remainingTimer_Text, info_Text, note_Text, rank_Text, totalRaces_Text, totalWins_Text, lbPoints_Text, winnings_Text})
            text->SetText("");
        coinIcon->object.SetActive(false);
        RequestInfo();
        Screen_Base_Anim::Show();
    }
    void Hide(Action OnAnimComplete = {}) override {
        if (EventTimer::instance) EventTimer::instance->UnSubscribeForTimer(timerKey, this);
        const auto onHidden = [this, OnAnimComplete = std::move(OnAnimComplete)]() mutable {
            rows.Clear();
            CallOnce(OnAnimComplete);
        };
        Screen_Base_Anim::Hide(onHidden);
    }

    void OnClickLeaderboard() {
        GameManager::instance->leaderBoardModeType = 1;
        ScreensManager::instance->ShowScreen(ScreenName::LeaderBoard, {eventDetails.rd.event_id});
    }

    // Registers the player or starts a race, like the button on the tournament's cell.
    void OnClickEntry() {
        const std::string fee = eventDetails.entry_fee > 0 ? std::to_string(eventDetails.entry_fee) + " QP" : "";
        const auto enterTournament = [event = eventDetails, fee] {
            auto* gameModes = FindScreen<GameModesSelections>(ScreenName::GameModesSelectionScreen);
            if (gameModes) gameModes->OnClick_RaceButton_Tournaments(event.reg == "Y", fee, event.rd);
        };
        // Wait until this screen has closed. The next screen must open in front of GameModesSelections.
        ScreensManager::instance->RegisterHideAnimCompleteEvent(enterTournament);
        DeviceBack();
    }

    void Describe(Fields& fields) override {
        Screen_Base_Anim::Describe(fields);
        fields("title_Text", title_Text)("remainingTimer_Text", remainingTimer_Text)("info_Text", info_Text)("note_Text", note_Text);
        fields("rank_Text", rank_Text)("totalRaces_Text", totalRaces_Text)("totalWins_Text", totalWins_Text)("lbPoints_Text", lbPoints_Text);
        fields("winningsTitle_Text", winningsTitle_Text)("winnings_Text", winnings_Text)("lb_CustomButton", lb_CustomButton);
        fields("entry_CustomButton", entry_CustomButton)("entryBtn_Text", entryBtn_Text);
        fields("coinIcon", coinIcon)("emptySprite", emptySprite)("prePoolTrans", prePoolTrans)("onPoolTrans", onPoolTrans);
        fields("tournamentInfoRefContainerPrefab", tournamentInfoRefContainerPrefab);
        fields.Operation("OnClickLeaderboard", &TournamentsInfoPanel::OnClickLeaderboard, this);
        fields.Operation("OnClickEntry", &TournamentsInfoPanel::OnClickEntry, this);
    }

private:
    enum TournamentState { Upcoming = 1, Live = 2, Over = 3 }; // values of RaceModesEvent::t_state

    void RequestInfo() {
        rows.Clear();
        ScreensManager::instance->ShowLoading(true);
        NetworkManager& network = *NetworkManager::instance;
        const auto retry = [this] { RequestInfo(); };
        const auto cancel = [this] { DeviceBack(); };
        network.RegisterTimeOutErrorCallbacks(this, retry, cancel);
        const FormFields fields{{"event_id", std::to_string(eventDetails.rd.event_id)}, {"mode", std::to_string(eventDetails.rd.mode)}};
        const auto onReply = [this](const ResponseData* reply) { OnInfoReceived(reply->jObject); };
        ScreensManager::instance->SetCancellableRequest(network.GetApiData(this, "get_racemodes_info", fields, onReply));
    }

    void OnInfoReceived(const Value& reply) {
        TournamentsInfoData data;
        ReadRecord(reply, data, "get_racemodes_info");
        const bool isSuccess = data.response_code == 1;
        if (isSuccess) ShowInfo(data);
        else info_Text->SetText(reply["msg"].ToText());
        ScreensManager::instance->HideLoading();
    }

    void ShowInfo(const TournamentsInfoData& data) {
        for (const Reward& reward : data.reward) {
            TourInfoPlayerRankItem* row = rows.Add();
            if (row) row->Init(reward.p, reward.r_v, reward.r_t);
        }
        info_Text->SetText(data.info);
        note_Text->SetText(data.note);
        rank_Text->SetText(RankText(data.stats.r));
        totalRaces_Text->SetText(std::to_string(data.stats.t_r));
        totalWins_Text->SetText(std::to_string(data.stats.t_w));
        lbPoints_Text->SetText(std::to_string(data.stats.lb));
        ShowWinnings(data.stats.w, data.stats.r_t);
        entry_CustomButton->SetInteractable(!eventDetails.btn_disabled);
        entryBtn_Text->SetText(eventDetails.btn_txt);
        lb_CustomButton->object.SetActive(ScreensManager::instance->CanOpen(ScreenName::LeaderBoard));
        ShowTime();
    }

    void ShowWinnings(const std::string& amount, const std::string& currency) {
        winningsTitle_Text->SetText(eventDetails.t_state == Over ? "Won" : "Prize at this rank");
        winnings_Text->SetText(amount);
        if (amount == "0") coinIcon->SetSprite(emptySprite.value);
        else ShowCoin(coinIcon, currency);
        coinIcon->object.SetActive(coinIcon->GetSprite() != nullptr);
    }

    void ShowTime() {
        const RaceModesTTime& time = eventDetails.t_time;
        switch (eventDetails.t_state) {
        case Upcoming: {
            timeStatus = "STARTS IN ";
            const bool isInSeconds = time.i_d == "N";
            if (isInSeconds) FollowCountdownOfCell();
            else ShowTimeText(time.s_time);
            break;
        }
        case Live:
            timeStatus = "ENDS IN ";
            FollowCountdownOfCell();
            break;
        case Over:
            timeStatus = "ENDED ";
            // "-" means that the tournament ended while its cell was visible.
            if (time.e_time == "-") remainingTimer_Text->SetText("[ENDED]");
            else ShowTimeText(time.e_time);
            break;
        }
    }

    void ShowTimeText(const std::string& time) { remainingTimer_Text->SetText("[" + timeStatus + time + "]"); }

    // Shows the countdown that the tournament's cell has started. At the end of the countdown, this screen closes, because its information is
    // out of date.
    void FollowCountdownOfCell() {
        const auto onTick = [this](int seconds) { ShowTimeText(ClockTextWithHours(seconds)); };
        const int secondsLeft = EventTimer::instance->RemainingTime(timerKey);
        if (secondsLeft != 0) onTick(secondsLeft);
        const auto closeScreen = [this] {
            // Also closes the screens in front of this one. If matchmaking has started, this screen is inactive, and nothing closes.
            if (object.IsActive()) ScreensManager::instance->CloseScreensTill(ScreenName::GameModesSelectionScreen, false);
        };
        EventTimer::instance->SubscribeForTimer(timerKey, onTick, closeScreen, this);
    }

    RaceModesEvent eventDetails;
    std::string timerKey;   // name of the cell's countdown in EventTimer
    std::string timeStatus; // text in front of the time, such as "ENDS IN "
    PooledRows<TourInfoPlayerRankItem> rows;

    // ---- set in the template ----
    Ref<Label> title_Text, remainingTimer_Text, info_Text, note_Text, rank_Text, totalRaces_Text, totalWins_Text, lbPoints_Text;
    Ref<Label> winningsTitle_Text, winnings_Text, entryBtn_Text;
    Ref<CustomButton> lb_CustomButton, entry_CustomButton;
    Ref<Picture> coinIcon;                      // currency of the winnings
    Asset<Sprite> emptySprite;                  // replaces the coin if the player hasn't won anything
    Ref<SceneObject> prePoolTrans, onPoolTrans; // parents of the unused rows and of the rows in the list of prizes
    Ref<TourInfoPlayerRankItem> tournamentInfoRefContainerPrefab;
};
static const RegisterComponent<TournamentsInfoPanel> tournamentsInfoPanel("TournamentsInfoPanel");

} // namespace zento
