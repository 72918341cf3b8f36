#include "game/vehicle/effects/Skidmarks.h"
#include "tests/support/TestWorld.h"

namespace zento {
namespace {

class SkidmarksTest : public TestWorld {
public:
    SceneObject& object = World::CreateObject("Marks");
    DynamicMesh& mesh = object.Add<DynamicMesh>();
    Skidmarks& marks = object.Add<Skidmarks>();

    // Continues a trail along the z axis with one section per metre. Returns the index of the last section.
    int ContinueTrail(int startZ, int endZ, int lastIndex) {
        constexpr float intensity = 2; // more than the maximum, which is 1
        for (int z = startZ; z < endZ; ++z) lastIndex = marks.AddSkidMark({0, 0, float(z)}, Vector3::Up(), intensity, lastIndex);
        Step();
        return lastIndex;
    }
};

TEST_F(SkidmarksTest, NewSectionsReplaceTheOldest) {
    constexpr size_t verticesPerMark = 4; // each mark is drawn between two sections
    marks.maxMarks = 8;
    marks.Initialize({});

    const int lastIndex = ContinueTrail(0, 4, -1);
    EXPECT_EQ(lastIndex, 3);
    EXPECT_EQ(mesh.vertices.size(), 3 * verticesPerMark);
    EXPECT_NEAR(mesh.vertices[0].position.x, -marks.markWidth / 2, 1e-5f);
    EXPECT_NEAR(mesh.vertices[0].position.y, marks.groundOffset, 1e-5f);
    EXPECT_EQ(mesh.vertices[4].colour, Colour::White().ToBytes());

    // The last section is at 19 m. Only the last six marks remain.
    ContinueTrail(4, 20, lastIndex);
    EXPECT_EQ(mesh.vertices.size(), 6 * verticesPerMark);
    for (const MeshData::Vertex& vertex : mesh.vertices) EXPECT_GE(vertex.position.z, 19 - 6);
}

TEST_F(SkidmarksTest, GroundDecidesAboutMarksAndTheirColour) {
    marks.Initialize({});
    constexpr int newTrail = -1, notAdded = -1;

    marks.UpdateFloorType(FloorType::None);
    EXPECT_EQ(marks.AddSkidMark({}, Vector3::Up(), 1, newTrail), notAdded);

    marks.UpdateFloorType(FloorType::Sand);
    EXPECT_EQ(mesh.material->GetColour("_BaseColor"), marks.sandSkidColor);
}

} // namespace
} // namespace zento
