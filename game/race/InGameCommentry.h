#pragma once
#include "engine/render/MeshView.h"
#include "engine/ui/WorldText.h"
#include "game/Game.h"

namespace zento {

// A caption beside the local car that praises a stunt: it swings in, stands for a moment, and swings out.
class InGameCommentry : public Component {
public:
    static inline Event<int> commentaryType; // 1 drift, 2 airborne, 3 top speed, 4 near miss, 5 near miss of the police
    int currentType = 0;                     // 0: none is shown

    void Describe(Fields& fields) override;
    void Created() override;
    void Frame() override;

private:
    void ShowCommentary(int type);
    void ShowOpacity();
    void Hide();

    Ref<WorldText> commentaryText, shadowText;
    Ref<MeshView> bg;
    float fastRotationSpeed = 360, slowRotationSpeed = 14; // degrees a second
    float angle = 0, opacity = 0;
    bool outSoundPlayed = false;
};

} // namespace zento
