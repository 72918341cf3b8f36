#include "engine/video/Film.h"
#include "tests/support/Backend.h"
#include "tests/support/TestWorld.h"

#include <fstream>
#include <sstream>

namespace engine {

static std::string ReadFile(const char* path) {
    std::ostringstream bytes;
    bytes << std::ifstream(path, std::ios::binary).rdbuf();
    return bytes.str();
}

static Film::State WaitUntilOpened(const Film& film) {
    StepUntil([&] { return film.GetState() != Film::State::Opening; });
    return film.GetState();
}

class FilmTest : public TestWorld {};

TEST_F(FilmTest, ReturnsEachPictureAtItsTimeAndTheWholeSound) {
    Film film(ReadFile("backend/pages/tutorials/drift.webm"));
    ASSERT_EQ(WaitUntilOpened(film), Film::State::Ready) << film.Error();
    ASSERT_TRUE(film.Sound());
    EXPECT_NEAR(film.Sound()->Length(), film.Length(), 0.2);

    // The film is decoded in the background. If the next picture isn't ready yet, try again in the next frame.
    constexpr double secondsPerPicture = 0.067; // the film has 15 pictures per second
    int pictureCount = 0;
    const auto takeNextPicture = [&] {
        const double nextPictureTime = pictureCount * secondsPerPicture;
        if (film.TakeFrame(nextPictureTime)) ++pictureCount;
        return film.HasEnded();
    };
    EXPECT_TRUE(StepUntil(takeNextPicture, 60));
    EXPECT_NEAR(pictureCount, film.Length() / secondsPerPicture, 3);
}

TEST_F(FilmTest, RejectsIncompleteFilmsAndOtherData) {
    const std::string wholeFilm = ReadFile("backend/pages/tutorials/drift.webm");
    const std::string playlist = "#EXTM3U\n#EXTINF:1,\n/etc/passwd\n"; // the decoder must not open files that a playlist names
    for (const std::string& bytes : {std::string(), std::string("no film"), playlist, wholeFilm.substr(0, 200)}) {
        const Film film(bytes);
        EXPECT_EQ(WaitUntilOpened(film), Film::State::Failed);
        EXPECT_FALSE(film.Error().empty());
    }

    // Destroying a film while it is still being decoded must not crash.
    const Film unfinishedFilm(wholeFilm);
}

} // namespace engine
