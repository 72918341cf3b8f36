/*
 * Turns the knob position of a held stick into an emoji index, which is kept in
 * GameManager::emojiTauntIndex and so outlasts the stick. A press restores the last index and
 * opens the ring, a drag looks the knob up in a table of rectangles, and a release closes the ring
 * and passes the index to the server connection and the players' controller. The base class
 * handles the pointer itself, and IsHeldBy filters out events of other pointers.
 */
#include "game/social/Joystick.h"

#include "engine/ui/Picture.h"
#include "game/core/GameManager.h"
#include "game/core/ui/LayoutParts.h"
#include "game/multiplayer/MultiplayerPlayersController.h"
#include "game/multiplayer/MySocketManager.h"

#include <algorithm>

namespace zento {

static const RegisterComponent<Joystick> joystick("Joystick");

constexpr size_t emojiCount = 8;

// A rectangle of knob positions that selects an emoji. Positions near the centre are ignored before the rectangles are checked.
struct Sector {
    float left, right, bottom, top; // canvas units from the centre of the stick
    float highlighterAngle;         // degrees
};
// The place in this table is the emoji's index. The first match wins, so x = 0 above the centre
// gives 0 and not 7. A knob at (10, -40) lies in the third rectangle: index 2, angle -89.5.
constexpr std::array<Sector, emojiCount> sectors{{{0, 8, 0, 127, 0},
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
    // Start with the emoji that the player selected last, possibly in an earlier race.
    emojiIndex = GameManager::instance->emojiTauntIndex;
    previousEmojiIndex = emojiIndex;
    // The stored index is used without a range check here, so emojiTauntIndex must stay between 0
    // and 7.
    highlighterAngle = sectors[size_t(emojiIndex)].highlighterAngle;
    SetIconGlow(emojiIndex, true);
    RotateHighlighter(highlighterAngle);
    // The press itself may already have moved the knob far enough to select another emoji.
    EmojiSelection();
    SetRingVisible(true);
}

void Joystick::OnDrag(PointerEvent& event) {
    OnScreenStick::OnDrag(event);
    if (IsHeldBy(event.id)) EmojiSelection();
}

void Joystick::OnPointerUp(PointerEvent& event) {
    // Read before the base class handles the release, because the pointer may no longer count as
    // the holder afterwards.
    const bool wasHeld = IsHeldBy(event.id);
    OnScreenStick::OnPointerUp(event);
    if (!wasHeld) return;
    previousEmojiIndex = GameManager::instance->emojiTauntIndex;
    SetIconGlow(previousEmojiIndex, false);
    SetRingVisible(false);
    EmojiSelected();
}

// A stick that is switched off while held may get no release event, so the ring is closed here. No
// emoji is sent in this case.
void Joystick::Deactivated() {
    OnScreenStick::Deactivated();
    SetRingVisible(false);
}

void Joystick::SetRingVisible(bool isVisible) {
    constexpr float releasedAlpha = 0.6f;
    SetActive(group, isVisible);
    SetActive(highlight, isVisible);
    if (sliderBackground) sliderBackground->SetAlpha(isVisible ? 1 : releasedAlpha);

    constexpr size_t pressedKnob = 1;
    for (size_t i = 0; i < slider.size(); ++i) {
        const bool isPressedKnob = i == pressedKnob;
        // Shows one of the two knob pictures: entry 1 while the ring is visible, entry 0
        // otherwise.
        SetActive(slider[i], isPressedKnob == isVisible);
    }
}

void Joystick::EmojiSelection() {
    constexpr float minDeflection = 0.9f; // share of the stick's radius
    const Vector3 knobPosition = knob->transform.LocalPosition();
    // With a radius of 100, a knob less than 90 units from the centre leaves the selection as it
    // was.
    if (Vector2{knobPosition.x, knobPosition.y}.Length() < minDeflection * radius) return;

    previousEmojiIndex = GameManager::instance->emojiTauntIndex;
    const auto containsKnob = [knobPosition](const Sector& sector) {
        const bool isInWidth = knobPosition.x >= sector.left && knobPosition.x <= sector.right;
        const bool isInHeight = knobPosition.y >= sector.bottom && knobPosition.y <= sector.top;
        return isInWidth && isInHeight;
    };
    const auto selectedSector = std::ranges::find_if(sectors, containsKnob);
    // Without a match, such as x = 8.05 between two rectangles, the old index and angle stay in
    // use.
    if (selectedSector != sectors.end()) {
        emojiIndex = int(selectedSector - sectors.begin());
        highlighterAngle = selectedSector->highlighterAngle;
    }
    GameManager::instance->emojiTauntIndex = emojiIndex;
    RotateHighlighter(highlighterAngle);
    // The old icon is switched off before the new one is switched on, so an unchanged index still
    // ends up glowing.
    EnableEmojiGlow(emojiIndex, previousEmojiIndex);
}

void Joystick::EmojiSelected() {
    if (MySocketManager* server = MySocketManager::instance) server->EmitEmojiData(GameManager::instance->emojiTauntIndex);
    if (MultiplayerPlayersController* players = MultiplayerPlayersController::instance) players->EnableEmojiForPlayer();
}

void Joystick::RotateHighlighter(float angle) {
    if (highlight) highlight->transform.SetLocalEuler({0, 0, angle});
}

void Joystick::EnableEmojiGlow(int newIndex, int previousIndex) {
    SetIconGlow(previousIndex, false);
    SetIconGlow(newIndex, true);
}

void Joystick::SetIconGlow(int index, bool isGlowing) {
    const bool isValidIndex = index >= 0 && size_t(index) < emojiCount;
    const bool hasAllIcons = emojiIcons.size() >= 2 * emojiCount;
    if (!isValidIndex || !hasAllIcons) return;
    // The two icons of an emoji are eight entries apart: for index 3, entry 3 is hidden and entry
    // 11 shown when it glows.
    SetActive(emojiIcons[size_t(index)], !isGlowing);
    SetActive(emojiIcons[size_t(index) + emojiCount], isGlowing);
}

void Joystick::Describe(Fields& fields) {
    OnScreenStick::Describe(fields);
    fields("group", group)("highlight", highlight)("slider", slider)("sliderBackground", sliderBackground)("emojiIcons", emojiIcons);
}

} // namespace zento
