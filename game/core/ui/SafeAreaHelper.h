#pragma once
#include "game/Game.h"

namespace zento {

// Makes a rectangle cover the safe area of the screen, see DeviceNotchManager.
class SafeAreaHelper : public Component {
public:
    Ref<UiRect> m_Rect; // if null, the rectangle of this object is used
    void Activated() override;
    void Deactivated() override;
    void Describe(Fields& fields) override;

private:
    void UpdateRect(Vector2 anchorMin, Vector2 anchorMax);
};

// Makes a rectangle cover the "safe screen aspect" area of DeviceNotchManager.
class SafeAreaBlockHelper : public Component {
public:
    Ref<UiRect> m_Rect;
    Ref<UiRect> m_LeftRect, m_RightRect, m_TopRect, m_BottomRect; // for other components; not used here
    void Activated() override;
    void Deactivated() override;
    void Describe(Fields& fields) override;

private:
    void UpdateRect();
};

} // namespace zento
