/*
 * Turns the entries of a popup's description into its visible parts: pictures and movies, buttons
 * and texts. The helpers on top read finite numbers from an entry and keep sizes, colors and glows
 * within bounds. Image and Button look up their files in the constructor and throw if a needed one
 * is missing; children are attached later, in onCreated(). An outro runs down from the Button to
 * its normal Image and on to the movie, and "complete" comes back up the same way.
 */
#include "features/promotions/popups/Assets.h"

#include <cmath>
#include <numbers>
#include <stdexcept>

#include "features/promotions/Popup.h"
#include "features/promotions/popups/MovieAssets.h"
#include "runtime/core/Numbers.h"
#include "runtime/stage/Shape.h"

namespace match::promotions {
namespace {

constexpr double LONGEST_SIDE = 4096, LARGEST_LETTERS = 200;

double numberIn(const rt::Value& entry, const char* key, double otherwise = 0) {
  const double number = rt::toNumber(entry[key]);
  // A text that is no number, or an infinite one, counts as left out, so that no NaN gets into
  // positions or sizes.
  return entry[key] && std::isfinite(number) ? number : otherwise;
}

double lengthIn(const rt::Value& entry, const char* key) {
  return std::clamp(numberIn(entry, key), 0.0, LONGEST_SIDE);
}

// A number, or a text such as "0x84253F".
uint32_t colorIn(const rt::Value& entry, const char* key) {
  return static_cast<uint32_t>(rt::toInt(numberIn(entry, key))) & 0xFFFFFF;
}

// What the description leaves out is as glows usually are.
rt::Glow glowOf(const rt::Value& effect, bool isShadow) {
  // A glow has one blur, so the larger direction counts: blur 8 with blurY 10 gives 10.
  const double blur = std::max(numberIn(effect, "blurX", numberIn(effect, "blur", isShadow ? 4 : 6)),
                               numberIn(effect, "blurY", 0));
  // Only a shadow is moved: the usual 4 at 45 degrees gives an offset of about 2.8 both ways.
  const double angle = numberIn(effect, "angle", 45) * std::numbers::pi / 180,
               distance = isShadow
                              ? std::clamp(numberIn(effect, "distance", 4), -LARGEST_LETTERS, LARGEST_LETTERS)
                              : 0;
  // Asks has() and not the value, so that a given 0 stays black where an outline would otherwise
  // turn red.
  return {effect.has("color") ? colorIn(effect, "color")
          : isShadow          ? 0
                              : 0xFF0000,
          std::clamp(numberIn(effect, "alpha", 1), 0.0, 1.0),
          std::clamp(blur, 0.0, 50.0),
          std::clamp(numberIn(effect, "strength", isShadow ? 1 : 2), 0.0, 50.0),
          {std::cos(angle) * distance, std::sin(angle) * distance},
          static_cast<bool>(effect["inner"]),
          static_cast<bool>(effect["knockout"]),
          isShadow && effect["hideObject"]};
}

}  // namespace

// ---- Pictures

Image::Image(rt::Value entry, const AssetServices& services) {
  if (entry["swapId"]) entry.set("id", entry["swapId"]);
  const std::string& url = entry["url"].text();
  if (url.empty()) throw std::invalid_argument("Missing url for image asset");
  const auto content = services.contents.find(url);
  if (content == services.contents.end()) throw std::invalid_argument("Mising file for url " + url);
  const rt::Value& settings = entry["movie"];
  // For movies both members are the same object; a still picture leaves _movie empty and so has no
  // outro.
  if (!Content::isMovie(url))
    _content = rt::make<rt::Image>(content->second->texture());
  else if (settings["phases"])
    _content = _movie = rt::make<PhasedMovieAsset>(rt::make<Movie>(content->second), settings["phases"], url,
                                                   services.system);
  else
    _content = _movie = rt::make<MovieAsset>(rt::make<Movie>(content->second), settings, services.system);
  setPosition(numberIn(entry, "x"), numberIn(entry, "y"));
}

void Image::onCreated() {
  Asset::onCreated();
  addChild(_content);
}

void Image::triggerOutro() {
  // No "complete" comes in this case, so ask hasOutro() before waiting for one.
  if (!hasOutro()) return;
  // Listens before the start, so that a "complete" that comes within the call isn't missed.
  _movie->once(COMPLETE, *this, [this](rt::Event&) { dispatchEventWith(COMPLETE); });
  _movie->triggerOutro();
}

// ---- Buttons

class Button::Press : public rt::Button {
 public:
  explicit Press(promotions::Button& owner) : _owner(owner) {}
  void setState(const std::string& state) override {
    rt::Button::setState(state);
    _owner.show(state);
  }

 private:
  promotions::Button& _owner;
};

Button::Button(const rt::Value& entry, const AssetServices& services) : _entry(entry) {
  constexpr const char* FILES[] = {"url", "overUrl", "hitUrl"};
  // Only the normal face is required, below; another that throws is left out.
  for (int face = NORMAL; face <= HIT; ++face) {
    try {
      const rt::Value picture = rt::Value::object({{"url", entry[FILES[face]]}, {"movie", entry["movie"]}});
      if (picture["url"]) _faces[face] = rt::make<Image>(picture, services);
    } catch (const std::exception&) {
      // It does without.
    }
  }
  if (!_faces[NORMAL]) throw std::invalid_argument("Normal image must be passed to the Button class");
  setPosition(numberIn(entry, "x"), numberIn(entry, "y"));
}

void Button::onCreated() {
  Asset::onCreated();
  _press = rt::make<Press>(*this);
  // The faces lie in the press together, and show() makes just one of them visible.
  for (const rt::Ref<Image>& face : _faces)
    if (face) _press->addChild(face);
  // With a picture of its own for being pressed, the button keeps its size.
  if (_faces[HIT]) _press->setScaleWhenDown(1);
  addChild(_press);
  show("up");
  // A swapId takes the place of the id in what the click reports, and also makes the click a
  // transition.
  const std::string id = _entry[_entry["swapId"] ? "swapId" : "id"].text();
  _press->on("triggered", *this, [this, id](rt::Event&) {
    const bool isTransition = _entry["swappable"] || _entry["swapId"];
    dispatchEventWith(isTransition ? PopupEvent::TRANSITION_BUTTON_CLICK : PopupEvent::BUTTON_CLICK, false,
                      rt::Value::object({{"id", id}}));
  });
}

void Button::show(const std::string& state) {
  const Face wanted = state == "over" ? OVER : state == "down" ? HIT : NORMAL;
  // A missing face falls back to the normal one, which the constructor guarantees.
  const Face shown = _faces[wanted] ? wanted : NORMAL;
  for (int face = NORMAL; face <= HIT; ++face)
    if (_faces[face]) _faces[face]->setVisible(face == shown);
}

void Button::triggerOutro() {
  // Only the normal face plays, as hasOutro() asks only that one. Without an outro no "complete"
  // follows.
  _faces[NORMAL]->once(COMPLETE, *this, [this](rt::Event&) { dispatchEventWith(COMPLETE); });
  _faces[NORMAL]->triggerOutro();
}

// ---- Texts

void Text::onCreated() {
  Asset::onCreated();
  setPosition(numberIn(_entry, "x"), numberIn(_entry, "y"));
  // The box goes in before the field, so that it lies behind the words. The format needs the field
  // to be there, and the size comes after the turn.
  if (_entry["textbox"]) addBox();
  addField();
  setFormat();
  setRotation(numberIn(_entry, "rotation") * std::numbers::pi / 180);
  // Turned, too, it keeps to its box.
  if (const double width = lengthIn(_entry, "width"); width > 0) setWidth(width);
  if (const double height = lengthIn(_entry, "height"); height > 0) setHeight(height);
}

void Text::addBox() {
  const rt::Value& box = _entry["textbox"];
  const auto shape = rt::make<rt::Shape>(lengthIn(_entry, "width"), lengthIn(_entry, "height"),
                                         lengthIn(box, "ellipseWidth") / 2);
  shape->setFill(colorIn(box, "background"), box["background"] ? 1 : 0);
  const rt::Value& border = box["border"];
  // Lines are whole and at least 1 wide: 2.7 becomes 2, and 0.5 becomes 1.
  if (border) shape->setLine(std::max(std::floor(lengthIn(border, "width")), 1.0), colorIn(border, "color"));
  addChild(shape);
}

void Text::addField() {
  const double width = lengthIn(_entry, "width"), height = lengthIn(_entry, "height");
  // Only true or 1, also as the text "1", asks for a field to write in. Either way just one of
  // _field and _input gets set, and text() and setText() need it: they work only after
  // onCreated().
  if (!_entry["input"] || (_entry["input"] != true && rt::toNumber(_entry["input"]) != 1)) {
    _field = rt::make<rt::TextField>(width, height, _entry["text"].text());
    _field->setAutoScale(true);
    // Words may lie on a button.
    setTouchable(false);
    return addChild(_field);
  }
  _input = rt::make<rt::TextInput>(_entry["text"].text());
  _input->setWidth(width);
  _input->setHeight(height);
  _input->on("focusIn", *this, [this](rt::Event&) { _input->setText(""); });
  addChild(_input);
}

void Text::setFormat() {
  // An input brings its own field, so both kinds are formatted alike.
  rt::TextField& field = _input ? _input->field() : *_field;
  const rt::Value& format = _entry["format"];
  if (format) {
    if (format["font"]) field.setFontName(format["font"].text());
    field.setFontSize(std::clamp(numberIn(format, "size", 12), 1.0, LARGEST_LETTERS));
    field.setColor(colorIn(format, "color"));
    field.setBold(static_cast<bool>(format["bold"]));
    field.setItalic(static_cast<bool>(format["italic"]));
    field.setUnderlined(static_cast<bool>(format["underline"]));
  }
  const std::string& align = format["align"].text();
  field.setHAlign(align == "right" || align == "center" ? align : "left");
  field.setVAlign("top");
  // The shade lies below the rim.
  std::vector<rt::Glow> glows;
  if (_entry["shadow"]) glows.push_back(glowOf(_entry["shadow"], true));
  if (_entry["outline"]) glows.push_back(glowOf(_entry["outline"], false));
  field.setGlows(glows);
}

}  // namespace match::promotions
