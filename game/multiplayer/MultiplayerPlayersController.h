#pragma once
#include "engine/object/Template.h"
#include "game/Game.h"

namespace engine { class SunLight; }

namespace zento {

class CarControl;
class CarMaker;
class FinishLine;
class Skidmarks;
class TrackpointsManager;

// Sets up the cars of a race, also of one by oneself, and leads it from the grid to the result. One of a race scene.
class MultiplayerPlayersController : public Component {
public:
    static inline Ref<MultiplayerPlayersController> instance;
    // Told once when the local car is ready, and then forgotten.
    static inline Event<SceneObject&> onPlayerCarLoaded;

    Ref<FinishLine> finishLineScript;
    int spectatingPlayersJoinOrder = -1; // whom the camera follows after the finish; -1: the local car
    int singlePlayerRankOnFinish = 1;
    Ref<SceneObject> spawnPoint; // of the grid

    void SpawnPlayerCar(); // a race by oneself
    void UpdateSpawnPosition(int jo, SceneObject& car); // on that place of the grid
    void AdjustPostProcessVol();
    void OnExitTeleportUpdateTrackPointIndex();
    void OnRaceStarted();
    void OnRaceComplete();
    void TrainingModeExitScene();
    void checkAndShowReconnectionPopup() {}
    // Of races against others; none and 0 while there is nobody of that join order.
    SceneObject* GetOpponentTransform(int /*joinOrder*/) const { return nullptr; }
    float OpponentCarSpeed(int /*joinOrder*/) const { return 0; } // km/h

    void Describe(Fields& fields) override;
    void Created() override;
    void FirstFrame() override;
    void Frame() override;
    void Destroyed() override;

private:
    void OnGraphicsQualityChange();
    void LoadTrackProps(Action onReady);
    void OnTrackPropsLoaded(SceneObject& props);
    void OnCarBuilt(SceneObject& car);
    void GetSpawnDivisionsCount(int maxPlayers);
    void PlaceBots();
    void ShowHud();
    void TellThatTheRaceCannotStart();
    Routine CloseScreen(float delay);

    Ref<SceneObject> rabbitCameraPrefab; // the point that the camera follows, copied onto the car
    Ref<SceneObject> fullRaceTrackProps; // parent of what the race adds to the track
    Ref<SceneObject> finishLine;
    Ref<Skidmarks> skidmarks;
    Ref<SunLight> directionalLight;

    Ref<TrackpointsManager> trackManager;
    std::shared_ptr<CarMaker> _carMaker_Training;
    Ref<CarControl> _car;
    int totalSpawningDivisions = 1, lastSpawnDivisionCount = 5;
};

} // namespace zento
