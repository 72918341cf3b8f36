#pragma once
#include <string>

namespace engine {

// Plays the game by a script, as a player would, and checks what the game shows. `./play --script FILE` starts it.
//
// Each line of a script is a command; lines that start with # are comments. If a command fails, a screenshot is saved, the script goes on, and
// the program's exit code is 1 at the end.
//
// Waiting and checking:
//     wait Menu/Play 20          waits until the object is active, for up to 20 seconds (10 if no time is given)
//     sleep 1.5                  waits for 1.5 seconds
//     expect Title Start*        waits until the object shows this text; * stands for any characters
//     log Race started           waits until a line of the log contains this text; lines from before the last click, drag, pinch, text, key or
//                                call don't count
//
// Input:
//     click Menu/Play            taps the middle of the object
//     hold Buttons/Brake down    puts a finger on the object and leaves it there; "up" lifts it
//     drag 0.3 0.5 0.7 0.5 1     moves a finger from (0.3, 0.5) to (0.7, 0.5) in 1 second; the window's lower left corner is (0, 0), the upper
//                                right corner is (1, 1)
//     pinch 0.6 0.2 1            moves two fingers towards each other in 1 second; the distance between them shrinks from 60 % to 20 % of the
//                                window's width
//     wheel -2                   turns the mouse wheel by 2 notches towards the player; positive numbers turn it away from the player
//     type Login/Name Ada        replaces the text of an input field
//     key space tap              presses and releases a key; "down" only presses it, "up" only releases it
//
// Changing the game:
//     set Game/Race laps 1       sets a described field of one of the object's components
//     call MainMenu Test 3       calls an operation of one of the object's components, as a button would; the argument is optional
//     add GameManager KeyDriver  adds a component to the object, which must already be active
//     put Car Pad 30 20          moves a car or another rigid body to 30 m in front of the object "Pad"; it then drives towards "Pad" at 20 m/s
//     fast on                    runs the game as fast as possible; each frame lasts 20 ms of game time, and is only drawn if a screenshot needs
//                                it; "off" ends this
//     post /admin/fault times=3  sends a request with these fields to the backend, see backend/admin.mjs; requests at the top of the script are
//                                sent before the game's first frame
//     quit                       ends the game; it also ends after the last line
//
// Output:
//     screenshot menu            saves a screenshot as menu.png in the output folder
//     film tap                   saves each frame from now on as tap-0.png, tap-1.png and so on; "off" ends this. While `fast` is on, the pictures
//                                are 20 ms apart
//     state menu                 saves the active objects and their texts as menu.json in the output folder
//
// Sound, if the game runs with --record-sound:
//     listen                     starts to measure how loud the sound is
//     heard CarEngine 0.9 -40    checks that the mixer group "CarEngine" reached -40 dB for 90 % of the time since `listen`, and that the whole
//                                output was never so loud that it is distorted; the group "all" is the whole output
//
// Objects are named by the last parts of their path, see PlayDriverObjects.h. A name that contains blanks needs "quotes". If an object isn't
// active yet, or can't be touched yet, most commands wait for it.
class PlayDriver {
public:
    // Reads the script, and starts to play it in the next frame. If the script can't be read, logs an error and returns false.
    static bool Start(const std::string& scriptPath, const std::string& outFolder);
    static bool Finish(); // prints how many commands succeeded; returns true if all of them did, or if there is no script

    static bool IsPlaying();          // true while there are commands left
    static float FixedFrameSeconds(); // length of every frame while `fast` is on, in seconds; otherwise 0
    static bool ShouldDrawFrame();    // false for most frames while `fast` is on

    static float objectTimeout; // seconds that a command waits for its object; `wait` and `log` wait for twice as long
    static float hangTimeout;   // if there is no new frame for this many seconds, the process ends
};

} // namespace engine
