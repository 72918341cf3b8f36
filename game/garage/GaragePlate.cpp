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
#include "game/vehicle/appearance/CarMaker.h"

// The view without panels, the number plate, and sharing a picture of the car.
namespace zento {

// ---- full view ----

void Garage_CarSelection::OnEyeBtnChangedToggled(bool isOn) {
    SetGarageModeView(isOn ? GarageModeEnum::FullView : GarageModeEnum::DefaultView);
    buttons.captureButton->object.SetActive(isOn);
    LogGarageEvent("eye_toggle", isOn ? "full_view" : "default_view");
    PlaySfx(isOn ? SoundType::PopupOpen : SoundType::PopupClose);
}

// ---- number plate ----

void Garage_CarSelection::OnChangeNumberPlateButtonClicked() {
    const int price = SelectedCar()->n_plate.ut_value;
    if (GameDataManager::instance->profileDetails->ut_balance < float(price)) {
        GameManager::instance->ShowToastMessage("Insufficient balance!. " + std::to_string(price) + "  ZC Required to Change Number Plate.");
        return;
    }
    LogGarageEvent("nameplate", "edit");
    SetGarageModeView(GarageModeEnum::NumPlateEditView);
    ChangeNumberPlateInputFeild();
    buttons.saveBtnHold->SetInteractable(false);
    buttons.changeNumPlateInputFeild->Focus();
}

// Fills the input field with the saved text. This also resets the number plate on the car.
void Garage_CarSelection::ChangeNumberPlateInputFeild() {
    constexpr int maxLength = 16;
    buttons.changeNumPlateInputFeild->SetCharacterLimit(maxLength);
    buttons.changeNumPlateInputFeild->SetText(SelectedCar()->n_plate.num_Value);
}

// Shows the text on the car while the player is typing.
void Garage_CarSelection::EditNamePlate(const std::string& text) {
    if (CarMaker* maker = SelectedCarMaker()) maker->UpdateCarName(text);

    // The player can only save texts that have at least three characters without the spaces around them.
    constexpr size_t minLength = 3;
    const std::u32string characters = DecodeUtf8(text);
    const size_t first = characters.find_first_not_of(U' ');
    const size_t last = characters.find_last_not_of(U' ');
    const bool isLongEnough = first != std::u32string::npos && last - first + 1 >= minLength;
    buttons.saveBtnHold->SetInteractable(isLongEnough);
}

void Garage_CarSelection::SaveCarNumberPlate() { ConfirmPlateChange(NetworkManager::NewRequestId(), {}); }

// Tells the player the price and sends the new text if they agree.
void Garage_CarSelection::ConfirmPlateChange(const std::string& requestId, Action onCancel) {
    const int price = SelectedCar()->n_plate.ut_value;
    const std::string message =
        price == 0 ? "Are you sure want to change the nameplate?" : "Changing Nameplate will cost " + std::to_string(price) + " ZC, click PROCEED to continue.";
    PopupManager::instance->ShowPopup(
        this, message, "ALERT", "PROCEED", "CANCEL", false, [this, requestId] { SendNumberPlate(requestId); }, std::move(onCancel));
}

void Garage_CarSelection::SendNumberPlate(const std::string& requestId) {
    ScreensManager::instance->ShowLoading(true);
    const CarDetails& car = *SelectedCar();
    const std::string text = buttons.changeNumPlateInputFeild->Text();

    // After an error, RETRY asks the player to confirm the price again before anything is sent.
    const auto cancelRequest = [this, requestId] {
        NetworkManager::instance->CancelRequest(requestId);
        RefreshCarInBackground();
    };
    const auto retry = [this, requestId, cancelRequest] {
        ScreensManager::instance->HideLoading();
        ConfirmPlateChange(requestId, cancelRequest);
    };
    NetworkManager& network = *NetworkManager::instance;
    network.RegisterTimeOutErrorCallbacks(this, retry, [this] { RefreshCarInBackground(); });
    const FormFields form{{"n_plate", text},
                          {"unit_status", std::to_string(int(car.unit_status))},
                          {"unit_id", car.unit_id},
                          {"car_type", std::to_string(int(car.tradeable_type))},
                          {"request_id", requestId}};
    network.GetApiData(this, "update_nameplate", form, [this, text](const ResponseData* reply) { OnNumberPlateReply(text, reply->jObject); });
}

void Garage_CarSelection::OnNumberPlateReply(const std::string& text, const Value& reply) {
    ScreensManager::instance->HideLoading();
    const bool isSaved = reply["response_code"].ToInt() == 1;
    if (isSaved) {
        SelectedCar()->n_plate.num_Value = text;
        LogGarageEvent("nameplate", "save");
        RefreshCarInBackground();
    } else {
        ReloadCarAfterFailedRequest();
        PopupManager::instance->ShowPopup(reply["msg"].ToText(), "INFO", "OK");
    }
    ChangeNumberPlateInputFeild();
    SetGarageModeView(GarageModeEnum::DefaultView);
}

// ---- sharing a picture ----

static std::string ShareText() {
    return "Hey Buddy, I enjoy playing Zento - Racing Dreamgrid game! It is a virtual world with stunning locations, Real-Time Multiplayer racing with "
           "attractive cars, chasing cops, power-ups, Mystery Box, rewards for Premium Tournaments & much more!\n\nTry it out: " +
           GameConfigSO::Instance().StorePageUrl();
}

void Garage_CarSelection::CaptureNShareBtnOnclick() {
    LogGarageEvent("capture_share");
    StartRoutine(CaptureAndShare());
}

// Takes a screenshot without buttons and offers it for sharing. The file is deleted afterwards.
Routine Garage_CarSelection::CaptureAndShare() {
    SetGarageModeView(GarageModeEnum::ShareOnView);
    co_await EndOfFrame();
    co_await EndOfFrame(); // wait for a second frame, because the first one may still show the buttons
    const std::string file = "SharedImage_" + LocalTimeText("%Y%m%d%H%M%S") + ".png";
    const bool isSaved = Renderer::SaveScreenshot(Files::FullPath(file));
    const SharedContent content{"Share", ShareText(), isSaved ? file : ""};
    const auto onClosed = [this, file](bool) {
        Files::Delete(file);
        SetGarageModeView(GarageModeEnum::ShareOffView);
    };
    ShareSheet::Open(content, WhileAlive(this, onClosed));
}

} // namespace zento
