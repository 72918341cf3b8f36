#pragma once
#include "game/core/RaceState.h"

// game/race contains what happens around the driving: the start, the HUDs, laps and ranks, missions, and the results. The classes take part
// in a race in this order:
//
// - The functions below load the track of a single-player race. For a multiplayer race, game/multiplayer does this.
// - CountdownCamera_Multiplayer shows the start and counts down, also in single-player races.
// - GameHud_Training is the HUD of single-player races, GameHUD_Multiplayer that of multiplayer races. They rank the racers and share their
//   parts: RaceRanking, RaceMiniMap, RaceInstruments and the nitrous widgets.
// - TrackpointsManager follows the local car around the track in each frame. PerfectRacerScript rates its driving. MissionsTrackingScript,
//   AchievementsTrackingScript and StoryObjectiveTracking measure what the player achieves.
// - FinishLine counts the laps and ends the race.
// - TraningModeResultScreen shows the result of a single-player race. In a multiplayer race, the player first sees WaitingForResultScreen and
//   then RaceResultScreen.
//
// StoryModeGraphGenerator is the map in the menus where the player chooses a level of the story.
namespace zento {

// Starts a training or free roam race from the menus. Requests the race from the backend, then calls LoadSinglePlayerRace.
void StartSinglePlayerRace(SinglePlayerMode mode);

// Loads the track of the race that GameManager describes, and places the cars on the grid. Also used to drive the same race again.
void LoadSinglePlayerRace();

} // namespace zento
