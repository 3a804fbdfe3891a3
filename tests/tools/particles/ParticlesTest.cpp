#include <gtest/gtest.h>

#include <pugixml.hpp>

#include "particles/emitter/Emitter.h"

namespace {

class Particles : public testing::Test {
 protected:
  std::vector<particles::Emitter> read(const std::string& text) {
    workshop::writeFile(_file, text);
    return particles::read({_file});
  }
  void TearDown() override { workshop::fs::remove(_file); }

  const workshop::fs::path _file = workshop::fs::temp_directory_path() / "velloran particles test.txt";
};

TEST_F(Particles, TheGameFindsWhatWasWritten) {
  const auto emitters = read(
      "emitter starsPS\n  count 30\n  life 0.5 0.1\n  size 20>4 5 1\n  colour FF0000>0000FF80\n"
      "emitter slowStarsPS like starsPS\n  life 2\n  glows\n");
  ASSERT_EQ(emitters.size(), 2u);
  pugi::xml_document document;
  ASSERT_TRUE(document.load_string(emitters[1].xml().c_str()));
  const pugi::xml_node e = document.child("slowstarsps");
  ASSERT_TRUE(e) << "elements are looked up in lower case";
  const auto value = [&](const char* name) { return e.child(name).attribute("value").as_float(-1); };
  EXPECT_EQ(value("maxParticles"), 30);
  EXPECT_EQ(value("particleLifeSpan"), 2);
  EXPECT_EQ(value("startParticleSizeVariance"), 5);
  EXPECT_EQ(value("finishParticleSizeVariance"), 1);
  EXPECT_EQ(value("blendFuncDestination"), 1);
  EXPECT_NEAR(e.child("finishColor").attribute("alpha").as_float(), 0.5, 0.01);
}

TEST_F(Particles, AFaultNamesItsLine) {
  const struct {
    const char* text;
    const char* complaint;
  } cases[] = {
      {"emitter a\n  life 0", ":2: nothing would be seen"},
      {"emitter a\n  colour red", ":2: \"red\" is no colour"},
      {"emitter a\n  sped 4", ":2: an emitter has no \"sped\""},
      {"emitter a\nemitter b like c", ":2: there is no c above"},
      {"emitter keyPS\nemitter KeyPS", ":2: there is a KeyPS already"},
  };
  for (const auto& c : cases) {
    try {
      read(c.text);
      ADD_FAILURE() << "accepted: " << c.text;
    } catch (const workshop::Fault& fault) {
      EXPECT_NE(std::string(fault.what()).find(c.complaint), std::string::npos) << fault.what();
    }
  }
}

}  // namespace
