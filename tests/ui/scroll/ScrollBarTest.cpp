/*
 * Drags and taps the bar beside a list, once as a phone build and once as a browser build.
 */
#include "ui/scroll/ScrollBar.h"

#include "runtime/stage/Quad.h"
#include "ui/UiFixture.h"

namespace match {
namespace {

TEST_F(UiFixture, AMouseMovesAListByItsBarInABrowserOnly) {
  for (const bool isPhone : {true, false}) {
    build.MOBILE_BUILD = isPhone;
    const auto list = rt::make<rt::ScrollContainer>();
    list->setWidth(300);
    list->setHeight(400);
    list->addChild(rt::make<rt::Quad>(300.0, 1600.0));
    engine.stage->addChild(list);
    driver.wait(0.1);
    ScrollBar::join(*list);
    driver.wait(0.1);
    EXPECT_EQ(engine.stage->findAll("scroll_bar").empty(), isPhone);
    // The bar shows 1600 of content in 400, so 150 of finger is 600 of list; the end is 1600 - 400
    // = 1200.
    driver.step("swipe 306 50 306 200");
    EXPECT_NEAR(list->scrollY(), isPhone ? 0 : 600, 1);
    driver.step("tap 306 399");
    EXPECT_NEAR(list->scrollY(), isPhone ? 0 : 1200, 1);
    engine.stage->removeChildren(0, -1, true);
  }
}

}  // namespace
}  // namespace match
