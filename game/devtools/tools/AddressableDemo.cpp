/*
 * Loads a model and a texture by their asset keys and joins them through one material that belongs
 * to the demo. Both loads finish later and in either order, so each of them calls
 * applyCurrentTextureToModel, and the second one completes the picture. A result that arrives
 * after another entry was chosen is given back at once. FirstFrame must run before the operations,
 * because it sets the manager and the material.
 */
#include "game/devtools/tools/AddressableDemo.h"

#include "engine/render/MeshView.h"
#include "engine/ui/DropDown.h"

namespace zento::Skydashr_Demo {

static const RegisterComponent<AddressableDemo> addressableDemo("AddressableDemo");

void AddressableDemo::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("arrayModels", arrayModels)("arrayDecals", arrayDecals)("carMat", templateMaterial)("contentTxt", contentTxt);
    fields("modelDropDown", modelDropDown)("decalDropDown", decalDropDown);
    const auto addOperation = [&](const char* name, void (AddressableDemo::*action)()) { fields.Operation(name, action, this); };
    addOperation("ToggleModels", &AddressableDemo::ToggleModels);
    addOperation("ToggleDecals", &AddressableDemo::ToggleDecals);
    addOperation("applyCurrentTextureToModel", &AddressableDemo::applyCurrentTextureToModel);
    addOperation("ReleaseCurrentAddressModels", &AddressableDemo::ReleaseCurrentAddressModels);
    addOperation("ReleaseCurrentAddressTexture", &AddressableDemo::ReleaseCurrentAddressTexture);
    addOperation("ClearCurrentAddressModels", &AddressableDemo::ClearCurrentAddressModels);
    addOperation("ClearCurrentAddressTexture", &AddressableDemo::ClearCurrentAddressTexture);
    addOperation("GetDownloadSizeModel", &AddressableDemo::GetDownloadSizeModel);
    addOperation("GetDownloadSizeTexture", &AddressableDemo::GetDownloadSizeTexture);
}

void AddressableDemo::FirstFrame() {
    addressableManager = AddressableManager::Instance();
    // Without a template the demo makes its own material, since later code uses carMat without a
    // check.
    carMat = templateMaterial.value ? templateMaterial.value->Copy() : Material::Make();
    const auto fillList = [](DropDown& dropDown, const std::vector<std::string>& keys) {
        dropDown.SetOptions(keys);
        dropDown.SetValueWithoutNotify(0);
    };
    fillList(*modelDropDown, arrayModels);
    fillList(*decalDropDown, arrayDecals);
}

void AddressableDemo::Destroyed() {
    // Without a manager, FirstFrame hasn't prepared anything, and carMat may still be null, which
    // the release of the texture would use.
    if (!addressableManager) return;
    ReleaseCurrentAddressModels();
    ReleaseCurrentAddressTexture();
}

// ---- models ----

void AddressableDemo::ToggleModels() {
    ReleaseCurrentAddressModels();
    const int index = modelDropDown->Value();
    _modelIndex = index;
    const auto onLoaded = [this, index](bool isSuccess, SceneObject* model) {
        if (!isSuccess) {
            ShowLoadingError(arrayModels[size_t(index)]);
            return;
        }
        // If Cube (0) is chosen and then Sphere (1) before Cube has arrived, Cube's callback
        // compares 0 with 1 and returns its instance.
        const bool isStillChosen = index == _modelIndex;
        if (!isStillChosen) {
            addressableManager->ReleaseInstance(model);
            return;
        }
        // Needed although ToggleModels has already released the old model: choosing the same entry
        // twice starts two loads, and both pass the check above. The second result then replaces
        // the first.
        ReleaseCurrentAddressModels();
        _currentModel = model;
        applyCurrentTextureToModel();
    };
    addressableManager->InstantiateAsyncGO(this, arrayModels[size_t(index)], onLoaded);
}

void AddressableDemo::ReleaseCurrentAddressModels() {
    if (_currentModel) addressableManager->ReleaseInstance(_currentModel);
    // Makes a repeated call harmless, because the same instance isn't released twice.
    _currentModel = nullptr;
}

void AddressableDemo::ClearCurrentAddressModels() {
    ReleaseCurrentAddressModels();
    // Uses the entry of the last ToggleModels, not the current selection in the list. The model is
    // released first, so that the demo no longer uses it when its files are deleted.
    if (_modelIndex >= 0) addressableManager->OnCacheDeleteRequest(arrayModels[size_t(_modelIndex)]);
}

// ---- textures ----

void AddressableDemo::ToggleDecals() {
    ReleaseCurrentAddressTexture();
    const int index = decalDropDown->Value();
    _texureIndex = index;
    const auto onLoaded = [this, index](const AssetHandle<Texture>& texture) {
        if (!texture.HasSucceeded()) ShowLoadingError(arrayDecals[size_t(index)]);
        const bool isStillChosen = index == _texureIndex;
        // A failed load is released as well, so every handle is either kept in _currentTexture or
        // given back here.
        if (!texture.HasSucceeded() || !isStillChosen) {
            texture.Release();
            return;
        }
        ReleaseCurrentAddressTexture();
        _currentTexture = texture;
        applyCurrentTextureToModel();
    };
    addressableManager->LoadAssetHandler<Texture>(arrayDecals[size_t(index)]).WhenDone(this, onLoaded);
}

void AddressableDemo::ReleaseCurrentAddressTexture() {
    // Takes the texture off the material before its handle is released, so the material doesn't
    // keep pointing to it.
    carMat->SetTexture("_MainTex", nullptr);
    // Leaves an empty handle behind, so a later call can't release the same texture again.
    const AssetHandle<Texture> previousTexture = std::exchange(_currentTexture, {});
    previousTexture.Release();
}

void AddressableDemo::ClearCurrentAddressTexture() {
    ReleaseCurrentAddressTexture();
    if (_texureIndex >= 0) addressableManager->OnCacheDeleteRequest(arrayDecals[size_t(_texureIndex)]);
}

void AddressableDemo::applyCurrentTextureToModel() {
    // Without a model the texture just stays in _currentTexture, and ToggleModels calls this
    // method again once a model has arrived.
    if (!_currentModel) return;
    carMat->SetTexture("_MainTex", _currentTexture.Result());
    if (auto* view = _currentModel->GetInChildren<MeshView>()) view->SetAllMaterials(carMat);
}

// ---- download sizes ----

void AddressableDemo::GetDownloadSizeModel() { ShowDownloadSize(modelDropDown->ChosenText()); }
void AddressableDemo::GetDownloadSizeTexture() { ShowDownloadSize(decalDropDown->ChosenText()); }

void AddressableDemo::ShowDownloadSize(const std::string& key) {
    const auto showSize = [this](int64_t bytes) { contentTxt->SetText("File size:: " + std::to_string(bytes)); };
    // The size arrives through the callback while the routine runs, so the label changes later
    // than this call.
    StartRoutine(addressableManager->GetFileSize({key}, showSize));
}

void AddressableDemo::ShowLoadingError(const std::string& key) { contentTxt->SetText(key + " could not be loaded"); }

} // namespace zento::Skydashr_Demo
