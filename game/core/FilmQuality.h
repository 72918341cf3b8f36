#pragma once

namespace zento {

// Opening and finish are watched: the picture is drawn at its full size then, with shadows that reach further.
void SetCinematicQuality(bool isFilm);

} // namespace zento
