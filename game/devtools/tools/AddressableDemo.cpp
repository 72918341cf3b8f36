#include "game/devtools/tools/AddressableDemo.h"

#include "engine/render/MeshView.h"
#include "engine/ui/DropDown.h"

namespace zento::Skydashr_Demo {

static const RegisterComponent<AddressableDemo> addressableDemo("AddressableDemo");

void AddressableDemo::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("arrayModels", arrayModels)("arrayDecals", arrayDecals)("carMat", authoredMaterial)("contentTxt", contentTxt);
    fields("modelDropDown", modelDropDown)("decalDropDown", decalDropDown);
    const auto operation = [&](const char* name, void (AddressableDemo::*action)()) { fields.Operation(name, action, this); };
    operation("ToggleModels", &AddressableDemo::ToggleModels);
    operation("ToggleDecals", &AddressableDemo::ToggleDecals);
    operation("applyCurrentTextureToModel", &AddressableDemo::applyCurrentTextureToModel);
    operation("ReleaseCurrentAddressModels", &AddressableDemo::ReleaseCurrentAddressModels);
    operation("ReleaseCurrentAddressTexture", &AddressableDemo::ReleaseCurrentAddressTexture);
    operation("ClearCurrentAddressModels", &AddressableDemo::ClearCurrentAddressModels);
    operation("ClearCurrentAddressTexture", &AddressableDemo::ClearCurrentAddressTexture);
    operation("GetDownloadSizeModel", &AddressableDemo::GetDownloadSizeModel);
    operation("GetDownloadSizeTexture", &AddressableDemo::GetDownloadSizeTexture);
}

void AddressableDemo::FirstFrame() {
    addressableManager = AddressableManager::Instance();
    carMat = authoredMaterial.value ? authoredMaterial.value->Copy() : Material::Make();
    const auto fill = [](DropDown& list, const std::vector<std::string>& keys) {
        list.SetOptions(keys);
        list.SetValueWithoutNotify(0);
    };
    fill(*modelDropDown, arrayModels);
    fill(*decalDropDown, arrayDecals);
}

void AddressableDemo::Destroyed() {
    if (!addressableManager) return;
    ReleaseCurrentAddressModels();
    ReleaseCurrentAddressTexture();
}

// ---- models ----

void AddressableDemo::ToggleModels() {
    ReleaseCurrentAddressModels();
    const int index = _modelIndex = modelDropDown->Value();
    addressableManager->InstantiateAsyncGO(this, arrayModels[size_t(index)], [this, index](bool isSuccess, SceneObject* model) {
        if (!isSuccess) return ReportFailure(arrayModels[size_t(index)]);
        if (index != _modelIndex) return addressableManager->ReleaseInstance(model); // another was chosen meanwhile
        ReleaseCurrentAddressModels();
        _currentModel = model;
        applyCurrentTextureToModel();
    });
}

void AddressableDemo::ReleaseCurrentAddressModels() {
    if (_currentModel) addressableManager->ReleaseInstance(_currentModel);
    _currentModel = nullptr;
}

void AddressableDemo::ClearCurrentAddressModels() {
    ReleaseCurrentAddressModels();
    if (_modelIndex >= 0) addressableManager->OnCacheDeleteRequest(arrayModels[size_t(_modelIndex)]);
}

// ---- pictures ----

void AddressableDemo::ToggleDecals() {
    ReleaseCurrentAddressTexture();
    const int index = _texureIndex = decalDropDown->Value();
    addressableManager->LoadAssetHandler<Texture>(arrayDecals[size_t(index)]).WhenDone(this, [this, index](const AssetHandle<Texture>& done) {
        if (!done.HasSucceeded()) ReportFailure(arrayDecals[size_t(index)]);
        if (!done.HasSucceeded() || index != _texureIndex) return done.Release();
        ReleaseCurrentAddressTexture();
        _currentTexture = done;
        applyCurrentTextureToModel();
    });
}

void AddressableDemo::ReleaseCurrentAddressTexture() {
    carMat->SetTexture("_MainTex", nullptr);
    std::exchange(_currentTexture, {}).Release();
}

void AddressableDemo::ClearCurrentAddressTexture() {
    ReleaseCurrentAddressTexture();
    if (_texureIndex >= 0) addressableManager->OnCacheDeleteRequest(arrayDecals[size_t(_texureIndex)]);
}

void AddressableDemo::applyCurrentTextureToModel() {
    if (!_currentModel) return;
    carMat->SetTexture("_MainTex", _currentTexture.Result());
    if (auto* view = _currentModel->GetInChildren<MeshView>()) view->SetAllMaterials(carMat);
}

// ---- sizes ----

void AddressableDemo::GetDownloadSizeModel() { ShowSize(modelDropDown->ChosenText()); }
void AddressableDemo::GetDownloadSizeTexture() { ShowSize(decalDropDown->ChosenText()); }

void AddressableDemo::ShowSize(const std::string& key) {
    StartRoutine(addressableManager->GetFileSize({key}, [this](int64_t size) { contentTxt->SetText("File size:: " + std::to_string(size)); }));
}

void AddressableDemo::ReportFailure(const std::string& key) { contentTxt->SetText(key + " could not be loaded"); }

} // namespace zento::Skydashr_Demo
