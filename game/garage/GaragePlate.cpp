#include "engine/data/Files.h"
#include "engine/device/ShareSheet.h"
#include "engine/render/Renderer.h"
#include "engine/time/LocalTime.h"
#include "engine/ui/Font.h"
#include "engine/ui/InputField.h"
#include "engine/ui/UiTweens.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/ui/CustomButton.h"
#include "game/core/ui/CustomToggle.h"
#include "game/core/ui/PopupManager.h"
#include "game/core/ui/ScreensManager.h"
#include "game/garage/Garage_CarSelection.h"
#include "game/online/config/GameConfigSO.h"
#include "game/online/rest/NetworkManager.h"
#include "game/vehicle/CarMaker.h"

// The whole car in view, its number plate, and pictures of it to share.
namespace zento {

// ---- full view ----

void Garage_CarSelection::OnEyeBtnChangedToggled(bool isOn) {
    SetGarageModeView(isOn ? GarageModeEnum::FullView : GarageModeEnum::DefaultView);
    buttons.captureButton->object.SetActive(isOn);
    LogGarage("eye_toggle", isOn ? "full_view" : "default_view");
    PlaySfx(isOn ? SoundType::PopupOpen : SoundType::PopupClose);
}

// ---- number plate ----

void Garage_CarSelection::OnChangeNumberPlateButtonClicked() {
    const int price = Car()->n_plate.ut_value;
    if (GameDataManager::instance->profileDetails->ut_balance < float(price))
        return GameManager::instance->ShowToastMessage("Insufficient balance!. " + std::to_string(price) + "  ZC Required to Change Number Plate.");
    LogGarage("nameplate", "edit");
    SetGarageModeView(GarageModeEnum::NumPlateEditView);
    ChangeNumberPlateInputFeild();
    buttons.saveBtnHold->SetInteractable(false);
    buttons.changeNumPlateInputFeild->Focus();
}

void Garage_CarSelection::ChangeNumberPlateInputFeild() {
    constexpr int longest = 16;
    buttons.changeNumPlateInputFeild->SetCharacterLimit(longest);
    buttons.changeNumPlateInputFeild->SetText(Car()->n_plate.num_Value);
}

void Garage_CarSelection::EditNamePlate(const std::string& text) {
    if (CarMaker* maker = Maker()) maker->UpdateCarName(text);
    const std::u32string signs = DecodeUtf8(text);
    const size_t first = signs.find_first_not_of(U' '), last = signs.find_last_not_of(U' ');
    constexpr size_t shortest = 3;
    buttons.saveBtnHold->SetInteractable(first != std::u32string::npos && last - first + 1 >= shortest);
}

void Garage_CarSelection::SaveCarNumberPlate() { AskToSavePlate(NetworkManager::NewRequestId(), {}); }

void Garage_CarSelection::AskToSavePlate(const std::string& requestId, Action onCancel) {
    const int price = Car()->n_plate.ut_value;
    const std::string message =
        price == 0 ? "Are you sure want to change the nameplate?" : "Changing Nameplate will cost " + std::to_string(price) + " ZC, click PROCEED to continue.";
    PopupManager::instance->ShowPopup(
        this, message, "ALERT", "PROCEED", "CANCEL", false, [this, requestId] { SendNumberPlate(requestId); }, std::move(onCancel));
}

void Garage_CarSelection::SendNumberPlate(const std::string& requestId) {
    ScreensManager::instance->ShowLoading(true);
    const CarDetails& car = *Car();
    const std::string text = buttons.changeNumPlateInputFeild->Text();
    NetworkManager& network = *NetworkManager::instance;
    const auto askAgain = [this, requestId] {
        ScreensManager::instance->HideLoading(); // nothing is under way until the player agrees
        AskToSavePlate(requestId, [this, requestId] {
            NetworkManager::instance->CancelRequest(requestId);
            FetchCarQuietly();
        });
    };
    network.RegisterTimeOutErrorCallbacks(this, askAgain, [this] { FetchCarQuietly(); }); // the player goes on writing
    const FormFields form{{"n_plate", text},
                          {"unit_status", std::to_string(int(car.unit_status))},
                          {"unit_id", car.unit_id},
                          {"car_type", std::to_string(int(car.tradeable_type))},
                          {"request_id", requestId}};
    network.GetApiData(this, "update_nameplate", form, [this, text](const ResponseData* reply) {
        ScreensManager::instance->HideLoading();
        const bool isSaved = reply->jObject["response_code"].ToInt() == 1;
        if (isSaved) {
            Car()->n_plate.num_Value = text;
            LogGarage("nameplate", "save");
            FetchCarQuietly();
        } else {
            AskForAllAnew();
            PopupManager::instance->ShowPopup(reply->jObject["msg"].ToText(), "INFO", "OK");
        }
        ChangeNumberPlateInputFeild(); // and with it the plate on the car
        SetGarageModeView(GarageModeEnum::DefaultView);
    });
}

// ---- a picture to share ----

static std::string ShareText() {
    return "Hey Buddy, I enjoy playing Zento - Racing Dreamgrid game! It is a virtual world with stunning locations, Real-Time Multiplayer racing with "
           "attractive cars, chasing cops, power-ups, Mystery Box, rewards for Premium Tournaments & much more!\n\nTry it out: " +
           GameConfigSO::Instance().StorePageUrl();
}

void Garage_CarSelection::CaptureNShareBtnOnclick() {
    LogGarage("capture_share");
    StartRoutine(CaptureAndShare());
}

Routine Garage_CarSelection::CaptureAndShare() {
    SetGarageModeView(GarageModeEnum::ShareOnView);
    co_await EndOfFrame();
    co_await EndOfFrame(); // the first one may have been drawn before the buttons went
    const std::string file = "SharedImage_" + LocalTimeText("%Y%m%d%H%M%S") + ".png";
    const bool isSaved = Renderer::SaveScreenshot(Files::FullPath(file));
    const SharedContent content{"Share", ShareText(), isSaved ? file : ""};
    ShareSheet::Open(content, WhileAlive(this, [this, file](bool) {
                         Files::Delete(file);
                         SetGarageModeView(GarageModeEnum::ShareOffView);
                     }));
}

} // namespace zento
