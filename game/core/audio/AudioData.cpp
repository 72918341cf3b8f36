/*
 * Names the values that the content can set for a sound. The transition values aren't listed,
 * because the music group sets them for its tracks.
 */
#include "game/core/audio/AudioData.h"

namespace zento {

void AudioData::Describe(engine::Fields& fields) {
    fields("enableAudioData", enableAudioData)("soundType", soundType)("audioClip", audioClip)("audioClipAssetRef", audioClipAssetRef);
    fields("preDownloadClip", preDownloadClip)("playInLowSettings", playInLowSettings)("volumeScale", volumeScale)("loop", loop)("pitch", pitch);
    fields("spatialBlend", spatialBlend)("dopplerLevel", dopplerLevel)("spread", spread)("rolloffMode", rolloffMode)("minMaxDistance", minMaxDistance);
}

} // namespace zento
