#pragma once
#include "engine/ui/Graphic.h"
#include "engine/ui/Sprite.h"

namespace engine {

// Paper, sparks and stars that fly over the interface. They come from all over the rectangle, begin whenever the object
// is activated, and switch it off when the last one is gone. Give them a canvas of their own.
class UiParticles : public Graphic {
public:
    UiParticles() { catchesPointer = false; }

    void Activated() override;
    void Frame() override;
    void Paint(UiPainter& painter) override;
    void Describe(Fields& fields) override;

private:
    struct Piece {
        Vector2 place, speed;
        float age, life; // seconds
        float size;
        float turn, turnSpeed; // degrees
        Colour colour;
    };
    void Emit();
    void Move(Piece& piece, float seconds) const;

    Asset<Sprite> sprite; // none: plain rectangles
    std::vector<Colour> colours{Colour::White()};
    float delay = 0;                    // seconds until the first
    int burst = 0;                      // so many at once,
    float rate = 0, emittingTime = 0;   // then so many a second, for so long
    Vector2 life{1, 2};                 // from, to; as all pairs here
    Vector2 speed{300, 600};            // units a second
    float direction = 90, spread = 360; // degrees; 90 is up
    float gravity = 0;                  // units a second, each second
    float drag = 0;                     // the share of its speed that a piece loses within a second
    Vector2 size{16, 24};
    float flatness = 1;    // height by width
    Vector2 turning{0, 0}; // degrees a second
    bool flutters = false; // like paper, which shows its edge now and then

    std::vector<Piece> pieces;
    float time = 0, owed = 0;
};

} // namespace engine
