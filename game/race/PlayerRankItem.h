#pragma once
#include "engine/time/Tween.h"
#include "engine/ui/Label.h"
#include "engine/ui/Picture.h"
#include "game/Game.h"

namespace zento {

// A row of the places in a race.
class PlayerRankItem : public Component {
public:
    std::string id;                                // of the player
    int previousPosition = 0, currentPosition = 0; // from 1
    std::string itemName;
    Ref<Label> playerName, playerRank;
    Ref<Picture> powerUpsIcon_Img;
    Ref<SceneObject> userHighlight;
    // Of races against others.
    Ref<SceneObject> badge_GO;
    Ref<Picture> badge_Img, emojiIcon_Image;
    Ref<SceneObject> disconnectedImage, tickImage, eliminatedImage;
    Ref<SceneObject> highPingImgObj, bgImgobj; // the ground, with a slow line and otherwise

    void SetIdAndPlayerName(const std::string& playerId, const std::string& name, int joiningOrder);
    void ChangeColor(); // to be read on the highlight
    void SetRank(const std::string& text);
    void SetConnectedStatus(bool isConnected);
    void SetHighPing(bool isHigh);
    void SetAsRaceCompleted();
    void ZoomIn(Vector3 peak);             // it has gained a place
    void MoveToPosition(Vector3 position); // of its new place
    void PutAt(Vector3 position);

    void Describe(Fields& fields) override;

private:
    void ShowBadge(int number); // from 1

    Sequence pulse;
    Tween slide;
};

} // namespace zento
