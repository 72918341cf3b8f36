#include "engine/render/ogre/SceneLighting.h"

#include "engine/render/Camera.h"
#include "engine/render/Environment.h"
#include "engine/render/SpotLight.h"
#include "engine/render/SunLight.h"
#include "engine/render/ogre/SkyDome.h"

#include <cmath>

namespace engine::ogre {

// The part of the scene that the shadow map covers. OGRE asks this class for the position of the light's camera, which draws the shadow map.
class ShadowArea : public Ogre::ShadowCameraSetup {
public:
    float size = 70;        // width of the area in metres
    int resolution = 1024;  // width of the shadow map in pixels
    bool hasShadows = true; // false: no object is in the shadow map

    void getShadowCamera(const Ogre::SceneManager*, const Ogre::Camera* camera, const Ogre::Viewport*, const Ogre::Light* light, Ogre::Camera* lightCamera,
                         size_t) const override {
        // Most of the area is in front of the camera.
        Ogre::Vector3 viewDirection = camera->getDerivedDirection();
        viewDirection.y = 0;
        Ogre::Vector3 centre = camera->getDerivedPosition() + viewDirection.normalisedCopy() * (size * 0.42f);
        if (!hasShadows) centre.y = -1e5f; // far below all objects

        // A low sun sees the ground at a flat angle, so the area appears less high. A smaller height leaves more pixels of the shadow map for each metre.
        const Ogre::Quaternion lightRotation = light->getParentSceneNode()->_getDerivedOrientation();
        const float steepness = std::abs((lightRotation * Ogre::Vector3::UNIT_Z).y);
        const float height = size * std::min(steepness + 0.12f, 1.0f);

        // Move the light's camera by whole pixels only. Otherwise, the edges of shadows would flicker while the camera moves.
        const float pixelWidth = size / float(resolution);
        const float pixelHeight = height / float(resolution);
        Ogre::Vector3 centreFromLight = lightRotation.Inverse() * centre;
        centreFromLight.x = std::floor(centreFromLight.x / pixelWidth) * pixelWidth;
        centreFromLight.y = std::floor(centreFromLight.y / pixelHeight) * pixelHeight;
        constexpr float depth = 400; // metres along the light's direction
        centreFromLight.z += depth / 2;

        lightCamera->setProjectionType(Ogre::PT_ORTHOGRAPHIC);
        lightCamera->setOrthoWindow(size, height);
        lightCamera->setNearClipDistance(1);
        lightCamera->setFarClipDistance(depth);
        lightCamera->getParentSceneNode()->setPosition(lightRotation * centreFromLight);
        lightCamera->getParentSceneNode()->setOrientation(lightRotation);
    }
};

SceneLighting::SceneLighting() : shadowArea(std::make_shared<ShadowArea>()) {
    Ogre::SceneManager& scene = *stage->scene;
    scene.setShadowTechnique(Ogre::SHADOWTYPE_TEXTURE_ADDITIVE_INTEGRATED);
    scene.setShadowTextureSettings(uint16_t(shadowArea->resolution), 1, Ogre::PF_DEPTH16);
    scene.setShadowTextureCasterMaterial(CreateShadowCasterMaterial());
    scene.setShadowCameraSetup(shadowArea);
    scene.setShadowCasterRenderBackFaces(false);
    sun = scene.createLight();
    sun->setType(Ogre::Light::LT_DIRECTIONAL);
    sun->setCastShadows(true);
    sunNode = scene.getRootSceneNode()->createChildSceneNode();
    sunNode->attachObject(sun);
    skyDome = CreateSkyDome();
    stars = CreateStars();
}

void SceneLighting::Update() {
    const SunLight* sunLight = SunLight::running.All().empty() ? nullptr : SunLight::running.All().back();
    const EnvironmentSettings& settings = Environment::Current();
    const Quaternion sunRotation = sunLight ? sunLight->transform.Rotation() : Quaternion::FromEuler(90, 0, 0);
    sunNode->setOrientation(ToOgre(sunRotation));
    shadowArea->hasShadows = sunLight && sunLight->castsShadows;
    if (sunLight) shadowArea->size = sunLight->shadowDistance * SunLight::shadowDistanceScale;
    Drawable::shadowDistance = shadowArea->hasShadows ? shadowArea->size * 1.2f : 0;

    Ogre::GpuSharedParameters& parameters = *stage->sharedParameters;
    const auto setVector = [&parameters](const char* name, const Ogre::Vector3& value) { parameters.setNamedConstant(name, value); };
    const auto setNumber = [&parameters](const char* name, float value) { parameters.setNamedConstant(name, value); };

    // ---- sun and shadows ----
    const Vector3 lightDirection = sunRotation * Vector3::Forward();
    setVector("sunDirection", -ToOgre(lightDirection)); // both directions point towards the sun
    setVector("visibleSunDirection", -ToOgre(Quaternion::FromEuler(0, settings._Rotation, 0) * lightDirection));
    setVector("sunLight", sunLight ? ToLinear(sunLight->colour) * sunLight->intensity : Ogre::Vector3::ZERO);
    setNumber("shadowFadePerMetre", 3.0f / shadowArea->size);

    // ---- ambient light, lamps and reflections ----
    setVector("skyAmbient", ToLinear(settings.skyAmbient) * settings.ambientIntensity);
    setVector("groundAmbient", ToLinear(settings.groundAmbient) * settings.ambientIntensity);
    setVector("lampLight", ToLinear(settings.lampLight));
    stage->hasLampLight = settings.lampLight.r + settings.lampLight.g + settings.lampLight.b > 0;
    setNumber("windowLight", settings.windowLight);
    setNumber("reflectionIntensity", settings.reflectionIntensity);
    UpdateSpotLight();

    // ---- sky and fog ----
    setVector("zenith", ToLinear(settings.zenith));
    setVector("horizon", ToLinear(settings.horizon));
    setVector("sunGlow", sunLight ? ToLinear(settings.sunGlow) : ToLinear(settings.horizon));
    setNumber("starBrightness", settings.stars);
    const float fogLength = std::max(settings.fogEnd - settings.fogStart, 0.01f);
    fog = Ogre::Vector4(settings.fogStart, 1 / fogLength, settings.hasFog ? settings.fogStrength : 0, 1);
    parameters.setNamedConstant("fog", fog);
    const float cosineOfSunRadius = std::cos(settings.sunSize * degreesToRadians);
    constexpr float invisible = 2; // no direction has a cosine above 1
    const float sunDisc[2] = {sunLight ? cosineOfSunRadius : invisible, 4 / std::max(1 - cosineOfSunRadius, 1e-6f)};
    parameters.setNamedConstant("sunDisc", sunDisc, 2);
    for (const Drawable* skyObject : {skyDome.get(), stars.get()}) SetClouds(*skyObject, settings.clouds.value.get());
}

void SceneLighting::UpdateSpotLight() {
    const Camera* camera = Camera::Main();
    const SpotLight* spotLight = nullptr;
    if (camera && stage->hasLampLight) {
        constexpr float distanceToCar = 7; // metres from the camera to the player's car
        const Vector3 carPosition = camera->transform.Position() + camera->transform.Forward() * distanceToCar;
        spotLight = SpotLight::FindNearest(carPosition);
    }

    Ogre::GpuSharedParameters& parameters = *stage->sharedParameters;
    parameters.setNamedConstant("spotLight", spotLight ? ToLinear(spotLight->colour) * spotLight->intensity : Ogre::Vector3::ZERO);
    if (!spotLight) return;
    const float cosineOfAngle = std::cos(spotLight->angle * degreesToRadians);
    parameters.setNamedConstant("spotPosition", Ogre::Vector4(ToOgre(spotLight->transform.Position()), 1 / std::max(spotLight->reach, 0.01f)));
    parameters.setNamedConstant("spotDirection", Ogre::Vector4(ToOgre(spotLight->transform.Forward()), cosineOfAngle));
}

void SceneLighting::SetShadowResolution(int pixels) {
    if (shadowArea->resolution == pixels) return;
    shadowArea->resolution = pixels;
    stage->scene->setShadowTextureSettings(uint16_t(pixels), 1, Ogre::PF_DEPTH16);
}

void SceneLighting::SetGlowInAlpha(bool isGlowInAlpha) {
    fog.w = isGlowInAlpha ? 1 : 0;
    stage->sharedParameters->setNamedConstant("fog", fog);
}

} // namespace engine::ogre
