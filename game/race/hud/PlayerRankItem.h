#pragma once
#include "engine/time/Tween.h"
#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "game/Game.h"

namespace zento {

// One racer's row in the ranking of the race HUD. Belongs to RaceRanking.
class PlayerRankItem : public Component {
public:
    std::string id, itemName;                      // the racer's player id and name
    int previousPosition = 0, currentPosition = 0; // ranks, from 1
    Ref<Label> playerName, playerRank;
    Ref<Picture> powerUpsIcon_Img;
    Ref<SceneObject> userHighlight; // marks the local player's row

    // ---- only used in multiplayer races ----
    Ref<SceneObject> badge_GO;
    Ref<Picture> badge_Img, emojiIcon_Image;
    Ref<SceneObject> disconnectedImage, tickImage, eliminatedImage;
    Ref<SceneObject> highPingImgObj, bgImgobj; // background of the row for a slow connection and for a normal one

    void SetIdAndPlayerName(const std::string& playerId, const std::string& name, int joinOrder);
    void ChangeColor(); // makes the texts and the icon black, so that they are readable on the highlight
    void SetRank(const std::string& text);
    void SetConnectedStatus(bool isConnected);
    void SetHighPing(bool isHigh);
    void SetAsRaceCompleted();
    void ZoomIn(Vector3 maxScale);         // enlarges the row for a moment, when the racer has gained a rank
    void MoveToPosition(Vector3 position); // slides to the position, and shows the current rank
    void JumpToPosition(Vector3 position); // stops all animations

    void Describe(Fields& fields) override;

private:
    void ShowBadge(int badgeNumber); // from 1; 0: no badge

    Sequence pulse;
    Tween slide;
};

} // namespace zento
