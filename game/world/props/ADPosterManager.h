#pragma once
#include "game/core/content/AddressableManager.h"
#include "game/online/records/AdRecords.h"

namespace zento {

// Puts pictures on the advertising posters along the tracks and on the billboard of the landing scene. The backend chooses the pictures. Each
// picture is a material that is downloaded.
class ADPosterManager : public Component {
public:
    static inline Ref<ADPosterManager> instance;

    void GameplayPoster();         // fills the posters along the current track
    Routine LandingScreenPoster(); // fills the billboard of the landing scene
    void ReleaseAdPosters();       // releases the materials of the track
    void ReleaseLandingScreenPoster();

    void Created() override;
    void Describe(Fields& fields) override;

private:
    using MaterialAsset = std::shared_ptr<const Material>;
    using Materials = std::map<std::string, MaterialAsset>; // by content key

    Routine PlaceGameplayPosters(std::vector<DynamicAds> posters, Materials materials);
    void AssignGameplayPoster(const DynamicAds& poster, size_t index, const MaterialAsset& posterMat);
    const std::vector<DynamicAds>* FindPosters(const std::string& mapName) const; // null if the backend has sent no posters for the map
    MaterialAsset DefaultMaterial(const DynamicAds& poster) const;

    std::vector<Asset<Material>> defaultMat;                 // one for each poster size; used if the downloads fail
    std::vector<ContentOperation> posterMatList;             // the downloaded materials of the current track
    AssetHandle<Material> landingScreenPosterMat;            // the downloaded material of the billboard
    RoutineHandle placing;                                   // PlaceGameplayPosters
    int landingScreenRetryCount = 0, gamePlayRetryCount = 0; // retries since the game was started
};

} // namespace zento
