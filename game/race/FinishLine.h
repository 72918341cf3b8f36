#pragma once
#include "engine/physics/ContactListener.h"
#include "game/Game.h"

namespace zento {

class CameraControls;
class TrackpointsManager;

// The finish line. Counts the laps of the local car, and ends its race. Above the line, a banner announces the next lap or the finish.
class FinishLine : public Component, public ContactListener {
public:
    static constexpr float bannerHeight = 3; // metres between the road and this object, which is in the middle of the banner
    // Rank of the local player when the car last crossed the line. The best rank is 1 during the race, but 0 after the finish.
    int playerRank = 0;

    void AssignObjects();
    void SetLapsMesh();         // finds the banners
    void GetHUDRef();           // does nothing; the HUD is looked up when the rank is needed
    void SetActiveFinishLine(); // shows the banner for the end of the current lap
    void ShowLapObject(int lapIndex);
    void EliminationRaceComplete(); // ends the local player's elimination race; the race server decides when

    void Describe(Fields& fields) override;
    void TriggerEntered(Collider& other) override;

private:
    bool IsValidCrossing(const Collider& other) const;
    void UpdatePlayerRank();
    void CompleteLap();
    void CompleteRace();
    void ShowFinishCaption();
    void StartRandomCameraShot();
    void StartDroneShot(CameraControls& camera);
    void StartGlideShot(CameraControls& camera);
    void StartLookAndZoomShot(CameraControls& camera);
    SceneObject* BannerOfLap(int lapIndex) const; // returns null if there is no such lap

    Ref<TrackpointsManager> trackpointManager;
    std::vector<Ref<SceneObject>> laps; // banners; laps[2] is shown at the end of lap 2, and laps[0] is never shown
    int prevLapEnabledIndex = -1;       // index of the visible banner; -1 if no banner is visible

    // ---- set in the template ----
    Ref<SceneObject> placeText;                       // parent of the captions in `placement`
    std::vector<Ref<SceneObject>> placement;          // captions for the player's rank at the end of a single-player race, from the first rank on
    Ref<SceneObject> finishedTextObj;                 // caption at the end of a multiplayer race
    std::vector<Ref<SceneObject>> showcase0Placement; // first and last position of the camera in the shot Glide
    Ref<SceneObject> showcase2Placement;              // position of the camera in the shot LookAndZoom
};

} // namespace zento
