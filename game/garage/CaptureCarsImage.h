#pragma once
#include "game/Game.h"
#include "game/online/records/CarDetails.h"

namespace zento {

class CarMaker;

// A tool with a scene of its own: builds the cars of a list, one after the other, and takes pictures of them for the
// garage's list.
class CaptureCarsImage : public Component {
public:
    void OnNextCar();
    void OnAutoLoad();
    void OnClickRender();
    void getRequest(std::string address); // another list
    void Created() override;
    void FirstFrame() override;
    void Destroyed() override;
    void Describe(Fields& fields) override;

private:
    void Build();
    void OnBuilt(bool isSuccess);
    void TakeList(const std::string& json, const std::string& source);

    Ref<Camera> snapCam;
    int resWidth = 4096, resHeight = 2160;
    Ref<InputField> indexFiled; // where to begin
    std::string jsonTextFile;   // an asset
    std::string decalsCatalog;  // its address; empty: none

    int _index = 0;
    std::vector<CarDetails> carDetails;
    std::vector<std::string> erroredUnitID;
    std::shared_ptr<CarMaker> maker;
    bool isCarMakerInProgress = false, isAutoLoad = false;
};

} // namespace zento
