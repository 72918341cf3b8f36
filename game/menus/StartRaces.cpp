/*
 * Asks the backend which races are on offer and starts one of them: a public race found by its
 * mode, or a private room that the player opens or joins. Both ways go through AskForRaces(),
 * which deals with loading, retry and errors and passes on only a reply that offers races. The
 * race itself is started by MySocketManager. It gets the room's code, or the seats and bet, in
 * separate calls beforehand, and GameManager::_gameMode is set before the start too.
 */
#include "game/menus/StartRaces.h"

#include "engine/ui/InputField.h"
#include "engine/ui/Label.h"
#include "game/core/GameManager.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/ui/CustomToggle.h"
#include "game/core/ui/PopupManager.h"
#include "game/core/ui/Screen_Base_Anim.h"
#include "game/core/ui/ScreensManager.h"
#include "game/multiplayer/MySocketManager.h"
#include "game/online/records/RaceModeRecords.h"
#include "game/online/rest/NetworkManager.h"

#include <algorithm>

// The way to races against others until there is a screen to choose them from.
namespace zento {

static void Tell(const std::string& message) {
    if (PopupManager::instance) PopupManager::instance->ShowPopup(message, "INFO", "OK");
}

static void AskForRaces(const std::string& section, std::function<void(const Value& reply)> onReply) {
    ScreensManager::instance->ShowLoading(true);
    // Registered before the request, so that a timeout finds its retry. The retry repeats this
    // whole function with the same section and onReply.
    NetworkManager::instance->RegisterTimeOutErrorCallbacks([section, onReply] { AskForRaces(section, onReply); }, {});
    NetworkManager::instance->GetApiData("get_racemodes", {{"sec", section}}, [onReply](const ResponseData* reply) {
        // Comes before all checks, so that no way out leaves the loading display on the screen.
        ScreensManager::instance->HideLoading();
        if (!reply) return;
        const Value& races = reply->jObject;
        // An unfinished session goes first: the player is asked about it, and onReply isn't
        // called, so no new race starts. After that, any response_code other than 1 shows the
        // backend's own message.
        if (races.Has("last_session")) ScreensManager::instance->ShowLastSessionContinuePopup(races["last_session"]);
        else if (races["response_code"].ToInt() != 1) Tell(races["msg"].ToText());
        else onReply(races);
    });
}

void StartRaceAgainstOthers(GameMode mode) {
    PlaySfx(SoundType::RaceStartButton);
    AskForRaces("0", [mode](const Value& reply) {
        std::vector<RaceModesEvent> events;
        ReadRecord(reply["events"], events, "get_racemodes");
        // A mode with the value 2 is looked for as 3, but ELIMINATION is looked for as 5 whatever
        // its own value is.
        const int wanted = mode == GameMode::ELIMINATION ? 5 : int(mode) + 1; // as the race server counts
        // If several events have the wanted mode, the first one in the reply is taken.
        const auto event = std::ranges::find_if(events, [wanted](const RaceModesEvent& each) { return each.rd.mode == wanted; });
        if (event == events.end()) return Tell("There is no such race at the moment.");
        // Set only after an event was found, so that a failed search leaves the current mode
        // alone.
        GameManager::_gameMode = mode;
        MySocketManager::instance->StartMultiplayerRace(event->rd, false, false);
    });
}

// A room among friends: opened with a number of seats and a bet, or entered by its code.
class StartPrivateRace : public Screen_Base_Anim {
public:
    std::vector<Ref<CustomToggle>> seats, bets; // as many as the backend offers are shown
    Ref<InputField> code;

    void Show() override {
        Screen_Base_Anim::Show();
        // Without a code from a link, the field is emptied, which also removes what was typed on
        // an earlier visit.
        if (code) code->SetText(GameManager::instance->CheckAndGetDeeplinkCode(ScreenName::PrivateRaceScreen).value_or("")); // of a link
        // The reply may come after the player has left, so WhileThere() ties the callback to this
        // screen.
        AskForRaces("3", WhileThere(this, [this](const Value& reply) {
            // Offers of an earlier visit must not remain if the new reply has none. Create() and
            // Join() do nothing while the list is empty.
            offers.clear();
            ReadRecord(reply["private_race"], offers, "get_racemodes");
            if (!offers.empty()) ShowOffer(offers.front());
        }));
    }
    void Create() {
        if (offers.empty()) return;
        const PrivateRace& offer = offers.front();
        const size_t seat = Chosen(seats), bet = Chosen(bets);
        // Chosen() returns the number of toggles if none is on. With three toggles and three
        // sizes, that is 3, which ends here instead of reading past the list.
        if (seat >= offer.max_players.size() || bet >= offer.bet_amt.size()) return;
        // Seats and bet are handed over before Start(), which itself passes on only the race
        // details and whether the player is the host.
        MySocketManager::instance->Set_PrivateRace_HostVariables(offer.bet_amt[bet], offer.max_players[seat], true);
        Start(offer, true);
    }
    void Join() {
        const std::string room = code ? code->Text() : "";
        if (offers.empty()) return;
        if (room.empty()) return Tell("Enter the code of the room.");
        MySocketManager::instance->roomId = room;
        // A guest uses the last offer, while Create() uses the first. With a single offer, both
        // are the same.
        Start(offers.back(), false);
    }
    void Close() { ScreensManager::instance->ShowPreviousScreen(); }

    void Describe(Fields& fields) override {
        Screen_Base_Anim::Describe(fields);
        fields("seats", seats)("bets", bets)("code", code);
        fields.Operation("Create", &StartPrivateRace::Create, this).Operation("Join", &StartPrivateRace::Join, this);
        fields.Operation("Close", &StartPrivateRace::Close, this);
    }

private:
    void ShowOffer(const PrivateRace& offer) {
        std::vector<std::string> sizes;
        for (const int players : offer.max_players) sizes.push_back(std::to_string(players));
        ShowChoices(seats, sizes);
        ShowChoices(bets, offer.bet_amt);
    }
    // Shows one toggle for each text and hides the rest: with five toggles and three texts, the
    // last two disappear. The first is preselected and all others are switched off, so Chosen()
    // can't return a hidden toggle that was on before.
    static void ShowChoices(const std::vector<Ref<CustomToggle>>& choices, const std::vector<std::string>& texts) {
        for (size_t i = 0; i < choices.size(); ++i) {
            choices[i]->object.SetActive(i < texts.size());
            if (i < texts.size()) choices[i]->object.Find("Caption")->Get<Label>()->SetText(texts[i]);
            choices[i]->SetOnWithoutNotify(i == 0);
        }
    }
    static size_t Chosen(const std::vector<Ref<CustomToggle>>& choices) {
        return size_t(std::ranges::find_if(choices, [](const Ref<CustomToggle>& choice) { return choice->isOn(); }) - choices.begin());
    }
    // Leaves the screen first and starts the race when the hide animation is complete. The
    // callback holds its own copy of offer.rd, so it doesn't depend on the list of offers at that
    // time.
    void Start(const PrivateRace& offer, bool isHost) {
        PlaySfx(SoundType::RaceStartButton);
        GameManager::_gameMode = GameMode::PRIVATERACE;
        // The race's start ends all movement, also that of a box which still slides out.
        const auto start = [details = offer.rd, isHost] { MySocketManager::instance->StartMultiplayerRace(details, false, isHost); };
        // Must come before HideTopScreen(), so that the callback is in place when the animation
        // ends.
        ScreensManager::instance->RegisterHideAnimCompleteEvent(start);
        ScreensManager::instance->HideTopScreen(true);
    }
    std::vector<PrivateRace> offers; // for a host, and for a guest
};
static const RegisterComponent<StartPrivateRace> startPrivateRace("StartPrivateRace");

} // namespace zento
