#pragma once
#include "engine/physics/ContactListener.h"
#include "game/Game.h"

namespace zento {

class TrackpointsManager;

// Counts the local car's laps, and ends its race.
class FinishLine : public Component, public ContactListener {
public:
    static constexpr float bannerHeight = 3; // m over the road, of its banner's middle
    int playerRank = 0;

    void AssignObjects();
    void SetLapsMesh();
    void GetHUDRef();
    void SetActiveFinishLine();
    void ShowLapObject(int lapIndex);
    void EliminationRaceComplete();

    void Describe(Fields& fields) override;
    void TriggerEntered(Collider& other) override;

private:
    bool MayCross(const Collider& other) const;
    void CompleteLap();
    void CompleteRace();
    void ShowPlace();
    void ChooseCameraShot();

    Ref<TrackpointsManager> trackpointManager;
    std::vector<Ref<SceneObject>> laps; // banners; the entry of a lap is shown late in it
    Ref<SceneObject> placeText, finishedTextObj;
    std::vector<Ref<SceneObject>> placement;          // by place, from the first
    std::vector<Ref<SceneObject>> showcase0Placement; // where the gliding camera starts and ends
    Ref<SceneObject> showcase2Placement;
    int prevLapEnabledIndex = -1;
};

} // namespace zento
