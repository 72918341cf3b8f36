/*
 * Lists the settings under the names they are saved with. The change counters are included, so
 * changes that the backend hasn't confirmed still count as unsent when the settings are loaded
 * again.
 */
#include "game/core/UserSettings.h"

namespace zento {

void UserSettings::Describe(engine::Fields& fields) {
    fields("Sound", Sound)("Music", Music)("engineSound", engineSound)("SoundLevel", SoundLevel)("MusicLevel", MusicLevel);
    fields("graphicsQuality", graphicsQuality)("G_ID_Connected", G_ID_Connected)("touchControls", touchControls);
    fields("potSelectionChecker", potSelectionChecker)("graphics", graphics)("raceModesSelection", raceModesSelection);
    fields("qpValue", qpValue)("maxPlayerCount", maxPlayerCount)("powerUpsToggle", powerUpsToggle)("customUIRectPosDatas", customUIRectPosDatas);
    fields("changes", changes)("sentChanges", sentChanges)("latestChange", latestChange);
}

} // namespace zento
