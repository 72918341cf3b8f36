/*
 * Shows a short praise text that makes a single turn beside the car. An event with a stunt number
 * picks a random line and sets the angle to 0. Each later frame advances the angle, and the
 * rotation, the opacity and the closing sound follow from it. currentType also works as the
 * switch: while it is 0, the frame update does nothing, and Hide brings everything back to that
 * state.
 */
#include "game/race/hud/InGameCommentry.h"

#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/audio/AudioManager.h"
#include "game/vehicle/camera/CameraControls.h"

namespace zento {

static const RegisterComponent<InGameCommentry> inGameCommentry("InGameCommentry");

void InGameCommentry::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("commentaryText", commentaryText)("shadowText", shadowText)("bg", bg);
    fields("fastRotationSpeed", fastRotationSpeed)("slowRotationSpeed", slowRotationSpeed);
}

void InGameCommentry::Created() {
    commentaryType.Add(this, &InGameCommentry::ShowCommentary);
    Hide();
}

// After the finish, the camera shows the car from all sides. The text would then stick out of the car.
static bool HasFinished() {
    const GameStatus status = GameManager::_gameStatus;
    return status == GameStatus::Result || status == GameStatus::WaitingForResult;
}

// An event that arrives during a turn replaces the text and starts the turn again from 0.
void InGameCommentry::ShowCommentary(int type) {
    if (HasFinished()) return;
    const GameDataManager* data = GameDataManager::instance;
    const auto texts = data ? data->commentryTexts : nullptr;
    if (!texts) return;
    // The order has to match the stunt numbers of the event, because type - 1 is the index. A new
    // stunt needs an entry here and a larger upper limit in the range check below.
    const std::vector<std::string>* linesByType[] = {&texts->drift, &texts->airborne, &texts->high_speed, &texts->near_miss, &texts->near_miss_police};
    const bool isKnownType = type >= 1 && type <= 5;
    const std::vector<std::string>* lines = isKnownType ? linesByType[type - 1] : nullptr;
    // An unknown number or an empty list also ends a text that is still turning from an earlier
    // stunt.
    if (!lines || lines->empty()) {
        Hide();
        return;
    }
    currentType = type;
    angle = 0;
    outSoundPlayed = false;
    // Picked once for both texts, so that the shadow shows the same line as the text in front of
    // it.
    const int lineIndex = Random::Range(0, int(lines->size()));
    for (WorldText* text : {commentaryText.Get(), shadowText.Get()})
        if (text) text->SetText((*lines)[size_t(lineIndex)]);
    UpdateOpacity();
    if (AudioManager* audio = AudioManager::Instance()) audio->ambientGrp.PlaySFX(SoundType::CommentryIn, true);
}

// Returns true if the camera looks in the opposite direction to the car, for example while the player looks back.
bool InGameCommentry::IsSeenFromFront() const {
    const CameraControls* camera = CameraControls::instance;
    const SceneObject* car = object.Parent();
    return camera && car && Dot(camera->transform.Forward(), car->transform.Forward()) < 0;
}

void InGameCommentry::LateFrame() {
    constexpr float outSoundAngle = 185, endAngle = 310; // degrees
    if (currentType == 0) return;
    if (HasFinished()) {
        Hide();
        return;
    }
    // The turn comes first, because the rotation, the sound and the opacity below all use the new
    // angle.
    Turn(Time::Delta());
    const float angleForLookingBack = IsSeenFromFront() ? 180 : 0; // keeps the text readable for a player who looks back
    // The half turn for looking back is added to the rotation only. `angle` stays as it is, so the
    // sound and the opacity keep their timing.
    transform.SetLocalEuler({0, angle + angleForLookingBack, 0});
    if (angle >= outSoundAngle && !outSoundPlayed) {
        outSoundPlayed = true;
        if (AudioManager* audio = AudioManager::Instance()) audio->ambientGrp.PlaySFX(SoundType::CommentryOut, true);
    }
    UpdateOpacity();
    if (angle > endAngle) Hide();
}

// Turns the text fast, slowly while it can be read, and then fast again. A long frame can include several of these phases.
void InGameCommentry::Turn(float seconds) {
    float secondsLeft = seconds;
    const struct { float endAngle, speed; } phases[] = {{170, fastRotationSpeed}, {190, slowRotationSpeed}, {360, fastRotationSpeed}};
    for (const auto& phase : phases) {
        // Is 0 for a phase that is already over, so that phase uses up no time.
        const float degreesLeft = std::max(phase.endAngle - angle, 0.0f);
        const float degrees = Clamp(phase.speed * secondsLeft, 0.0f, degreesLeft);
        angle += degrees;
        // The check avoids a division by zero. A phase without speed uses no time, and the next
        // one goes on from the same angle.
        if (phase.speed > 0) secondsLeft -= degrees / phase.speed;
    }
}

void InGameCommentry::UpdateOpacity() {
    constexpr float firstVisibleAngle = 60, halfTurn = 180, lastVisibleAngle = 300; // degrees
    const bool isTurnedAway = angle <= firstVisibleAngle || angle >= lastVisibleAngle;
    // The opacity is 1 at 180 degrees and 0.5 at 90 or 270. Just after 60 degrees it starts at
    // about a third instead of growing from 0.
    const float opacity = isTurnedAway ? 0 : Clamp01(1 - std::abs(angle - halfTurn) / halfTurn);
    if (commentaryText) commentaryText->SetColour(Colour::White().WithAlpha(opacity));
    if (shadowText) shadowText->SetColour(Colour::Black().WithAlpha(opacity));
    if (bg) bg->OwnMaterial().SetColour("_BaseColor", Colour::White().WithAlpha(opacity));
}

void InGameCommentry::Hide() {
    currentType = 0;
    angle = 0;
    transform.SetLocalRotation({});
    // Needs the angle of 0 set above, which gives an opacity of 0.
    UpdateOpacity();
    for (WorldText* text : {commentaryText.Get(), shadowText.Get()})
        if (text) text->SetText("");
}

} // namespace zento
