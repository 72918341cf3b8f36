#pragma once

namespace zento {

// The names of the messages between the client, the race server and the friends server.
struct RaceServerEvents {
    using Name = const char*;

    // ---- the connection itself ----
    static constexpr Name SOCKET_CONNECT = "connect", SOCKET_CONNECTING = "connecting", SOCKET_RECONNECTED = "reconnect", SOCKET_RECONNECTING = "reconnecting",
                          SOCKET_DISCONNECTED = "disconnect", SOCKET_CONNECTION_ERROR = "connect_error";

    // ---- before the race ----
    static constexpr Name EVENT_ERROR = "error", EVENT_LATENCY = "lt", EVENT_GET_REGISTER = "gr", EVENT_REGISTER = "rg", EVENT_MATCHING = "mt",
                          EVENT_PRIVATE_RACE_ROOM_DETAILS = "pr", EVENT_PRIVATE_RACE_HOST_DETAILS = "hst_chned", EVENT_ROOM_EXPIRED = "re",
                          EVENT_MATCHFOUND = "mf", EVENT_SPAWN = "sp", EVENT_TRACK_DOWNLOADING = "td", EVENT_CARSLOADED = "cl", EVENT_SHOW_INTRO = "si",
                          EVENT_INTRO_COMPLETE = "ic", EVENT_START_RACE = "sr";

    // ---- during the race ----
    static constexpr Name EVENT_UPDATEPOSITION = "up", EVENT_UPDATEPOSITION_ELIMINATION = "upe", EVENT_OPPONENT_STARTED_RACE = "osr", EVENT_POWERUP = "pu",
                          EVENT_ABILITY_USAGE = "au", EVENT_POLICETARGET = "pt", EVENT_I_CAR_FX = "i_car_fx", EVENT_EMOJI = "emoji",
                          EVENT_WEAPON_EMIT = "weapon_emit", EVENT_WEAPON_FIRED = "weapon_fired", EVENT_WEAPON_IMPACT = "weapon_impact",
                          EVENT_RESPAWN = "respawn", EVENT_EXTRASCORE = "es", EVENT_MISSIONS_SYNC = "ms", EVENT_ACHIEVEMENTS = "ach",
                          EVENT_TRAFFIC_DATA = "tfd", EVENT_LAPCOMPLETION = "lc", EVENT_START_ELIMINATION_TIMER = "set", EVENT_RACE_TIME_REDUCTION = "rtr",
                          EVENT_GENERAL_MESSAGE = "gm", EVENT_CLOSED_CONNECTION = "cc";

    // ---- the end of the race ----
    static constexpr Name EVENT_RACE_COMPLETED = "rc", EVENT_ELIMINATION_RACE_COMPLETE = "erc", EVENT_RACECOMPLETED_PLAYERS = "rcp", EVENT_RACE_TIMEOUT = "rt",
                          EVENT_FINAL_RESULT = "fr", EVENT_NO_RESULT = "nr", EVENT_QUIT_RACE = "qt";

    // ---- lost connections ----
    static constexpr Name EVENT_USER_RECONNECT = "ur", EVENT_OPPONENT_DISCONNECTED = "od", EVENT_OPPONENT_RECONNECTED = "or", EVENT_SPAWN_RECONNECT = "srt";

    // ---- friends ----
    static constexpr Name EVENT_PRIVATE_RACE_INVITE_REJECT = "invite_reject";
};

} // namespace zento
