#pragma once

namespace zento {

// Resets everything that managers remember about the current account when the game restarts without being closed. If `isLoggedOut` is false,
// the same player continues, and the login and other saved data stay on the device.
void EndAccountSession(bool isLoggedOut);

} // namespace zento
