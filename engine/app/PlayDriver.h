#pragma once
#include <string>

namespace engine {

// Plays the game by a script, as a player would, and checks what it shows. The game knows nothing of it.
//
//     # the first race
//     wait Menu/Play 20          until it is there, for at most so many seconds (10 unless given)
//     click Menu/Play            touches its middle
//     hold Buttons/Brake down    a finger stays on it until it is "up"
//     type Login/Name Ada        replaces the text of an input field
//     key space tap              or down, or up
//     drag 0.3 0.5 0.7 0.5 1     a finger moves from a place to another, both as shares of the window, within a second
//     pinch 0.6 0.2 1            two fingers, which are so far apart, close in
//     wheel -2                   turns the mouse wheel by notches; towards the player below 0
//     sleep 1.5
//     expect Title Start*        the text a player reads there, with or without quotes; * stands for anything
//     log Race started           a line of the log that holds this, since the last click, text or key
//     screenshot menu            OUT/menu.png
//     state menu                 OUT/menu.json: the active objects and their texts
//     set Game/Race laps 1       a described field of one of the object's components
//     call MainMenu Test         an operation of one of its components, as a button would; an argument may follow
//     add GameManager KeyDriver  gives the object another component
//     listen                     begins to measure what --record-sound takes down
//     heard CarEngine 0.9 -40    this mixer group, or "all", had so many dB or more for this share of the time since
//                                then, and nothing was too loud for the device
//     put Car Pad 30 20          moves the body that this is part of to 30 m before an object, on the side to which that
//                                looks, on its way there at 20 m/s
//     fast on                    frames of a fixed length, one after the other and unseen but for screenshots; or off
//     post /admin/fault path=/content/ bytesPerSecond=400000    asks the backend, see backend/admin.mjs; at the
//                                script's head, before the game begins
//     quit
//
// Objects are named by the end of their path, see PlayDriverObjects.h; a name with blanks stands in "quotes".
// Commands that need an object wait a little for it.
class PlayDriver {
public:
    // False, with an error in the log, when the script cannot be read. It begins with the next frame, and quits at its end.
    static bool Start(const std::string& scriptPath, const std::string& outFolder);
    static bool IsPlaying();       // there are commands left
    static float FrameLength();    // seconds, while the script runs fast; then only what it takes is drawn. Otherwise 0
    static bool ShouldDrawFrame(); // this frame is to be drawn
    // Prints the last line. True when every command succeeded, or when there was no script.
    static bool Finish();

    static float objectTimeout; // seconds that a command waits for its object to be ready, or twice that if waiting is its purpose
    static float hangTimeout;   // seconds without a frame; then the process ends
};

} // namespace engine
