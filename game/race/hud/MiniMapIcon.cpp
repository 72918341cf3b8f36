/*
 * Registers the map icon and the component that links an object to its icon, and passes changes of
 * sprite, colour and size on to the icon's picture.
 */
#include "game/race/hud/MiniMapIcon.h"

namespace zento {

static const RegisterComponent<MiniMapIcon> miniMapIcon("MiniMapIcon");
static const RegisterComponent<MiniMapWorldObject> miniMapWorldObject("MiniMapWorldObject");

void MiniMapIcon::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("Image", Image)("RectTransform", RectTransform)("IconRectTransform", IconRectTransform);
    fields("policeIndicator_GO", policeIndicator_GO)("policeIndicator_Rect", policeIndicator_Rect);
}

void MiniMapIcon::SetIcon(const SpriteAsset& sprite) {
    if (Image) Image->SetSprite(sprite);
}

void MiniMapIcon::SetColor(const Colour& colour) {
    if (Image) Image->SetColour(colour);
}

// Sets the same scale on the icon itself and on its picture, if it has one.
void MiniMapIcon::SetSize(Vector3 scale) {
    transform.SetLocalScale(scale);
    if (Image) Image->transform.SetLocalScale(scale);
}

} // namespace zento
