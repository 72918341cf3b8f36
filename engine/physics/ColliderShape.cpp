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

constexpr float smallest = 0.001f; // m
constexpr float largest = 1e5f;
constexpr float hullMargin = 0.01f; // by which a hull is larger than its mesh

static float Sane(float size) { return std::isfinite(size) ? std::clamp(std::abs(size), smallest, largest) : smallest; }

struct ColliderShape::Triangles {
    std::shared_ptr<const MeshData> mesh;
    std::vector<btVector3> corners;
    std::vector<int> indices;
    btTriangleIndexVertexArray view;
    std::unique_ptr<btBvhTriangleMeshShape> shape;
    btTriangleInfoMap edges;

    Triangles(std::shared_ptr<const MeshData> source, Vector3 scale) : mesh(std::move(source)) {
        for (const MeshData::Vertex& vertex : mesh->vertices) corners.push_back(ToBullet(vertex.position * scale));
        // Mirroring z turns the triangles inside out, and so does each negative scale.
        const bool isFlipped = scale.x * scale.y * scale.z > 0;
        for (const MeshData::Part& part : mesh->parts)
            for (size_t i = 0; i + 2 < part.indices.size(); i += 3) AddTriangle(part.indices[i], part.indices[i + 1], part.indices[i + 2], isFlipped);
        if (indices.empty()) return;
        btIndexedMesh indexed;
        indexed.m_numTriangles = int(indices.size() / 3);
        indexed.m_triangleIndexBase = reinterpret_cast<const unsigned char*>(indices.data());
        indexed.m_triangleIndexStride = 3 * sizeof(int);
        indexed.m_numVertices = int(corners.size());
        indexed.m_vertexBase = reinterpret_cast<const unsigned char*>(corners.data());
        indexed.m_vertexStride = sizeof(btVector3);
        view.addIndexedMesh(indexed);
        shape = std::make_unique<btBvhTriangleMeshShape>(&view, true);
        shape->setMargin(0);
        btGenerateInternalEdgeInfo(shape.get(), &edges); // so that nothing trips over the seams of a flat surface
    }
    void AddTriangle(uint32_t a, uint32_t b, uint32_t c, bool isFlipped) {
        if (std::max({a, b, c}) >= corners.size()) return;
        if ((corners[b] - corners[a]).cross(corners[c] - corners[a]).length2() < 1e-12f) return;
        if (isFlipped) std::swap(b, c);
        indices.insert(indices.end(), {int(a), int(b), int(c)});
    }
};

btVector3 ColliderShape::FaceNormal(int triangle) const {
    const auto corner = [&](int i) { return triangles->corners[size_t(triangles->indices[size_t(3 * triangle + i)])]; };
    return (corner(1) - corner(0)).cross(corner(2) - corner(0)).normalized();
}

static std::shared_ptr<ColliderShape::Triangles> ShareTriangles(const std::shared_ptr<const MeshData>& mesh, Vector3 scale) {
    static std::map<std::tuple<const MeshData*, float, float, float>, std::weak_ptr<ColliderShape::Triangles>> prepared;
    std::weak_ptr<ColliderShape::Triangles>& place = prepared[{mesh.get(), scale.x, scale.y, scale.z}];
    std::shared_ptr<ColliderShape::Triangles> triangles = place.lock();
    if (triangles) return triangles;
    std::erase_if(prepared, [&](const auto& entry) { return &entry.second != &place && entry.second.expired(); });
    triangles = std::make_shared<ColliderShape::Triangles>(mesh, scale);
    place = triangles;
    return triangles;
}

static std::unique_ptr<btCollisionShape> MakeHull(const MeshData& mesh, Vector3 scale) {
    if (mesh.vertices.empty()) return nullptr;
    auto hull = std::make_unique<btConvexHullShape>();
    for (const MeshData::Vertex& vertex : mesh.vertices) hull->addPoint(ToBullet(vertex.position * scale), false);
    hull->optimizeConvexHull(); // keeps only the outer points
    hull->recalcLocalAabb();
    hull->setMargin(hullMargin);
    // No polyhedral features: comparing all faces and edges of two finely rounded hulls takes milliseconds a step.
    return hull;
}

static std::unique_ptr<btCollisionShape> MakeCapsule(const ColliderForm& form, Vector3 scale) {
    const int axis = std::clamp(int(form.size.z), 0, 2);
    const float scales[] = {std::abs(scale.x), std::abs(scale.y), std::abs(scale.z)};
    const float radius = Sane(form.size.x * std::max(scales[(axis + 1) % 3], scales[(axis + 2) % 3]));
    const float middle = std::max(Sane(form.size.y * scales[axis]) - 2 * radius, 0.0f);
    if (axis == 0) return std::make_unique<btCapsuleShapeX>(radius, middle);
    if (axis == 1) return std::make_unique<btCapsuleShape>(radius, middle);
    return std::make_unique<btCapsuleShapeZ>(radius, middle);
}

// Touches with whole faces at once, so that a car hits a wall without rolling. Finding the faces takes Bullet long, and
// those of all boxes are those of one cube, pulled to their size.
static std::unique_ptr<btCollisionShape> MakeBox(const btVector3& half) {
    static const btConvexPolyhedron cube = [] {
        btBoxShape box(btVector3(1, 1, 1));
        box.initializePolyhedralFeatures();
        return *box.getConvexPolyhedron();
    }();
    btConvexPolyhedron faces = cube;
    for (int i = 0; i < faces.m_vertices.size(); ++i) faces.m_vertices[i] *= half;
    for (int i = 0; i < faces.m_faces.size(); ++i) {
        btScalar* plane = faces.m_faces[i].m_plane;
        plane[3] *= std::abs(plane[0]) * half.x() + std::abs(plane[1]) * half.y() + std::abs(plane[2]) * half.z();
    }
    faces.m_extents = half; // of the largest box inside
    faces.m_radius = std::min({half.x(), half.y(), half.z()});
    auto box = std::make_unique<btBoxShape>(half);
    box->setPolyhedralFeatures(faces);
    return box;
}

ColliderShape MakeShape(const ColliderForm& form, Vector3 scale) {
    ColliderShape made;
    switch (form.kind) {
    case ColliderForm::Kind::Box: {
        const Vector3 half = form.size * scale * 0.5f;
        made.shape = MakeBox({Sane(half.x), Sane(half.y), Sane(half.z)});
        break;
    }
    case ColliderForm::Kind::Sphere:
        made.shape = std::make_unique<btSphereShape>(Sane(form.size.x * std::max({std::abs(scale.x), std::abs(scale.y), std::abs(scale.z)})));
        break;
    case ColliderForm::Kind::Capsule: made.shape = MakeCapsule(form, scale); break;
    case ColliderForm::Kind::Hull:
        if (form.mesh) made.shape = MakeHull(*form.mesh, scale);
        break;
    case ColliderForm::Kind::Triangles:
        if (!form.mesh) break;
        made.triangles = ShareTriangles(form.mesh, scale);
        // A thin shape of its own, so that the collider can be told from others with the same mesh.
        if (made.triangles->shape) made.shape = std::make_unique<btScaledBvhTriangleMeshShape>(made.triangles->shape.get(), btVector3(1, 1, 1));
        break;
    }
    return made;
}

} // namespace engine
