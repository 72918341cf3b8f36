#pragma once
#include "engine/time/Routine.h"
#include "engine/time/Tween.h"
#include "game/Game.h"
#include "game/vehicle/camera/CameraControls.h"

#include <map>

namespace zento {

// An emoji that floats on the screen.
class EmojiReference : public Component {
public:
    void SetEmojiTransparency(float alphaVal);
    void Describe(Fields& fields) override;

private:
    Ref<Picture> emojiCircle;
};

// Shows the emojis that racers send to each other during a multiplayer race. An emoji floats above the sender's car for a few seconds. The
// local player's own emoji appears above the centre of the screen instead. The player selects an emoji with the Joystick.
class EmojiTaunt : public Component {
public:
    static constexpr int frameOrder = CameraControls::frameOrder + 1; // runs after the camera has moved, so that the emojis don't lag behind

    void TauntEmojis(int joinOrder, int emojiID); // shows an emoji of a racer
    Routine StartButtonCoolDown();                // hides the joystick for a few seconds
    void TurnOffHandle();                         // hides the joystick for the rest of the race
    // Emojis are only visible near the road between these two consecutive checkpoints. The car that the camera follows is there.
    void UpdateCheckPointTransform(SceneObject* current, SceneObject* previous);

    void Activated() override;
    void LateFrame() override;
    void Deactivated() override;
    void Describe(Fields& fields) override;

private:
    // The emojis of one racer. Only one of them is shown at a time.
    struct EmojiData {
        Ref<SceneObject> playerPos;                        // the racer's car
        std::map<int, Ref<EmojiReference>> emojiReference; // all emojis that the racer has used, by emoji ID; they are reused
        int emojiID = 0;                                   // the current emoji
        bool hasTauntedEmoji = false;                      // true from the start of the emoji until it has disappeared
        bool isEmojiActive = false;                        // true while the car is in view
        bool canUpdateScale = false;                       // true while the size depends on the distance to the car; false while `growth` changes the size
        float timer = 0;                                   // seconds since the emoji appeared
        float offsetFactor = 0;                            // vertical speed of the local player's emoji, in units per second
        float yOffset = 0;                                 // height of the local player's emoji above the lower edge of the screen, in units
        float emojiScale = 0;
        Tween growth;
    };

    void SpawnEmoji(int joinOrder, EmojiData& data); // shows the current emoji, after loading it if necessary
    void StartEmoji(int joinOrder, EmojiData& data);
    void UpdateEmojiPos(int joinOrder, EmojiData& data);
    void UpdateEmojiInScreenSpace(int joinOrder, EmojiData& data); // calculates the position and size on the screen
    void ResetData(int joinOrder, EmojiData& data);                // shrinks the emoji and then hides it
    void HideEmoji(EmojiData& data);
    bool InBound(Vector3 position) const;          // returns true if an emoji at this position would be visible
    float DepthFromCamera(Vector3 position) const; // metres in front of the camera; negative behind it
    static bool IsLocalPlayer(int joinOrder);

    Ref<SceneObject> joystick, emojiSpawnPos;
    std::map<int, EmojiData> emojiDataDict; // by the join order of the racer
    Ref<SceneObject> currentCheckPointTransform, previousCheckPointTransform;
    bool isTurnedOff = false; // true after the local player's race has ended
};

} // namespace zento
