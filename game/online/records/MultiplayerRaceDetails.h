#pragma once
#include "engine/data/Fields.h"

#include <string>

namespace zento {

// What the game needs to join a race on the race server.
struct MultiplayerRaceDetails {
    int event_id = 0;       // number of the race or tournament
    std::string m_url;      // address of the race server
    std::string name_space; // Socket.IO namespace on that server
    int mode = 0;           // the server's number of the game mode: 5 for elimination; for all other modes, GameMode + 1
    std::string title;
    void Describe(engine::Fields& fields) { fields("event_id", event_id)("m_url", m_url)("name_space", name_space)("mode", mode)("title", title); }
};

} // namespace zento
