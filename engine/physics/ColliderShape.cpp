#include "engine/physics/ColliderShape.h"

#include "engine/physics/BulletFrame.h"

#include <BulletCollision/CollisionDispatch/btInternalEdgeUtility.h>
#include <BulletCollision/CollisionShapes/btConvexPolyhedron.h>
#include <btBulletCollisionCommon.h>

#include <algorithm>
#include <cmath>
#include <map>
#include <tuple>

namespace engine {

static float ClampSize(float size) {
    constexpr float minSize = 0.001f; // m
    constexpr float maxSize = 1e5f;   // m
    return std::isfinite(size) ? std::clamp(std::abs(size), minSize, maxSize) : minSize;
}

// ---- triangle meshes ----

// The triangles of a mesh at one scale, in the form that Bullet needs.
struct ColliderShape::Triangles {
    std::shared_ptr<const MeshData> mesh; // keeps the mesh alive, because its address is the key in GetOrCreateTriangles
    std::vector<btVector3> corners;
    std::vector<int> indices; // three corners per triangle
    btTriangleIndexVertexArray bulletView;
    std::unique_ptr<btBvhTriangleMeshShape> bulletShape; // null if there are no triangles
    btTriangleInfoMap edgeInfo;

    Triangles(std::shared_ptr<const MeshData> sourceMesh, Vector3 scale) : mesh(std::move(sourceMesh)) {
        CopyTriangles(scale);
        if (!indices.empty()) CreateBulletShape();
    }

    void CopyTriangles(Vector3 scale) {
        for (const MeshData::Vertex& vertex : mesh->vertices) corners.push_back(ToBullet(vertex.position * scale));

        // A mirrored triangle would face the wrong way, so its corners have to be listed in reverse order. The conversion to Bullet's
        // coordinates mirrors once, and each negative scale mirrors once more.
        const bool isMirrored = scale.x * scale.y * scale.z > 0;
        for (const MeshData::Part& part : mesh->parts)
            for (size_t i = 0; i + 2 < part.indices.size(); i += 3) AddTriangle(part.indices[i], part.indices[i + 1], part.indices[i + 2], isMirrored);
    }

    void AddTriangle(uint32_t a, uint32_t b, uint32_t c, bool isMirrored) {
        const bool hasAllCorners = std::max({a, b, c}) < corners.size();
        if (!hasAllCorners) return;
        const bool hasNoArea = (corners[b] - corners[a]).cross(corners[c] - corners[a]).length2() < 1e-12f;
        if (hasNoArea) return;
        if (isMirrored) std::swap(b, c);
        indices.insert(indices.end(), {int(a), int(b), int(c)});
    }

    void CreateBulletShape() {
        btIndexedMesh indexedMesh;
        indexedMesh.m_numTriangles = int(indices.size() / 3);
        indexedMesh.m_triangleIndexBase = reinterpret_cast<const unsigned char*>(indices.data());
        indexedMesh.m_triangleIndexStride = 3 * sizeof(int);
        indexedMesh.m_numVertices = int(corners.size());
        indexedMesh.m_vertexBase = reinterpret_cast<const unsigned char*>(corners.data());
        indexedMesh.m_vertexStride = sizeof(btVector3);
        bulletView.addIndexedMesh(indexedMesh);

        constexpr bool usesCompressedBounds = true;
        bulletShape = std::make_unique<btBvhTriangleMeshShape>(&bulletView, usesCompressedBounds);
        bulletShape->setMargin(0);
        btGenerateInternalEdgeInfo(bulletShape.get(), &edgeInfo); // keeps bodies from bumping into the edges between the triangles of a flat surface
    }
};

btVector3 ColliderShape::TriangleNormal(int triangleIndex) const {
    const auto corner = [&](int i) { return triangles->corners[size_t(triangles->indices[size_t(3 * triangleIndex + i)])]; };
    return (corner(1) - corner(0)).cross(corner(2) - corner(0)).normalized();
}

static std::shared_ptr<ColliderShape::Triangles> GetOrCreateTriangles(const std::shared_ptr<const MeshData>& mesh, Vector3 scale) {
    static std::map<std::tuple<const MeshData*, float, float, float>, std::weak_ptr<ColliderShape::Triangles>> cache;
    std::weak_ptr<ColliderShape::Triangles>& cachedTriangles = cache[{mesh.get(), scale.x, scale.y, scale.z}];
    std::shared_ptr<ColliderShape::Triangles> triangles = cachedTriangles.lock();
    if (triangles) return triangles;

    const auto isUnused = [&](const auto& entry) { return &entry.second != &cachedTriangles && entry.second.expired(); };
    std::erase_if(cache, isUnused);
    triangles = std::make_shared<ColliderShape::Triangles>(mesh, scale);
    cachedTriangles = triangles;
    return triangles;
}

// ---- convex shapes ----

static std::unique_ptr<btCollisionShape> CreateHull(const MeshData& mesh, Vector3 scale) {
    constexpr float margin = 0.01f; // m; Bullet makes the hull this much larger than the mesh
    if (mesh.vertices.empty()) return nullptr;
    auto hull = std::make_unique<btConvexHullShape>();
    for (const MeshData::Vertex& vertex : mesh.vertices) hull->addPoint(ToBullet(vertex.position * scale), false);
    hull->optimizeConvexHull(); // removes the points inside the hull
    hull->recalcLocalAabb();
    hull->setMargin(margin);
    // Don't call initializePolyhedralFeatures here. Bullet would then compare all faces and edges of two touching hulls. For hulls with
    // many faces, that takes milliseconds per step.
    return hull;
}

static std::unique_ptr<btCollisionShape> CreateCapsule(const ColliderGeometry& geometry, Vector3 scale) {
    const int axis = std::clamp(geometry.axis, 0, 2);
    const float scales[] = {std::abs(scale.x), std::abs(scale.y), std::abs(scale.z)};
    const float scaleAcross = std::max(scales[(axis + 1) % 3], scales[(axis + 2) % 3]);
    const float radius = ClampSize(geometry.radius * scaleAcross);
    const float fullHeight = ClampSize(geometry.height * scales[axis]);
    const float heightWithoutCaps = std::max(fullHeight - 2 * radius, 0.0f);
    if (axis == 0) return std::make_unique<btCapsuleShapeX>(radius, heightWithoutCaps);
    if (axis == 1) return std::make_unique<btCapsuleShape>(radius, heightWithoutCaps);
    return std::make_unique<btCapsuleShapeZ>(radius, heightWithoutCaps);
}

static btConvexPolyhedron ComputeFacesOfCube() {
    btBoxShape cube(btVector3(1, 1, 1));
    cube.initializePolyhedralFeatures();
    return *cube.getConvexPolyhedron();
}

// Computing the faces of a box takes Bullet a long time. So the faces of a cube are computed only once, and then stretched for each box.
static btConvexPolyhedron FacesOfBox(const btVector3& halfSize) {
    static const btConvexPolyhedron cubeFaces = ComputeFacesOfCube(); // a cube with sides of 2 m, so that its half size is 1
    btConvexPolyhedron faces = cubeFaces;
    for (int i = 0; i < faces.m_vertices.size(); ++i) faces.m_vertices[i] *= halfSize;
    for (int i = 0; i < faces.m_faces.size(); ++i) {
        btScalar* plane = faces.m_faces[i].m_plane; // the normal, then the distance from the centre
        plane[3] *= std::abs(plane[0]) * halfSize.x() + std::abs(plane[1]) * halfSize.y() + std::abs(plane[2]) * halfSize.z();
    }
    faces.m_extents = halfSize;                                            // half the size of the largest box that fits inside
    faces.m_radius = std::min({halfSize.x(), halfSize.y(), halfSize.z()}); // radius of the largest sphere that fits inside
    return faces;
}

// Tells Bullet the faces of the box. Then a whole face of a car touches a wall at once, and the car doesn't roll over.
static std::unique_ptr<btCollisionShape> CreateBox(const btVector3& halfSize) {
    btConvexPolyhedron faces = FacesOfBox(halfSize);
    auto box = std::make_unique<btBoxShape>(halfSize);
    box->setPolyhedralFeatures(faces);
    return box;
}

ColliderShape CreateShape(const ColliderGeometry& geometry, Vector3 scale) {
    ColliderShape result;
    switch (geometry.kind) {
    case ColliderGeometry::Kind::Box: {
        const Vector3 halfSize = geometry.size * scale * 0.5f;
        result.bulletShape = CreateBox({ClampSize(halfSize.x), ClampSize(halfSize.y), ClampSize(halfSize.z)});
        break;
    }
    case ColliderGeometry::Kind::Sphere: {
        const float largestScale = std::max({std::abs(scale.x), std::abs(scale.y), std::abs(scale.z)});
        result.bulletShape = std::make_unique<btSphereShape>(ClampSize(geometry.radius * largestScale));
        break;
    }
    case ColliderGeometry::Kind::Capsule: result.bulletShape = CreateCapsule(geometry, scale); break;
    case ColliderGeometry::Kind::ConvexHull:
        if (geometry.mesh) result.bulletShape = CreateHull(*geometry.mesh, scale);
        break;
    case ColliderGeometry::Kind::TriangleMesh:
        if (!geometry.mesh) break;
        result.triangles = GetOrCreateTriangles(geometry.mesh, scale);
        // The triangles are shared, but each collider needs a shape object of its own: the shape's user pointer identifies the collider.
        if (result.triangles->bulletShape)
            result.bulletShape = std::make_unique<btScaledBvhTriangleMeshShape>(result.triangles->bulletShape.get(), btVector3(1, 1, 1));
        break;
    }
    return result;
}

} // namespace engine
