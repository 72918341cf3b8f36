/*
 * Places a GPU mesh in OGRE's scene and decides, for each camera, whether and how its parts are
 * drawn. The parts share the drawable's vertices and node, but each has its own index range and
 * surface. _notifyCurrentCamera stores the camera, the decision on visibility and the distance to
 * the box. Technique choice, queue order and batching read these values afterwards, so they hold
 * only for the latest camera.
 */
#include "engine/render/ogre/Drawable.h"

#include "engine/object/Transform.h"
#include "engine/render/ogre/DynamicBatcher.h"

#include <cmath>

namespace engine::ogre {

// ---- parts ----

void Drawable::Part::getRenderOperation(Ogre::RenderOperation& operation) {
    // The operation only points to this data, so the mesh and the part must stay alive until OGRE
    // has drawn it.
    operation.vertexData = &drawable->mesh->vertexData;
    operation.indexData = &indexRange;
    operation.useIndexes = true;
    operation.operationType = Ogre::RenderOperation::OT_TRIANGLE_LIST;
}

void Drawable::Part::getWorldTransforms(Ogre::Matrix4* transform) const {
    *transform = drawable->uiTransform ? *drawable->uiTransform : Ogre::Matrix4(drawable->_getParentNodeFullTransform());
}

unsigned short Drawable::Part::TechniqueIndex() const {
    const bool hasSingleTechnique = surface.material->getNumTechniques() == 1;
    const bool canBeInShadow = drawable->receivesShadows && drawable->distanceToCamera < shadowDistance;
    return hasSingleTechnique || canBeInShadow ? techniqueWithShadows : techniqueWithoutShadows;
}

// The depth is that of the node, not of the part's triangles, so all parts of one drawable tie
// when OGRE sorts by depth.
Ogre::Real Drawable::Part::getSquaredViewDepth(const Ogre::Camera* camera) const { return drawable->node->getSquaredViewDepth(camera); }

bool Drawable::Part::preRender(Ogre::SceneManager*, Ogre::RenderSystem* system) {
    if (beforeDraw) beforeDraw(*system);
    return true;
}

// ---- the whole object ----

Drawable::Drawable(std::shared_ptr<GpuMesh> mesh, Ogre::SceneManager& manager) : mesh(std::move(mesh)) {
    node = manager.getRootSceneNode()->createChildSceneNode();
    node->attachObject(this);
    mCastShadows = false;
}

// The node is destroyed through the scene manager that created it, so the drawable must not
// outlive that manager.
Drawable::~Drawable() {
    node->detachObject(this);
    node->getCreator()->destroySceneNode(node);
}

// Each part is allocated separately, so the returned reference stays valid while more parts are
// added, until ClearParts. The part keeps the index buffer that the mesh has at this moment;
// SetGeometry writes the mesh before it adds a part.
Drawable::Part& Drawable::AddPart(size_t firstIndex, size_t indexCount, const Surface& surface) {
    Part& part = *parts.emplace_back(std::make_unique<Part>());
    part.drawable = this;
    part.surface = surface;
    part.indexRange.indexBuffer = mesh->indexBuffer;
    part.indexRange.indexStart = firstIndex;
    part.indexRange.indexCount = indexCount;
    return part;
}

void Drawable::SetInScene(bool isInScene) {
    // OGRE doesn't accept a node that already has a parent, so a repeated call must end here.
    if (isInScene == IsInScene()) return;
    Ogre::Node* root = node->getCreator()->getRootSceneNode();
    if (isInScene) root->addChild(node);
    else root->removeChild(node);
}

void Drawable::SetTransform(const Transform& transform) {
    const Vector3 scale = transform.Scale();
    node->setPosition(ToOgre(transform.Position()));
    node->setOrientation(ToOgre(transform.Rotation()));
    node->setScale(scale.x, scale.y, scale.z);
}

void Drawable::SetBounds(const Bounds& bounds) {
    const Ogre::Vector3 centre = ToOgre(bounds.centre);
    const Ogre::Vector3 extents(bounds.extents.x, bounds.extents.y, bounds.extents.z);
    box.setExtents(centre - extents, centre + extents);
    // OGRE's bounding sphere is centred on the node, not on the box. With a centre 5 m from the
    // node and extents of length 3, the radius is 8.
    radius = centre.length() + extents.length();
    // Without this, the node would keep its old world bounds until it moves.
    if (mParentNode) mParentNode->needUpdate();
}

void Drawable::SetInfiniteBounds() {
    box.setInfinite();
    radius = 1e6f;
    if (mParentNode) mParentNode->needUpdate();
}

const Ogre::String& Drawable::getMovableType() const {
    static const Ogre::String type = "Drawable";
    return type;
}

void Drawable::_notifyCurrentCamera(Ogre::Camera* camera) {
    MovableObject::_notifyCurrentCamera(camera);
    currentCamera = camera;
    // In a shadow pass, `camera` belongs to the light. Its LOD camera is the camera that will see the shadow. Otherwise, both are the same.
    const Ogre::Camera& viewer = *camera->getLodCamera();
    const bool isShadowPass = &viewer != camera;

    const bool isLeftOutOfReflections = drawsOnlyScenery && !isScenery;
    const bool isWanted = !isLeftOutOfReflections && (!isDrawnFor || isDrawnFor(viewer, isShadowPass));
    isDrawnForCurrentCamera = isWanted && IsLargeEnoughFor(viewer, isShadowPass);
    // In a shadow pass, this is the distance to the light's camera, not to the viewer. Infinite
    // bounds count as distance 0, thus as nearest.
    if (isDrawnForCurrentCamera) distanceToCamera = box.isFinite() ? float(getWorldBoundingBox().distance(camera->getDerivedPosition())) : 0;
}

// Objects that cover only a few pixels aren't drawn. Small or distant objects cast no shadow.
bool Drawable::IsLargeEnoughFor(const Ogre::Camera& viewer, bool isShadowPass) const {
    if (!box.isFinite() || viewer.getProjectionType() != Ogre::PT_PERSPECTIVE) return true;
    const float distance = float((getWorldBoundingBox().getCenter() - viewer.getDerivedPosition()).length());
    const float halfImageHeight = distance * std::tan(float(viewer.getFOVy().valueRadians()) / 2); // metres, at that distance
    const float minRadius = isShadowPass ? 0.03f : 0.006f;                                         // as a fraction of half the image's height
    // For example, with a vertical field of view of 60 degrees and a distance of 100 m, half the
    // image is about 57.7 m high. The radius must exceed about 0.35 m to be drawn and 1.73 m to
    // cast a shadow.
    return getBoundingRadiusScaled() > halfImageHeight * minRadius;
}

void Drawable::_updateRenderQueue(Ogre::RenderQueue* queue) {
    // Draw near opaque objects first. They hide parts of those behind them, and hidden pixels cost no time.
    constexpr float metresPerStep = 15;
    constexpr float maxSteps = 30;
    // The queue of the first part decides for the whole drawable.
    const bool isOpaque = !parts.empty() && (parts.front()->surface.queue == OpaqueQueue || parts.front()->surface.queue == LodQueue);
    // At 100 m, this gives 6 steps; from 450 m on, it stays at 30. Other objects keep their plain
    // priority.
    const int distanceSteps = isOpaque && !uiTransform ? int(std::min(distanceToCamera / metresPerStep, maxSteps)) : 0;

    for (const auto& part : parts) {
        const bool canBeMerged = part->surface.batcher && part->batchGeometry && !part->batchGeometry->indices.empty();
        if (canBeMerged) part->surface.batcher->Add(*part, *queue);
        else if (part->indexRange.indexCount > 0) queue->addRenderable(part.get(), part->surface.queue, uint16_t(part->surface.priority + distanceSteps));
    }
}

void Drawable::visitRenderables(Ogre::Renderable::Visitor* visitor, bool) {
    constexpr unsigned short lodIndex = 0;
    constexpr bool isDebugRenderable = false;
    for (const auto& part : parts) visitor->visit(part.get(), lodIndex, isDebugRenderable);
}

} // namespace engine::ogre
