/*
 * Sends a player's written message to the backend, together with a description of the device, and
 * thanks the player with a short animated toast. Editing the text switches the send button on or
 * off, and pressing it starts the request behind a loading indicator. An accepted reply clears the
 * input and plays the toast, while a refused one shows the backend's message and leaves the text
 * in place. One stored animation sequence drives the toast, and it is stopped whenever the form is
 * shown or hidden or a new toast begins.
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

// A form in which players write to the game's team.
class FeedBack : public Screen_Base_Anim {
public:
    void FirstFrame() override {
        feedBack_InputField->changed.Add(this, [this](const std::string& text) { save_CustomButton->SetInteractable(IsLongEnough(text)); });
    }
    void Show() override {
        // Hide() stops the animation but leaves the toast as it was at that moment, perhaps half
        // faded in, so it is reset before the form appears again.
        HideToast();
        Screen_Base_Anim::Show();
        // Text from an earlier visit may still be in the field, so the button can't wait for the
        // next edit to get its state.
        save_CustomButton->SetInteractable(IsLongEnough(feedBack_InputField->Text()));
    }
    void Hide(Action OnAnimComplete = {}) override {
        toast.Stop();
        Screen_Base_Anim::Hide(std::move(OnAnimComplete));
    }
    void DeviceBack() override {
        PlaySfx(SoundType::ButtonClick_Light);
        Screen_Base_Anim::DeviceBack();
    }
    void GameSettingApi() { SendFeedback(feedBack_InputField->Text()); } // called by the send button, despite its name

    void Describe(Fields& fields) override {
        Screen_Base_Anim::Describe(fields);
        fields("feedBack_InputField", feedBack_InputField)("save_CustomButton", save_CustomButton)("success_GO", success_GO);
        fields("success_Rect", success_Rect)("success_Img", success_Img)("success_Text", success_Text);
        fields.Operation("GameSettingApi", &FeedBack::GameSettingApi, this);
    }

private:
    static bool IsLongEnough(const std::string& text) {
        constexpr size_t minCharacters = 11;
        // Counts decoded characters rather than bytes, so an accented letter that takes two bytes
        // counts once. Outer spaces don't count: " Great game " has 10 characters and is too
        // short, "Great game!" has 11 and passes.
        return DecodeUtf8(Trimmed(text)).size() >= minCharacters;
    }

    // Returns the feedback with a description of the device.
    static FormFields MakeForm(const std::string& text) {
        // If the UTC offset is unknown, the form reports an offset of zero.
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

    void SendFeedback(const std::string& text) {
        ScreensManager::instance->ShowLoading(true);
        NetworkManager& network = *NetworkManager::instance;
        // Holds its own copy of the text, so a retry sends the same message whatever the field
        // contains by then.
        const auto retry = [this, text] { SendFeedback(text); };
        network.RegisterTimeOutErrorCallbacks(this, retry, nullptr);
        network.GetApiData(this, "save_feedback", MakeForm(text), [this](const ResponseData* reply) {
            ScreensManager::instance->HideLoading();
            // A reply without a response code counts as accepted, because 1 is the default.
            const bool isAccepted = reply->jObject["response_code"].ToInt(1) == 1;
            if (isAccepted) OnFeedbackSaved();
            else PopupManager::instance->ShowPopup(reply->jObject["msg"].ToText(), "ALERT", "OK");
        });
    }
    void OnFeedbackSaved() {
        feedBack_InputField->SetText("");
        GameManager::instance->FirebaseLogEvent("zen_feedback", "feedback_submit", "submit");
        ShowToast();
    }

    // ---- the toast that thanks the player ----

    void HideToast() {
        constexpr float startY = -50;
        toast.Stop();
        SetActive(success_GO, false);
        success_Img->SetAlpha(0);
        success_Text->SetAlpha(0);
        // Only the height is reset; the horizontal position from the layout is kept.
        success_Rect->SetAnchoredPosition({success_Rect->AnchoredPosition().x, startY});
    }
    void ShowToast() {
        constexpr float startDelay = 0.2f, slideSeconds = 1, fadeSeconds = 0.5f;
        // The fade-out begins when the slide ends, at 0.2 + 1 = 1.2 seconds. The fade-in runs from
        // 0.2 to 0.7, so the toast is fully opaque for half a second and gone at 1.7.
        constexpr float fadeOutStart = startDelay + slideSeconds;
        HideToast(); // moves the toast back to its start
        SetActive(success_GO, true);
        toast = TweenSequence(this);
        toast.Insert(startDelay, TweenAlpha(*success_Text, 1, fadeSeconds)).Insert(startDelay, TweenAlpha(*success_Img, 1, fadeSeconds));
        toast.Insert(startDelay, TweenAnchoredPosition(*success_Rect, Axis::Y, 0, slideSeconds));
        toast.Insert(fadeOutStart, TweenAlpha(*success_Text, 0, fadeSeconds)).Insert(fadeOutStart, TweenAlpha(*success_Img, 0, fadeSeconds));
        toast.Then([this] { SetActive(success_GO, false); });
    }

    Ref<InputField> feedBack_InputField;
    Ref<CustomButton> save_CustomButton;
    Ref<SceneObject> success_GO;
    Ref<UiRect> success_Rect;
    Ref<Picture> success_Img;
    Ref<Label> success_Text;
    // Kept as a field so that a running animation can be stopped from Hide() and HideToast().
    Sequence toast;
};
static const RegisterComponent<FeedBack> feedBack("FeedBack");

} // namespace zento
