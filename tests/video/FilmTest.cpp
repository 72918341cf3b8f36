#include "engine/video/Film.h"
#include "tests/support/Backend.h"
#include "tests/support/TestWorld.h"

#include <fstream>
#include <sstream>

namespace engine {

static std::string BytesOf(const char* path) {
    std::ostringstream bytes;
    bytes << std::ifstream(path, std::ios::binary).rdbuf();
    return bytes.str();
}

static Film::State Opened(const Film& film) {
    StepUntil([&] { return film.GetState() != Film::State::Opening; });
    return film.GetState();
}

class FilmTest : public TestWorld {};

TEST_F(FilmTest, GivesEachPictureWhenItIsDueAndAllOfTheSound) {
    Film film(BytesOf("backend/pages/tutorials/drift.webm"));
    ASSERT_EQ(Opened(film), Film::State::Ready) << film.Error();
    ASSERT_TRUE(film.Sound());
    EXPECT_NEAR(film.Sound()->Length(), film.Length(), 0.2);
    constexpr double interval = 0.067; // seconds
    int pictures = 0;
    EXPECT_TRUE(StepUntil(
        [&] {
            if (film.TakeFrame(pictures * interval)) ++pictures;
            return film.HasEnded();
        },
        60));
    EXPECT_NEAR(pictures, film.Length() / interval, 3);
}

TEST_F(FilmTest, RefusesWhatIsNoFilm) {
    const std::string whole = BytesOf("backend/pages/tutorials/drift.webm");
    for (const std::string& bytes : {std::string(), std::string("no film"), std::string("#EXTM3U\n#EXTINF:1,\n/etc/passwd\n"), whole.substr(0, 200)}) {
        const Film film(bytes);
        EXPECT_EQ(Opened(film), Film::State::Failed);
        EXPECT_FALSE(film.Error().empty());
    }
    const Film left(whole); // ended while it is decoded
}

} // namespace engine
