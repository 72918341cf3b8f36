#pragma once
#include "game/core/content/BuiltIn.h"

#include <algorithm>

namespace zento {

struct RaceTrack {
    std::string name; // as players read it
    std::string map;  // "CITY" or "DESERT"
    int number = 0;   // among those of its map, from 1
    void Describe(engine::Fields& fields) { fields("name", name)("map", map)("number", number); }
};

// What can be raced on, those of the city first. The builder writes it from the tracks' sources.
struct TrackList : engine::DataAsset<TrackList> {
    std::vector<RaceTrack> tracks;
    void Describe(engine::Fields& fields) { fields("tracks", tracks); }

    static const TrackList& Get() {
        static const TrackList none;
        static std::shared_ptr<const TrackList> list;
        if (!list) list = LoadBuiltIn<TrackList>("Tracks");
        return list ? *list : none;
    }
    int CountOf(std::string_view map) const { return int(std::ranges::count(tracks, map, &RaceTrack::map)); }
};

} // namespace zento
