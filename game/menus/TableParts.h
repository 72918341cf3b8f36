#pragma once
#include "engine/content/Content.h"
#include "game/Game.h"
#include "game/online/records/LeaderboardRecords.h"

// What the tables of races share.
namespace zento {

// The logos of those who pay for it, in a frame of their colour. Hidden while there are none.
class SponsorStrip : public Component {
public:
    void Show(const SponsersData& sponsors); // in place of the last ones
    void Clear();
    void SponsorImageResetAlpha(); // they fade in from there

    void Describe(Fields& fields) override;
    void Destroyed() override { Release(); }

private:
    void Release();
    void Fill(const SponsersData& sponsors, const std::map<std::string, SpriteAsset>& logos);

    std::vector<ContentOperation> handler; // of the logos
    int loading = 0;                       // which load is wanted; an earlier one comes too late
    Ref<Picture> sponsorBorder_Img;
    std::vector<Ref<Picture>> sponsersImg;
};

std::string RankText(int rank); // "-" for who has none yet
// "[REMAINING TIME 01h:30m:00s]"; whole days are left out.
std::string RemainingTimeText(int seconds, bool hasHours);

} // namespace zento
