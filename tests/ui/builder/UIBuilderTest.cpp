/*
 * Loads layouts from JSON and checks the tree that comes out, the faults on the way, its motions
 * and the way back to JSON. The builder makes the objects, binds named ones to fields of a binder
 * and returns the root along with params, one entry for each object made. The tween builder and
 * LayoutSaver later work from those params, so a tree and its params belong together.
 */
#include "ui/builder/UIBuilder.h"

#include "config/GameConfig.h"
#include "runtime/core/Json.h"
#include "runtime/stage/Quad.h"
#include "runtime/text/TextField.h"
#include "ui/UiFixture.h"
#include "ui/builder/LayoutSaver.h"
#include "ui/builder/LocalizationHandlers.h"
#include "ui/builder/StableJSONEncoder.h"

namespace match {
namespace {

// A binder for the layouts below. Its two fields are registered by name in type(), which lets the
// builder find "_jar" and "_name" and check what kind of object each can hold.
class Shelf : public rt::Container {
 public:
  static const rt::Class& type() {
    static const rt::Class& type =
        rt::Class::define<Shelf>("test.Shelf", rt::Container::type()).fields<&Shelf::_jar, &Shelf::_name>();
    return type;
  }
  const rt::Class& classInfo() const override { return type(); }
  rt::Ref<rt::Quad> _jar;
  rt::Ref<rt::TextField> _name;
};

// The kit reads it once. Without a language texts stay as the layout has them.
struct Language {
  Language() { GameConfig::language = "en_us"; }
};

// Language stands first among the bases so that it is set before UiFixture makes the kit.
struct UIBuilderTest : Language, UiFixture {
  UIBuilder& builder = kit->uiBuilder();

  // The fault, or "" when there is none.
  std::string fault(const std::string& node, rt::Object* binder = nullptr) {
    // Wraps the node as a whole layout and loads it trimmed, so that each case only has to give
    // the part that matters.
    try {
      builder.load(R"({"layout":)" + node + "}", true, binder);
    } catch (const std::exception& error) {
      return error.what();
    }
    return "";
  }
};

TEST_F(UIBuilderTest, ATreeIsTrimmedWrittenAndBound) {
  const auto shelf = rt::make<Shelf>();
  const UIBuilder::Loaded loaded = builder.load(R"({"layout":{"cls":"rt.Container","children":[
    {"cls":"rt.Quad","constructorParams":[{"value":10},{"value":10}],
     "params":{"name":"_jar","scaleX":2,"x":12,"width":100,"y":-30,"noSuchThing":1}},
    {"cls":"rt.Quad","customParams":{"forEditor":true},"params":{"name":"_ruler"}},
    {"cls":"rt.Container","customParams":{"customComponentClass":"no.such.Class"},"params":{"x":50},"children":[
      {"cls":"rt.TextField","params":{"name":"_name","text":"written"},"customParams":{"localizeKey":"jam","tag":"t"}},
      {"cls":"rt.TextField","params":{"name":"plain","text":"written"},"customParams":{"localizeKey":""}}]}]}})",
                                                true, shelf.get());
  // _name lies inside a container whose custom class doesn't exist. Neither that nor the unknown
  // noSuchThing may stop the loading.
  ASSERT_TRUE(shelf->_jar && shelf->_name);
  // Trimming moves the content to the origin: the jar was the leftmost at 12 and the topmost at
  // -30.
  EXPECT_EQ(shelf->_jar->x(), 0);
  EXPECT_EQ(shelf->_jar->y(), 0) << "from above the origin";
  // A width of 100 on a quad 10 wide means a scale of 10. Set afterwards, scaleX leaves 2; the
  // other way round it would stay 10.
  EXPECT_EQ(shelf->_jar->scaleX(), 2) << "the scale comes after the width";
  EXPECT_EQ(shelf->_name->text(), "*jam*");
  // The root, the jar, the inner container and its two texts. The ruler is for the editor and
  // isn't made, which is also why the inner container is child 1.
  EXPECT_EQ(loaded.params.entries.size(), 5u);
  EXPECT_EQ(UIBuilder::findByTag("t", loaded.params), std::vector<rt::DisplayObject*>{shelf->_name.get()});
  auto& inner = *dynamic_cast<rt::Container&>(*loaded.object).childAt(1);
  // An empty localizeKey leaves the text as the layout has it, while "jam" above replaced it.
  EXPECT_EQ(dynamic_cast<rt::TextField*>(UIBuilder::find(inner, "plain"))->text(), "written");
  // A dot leads into a child, and a text field has none of that name, so the answer is null and no
  // fault.
  EXPECT_EQ(UIBuilder::find(inner, "plain.deeper"), nullptr);
}

TEST_F(UIBuilderTest, WhatIsMissingIsNamed) {
  const auto shelf = rt::make<Shelf>();
  // The binder matters for the names with an underscore: Shelf has no _lid, and its _name is a
  // text field. The last case has more constructor params than a quad can use, and that is
  // accepted.
  const std::pair<const char*, const char*> cases[] = {
      {R"({"cls":"no.such.Class"})", "Class no.such.Class not found"},
      {R"({"cls":"rt.Image","constructorParams":[{"cls":"Texture","textureName":"cloud"}]})",
       "Texture cloud not found"},
      {R"({"cls":"rt.Container","params":{"hat":{"cls":"rt.ColorFilter"}}})", "a rt.Container has no hat"},
      {R"({"cls":"rt.ColorFilter"})", "a rt.ColorFilter can't be shown"},
      {R"({"cls":"rt.Quad","params":{"name":"_lid"}})",
       "Found underscore. Is it private? Property name not defined: _lid"},
      {R"({"cls":"rt.Quad","params":{"name":"_name"}})", "_name of test.Shelf can't be a rt.Quad"},
      {R"({"cls":"rt.Quad","constructorParams":[{},{},{},{},{},{},{},{},{},{}]})", ""},
  };
  for (const auto& [node, expected] : cases) EXPECT_EQ(fault(node, shelf.get()), expected);
}

TEST_F(UIBuilderTest, MotionsEndWhereTheyBegan) {
  // Loaded without trimming, so the quad keeps the x of 7 that the end of the test looks for.
  const UIBuilder::Loaded loaded = builder.load(R"({"layout":{"cls":"rt.Container","children":[
    {"cls":"rt.Quad","params":{"x":7,"name":"far"},"tweenData":[
      {"time":1,"from":{"x":100},"delta":{"x":50}},
      {"time":0.1,"from":{"alpha":0},"properties":{"transition":"linear"}},
      {"time":0.1,"from":{"alpha":0.5}}]},
    {"cls":"rt.Container","params":{"name":"inner"}}]}})",
                                                false);
  auto& root = dynamic_cast<rt::Container&>(*loaded.object);
  rt::DisplayObject& quad = *root.childAt(0);
  ITweenBuilder& tweens = *builder.tweenBuilder();
  tweens.start(root, loaded.params);
  driver.wait(0.5);
  // Half of a one-second motion from 100 by 50 gives 125.
  EXPECT_NEAR(quad.x(), 125, 2);
  // Begun again from a part that the quad isn't in: nothing may add up.
  tweens.start(*root.childAt(1), loaded.params);
  // Back at the start of the motion. Had the old one been kept, the 50 would be counted from where
  // the quad was.
  EXPECT_EQ(quad.x(), 100);
  tweens.stop(root);
  // Stopping puts back the place from the layout, not the motion's start or its end at 150.
  EXPECT_EQ(quad.x(), 7);
  EXPECT_EQ(quad.alpha(), 1) << "the second motion had found it invisible";
  tweens.start(root, loaded.params);
  // The object goes away in the middle of its motion; neither the next frames nor the stop may
  // stumble over it.
  quad.dispose();
  driver.wait(0.2);
  tweens.stop(root);
}

TEST(StableJSONEncoder, WritesTheSameTextForTheSameValues) {
  // Keys are sorted by their character codes, so "Z" comes before "a". With a space of 0 all is on
  // one line, with 2 each level goes in by two; empty lists and objects stay closed.
  const struct {
    const char *value, *text;
    int space;
  } cases[] = {{R"({"b":1,"a":[true,null]})", R"({"a":[true,null],"b":1})", 0},
               {R"({"b":1,"a":[true,null]})", "{\n  \"a\":[\n    true,\n    null\n  ],\n  \"b\":1\n}", 2},
               {R"({"a":{},"Z":[],"c":"\t\u0001"})", R"({"Z":[],"a":{},"c":"\t\u0001"})", 0}};
  for (const auto& c : cases)
    EXPECT_EQ(StableJSONEncoder::stringify(rt::parseJson(c.value), c.space), c.text);
}

TEST_F(UIBuilderTest, ATreeIsWrittenBackAsFarAsItDiffers) {
  // Tells the saver which components exist, which params to write and their defaults. A value
  // equal to its default is left out, such as the tag "none" below.
  const LayoutSaver saver(rt::parseJson(R"({
    "default_component": {"params": [{"name":"x","default_value":0},{"name":"y","default_value":0},{"name":"name","default_value":""},
                                     {"name":"alpha","default_value":1}],
                          "customParams": [{"name":"customParams.tag","default_value":"none"}]},
    "supported_components": [{"cls":"rt.Container","container":true},
                             {"cls":"rt.TextField","params":[{"name":"text","default_value":""}]}]})"));
  const UIBuilder::Loaded loaded = builder.load(R"({"layout":{"cls":"rt.Container","children":[
    {"cls":"rt.TextField","params":{"name":"a","x":12.125,"text":"jam"},"customParams":{"tag":"none"}},
    {"cls":"rt.TextField","params":{"y":3},"customParams":{"localizeKey":"jam"}}]}})",
                                                false);
  // Entry 0 is the root, so this is the first text field. The change is made on the object, and
  // the saver must find it there.
  loaded.params.entries[1].object->setAlpha(0.5);
  // Only holds the layout: what is written starts with its child, not with this container.
  const auto root = rt::make<rt::Container>();
  root->addChild(loaded.object);
  // Both sides are parsed, so spacing doesn't matter. The x of 12.125 comes back as 12.13, rounded
  // to two places, and params at their defaults are missing.
  EXPECT_EQ(rt::parseJson(saver.save(*root, loaded.params, 3)), rt::parseJson(R"({"version":3,"layout":
    {"cls":"rt.Container","params":{},"constructorParams":[],"customParams":{},"children":[
      {"cls":"rt.TextField","params":{"name":"a","x":12.13,"alpha":0.5,"text":"jam"},"constructorParams":[],"customParams":{}},
      {"cls":"rt.TextField","params":{"y":3},"constructorParams":[],"customParams":{"localizeKey":"jam"}}]}})"));
  // With an empty description no component is supported, not even the container.
  EXPECT_THROW(LayoutSaver({}).copy(*root, loaded.params), std::runtime_error);
}

}  // namespace
}  // namespace match
