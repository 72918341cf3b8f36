#pragma once
#include "game/core/content/BuiltIn.h"

#include <algorithm>

namespace zento {

struct RaceTrack {
    std::string name; // shown to the player
    std::string map;  // "CITY" or "DESERT"
    int number = 0;   // number within the map; the first track has the number 1
    void Describe(engine::Fields& fields) { fields("name", name)("map", map)("number", number); }
};

// All tracks of the game. The tracks of the city come first, followed by those of the desert. The content builder generates this list.
struct TrackList : engine::DataAsset<TrackList> {
    std::vector<RaceTrack> tracks;
    void Describe(engine::Fields& fields) { fields("tracks", tracks); }

    static const TrackList& Get() {
        static const TrackList emptyList;
        static std::shared_ptr<const TrackList> loadedList;
        if (!loadedList) loadedList = LoadBuiltIn<TrackList>("Tracks");
        return loadedList ? *loadedList : emptyList;
    }
    int CountOf(std::string_view map) const { return int(std::ranges::count(tracks, map, &RaceTrack::map)); }
};

} // namespace zento
