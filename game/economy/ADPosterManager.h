#pragma once
#include "game/core/content/AddressableManager.h"
#include "game/online/records/AdRecords.h"

namespace zento {

// The posters of the world, whose pictures the backend chooses: those along the track of a race, and the one on the quay.
class ADPosterManager : public Component {
public:
    static inline Ref<ADPosterManager> instance;

    void GameplayPoster(); // of the race that begins
    Routine LandingScreenPoster();
    void ReleaseAdPosters();
    void ReleaseLandingScreenPoster();

    void Created() override;
    void Describe(Fields& fields) override;

private:
    using MaterialAsset = std::shared_ptr<const Material>;
    using Loaded = std::map<std::string, MaterialAsset>;

    Routine PlaceGameplayPosters(std::vector<DynamicAds> posters, Loaded byKey);
    void AssignGameplayPoster(const DynamicAds& poster, size_t i, const MaterialAsset& posterMat);
    const std::vector<DynamicAds>* PostersOf(const std::string& place) const; // none: nothing is told of it
    MaterialAsset DefaultOf(const DynamicAds& poster) const;

    std::vector<Asset<Material>> defaultMat;     // by category
    std::vector<ContentOperation> posterMatList; // held for the race
    AssetHandle<Material> landingScreenPosterMat;
    RoutineHandle placing;
    int landingScreenRetryCount = 0, gamePlayRetryCount = 0; // of the whole run
};

} // namespace zento
