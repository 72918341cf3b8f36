#pragma once
#include "engine/content/Content.h"
#include "game/Game.h"
#include "game/online/records/LeaderboardRecords.h"

// Parts that the leaderboards of tournaments and seasons have in common.
namespace zento {

// The logos of the sponsors, in a frame. The strip is hidden if there are none.
class SponsorStrip : public Component {
public:
    void Show(const SponsersData& sponsors); // loads and shows the logos; replaces the previous ones
    void Clear();                            // hides the strip and releases the logos
    void SponsorImageResetAlpha();           // makes the frame and the logos transparent, so that they can fade in

    void Describe(Fields& fields) override;
    void Destroyed() override { ReleaseLogos(); }

private:
    using LogosByKey = std::map<std::string, SpriteAsset>;
    void OnLogosLoaded(const SponsersData& sponsors, const LogosByKey& logos, const std::vector<ContentOperation>& handles);
    void ReleaseLogos();

    std::vector<ContentOperation> handler; // keeps the logos loaded
    int loadNumber = 0;                    // number of the latest load; logos of earlier loads are ignored when they arrive
    Ref<Picture> sponsorBorder_Img;        // the frame
    std::vector<Ref<Picture>> sponsersImg; // the logos
};

std::string RankText(int rank); // returns "-" for a player without a rank, whose `rank` is 0
// Returns a text such as "[REMAINING TIME 01h:30m:00s]".
std::string RemainingTimeText(int seconds, bool hasHours);

} // namespace zento
