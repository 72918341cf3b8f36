#pragma once
#include "engine/object/World.h"
#include "engine/render/MeshView.h"

#include <optional>

namespace engine {

// Switches between levels of detail. An object that appears small in the image is drawn with simpler meshes. If it appears smaller than the
// limit of the last level, it isn't drawn. Each camera chooses its own level.
class LodGroup : public Component {
public:
    struct Level {
        float height = 0; // the level is used while the object's longest side covers at least this fraction of the image's height
        std::vector<Ref<MeshView>> views;
        void Describe(Fields& fields) { fields("height", height)("views", views); }
    };

    void Describe(Fields& fields) override;
    void Activated() override;
    void Deactivated() override;

    const std::vector<Level>& Levels() const { return levels; }
    void SetLevels(std::vector<Level> newLevels); // the most detailed level comes first
    void RecalculateBounds();                     // call this after a mesh has been replaced

    float reach = 1; // multiplies the distance at which the object disappears

    static void UpdateAll();
    // Quality setting. Below 1, objects switch to simpler levels earlier. The distance at which they disappear stays the same.
    static float bias;
    size_t rosterIndex = 0;
    static Roster<LodGroup> running;

private:
    void ClearLodRanges();
    void SetUp(); // does nothing while none of the meshes is loaded
    std::optional<Bounds> MeasureMeshes() const;
    void CreateSharedRanges();
    void Update();

    std::vector<Level> levels;
    Vector3 centre;       // centre of all meshes, relative to the object
    float size = 0;       // largest extent of all meshes in metres, without the object's scale
    bool isSetUp = false; // false: the bounds and the shared ranges are out of date

    // Everything that the LOD ranges depend on. While it stays the same, Update does nothing.
    struct Inputs {
        uint32_t poseVersion = 0;
        float bias = 0, reach = 0;
        bool operator==(const Inputs&) const = default;
    };
    Inputs lastInputs;

    // Meshes that are drawn in the same levels share one LOD range.
    struct SharedRange {
        size_t firstLevel, lastLevel;
        std::vector<Ref<MeshView>> views;
        std::shared_ptr<MeshView::LodRange> lodRange;
    };
    std::vector<SharedRange> sharedRanges;
};

} // namespace engine
