/*
 * Binds each field of a mission, the progress included, to its key; a renamed key no longer
 * matches existing records.
 */
#include "game/core/TrackValues.h"

namespace zento {

void MissionTrackValues::Describe(engine::Fields& fields) {
    fields("t", t)("startTime_Local", startTime_Local)("c", c)("pc", pc)("cs", cs)("inlap", inlap)("day", day)("fd", fd)("o", o);
    fields("progress", progress)("lapsProgress", lapsProgress)("co", co)("r", r)("s", s)("mode", mode)("doneInThisLap", doneInThisLap);
}

} // namespace zento
