#include "game/social/Joystick.h"

#include "engine/ui/Picture.h"
#include "game/core/GameManager.h"
#include "game/core/ui/LayoutParts.h"
#include "game/multiplayer/MultiplayerPlayersController.h"
#include "game/multiplayer/MySocketManager.h"

#include <algorithm>

namespace zento {

static const RegisterComponent<Joystick> joystick("Joystick");

constexpr size_t emojis = 8;

// Where the knob is for each emoji: eight parts of the ring, as far as it goes.
struct Sector {
    float left, right, bottom, top; // in its own units
    float angle;                    // of the highlighter
};
constexpr std::array<Sector, emojis> sectors{{{0, 8, 0, 127, 0},
                                              {8.15f, 11.49f, 0, 90, -44.5f},
                                              {8.15f, 11.5f, -90, 0, -89.5f},
                                              {0, 8.1f, -127, 0, -134.5f},
                                              {-8, 0, -128, 0, -180.5f},
                                              {-11.49f, -8.15f, -90, 0, -225.5f},
                                              {-11.5f, -8.15f, 0, 90, -270.5f},
                                              {-8.1f, 0, 0, 127, -315}}};

void Joystick::OnPointerDown(PointerEvent& event) {
    OnScreenStick::OnPointerDown(event);
    if (!IsHeldBy(event.id)) return;
    previousEmojiIndex = emojiIndex = GameManager::instance->emojiTauntIndex; // of an earlier race, maybe
    highlighterAngle = sectors[size_t(emojiIndex)].angle;
    ShowIcon(previousEmojiIndex, true);
    RotateHighlighter(highlighterAngle);
    EmojiSelection();
    ShowRing(true);
}

void Joystick::OnDrag(PointerEvent& event) {
    OnScreenStick::OnDrag(event);
    if (IsHeldBy(event.id)) EmojiSelection();
}

void Joystick::OnPointerUp(PointerEvent& event) {
    const bool wasHeld = IsHeldBy(event.id);
    OnScreenStick::OnPointerUp(event);
    if (!wasHeld) return;
    previousEmojiIndex = GameManager::instance->emojiTauntIndex;
    ShowIcon(previousEmojiIndex, false);
    ShowRing(false);
    EmojiSelected();
}

void Joystick::Deactivated() {
    OnScreenStick::Deactivated();
    ShowRing(false);
}

void Joystick::ShowRing(bool isShown) {
    constexpr float restingAlpha = 0.6f;
    SetActive(group, isShown);
    SetActive(highlight, isShown);
    if (sliderBackground) sliderBackground->SetAlpha(isShown ? 1 : restingAlpha);
    for (size_t i = 0; i < slider.size(); ++i) SetActive(slider[i], isShown == (i == 1));
}

void Joystick::EmojiSelection() {
    constexpr float farEnough = 0.9f; // of the stick's way
    const Vector3 place = knob->transform.LocalPosition();
    if (Vector2{place.x, place.y}.Length() < farEnough * radius) return;
    previousEmojiIndex = GameManager::instance->emojiTauntIndex;
    const auto holds = [&](const Sector& one) { return place.x >= one.left && place.x <= one.right && place.y >= one.bottom && place.y <= one.top; };
    if (const auto chosen = std::ranges::find_if(sectors, holds); chosen != sectors.end()) {
        emojiIndex = int(chosen - sectors.begin());
        highlighterAngle = chosen->angle;
    }
    GameManager::instance->emojiTauntIndex = emojiIndex;
    RotateHighlighter(highlighterAngle);
    EnableEmojiGlow(emojiIndex, previousEmojiIndex);
}

void Joystick::EmojiSelected() {
    if (MySocketManager* server = MySocketManager::instance) server->EmitEmojiData(GameManager::instance->emojiTauntIndex);
    if (MultiplayerPlayersController* players = MultiplayerPlayersController::instance) players->EnableEmojiForPlayer();
}

void Joystick::RotateHighlighter(float angle) {
    if (highlight) highlight->transform.SetLocalEuler({0, 0, angle});
}

void Joystick::EnableEmojiGlow(int newIndex, int previous) {
    ShowIcon(previous, false);
    ShowIcon(newIndex, true);
}

void Joystick::ShowIcon(int index, bool isGlowing) {
    if (index < 0 || emojiIcons.size() < 2 * emojis || size_t(index) >= emojis) return;
    SetActive(emojiIcons[size_t(index)], !isGlowing);
    SetActive(emojiIcons[size_t(index) + emojis], isGlowing);
}

void Joystick::Describe(Fields& fields) {
    OnScreenStick::Describe(fields);
    fields("group", group)("highlight", highlight)("slider", slider)("sliderBackground", sliderBackground)("emojiIcons", emojiIcons);
}

} // namespace zento
