/*
 * Shows the emojis that racers send during a race: the local player's at the bottom centre of the
 * screen, the others above their cars. TauntEmojis receives an emoji, SpawnEmoji loads it or
 * reuses a loaded one, and StartEmoji makes it grow. LateFrame then moves it every frame until its
 * time is up, when ResetData shrinks it and HideEmoji ends it. All steps share one entry per racer
 * in emojiDataDict, so a racer has one current emoji at a time. Loaded emojis stay in the entry
 * for the next use.
 */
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
// Valid IDs run from 0 to 7. Each needs an asset named "Emoji_" plus the ID and a sound at the
// same distance from SoundType::Emoji0.
constexpr int emojiCount = 8;
constexpr float growthDuration = 0.4f; // seconds
constexpr float screenHeight = 1080;   // canvas units
constexpr float riseSpeed = 600;       // canvas units per second
} // namespace

void EmojiReference::SetEmojiTransparency(float alphaVal) {
    if (emojiCircle) emojiCircle->SetAlpha(alphaVal);
}
void EmojiReference::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("emojiCircle", emojiCircle);
}

// ---- the joystick ----

Routine EmojiTaunt::StartButtonCoolDown() {
    constexpr float coolDownTime = 5; // seconds
    SetActive(joystick, false);
    co_await Seconds(coolDownTime);
    // TurnOffHandle may have been called during the wait, in which case the joystick has to stay
    // hidden.
    SetActive(joystick, !isTurnedOff);
}

void EmojiTaunt::TurnOffHandle() {
    // The flag is kept so that neither the end of a cool-down nor Activated brings the joystick
    // back.
    isTurnedOff = true;
    SetActive(joystick, false);
}

// ---- starting an emoji ----

void EmojiTaunt::Activated() {
    if (MultiplayerPlayersController* players = MultiplayerPlayersController::instance) players->tauntEmojis.Add(this, &EmojiTaunt::TauntEmojis);
    // Deactivating this component has ended the cool-down, so the joystick may still be hidden.
    SetActive(joystick, !isTurnedOff);
}

void EmojiTaunt::Deactivated() {
    if (MultiplayerPlayersController* players = MultiplayerPlayersController::instance) players->tauntEmojis.Remove(this);
    // Also clears hasTauntedEmoji, so LateFrame doesn't continue old emojis after the component is
    // activated again.
    for (auto& [joinOrder, data] : emojiDataDict) HideEmoji(data);
}

bool EmojiTaunt::IsLocalPlayer(int joinOrder) { return joinOrder == MultiplayerPlayersController::instance->PlayerJoinOrder(); }

void EmojiTaunt::TauntEmojis(int joinOrder, int emojiID) {
    MultiplayerPlayersController& players = *MultiplayerPlayersController::instance;
    SceneObject* car = players.GetOpponentTransform(joinOrder);
    const bool isValidEmoji = emojiID >= 0 && emojiID < emojiCount;
    if (!car || !isValidEmoji) return;
    players.EnableEmojiForOpponents(joinOrder, emojiID);

    EmojiData& data = emojiDataDict[joinOrder];
    // Must run before emojiID is overwritten, because HideEmoji uses the ID to find the object
    // that it switches off.
    HideEmoji(data); // the racer's previous emoji may still be visible
    data.playerPos = car;
    data.emojiID = emojiID;
    SpawnEmoji(joinOrder, data);
}

void EmojiTaunt::SpawnEmoji(int joinOrder, EmojiData& data) {
    if (data.emojiReference.contains(data.emojiID)) {
        StartEmoji(joinOrder, data);
        return;
    }
    // The ID is captured by value because the racer's entry may hold another one when loading
    // ends. If a racer sends 3 and then 5 while 3 is loading, emoji 3 is only kept for later and
    // isn't started.
    const auto onLoaded = [this, joinOrder, emojiID = data.emojiID](bool isSuccess, SceneObject* emojiObject) {
        EmojiReference* emoji = isSuccess ? emojiObject->Get<EmojiReference>() : nullptr;
        if (!emoji) return;
        emojiObject->SetActive(false);
        EmojiData& racerData = emojiDataDict[joinOrder];
        racerData.emojiReference[emojiID] = emoji;
        // The racer may have sent a different emoji in the meantime.
        if (racerData.emojiID == emojiID) StartEmoji(joinOrder, racerData);
    };
    AddressableManager::instance->InstantiateAsyncGO(this, "Emoji_" + std::to_string(data.emojiID), onLoaded, emojiSpawnPos);
}

void EmojiTaunt::StartEmoji(int joinOrder, EmojiData& data) {
    // Loading takes time, so the car may be gone by now.
    if (!data.playerPos) return;
    data.hasTauntedEmoji = true;
    data.timer = 0;
    data.yOffset = 0;
    data.offsetFactor = riseSpeed;

    EmojiReference& emoji = *data.emojiReference[data.emojiID];
    constexpr float ownEmojiAlpha = 0.8f; // the local player's emoji covers the road, so it is slightly transparent
    emoji.SetEmojiTransparency(IsLocalPlayer(joinOrder) ? ownEmojiAlpha : 1);
    emoji.transform.SetLocalScale({});
    // Sets the position and calculates emojiScale, the target of the tween below. The scale itself
    // stays at zero because HideEmoji has cleared canUpdateScale.
    UpdateEmojiInScreenSpace(joinOrder, data);
    data.isEmojiActive = InBound(data.playerPos->transform.Position());
    emoji.object.SetActive(data.isEmojiActive);
    if (data.isEmojiActive) {
        // From now on the scale follows the distance to the car. Allowing this earlier would
        // overwrite the tween in every frame.
        const auto onGrown = WhileAlive(this, [this, joinOrder] { emojiDataDict[joinOrder].canUpdateScale = true; });
        data.growth = TweenScale(emoji.transform, data.emojiScale, growthDuration).Then(onGrown);
    }

    AudioManager* audio = AudioManager::Instance();
    if (!audio) return;
    const SoundType sound = SoundType(int(SoundType::Emoji0) + data.emojiID);
    if (SoundEffect* effect = audio->ambientGrp.GetSoundEffectFor(sound, *data.playerPos)) effect->Play();
}

// ---- moving the emojis ----

void EmojiTaunt::UpdateCheckPointTransform(SceneObject* current, SceneObject* previous) {
    currentCheckPointTransform = current;
    previousCheckPointTransform = previous;
}

void EmojiTaunt::LateFrame() {
    // HideEmoji resets an entry but doesn't erase it, so it may be called during this loop.
    for (auto& [joinOrder, data] : emojiDataDict)
        if (data.hasTauntedEmoji) UpdateEmojiPos(joinOrder, data);
}

void EmojiTaunt::UpdateEmojiPos(int joinOrder, EmojiData& data) {
    if (!data.playerPos) {
        HideEmoji(data);
        return;
    }
    constexpr float displayTime = 3; // seconds before the emoji starts to shrink
    const bool isInView = InBound(data.playerPos->transform.Position());
    // Read before the timer advances, so ResetData runs once per emoji. For example, a step from
    // 2.99 to 3.01 s starts the shrinking, and in the next frame isShrinking is already true.
    const bool isShrinking = data.timer > displayTime;
    if (isInView) UpdateEmojiInScreenSpace(joinOrder, data);

    const bool hasVisibilityChanged = isInView != data.isEmojiActive;
    // An emoji that leaves or enters the view while it shrinks is ended at once, rather than shown
    // again for a fraction of a second.
    if (hasVisibilityChanged && isShrinking) {
        HideEmoji(data);
        return;
    }
    if (hasVisibilityChanged) {
        // An emoji that comes into view skips the growth and takes its full scale directly. The
        // timer also runs while it is hidden, so the display time isn't extended.
        data.growth.Stop();
        data.isEmojiActive = isInView;
        data.canUpdateScale = isInView;
        data.emojiReference[data.emojiID]->object.SetActive(isInView);
    }

    data.timer += Time::RealDelta();
    if (!isShrinking && data.timer > displayTime) ResetData(joinOrder, data);
}

void EmojiTaunt::UpdateEmojiInScreenSpace(int joinOrder, EmojiData& data) {
    const Camera* camera = CameraControls::instance ? CameraControls::instance->cam.Get() : nullptr;
    const UiRect* floatingArea = emojiSpawnPos ? UiRect::On(*emojiSpawnPos) : nullptr;
    if (!camera || !floatingArea) return;
    const Vector3 carPosition = data.playerPos->transform.Position();
    const float depth = DepthFromCamera(carPosition);
    Vector2 pixel;
    if (IsLocalPlayer(joinOrder)) {
        constexpr float startHeight = 600, maxHeight = 710; // canvas units above the lower edge of the screen
        data.emojiScale = 0.7f;
        // The emoji starts at 600 and rises to 710 in about 0.18 s. When ResetData reverses the
        // direction it sinks again, but each step starts from at least 600, so it stays near that
        // height while it shrinks.
        const float currentHeight = std::max(data.yOffset, startHeight);
        data.yOffset = Clamp(currentHeight + data.offsetFactor * Time::RealDelta(), 0.0f, maxHeight);
        pixel = {float(Window::Width()) * 0.5f, data.yOffset / screenHeight * float(Window::Height())};
    } else {
        const bool isSpectating = ScreensManager::instance && ScreensManager::instance->currentScreen == ScreenName::WaitingForResult;
        const float heightAboveCar = isSpectating ? 2.25f : Clamp(depth / 10, 3.5f, 5.5f); // metres
        // At a depth of 9 m or less the scale is 0.7, at 15 m it is 0.5, and from 24 m on it stays
        // at 0.2.
        data.emojiScale = Clamp(1 - depth / 30, 0.2f, 0.7f);                               // smaller if the car is farther away
        const Vector3 screenPoint = camera->WorldToScreen(carPosition + Vector3{0, heightAboveCar, 0});
        pixel = {screenPoint.x, screenPoint.y};
    }
    const Vector2 position = floatingArea->ToLocalPoint(pixel);
    Transform& emoji = data.emojiReference[data.emojiID]->transform;
    emoji.SetLocalPosition({position.x, position.y, 0});
    // While the emoji grows or shrinks, the flag is false and the tween alone controls the scale.
    if (data.canUpdateScale) emoji.SetLocalScale({data.emojiScale, data.emojiScale, 1});
}

float EmojiTaunt::DepthFromCamera(Vector3 position) const {
    const Camera* camera = CameraControls::instance ? CameraControls::instance->cam.Get() : nullptr;
    // Without a camera the depth is 0, which InBound treats as out of view.
    return camera ? camera->transform.ToLocalPoint(position).z : 0;
}

// Emojis far from the road between the two checkpoints are hidden, because their cars are probably behind buildings.
bool EmojiTaunt::InBound(Vector3 position) const {
    constexpr float minDepth = 2, maxDepth = 100; // metres in front of the camera
    const float depth = DepthFromCamera(position);
    if (depth <= minDepth || depth >= maxDepth) return false;
    // Until both checkpoints are known, only the depth decides.
    if (!currentCheckPointTransform || !previousCheckPointTransform) return true;

    // Calculate the distance from the straight line through the checkpoints, as seen from above.
    constexpr float maxDistanceFromRoad = 30; // metres
    const Vector3 checkPoint = currentCheckPointTransform->transform.Position();
    const Vector3 road = previousCheckPointTransform->transform.Position() - checkPoint;
    const Vector3 offset = position - checkPoint;
    const float roadLength = Vector2{road.x, road.z}.Length();
    if (roadLength == 0) return true;
    // The cross product divided by the road's length is the distance from the line. With road (0,
    // 100) and offset (20, 50) in x and z, it is 2000 / 100 = 20 m, so the emoji is shown; at
    // exactly 30 m it is hidden. The line has no ends, so cars beyond a checkpoint can still pass.
    return std::abs(road.x * offset.z - road.z * offset.x) / roadLength < maxDistanceFromRoad;
}

// ---- hiding the emojis ----

void EmojiTaunt::ResetData(int joinOrder, EmojiData& data) {
    // Cleared before the tween starts; otherwise UpdateEmojiInScreenSpace would restore the full
    // scale in every frame.
    data.canUpdateScale = false;
    data.offsetFactor = -riseSpeed;
    data.growth.Stop();
    const auto onShrunk = WhileAlive(this, [this, joinOrder] { HideEmoji(emojiDataDict[joinOrder]); });
    data.growth = TweenScale(data.emojiReference[data.emojiID]->transform, 0, growthDuration).Then(onShrunk);
}

void EmojiTaunt::HideEmoji(EmojiData& data) {
    data.growth.Stop();
    data.hasTauntedEmoji = false;
    data.isEmojiActive = false;
    data.canUpdateScale = false;
    // Uses find because the emoji may not be loaded yet. The [] operator would insert an empty
    // entry, and SpawnEmoji would then take the emoji for loaded.
    const auto emoji = data.emojiReference.find(data.emojiID);
    if (emoji != data.emojiReference.end() && emoji->second) emoji->second->object.SetActive(false);
}

void EmojiTaunt::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("joystick", joystick)("emojiSpawnPos", emojiSpawnPos);
}

} // namespace zento
