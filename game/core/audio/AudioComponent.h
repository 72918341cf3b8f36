#pragma once
#include "game/core/audio/AudioManager.h"

namespace zento {

// Binds a control to the level or the switch of a group.
class AudioComponent : public Component {
public:
    AudioComponentSettingType type = AudioComponentSettingType::Master;
    void Describe(Fields& fields) override;
};

class AudioSlider : public AudioComponent {
public:
    void Created() override;
    void Activated() override;

private:
    Ref<Slider> slider;
};

class AudioToggle : public AudioComponent {
public:
    void Created() override;
    void Activated() override;

private:
    Ref<Toggle> toggle;
};

} // namespace zento
