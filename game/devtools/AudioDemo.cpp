#include "game/core/audio/AudioManager.h"
#include "game/core/ui/CustomButtonNormal.h"

namespace zento::AudioPooling_Demo {

// Closes the box with the sound settings when its first button is pressed, and saves the settings.
class Demo : public Component {
public:
    Ref<SceneObject> settingPopup;

    void FirstFrame() override {
        auto* closeButton = settingPopup ? settingPopup->GetInChildren<CustomButtonNormal>() : nullptr;
        if (closeButton) closeButton->onClick.Add(this, &Demo::Close);
    }
    void Close() {
        PlaySfx(SoundType::ButtonClick_Light);
        settingPopup->SetActive(false);
        if (AudioManager* audio = AudioManager::Instance()) audio->SaveAllPrefs();
        PlaySfx(SoundType::OnPopupClose);
    }
    void Describe(Fields& fields) override {
        Component::Describe(fields);
        fields("settingPopup", settingPopup);
    }
};
static const RegisterComponent<Demo> demo("AudioDemo");

} // namespace zento::AudioPooling_Demo
