/*
 * Runs the waiting room of a multiplayer race, from the first seat taken until a match is found or
 * the time runs out. OnReceiveMessage must come before Show: it stores the room's data and starts
 * listening for joins, and Show draws that data and starts the countdown. After that, the socket's
 * events drive the screen. A join replaces `mmData` and redraws the seats through OnPlayersJoin,
 * while a found match leads to OnMatchFound, which cancels the countdown. If the countdown ends
 * first, GiveUpSearch waits a little longer and DisconnectAndGoBack then offers another try.
 */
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
#include "game/vehicle/camera/LandingScreenRotation.h"

#include <algorithm>

namespace zento {

static const RegisterComponent<MatchMakingScreen> matchMakingScreen("MatchMakingScreen");

static bool IsPrivateRace() { return GameManager::_gameMode == GameMode::PRIVATERACE; }
// StartCountdown, OnMatchFound and Destroyed have to use the same key. Otherwise, the countdown
// would go on after a match was found.
static std::string CountdownKey() { return TimerKey(TimerEventType::MultiplayerMatchMaking); }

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
    const int cardCount = int(playersNameListsText.size());
    // The label's parent is the card, so this hides whole cards. With five cards and a room for
    // three, seats 0 to 2 stay and seats 3 and 4 disappear.
    for (int seat = 0; seat < cardCount; ++seat) playersNameListsText[size_t(seat)]->object.Parent()->SetActive(seat < maxPlayers);
    privateRaceplayersHostIcon_GO->SetActive(IsPrivateRace());
    // The room may be larger than the number of cards. The loops over the seats stop at this
    // smaller number: a room for eight on five cards gives 5.
    tempMaxPlayers = std::min(maxPlayers, cardCount);
    ListenForPlayers();
}

// Call this before the screen is shown. If the player is the last one to join the room, the list of players arrives at once.
void MatchMakingScreen::ListenForPlayers() {
    const auto profile = GameDataManager::instance->profileDetails;
    // Until the first "PlayersJoined" message arrives, the record holds just this player, so that
    // Show has a count and a name to draw.
    mmData.c = 1;
    mmData.n = {profile ? profile->nickname() : ""};
    MySocketManager& socket = *MySocketManager::instance;
    const auto onJoined = [this](const Parameter& parameter) {
        const auto* record = parameter.Get<MMData>();
        if (!record) return;
        // Stored even while the screen is inactive, since Show draws `mmData` later. Without this,
        // players who join before the screen opens would be missing.
        mmData = *record;
        if (object.IsActive()) OnPlayersJoin(*record);
    };
    socket.RemoveEvent("PlayersJoined"); // may be left over from an earlier room
    socket.RegisterCustomAction("PlayersJoined", WhileAlive(this, onJoined));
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

    // Draws the joins that arrived while the screen was inactive, because the listener has stored
    // those without drawing them.
    OnPlayersJoin(mmData);
    socket.RemoveEvent("MatchFound"); // may be left over from an earlier room
    socket.RegisterCustomAction("MatchFound", WhileAlive(this, [this](const Parameter&) { OnMatchFound(); }));

    // With zero or less, no countdown starts here, and the time limit then depends on a later call
    // of StartCountdown.
    if (timer > 0) StartCountdown(timer);
    // An earlier routine has to end first. Otherwise, two of them would write names into the same
    // seat.
    nameShuffling.Stop();
    if (!shuffleNames.empty()) nameShuffling = StartRoutine(ShuffleNameUpdate());
    Device::KeepAwake(true);
}

// Shows the car that the player will race with. If the player accepts an invitation in the garage, another car may be on display there.
void MatchMakingScreen::ShowCarToRaceWith() {
    const GameDataManager& data = *GameDataManager::instance;
    const bool isOtherCarShown = data.CarToRaceWith() != data.selectedCarDetails;
    auto* garage = FindScreen<Garage_CarSelection>(ScreenName::Garage_CarSelection);
    if (garage && isOtherCarShown) garage->RestoreOwnedCar({});
}

void MatchMakingScreen::StartCountdown(int seconds) {
    // A new countdown also cancels a GiveUpSearch that is already waiting. Otherwise, that routine
    // could end the search while the new time is still running.
    givingUp.Stop();
    const auto showTime = [this](int secondsLeft) { timerText->SetText(ClockText(secondsLeft)); };
    const auto onTimeOut = [this] { givingUp = StartRoutine(GiveUpSearch()); };
    EventTimer::instance->RegisterForTimer(CountdownKey(), seconds, showTime, onTimeOut, this);
}

void MatchMakingScreen::Hide(Action OnAnimComplete) {
    // Ends what would otherwise go on behind a hidden screen, such as the shuffling of names and
    // the endless movement of the stripes.
    StopRoutines();
    stripeSq.Stop();
    HideFriendsList();
    Device::KeepAwake(false);
    Screen_Base::Hide(std::move(OnAnimComplete)); // must come last, since the callback can show the screen again
}

void MatchMakingScreen::ApplicationPaused(bool paused) {
    // Lets the display sleep while the game is paused. The check keeps an inactive waiting room
    // from changing this setting for another screen.
    if (object.IsActive()) Device::KeepAwake(!paused);
}

void MatchMakingScreen::Destroyed() {
    // The countdown's callbacks use this screen's labels and routines, so the timer's entry must
    // not outlive the screen.
    if (EventTimer* timers = EventTimer::instance) timers->RemoveEvent(CountdownKey());
    bannerAnimation.Stop();
    stripeSq.Stop();
}

void MatchMakingScreen::ShowTip() {
    const auto& tips = GameDataManager::instance->gameTipsArray;
    if (!object.IsActive() || tips.empty()) return;
    // The index relies on Range leaving out its upper bound: with three tips, it must be 0, 1 or
    // 2. An empty list has to be ruled out before this line.
    const GameTips& tip = tips[size_t(Random::Range(0, int(tips.size())))];
    tipsTitleTxt->SetText(tip.title);
    tipsDescTxt->SetText(tip.desc);
}

void MatchMakingScreen::InAnimation() {
    // Changes only the height and keeps the horizontal position from the layout.
    const auto moveTo = [](UiRect& rect, float y) { rect.SetAnchoredPosition({rect.AnchoredPosition().x, y}); };
    moveTo(*mmTitleText_Rect, 400);
    moveTo(*mmPlayersText_Rect, -200);
    _matchMakingBG_Rect->transform.SetLocalScale({0, 1, 0});
    leftStripe1_Rect->SetAnchoredPosition({0, 0});
    leftStripe2_Rect->SetAnchoredPosition({0, 5});

    constexpr float slideDuration = 0.5f; // seconds
    // MatchFoundAnimation uses the same sequence and moves the same banner, so the old animation
    // has to stop before a new one is built.
    bannerAnimation.Stop();
    bannerAnimation = TweenSequence(this);
    // The title comes down from 400, the player count comes up from -200 and the background opens
    // from zero width, all in the same half second. The callback below runs after these three.
    bannerAnimation.Append(TweenAnchoredPosition(*mmTitleText_Rect, Axis::Y, 0, slideDuration));
    bannerAnimation.Join(TweenAnchoredPosition(*mmPlayersText_Rect, Axis::Y, 0, slideDuration));
    bannerAnimation.Join(TweenScale(_matchMakingBG_Rect->transform, Axis::X, 1, slideDuration));
    bannerAnimation.Call([this] { _matchFoundText_Obj->SetActive(true); });

    constexpr float stripeDuration = 4; // seconds
    stripeSq.Stop();
    stripeSq = TweenSequence(this);
    stripeSq.Append(TweenAnchoredPosition(*leftStripe1_Rect, {872, 742}, stripeDuration));
    stripeSq.Join(TweenAnchoredPosition(*leftStripe2_Rect, {-1152, -1004}, stripeDuration));
    // Every second pass runs backwards, so the stripes return without a jump. The loop has no end
    // of its own and needs a call of Stop.
    stripeSq.Repeat(endless, Loop::Yoyo);
}

// ---- the seats ----

void MatchMakingScreen::SetSeatTaken(int seat, bool isTaken) {
    // The cast turns a negative seat into a huge number, so this one comparison rejects seats on
    // both sides of the range.
    if (size_t(seat) >= takenSeats.size()) return;
    SceneObject& takenMark = *takenSeats[size_t(seat)];
    // OnPlayersJoin goes through all seats at each join. Only a change from free to taken may
    // animate, or each card would bounce whenever somebody joins. The mark's own flag is used, so
    // a hidden parent doesn't make a taken seat look free.
    const bool hasJustJoined = isTaken && !takenMark.IsActiveSelf();
    if (hasJustJoined && object.IsActive()) {
        constexpr float growth = 0.08f;   // as a fraction of the card's size
        constexpr float duration = 0.35f; // seconds
        Transform& card = takenMark.Parent()->transform;
        // An earlier punch may have left the card at another size, and the new one would start
        // from there.
        card.SetLocalScale(1);
        PunchScale(card, {growth, growth, 0}, duration, 4, 0.3f);
    }
    takenMark.SetActive(isTaken);
}

void MatchMakingScreen::OnPlayersJoin(const MMData& record) {
    // The count comes from `c` and not from the length of `n`. The two can differ, since
    // DummyMatchingFill raises `c` without adding names.
    playersCountText->SetText(std::to_string(record.c) + "/" + std::to_string(maxPlayers));
    // Neither list may be overrun: there can be more names than labels, or more labels than names.
    const int nameCount = std::min(int(record.n.size()), int(playersNameListsText.size()));
    usedNameIndices.clear();
    for (int seat = 0; seat < nameCount; ++seat) {
        const std::string& name = record.n[size_t(seat)];
        playersNameListsText[size_t(seat)]->SetText(LiteralText(name));
        const auto found = std::ranges::find(shuffleNames, name);
        // A name that isn't in `shuffleNames` gets -1, which matches no index in GenerateRandom.
        // With the shuffle names A, B and C, the players B and X give 1 and -1.
        usedNameIndices.push_back(found == shuffleNames.end() ? -1 : int(found - shuffleNames.begin()));
    }
    // ShuffleNameUpdate shows random names in the next free seat. Don't overwrite them.
    const bool isShuffling = !shuffleNames.empty();
    // With two players and five seats, seat 2 is left to the shuffling and the dots start at seat
    // 3. Without shuffling, they start right after the last name.
    const int firstEmptySeat = isShuffling ? record.c + 1 : nameCount;
    for (int seat = firstEmptySeat; seat < tempMaxPlayers; ++seat) playersNameListsText[size_t(seat)]->SetText("...");
    for (int seat = 0; seat < tempMaxPlayers; ++seat) SetSeatTaken(seat, seat < record.c);
}

std::vector<int> MatchMakingScreen::GenerateRandom(int length, int count) const {
    // Each free index enters the list once, so the result has no duplicates. With `length` 5 and
    // index 1 in use, the candidates are 0, 2, 3 and 4, and a `count` of 3 returns three of them
    // in random order.
    std::vector<int> unusedIndices;
    for (int i = 0; i < length; ++i)
        if (std::ranges::find(usedNameIndices, i) == usedNameIndices.end()) unusedIndices.push_back(i);
    Random::Shuffle(unusedIndices);
    // Without the minimum, resize would lengthen a short list with zeros, and name 0 would appear
    // several times or although it is in use.
    unusedIndices.resize(std::min(unusedIndices.size(), size_t(count)));
    return unusedIndices;
}

Routine MatchMakingScreen::ShuffleNameUpdate() {
    constexpr float interval = 0.25f; // seconds for which each name is shown
    while (true) {
        // Read again in each round, because a join replaces `mmData` while this routine waits. The
        // shuffling then moves on to the next seat.
        const size_t nextFreeSeat = size_t(mmData.c);
        if (mmData.c < tempMaxPlayers) {
            const std::vector<int> nameIndices = GenerateRandom(int(shuffleNames.size()), tempMaxPlayers);
            // The seat number also picks the entry of the shuffled list. With two players, the
            // third entry is used, so the routine ends once fewer than three unused names are
            // left.
            if (nextFreeSeat >= nameIndices.size()) co_return; // too few names are left
            const std::string& name = shuffleNames[size_t(nameIndices[nextFreeSeat])];
            playersNameListsText[nextFreeSeat]->SetText(LiteralText(name));
        }
        co_await RealSeconds(interval);
    }
}

// ---- a match was found ----

void MatchMakingScreen::OnMatchFound() {
    // The countdown and a waiting GiveUpSearch have to end first, or they could close the
    // connection after a match was found. The shuffling stops before the seats are drawn for the
    // last time.
    EventTimer::instance->RemoveEvent(CountdownKey());
    givingUp.Stop();
    nameShuffling.Stop();
    if (IsPrivateRace()) {
        // With three players in a room for five, the limit becomes 3, the count reads "3/3", and
        // no seat is left to fill below.
        maxPlayers = mmData.c; // a private race starts without filling the free seats
        OnPlayersJoin(mmData);
    }
    const bool hasFreeSeats = mmData.c < maxPlayers;
    if (hasFreeSeats) {
        StartRoutine(DummyMatchingFill());
        return;
    }
    PlaySfx(SoundType::MatchFound);
    MatchFoundAnimation();
    _circleMiniLoaderObj->SetActive(false);
}

Routine MatchMakingScreen::DummyMatchingFill() {
    // Spreads the filling over about one second, however many seats are free: with two of five
    // seats taken, three rounds last a third of a second each. OnMatchFound starts this routine
    // only if a seat is free, so the divisor is at least 1.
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
    // The slide-in may be only half done when the match is found, so both texts are put at their
    // final place.
    for (const auto& rect : {mmTitleText_Rect, mmPlayersText_Rect}) rect->SetAnchoredPosition({0, 0});

    constexpr float stepDuration = 0.3f; // seconds
    bannerAnimation.Stop();
    bannerAnimation = TweenSequence(this);
    // The three steps follow one another and take 0.9 seconds: the old background closes, the new
    // one opens, and the text fades in. The text's object is switched on just before the fade,
    // with its alpha still at 0.
    bannerAnimation.Append(TweenScale(_matchMakingBG_Rect->transform, Axis::X, 0, stepDuration));
    bannerAnimation.Append(TweenScale(_matchFoundBG_Rect->transform, Axis::X, 1, stepDuration));
    bannerAnimation.Call([this] { _matchFoundText_Obj->SetActive(true); });
    bannerAnimation.Append(TweenAlpha(*_matchFoundText, 1, stepDuration));
}

// ---- no match was found ----

// Called when the time is over. Waits for the answers to two more pings, and then ends the search. If a match was found while the game was in the
// background or disconnected, that message arrives before these answers.
Routine MatchMakingScreen::GiveUpSearch() {
    constexpr float timeLimit = 20; // seconds of game time, so that time in the background doesn't count
    const MySocketManager& socket = *MySocketManager::instance;
    // If seven pings have been answered so far, the wait lasts until nine. One ping may already be
    // on its way, so its answer alone could come too early to prove anything.
    const int neededPings = socket.answeredPings + 2;
    float waitingTime = 0;
    // Enough answers end the wait only while the player is connected. If the connection doesn't
    // come back, the time limit ends it. OnMatchFound can stop the routine at each of these
    // frames.
    while (waitingTime < timeLimit && (socket.isUserDisconnected() || socket.answeredPings < neededPings)) {
        co_await NextFrame();
        waitingTime += Time::Delta();
    }
    DisconnectAndGoBack();
}

void MatchMakingScreen::DisconnectAndGoBack() {
    usedNameIndices.clear();
    nameShuffling.Stop();
    MySocketManager::instance->RemoveMatchingEvent();
    MySocketManager::instance->CloseSocketConnection();
    _circleMiniLoaderObj->SetActive(false);
    const auto leave = [this] {
        // The popup can be answered after the screen has been closed in another way. In that case,
        // no other screens may be closed.
        if (!isActive) return;
        ScreensManager::instance->CloseScreensTill(ScreenName::MatchMakingScreen, false);
        MySocketManager::LeaveMatchMakingScreen();
    };
    const auto tryAgain = [this] { TryAgain(); };
    PopupManager::instance->ShowPopup("Do you want to try again?", "MATCH NOT FOUND", "YES", "NO", false, tryAgain, leave);
    MySocketManager::LogMatchMaking("unable_to_find_room");
}

void MatchMakingScreen::TryAgain() {
    HideFriendsList();
    if (IsPrivateRace()) MySocketManager::instance->roomId = privateRaceRoomId; // CloseSocketConnection has cleared `roomId`
    MySocketManager::instance->StartMultiplayerRace(false);
}

// ---- private races ----

void MatchMakingScreen::UpdatePrivateRaceRoomId(const std::string& roomID, bool host) {
    // Kept in addition to the label, because sharing, copying and trying again need the plain ID
    // later.
    privateRaceRoomId = roomID;
    privateRaceRoomIDText->SetText(LiteralText(roomID));
    privateRaceRoomIDObj->SetActive(true);
    UpdatePrivateRaceHost(host);
}

void MatchMakingScreen::UpdatePrivateRaceHost(bool host) {
    // Sets up the layout for either role, so it can be called again when the role changes. For the
    // host, the card is 60 units taller and sits 40 units higher than for a guest.
    shareButtonsObj->SetActive(host);
    friendsListBGObj->SetActive(host);
    roomIdBorderBGRect->SetHeight(host ? 260 : 200);
    roomIdBGRect->SetAnchoredPosition({0, host ? 40.0f : 0.0f});
    if (!host) return;
    myFriendsListScript->OnEnable_Custom(FriendsListType::MM_MyFriends);
    onlinePlayersListScript->OnEnable_Custom(FriendsListType::MM_OnlinePlayers);
}

void MatchMakingScreen::HideFriendsList() {
    // Hide also comes here in races that aren't private, so OnDisable_Custom has to cope with
    // lists that were never opened.
    for (const auto& list : {myFriendsListScript, onlinePlayersListScript}) list->OnDisable_Custom();
    friendsListBGObj->SetActive(false);
}

// Shifts the camera's view while the friends lists are open. Otherwise, these lists and the card with the room's ID would cover the host's car.
void MatchMakingScreen::LateFrame() {
    LandingScreenRotation* camera = GameManager::instance->camPivot();
    if (!camera || !friendsListBGObj->IsActive()) return;
    constexpr float cardWidth = 0.15f; // the part of the card in front of the car, as a fraction of the screen's width
    // Treats the lists as reaching to the right edge of the screen. If they start at 1200 of 1920
    // pixels, the edge is 0.625 and they cover 0.375 of the width. The lower limit of 1 prevents a
    // division by zero when the window has no width.
    const float listsLeftEdge = UiRect::On(*friendsListBGObj)->ScreenRect().x / float(std::max(1, Window::Width()));
    const float listsWidth = Clamp01(1 - listsLeftEdge);
    // The minimum lets both sides grow together while the lists are still mostly outside the
    // screen: at a width of 0.1, both sides are 0.1, and from 0.15 on, the left side stays fixed.
    camera->SetCoveredSides(std::min(cardWidth, listsWidth), listsWidth);
}
void MatchMakingScreen::Deactivated() {
    // LateFrame no longer corrects the view once the screen is inactive, so the last shift would
    // remain on the landing screen's camera.
    LandingScreenRotation* camera = GameManager::instance ? GameManager::instance->camPivot() : nullptr;
    if (camera) camera->SetCoveredSides(0, 0);
}

void MatchMakingScreen::OnClick_PrivateRaceShareRoomID() {
    ScreensManager::instance->ShowLoading(false);
    // `linkOrError` is the link to the room, or the reason why it could not be created.
    const auto share = [roomId = privateRaceRoomId](bool isCreated, const std::string& linkOrError) {
        // The answer can arrive after this screen is gone. That is why the lambda holds its own
        // copy of the room's ID instead of `this`, and looks up the managers again.
        if (ScreensManager* screens = ScreensManager::instance) screens->HideLoading();
        if (isCreated) {
            const std::string text = "Hi Buddy, Let's race together in PRIVATE RACE.\n\nROOM ID: " + roomId + "\n\nOR\n\nJoin here: " + linkOrError;
            ShareSheet::Open({"Share", text, {}});
        } else if (PopupManager* popup = PopupManager::instance) {
            popup->ShowPopup(linkOrError, "ALERT", "OK");
        }
    };
    FireBaseInit& links = *FireBaseInit::instance;
    links.CreateDynamicLink("pr", privateRaceRoomId, links.partnerSite, share);
}

void MatchMakingScreen::OnClick_PrivateRaceCopyRoomID() { Device::CopyToClipboard(privateRaceRoomId); }

} // namespace zento
