#pragma once

namespace zento {

// While a race is loaded: its map's pictures are unpacked then, and showing them takes no time.
void PrepareMapPictures();

} // namespace zento
