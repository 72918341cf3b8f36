#pragma once
#include "game/core/audio/AudioManager.h"

namespace zento {

// Base class of the controls in the settings that change the volume of a group.
class AudioComponent : public Component {
public:
    AudioComponentSettingType type = AudioComponentSettingType::Master;
    void Describe(Fields& fields) override;
};

// Connects the Slider on the same object to the volume of the group.
class AudioSlider : public AudioComponent {
public:
    void Created() override;
    void Activated() override;

private:
    Ref<Slider> slider;
};

// Connects the Toggle on the same object to the switch that turns the group on or off.
class AudioToggle : public AudioComponent {
public:
    void Created() override;
    void Activated() override;

private:
    Ref<Toggle> toggle;
};

} // namespace zento
