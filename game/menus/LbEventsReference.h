#pragma once
#include "game/Game.h"

namespace zento {

class CustomToggle;

// A tab of the leaderboard screen. Each tab belongs to an event.
class LbEventsReference : public Component {
public:
    Ref<Label> event_Text;
    Ref<Picture> eventIcon_Image;
    Ref<CustomToggle> _LbEventsRefContainerPrefab; // the toggle that selects this tab

    void Describe(Fields& fields) override;
};

} // namespace zento
