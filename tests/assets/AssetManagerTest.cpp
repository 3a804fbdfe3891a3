/*
 * Takes files from a test folder through the whole life of an asset: queued, read, turned into
 * textures, documents, emitters or fonts, put to rest, lost with the graphics card and loaded
 * again. AssetManager does the loading, and FolderAssetLoader stands on top of it and turns scene
 * names into files. Loading goes on between frames, so a test queues names, starts the load and
 * lets a frame pass before it looks. The drawn tests add a real engine and judge by the pixels of
 * a shot.
 */
#include <chrono>
#include <thread>

#include "AssetsFixture.h"
#include "assets/FolderAssetLoader.h"
#include "assets/RestingPictures.h"
#include "runtime/engine/Engine.h"
#include "runtime/render/TextureAtlas.h"
#include "runtime/stage/Image.h"
#include "runtime/text/Fonts.h"

namespace match {
namespace {

using Scenes = FolderAssetLoader::Names;

// Ties a callback to a lifetime: a load whose owner has gone is not reported.
struct Owner : rt::Object {};

TEST_F(AssetsTest, WhatAFileHoldsDecidesWhatBecomesOfIt) {
  const std::string whole = picture();
  const struct {
    const char* file;
    std::string bytes;
    const char* kind;
    const char* complaint;
  } cases[] = {
      {"plain.png", whole, "texture", ""},
      {"cut.png", whole.substr(0, whole.size() / 2), "", "cut.png: the picture can't be read"},
      {"empty.png", "", "", "empty.png: the picture can't be read (it is empty)"},
      {"marked.txt", "\xEF\xBB\xBF<note/>", "xml", ""},
      {"late.txt", "\r\n\n  {\"a\": 1}", "object", ""},
      {"notes.txt", "Plain words", "bytes", ""},
      {"broken.json", "{\n  \"a\": 1,\n  \"b\"\n}", "", "broken.json:4"},
      {"broken.xml", "<top>\n<a></b>\n</top>", "", "broken.xml:2"},
      {"lonely.xml", atlas("nowhere.png", "star"), "", "lonely.xml: its page \"nowhere\" isn't loaded"},
  };
  for (const auto& c : cases) {
    complaints.clear();
    write(c.file, c.bytes);
    double progress = 0;
    // Queued as "Thing" and looked up as "thing", since the case of a name doesn't matter.
    assets.enqueueWithName(c.file, "Thing");
    assets.loadQueue([&](double done) { progress = done; });
    frame();
    // A file that can't be used still counts as done; otherwise one bad file would hold up the
    // whole load.
    EXPECT_EQ(progress, 1) << c.file;
    std::string kind;
    if (assets.getTexture("thing")) kind = "texture";
    if (assets.getXml("thing")) kind = "xml";
    if (!assets.getObject("thing").isAbsent()) kind = "object";
    if (!assets.getByteArray("thing").empty()) kind = "bytes";
    EXPECT_EQ(kind, c.kind) << c.file;
    // An empty complaint is found in any text, so it is the next check that demands silence for
    // the good files.
    EXPECT_NE(complaints.find(c.complaint), std::string::npos) << c.file << " said: " << complaints;
    EXPECT_EQ(complaints.empty(), !*c.complaint) << complaints;
    // Every round uses the same name, so what this one left would be taken for the result of the
    // next.
    assets.removeTexture("thing");
    assets.removeXml("thing");
    assets.removeObject("thing");
    assets.removeByteArray("thing");
  }
}

TEST_F(AssetsTest, LoadsRunSideBySideWithTheirOwnFiles) {
  write("one.png", picture());
  write("one.xml", atlas("one.png", "starSharpPS"));
  write("two.png", picture(8, 8));
  write("two.xml", atlas("two.png", "shine_001"));
  write("shine_000.png", picture(6, 6));
  std::string order;
  assets.loadQueue([&](double done) { order += done == 1 ? "nothing " : "?"; });
  EXPECT_EQ(order, "nothing ") << "an empty load ends at once";

  // The atlas is queued before its picture on purpose: it must find its page whatever the order.
  for (const char* file : {"one.xml", "one.png"}) assets.enqueueWithName(file);
  assets.loadQueue([&](double done) { order += done == 1 ? "one " : ""; });
  for (const char* file : {"two.xml", "two.png", "shine_000.png"}) assets.enqueueWithName(file);
  // The first load is still running here. Each load takes the files queued since the last one and
  // reports its own progress.
  assets.loadQueue([&](double done) { order += done == 1 ? "two " : ""; });
  EXPECT_TRUE(assets.isLoading());
  frame();
  EXPECT_EQ(order, "nothing one two ");
  EXPECT_FALSE(assets.isLoading());

  EXPECT_TRUE(assets.getTexture("StarSharpPS"));
  // One of the two is a file of its own and the other a region of an atlas; both are found by the
  // prefix and listed by name.
  EXPECT_EQ(assets.getTextures("shine_00").size(), 2u);
  EXPECT_EQ(assets.getTextureNames("shine_00"), (std::vector<std::string>{"shine_000", "shine_001"}));
  assets.addTexture("shine_001", rt::Texture::fromColor(50, 50, 0));
  EXPECT_EQ(assets.getTexture("shine_001")->width(), 50) << "a texture of its own comes first";
}

TEST_F(AssetsTest, FramesGoOnWhileFilesAreRead) {
  for (int i = 0; i < 8; ++i) {
    write(std::to_string(i) + ".png", picture(300, 300));
  }
  // This clock goes by itself, unlike the fixture's, because the files are read in real time. The
  // loop below gives up after 20 seconds instead of hanging.
  rt::Clock running;
  rt::Timers frames(running);
  AssetManager beside(content, frames, bus);
  for (int i = 0; i < 8; ++i) beside.enqueueWithName(std::to_string(i) + ".png");
  double last = 0;
  beside.loadQueue([&](double done) {
    // Progress must grow with every report, so none may come twice.
    EXPECT_GT(done, last);
    last = done;
  });
  EXPECT_EQ(last, 0) << "nothing comes inside the call";
  while (last < 1 && running.seconds() < 20) {
    frames.update();
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
  }
  EXPECT_EQ(beside.getTextureNames().size(), 8u);
}

TEST_F(AssetsTest, EmittersAreKeptApart) {
  write("particles.xml", "<top><keyps><speed value=\"3\"/></keyps></top>");
  // The same file goes in under two spellings that differ only in case. One has its children kept
  // as emitters, each under its tag in any spelling; the other stays a plain document.
  assets.enqueueWithName("particles.xml", "megapex");
  assets.enqueueWithName("particles.xml", "Megapex");
  assets.loadQueue([](double) {});
  frame();
  ASSERT_TRUE(assets.getPex("keyPS"));
  EXPECT_EQ(assets.getPex("keyPS"), assets.getPex("KEYps"));
  EXPECT_FALSE(assets.getPex("doorPS"));
  EXPECT_TRUE(assets.getXml("megapex")) << "the other spelling is a document like any other";
}

TEST_F(AssetsTest, LettersAreBoundToTheAtlasThatHoldsThem) {
  write("digits.xml",
        "<font><info size=\"10\"/><common lineHeight=\"10\" base=\"8\" scaleW=\"2\" scaleH=\"2\"/>"
        "<pages><page id=\"0\" file=\"digits_fixedwidth.png\"/></pages>"
        "<chars><char id=\"55\" x=\"0\" y=\"0\" width=\"2\" height=\"2\" xadvance=\"2\"/></chars></font>");
  write("hud.png", picture());
  write("hud.xml", atlas("hud.png", "digits_fixedwidth"));
  assets.enqueueWithName("digits.xml");
  assets.loadQueue([](double) {});
  frame();
  // The letters are loaded, but the picture they name is a region of an atlas that isn't there
  // yet, so there is no font so far.
  EXPECT_FALSE(rt::Fonts::find("digits_fixedwidth"));
  // The second round loads the atlas anew after its removal. The font must then use the new page,
  // not the texture disposed with the old one.
  for (int i = 0; i < 2; ++i) {
    for (const char* file : {"hud.png", "hud.xml"}) assets.enqueueWithName(file);
    assets.loadQueue([](double) {});
    frame();
    const rt::BitmapFont* font = rt::Fonts::findBitmap("Digits_FixedWidth");
    ASSERT_TRUE(font);
    EXPECT_TRUE(font->has('7'));
    EXPECT_FALSE(font->texture()->isDisposed());
    assets.removeTextureAtlas("hud");
  }
  // The font registry is shared by the whole program, so the font is taken out for the tests that
  // follow.
  rt::Fonts::remove("digits_fixedwidth");
}

struct ScenesTest : AssetsTest {
  // What follows a hyphen belongs to the file, not to the scene: sky-x2 is the scene "sky" and
  // map_bg_1-s2-op2-0 is "map_bg_1". game_banner is there to be told apart from "game".
  ScenesTest() {
    for (const char* scene : {"game", "game_banner", "sky-x2", "map_bg_1-s2-op2-0"}) {
      write(std::string("spritesheets/") + scene + ".png", picture());
      write(std::string("spritesheets/") + scene + ".xml", atlas(scene + std::string(".png"), scene));
    }
    write("fonts/none.txt", "");
  }
  void load(FolderAssetLoader& loader) {
    loader.loadScenes(owner, [this] { ++loads; });
    frame();
  }

  Owner owner;
  int loads = 0;
};

TEST_F(ScenesTest, ASceneIsEveryFileOfItsName) {
  FolderAssetLoader loader(content, assets);
  EXPECT_TRUE(loader.hasScene("sky"));
  EXPECT_FALSE(loader.hasScene("map_bg"));
  EXPECT_TRUE(loader.enqueueTemporaryScenes({"game"}));
  // Two files, the picture and its atlas.
  EXPECT_EQ(assets.numQueuedAssets(), 2u) << "not those of game_banner";
  EXPECT_FALSE(loader.enqueueTemporaryScenes({"game"})) << "it is on its way";
  load(loader);
  EXPECT_EQ(loads, 1);

  loader.enqueuePermanentScenes({"game_banner"});
  load(loader);
  // Each list of temporary scenes replaces the one before, so an empty list drops "game". The
  // permanent game_banner stays.
  EXPECT_FALSE(loader.enqueueTemporaryScenes({}));
  EXPECT_FALSE(assets.getTextureAtlas("game"));
  EXPECT_TRUE(assets.getTextureAtlas("game_banner"));

  // Dropped before it came.
  loader.enqueueTemporaryScenes({"game"});
  loader.loadScenes(owner, [] {});
  loader.enqueueTemporaryScenes({});
  frame();
  EXPECT_FALSE(assets.getTextureAtlas("game"));

  // Nothing to load, and an owner that has gone.
  loader.loadScenes(owner, [this] { ++loads; });
  // Two loads were counted above and the one with the empty callback wasn't. With nothing to load
  // the callback comes inside the call, so no frame is needed to reach 3.
  EXPECT_EQ(loads, 3);
  loader.enqueueTemporaryScenes({"sky"});
  {
    // The owner dies before the frame in which the load would end, so its callback must not run
    // and the count stays.
    Owner gone;
    loader.loadScenes(gone, [this] { ++loads; });
  }
  frame();
  EXPECT_EQ(loads, 3);
  EXPECT_EQ(assets.getTexture("sky-x2")->width(), 1) << "four pixels a unit";

  // A picture has 2 pixels a unit unless its name says otherwise: -x2 doubles that to 4, -s2
  // halves it to 1 and -s4 brings it to 0.5. The other parts of these names change nothing.
  const std::pair<const char*, double> scales[] = {{"background_0-x2-p2m-0.jpg", 4},
                                                   {"map-s2-co-0.png", 1},
                                                   {"map-s4.png", 0.5},
                                                   {"popup.png", 2},
                                                   {"game-1.png", 2},
                                                   {"game.xml", 0.5}};
  for (const auto& [file, scale] : scales) EXPECT_EQ(FolderAssetLoader::getTextureScale(file), scale) << file;

  rt::TestFolder empty;
  EXPECT_THROW(FolderAssetLoader(rt::Folder(empty.path()), assets), std::runtime_error);
}

TEST_F(ScenesTest, AMapPictureThatWasDroppedCanBeAskedForAgain) {
  FolderAssetLoader loader(content, assets);
  loader.enqueueTemporaryScenes({"map_bg_1"});
  // Starting a game drops the map picture that is on its way. The load must still report its end,
  // and the scene must not pass for loaded, or it couldn't be queued again.
  bus.dispatchEventWith("startGame");
  load(loader);
  EXPECT_EQ(loads, 1);
  EXPECT_FALSE(assets.getTexture("map_bg_1-s2-op2-0"));
  EXPECT_FALSE(loader.sceneExists("map_bg_1"));

  // Lifts the stop set by startGame before the scene is asked for again.
  assets.resetStopCurrentQueue();
  EXPECT_TRUE(loader.enqueueTemporaryScenes({"map_bg_1"}));
  load(loader);
  EXPECT_TRUE(assets.getTextureAtlas("map_bg_1-s2-op2-0"));
  EXPECT_TRUE(loader.sceneExists("map_bg_1"));
}

// On a real graphics card, or what stands in for one.
struct DrawnScenesTest : ScenesTest {
  DrawnScenesTest() {
    engine.stage->addChild(image);
    loader.enqueueTemporaryScenes({"game"});
    load(loader);
    image->setTexture(assets.getTexture("game_region") ? assets.getTexture("game_region")
                                                       : assets.getTexture("game"));
    image->setWidth(100);
    image->setHeight(100);
  }
  // Looks at the middle of the image, which is stretched to 100 by 100 so that the point (50, 50)
  // falls inside it.
  bool isSeen() {
    const rt::Bitmap shot = engine.window->shot();
    return shot.at(50, 50)[0] > 200;
  }

  // Members are made in this order and destroyed in reverse, so the engine is up before the image
  // gets its first texture and outlasts both image and loader.
  rt::Engine engine{{.places = {folder.path(), folder.path() + "/data"}, .isSimulated = true}};
  rt::Ref<rt::Image> image = rt::make<rt::Image>(rt::Texture::fromColor(1, 1, 0));
  FolderAssetLoader loader{content, assets};
};

TEST_F(DrawnScenesTest, ASpriteOutlivesItsPicture) {
  EXPECT_TRUE(isSeen());
  // The scene goes while the image still holds its texture. Drawing must get through that and show
  // nothing, and so must the dispose() below.
  loader.enqueueTemporaryScenes({});
  EXPECT_FALSE(isSeen());
  image->dispose();
}

TEST_F(DrawnScenesTest, WhatNobodySeesRests) {
  for (const char* file : {"spare.png", "popup.png"}) {
    write(file, picture());
    assets.enqueueWithName(file);
  }
  assets.loadQueue([](double) {});
  frame();
  // Lets 20 seconds go by with a frame drawn in each, then names the textures at rest, in the
  // fixed order game, popup, spare.
  const auto resting = [&] {
    for (int second = 0; second < 20; ++second) {
      engine.window->shot();
      clock.advance(1);
      timers.update();
    }
    std::string names;
    for (const char* name : {"game", "popup", "spare"})
      if (assets.getTexture(name)->isResting()) names += std::string(name) + ' ';
    return names;
  };
  // The game picture is on screen and the popup is kept near, so just the spare one goes to rest.
  assets.restingPictures().keepNear({"popup"});
  EXPECT_EQ(resting(), "spare ");
  image->setVisible(false);
  // A new list replaces the old one and needs whole names: "pop" doesn't keep "popup".
  assets.restingPictures().keepNear({"pop"});
  EXPECT_EQ(resting(), "game popup spare ");

  image->setVisible(true);
  assets.restingPictures().keepNear({"game", "popup"});
  EXPECT_TRUE(isSeen()) << "it's back in the very frame that shows it, though it was on its way";
  frame();
  EXPECT_FALSE(assets.getTexture("popup")->isResting());
  // Unlike keepNear, keep holds until letGo: the empty list below sends "popup" to rest, but
  // "spare" stays awake.
  assets.restingPictures().keep({"spare"});
  EXPECT_TRUE(assets.restingPictures().areComing({"spare"}));
  frame();
  EXPECT_FALSE(assets.restingPictures().areComing({"spare"}));
  assets.restingPictures().keepNear({});
  EXPECT_EQ(resting(), "popup ");
  assets.restingPictures().letGo({"spare"});
  EXPECT_EQ(resting(), "popup spare ");
}

TEST_F(DrawnScenesTest, ALostCardIsFilledAgain) {
  int restored = 0;
  assets.on(AssetManager::TEXTURES_RESTORED, owner, [&](rt::Event&) { ++restored; });
  write("spare.png", picture());
  assets.enqueueWithName("spare.png");
  assets.loadQueue([](double) {});
  frame();
  // One of the files has gone meanwhile: nobody waits for it.
  std::filesystem::remove(folder / "spare.png");

  // The textures are gone at once, while reading their files again takes until the next frame. The
  // event must wait for that.
  engine.window->loseContext();
  EXPECT_TRUE(assets.isRestorePending());
  EXPECT_EQ(restored, 0);
  frame();
  EXPECT_EQ(restored, 1);
  EXPECT_FALSE(assets.isRestorePending());
  EXPECT_TRUE(isSeen());
  // One more frame, to see that the restoring isn't announced twice.
  frame();
  EXPECT_EQ(restored, 1);
}

}  // namespace
}  // namespace match
