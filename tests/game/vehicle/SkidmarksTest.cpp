/*
 * Lays trails of skid marks along the z axis and checks the mesh built from them: its size,
 * position and colour, how a full buffer drops old marks, and how the floor type affects new ones.
 */
#include "game/vehicle/Skidmarks.h"
#include "tests/support/TestWorld.h"

namespace zento {
namespace {

struct SkidmarksTest : TestWorld {
    SceneObject& object = World::CreateObject("Marks");
    DynamicMesh& mesh = object.Add<DynamicMesh>();
    Skidmarks& marks = object.Add<Skidmarks>();
    // Each call passes on the index of the previous mark, which joins the marks to one trail; -1
    // begins a new one.
    int Draw(int from, int to, int last) {
        for (int i = from; i < to; ++i) last = marks.AddSkidMark({0, 0, float(i)}, Vector3::Up(), 2, last);
        Step();
        return last;
    }
};

TEST_F(SkidmarksTest, OldSectionsMakeRoomForNewOnes) {
    marks.maxMarks = 8;
    marks.Initialize({});
    int last = Draw(0, 4, -1);
    EXPECT_EQ(last, 3);
    EXPECT_EQ(mesh.vertices.size(), 3u * 4); // the first section of a trail only begins it
    EXPECT_NEAR(mesh.vertices[0].position.x, -marks.markWidth / 2, 1e-5f);
    EXPECT_NEAR(mesh.vertices[0].position.y, marks.groundOffset, 1e-5f);
    EXPECT_EQ(mesh.vertices[4].colour, Colour::White().ToBytes()); // no stronger than that
    // Twenty marks have now gone into room for eight. The six quads that are left join the marks
    // from z = 13 to z = 19.
    Draw(4, 20, last);
    EXPECT_EQ(mesh.vertices.size(), 6u * 4); // what the oldest ones continue is gone
    for (const MeshData::Vertex& vertex : mesh.vertices) EXPECT_GE(vertex.position.z, 13);

    marks.UpdateFloorType(FloorType::None);
    EXPECT_EQ(marks.AddSkidMark({}, Vector3::Up(), 1, -1), -1);
    marks.UpdateFloorType(FloorType::Sand);
    EXPECT_EQ(mesh.material->GetColour("_BaseColor"), marks.sandSkidColor);
}

} // namespace
} // namespace zento
