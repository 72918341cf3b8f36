#pragma once
#include "engine/time/Routine.h"
#include "engine/ui/Picture.h"
#include "game/Game.h"

namespace zento {

// Confetti that falls in front of RaceResultScreen when the player has won.
class RaceResultVictory_container : public Component {
public:
    void Play(); // stops by itself after a while
    void Stop();

    void Describe(Fields& fields) override;

private:
    Routine RainConfetti();
    void DropPiece();

    Ref<Picture> piece; // the piece of paper to copy
    std::vector<Colour> colours;
    float emittingTime = 5;  // seconds in which new pieces appear
    float settlingTime = 10; // seconds in which the last pieces can fall down
    float piecesASecond = 26;
    RoutineHandle rain; // the running RainConfetti routine
};

} // namespace zento
