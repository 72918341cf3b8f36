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

// One of the best of a tournament.
class TournamentInfoRefContainer : public Component {
public:
    void Init(const std::string& rank, const std::string& name, const std::string& lbPoints, const std::string& qp, const std::string& c_p) {
        const bool isPlayer = c_p == "Y";
        const std::array<std::pair<Label*, std::string>, 4> texts{
            {{rank_Text, rank}, {name_Text, LiteralText(name)}, {lbPoints_Text, lbPoints}, {qpPoints_Text, qp}}};
        for (const auto& [label, text] : texts) {
            label->SetText(text);
            label->SetColour(isPlayer ? playerpos_TextColor : interactableTextColor);
        }
        highLightImage->SetActive(isPlayer);
        const std::array<std::string, 3> podium{"1", "2", "3"};
        const auto place = std::ranges::find(podium, rank);
        positionIcon_Img->object.SetActive(place != podium.end());
        if (place == podium.end()) return;
        positionIcon_Img->SetSprite(placeIcons[size_t(place - podium.begin())].value);
        rank_Text->SetColour(playerpos_TextColor);
    }
    void Describe(Fields& fields) override {
        Component::Describe(fields);
        fields("rank_Text", rank_Text)("name_Text", name_Text)("lbPoints_Text", lbPoints_Text)("qpPoints_Text", qpPoints_Text);
        fields("positionIcon_Img", positionIcon_Img)("placeIcons", placeIcons)("highLightImage", highLightImage);
        fields("interactableTextColor", interactableTextColor)("playerpos_TextColor", playerpos_TextColor);
    }

private:
    Ref<Label> rank_Text, name_Text, lbPoints_Text, qpPoints_Text;
    Ref<Picture> positionIcon_Img;
    std::vector<Asset<Sprite>> placeIcons{3}; // first to third
    Ref<SceneObject> highLightImage;
    Colour interactableTextColor, playerpos_TextColor;
};
static const RegisterComponent<TournamentInfoRefContainer> tournamentInfoRefContainer("TournamentInfoRefContainer");

// The table of a tournament that runs or is over.
class TournamentInfo : public Screen_Base_Anim {
public:
    void Created() override {
        Screen_Base_Anim::Created();
        constexpr int madeAtOnce = 10;
        rows.Prepare(tournamentInfoRefContainerPrefab, onPoolTrans, prePoolTrans, madeAtOnce);
        defaultImg = tournamentIcon_Img->GetSprite();
    }
    void OnReceiveMessage(const Parameters& message) override {
        eventId = ParameterAt<int>(message, 0);
        raceMode = ParameterAt<int>(message, 1);
    }
    void Show() override {
        currentPlayerPanel_GO->SetActive(false);
        noParticipants_Text->object.SetActive(false);
        _showAnimComplete = [this] { RequestTable(); };
        Screen_Base_Anim::Show();
    }
    void Hide(Action OnAnimComplete = {}) override {
        StopTimer();
        Screen_Base_Anim::Hide([this, OnAnimComplete = std::move(OnAnimComplete)]() mutable {
            Clear();
            CallOnce(OnAnimComplete);
        });
    }
    void Destroyed() override {
        StopTimer();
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
    static constexpr int running = 2, over = 3; // the state of a tournament

    void RequestTable() {
        ScreensManager::instance->ShowLoading(true);
        NetworkManager& network = *NetworkManager::instance;
        const auto giveUp = [this] {
            ScreensManager::instance->HideLoading();
            DeviceBack();
        };
        network.RegisterTimeOutErrorCallbacks(
            this, [this] { RequestTable(); }, giveUp);
        const FormFields fields{{"event_id", std::to_string(eventId)}, {"race_mode", std::to_string(raceMode)}};
        const auto onReply = [this](const ResponseData* reply) { Fill(reply->jObject); };
        ScreensManager::instance->SetCancellableRequest(network.GetApiData(this, "get_tournament_info", fields, onReply));
    }

    void Fill(const Value& reply) {
        TournamentInfoData data;
        ReadRecord(reply, data, "get_tournament_info");
        const int state = reply["t_state"].ToInt();
        tournamentTitleText->SetText(reply["event_name"].ToText());
        note_Text->SetText(reply["d_txt"].ToText());
        _LbTitleZcEarned_Text->SetText(state == running ? "ZC REWARD" : "ZC EARNED");
        if (const std::string picture = reply["tour_img"].ToText(); !picture.empty())
            NetworkManager::instance->GetTexture(this, picture, [this](bool isSuccess, SpriteAsset sprite) {
                if (isSuccess) tournamentIcon_Img->SetSprite(sprite);
            });

        rows.Clear();
        for (const TournamentWinnersInfo& winner : data.winnersList)
            if (TournamentInfoRefContainer* row = rows.Add())
                row->Init(std::to_string(winner.position), winner.name, winner.lbPoints, std::to_string(winner.qp), winner.c_p);
        noParticipants_Text->object.SetActive(data.winnersList.empty());
        noParticipants_Text->SetText(reply["response_code"].ToInt(1) != 1 ? reply["msg"].ToText()
                                     : state == over                      ? "Nobody has scored here."
                                                                          : "Nobody has scored here yet. Be the first!");
        ShowPlayer(data);
        ShowTime(state, reply["tour_dur"].ToText(), reply["e_time"].ToInt());
        ScreensManager::instance->HideLoading();
        sponsers->Show(data.sponsors);
    }

    void ShowPlayer(const TournamentInfoData& data) {
        const Player_stats& player = data.player_stats;
        const std::array<int, 5> totals{player._playerRank, player._playerTotalRaces, player._playerTotalWins, player._playerLbPoints, player._playerWinnings};
        for (size_t i = 0; i < std::min(totals.size(), playerTotals.size()); ++i)
            playerTotals[i]->SetText(i == 0 ? RankText(totals[i]) : std::to_string(totals[i]));
        constexpr int listed = 10;
        const bool isBelow = !data.winnersList.empty() && player._playerRank > listed;
        currentPlayerPanel_GO->SetActive(isBelow);
        if (isBelow)
            ownRow->Init(std::to_string(player._playerRank), player._playerName, std::to_string(player._playerLbPoints), std::to_string(player._playerWinnings),
                         "Y");
    }

    // ---- the time that is left ----

    void ShowTime(int state, const std::string& duration, int seconds) {
        remainingTime_Go->SetActive(state == running);
        previousLbTime_Go->SetActive(state != running);
        completedTimer_Text->SetText(duration);
        StopTimer();
        if (state != running) return;
        const bool hasHours = seconds >= 3600;
        const auto tick = [this, hasHours](int left) { remainingTimer_Text->SetText(RemainingTimeText(left, hasHours)); };
        constexpr int shortest = 2; // s: one that ends now is not asked for without end
        EventTimer::instance->RegisterForTimer(
            TimerKey(TimerEventType::ViewStatstimer), std::max(seconds + 1, shortest), tick, [this] { RequestTable(); }, this);
    }
    static void StopTimer() {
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
    SpriteAsset defaultImg;
    Ref<Label> tournamentTitleText, note_Text, noParticipants_Text, _LbTitleZcEarned_Text, remainingTimer_Text, completedTimer_Text;
    std::vector<Ref<Label>> playerTotals; // rank, races, wins, points, winnings
    Ref<TournamentInfoRefContainer> ownRow, tournamentInfoRefContainerPrefab;
    Ref<SceneObject> currentPlayerPanel_GO, remainingTime_Go, previousLbTime_Go, prePoolTrans, onPoolTrans;
    Ref<Picture> tournamentIcon_Img;
    Ref<SponsorStrip> sponsers;
};
static const RegisterComponent<TournamentInfo> tournamentInfo("TournamentInfo");

} // namespace zento
