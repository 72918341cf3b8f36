#pragma once

namespace zento {

// The names of the messages between the client and the race server. "Sent" means that the client sends the message, "received" that the
// server does. The overview in MySocketManager.h shows their order in a race.
struct RaceServerEvents {
    using Name = const char*;

    // ---- raised by `Socket` when the state of the connection changes ----
    static constexpr Name SOCKET_CONNECT = "connect";                // connected, for the first time or again
    static constexpr Name SOCKET_CONNECTING = "connecting";          // first attempt to connect
    static constexpr Name SOCKET_RECONNECTED = "reconnect";          // connected again; follows "connect"
    static constexpr Name SOCKET_RECONNECTING = "reconnecting";      // attempt to connect again
    static constexpr Name SOCKET_DISCONNECTED = "disconnect";        // connection lost
    static constexpr Name SOCKET_CONNECTION_ERROR = "connect_error"; // an attempt has failed

    // ---- before the race ----
    static constexpr Name EVENT_LATENCY = "lt";                          // sent: a ping
    static constexpr Name EVENT_GET_REGISTER = "gr";                     // sent: the average ping, and a request to join the race
    static constexpr Name EVENT_REGISTER = "rg";                         // received: the player is in a room
    static constexpr Name EVENT_MATCHING = "mt";                         // received: the players in the room
    static constexpr Name EVENT_PRIVATE_RACE_ROOM_DETAILS = "pr";        // received: the ID of the private room that the player has created
    static constexpr Name EVENT_PRIVATE_RACE_HOST_DETAILS = "hst_chned"; // received: the private room has a new host
    static constexpr Name EVENT_ROOM_EXPIRED = "re";                     // received: the private room can't be joined
    static constexpr Name EVENT_ERROR = "error";                         // received: the player can't race, with the reason
    static constexpr Name EVENT_MATCHFOUND = "mf";                       // received: a match was found; sent: the client confirms it
    static constexpr Name EVENT_SPAWN = "sp";                            // received: a racer and their car
    static constexpr Name EVENT_TRACK_DOWNLOADING = "td";                // sent: how much of the track is downloaded, in %
    static constexpr Name EVENT_CARSLOADED = "cl";                       // sent: track and cars are loaded
    static constexpr Name EVENT_SHOW_INTRO = "si";                       // received: all racers are ready, so the intro begins
    static constexpr Name EVENT_INTRO_COMPLETE = "ic";                   // sent: the countdown is over and the car may drive
    static constexpr Name EVENT_START_RACE = "sr";                       // received: the race is already running; contains its state

    // ---- during the race ----
    static constexpr Name EVENT_UPDATEPOSITION = "up";              // sent and received: the position of a car
    static constexpr Name EVENT_UPDATEPOSITION_ELIMINATION = "upe"; // replaces "up" in an elimination race; received with the distances of all cars
    static constexpr Name EVENT_OPPONENT_STARTED_RACE = "osr";      // received: an opponent's countdown is over
    static constexpr Name EVENT_POWERUP = "pu";                     // sent and received: a racer has collected a power-up
    static constexpr Name EVENT_ABILITY_USAGE = "au";               // sent: the player has used an ability
    static constexpr Name EVENT_POLICETARGET = "pt";                // sent and received: a police car chases a racer
    static constexpr Name EVENT_I_CAR_FX = "i_car_fx";              // sent and received: a car's invisibility, road flames or nitrous
    static constexpr Name EVENT_EMOJI = "emoji";                    // sent and received: a racer shows an emoji
    static constexpr Name EVENT_WEAPON_EMIT = "weapon_emit";        // sent: the player has fired
    static constexpr Name EVENT_WEAPON_FIRED = "weapon_fired";      // received: an opponent has fired
    static constexpr Name EVENT_WEAPON_IMPACT = "weapon_impact";    // sent: the player has hit an opponent; received: a car's new health
    static constexpr Name EVENT_RESPAWN = "respawn";                // received: a destroyed car gets a shield and then its health back
    static constexpr Name EVENT_EXTRASCORE = "es";                  // sent: scores, track point and damage of the player's car
    static constexpr Name EVENT_MISSIONS_SYNC = "ms";               // sent: progress of the missions
    static constexpr Name EVENT_ACHIEVEMENTS = "ach";               // sent: measured values for achievements, at the end of the race
    static constexpr Name EVENT_TRAFFIC_DATA = "tfd";               // received: a request for the positions of the traffic
    static constexpr Name EVENT_LAPCOMPLETION = "lc";               // sent: the player has completed a lap
    static constexpr Name EVENT_START_ELIMINATION_TIMER = "set";    // received: when the next racer is eliminated
    static constexpr Name EVENT_RACE_TIME_REDUCTION = "rtr";        // received: less time is left, because a player has finished
    static constexpr Name EVENT_GENERAL_MESSAGE = "gm";             // sent: any text
    static constexpr Name EVENT_CLOSED_CONNECTION = "cc";           // received: the server ends the race for the player, with the reason

    // ---- the end of the race ----
    static constexpr Name EVENT_RACE_COMPLETED = "rc";             // sent: the player has finished; received: an opponent has finished
    static constexpr Name EVENT_ELIMINATION_RACE_COMPLETE = "erc"; // received: the player is eliminated, or has won the elimination race
    static constexpr Name EVENT_RACECOMPLETED_PLAYERS = "rcp";     // received: the player returns to a race that they had finished
    static constexpr Name EVENT_RACE_TIMEOUT = "rt";               // sent: the race clock has run out before the player's finish
    static constexpr Name EVENT_FINAL_RESULT = "fr";               // received: the result
    static constexpr Name EVENT_NO_RESULT = "nr";                  // received: there will be no result, with the reason
    static constexpr Name EVENT_QUIT_RACE = "qt";                  // sent: the player leaves without waiting for the result

    // ---- lost connections ----
    static constexpr Name EVENT_USER_RECONNECT = "ur";        // sent: the client is back, with its `MultiplayerScreenStatus`
    static constexpr Name EVENT_OPPONENT_DISCONNECTED = "od"; // received: an opponent has lost the connection or left
    static constexpr Name EVENT_OPPONENT_RECONNECTED = "or";  // received: an opponent is back
    static constexpr Name EVENT_SPAWN_RECONNECT = "srt";      // received: everything that is needed to load a race again

    // ---- exchanged with the friends server; its other messages are named where they are used ----
    static constexpr Name EVENT_PRIVATE_RACE_INVITE_REJECT = "invite_reject"; // sent: the player declines an invitation
};

} // namespace zento
