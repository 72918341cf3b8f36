#pragma once
#include "engine/audio/AudioSource.h"
#include "game/core/audio/SoundType.h"
#include "game/core/content/AssetReference.h"

namespace zento {

enum class TransitionMode : int { None = 0, Fade = 1 };

// One sound as it is authored.
struct AudioData {
    bool enableAudioData = true;                // only then it is found by its type
    engine::Asset<engine::AudioClip> audioClip; // built in
    AssetReference audioClipAssetRef;           // downloaded when there is no built-in one
    SoundType soundType = SoundType::None;
    bool preDownloadClip = false; // before the race
    bool playInLowSettings = true;
    float volumeScale = 1; // 0.01 to 1
    bool loop = false;
    float pitch = 1;        // -3 to 3
    float spatialBlend = 0; // 0: the same everywhere; above 0 it has a place, and the rest counts
    float dopplerLevel = 1; // 0 to 5
    int spread = 0;         // degrees
    engine::Rolloff rolloffMode = engine::Rolloff::Logarithmic;
    engine::Vector2 minMaxDistance; // metres; 0 means 20 and 50

    // Of music, set by its group.
    TransitionMode transitionMode = TransitionMode::None;
    float transitionDelay = 0; // seconds of silence after it, when above 0.1
    float fadeDuration = 0;

    void Describe(engine::Fields& fields);
};

struct AudioCollection : engine::DataAsset<AudioCollection> {
    std::vector<AudioData> audioEntities;
    void Describe(engine::Fields& fields) { fields("audioEntities", audioEntities); }
};

} // namespace zento
