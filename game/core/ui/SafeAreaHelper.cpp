/*
 * Keeps rectangles matched to the safe area that DeviceNotchManager provides. Both components
 * apply the current state once when activated, then again on each OnSafeAreaChange, and remove
 * their listener under the same `this` key when deactivated. One copies the event's anchors into
 * its rectangle, the other ignores them and lets the manager place the rectangle.
 */
#include "game/core/ui/SafeAreaHelper.h"

#include "engine/ui/UiRect.h"
#include "game/core/ui/DeviceNotchManager.h"

namespace zento {

static const RegisterComponent<SafeAreaHelper> safeAreaHelper("SafeAreaHelper");
static const RegisterComponent<SafeAreaBlockHelper> safeAreaBlockHelper("SafeAreaBlockHelper");

void SafeAreaHelper::Activated() {
    DeviceNotchManager* manager = DeviceNotchManager::Instance();
    if (!m_Rect) m_Rect = UiRect::On(object);
    if (!manager || !m_Rect) return;
    manager->OnSafeAreaChange.Add(this, &SafeAreaHelper::UpdateRect);
    // Applies the current anchors directly, so the rectangle is right before the next change is
    // raised.
    UpdateRect(manager->safeAreaAnchorMin, manager->safeAreaAnchorMax);
}

void SafeAreaHelper::Deactivated() {
    if (DeviceNotchManager* manager = DeviceNotchManager::Instance()) manager->OnSafeAreaChange.Remove(this);
}

void SafeAreaHelper::UpdateRect(Vector2 anchorMin, Vector2 anchorMax) {
    if (m_Rect) m_Rect->SetAnchors(anchorMin, anchorMax);
}

void SafeAreaHelper::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("m_Rect", m_Rect);
}

void SafeAreaBlockHelper::Activated() {
    DeviceNotchManager* manager = DeviceNotchManager::Instance();
    if (!manager) return;
    manager->OnSafeAreaChange.Add(this, [this](Vector2, Vector2) { UpdateRect(); });
    UpdateRect();
}

void SafeAreaBlockHelper::Deactivated() {
    if (DeviceNotchManager* manager = DeviceNotchManager::Instance()) manager->OnSafeAreaChange.Remove(this);
}

void SafeAreaBlockHelper::UpdateRect() {
    DeviceNotchManager* manager = DeviceNotchManager::Instance();
    // Activated adds the listener without checking `m_Rect`, so a null rectangle has to be caught
    // here.
    if (manager && m_Rect) manager->ApplyRectToSafeScreenAspect(*m_Rect);
}

void SafeAreaBlockHelper::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("m_Rect", m_Rect)("m_LeftRect", m_LeftRect)("m_RightRect", m_RightRect)("m_TopRect", m_TopRect)("m_BottomRect", m_BottomRect);
}

} // namespace zento
