/*
 * Lays out one page of sample buttons, lettering, tiles and a meter at fixed places, and below
 * them a grid of small buttons that open popups and banners. onCreated adds the background first
 * and then one section after another, mostly through put. The openers come from a table of plain
 * functions, and a running count gives each one its cell, so that those added later from outside
 * go on where the page's own stop.
 */
#include "ui/gallery/KitGallery.h"

#include "app/StringUtil.h"
#include "app/display/ControlsUIUtil.h"
#include "assets/Fonts.h"
#include "config/TextManager.h"
#include "runtime/stage/SizedImage.h"
#include "ui/buttons/VSScaleButton.h"
#include "ui/gallery/WorkbenchPage.h"
#include "ui/layout/LayoutUse.h"
#include "ui/layout/LayoutUtils.h"
#include "ui/popup/BaseBannerSlider.h"
#include "ui/popup/ConfirmQuitGamePopUp.h"
#include "ui/popup/NetworkUnavailablePopup.h"
#include "ui/popup/TextFieldSlider.h"
#include "ui/popup/TitleRibbon.h"
#include "ui/widgets/BaseRewardElement.h"
#include "ui/widgets/LoaderMeter.h"

namespace match {
namespace {

constexpr double SHELF_WIDTH = 640;
constexpr const char* STATES[] = {"up", "over", "down", "disabled"};

// The large button of the layouts.
class GenericButton : public BaseUiElement {
 public:
  // buildLayout fills the two fields from the layout, so it has to run before they are used. The
  // state is forced on the button, which lets one page show them side by side.
  explicit GenericButton(const std::string& state = "up") {
    buildLayout("GenericButtonLayout");
    _genericButtonText->setText(TextManager().getText("play"));
    UiKit::instance().uiBuilder().customLocalizationHandler().localize(*_genericButtonText, "", nullptr, "");
    _genericButton->setState(state);
  }
  static const rt::Class& type() {
    // buildLayout hands the parts of the layout to the fields in this table. A new field for a
    // part of the layout belongs here too.
    static const rt::Class& type =
        rt::Class::define<GenericButton>("match.GenericButton", BaseUiElement::type())
            .fields<&GenericButton::_genericButton, &GenericButton::_genericButtonText>();
    return type;
  }
  const rt::Class& classInfo() const override { return type(); }

 private:
  rt::Ref<rt::Button> _genericButton;
  rt::Ref<rt::TextField> _genericButtonText;
};
USES_LAYOUT(GenericButton, "GenericButtonLayout")

std::string text(std::string_view key) {
  return TextManager().getText(key);
}

// A banner with a text of the game on it.
class SampleBanner : public BaseBannerSlider {
 protected:
  // This one has no layout: it makes _layoutSprite by hand, and has it in place before the base's
  // init runs.
  void init(bool refresh = false) override {
    _layoutSprite = rt::make<rt::Container>();
    const rt::Ref<rt::SlicedImage> shelf = LayoutUtils::createScaleImageByName("generic_popup_bg");
    shelf->setOwnSize(SHELF_WIDTH, 200);
    _layoutSprite->addChild(shelf);
    // On a shelf of 640 by 200, a field of 540 by 140 at 50, 30 leaves 50 free at either side and
    // 30 above and below.
    const auto words = rt::make<VSTextField>(540.0, 140.0, text("tip_two_specials"),
                                             std::string(Fonts::Caption_Size46_Color84253F), 34.0, 0xFFFFFFu);
    words->setPosition(50, 30);
    words->setAutoScale(true);
    _layoutSprite->addChild(words);
    addChild(_layoutSprite);
    BaseBannerSlider::init(refresh);
  }
};

// A popup of shared parts, straight from its layout.
class PartsPopup : public BaseGamePopup {
 public:
  static const rt::Class& type() {
    static const rt::Class& type =
        rt::Class::define<PartsPopup>("match.PartsPopup", BaseGamePopup::type())
            .fields<&PartsPopup::_leaveButton, &PartsPopup::_stayButton, &PartsPopup::_message,
                    &PartsPopup::_bar, &PartsPopup::_coins, &PartsPopup::_lives>();
    return type;
  }
  const rt::Class& classInfo() const override { return type(); }

 protected:
  // The layout comes first, since it fills the fields that the next lines use.
  void init(bool refresh = false) override {
    buildLayout("testLayout");
    for (const auto& button : {_leaveButton, _stayButton})
      button->on<&PartsPopup::onExit>("triggered", *this);
    _bar->update(0.7);
    // Both counters have a child of the same name, so it is looked up inside each of them instead
    // of being a field.
    for (const auto& counter : {_coins, _lives}) counter->child<rt::TextField>("amount")->setText("1250");
    BaseGamePopup::init(refresh);
  }

 private:
  rt::Ref<rt::Button> _leaveButton, _stayButton;
  rt::Ref<rt::TextField> _message;
  rt::Ref<LoaderMeter> _bar;
  rt::Ref<rt::Container> _coins, _lives;
};
// "amount" is told here because init looks it up by name; the fields are known from the table
// above.
USES_LAYOUT(PartsPopup, "testLayout", "amount")

rt::Ref<DynamicPopUp> message(bool hasPicture) {
  // The second button names no colour and so takes the default of its struct.
  return rt::make<DynamicPopUp>(
      DynamicPopUp::Message{.title = text("quit_game_confirm_title"),
                            .body = text("quit_game_confirm_body"),
                            .buttons = {{text("quit_game_button"), LabelButton::RED}, {text("keep_playing")}},
                            .hideExitButton = false,
                            .textureName = hasPicture ? "mainimagerect_quit_game" : ""});
}

rt::Ref<TextFieldSlider> words() {
  const auto field = rt::make<VSTextField>(
      440.0, 84.0, text("sweet_success"), std::string(Fonts::Headline_Size46_StrokeB75750F), 90.0, 0xFFFFFFu);
  field->setAutoScale(true);
  return rt::make<TextFieldSlider>(field);
}

using Open = void (*)();
// The motion is a template argument and not a captured value: a function pointer such as Open
// can't carry a capture, but each instance of this template is a plain function.
template <auto In>
void moved() {
  message(false)->displayPopUp({}, In);
}
template <auto In>
void banner() {
  rt::make<SampleBanner>()->displayPopUp({}, In);
}

// The order here is the order of the small buttons on the page. The lambdas capture nothing, which
// is what lets them turn into an Open.
constexpr struct {
  const char* name;
  Open open;
} OPENERS[] = {
    {"message", [] { message(false)->displayPopUp(); }},
    {"picture", [] { message(true)->displayPopUp(); }},
    {"parts", [] { rt::make<PartsPopup>()->displayPopUp(); }},
    {"quit", [] { rt::make<ConfirmQuitGamePopUp>()->displayPopUp(); }},
    {"network", [] { rt::make<NetworkUnavailablePopup>()->displayPopUp(); }},
    {"words", [] { words()->displayPopUp(); }},
    {"fromLeft", banner<&BaseBannerSlider::TweenInFromLeft>},
    {"fromRight", banner<&BaseBannerSlider::TweenInFromRightFit>},
    {"grow", moved<&BaseGamePopup::GrowAndAppear>},
    {"right", moved<&BaseGamePopup::TweenInFromRight>},
    {"bottom", moved<&BaseGamePopup::TweenInFromBottom>},
    {"children", moved<&BaseGamePopup::TweenInFromTopChildren>},
    {"workbench", &WorkbenchPage::open},
};

}  // namespace

const std::vector<std::string> KitGallery::SCENES = {"common", "popup", "particle"};

void KitGallery::onCreated() {
  setName("kit");
  const rt::Stage& stage = *UiKit::instance().engine.stage;
  // The first child lies beneath all that follows. It takes the size that the stage has at this
  // moment.
  addChild(rt::make<rt::Quad>(stage.stageWidth(), stage.stageHeight(), 0x6C4F8Cu));
  put(rt::make<TitleRibbon>(text("howtoplay_title")), 90, 4);
  addStates();
  addColours();
  addLettering();
  addRewards();
  addOpeners();
}

void KitGallery::put(rt::Ref<rt::DisplayObject> object, double x, double y) {
  object->setPosition(x, y);
  addChild(std::move(object));
}

// Places the states in a row, at x 14, 170, 326 and 482.
void KitGallery::addStates() {
  double x = 14;
  for (const char* state : STATES) {
    const auto button = rt::make<GenericButton>(state);
    button->setScale(0.5);
    put(button, x, 122);
    x += 156;
  }
}

void KitGallery::addColours() {
  constexpr std::pair<std::string_view, const char*> buttons[] = {
      {LabelButton::GREEN, "keep_playing"},
      {LabelButton::RED, "quit_game_button"},
      {LabelButton::BLUE, "settings"},
      {LabelButton::GOLD, "dynamic_title_success"},
      {LabelButton::GRAY, "next"}};
  int index = 0;
  for (const auto& [colour, key] : buttons) {
    const auto button = rt::make<VSScaleButton>(text(key), colour, VSScaleButton::Look{.shake = false});
    button->setScale(0.9);
    // Three to a row by whole division: index 4 is column 1 of row 1, at 220, 276. The five
    // colours leave the last cell of the second row free.
    put(button, 14 + index % 3 * 206, 190 + index / 3 * 86);
    ++index;
  }
  const auto square = rt::make<VSScaleButtonSquare>(
      LabelButton::GREEN, text("play"), 190.0, 80.0,
      VSScaleButtonSquare::Look{.icons = {{.texture = UiKit::instance().assets.getTexture("generic_coin"),
                                           .hAlign = "left",
                                           .scale = 0.6}},
                                .pulsate = false});
  // This is the sixth cell of the grid above, at 426, 276. A sixth colour would land on it.
  put(square, 14 + 2 * 206, 276);
}

void KitGallery::addLettering() {
  const rt::Ref<rt::SlicedImage> paper = LayoutUtils::createScaleImageByName("generic_popup_bg_small");
  paper->setOwnSize(612, 336);
  put(paper, 14, 366);
  constexpr struct {
    std::string_view font;
    const char* key;
    double size, height;
  } samples[] = {{Fonts::Headline_Size46_StrokeB75750F, "dynamic_title_uhoh", 46, 56},
                 {Fonts::Headline_Size55_StrokeGray, "no_matches", 42, 52},
                 {Fonts::Caption_Size46_Color84253F, "network_unavailable_body", 30, 82},
                 {Fonts::Digits_Size42_ColorWhite_StrokeBrown_FixedWidth, "", 38, 46},
                 {Fonts::Digits_Size42_ColorWhite_StrokeBlue_FixedWidth, "", 38, 46}};
  double y = 386;
  for (const auto& [font, key, size, height] : samples) {
    // A row without a key shows digits and signs in place of a text of the game.
    const std::string written = *key ? text(key) : "0123456789 +-x/:%";
    const auto field = rt::make<VSTextField>(560.0, height, written, std::string(font), size, 0xFFFFFFu);
    field->setAutoScale(true);
    put(field, 40, y);
    // Each field begins 2 below the one before: 386, 444, 498, 582, 630. The last ends at 676,
    // within the paper, which ends at 702. Another row needs a taller paper and moves what lies
    // below.
    y += height + 2;
  }
}

void KitGallery::addRewards() {
  double x = 10;
  for (const char* reward : {"coins", "costume"}) {
    const auto tile = rt::make<BaseRewardElement>(reward, 250);
    tile->setScale(0.7);
    put(tile, x, 706);
    x += 110;
  }
  const auto meter = rt::make<LoaderMeter>();
  meter->update(0.6);
  meter->setScale(0.9);
  put(meter, 252, 730);
}

void KitGallery::addOpeners() {
  for (const auto& [name, open] : OPENERS) addOpener(name, open);
}

// Places one more button in the next free cell. The call order therefore decides the place, and
// the page's own openers have taken theirs by the end of onCreated.
void KitGallery::addOpener(const std::string& name, const std::function<void()>& open) {
  constexpr int COLUMNS = 5;
  constexpr double ACROSS = 118;
  const auto button = ControlsUIUtil::buttonWithLabel(name, *this, open);
  // The name equals the label, so the button can be found by it.
  button->setName(name);
  button->setWidth(ACROSS);
  // Columns are 124 apart and rows 50: the eighth opener, with _openers at 7, goes to column 2 of
  // row 1, at 262, 856.
  put(button, 14 + _openers % COLUMNS * (ACROSS + 6), 806 + _openers / COLUMNS * 50);
  button->setScale(0.8);
  // The scale changes the width as well, so the width is set once more to fill the column.
  button->setWidth(ACROSS);
  ++_openers;
}

}  // namespace match
