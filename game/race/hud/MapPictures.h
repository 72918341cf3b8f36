#pragma once

namespace zento {

// Starts to decode the pictures of the race's map in the background. Call this before the race, so that RaceMiniMap can show them without delay.
void PrepareMapPictures();

} // namespace zento
