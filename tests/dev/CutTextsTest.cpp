// Opens every popup that can be, and the layouts of the others, in every language, and names the texts that
// nobody can read to their end.

#include <gtest/gtest.h>

#include <set>

#include "app/NotificationType.h"
#include "assets/Fonts.h"
#include "config/LocalizationUtil.h"
#include "runtime/text/TextField.h"
#include "support/RunningGame.h"
#include "support/TestFolder.h"
#include "ui/UiKit.h"
#include "ui/layout/LayoutUse.h"

namespace match {
namespace {

constexpr const char* LANGUAGES[] = {"en_us", "de_de", "es_es", "es_mx", "fr_fr", "it_it",
                                     "ja_jp", "ko_kr", "pt_br", "ru_ru", "zh_cn"};
// In points of a stage that is 640 wide.
constexpr double SMALLEST_LETTERS = 13, TOLERANCE = 2;

// A line that ends within a word. Ideographs may stand anywhere.
bool breaksWord(const rt::TextLayout& layout) {
  // A line may end at a blank or after a hyphen: "well-" and "known" is fine, "wel" and "l-known"
  // is not. Korean, kana and ideographs lie at 0x1100 and above and don't count as letters here.
  const auto isLetter = [](char32_t code) { return code > U' ' && code != U'-' && code < 0x1100; };
  for (size_t i = 1; i < layout.lines().size(); ++i) {
    const size_t end = layout.lines()[i - 1].end;
    // Ends are exclusive. If "ab cd" is split at its blank, the first line ends at 2 and the next
    // begins at 3, so no word is cut. An end of 0 has no letter before it to look at.
    if (layout.lines()[i].first != end || end == 0) continue;
    if (isLetter(layout.letters()[end - 1].code) && isLetter(layout.letters()[end].code)) return true;
  }
  return false;
}

// Faults are gathered and not reported one by one, so a single run names them all. The set keeps
// them sorted and lists equal ones once.
struct CutTexts : testing::Test {
  void speak(const char* locale) {
    // The language is worked out from the override, and fonts and builder follow the language. The
    // event goes out last, so that listeners already find everything changed.
    GameConfig::languageOverride = locale;
    GameConfig::language = LocalizationUtil::mapLanguageAndLocale();
    FontsManager::followLanguage();
    UiKit::instance().rebuildUiBuilder();
    run.bus().dispatchEventWith(NotificationType::LANGUAGE_CHANGED);
  }
  void check(const rt::DisplayObject& object, const std::string& where) {
    // A hidden container ends the search here, with whatever is inside it.
    if (!object.isVisible()) return;
    if (const auto* group = dynamic_cast<const rt::Container*>(&object)) {
      for (int i = 0; i < group->childCount(); ++i) check(*group->childAt(i), where);
    }
    const auto* field = dynamic_cast<const rt::TextField*>(&object);
    if (!field || field->text().empty()) return;
    // Text and box are measured in the field's own coordinates and can be compared directly. The
    // third rectangle is the same box as it appears on the stage.
    const rt::Rect text = field->textBounds(), box = field->bounds(field),
                   onStage = field->bounds(run.engine->stage.get());
    // A field that sizes itself grows with its text, so only fixed boxes can be too small. With a
    // tolerance of 2, a text 102 wide still passes in a box of 100.
    const bool isBoxed = field->autoSize() == "none", isWide = isBoxed && text.width > box.width + TOLERANCE,
               isHigh = isBoxed && text.height > box.height + TOLERANCE;
    // Scales the font as the box is scaled: size 20 in a box of 200 that is 130 wide on the stage
    // gives 13, which just passes. The lower bound of 1 keeps an empty box from dividing by zero.
    const double letters = field->shownFontSize() * onStage.width / std::max(1.0, box.width);
    const bool isBroken = breaksWord(field->layout());
    if (isWide || isHigh || isBroken || letters < SMALLEST_LETTERS)
      faults.insert(rt::join(where, " ", field->name(),
                             isWide     ? " too long"
                             : isHigh   ? " too high"
                             : isBroken ? " broken"
                                        : " too small",
                             " (", letters, "): ", field->text()));
  }

  rt::TestFolder folder;
  RunningGame run{folder.path()};
  std::set<std::string> faults;
};

TEST_F(CutTexts, AreInNoPopup) {
  run.play({"wait 1", "tap _genericButton", "wait 3"});
  std::set<std::string> scenes;
  // File names are cut at the first hyphen or dot, so the several files of a sheet give one scene:
  // shop-1.png and shop.xml would both be shop.
  for (const std::string& file : run.engine->system.content.list("spritesheets"))
    scenes.insert(file.substr(0, file.find_first_of("-.")));
  FolderAssetLoader& loader = run.singleton().assetLoader();
  loader.enqueueTemporaryScenes({scenes.begin(), scenes.end()}, true);
  bool isReady = false;
  loader.loadScenes(*run.app, [&] { isReady = true; });
  // Loading goes on while the game runs, so frames have to pass. It gets at most 600 waits of 0.1,
  // a minute of game time.
  for (int i = 0; i < 600 && !isReady; ++i) run.driver->wait(0.1);

  std::set<std::string, std::less<>> trees;
  for (const std::string& file : run.engine->system.content.list("layouts"))
    if (!file.ends_with(".xml")) trees.insert(file.substr(0, file.find('.')));
  int popups = 0, layouts = 0;
  std::set<const rt::Class*> shown;
  for (const char* language : LANGUAGES) {
    speak(language);
    // Goes through the registered classes, so a new popup is checked without being named here, as
    // long as it can be created without anything else.
    for (const rt::Class* each : rt::Class::all()) {
      // That one leads out of the game.
      if (!each->isA(BaseGamePopup::type()) || !each->canCreate() ||
          each->bareName() == "DeleteAccountDeletingPopup")
        continue;
      const rt::Ref<rt::Object> made = each->create();
      auto& popup = dynamic_cast<BaseGamePopup&>(*made);
      popup.displayPopUp();
      // Gives the popup time to open before its texts are measured. The wait after closing keeps
      // it out of the way of the next.
      run.play({"wait 0.7"});
      popups += popup.isOpen();
      // Kept for all languages: a popup that has opened once is no longer checked by its bare
      // layout.
      if (popup.isOpen()) shown.insert(each);
      check(popup, rt::join(language, " ", each->bareName()));
      popup.closePopUp();
      run.play({"wait 0.5"});
    }
    // What needs an event or a purchase has its words in its layout.
    for (const LayoutUse& use : LayoutUse::all()) {
      if (!use.user.isA(BaseGamePopup::type()) || shown.contains(&use.user) || !trees.contains(use.layout))
        continue;
      const UIBuilder::Loaded loaded = UiKit::instance().load(use.layout);
      auto& root = dynamic_cast<rt::DisplayObject&>(*loaded.object);
      // The size of the letters is measured on the stage, so the layout has to hang there while it
      // is checked.
      run.engine->stage->addChild(&root);
      check(root, rt::join(language, " ", use.layout));
      root.removeFromParent(true);
      ++layouts;
    }
  }
  // Guards against a walk that finds nothing and so has no faults. With eleven languages, 500
  // means more than 45 popups in each.
  EXPECT_GT(popups, 500);
  EXPECT_GT(layouts, 100);
  std::string all;
  for (const std::string& fault : faults) all += fault + "\n";
  EXPECT_EQ(all, "");
  // Language and override are static and would stay for later tests. The checks above are
  // expectations, so this is reached even when they fail.
  GameConfig::languageOverride.clear();
  GameConfig::language = "en_us";
}

}  // namespace
}  // namespace match
