#pragma once
#include "game/core/content/AddressableManager.h"

namespace engine {
class DropDown;
}

namespace zento::Skydashr_Demo {

// Loads models and pictures by key, puts one on the other, and lets them go again.
class AddressableDemo : public Component {
public:
    std::vector<std::string> arrayModels{"Cube", "Sphere", "Capsule"}, arrayDecals{"Decals_1", "Decals_2", "Decals_3"};
    Ref<Label> contentTxt;
    Ref<DropDown> modelDropDown, decalDropDown;

    void ToggleModels();
    void ToggleDecals();
    void applyCurrentTextureToModel();
    void ReleaseCurrentAddressModels();
    void ReleaseCurrentAddressTexture();
    void ClearCurrentAddressModels(); // and what was downloaded for it
    void ClearCurrentAddressTexture();
    void GetDownloadSizeModel();
    void GetDownloadSizeTexture();

    void Describe(Fields& fields) override;
    void FirstFrame() override;
    void Destroyed() override;

private:
    void ShowSize(const std::string& key);
    void ReportFailure(const std::string& key);

    Asset<Material> authoredMaterial;
    std::shared_ptr<Material> carMat; // a copy: the authored one is everybody's
    int _modelIndex = -1, _texureIndex = -1;
    Ref<SceneObject> _currentModel;
    AssetHandle<Texture> _currentTexture;
    Ref<AddressableManager> addressableManager;
};

} // namespace zento::Skydashr_Demo
