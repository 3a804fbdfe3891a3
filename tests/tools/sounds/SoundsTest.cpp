/*
 * Builds small recipe books as text and checks what they become: a complaint, a loop or a clip.
 * Every text goes behind the same bell instrument into a book as band.txt, which composes a recipe
 * that render turns into samples. The loop is also written to an Ogg file and read back, so the
 * encoder is tested with it.
 */
#include <gtest/gtest.h>
#include <sndfile.h>

#include <cmath>

#include "common/Files.h"
#include "sounds/synth/Meter.h"
#include "sounds/synth/Render.h"
#include "sounds/synth/SoundFile.h"

namespace {

const std::string bell = "instrument bell\n  sine level 1 decay 2\n";

sounds::Stereo play(const std::string& text, const std::string& name) {
  sounds::Book book;
  book.add("band.txt", bell + text);
  return sounds::render(book.compose(book.recipes().at(name)));
}

TEST(SoundRecipes, AFaultNamesFileAndLine) {
  const struct {
    const char* text;
    const char* complaint;
  } cases[] = {
      {"clip a\n  0 bell H4", "band.txt:4: expected a note"},
      {"clip a\n  0 gong G4", "band.txt:4: there is no instrument \"gong\""},
      {"clip a lout -20\n  0 bell G4", "band.txt:3: nothing here is called \"lout\""},
      {"clip a\n  0 bell G4\nclip a\n  0 bell G4", "band.txt:5: \"a\" has a recipe already"},
      {"instrument b\n  sine level loud", "band.txt:4: \"loud\" is no number"},
      {"music m tempo 100\n  track t bell\n  section A\n    chords | G |\n    t | G4 . . |\n  play A",
       "band.txt:7: 3 steps don't fit a bar of 4 beats"},
      {"music m tempo 100\n  track t bell\n  section A\n    chords | G | G | G |\n    t | 1 | 5 |\n  play A",
       "band.txt:7: 2 bars don't fill a section of 3"},
  };
  for (const auto& c : cases) {
    // A fault may come from reading the book or from composing the recipe; both count. Getting
    // past both is the failure.
    try {
      sounds::Book book;
      book.add("band.txt", bell + c.text);
      book.compose(book.recipes().begin()->second);
      ADD_FAILURE() << "accepted: " << c.text;
    } catch (const workshop::Fault& fault) {
      // Compares only as many characters as the expected text has, so a message may go on after
      // it.
      EXPECT_EQ(std::string(fault.what()).substr(0, std::string(c.complaint).size()), c.complaint);
    }
  }
}

TEST(SoundRecipes, ALoopRingsOnOverItsSeam) {
  // The only note comes on the last beat and rings for two seconds; the loop lasts two.
  const sounds::Stereo loop = play(
      "music m tempo 120 room 0.5 0.2\n  track t bell\n  section A\n    chords | G |\n    t | . . . G4 |\n  "
      "play A",
      "m");
  // Four beats at 120 a minute last half a second each, which makes two seconds. The ringing of
  // the last note must not lengthen the loop.
  ASSERT_EQ(loop.size(), 2u * sounds::sampleRate);

  // What the player hears is what comes back out of the file.
  const workshop::fs::path file = workshop::fs::temp_directory_path() / "velloran loop test.ogg";
  workshop::writeFile(file, sounds::toOgg(loop, 0.3));
  SF_INFO info{};
  SNDFILE* in = sf_open(file.c_str(), SFM_READ, &info);
  ASSERT_TRUE(in);
  std::vector<float> frames(static_cast<std::size_t>(info.frames * info.channels));
  sf_readf_float(in, frames.data(), info.frames);
  sf_close(in);
  workshop::fs::remove(file);
  ASSERT_EQ(info.frames, static_cast<sf_count_t>(loop.size()));
  float loudest = 0, largestStep = 0;
  // Looks at the first tenth of a second in the first channel. It starts at 1 because each frame
  // is compared with the one before.
  for (int i = 1; i < sounds::sampleRate / 10; ++i) {
    const auto at = static_cast<std::size_t>(i * info.channels);
    loudest = std::max(loudest, std::abs(frames[at]));
    largestStep =
        std::max(largestStep, std::abs(frames[at] - frames[at - static_cast<std::size_t>(info.channels)]));
  }
  // The bar begins with rests, so anything heard here has rung on from its end.
  EXPECT_GT(loudest, 0.01f);
  // The jump from the last frame back to the first may be little more than the largest ordinary
  // step nearby; a bigger one would be heard as a click.
  const float seam = std::abs(frames[0] - frames[frames.size() - static_cast<std::size_t>(info.channels)]);
  EXPECT_LT(seam, 1.5f * largestStep);
}

TEST(SoundRecipes, EveryClipComesOutAtItsLoudnessAndCloses) {
  const sounds::Measure soft = sounds::measure(play("clip a loud -30\n  0 bell G4 G5 every 0.1", "a"));
  // The notes are given a level of 0.1 here, yet the clip must still come out at -20.
  const sounds::Measure strong =
      sounds::measure(play("clip a loud -20\n  0 bell G4 G5 every 0.1 level 0.1", "a"));
  EXPECT_NEAR(soft.loudest, -30, 0.2);
  EXPECT_NEAR(strong.loudest, -20, 0.2);
  EXPECT_LT(strong.end, 0.001);
}

}  // namespace
