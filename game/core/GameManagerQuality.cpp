#include "engine/device/Device.h"
#include "engine/render/Renderer.h"
#include "engine/render/SunLight.h"
#include "game/core/FilmQuality.h"
#include "game/core/GameDataManager.h"
#include "game/core/GameManager.h"
#include "game/core/ManageScenes.h"
#include "game/core/ui/ScreensManager.h"
#include "game/vehicle/camera/LandingScreenRotation.h"

#include <algorithm>

// Applies the player's graphics settings.
namespace zento {

namespace {

// The 3D scene is rendered at the size of the display, multiplied by one of these factors. The arrays are indexed by the resolution in the
// player's settings: low, medium, high.
struct ResolutionFactors {
    std::array<float, 3> lowEndDevice, otherDevice;
};
constexpr ResolutionFactors raceResolution{.lowEndDevice = {0.75f, 0.8f, 0.85f}, .otherDevice = {0.8f, 0.9f, 0.9f}};
constexpr ResolutionFactors menuResolution{.lowEndDevice = {0.8f, 0.85f, 0.9f}, .otherDevice = {0.85f, 1, 1}};

bool isCinematicQuality = false; // see SetCinematicQuality()

size_t QualityIndex(int setting) { return size_t(std::clamp(setting, 0, 2)); }

float ResolutionFactor(DeviceQualitySettings resolution, bool isLowEndDevice) {
    if (isCinematicQuality) return 1;
    const ResolutionFactors& factors = ManageScenes::CurrentScene == Scenes::Game_Play ? raceResolution : menuResolution;
    return (isLowEndDevice ? factors.lowEndDevice : factors.otherDevice)[QualityIndex(int(resolution))];
}

} // namespace

void GameManager::OnGraphicsQualityChange() { StartRoutine(SetDelayedQualitySettings()); }

Routine GameManager::SetDelayedQualitySettings() {
    co_await RealSeconds(0.01f); // in real time, because the settings can also change while the race is paused
    const UserSettings settings = GameDataManager::instance ? *GameDataManager::instance->userSettings : UserSettings();
    const size_t quality = QualityIndex(settings.graphicsQuality);
    Renderer::SetQualityLevel((lowEndDevice ? lowQualityPreset : highQualityPreset)[quality]);
    if (LandingScreenRotation* menuCamera = camPivot()) menuCamera->AdjustPostProcessVol(int(quality));

    const float resolutionFactor = ResolutionFactor(settings.graphics, lowEndDevice);
    Renderer::SetSceneScale(resolutionFactor);
    if (ScreensManager::instance) ScreensManager::instance->SetSocialFloaterBasedOnScreenResolution(resolutionFactor);
}

void SetCinematicQuality(bool isCinematic) {
    if (isCinematicQuality == isCinematic) return;
    isCinematicQuality = isCinematic;
    constexpr float cinematicShadowDistanceScale = 1.9f;
    SunLight::shadowDistanceScale = isCinematic ? cinematicShadowDistanceScale : 1;
    if (GameManager::instance) GameManager::instance->OnGraphicsQualityChange();
}

void GameManager::DisableExtendedArea() { Device::AllowDrawingIntoCutout(false); }

} // namespace zento
