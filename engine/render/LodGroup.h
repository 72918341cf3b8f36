#pragma once
#include "engine/object/World.h"
#include "engine/render/MeshView.h"

namespace engine {

// Shows one of several levels of detail, by how high the object stands in the picture, for each camera on its own.
// Below the height of the last level nothing is shown.
class LodGroup : public Component {
public:
    struct Level {
        float height = 0; // least share of the picture's height
        std::vector<Ref<MeshView>> views;
        void Describe(Fields& fields) { fields("height", height)("views", views); }
    };

    void Describe(Fields& fields) override;
    void Activated() override;
    void Deactivated() override;

    const std::vector<Level>& Levels() const { return levels; }
    void SetLevels(std::vector<Level> newLevels); // the finest first
    void RecalculateBounds();                     // after the meshes changed

    float reach = 1; // times the distance at which the last level would end

    static void UpdateAll();
    static float bias; // above 1 keeps finer levels longer; what vanishes does so at the same distance
    size_t rosterPlace = 0;
    static Roster<LodGroup> running;

private:
    void Release();
    void Measure();
    void Update();
    std::vector<Level> levels;
    Vector3 centre; // in the object's axes
    float size = 0; // m, unscaled
    bool isMeasured = false;
    // What the levels' distances follow from; most groups stand still.
    struct State {
        uint32_t poseVersion = 0;
        float bias = 0, reach = 0;
        bool operator==(const State&) const = default;
    };
    State shownFor;
    struct Span { // of levels, and what is seen throughout
        size_t first, last;
        std::vector<Ref<MeshView>> views;
        std::shared_ptr<MeshView::Detail> detail;
    };
    std::vector<Span> spans;
};

} // namespace engine
