#pragma once

// The GLSL source of all surfaces. Surfaces.cpp puts a list of #defines in front of it. They switch on the parts that a material needs:
//
//   LIT              lit by the sun, the sky and the ground
//   SHADOWED         receives shadows; only together with LIT
//   LAMP_LIGHT       lit by street lamps and headlights; only together with LIT
//   REFLECTIVE       reflects its surroundings, such as paint
//   STANDS_STILL     doesn't reflect street lamps; only together with REFLECTIVE
//   GLASS, PEARL, SHELL, GHOST, DISSOLVES, SOFT, FACADE   special looks, see the shaders in Material.h
//   GROUND           for roads
//   NO_SHADOW        casts no shadow
//   BASE_MAP, DETAIL_MAP, EMISSION_MAP   has this texture; TEXTURED: has at least one of them
//   HAS_UV           needs texture coordinates
//   TRANSPARENT, ADDITIVE, ALPHA_TEST    how the surface is blended with what is behind it
//   INTERPOLATION    "flat" if all pixels of a triangle have the same light; otherwise empty
//
// Light is added up in linear intensities. That is why colours from materials and textures are squared first, and the result is converted
// back with a square root.
namespace engine::ogre {

// Calculates the light for each vertex, because that is faster than doing it for each pixel.
inline constexpr const char* surfaceVertexShader = R"(
uniform mat4 worldViewProj, world, shadowView;
uniform vec4 baseColour;
uniform vec4 textureArea; // offset, scale
uniform vec3 emission;
uniform vec3 sunDirection, visibleSunDirection, sunLight, skyAmbient, groundAmbient, eye, horizon, sunGlow;
in vec4 vertex; in vec3 normal; in vec4 colour; in vec2 uv0;
INTERPOLATION out vec3 baseLight; // all light that can't be in shadow
out vec3 fogColour;
#if defined(TRANSPARENT) || defined(ALPHA_TEST)
out float opacity;
#endif
#ifdef SHADOWED
INTERPOLATION out vec3 lightFromSun;
out vec3 shadowMapPosition;
#endif
#ifdef LAMP_LIGHT
uniform vec3 lampLight, spotLight;
uniform vec4 spotPosition;  // w: 1 / reach in metres
uniform vec4 spotDirection; // w: cosine of the beam's angle
out vec3 lightFromLamps;
#endif
#ifdef HAS_UV
out vec2 uv;
#endif
#ifdef REFLECTIVE
out vec3 worldNormal, eyeToSurface;
#endif
#ifdef FACADE
INTERPOLATION out vec3 wallColour, wallNormal;
out vec3 reflected;
#endif
void main() {
    gl_Position = worldViewProj * vertex;
    vec4 worldPosition = world * vertex;
    vec3 fromEye = worldPosition.xyz - eye;
    vec4 albedo = colour * baseColour;
    albedo.rgb *= albedo.rgb;
#if defined(TRANSPARENT) || defined(ALPHA_TEST)
    opacity = albedo.a;
#endif
#ifdef FACADE
    // The texture decides which pixels get the colour of the wall, so light the wall as if it were white.
    wallColour = albedo.rgb;
    albedo.rgb = vec3(1.0);
#endif
    // The fog is brighter in the direction of the sun.
    float towardsSun = max(dot(normalize(fromEye), visibleSunDirection), 0.0);
    towardsSun *= towardsSun;
    fogColour = mix(horizon, sunGlow, towardsSun * towardsSun);
#ifdef LIT
    vec3 surfaceNormal = normalize(mat3(world) * normal);
    baseLight = albedo.rgb * mix(groundAmbient, skyAmbient, surfaceNormal.y * 0.5 + 0.5);
    vec3 directSunLight = albedo.rgb * sunLight * max(dot(surfaceNormal, sunDirection), 0.0);
#ifdef SHADOWED
    lightFromSun = directSunLight;
    shadowMapPosition = (shadowView * worldPosition).xyz;
    // The bias keeps surfaces from casting shadows on themselves, but it also cuts off the beginning of each shadow.
#if defined(NO_SHADOW) && !defined(REFLECTIVE)
    const float bias = 0.0002; // enough for the ground, which casts no shadow
#else
    // Windows cast no shadow either. They are reflective and need the usual bias, because the walls close behind them cast one.
    const float bias = 0.002;
#endif
    shadowMapPosition.z = shadowMapPosition.z * 0.5 + 0.5 - bias; // depth from 0 to 1
#else
    baseLight += directSunLight;
#endif
#ifdef LAMP_LIGHT
    // The vertices of static meshes store in alpha how much lamp light reaches them.
    lightFromLamps = lampLight * (1.0 - colour.a);
#ifdef REFLECTIVE
    // Cars drive from one lamp to the next. They always get an average amount of lamp light.
    lightFromLamps += lampLight * (0.2 + 0.2 * surfaceNormal.y);
#endif
#ifndef GROUND
    // The headlights.
    vec3 spotToSurface = worldPosition.xyz - spotPosition.xyz;
    float spotDistance = length(spotToSurface);
    spotToSurface /= spotDistance;
    float attenuation = max(1.0 - spotDistance * spotPosition.w, 0.0);
    float beam = clamp((dot(spotToSurface, spotDirection.xyz) - spotDirection.w) / (1.0 - spotDirection.w) * 2.0, 0.0, 1.0);
    lightFromLamps += spotLight * (beam * attenuation * attenuation * max(0.15 - dot(surfaceNormal, spotToSurface), 0.0));
#endif
    lightFromLamps *= albedo.rgb;
#endif
#else
    baseLight = albedo.rgb;
#endif
#ifndef TEXTURED
    baseLight += emission;
#endif
#ifdef HAS_UV
    uv = uv0 * textureArea.zw + textureArea.xy;
#endif
#ifdef REFLECTIVE
    worldNormal = surfaceNormal;
    eyeToSurface = fromEye;
#endif
#ifdef FACADE
    reflected = reflect(fromEye, surfaceNormal); // exact enough per vertex, because walls are flat
    wallNormal = surfaceNormal;
#endif
}
)";

// Adds textures, shadows, reflections and fog for each pixel.
inline constexpr const char* surfaceFragmentShader = R"(
uniform vec4 fog;            // start in metres, 1 / length in metres, strength, 1 if the alpha of opaque pixels stores how much they glow
uniform vec4 materialValues; // smoothness, metallic, _Value, glow
uniform float reflectionStrength;
uniform vec3 sunDirection, sunLight;
INTERPOLATION in vec3 baseLight;
in vec3 fogColour;
#if defined(TRANSPARENT) || defined(ALPHA_TEST)
in float opacity;
#else
const float opacity = 1.0;
#endif
out vec4 pixel;
#ifdef SHADOWED
INTERPOLATION in vec3 lightFromSun;
in vec3 shadowMapPosition;
uniform sampler2DShadow shadowMap;
uniform float shadowFadePerMetre;
#endif
#ifdef LAMP_LIGHT
in vec3 lightFromLamps;
#endif
#ifdef HAS_UV
in vec2 uv;
#endif
#ifdef BASE_MAP
uniform sampler2D baseMap;
#endif
#ifdef DETAIL_MAP
uniform sampler2D detailMap;
#endif
#ifdef EMISSION_MAP
uniform sampler2D emissionMap;
#endif
#ifdef TEXTURED
uniform vec3 emission;
#endif
#ifdef REFLECTIVE
in vec3 worldNormal, eyeToSurface;
uniform samplerCube surroundings;
uniform float reflectionIntensity;
uniform float roughestMipmap; // level of the cube map that the roughest surfaces use
uniform vec3 eye;
#ifdef LAMP_LIGHT
uniform vec3 lampLight;
#endif
#endif
#ifdef FACADE
INTERPOLATION in vec3 wallColour, wallNormal;
in vec3 reflected;
uniform samplerCube surroundings;
uniform float reflectionIntensity, windowLight;
#endif
void main() {
    float smoothness = materialValues.x, metallic = materialValues.y, fade = materialValues.z;
    float distanceToEye = 1.0 / gl_FragCoord.w;
#ifdef DISSOLVES
    // Leave out more and more single pixels. The remaining ones stay opaque and hide what is behind them.
    if (fade > 0.0) {
        float noise = fract(52.9829189 * fract(dot(floor(gl_FragCoord.xy), vec2(0.06711056, 0.00583715))));
        if (noise < fade) discard;
    }
#endif
    float alpha = opacity;
    float glow = materialValues.w;
    vec3 light = baseLight;

    // ---- light that can be in shadow ----
#ifdef SHADOWED
#ifdef GROUND
    // Shadows on the road are seen from close by. Two samples give them softer edges.
    const vec3 sampleOffset = vec3(0.6, 0.35, 0.0) / 1024.0;
    float sunVisibility = (texture(shadowMap, shadowMapPosition + sampleOffset) + texture(shadowMap, shadowMapPosition - sampleOffset)) * 0.5;
#else
    float sunVisibility = texture(shadowMap, shadowMapPosition);
#endif
#ifndef REFLECTIVE
    // Shadows fade out before the edge of the shadow map.
    sunVisibility = max(sunVisibility, clamp(shadowFadePerMetre / gl_FragCoord.w - 1.35, 0.0, 1.0));
#endif
    light += lightFromSun * sunVisibility;
#else
    const float sunVisibility = 1.0;
#endif
#ifdef LAMP_LIGHT
    light += lightFromLamps;
#endif

    // ---- textures ----
#ifdef FACADE
    vec4 texel = texture(baseMap, uv);
    vec3 textureColour = texel.rgb * texel.rgb;
    // The alpha of the texture tells what the pixel shows, see "facade" in Shaders.h.
    vec3 kind = clamp(texel.a * 3.0 - vec3(0.0, 1.0, 2.0), 0.0, 1.0);
    float isNoWall = kind.x, isWindow = kind.y, isLitWindow = kind.z;
    vec3 sky = textureLod(surroundings, reflected, 0.0).rgb;
    light *= textureColour * mix(wallColour, vec3(1.0), isNoWall);
    // Windows reflect more if they are seen from the side.
    float grazing = 1.0 - dot(reflected, wallNormal) * inversesqrt(dot(reflected, reflected));
    vec3 windowColour = light * 0.6 + sky * sky * ((0.1 + 0.6 * grazing * grazing) * reflectionIntensity);
    light = mix(light, windowColour, isWindow) + textureColour * (isLitWindow * windowLight);
    glow = isLitWindow * windowLight * 0.35;
#elif defined(BASE_MAP)
    vec4 texel = texture(baseMap, uv);
    light *= texel.rgb * texel.rgb;
    alpha *= texel.a;
#ifdef ALPHA_TEST
    if (alpha < 0.5) discard;
#endif
#endif
#ifdef DETAIL_MAP
    vec3 detail = texture(detailMap, uv).rgb;
    light *= detail * detail * 4.0; // medium grey changes nothing
#endif
#ifdef EMISSION_MAP
    vec3 emissionColour = texture(emissionMap, uv).rgb;
    light += emission * emissionColour * emissionColour;
    glow *= max(max(emissionColour.r, emissionColour.g), emissionColour.b);
#elif defined(TEXTURED)
    light += emission;
#endif
#ifdef SOFT
    alpha *= clamp((1.0 - length(uv * 2.0 - 1.0)) / max(smoothness, 0.04), 0.0, 1.0);
#endif

    // ---- reflections ----
#ifdef REFLECTIVE
    vec3 normal = normalize(worldNormal), view = normalize(eyeToSurface);
    vec3 reflected = reflect(view, normal);
    float grazing = 1.0 + dot(view, normal); // 0 where the surface faces the camera, 1 at its visible edge
    grazing = clamp(grazing, 0.0, 1.0);
#ifdef PEARL
    // Shift the hue, most of all at the visible edge. This rotates the colour around the axis of all greys.
    float hueShift = 1.9 * grazing;
    vec3 perpendicular = cross(vec3(0.57735), light);
    light = max(light * cos(hueShift) + perpendicular * sin(hueShift) + vec3(dot(light, vec3(0.33333)) * (1.0 - cos(hueShift))), 0.0);
#endif
    grazing *= grazing * grazing;
    float reflectivity = smoothness * mix(mix(0.1, 0.5, metallic), 1.0, grazing * 0.85);

    // Use a blurred level of the cube map. On a round car body, small details such as windows would turn into stripes. A bright sky above a dark
    // ground makes the curves of the body visible.
    vec3 reflection = textureLod(surroundings, reflected, 2.0 + (1.0 - smoothness) * roughestMipmap).rgb;
    reflection *= reflection * (reflectionIntensity * (0.3 + 2.8 * clamp(reflected.y * 6.0 + 0.4, 0.0, 1.0)));

    // The cube map doesn't change while the car drives. Add a pattern that moves past, as if houses and gaps between them were reflected.
    vec3 worldPosition = eyeToSurface + eye;
    vec2 housePosition = (worldPosition.xz + reflected.xz * 9.0) * 0.3;
    float isGap = clamp(sin(housePosition.x) * sin(housePosition.y) * 5.0 + 0.5, 0.0, 1.0);
    reflection *= 1.0 + (isGap - 0.5) * 0.5 * smoothness * clamp(1.0 - reflected.y * reflected.y * 2.0, 0.0, 1.0);

    // Tint the reflection with the colour of the paint. Otherwise, a blue sky would make an orange car look pink.
    vec3 paintHue = light / max(max(max(light.r, light.g), light.b), 0.01);
    reflection = mix(vec3(reflection.g), reflection, max(metallic, 0.4)) * (0.6 + 0.4 * paintHue);
    light = mix(light, light * (1.0 - reflectivity * 0.6) + reflection * reflectivity, reflectionStrength);
    // Limit the brightness of all channels by the same factor, so that bright paint doesn't become pale.
    light /= 1.0 + 0.65 * max(max(max(light.r, light.g), light.b) - 0.5, 0.0);

    // The highlight of the sun consists of a large soft spot (32nd power) and a small bright one (256th power).
    float highlight = max(dot(reflected, sunDirection), 0.0);
    highlight *= highlight; highlight *= highlight; highlight *= highlight; highlight *= highlight; highlight *= highlight;
    float smallHighlight = highlight * highlight; smallHighlight *= smallHighlight; smallHighlight *= smallHighlight;
    light += sunLight * ((highlight * 0.35 + smallHighlight) * smoothness * sunVisibility);
#if defined(LAMP_LIGHT) && !defined(STANDS_STILL)
    // Reflections of street lamps that stand 16 m apart.
    vec2 lampOffset = fract((worldPosition.xz + reflected.xz * (7.0 / max(reflected.y, 0.1))) / 16.0) - 0.5;
    light += lampLight * (smoothness * clamp(1.3 - dot(lampOffset, lampOffset) * 60.0, 0.0, 1.0) * clamp(reflected.y * 3.0, 0.0, 1.0) * 0.8);
#endif
#ifdef GLASS
    alpha = clamp(alpha + reflectivity + highlight, 0.0, 1.0);
#endif
#ifdef SHELL
    alpha *= clamp(0.08 + grazing + highlight, 0.0, 1.0);
#endif
#endif
#ifdef GHOST
    alpha *= 1.0 - fade;
#endif
#if defined(LIT) && !defined(REFLECTIVE)
    // Limit the brightness, as for paint above, so that surfaces keep their colour in full sunlight. This also affects all other bright light,
    // such as that of lit windows at night.
    light /= 1.0 + 0.6 * max(max(max(light.r, light.g), light.b) - 0.55, 0.0);
#endif

    // ---- fog ----
#if !defined(SOFT) || defined(ADDITIVE)
    float fogAmount = clamp((distanceToEye - fog.x) * fog.y, 0.0, 1.0);
#ifdef GROUND
    // The road reflects the sky near the horizon. The effect is stronger in the distance, where the road is seen at a flat angle.
    const float eyeHeight = 2.2; // metres; usual height of the camera
    float grazing = clamp(1.0 - eyeHeight * gl_FragCoord.w, 0.0, 1.0);
    grazing *= grazing; grazing *= grazing;
    light += fogColour * (grazing * (0.07 + 0.13 * sunVisibility));
#endif
#ifdef ADDITIVE
    light *= 1.0 - fogAmount * fog.z;
#else
    light = mix(light, fogColour, fogAmount * fog.z);
#endif
#endif

    pixel.rgb = sqrt(light);
#ifdef TRANSPARENT
    pixel.a = alpha;
#else
    pixel.a = mix(1.0, glow, fog.w);
#endif
}
)";

} // namespace engine::ogre
