#pragma once
#include "engine/data/Fields.h"

#include <string>

namespace zento {

// How to join a race on the race server.
struct MultiplayerRaceDetails {
    int event_id = 0;
    std::string m_url, name_space;
    int mode = 0; // the server's: GameMode + 1, and 5 for elimination
    std::string title;
    void Describe(engine::Fields& fields) { fields("event_id", event_id)("m_url", m_url)("name_space", name_space)("mode", mode)("title", title); }
};

} // namespace zento
