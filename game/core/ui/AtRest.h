#pragma once

namespace zento {

// These functions tell whether the game may interrupt the player, for example with a friend request, a link or the daily reward.
bool IsOnboarding();          // true until a new player has completed the tutorial; until then, message boxes hide their NO button
bool IsRacingOrMatchmaking(); // true during a race and while waiting for opponents, but always false during the onboarding
bool CanInterruptPlayer();    // false, for example, during a race, in a message box, and on screens that show a reward
bool CanOpenScreenNow();      // true if CanInterruptPlayer() is true and no loading overlay is visible
bool IsMainMenuIdle();        // true if CanOpenScreenNow() is true and only the main menu is open

} // namespace zento
