#pragma once

namespace zento {

// Opening and finish are watched: the picture is drawn at its full size then, with shadows that reach further.
void ShowAsFilm(bool isFilm);

} // namespace zento
