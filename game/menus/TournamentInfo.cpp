#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "game/core/EventTimer.h"
#include "game/core/ui/Screen_Base_Anim.h"
#include "game/core/ui/ScreensManager.h"
#include "game/menus/PooledRows.h"
#include "game/menus/TableParts.h"
#include "game/online/records/TournamentRecords.h"
#include "game/online/rest/NetworkManager.h"

#include <array>

namespace zento {

// A row in the leaderboard of a tournament.
class TournamentInfoRefContainer : public Component {
public:
    // qp is the player's winnings in ZC. c_p is "Y" if the row shows the local player.
    void Init(const std::string& rank, const std::string& name, const std::string& lbPoints, const std::string& qp, const std::string& c_p) {
        const bool isLocalPlayer = c_p == "Y";
        const Colour& textColour = isLocalPlayer ? playerpos_TextColor : interactableTextColor;
        SetTextAndColour(*rank_Text, rank, textColour);
        SetTextAndColour(*name_Text, LiteralText(name), textColour);
        SetTextAndColour(*lbPoints_Text, lbPoints, textColour);
        SetTextAndColour(*qpPoints_Text, qp, textColour);
        highLightImage->SetActive(isLocalPlayer);
        ShowRankIcon(rank);
    }
    void Describe(Fields& fields) override {
        Component::Describe(fields);
        fields("rank_Text", rank_Text)("name_Text", name_Text)("lbPoints_Text", lbPoints_Text)("qpPoints_Text", qpPoints_Text);
        fields("positionIcon_Img", positionIcon_Img)("placeIcons", placeIcons)("highLightImage", highLightImage);
        fields("interactableTextColor", interactableTextColor)("playerpos_TextColor", playerpos_TextColor);
    }

private:
    static void SetTextAndColour(Label& label, const std::string& text, const Colour& colour) {
        label.SetText(text);
        label.SetColour(colour);
    }

    // Only the first three ranks have an icon.
    void ShowRankIcon(const std::string& rank) {
        const std::array<std::string, 3> ranksWithIcon{"1", "2", "3"};
        const auto found = std::ranges::find(ranksWithIcon, rank);
        const bool hasIcon = found != ranksWithIcon.end();
        positionIcon_Img->object.SetActive(hasIcon);
        if (!hasIcon) return;
        positionIcon_Img->SetSprite(placeIcons[size_t(found - ranksWithIcon.begin())].value);
        rank_Text->SetColour(playerpos_TextColor);
    }

    Ref<Label> rank_Text, name_Text, lbPoints_Text, qpPoints_Text;
    Ref<Picture> positionIcon_Img;
    std::vector<Asset<Sprite>> placeIcons{3}; // icons for the ranks 1 to 3
    Ref<SceneObject> highLightImage;          // behind the local player's row
    Colour interactableTextColor;             // colour of the text in other players' rows
    Colour playerpos_TextColor;               // colour of the text in the local player's row, and of the ranks 1 to 3
};
static const RegisterComponent<TournamentInfoRefContainer> tournamentInfoRefContainer("TournamentInfoRefContainer");

// The leaderboard of a tournament that has started. TournamentItem opens it as ScreenName::TournamentResults.
class TournamentInfo : public Screen_Base_Anim {
public:
    void Created() override {
        Screen_Base_Anim::Created();
        constexpr int initialRowCount = 10;
        rows.Prepare(tournamentInfoRefContainerPrefab, onPoolTrans, prePoolTrans, initialRowCount);
        defaultImg = tournamentIcon_Img->GetSprite();
    }
    // Takes the event id of the tournament and its race mode.
    void OnReceiveMessage(const Parameters& message) override {
        eventId = ParameterAt<int>(message, 0);
        raceMode = ParameterAt<int>(message, 1);
    }
    void Show() override {
        currentPlayerPanel_GO->SetActive(false);
        noParticipants_Text->object.SetActive(false);
        _showAnimComplete = [this] { RequestLeaderboard(); };
        Screen_Base_Anim::Show();
    }
    void Hide(Action OnAnimComplete = {}) override {
        StopCountdown();
        const auto onHidden = [this, OnAnimComplete = std::move(OnAnimComplete)]() mutable {
            Clear();
            CallOnce(OnAnimComplete);
        };
        Screen_Base_Anim::Hide(onHidden);
    }
    void Destroyed() override {
        StopCountdown();
        Screen_Base_Anim::Destroyed();
    }

    void Describe(Fields& fields) override {
        Screen_Base_Anim::Describe(fields);
        fields("tournamentTitleText", tournamentTitleText)("tournamentIcon_Img", tournamentIcon_Img)("note_Text", note_Text);
        fields("playerTotals", playerTotals)("ownRow", ownRow)("currentPlayerPanel_GO", currentPlayerPanel_GO)("noParticipants_Text", noParticipants_Text);
        fields("_LbTitleZcEarned_Text", _LbTitleZcEarned_Text)("remainingTimer_Text", remainingTimer_Text)("completedTimer_Text", completedTimer_Text);
        fields("remainingTime_Go", remainingTime_Go)("previousLbTime_Go", previousLbTime_Go)("sponsers", sponsers);
        fields("prePoolTrans", prePoolTrans)("onPoolTrans", onPoolTrans)("tournamentInfoRefContainerPrefab", tournamentInfoRefContainerPrefab);
    }

private:
    enum TournamentState { Running = 2, Over = 3 };

    void RequestLeaderboard() {
        ScreensManager::instance->ShowLoading(true);
        NetworkManager& network = *NetworkManager::instance;
        const auto retry = [this] { RequestLeaderboard(); };
        const auto cancel = [this] {
            ScreensManager::instance->HideLoading();
            DeviceBack();
        };
        network.RegisterTimeOutErrorCallbacks(this, retry, cancel);
        const FormFields fields{{"event_id", std::to_string(eventId)}, {"race_mode", std::to_string(raceMode)}};
        const auto onReply = [this](const ResponseData* reply) { ShowLeaderboard(reply->jObject); };
        ScreensManager::instance->SetCancellableRequest(network.GetApiData(this, "get_tournament_info", fields, onReply));
    }

    void ShowLeaderboard(const Value& reply) {
        TournamentInfoData data;
        ReadRecord(reply, data, "get_tournament_info");
        const int state = reply["t_state"].ToInt();
        tournamentTitleText->SetText(reply["event_name"].ToText());
        note_Text->SetText(reply["d_txt"].ToText());
        _LbTitleZcEarned_Text->SetText(state == Running ? "ZC REWARD" : "ZC EARNED");
        LoadPicture(reply["tour_img"].ToText());
        ShowWinners(data.winnersList);
        ShowMessageIfEmpty(reply, data.winnersList.empty(), state);
        ShowLocalPlayer(data);
        ShowTime(state, reply["tour_dur"].ToText(), reply["e_time"].ToInt());
        ScreensManager::instance->HideLoading();
        sponsers->Show(data.sponsors);
    }

    void LoadPicture(const std::string& address) {
        if (address.empty()) return;
        NetworkManager::instance->GetTexture(this, address, [this](bool isSuccess, SpriteAsset sprite) {
            if (isSuccess) tournamentIcon_Img->SetSprite(sprite);
        });
    }

    void ShowWinners(const std::vector<TournamentWinnersInfo>& winners) {
        rows.Clear();
        for (const TournamentWinnersInfo& winner : winners) {
            TournamentInfoRefContainer* row = rows.Add();
            if (row) row->Init(std::to_string(winner.position), winner.name, winner.lbPoints, std::to_string(winner.qp), winner.c_p);
        }
    }

    void ShowMessageIfEmpty(const Value& reply, bool isEmpty, int state) {
        noParticipants_Text->object.SetActive(isEmpty);
        const bool hasFailed = reply["response_code"].ToInt(1) != 1;
        if (hasFailed) noParticipants_Text->SetText(reply["msg"].ToText());
        else if (state == Over) noParticipants_Text->SetText("Nobody scored any points.");
        else noParticipants_Text->SetText("Nobody has scored here yet. Be the first!");
    }

    // Shows the local player's results. If the player isn't in the list, a separate row for them appears below it.
    void ShowLocalPlayer(const TournamentInfoData& data) {
        const Player_stats& player = data.player_stats;
        const std::array<std::string, 5> totals{RankText(player._playerRank), std::to_string(player._playerTotalRaces), std::to_string(player._playerTotalWins),
                                                std::to_string(player._playerLbPoints), std::to_string(player._playerWinnings)};
        for (size_t i = 0; i < std::min(totals.size(), playerTotals.size()); ++i) playerTotals[i]->SetText(totals[i]);

        constexpr int maxListedRank = 10;
        const bool needsOwnRow = !data.winnersList.empty() && player._playerRank > maxListedRank;
        currentPlayerPanel_GO->SetActive(needsOwnRow);
        if (needsOwnRow)
            ownRow->Init(std::to_string(player._playerRank), player._playerName, std::to_string(player._playerLbPoints), std::to_string(player._playerWinnings),
                         "Y");
    }

    // Starts the countdown to the end of a running tournament. For all other tournaments, shows the duration.
    void ShowTime(int state, const std::string& duration, int secondsLeft) {
        remainingTime_Go->SetActive(state == Running);
        previousLbTime_Go->SetActive(state != Running);
        completedTimer_Text->SetText(duration);
        StopCountdown();
        if (state != Running) return;

        const bool hasHours = secondsLeft >= 3600;
        const auto onTick = [this, hasHours](int seconds) { remainingTimer_Text->SetText(RemainingTimeText(seconds, hasHours)); };
        const auto onEnd = [this] { RequestLeaderboard(); };
        constexpr int minSeconds = 2; // with less, a tournament that is just ending would be requested again and again without a pause
        const int countdownSeconds = std::max(secondsLeft + 1, minSeconds);
        EventTimer::instance->RegisterForTimer(TimerKey(TimerEventType::ViewStatstimer), countdownSeconds, onTick, onEnd, this);
    }
    static void StopCountdown() {
        if (EventTimer::instance) EventTimer::instance->RemoveEvent(TimerKey(TimerEventType::ViewStatstimer));
    }

    void Clear() {
        for (const Ref<Label>& total : playerTotals) total->SetText("");
        tournamentTitleText->SetText("");
        tournamentIcon_Img->SetSprite(defaultImg);
        rows.Clear();
        sponsers->Clear();
    }

    int eventId = 0, raceMode = 0;
    PooledRows<TournamentInfoRefContainer> rows;
    SpriteAsset defaultImg; // picture from the template; shown until the tournament's own picture has been loaded

    // ---- set in the template ----
    Ref<Label> tournamentTitleText, note_Text, noParticipants_Text;
    Ref<Label> _LbTitleZcEarned_Text; // title of the column with the winnings
    Ref<Label> remainingTimer_Text, completedTimer_Text;
    Ref<SceneObject> remainingTime_Go, previousLbTime_Go; // contain the countdown and the duration; only one of them is shown
    std::vector<Ref<Label>> playerTotals;                 // the local player's rank, races, wins, points and winnings
    Ref<SceneObject> currentPlayerPanel_GO;               // contains ownRow
    Ref<TournamentInfoRefContainer> ownRow, tournamentInfoRefContainerPrefab;
    Ref<SceneObject> prePoolTrans, onPoolTrans; // parents of the unused rows and of the rows in the list
    Ref<Picture> tournamentIcon_Img;
    Ref<SponsorStrip> sponsers;
};
static const RegisterComponent<TournamentInfo> tournamentInfo("TournamentInfo");

} // namespace zento
