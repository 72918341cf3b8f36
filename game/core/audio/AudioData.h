#pragma once
#include "engine/audio/AudioSource.h"
#include "game/core/audio/SoundType.h"
#include "game/core/content/AssetReference.h"

namespace zento {

enum class TransitionMode : int { None = 0, Fade = 1 };

// Describes how a sound is played. The values are set in the AudioCollections of the content.
struct AudioData {
    bool enableAudioData = true;                // false if the sound is switched off; it then can't be found by its type
    engine::Asset<engine::AudioClip> audioClip; // a built-in clip
    AssetReference audioClipAssetRef;           // a clip that is downloaded; only used if there is no built-in clip
    SoundType soundType = SoundType::None;
    bool preDownloadClip = false;  // true if the clip is downloaded before a race starts
    bool playInLowSettings = true; // false if the sound isn't played at the lowest graphics quality
    float volumeScale = 1;         // volume, from 0.01 to 1
    bool loop = false;
    float pitch = 1;        // from -3 to 3
    float spatialBlend = 0; // 0: the same everywhere; 1: the sound comes from its position

    // These values are only used if spatialBlend is greater than 0.
    float dopplerLevel = 1; // from 0 to 5
    int spread = 0;         // degrees
    engine::Rolloff rolloffMode = engine::Rolloff::Logarithmic;
    engine::Vector2 minMaxDistance; // metres: full volume up to the first distance, and AudioSource::maximumDistance; 0 means 20 and 50

    // The music group sets these values for its tracks.
    TransitionMode transitionMode = TransitionMode::None;
    float transitionDelay = 0; // seconds of silence after the track; values up to 0.1 are ignored
    float fadeDuration = 0;

    void Describe(engine::Fields& fields);
};

// The sounds of a group.
struct AudioCollection : engine::DataAsset<AudioCollection> {
    std::vector<AudioData> audioEntities;
    void Describe(engine::Fields& fields) { fields("audioEntities", audioEntities); }
};

} // namespace zento
