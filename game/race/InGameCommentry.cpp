/*
 * Turns a caption about its upright axis and fades it with the angle. An event with a type number
 * picks a random line and resets the angle; each frame then advances the angle and derives
 * rotation, opacity and the closing sound from it. currentType links the two: 0 stops the work per
 * frame, and hiding puts everything back for the next caption.
 */
#include "game/race/InGameCommentry.h"

#include "game/core/GameDataManager.h"
#include "game/core/audio/AudioManager.h"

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

void InGameCommentry::ShowCommentary(int type) {
    const GameDataManager* data = GameDataManager::instance;
    const auto texts = data ? data->commentryTexts : nullptr;
    if (!texts) return;
    const std::vector<std::string>* lists[] = {&texts->drift, &texts->airborne, &texts->high_speed, &texts->near_miss, &texts->near_miss_police};
    const std::vector<std::string>* lines = type >= 1 && type <= 5 ? lists[type - 1] : nullptr;
    // An unknown type or an empty list also takes away a caption that is still showing.
    if (!lines || lines->empty()) return Hide();
    currentType = type;
    angle = 0;
    outSoundPlayed = false;
    const std::string& line = (*lines)[size_t(Random::Range(0, int(lines->size())))];
    for (WorldText* text : {commentaryText.Get(), shadowText.Get()})
        if (text) text->SetText(line);
    ShowOpacity();
    if (AudioManager* audio = AudioManager::Instance()) audio->ambientGrp.PlaySFX(SoundType::CommentryIn, true);
}

void InGameCommentry::Frame() {
    if (currentType == 0) return;
    // Slow while it can be read, also when a frame would reach beyond that.
    float seconds = Time::Delta();
    // Turns up to `end` and leaves the unused part of the frame to the next call. At 169 degrees,
    // 360 degrees a second and a frame of 0.02 s, one degree takes about 0.003 s, and the
    // remaining 0.017 s run at the slow speed.
    const auto turn = [&](float end, float speed) {
        const float way = Clamp(speed * seconds, 0.0f, std::max(end - angle, 0.0f));
        angle += way;
        if (speed > 0) seconds -= way / speed;
    };
    turn(170, fastRotationSpeed);
    turn(190, slowRotationSpeed);
    turn(360, fastRotationSpeed);
    transform.SetLocalEuler({0, angle, 0});
    if (angle >= 185 && !std::exchange(outSoundPlayed, true))
        if (AudioManager* audio = AudioManager::Instance()) audio->ambientGrp.PlaySFX(SoundType::CommentryOut, true);
    ShowOpacity();
    if (angle > 310) Hide();
}

void InGameCommentry::ShowOpacity() {
    // Full at 180 degrees and about 0.94 at 170. Just past 60 it starts at about a third, not at
    // 0.
    opacity = angle <= 60 || angle >= 300 ? 0 : Clamp01(1 - std::abs(angle - 180) / 180);
    if (commentaryText) commentaryText->SetColour(Colour::White().WithAlpha(opacity));
    if (shadowText) shadowText->SetColour(Colour::Black().WithAlpha(opacity));
    if (bg) bg->OwnMaterial().SetColour("_BaseColor", Colour::White().WithAlpha(opacity));
}

void InGameCommentry::Hide() {
    currentType = 0;
    // The angle has to be 0 before ShowOpacity, which derives the opacity from it.
    angle = 0;
    transform.SetLocalRotation({});
    ShowOpacity();
    for (WorldText* text : {commentaryText.Get(), shadowText.Get()})
        if (text) text->SetText("");
}

} // namespace zento
