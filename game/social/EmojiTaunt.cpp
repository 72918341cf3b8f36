#include "game/social/EmojiTaunt.h"

#include "engine/app/Window.h"
#include "engine/math/Scalar.h"
#include "engine/time/Time.h"
#include "engine/ui/Picture.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/audio/SoundEffect.h"
#include "game/core/ui/LayoutParts.h"
#include "game/core/ui/ScreensManager.h"
#include "game/multiplayer/MultiplayerPlayersController.h"

namespace zento {

static const RegisterComponent<EmojiReference> emojiReference("EmojiReference");
static const RegisterComponent<EmojiTaunt> emojiTaunt("EmojiTaunt");

namespace {
constexpr int emojis = 8;
constexpr float growing = 0.4f;      // s
constexpr float screenHeight = 1080; // units
constexpr float rise = 600;          // units a second
} // namespace

void EmojiReference::SetEmojiTransparency(float alphaVal) {
    if (emojiCircle) emojiCircle->SetAlpha(alphaVal);
}
void EmojiReference::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("emojiCircle", emojiCircle);
}

// ---- the selector ----

Routine EmojiTaunt::StartButtonCoolDown() {
    constexpr float pause = 5; // s
    SetActive(joystick, false);
    co_await Seconds(pause);
    SetActive(joystick, !isTurnedOff);
}

void EmojiTaunt::TurnOffHandle() {
    isTurnedOff = true;
    SetActive(joystick, false);
}

// ---- what the racers say ----

void EmojiTaunt::Activated() {
    if (MultiplayerPlayersController* players = MultiplayerPlayersController::instance) players->tauntEmojis.Add(this, &EmojiTaunt::TauntEmojis);
    SetActive(joystick, !isTurnedOff); // a recovery has ended the pause
}

void EmojiTaunt::Deactivated() {
    if (MultiplayerPlayersController* players = MultiplayerPlayersController::instance) players->tauntEmojis.Remove(this);
    for (auto& [jo, data] : emojiDataDict) Hide(data);
}

bool EmojiTaunt::IsOwn(int jo) { return jo == MultiplayerPlayersController::instance->PlayerJoinOrder(); }

void EmojiTaunt::TauntEmojis(int jo, int emojiID) {
    MultiplayerPlayersController& players = *MultiplayerPlayersController::instance;
    SceneObject* car = players.GetOpponentTransform(jo);
    if (!car || emojiID < 0 || emojiID >= emojis) return;
    players.EnableEmojiForOpponents(jo, emojiID);
    EmojiData& data = emojiDataDict[jo];
    Hide(data); // the last one may still be there
    data.playerPos = car;
    data.emojiID = emojiID;
    SpawnEmoji(jo, data);
}

void EmojiTaunt::SpawnEmoji(int jo, EmojiData& data) {
    if (data.emojiReference.contains(data.emojiID)) return Present(jo, data);
    const auto onMade = [this, jo, emojiID = data.emojiID](bool isSuccess, SceneObject* made) {
        EmojiReference* emoji = isSuccess ? made->Get<EmojiReference>() : nullptr;
        if (!emoji) return;
        made->SetActive(false);
        EmojiData& sender = emojiDataDict[jo];
        sender.emojiReference[emojiID] = emoji;
        if (sender.emojiID == emojiID) Present(jo, sender);
    };
    AddressableManager::instance->InstantiateAsyncGO(this, "Emoji_" + std::to_string(data.emojiID), onMade, emojiSpawnPos);
}

void EmojiTaunt::Present(int jo, EmojiData& data) {
    if (!data.playerPos) return;
    data.hasTauntedEmoji = true;
    data.timer = data.yOffset = 0;
    data.offsetFactor = rise;
    EmojiReference& emoji = *data.emojiReference[data.emojiID];
    constexpr float seeThrough = 0.8f;
    emoji.SetEmojiTransparency(IsOwn(jo) ? seeThrough : 1);
    emoji.transform.SetLocalScale({});
    UpdateEmojiInScreenSpace(jo, data);
    data.isEmojiActive = InBound(data.playerPos->transform.Position());
    emoji.object.SetActive(data.isEmojiActive);
    const auto onGrown = WhileAlive(this, [this, jo] { emojiDataDict[jo].canUpdateScale = true; });
    if (data.isEmojiActive) data.growth = TweenScale(emoji.transform, data.emojiScale, growing).Then(onGrown);

    AudioManager* audio = AudioManager::Instance();
    const SoundType sound = SoundType(int(SoundType::Emoji0) + data.emojiID);
    if (SoundEffect* effect = audio ? audio->ambientGrp.GetSoundEffectFor(sound, *data.playerPos) : nullptr) effect->Play();
}

// ---- where they float ----

void EmojiTaunt::UpdateCheckPointTransform(SceneObject* current, SceneObject* previous) {
    currentCheckPointTransform = current;
    previousCheckPointTransform = previous;
}

void EmojiTaunt::LateFrame() {
    for (auto& [jo, data] : emojiDataDict)
        if (data.hasTauntedEmoji) UpdateEmojiPos(jo, data);
}

void EmojiTaunt::UpdateEmojiPos(int jo, EmojiData& data) {
    if (!data.playerPos) return Hide(data);
    constexpr float shown = 3; // s
    const bool isSeen = InBound(data.playerPos->transform.Position()), isGoing = data.timer > shown;
    if (isSeen) UpdateEmojiInScreenSpace(jo, data);
    if (isSeen != data.isEmojiActive) {
        if (isGoing) return Hide(data);
        data.growth.Stop();
        data.isEmojiActive = data.canUpdateScale = isSeen;
        data.emojiReference[data.emojiID]->object.SetActive(isSeen);
    }
    data.timer += Time::RealDelta();
    if (!isGoing && data.timer > shown) ResetData(jo, data);
}

void EmojiTaunt::UpdateEmojiInScreenSpace(int jo, EmojiData& data) {
    const Camera* camera = CameraControls::instance ? CameraControls::instance->cam.Get() : nullptr;
    const UiRect* area = emojiSpawnPos ? UiRect::On(*emojiSpawnPos) : nullptr;
    if (!camera || !area) return;
    const Vector3 car = data.playerPos->transform.Position();
    const float depth = Depth(car);
    Vector2 pixel;
    if (IsOwn(jo)) {
        constexpr float lowest = 600, highest = 710;
        data.emojiScale = 0.7f;
        data.yOffset = Clamp(std::max(data.yOffset, lowest) + data.offsetFactor * Time::RealDelta(), 0.0f, highest);
        pixel = {float(Window::Width()) * 0.5f, data.yOffset / screenHeight * float(Window::Height())};
    } else {
        const bool isWatching = ScreensManager::instance && ScreensManager::instance->currentScreen == ScreenName::WaitingForResult;
        const float height = isWatching ? 2.25f : Clamp(depth / 10, 3.5f, 5.5f); // m above the car
        data.emojiScale = Clamp(1 - depth / 30, 0.2f, 0.7f);
        const Vector3 point = camera->WorldToScreen(car + Vector3{0, height, 0});
        pixel = {point.x, point.y};
    }
    const Vector2 place = area->ToLocalPoint(pixel);
    Transform& emoji = data.emojiReference[data.emojiID]->transform;
    emoji.SetLocalPosition({place.x, place.y, 0});
    if (data.canUpdateScale) emoji.SetLocalScale({data.emojiScale, data.emojiScale, 1});
}

float EmojiTaunt::Depth(Vector3 position) const {
    const Camera* camera = CameraControls::instance ? CameraControls::instance->cam.Get() : nullptr;
    return camera ? camera->transform.ToLocalPoint(position).z : 0;
}

// Before the camera, and beside the stretch of road that is watched: not behind the houses.
bool EmojiTaunt::InBound(Vector3 position) const {
    constexpr float nearest = 2, farthest = 100, widest = 30; // m
    const float depth = Depth(position);
    if (depth <= nearest || depth >= farthest) return false;
    if (!currentCheckPointTransform || !previousCheckPointTransform) return true;
    const Vector3 from = currentCheckPointTransform->transform.Position();
    const Vector3 road = previousCheckPointTransform->transform.Position() - from, way = position - from;
    const float length = Vector2{road.x, road.z}.Length();
    return length == 0 || std::abs(road.x * way.z - road.z * way.x) / length < widest;
}

// ---- and how they go ----

void EmojiTaunt::ResetData(int jo, EmojiData& data) {
    data.canUpdateScale = false;
    data.offsetFactor = -rise;
    data.growth.Stop();
    data.growth = TweenScale(data.emojiReference[data.emojiID]->transform, 0, growing).Then(WhileAlive(this, [this, jo] { Hide(emojiDataDict[jo]); }));
}

void EmojiTaunt::Hide(EmojiData& data) {
    data.growth.Stop();
    data.hasTauntedEmoji = data.isEmojiActive = data.canUpdateScale = false;
    const auto emoji = data.emojiReference.find(data.emojiID);
    if (emoji != data.emojiReference.end() && emoji->second) emoji->second->object.SetActive(false);
}

void EmojiTaunt::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("joystick", joystick)("emojiSpawnPos", emojiSpawnPos);
}

} // namespace zento
