#pragma once
#include "engine/time/Routine.h"
#include "engine/ui/Picture.h"
#include "game/Game.h"

namespace zento {

// Paper rains over the winner's result.
class RaceResultVictory_container : public Component {
public:
    void Play(); // it ends by itself
    void Stop();

    void Describe(Fields& fields) override;

private:
    Routine Rain();
    void Drop();

    Ref<Picture> piece; // to copy
    std::vector<Colour> colours;
    float emittingTime = 5, settlingTime = 10; // s
    float piecesASecond = 26;
    RoutineHandle rain;
};

} // namespace zento
