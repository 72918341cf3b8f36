#pragma once

namespace zento {

// Ends all that belongs to the account that has played and outlives a scene; what the scene holds ends with that. The
// records on the device stay for who is still logged in.
void EndAccount(bool isLoggedOut);

} // namespace zento
