/*
 * Pairs the mission type numbers 0 to 6 with their text names; the static table keeps the returned
 * span valid.
 */
#include "game/race/RaceServices.h"

namespace zento {

std::span<const EnumName> NamesOf(MissionsType) {
    static constexpr EnumName names[] = {{0, "drift"}, {1, "speed"}, {2, "play"}, {3, "obs"}, {4, "pos"}, {5, "near_miss"}, {6, "air_borne"}};
    return names;
}

} // namespace zento
