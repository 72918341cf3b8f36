#pragma once
#include "game/core/content/AddressableManager.h"

namespace engine {
class DropDown;
}

namespace zento::Skydashr_Demo {

// Tests content that is downloaded when it is needed. The developer chooses a model and a texture from two lists. The demo loads both and
// shows the texture on the model.
class AddressableDemo : public Component {
public:
    std::vector<std::string> arrayModels{"Cube", "Sphere", "Capsule"};        // asset keys of the models
    std::vector<std::string> arrayDecals{"Decals_1", "Decals_2", "Decals_3"}; // asset keys of the textures
    Ref<Label> contentTxt;                                                    // shows download sizes and errors
    Ref<DropDown> modelDropDown, decalDropDown;

    void ToggleModels(); // loads the chosen model
    void ToggleDecals(); // loads the chosen texture
    void applyCurrentTextureToModel();
    void ReleaseCurrentAddressModels();
    void ReleaseCurrentAddressTexture();
    void ClearCurrentAddressModels();  // releases the model and deletes its downloaded files
    void ClearCurrentAddressTexture(); // releases the texture and deletes its downloaded files
    void GetDownloadSizeModel();       // shows the size in contentTxt
    void GetDownloadSizeTexture();     // shows the size in contentTxt

    void Describe(Fields& fields) override;
    void FirstFrame() override;
    void Destroyed() override;

private:
    void ShowDownloadSize(const std::string& key);
    void ShowLoadingError(const std::string& key);

    Asset<Material> templateMaterial;        // set in the template as "carMat"
    std::shared_ptr<Material> carMat;        // a copy of templateMaterial, because other objects may use the original
    int _modelIndex = -1, _texureIndex = -1; // last chosen entries of the lists; -1 before the first choice
    Ref<SceneObject> _currentModel;
    AssetHandle<Texture> _currentTexture;
    Ref<AddressableManager> addressableManager;
};

} // namespace zento::Skydashr_Demo
