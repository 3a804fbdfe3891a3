/*
 * Checks how entries of a layout in XML place, size, bind and order the objects on screen. The
 * names in the entries carry more than a name: an anchor, or the handler that a button calls. Most
 * expected places are whole numbers, and the sums assume a stage of 640 by 960.
 */
#include "assets/Layouts.h"
#include "ui/layout/LayoutUtils.h"

#include "runtime/core/Xml.h"
#include "runtime/stage/RenderTexture.h"
#include "ui/BaseUiElement.h"
#include "ui/UiFixture.h"
#include "ui/buttons/VSButton.h"

namespace match {
namespace {

rt::Ref<Layout> read(const std::string& text) {
  return Layouts::parseLayout(*rt::parseXml(text));
}

class Drawer : public BaseUiElement {
 public:
  // Registers onPull under its name, so that a layout can call it by text.
  static const rt::Class& type() {
    static const rt::Class& type =
        rt::Class::define<Drawer>("test.Drawer", BaseUiElement::type()).handler<&Drawer::onPull>("onPull");
    return type;
  }
  const rt::Class& classInfo() const override { return type(); }
  void onPull() { ++pulls; }
  // Sets the layout directly from text, so no layout has to be in the assets.
  void take(const char* text) { _layout = read(text); }
  const Layout* layout() const { return _layout.get(); }
  using BaseUiElement::sortDisplayListFromLayout;
  int pulls = 0;
};

struct LayoutUtilsTest : UiFixture {
  rt::Ref<rt::Quad> quad(double width, double height) { return rt::make<rt::Quad>(width, height); }
};

TEST_F(LayoutUtilsTest, EntriesSayPlaceSizeAndEdge) {
  const auto layout =
      read(R"(<layout width="569.5" height="342"><a name="one" x="0.5" y="0.5" width="40" height="20"/>
    <a name="mail:anchor-Right^20.7-bottom" width="60" height="30"/></layout>)");
  const auto layer = rt::make<rt::Container>();
  const auto one = quad(10, 10), mail = quad(60, 30);
  LayoutUtils::initAssetWith("one", layout.get(), *layer, one);
  // Half of 569.5 less half the width is 284.75 - 20 = 264.75, cut to 264. Downwards it's 171 - 10
  // = 161. The 10 by 10 quad takes the size of its entry.
  EXPECT_EQ(one->bounds(), (rt::Rect{264, 161, 40, 20}));
  LayoutUtils::initAssetWith("mail", layout.get(), *layer, mail);
  // The 20.7 counts as 20, which gives an x of 560. Taking it off whole would give 559.3.
  EXPECT_EQ(mail->bounds(), (rt::Rect{640 - 60 - 20, 960 - 30, 60, 30}));
  // An object without an entry isn't added either, as the count below shows.
  EXPECT_EQ(LayoutUtils::initAssetWith("none", layout.get(), *layer, quad(1, 1)), nullptr);
  EXPECT_EQ(layer->childCount(), 2);
}

TEST_F(LayoutUtilsTest, ButtonsCallTheirOwnerAndGoWithTheLayout) {
  const auto drawer = rt::make<Drawer>();
  // A button's entry reads BT, handler, name. onNothing isn't registered with Drawer, and such a
  // button must still be made and bear a press.
  drawer->take(
      R"(<layout width="200" height="100"><a name="BT:onPull:knob" x="0.5" y="0.5" width="60" height="60"/>
    <a name="BT:onNothing:lock" x="0" y="0" width="60" height="60"/><a name="b"/></layout>)");
  EXPECT_EQ(drawer->width(), 200);
  // Made in the opposite order to the layout, so that the sorting has something to do.
  for (const char* name : {"lock", "knob"})
    ASSERT_TRUE(LayoutUtils::initAsset(name, drawer->layout(), *drawer)) << name;
  const auto own = quad(5, 5);
  own->setName("own");
  drawer->addChild(own);
  drawer->sortDisplayListFromLayout();
  // What the layout doesn't name goes to the back, and the rest follows in the layout's order.
  EXPECT_EQ(drawer->childAt(0)->name(), "own");
  EXPECT_EQ(drawer->childAt(1)->name(), "knob");
  for (const char* name : {"lock", "knob"})
    drawer->child<VSButton>(name)->dispatchEventWith("triggered", true);
  // Both buttons were triggered, but only the knob has a handler.
  EXPECT_EQ(drawer->pulls, 1);
  drawer->invalidate();
  EXPECT_EQ(drawer->childCount(), 1) << "what the layout doesn't name stays";
}

TEST_F(LayoutUtilsTest, RowsAndColumnsAreWhole) {
  const rt::Ref<rt::Quad> quads[] = {quad(100, 10), quad(100, 20), quad(100, 1)};
  LayoutUtils::hCenterDisplayObjects({quads[0].get(), quads[1].get(), quads[2].get()}, 400, -120);
  // The three widths leave 100 of the 400, shared out as four gaps of 25. The expected x are the
  // middles: 25 + 50 = 75 for the first and 75 + 2 * 125 = 325 for the third, each moved by -120.
  EXPECT_EQ(quads[0]->x(), 75 - 120);
  EXPECT_EQ(quads[2]->x(), 325 - 120);
  LayoutUtils::vCenterObjects({quads[0].get(), quads[1].get()}, 5);
  // Each height counts with a gap of 5, the last one too: 10 + 5 + 20 + 5 = 40, so the column
  // starts at -20. The second follows at -20 + 15 = -5.
  EXPECT_EQ(quads[0]->y(), -20);
  EXPECT_EQ(quads[1]->y(), -5);
  const auto picture = quad(320, 320);
  LayoutUtils::centerFillScreen(*picture);
  // To cover 640 by 960 the square grows threefold to 960, and the extra width hangs over by 160
  // on either side.
  EXPECT_EQ(picture->bounds(), (rt::Rect{-160, 0, 960, 960}));
}

TEST_F(LayoutUtilsTest, TheCrossIsEasierToHit) {
  assets->addTexture("dot", rt::make<rt::RenderTexture>(40.0, 40.0));
  const auto button = rt::make<VSButton>(assets->getTexture("dot"));
  // The picture is 40 by 40, so the first point lies 19 outside it both to the left and below, and
  // the other 21 to the left. The name generic_exit alone must make the difference.
  const rt::Point beside{-19, 59}, away{-21, 0};
  EXPECT_FALSE(button->hitTest(beside));
  button->setName("generic_exit");
  EXPECT_TRUE(button->hitTest(beside));
  EXPECT_FALSE(button->hitTest(away));
}

}  // namespace
}  // namespace match
