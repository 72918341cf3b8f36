/*
 * Lets sliders and toggles in the settings control AudioManager's volume groups. Each activation
 * shows the group's current state first and then listens for changes by the player.
 */
#include "game/core/audio/AudioComponent.h"

#include "engine/data/Log.h"
#include "engine/ui/Slider.h"
#include "engine/ui/Toggle.h"

namespace zento {

static const RegisterComponent<AudioSlider> audioSlider("AudioSlider");
static const RegisterComponent<AudioToggle> audioToggle("AudioToggle");

std::span<const EnumName> NamesOf(AudioComponentSettingType) {
    static constexpr EnumName names[] = {{0, "Master"}, {1, "Bgm"}, {2, "Sfx"}, {3, "Ambient"}};
    return names;
}

void AudioComponent::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("group", type); // in templates, "type" is already the type of the component
}

void AudioSlider::Created() {
    slider = object.Get<Slider>();
    if (!slider) return LogError(object.Path(), ": an AudioSlider needs a Slider beside it.");
    // The lower end isn't 0 because a gain of 0 has no finite decibel value; 0.0001 is -80 dB.
    slider->SetRange(0.0001f, 1);
}

void AudioSlider::Activated() {
    AudioManager* manager = AudioManager::Instance();
    if (!slider || !manager) return;
    // Without listeners, SetValue can't write the value straight back, and a second activation
    // can't add a second listener. Clear also removes listeners that others have added.
    slider->changed.Clear();
    slider->SetValue(manager->GetVolumeLevelSetting(type));
    slider->changed.Add(this, [this](float value) {
        if (AudioManager* audio = AudioManager::Instance()) audio->SetVolumeLevelSetting(type, value);
    });
}

void AudioToggle::Created() {
    toggle = object.Get<Toggle>();
    if (!toggle) LogError(object.Path(), ": an AudioToggle needs a Toggle beside it.");
}

void AudioToggle::Activated() {
    AudioManager* manager = AudioManager::Instance();
    if (!toggle || !manager) return;
    // Unlike the slider, this removes only its own listener.
    toggle->changed.Remove(this);
    toggle->SetOn(manager->GetVolumeIsOn(type));
    toggle->changed.Add(this, [this](bool isOn) {
        if (AudioManager* audio = AudioManager::Instance()) audio->SetVolumeIsOn(type, isOn);
    });
}

} // namespace zento
