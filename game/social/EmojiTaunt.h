#pragma once
#include "engine/time/Routine.h"
#include "engine/time/Tween.h"
#include "game/Game.h"
#include "game/vehicle/CameraControls.h"

#include <map>

namespace zento {

// A floating emoji.
class EmojiReference : public Component {
public:
    void SetEmojiTransparency(float alphaVal);
    void Describe(Fields& fields) override;

private:
    Ref<Picture> emojiCircle;
};

// What the racers say to each other: emojis that float above their cars for a while.
class EmojiTaunt : public Component {
public:
    static constexpr int frameOrder = CameraControls::frameOrder + 1; // else they trail behind the picture

    void TauntEmojis(int jo, int emojiID);
    Routine StartButtonCoolDown();                                               // until the next one can be sent
    void TurnOffHandle();                                                        // for the rest of the race
    void UpdateCheckPointTransform(SceneObject* current, SceneObject* previous); // the stretch of road that is watched

    void Activated() override;
    void LateFrame() override;
    void Deactivated() override;
    void Describe(Fields& fields) override;

private:
    struct EmojiData {                                     // of a sender
        Ref<SceneObject> playerPos;                        // the car
        std::map<int, Ref<EmojiReference>> emojiReference; // by emoji; made once
        int emojiID = 0;
        bool hasTauntedEmoji = false, isEmojiActive = false, canUpdateScale = false;
        float timer = 0;        // s
        float offsetFactor = 0; // units a second by which the own one rises
        float yOffset = 0, emojiScale = 0;
        Tween growth;
    };

    void SpawnEmoji(int jo, EmojiData& data);
    void Present(int jo, EmojiData& data);
    void UpdateEmojiPos(int jo, EmojiData& data);
    void UpdateEmojiInScreenSpace(int jo, EmojiData& data);
    void ResetData(int jo, EmojiData& data);
    void Hide(EmojiData& data);
    bool InBound(Vector3 position) const;
    float Depth(Vector3 position) const; // m before the camera
    static bool IsOwn(int jo);

    Ref<SceneObject> joystick, emojiSpawnPos;
    std::map<int, EmojiData> emojiDataDict; // by join order
    Ref<SceneObject> currentCheckPointTransform, previousCheckPointTransform;
    bool isTurnedOff = false;
};

} // namespace zento
