// What the workshop builds, as the game will load it.

#include <map>
#include <set>

#include "AssetsFixture.h"
#include "assets/DynamicEmbeddedAssets.h"
#include "assets/FolderAssetLoader.h"
#include "assets/Fonts.h"
#include "assets/Layouts.h"
#include "config/GameConfig.h"
#include "model/level/LevelRequirementDef.h"
#include "model/level/TextureName.h"
#include "runtime/engine/Engine.h"
#include "runtime/render/TextureAtlas.h"
#include "runtime/text/Fonts.h"

namespace match {
namespace {

// The constructor loads the shipped content once for each test, and the tests then look things up
// by name. What can't be found is added to a string that is compared with an empty one at the end,
// so a single run lists every gap instead of stopping at the first.
struct ContentTest : testing::Test {
  ContentTest() {
    clock.hold();
    for (const std::string& file : content.list("spritesheets/")) {
      // The name is cut at the first hyphen or dot, so a-0.png and a.xml both give the scene a.
      // The set lets each scene be queued once, however many files it has.
      const std::string scene = file.substr(0, file.find_first_of("-."));
      if (scenes.insert(scene).second) loader.enqueuePermanentScenes({scene});
    }
    loader.enqueueFonts();
    assets.enqueueWithName("particles/megapex.xml", AssetManager::PARTICLES);
    loader.loadScenes(loader, [] {});
    // No test here runs the timers again, so whatever waits for them has to happen in this one
    // update.
    timers.update();
  }

  rt::Folder content = shippedContent();
  // Only a screen knows how large a picture may be.
  rt::TestFolder folder;
  // Declared ahead of the asset manager and the loader, so it exists before they are built and
  // goes after them.
  rt::Engine engine{{.places = {.data = folder.path()}, .isSimulated = true}};
  rt::Clock clock;
  rt::Timers timers{clock};
  rt::EventDispatcher bus;
  rt::Complaints complaints;
  AssetManager assets{content, timers, bus};
  FolderAssetLoader loader{content, assets};
  std::set<std::string> scenes;
  std::string missing;
};

TEST_F(ContentTest, EveryPictureAndFontLoads) {
  // The load in the constructor has to have passed without a complaint; the lookups below would
  // not tell of one.
  EXPECT_EQ(complaints, "");
  for (const std::string& file : content.list("spritesheets/")) {
    if (!file.ends_with(".xml")) continue;
    // The key keeps what follows the hyphen: a-0.xml is asked for as a-0, though its scene was
    // queued as a. An atlas without a single region counts as missing too.
    const rt::Ref<rt::TextureAtlas> atlas = assets.getTextureAtlas(file.substr(0, file.find('.')));
    if (!atlas || atlas->names().empty()) missing += file + ' ';
  }
  for (const std::string& file : content.list("fonts/")) {
    // Four characters are the length of ".xml". Other files in the folder give a null font and are
    // passed over by the check below.
    const rt::BitmapFont* font =
        file.ends_with(".xml") ? rt::Fonts::findBitmap(file.substr(0, file.size() - 4)) : nullptr;
    if (file.ends_with(".xml") && (!font || !font->has('7'))) missing += file + ' ';
  }
  // Each font is tried with one letter of the script it is there for: a Chinese character, a
  // Japanese kana, a Korean syllable and a Cyrillic letter. Finding the font by name alone would
  // not show that it can write them.
  const std::pair<const char*, char32_t> letters[] = {
      {"NotoSansSC", U'糖'}, {"NotoSansSCJ", U'あ'}, {"BM-JUA", U'한'}, {"Comfortaa", U'Ж'}};
  FontsManager::addFonts(content);
  for (const auto& [name, letter] : letters) {
    const rt::Font* font = rt::Fonts::find(name);
    if (!font || !font->has(letter)) missing += std::string(name) + ' ';
  }
  EXPECT_EQ(missing, "");
}

TEST_F(ContentTest, EverySoundCanBePlayed) {
  const DynamicEmbeddedAssets embedded(content);
  // Each of these macros keeps the clip and drops the rest of its row, so the table itself becomes
  // the list. A clip added there is tested without a change here.
  constexpr const char* clips[] = {
#define SOUND(constant, key, clip) clip,
#define VOICE(constant, key, clip) clip,
#define MUSIC(constant, key, clip) clip,
#include "assets/Sounds.def"
  };
  for (const std::string clip : clips) {
    // A clip that is found but has no length counts as missing as well.
    const rt::Ref<rt::SoundClip> sound = embedded.sound(clip);
    if (!sound || sound->seconds() <= 0) missing += clip + ' ';
  }
  EXPECT_EQ(missing, "");
}

TEST_F(ContentTest, EveryEffectHasItsEmitter) {
  // A row for both an emitter and a picture is turned into an EMITTER row here and into a PICTURE
  // row in the next test, so it is checked once from each side.
  constexpr const char* names[] = {
#define EMITTER(constant, name) name,
#define EMITTER_AND_PICTURE EMITTER
#include "assets/ParticleNames.def"
  };
  for (const std::string name : names) {
    if (!assets.getPex(name)) missing += name + ' ';
  }
  EXPECT_EQ(missing, "");
}

TEST_F(ContentTest, EveryEffectHasItsPicture) {
  constexpr const char* names[] = {
#define PICTURE(constant, name) name,
#define EMITTER_AND_PICTURE PICTURE
#include "assets/ParticleNames.def"
  };
  for (const std::string name : names) {
    if (!assets.getTexture(name)) missing += name + ' ';
  }
  // The emitters may name textures that no constant lists, so the file itself is read as well.
  // Without the assertion, a file that can't be read would lead to an empty optional being
  // dereferenced.
  const std::optional<rt::XmlElement> emitters = content.readXml("particles/megapex.xml");
  ASSERT_TRUE(emitters);
  for (const rt::XmlElement& emitter : emitters->children) {
    const rt::XmlElement* texture = emitter.child("texture");
    if (!texture || !assets.getTexture(texture->attribute("name"))) missing += emitter.name + ' ';
  }
  EXPECT_EQ(missing, "");
}

TEST_F(ContentTest, EveryPieceAndEveryGoalHasItsPicture) {
  using Kind = GameObjectType;
  // Of those that take several hits, how many at most; others take one.
  const std::map<Kind, int> hits = {{Kind::SUGAR, 5},  {Kind::CHOCOLATE, 6},     {Kind::CHOCOLATE_CHIP, 3},
                                    {Kind::BUTTER, 3}, {Kind::BROWNIE_PLATE, 8}, {Kind::LAVA_CAKE, 8}};
  // The kinds whose picture also depends on an id. They are left out of the loop over hits and are
  // asked for once per color and id instead.
  const std::map<Kind, std::vector<std::string>> ids = {
      {Kind::DROP_DOWN_COLLECTIBLE, {"", "apple", "banana", "cherry", "lemon", "pear", "strawberry"}},
      {Kind::PESO, {"0", "1"}},
      {Kind::PEBBLE, {"0", "1"}},
      {Kind::PIECE_SWAPPER, {"0", "1", "2", "3", "4", "5", "6"}},
      {Kind::CATERPILLAR, {"top", "right", "bottom", "left"}},
      {Kind::DIRECTION_BREAKER_BOMB, {"straight_0", "straight_2", "diagonal_0", "diagonal_2"}},
      {Kind::SNAKE,
       {"head", "head_single", "tail", "body_verticle", "body_horizontal", "body_link_top_left"}}};
  // An empty name passes here, since a piece may have no picture of its own. Goals may not, which
  // is why their names are compared with an empty string separately.
  const auto expect = [&](const std::string& name, Kind kind) {
    if (!name.empty() && !assets.getTexture(name)) missing += rt::join(toText(kind), ": ", name, '\n');
  };
  std::vector<MatchColor> colors(std::begin(MATCH_COLORS), std::end(MATCH_COLORS));
  colors.push_back(MatchColor::ANY);
  // Kind 0 is skipped, and COUNT serves as the end of the range, so a kind added before it is
  // tested at once.
  for (int i = 1; i < static_cast<int>(Kind::COUNT); ++i) {
    const auto kind = static_cast<Kind>(i);
    for (const MatchColor color : colors) {
      const auto several = hits.find(kind);
      // SUGAR is asked for with 1, 2, 3, 4 and 5 hits left; a kind without an entry in the table
      // only with 1.
      for (int left = 1; left <= (several == hits.end() ? 1 : several->second); ++left)
        if (!ids.contains(kind)) expect(TextureName{kind, color, left}.get(), kind);
      if (const auto own = ids.find(kind); own != ids.end())
        for (const std::string& id : own->second) expect(TextureName{kind, color, 1, 1, id}.get(), kind);
      // The goals are read from an object of texts, so the names of kinds and colors also have to
      // survive the way back from toText.
      for (const char* type : {"break", "break_all", "break_modifier"}) {
        LevelRequirementDef goal;
        goal.fromJSONObject(
            rt::Value::object({{"type", type}, {"object_type", toText(kind)}, {"color", toText(color)}}));
        expect(goal.getTargetTextureName(), kind);
        EXPECT_NE(goal.getTargetTextureName(), "") << toText(kind);
      }
    }
  }
  // The loops above leave the turn at its default or at 1, so the three turns of this kind are
  // asked for here.
  for (int turn = 1; turn <= 3; ++turn)
    expect(TextureName{Kind::CALAVERAS, MatchColor::RED, 1, turn}.get(), Kind::CALAVERAS);
  EXPECT_EQ(missing, "");
}

TEST_F(ContentTest, EveryLayoutIsOneThatIsAskedFor) {
  // Adjacent literals join, so a row named A becomes A.json or A.xml, the form in which the folder
  // lists its files.
  constexpr const char* names[] = {
#define LAYOUT(constant, name) name ".json",
#define UNNAMED_LAYOUT(name) name ".json",
#define XML_LAYOUT(name) name ".xml",
#include "assets/Layouts.def"
  };
  // The list grows in two steps: first the numbered episodes, then the companions of event maps.
  // Episode_1Layout.xml, for example, would bring Episode_1LayoutAnim.json, as its last four
  // characters are replaced.
  std::set<std::string> known(std::begin(names), std::end(names));
  for (int episode = 1; episode <= GameConfig::LAST_EPISODE_BUILDED; ++episode)
    known.insert("Episode" + std::to_string(episode) + "Layout.xml");
  // The maps of events bring what stands beside their roads.
  for (const std::string& file : std::set(known))
    if (file.starts_with("Episode_") && file.ends_with("Layout.xml"))
      known.insert(file.substr(0, file.size() - 4) + "Anim.json");
  Layouts::start(content);
  for (const std::string& file : content.list("layouts/")) {
    EXPECT_TRUE(known.contains(file)) << file;
    const std::string name = file.substr(0, file.find('.'));
    // Only JSON files are asked for by name as builder layouts, while the next line loads files of
    // both kinds. A file that can't be parsed shows up as an exception.
    EXPECT_NO_THROW(Layouts::getUIBuilderLayout(file.ends_with(".json") ? name : ""));
    EXPECT_NO_THROW(Layouts::loadLayouts(name));
  }
}

}  // namespace
}  // namespace match
