#pragma once
#include "game/Game.h"
#include "game/online/records/CarDetails.h"

namespace zento {

class CarMaker;

// A developer tool with its own scene. It builds the cars of a list one after the other and takes the pictures that the garage shows in its
// list of cars.
class CaptureCarsImage : public Component {
public:
    void OnNextCar();                     // builds the car at `_index`, or the one whose number was typed in
    void OnAutoLoad();                    // starts or stops building all cars one after the other
    void OnClickRender();                 // saves a picture of the car and moves on to the next index
    void getRequest(std::string address); // replaces the list of cars by the one at this web address
    void Created() override;
    void FirstFrame() override;
    void Destroyed() override;
    void Describe(Fields& fields) override;

private:
    void BuildCurrentCar();
    void OnBuildEnded(bool isSuccess);
    void ReadCarList(const std::string& json, const std::string& source); // source: file or address, for error messages

    Ref<Camera> snapCam;
    int resWidth = 4096; // size of the pictures in pixels
    int resHeight = 2160;
    Ref<InputField> indexFiled; // where the developer can type in an index
    std::string jsonTextFile;   // the list of cars; a built-in file
    std::string decalsCatalog;  // address of a content catalogue with more decals; may be empty

    int _index = 0; // position in the list of cars
    std::vector<CarDetails> carDetails;
    std::vector<std::string> erroredUnitID; // cars that could not be built
    std::shared_ptr<CarMaker> maker;
    bool isCarMakerInProgress = false;
    bool isAutoLoad = false;
};

} // namespace zento
