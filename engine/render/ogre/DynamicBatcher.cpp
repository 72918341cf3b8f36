#include "engine/render/ogre/DynamicBatcher.h"

namespace engine::ogre {

namespace {

// Counts how often OGRE has begun to draw the scene for a camera or a light. A batch from an earlier count is out of date.
class RenderPassCounter : public Ogre::SceneManager::Listener {
public:
    uint64_t currentPass = 1;
    void preFindVisibleObjects(Ogre::SceneManager*, Ogre::SceneManager::IlluminationRenderStage, Ogre::Viewport*) override { ++currentPass; }
};
RenderPassCounter passCounter;

// Multiplies two colours with 8 bits per channel.
uint32_t MultiplyColours(uint32_t a, uint32_t b) {
    uint32_t result = 0;
    for (int shift = 0; shift < 32; shift += 8) {
        const uint32_t channelA = a >> shift & 0xFF;
        const uint32_t channelB = b >> shift & 0xFF;
        const uint32_t product = (channelA * channelB + 127) / 255;
        result |= product << shift;
    }
    return result;
}

MeshData::Vertex Transformed(const MeshData::Vertex& vertex, const Ogre::Affine3& transform, uint32_t tint) {
    const auto rotatedAndScaled = [&transform](Vector3 v, int row) { return transform[row][0] * v.x + transform[row][1] * v.y + transform[row][2] * v.z; };
    const auto translation = [&transform](int row) { return transform[row][3]; };
    const Vector3 position = vertex.position, normal = vertex.normal;
    MeshData::Vertex result;
    result.position.x = rotatedAndScaled(position, 0) + translation(0);
    result.position.y = rotatedAndScaled(position, 1) + translation(1);
    result.position.z = rotatedAndScaled(position, 2) + translation(2);
    result.normal = {rotatedAndScaled(normal, 0), rotatedAndScaled(normal, 1), rotatedAndScaled(normal, 2)};
    result.uv = vertex.uv;
    constexpr uint32_t white = 0xFFFFFFFFu;
    result.colour = tint == white ? vertex.colour : MultiplyColours(vertex.colour, tint);
    return result;
}

// Returns the camera's position as (x, y, z, 1). An orthographic camera is infinitely far away: (direction towards the camera, 0).
Ogre::Vector4 HomogeneousPosition(const Ogre::Camera& camera) {
    if (camera.getProjectionType() == Ogre::PT_PERSPECTIVE) return Ogre::Vector4(camera.getDerivedPosition());
    return Ogre::Vector4(-camera.getDerivedDirection(), 0);
}

std::unique_ptr<DynamicBatcher> CreateShadowBatcher(bool isDoubleSided) {
    const std::shared_ptr<Material> material = Material::Make();
    material->SetDoubleSided(isDoubleSided);
    return std::make_unique<DynamicBatcher>(*material);
}

// Returns the batcher for shadow passes. It accepts all materials, because colours and textures don't matter for a shadow.
DynamicBatcher& GetShadowBatcher(bool isDoubleSided) {
    static const std::unique_ptr<DynamicBatcher> singleSided = CreateShadowBatcher(false), doubleSided = CreateShadowBatcher(true);
    return isDoubleSided ? *doubleSided : *singleSided;
}

} // namespace

// The merged mesh for one technique and one queue.
class DynamicBatcher::Batch : public Ogre::Renderable {
public:
    Batch(const Surface& surface, unsigned short technique, uint8_t queue)
        : surface(surface), technique(technique), queue(queue), isDoubleSided(FirstPass(surface.material).getCullingMode() == Ogre::CULL_NONE) {}
    bool IsFor(unsigned short otherTechnique, uint8_t otherQueue) const { return technique == otherTechnique && queue == otherQueue; }
    bool IsEmpty() const { return pass != passCounter.currentPass || indexCount == 0; }

    // Adds the triangles of a part that face the current camera.
    void Add(const BatchGeometry& geometry, const Drawable& drawable, uint32_t tint) {
        if (pass != passCounter.currentPass) BeginPass(drawable);
        ReserveRoomFor(geometry);

        const Ogre::Affine3& transform = drawable._getParentNodeFullTransform();
        const bool isMirrored = transform.determinant() < 0;
        // Both sides of a double-sided triangle are visible. With a zero vector as the camera's position, no triangle counts as facing away.
        const Ogre::Vector4 localCameraPosition = isDoubleSided ? Ogre::Vector4::ZERO : transform.inverse() * HomogeneousPosition(drawable.CurrentCamera());

        constexpr uint32_t notAdded = UINT32_MAX;
        newIndices.assign(geometry.vertices.size(), notAdded);
        for (size_t triangle = 0; triangle < geometry.trianglePlanes.size(); ++triangle) {
            const bool facesAway = geometry.trianglePlanes[triangle].dotProduct(localCameraPosition) < -1e-4f;
            if (facesAway) continue;
            uint32_t* corners = indices.data() + indexCount;
            for (size_t i = 0; i < 3; ++i) {
                const uint32_t index = geometry.indices[triangle * 3 + i];
                if (newIndices[index] == notAdded) {
                    newIndices[index] = uint32_t(vertexCount);
                    vertices[vertexCount] = Transformed(geometry.vertices[index], transform, tint);
                    ++vertexCount;
                }
                corners[i] = newIndices[index];
            }
            if (isMirrored) std::swap(corners[0], corners[1]); // otherwise, the triangle would face the other way
            indexCount += 3;
        }
    }

private:
    void BeginPass(const Drawable& firstDrawable) {
        pass = passCounter.currentPass;
        vertexCount = 0;
        indexCount = 0;
        isUploaded = false;
        litDrawable = &firstDrawable;
    }
    void ReserveRoomFor(const BatchGeometry& geometry) {
        const size_t neededVertices = vertexCount + geometry.vertices.size();
        const size_t neededIndices = indexCount + geometry.indices.size();
        if (vertices.size() < neededVertices) vertices.resize(neededVertices * 3 / 2);
        if (indices.size() < neededIndices) indices.resize(neededIndices * 3 / 2);
    }

    const Ogre::MaterialPtr& getMaterial() const override { return surface.material; }
    Ogre::Technique* getTechnique() const override { return surface.material->getTechnique(technique); }
    void getRenderOperation(Ogre::RenderOperation& operation) override {
        // OGRE calls this function when all parts have been added.
        if (!isUploaded) gpuMesh.Write(std::span(vertices).first(vertexCount), std::span(indices).first(indexCount));
        isUploaded = true;
        indexRange.indexBuffer = gpuMesh.indexBuffer;
        indexRange.indexCount = indexCount;
        operation.vertexData = &gpuMesh.vertexData;
        operation.indexData = &indexRange;
        operation.useIndexes = true;
        operation.operationType = Ogre::RenderOperation::OT_TRIANGLE_LIST;
    }
    void getWorldTransforms(Ogre::Matrix4* transform) const override { *transform = Ogre::Matrix4::IDENTITY; }
    Ogre::Real getSquaredViewDepth(const Ogre::Camera*) const override { return 0; }
    const Ogre::LightList& getLights() const override { return litDrawable->queryLights(); }

    const Surface surface;
    const unsigned short technique;
    const uint8_t queue;
    const bool isDoubleSided;

    uint64_t pass = 0;                     // the render pass that the content is for
    const Drawable* litDrawable = nullptr; // OGRE uses the lights of this object for the whole batch
    // Both lists only ever grow, to avoid allocations. The counts tell how much of them is in use.
    std::vector<MeshData::Vertex> vertices;
    std::vector<uint32_t> indices;
    size_t vertexCount = 0, indexCount = 0;
    std::vector<uint32_t> newIndices; // maps vertices of the part that is being added to indices of `vertices`

    GpuMesh gpuMesh{GpuMesh::VertexLayout::Mesh, GpuMesh::Usage::Dynamic};
    Ogre::IndexData indexRange;
    bool isUploaded = false;
};

DynamicBatcher::DynamicBatcher(const Material& material) : material(material.Copy()) { this->material->SetColour("_BaseColor", Colour::White()); }
DynamicBatcher::~DynamicBatcher() = default;
void DynamicBatcher::Release() { batches.clear(); }

void DynamicBatcher::Add(const Drawable::Part& part, Ogre::RenderQueue& renderQueue) {
    const bool isShadowPass = stage->scene->_getCurrentRenderStage() == Ogre::SceneManager::IRS_RENDER_TO_TEXTURE;
    if (isShadowPass) {
        DynamicBatcher& shadowBatcher = GetShadowBatcher(material->IsDoubleSided());
        if (this != &shadowBatcher) {
            shadowBatcher.Add(part, renderQueue);
            return;
        }
    }

    const uint8_t queue = part.surface.queue;
    Batch& batch = FindOrCreateBatch(part.TechniqueIndex(), queue);
    const bool wasEmpty = batch.IsEmpty();
    batch.Add(*part.batchGeometry, *part.drawable, part.surface.tint);
    if (wasEmpty && !batch.IsEmpty()) renderQueue.addRenderable(&batch, queue, part.surface.priority);
}

DynamicBatcher::Batch& DynamicBatcher::FindOrCreateBatch(unsigned short technique, uint8_t queue) {
    for (const std::unique_ptr<Batch>& batch : batches)
        if (batch->IsFor(technique, queue)) return *batch;
    if (batches.empty()) {
        // Batches need the counter. Another batcher may have added it to the scene already. Remove it first, so that it isn't added twice.
        stage->scene->removeListener(&passCounter);
        stage->scene->addListener(&passCounter);
    }
    return *batches.emplace_back(std::make_unique<Batch>(GetSurface(*material), technique, queue));
}

std::shared_ptr<DynamicBatcher> GetDynamicBatcher(const Material& material) {
    static std::vector<std::weak_ptr<DynamicBatcher>> batchers;
    std::erase_if(batchers, [](const auto& batcher) { return batcher.expired(); });
    for (const auto& weakBatcher : batchers) {
        const std::shared_ptr<DynamicBatcher> batcher = weakBatcher.lock();
        if (!batcher->material->DiffersOnlyInBaseColour(material)) continue;
        GetSurface(*batcher->material); // updates the surface, in case lamp light was switched on or off
        return batcher;
    }
    const auto batcher = std::make_shared<DynamicBatcher>(material);
    batchers.push_back(batcher);
    return batcher;
}

} // namespace engine::ogre
