#pragma once

namespace zento {

// What comes by itself (a friend's card, a link, the gift of the day) asks here first.
bool IsOnboarding();          // a new player, by the tour, whose boxes have no NO
bool IsRacingOrMatchmaking(); // or about to: news of friends are not announced, and those of the first race wait for the end of the tour
bool CanInterruptPlayer();    // no tour, no race, and nothing that has to be finished first or has just been won
bool CanOpenScreenNow();      // nor does anything load: another screen may open
bool IsMainMenuIdle();        // and the main menu is all that is open

} // namespace zento
