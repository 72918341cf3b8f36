/*
 * Holds the look of a graphic and tells its canvas when something must be painted again. The
 * setters store a value and end in MarkChanged, which counts the change and passes it on to the
 * canvas that FindCanvas returns.
 */
#include "engine/ui/Graphic.h"

#include "engine/ui/Canvas.h"

namespace engine {

void Graphic::Created() { GetUiRect(); }

UiRect& Graphic::GetUiRect() const {
    if (!rect) rect = UiRect::On(object);
    if (!rect) rect = &object.Add<UiRect>();
    return *rect;
}

// Prefers the canvas that painted this graphic last, and searches from the object only while there
// is none. The result can be null, which both callers check.
Canvas* Graphic::FindCanvas() const { return lastCanvas ? lastCanvas.Get() : Canvas::FindFor(object); }

void Graphic::MarkChanged() {
    ++changeCount;
    if (Canvas* canvas = FindCanvas()) canvas->MarkChanged();
}

void Graphic::MarkLayoutChanged() {
    if (Canvas* canvas = FindCanvas()) canvas->MarkLayoutChanged();
}

void Graphic::SetColour(const Colour& newColour) {
    if (colour == newColour) return;
    colour = newColour;
    MarkChanged();
}

void Graphic::SetStateTint(const Colour& tint) {
    if (stateTint == tint) return;
    stateTint = tint;
    MarkChanged();
}

void Graphic::SetCatchesPointer(bool catches) {
    catchesPointer = catches;
    MarkChanged();
}

void Graphic::Describe(Fields& fields) {
    Component::Describe(fields);
    fields.Property(
        "colour", [this] { return colour; }, [this](const Colour& value) { SetColour(value); });
    fields("catchesPointer", catchesPointer)("drawsOutsideMask", drawsOutsideMask);
}

} // namespace engine
