#include "game/core/audio/AudioManager.h"
#include "game/core/ui/CustomButtonNormal.h"

namespace zento::AudioPooling_Demo {

// Closes a box of sound settings with its first button.
class Demo : public Component {
public:
    Ref<SceneObject> settingPopup;

    void FirstFrame() override {
        auto* button = settingPopup ? settingPopup->GetInChildren<CustomButtonNormal>() : nullptr;
        if (button) button->onClick.Add(this, &Demo::Close);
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
