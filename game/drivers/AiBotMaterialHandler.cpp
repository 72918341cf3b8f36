/*
 * Repaints the car through the non-null entries of lodMeshes in one of two ways: it writes a
 * colour into the material that OwnMaterial() returns, or it hands the meshes one shared material
 * in place of theirs.
 */
#include "game/drivers/AiBotMaterialHandler.h"

#include "engine/render/MeshView.h"

namespace zento {

static const RegisterComponent<AiBotMaterialHandler> aiBotMaterialHandler("AiBotMaterialHandler");

void AiBotMaterialHandler::Describe(Fields& fields) {
    Component::Describe(fields);
    fields("lodMeshes", lodMeshes)("solidMaterial", solidMaterial)("decalMaterial", decalMaterial);
}

void AiBotMaterialHandler::ChangeMaterials(Colour colour) {
    for (MeshView* view : lodMeshes)
        if (view) view->OwnMaterial().SetColour("_BaseColor", colour);
}

void AiBotMaterialHandler::ChangeMaterials(const std::shared_ptr<const Material>& material) {
    for (MeshView* view : lodMeshes)
        if (view) view->SetAllMaterials(material);
}

} // namespace zento
