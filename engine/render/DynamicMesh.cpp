/*
 * Holds the list of running meshes and registers the component.
 */
#include "engine/render/DynamicMesh.h"

namespace engine {

Roster<DynamicMesh> DynamicMesh::running;
static const RegisterComponent<DynamicMesh> registration("DynamicMesh");

} // namespace engine
