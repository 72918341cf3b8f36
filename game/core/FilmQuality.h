#pragma once

namespace zento {

// Switches to the best picture quality for the intro and the finish of a race: full resolution, and shadows up to a larger distance.
// Pass false to return to the quality of the player's settings.
void SetCinematicQuality(bool isCinematic);

} // namespace zento
