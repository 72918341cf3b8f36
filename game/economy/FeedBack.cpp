/*
 * Lets a player type a message and posts it to the server together with a description of the
 * device. The send button follows the text: its length is checked again on each edit and each time
 * the screen is shown. GameSettingApi starts the request; an accepted reply empties the field,
 * logs the event and plays a short toast, while a refused one opens a box and leaves the text
 * where it is. The toast is a single Sequence, which HideToast stops and resets before it is
 * played again.
 */
#include "engine/device/Device.h"
#include "engine/time/LocalTime.h"
#include "engine/ui/Font.h"
#include "engine/ui/InputField.h"
#include "engine/ui/UiTweens.h"
#include "game/core/GameManager.h"
#include "game/core/TypedText.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/ui/CustomButton.h"
#include "game/core/ui/LayoutParts.h"
#include "game/core/ui/PopupManager.h"
#include "game/core/ui/Screen_Base_Anim.h"
#include "game/core/ui/ScreensManager.h"
#include "game/online/rest/NetworkManager.h"

namespace zento {

// What players tell the makers.
class FeedBack : public Screen_Base_Anim {
public:
    void FirstFrame() override {
        feedBack_InputField->changed.Add(this, [this](const std::string& text) { save_CustomButton->SetInteractable(IsLongEnough(text)); });
    }
    void Show() override {
        HideToast();
        Screen_Base_Anim::Show();
        // The field can still hold text from an earlier visit, since only an accepted reply
        // empties it, so the button is set here without waiting for an edit.
        save_CustomButton->SetInteractable(IsLongEnough(feedBack_InputField->Text()));
    }
    void Hide(Action OnAnimComplete = {}) override {
        // Stopped here so that the toast doesn't run on while the screen goes; the next Show puts
        // its parts back to their start.
        toast.Stop();
        Screen_Base_Anim::Hide(std::move(OnAnimComplete));
    }
    void DeviceBack() override {
        PlaySfx(SoundType::ButtonClick_Light);
        Screen_Base_Anim::DeviceBack();
    }
    void GameSettingApi() { Send(feedBack_InputField->Text()); }

    void Describe(Fields& fields) override {
        Screen_Base_Anim::Describe(fields);
        fields("feedBack_InputField", feedBack_InputField)("save_CustomButton", save_CustomButton)("success_GO", success_GO);
        fields("success_Rect", success_Rect)("success_Img", success_Img)("success_Text", success_Text);
        fields.Operation("GameSettingApi", &FeedBack::GameSettingApi, this);
    }

private:
    // Blanks at the ends don't count, and the text is decoded first so that a letter of several
    // bytes counts once. The limit itself is still too short: 10 characters are refused, 11 pass.
    static bool IsLongEnough(const std::string& text) {
        constexpr size_t tooShort = 10; // characters
        return DecodeUtf8(Trimmed(text)).size() > tooShort;
    }

    static FormFields FormOf(const std::string& text) {
        const DeviceInfo device = Device::Info();
        return {
            {"feedback", text},
            {"os_level", device.operatingSystem},
            {"device_model", device.model},
            {"device_width", std::to_string(device.displayWidth)},
            {"device_height", std::to_string(device.displayHeight)},
            {"time_zone", UtcOffsetText(device.utcOffset.value_or(0))},
            {"network_type", device.reachability},
            {"ram", std::to_string(device.memoryMegabytes)},
            {"device_density", NumberText(device.dotsPerInch)},
            {"cpu_model", device.processor},
            {"cpu_core", std::to_string(device.processorCores)},
            {"gpu", device.graphics},
        };
    }

    void Send(const std::string& text) {
        ScreensManager::instance->ShowLoading(true);
        NetworkManager& network = *NetworkManager::instance;
        // The retry holds its own copy of the text, so it sends the same words even if the field
        // has changed since.
        network.RegisterTimeOutErrorCallbacks(
            this, [this, text] { Send(text); }, nullptr);
        network.GetApiData(this, "save_feedback", FormOf(text), [this](const ResponseData* reply) {
            ScreensManager::instance->HideLoading();
            if (reply->jObject["response_code"].ToInt(1) != 1) return PopupManager::instance->ShowPopup(reply->jObject["msg"].ToText(), "ALERT", "OK");
            feedBack_InputField->SetText("");
            GameManager::instance->FirebaseLogEvent("zen_feedback", "feedback_submit", "submit");
            ShowToast();
        });
    }

    static constexpr float toastStart = -50;
    void HideToast() {
        toast.Stop();
        SetActive(success_GO, false);
        success_Img->SetAlpha(0);
        success_Text->SetAlpha(0);
        success_Rect->SetAnchoredPosition({success_Rect->AnchoredPosition().x, toastStart});
    }
    void ShowToast() {
        constexpr float fade = 0.5f, start = 0.2f, slide = 1;
        HideToast();
        SetActive(success_GO, true);
        // Text and picture fade in from 0.2 to 0.7 s while the box slides from -50 to 0, arriving
        // at 1.2 s. Then both fade out until 1.7 s, and only after that is the object switched
        // off.
        toast = TweenSequence(this);
        toast.Insert(start, TweenAlpha(*success_Text, 1, fade)).Insert(start, TweenAlpha(*success_Img, 1, fade));
        toast.Insert(start, TweenAnchoredPosition(*success_Rect, Axis::Y, 0, slide));
        toast.Insert(start + slide, TweenAlpha(*success_Text, 0, fade)).Insert(start + slide, TweenAlpha(*success_Img, 0, fade));
        toast.Then([this] { SetActive(success_GO, false); });
    }

    Ref<InputField> feedBack_InputField;
    Ref<CustomButton> save_CustomButton;
    Ref<SceneObject> success_GO;
    Ref<UiRect> success_Rect;
    Ref<Picture> success_Img;
    Ref<Label> success_Text;
    Sequence toast;
};
static const RegisterComponent<FeedBack> feedBack("FeedBack");

} // namespace zento
