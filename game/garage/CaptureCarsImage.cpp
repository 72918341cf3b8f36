/*
 * Builds cars from a JSON list one after another and saves pictures of them as PNG files. The list
 * comes from an asset at the start, or from an address through getRequest. _index is shared by
 * everything: it chooses the car to build, names the picture, and moves on after a saved picture
 * or, in automatic loading, after each build. isCarMakerInProgress keeps a second build from
 * starting before the maker has reported success or error.
 */
#include "game/garage/CaptureCarsImage.h"

#include "engine/content/Assets.h"
#include "engine/data/Files.h"
#include "engine/data/Log.h"
#include "engine/net/Http.h"
#include "engine/render/Camera.h"
#include "engine/ui/InputField.h"
#include "game/core/content/AddressableManager.h"
#include "game/vehicle/appearance/CarMaker.h"

#include <cstdlib>

namespace zento {

static const RegisterComponent<CaptureCarsImage> captureCarsImage("CaptureCarsImage");

static const std::string mediaOutputFolder = "PNGImages"; // in the folder for the player's files

void CaptureCarsImage::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("snapCam", snapCam)("resWidth", resWidth)("resHeight", resHeight)("indexFiled", indexFiled);
    fields("jsonTextFile", jsonTextFile)("decalsCatalog", decalsCatalog);
    fields.Operation("OnNextCar", &CaptureCarsImage::OnNextCar, this).Operation("OnAutoLoad", &CaptureCarsImage::OnAutoLoad, this);
    fields.Operation("OnClickRender", &CaptureCarsImage::OnClickRender, this).Operation("getRequest", &CaptureCarsImage::getRequest, this);
}

void CaptureCarsImage::Created() {
    // Without a camera or target, the authored width and height stay in force.
    if (!snapCam || !snapCam->target) return;
    resWidth = snapCam->target->Width();
    resHeight = snapCam->target->Height();
}

void CaptureCarsImage::FirstFrame() {
    if (!decalsCatalog.empty()) AddressableManager::instance->LoadSecendatoryContentCatalog(decalsCatalog);
    Files::MakeFolder(mediaOutputFolder);
    const auto list = AssetFiles::Read(jsonTextFile);
    ReadCarList(list ? *list : "", jsonTextFile);
}

void CaptureCarsImage::Destroyed() {
    // The built car doesn't go away with this component by itself, so the maker is told to remove
    // it.
    if (maker) maker->RemoveCar();
}

void CaptureCarsImage::ReadCarList(const std::string& json, const std::string& source) {
    const ParsedJson parsed = ParseJson(json);
    if (!parsed) {
        LogError("CaptureCarsImage: ", source, " is no list of cars: ", parsed.error);
        return;
    }
    std::vector<CarDetails> cars;
    // Read into a list of its own first, so a record that can't be read leaves the present cars
    // untouched.
    if (ReadRecord(parsed.value, cars, source)) carDetails = std::move(cars);
}

void CaptureCarsImage::getRequest(std::string address) {
    const auto onReply = [this, address](const HttpReply& reply) {
        if (reply.IsSuccess()) ReadCarList(reply.body, address);
        else LogError("CaptureCarsImage: ", address, ": ", reply.error);
    };
    // The reply is dropped if this component is gone by then.
    Http::Send({.url = address}, WhileAlive(this, onReply));
}

// ---- building the cars ----

void CaptureCarsImage::OnNextCar() {
    if (isCarMakerInProgress) return;
    const bool hasTypedIndex = indexFiled && !indexFiled->Text().empty();
    // In automatic loading the typed number is ignored here, or it would set the count back. Text
    // that is no number gives 0, the first car.
    if (!isAutoLoad && hasTypedIndex) _index = std::atoi(indexFiled->Text().c_str());
    BuildCurrentCar();
}

void CaptureCarsImage::OnAutoLoad() {
    const bool hasTypedIndex = indexFiled && !indexFiled->Text().empty();
    if (hasTypedIndex) _index = std::atoi(indexFiled->Text().c_str());
    // A second call switches it off again; a build that is under way still finishes, but starts no
    // other.
    isAutoLoad = !isAutoLoad;
    if (!isCarMakerInProgress) BuildCurrentCar();
}

void CaptureCarsImage::BuildCurrentCar() {
    // Also the normal end of automatic loading: with 3 cars, index 3 stops it and the failed cars
    // are listed in the log. A negative typed number ends up here too.
    const bool isOutsideList = _index < 0 || _index >= int(carDetails.size());
    if (isOutsideList) {
        for (const std::string& unit : erroredUnitID) LogError("CaptureCarsImage: the car ", unit, " could not be built.");
        isAutoLoad = false;
        return;
    }
    isCarMakerInProgress = true;
    // The previous car has to go before its maker is replaced, or it would stay in the scene.
    if (maker) maker->RemoveCar();
    maker = std::make_shared<CarMaker>();
    // The maker gets its own copy, so a new list that arrives during the build doesn't change the
    // car.
    maker->SetCarDetails(std::make_shared<CarDetails>(carDetails[size_t(_index)]));
    maker->SetActioOnComplete(WhileAlive(this, [this](SceneObject& car) {
        // Each car is put at the origin, so all of them stand in the same place for the camera.
        car.transform.SetPosition({});
        OnBuildEnded(true);
    }));
    maker->SetActioOnError(WhileAlive(this, [this](const std::string&, const std::string&) { OnBuildEnded(false); }));
    maker->BuildCar();
}

void CaptureCarsImage::OnBuildEnded(bool isSuccess) {
    isCarMakerInProgress = false;
    // Has to happen before _index moves on, as it names the car that failed.
    if (!isSuccess) erroredUnitID.push_back(carDetails[size_t(_index)].unit_id);
    if (!isAutoLoad) return;
    constexpr float pause = 0.01f; // seconds
    // BuildCurrentCar replaces the maker, and this method runs inside that maker's callback. The
    // timer lets the callback return first. A failed car is passed over in the same way as a
    // finished one.
    CallAfter(pause, [this] {
        ++_index;
        BuildCurrentCar();
    });
}

// ---- taking pictures ----

void CaptureCarsImage::OnClickRender() {
    const auto picture = snapCam->Capture(resWidth, resHeight);
    // File numbers start at 1: index 0 gives "Sprite_1.png".
    const std::string file = mediaOutputFolder + "/Sprite_" + std::to_string(_index + 1) + ".png";
    const bool isSaved = Files::Write(file, picture->ToPng());
    // Moves on only after a successful write, so a failed picture can be taken again under the
    // same name. With no typed number, OnNextCar then builds the following car.
    if (isSaved) ++_index;
}

} // namespace zento
