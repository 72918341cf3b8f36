#pragma once
#include "game/Game.h"

namespace zento {

// Keeps a rectangle inside the safe area.
class SafeAreaHelper : public Component {
public:
    Ref<UiRect> m_Rect; // its own when none
    void Activated() override;
    void Deactivated() override;
    void Describe(Fields& fields) override;

private:
    void Apply(Vector2 anchorMin, Vector2 anchorMax);
};

// Keeps a rectangle inside what the safe area and the designed proportions cover together.
class SafeAreaBlockHelper : public Component {
public:
    Ref<UiRect> m_Rect;
    Ref<UiRect> m_LeftRect, m_RightRect, m_TopRect, m_BottomRect;
    void Activated() override;
    void Deactivated() override;
    void Describe(Fields& fields) override;

private:
    void Apply(Vector2 anchorMin, Vector2 anchorMax);
};

} // namespace zento
