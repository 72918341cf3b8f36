#pragma once

namespace zento {

// The race camera's picture glares for a moment, as its explosion profile says.
void FlashPicture();

} // namespace zento
