#include "game/multiplayer/MatchMakingScreen.h"

#include "engine/app/Window.h"
#include "engine/device/Device.h"
#include "engine/device/ShareSheet.h"
#include "engine/math/Random.h"
#include "engine/math/Scalar.h"
#include "engine/time/Time.h"
#include "engine/ui/Label.h"
#include "engine/ui/UiTweens.h"
#include "game/core/ClockText.h"
#include "game/core/EventTimer.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/ui/PopupManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/garage/Garage_CarSelection.h"
#include "game/multiplayer/MySocketManager.h"
#include "game/online/notifications/FireBaseInit.h"
#include "game/social/FriendsListPanel.h"
#include "game/vehicle/LandingScreenRotation.h"

#include <algorithm>

namespace zento {

static const RegisterComponent<MatchMakingScreen> matchMakingScreen("MatchMakingScreen");

static bool IsPrivateRace() { return GameManager::_gameMode == GameMode::PRIVATERACE; }
static std::string Countdown() { return TimerKey(TimerEventType::MultiplayerMatchMaking); }

void MatchMakingScreen::Describe(Fields& fields) {
    Screen_Base::Describe(fields);
    fields("titleText", titleText)("modetitleText", modetitleText)("tipsTitleTxt", tipsTitleTxt)("tipsDescTxt", tipsDescTxt);
    fields("timerText", timerText)("playersCountText", playersCountText)("roomEntryText", roomEntryText);
    fields("playersNameListsText", playersNameListsText)("takenSeats", takenSeats)("privateRaceplayersHostIcon_GO", privateRaceplayersHostIcon_GO);
    fields("_matchFoundText", _matchFoundText)("_matchFoundText_Obj", _matchFoundText_Obj)("_matchFoundBGObj", _matchFoundBGObj);
    fields("_matchFoundBG_Rect", _matchFoundBG_Rect)("_matchMakingBGObj", _matchMakingBGObj)("_matchMakingBG_Rect", _matchMakingBG_Rect);
    fields("_circleMiniLoaderObj", _circleMiniLoaderObj)("mmTitleText_Rect", mmTitleText_Rect)("mmPlayersText_Rect", mmPlayersText_Rect);
    fields("leftStripe1_Rect", leftStripe1_Rect)("leftStripe2_Rect", leftStripe2_Rect);
    fields("privateRaceRoomIDObj", privateRaceRoomIDObj)("privateRaceRoomIDText", privateRaceRoomIDText)("shareButtonsObj", shareButtonsObj);
    fields("roomIdBGRect", roomIdBGRect)("roomIdBorderBGRect", roomIdBorderBGRect)("friendsListBGObj", friendsListBGObj);
    fields("myFriendsListScript", myFriendsListScript)("onlinePlayersListScript", onlinePlayersListScript);
    fields.Operation("OnClick_PrivateRaceShareRoomID", &MatchMakingScreen::OnClick_PrivateRaceShareRoomID, this);
    fields.Operation("OnClick_PrivateRaceCopyRoomID", &MatchMakingScreen::OnClick_PrivateRaceCopyRoomID, this);
}

// ---- showing and hiding ----

void MatchMakingScreen::OnReceiveMessage(const Parameters& _params) {
    const auto registration = ParameterAt<MMData>(_params, 0);
    privateRaceRoomIDObj->SetActive(false);
    friendsListBGObj->SetActive(false);
    timer = registration.t;
    maxPlayers = registration.c;
    shuffleNames = registration.n;
    roomEntryFeeText = registration.e_fee_txt;
    const int slots = int(playersNameListsText.size());
    for (int i = 0; i < slots; ++i) playersNameListsText[size_t(i)]->object.Parent()->SetActive(i < maxPlayers);
    privateRaceplayersHostIcon_GO->SetActive(IsPrivateRace());
    tempMaxPlayers = std::min(maxPlayers, slots);
    FollowPlayers();
}

// Starts before the screen is shown, because the last player to join a room is notified about the others at once.
void MatchMakingScreen::FollowPlayers() {
    const auto profile = GameDataManager::instance->profileDetails;
    mmData.c = 1;
    mmData.n = {profile ? profile->nickname() : ""};
    MySocketManager& socket = *MySocketManager::instance;
    socket.RemoveEvent("PlayersJoined"); // still registered for an earlier room
    socket.RegisterCustomAction("PlayersJoined", WhileAlive(this, [this](const Parameter& joined) {
                                    const auto* record = joined.Get<MMData>();
                                    if (!record) return;
                                    mmData = *record;
                                    if (object.IsActive()) OnPlayersJoin(*record);
                                }));
}

void MatchMakingScreen::Show() {
    Screen_Base::Show();
    MySocketManager& socket = *MySocketManager::instance;
    _circleMiniLoaderObj->SetActive(true);
    _matchFoundText_Obj->SetActive(false);
    modetitleText->SetText("");
    titleText->SetText(socket.raceTitle());
    roomEntryText->SetText(roomEntryFeeText);
    ShowTip();
    _matchFoundBGObj->SetActive(false);
    _matchMakingBGObj->SetActive(true);
    InAnimation();
    ShowCarToRaceWith();

    OnPlayersJoin(mmData);
    socket.RemoveEvent("MatchFound"); // still registered from the last time that the screen was shown
    socket.RegisterCustomAction("MatchFound", WhileAlive(this, [this](const Parameter&) { OnMatchFound(); }));

    if (timer > 0) StartCountdown(timer);
    shuffle.Stop();
    if (!shuffleNames.empty()) shuffle = StartRoutine(ShuffleNameUpdate());
    Device::KeepAwake(true);
}

// A player who accepts an invitation in the garage may be looking at another car there. Shows the car that they will race with instead.
void MatchMakingScreen::ShowCarToRaceWith() {
    const GameDataManager& data = *GameDataManager::instance;
    auto* garage = FindScreen<Garage_CarSelection>(ScreenName::Garage_CarSelection);
    if (garage && data.CarToRaceWith() != data.selectedCarDetails) garage->RestoreOwnedCar({});
}

void MatchMakingScreen::StartCountdown(int seconds) {
    ending.Stop();
    const auto showTime = [this](int left) { timerText->SetText(ClockText(left)); };
    const auto onEnd = [this] { ending = StartRoutine(EndSearch()); };
    EventTimer::instance->RegisterForTimer(Countdown(), seconds, showTime, onEnd, this);
}

void MatchMakingScreen::Hide(Action OnAnimComplete) {
    StopRoutines();
    stripeSq.Stop();
    HideFriendsList();
    Device::KeepAwake(false);
    Screen_Base::Hide(std::move(OnAnimComplete)); // must come last, since the callback can show the screen again
}

void MatchMakingScreen::ApplicationPaused(bool paused) {
    if (object.IsActive()) Device::KeepAwake(!paused);
}

void MatchMakingScreen::Destroyed() {
    if (EventTimer* timers = EventTimer::instance) timers->RemoveEvent(Countdown());
    sq.Stop();
    stripeSq.Stop();
}

void MatchMakingScreen::ShowTip() {
    const auto& tips = GameDataManager::instance->gameTipsArray;
    if (!object.IsActive() || tips.empty()) return;
    const GameTips& tip = tips[size_t(Random::Range(0, int(tips.size())))];
    tipsTitleTxt->SetText(tip.title);
    tipsDescTxt->SetText(tip.desc);
}

void MatchMakingScreen::InAnimation() {
    const auto moveTo = [](UiRect& rect, float y) { rect.SetAnchoredPosition({rect.AnchoredPosition().x, y}); };
    moveTo(*mmTitleText_Rect, 400);
    moveTo(*mmPlayersText_Rect, -200);
    _matchMakingBG_Rect->transform.SetLocalScale({0, 1, 0});
    leftStripe1_Rect->SetAnchoredPosition({0, 0});
    leftStripe2_Rect->SetAnchoredPosition({0, 5});

    constexpr float slideIn = 0.5f, stripesPass = 4; // s
    sq.Stop();
    sq = TweenSequence(this);
    sq.Append(TweenAnchoredPosition(*mmTitleText_Rect, Axis::Y, 0, slideIn)).Join(TweenAnchoredPosition(*mmPlayersText_Rect, Axis::Y, 0, slideIn));
    sq.Join(TweenScale(_matchMakingBG_Rect->transform, Axis::X, 1, slideIn)).Call([this] { _matchFoundText_Obj->SetActive(true); });
    stripeSq.Stop();
    stripeSq = TweenSequence(this);
    stripeSq.Append(TweenAnchoredPosition(*leftStripe1_Rect, {872, 742}, stripesPass))
        .Join(TweenAnchoredPosition(*leftStripe2_Rect, {-1152, -1004}, stripesPass));
    stripeSq.Repeat(endless, Loop::Yoyo);
}

// ---- the seats ----

void MatchMakingScreen::SetTaken(int seat, bool isTaken) {
    if (size_t(seat) >= takenSeats.size()) return;
    SceneObject& light = *takenSeats[size_t(seat)];
    if (isTaken && !light.IsActiveSelf() && object.IsActive()) {
        constexpr float grows = 0.08f, seconds = 0.35f;
        Transform& card = light.Parent()->transform;
        card.SetLocalScale(1);
        PunchScale(card, {grows, grows, 0}, seconds, 4, 0.3f);
    }
    light.SetActive(isTaken);
}

void MatchMakingScreen::OnPlayersJoin(const MMData& record) {
    playersCountText->SetText(std::to_string(record.c) + "/" + std::to_string(maxPlayers));
    const int named = std::min(int(record.n.size()), int(playersNameListsText.size()));
    usedNameIndices.clear();
    for (int i = 0; i < named; ++i) {
        const std::string& name = record.n[size_t(i)];
        playersNameListsText[size_t(i)]->SetText(LiteralText(name));
        const auto found = std::ranges::find(shuffleNames, name);
        usedNameIndices.push_back(found == shuffleNames.end() ? -1 : int(found - shuffleNames.begin()));
    }
    const int firstEmpty = shuffleNames.empty() ? named : record.c + 1; // the seat before it shows changing names
    for (int i = firstEmpty; i < tempMaxPlayers; ++i) playersNameListsText[size_t(i)]->SetText("...");
    for (int i = 0; i < tempMaxPlayers; ++i) SetTaken(i, i < record.c);
}

std::vector<int> MatchMakingScreen::GenerateRandom(int length, int count) const {
    std::vector<int> order;
    for (int i = 0; i < length; ++i)
        if (std::ranges::find(usedNameIndices, i) == usedNameIndices.end()) order.push_back(i);
    Random::Shuffle(order);
    order.resize(std::min(order.size(), size_t(count)));
    return order;
}

Routine MatchMakingScreen::ShuffleNameUpdate() {
    constexpr float nameStays = 0.25f; // s
    while (true) {
        const int seat = mmData.c;
        if (seat < tempMaxPlayers) {
            const std::vector<int> order = GenerateRandom(int(shuffleNames.size()), tempMaxPlayers);
            if (size_t(seat) >= order.size()) co_return;
            playersNameListsText[size_t(seat)]->SetText(LiteralText(shuffleNames[size_t(order[size_t(seat)])]));
        }
        co_await RealSeconds(nameStays);
    }
}

// ---- the race is found ----

void MatchMakingScreen::OnMatchFound() {
    EventTimer::instance->RemoveEvent(Countdown());
    ending.Stop();
    shuffle.Stop();
    if (IsPrivateRace()) {
        maxPlayers = mmData.c; // free seats stay empty in a private race
        OnPlayersJoin(mmData);
    }
    if (mmData.c < maxPlayers) {
        StartRoutine(DummyMatchingFill());
        return;
    }
    PlaySfx(SoundType::MatchFound);
    MatchFoundAnimation();
    _circleMiniLoaderObj->SetActive(false);
}

Routine MatchMakingScreen::DummyMatchingFill() {
    const float delay = 1.0f / float(maxPlayers - mmData.c);
    while (mmData.c < maxPlayers) {
        ++mmData.c;
        OnPlayersJoin(mmData);
        co_await RealSeconds(delay);
    }
    _matchFoundBG_Rect->transform.SetLocalScale({1, 1, 1}); // an interrupted `MatchFoundAnimation` may have left other values
    _matchFoundText->SetAlpha(1);
    _matchFoundText_Obj->SetActive(true);
    _matchFoundBGObj->SetActive(true);
    _circleMiniLoaderObj->SetActive(false);
    _matchMakingBGObj->SetActive(false);
}

void MatchMakingScreen::MatchFoundAnimation() {
    _matchFoundText_Obj->SetActive(false);
    _matchFoundBGObj->SetActive(true);
    _matchFoundBG_Rect->transform.SetLocalScale({0, 1, 0});
    _matchFoundText->SetAlpha(0);
    for (const auto& rect : {mmTitleText_Rect, mmPlayersText_Rect}) rect->SetAnchoredPosition({0, 0});

    constexpr float step = 0.3f; // s
    sq.Stop();
    sq = TweenSequence(this);
    sq.Append(TweenScale(_matchMakingBG_Rect->transform, Axis::X, 0, step)).Append(TweenScale(_matchFoundBG_Rect->transform, Axis::X, 1, step));
    sq.Call([this] { _matchFoundText_Obj->SetActive(true); }).Append(TweenAlpha(*_matchFoundText, 1, step));
}

// ---- no race is found ----

// Gives up the search when the time is over. A match may have been found while the game was in the background or disconnected. This first waits for the
// answers to two more pings: everything that the server had sent before has arrived by then.
Routine MatchMakingScreen::EndSearch() {
    constexpr float patience = 20; // seconds of game time, so that time in the background doesn't count
    const MySocketManager& socket = *MySocketManager::instance;
    const int enough = socket.answeredPings + 2;
    for (float waited = 0; waited < patience && (socket.isUserDisconnected() || socket.answeredPings < enough); waited += Time::Delta()) co_await NextFrame();
    DisconnectAndGoBack();
}

void MatchMakingScreen::DisconnectAndGoBack() {
    usedNameIndices.clear();
    shuffle.Stop();
    MySocketManager::instance->RemoveMatchingEvent();
    MySocketManager::instance->CloseSocketConnection();
    _circleMiniLoaderObj->SetActive(false);
    const auto leave = [this] {
        if (!isActive) return;
        ScreensManager::instance->CloseScreensTill(ScreenName::MatchMakingScreen, false);
        MySocketManager::LeaveMatchMakingScreen();
    };
    PopupManager::instance->ShowPopup(
        "Do you want to try again?", "MATCH NOT FOUND", "YES", "NO", false, [this] { TryAgain(); }, leave);
    static constexpr std::pair<GameMode, const char*> events[] = {
        {GameMode::QUICKRACE, "zen_quickrace_mode"},
        {GameMode::TOURNAMENTS, "zen_tournament_mode"},
        {GameMode::PRIVATERACE, "zen_private_mode"},
        {GameMode::BATTLERACE, "zen_battle_mode"},
    };
    for (const auto& [mode, event] : events)
        if (GameManager::_gameMode == mode) GameManager::instance->FirebaseLogEvent(event, "matchmaking", "unable_to_find_room");
}

void MatchMakingScreen::TryAgain() {
    HideFriendsList();
    if (IsPrivateRace()) MySocketManager::instance->roomId = privateRaceRoomId; // closing the connection has cleared it
    MySocketManager::instance->StartMultiplayerRace(false);
}

// ---- private races ----

void MatchMakingScreen::UpdatePrivateRaceRoomId(const std::string& roomID, bool host) {
    privateRaceRoomId = roomID;
    privateRaceRoomIDText->SetText(LiteralText(roomID));
    privateRaceRoomIDObj->SetActive(true);
    UpdatePrivateRaceHost(host);
}

void MatchMakingScreen::UpdatePrivateRaceHost(bool host) {
    shareButtonsObj->SetActive(host);
    friendsListBGObj->SetActive(host);
    roomIdBorderBGRect->SetHeight(host ? 260 : 200);
    roomIdBGRect->SetAnchoredPosition({0, host ? 40.0f : 0.0f});
    if (!host) return;
    myFriendsListScript->OnEnable_Custom(FriendsListType::MM_MyFriends);
    onlinePlayersListScript->OnEnable_Custom(FriendsListType::MM_OnlinePlayers);
}

void MatchMakingScreen::HideFriendsList() {
    for (const auto& list : {myFriendsListScript, onlinePlayersListScript}) list->OnDisable_Custom();
    friendsListBGObj->SetActive(false);
}

// Shifts the camera's view so that the friends lists and the card with the room's code don't cover the host's car.
void MatchMakingScreen::LateFrame() {
    LandingScreenRotation* camera = GameManager::instance->camPivot();
    if (!camera || !friendsListBGObj->IsActive()) return;
    constexpr float card = 0.15f; // share of the screen's width where the card would cover the car
    const float right = Clamp01(1 - UiRect::On(*friendsListBGObj)->ScreenRect().x / float(std::max(1, Window::Width())));
    camera->SetCoveredSides(std::min(card, right), right);
}
void MatchMakingScreen::Deactivated() {
    LandingScreenRotation* camera = GameManager::instance ? GameManager::instance->camPivot() : nullptr;
    if (camera) camera->SetCoveredSides(0, 0);
}

void MatchMakingScreen::OnClick_PrivateRaceShareRoomID() {
    ScreensManager::instance->ShowLoading(false);
    FireBaseInit& links = *FireBaseInit::instance;
    links.CreateDynamicLink("pr", privateRaceRoomId, links.partnerSite, [roomId = privateRaceRoomId](bool isMade, const std::string& link) {
        if (ScreensManager* screens = ScreensManager::instance) screens->HideLoading();
        if (isMade) ShareSheet::Open({"Share", "Hi Buddy, Let's race together in PRIVATE RACE.\n\nROOM ID: " + roomId + "\n\nOR\n\nJoin here: " + link, {}});
        else if (PopupManager* popup = PopupManager::instance) popup->ShowPopup(link, "ALERT", "OK");
    });
}

void MatchMakingScreen::OnClick_PrivateRaceCopyRoomID() { Device::CopyToClipboard(privateRaceRoomId); }

} // namespace zento
