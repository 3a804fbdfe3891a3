/*
 * Turns the entries of a layout into display objects and puts them in their places. initAsset
 * picks a maker by the entry's type, and the result goes through initAssetWithRaw, which sets
 * name, place, size and anchors and then adds it to the layer. Buttons are tied on the way to the
 * handler that their entry names. Pictures become stretchable when their name fits a row of the
 * table of slices. The rest is arithmetic for edges, centres and rows, and disposal, which finds
 * objects again by the names given to them here.
 */
#include "ui/layout/LayoutUtils.h"

#include <algorithm>
#include <cmath>
#include <numeric>
#include <stdexcept>

#include "app/StringUtil.h"
#include "assets/Layouts.h"
#include "runtime/core/Log.h"
#include "runtime/stage/Image.h"
#include "ui/UiKit.h"
#include "ui/buttons/VSButton.h"
#include "ui/buttons/VSScaleButton.h"
#include "ui/text/VSTextField.h"

namespace match {
namespace {

constexpr double EXIT_SCALE_WITH_MOUSE = 0.85;

// The rows come from the included list, through the two macros. A row cut only across keeps its
// two numbers in the x and width of the rectangle. The order of the rows matters, since
// slicesByName takes the first that fits.
constexpr struct {
  std::string_view name;
  bool isNine;
  rt::Rect kept;
} SCALE_IMAGES[] = {
#define NINE(name, x, y, width, height) {name, true, {x, y, width, height}},
#define ACROSS(name, first, second) {name, false, {first, 0, second, 0}},
#include "ui/layout/ScaleImages.def"
};

// A "*" at either end of the pattern stands for any text.
bool fits(std::string_view pattern, std::string_view name) {
  const bool isOpenBefore = pattern.starts_with('*'), isOpenBehind = pattern.ends_with('*');
  if (isOpenBefore) pattern.remove_prefix(1);
  if (isOpenBehind) pattern.remove_suffix(1);
  // "popup*" asks for a beginning, "*popup" for an end, "*popup*" for the text anywhere, and
  // "popup" for the whole name.
  if (isOpenBefore)
    return isOpenBehind ? name.find(pattern) != std::string_view::npos : name.ends_with(pattern);
  return isOpenBehind ? name.starts_with(pattern) : name == pattern;
}

// A missing layout counts as one without the entry, so callers check a single result.
const SubObject* entryOf(std::string_view name, const Layout* layout, bool useInstanceName = false) {
  return layout ? layout->getChildByName(name, true, useInstanceName) : nullptr;
}

// The owner's handler of that name hears the button; without one nobody does.
void wire(rt::Button& button, const SubObject& entry, rt::Container& layer) {
  button.setTouchable(true);
  const rt::Class::Handler* handler = layer.classInfo().handler(entry.data);
  if (!handler) return;
  // The handler's function is copied, but the layer is only referred to, so it must live as long
  // as the button can be triggered.
  button.add("triggered", layer, handler->identity,
             [&layer, call = handler->call](rt::Event& event) { call(layer, event); });
}

template <class T>
T argument(const rt::Value::List& arguments, size_t index, T fallback) {
  // A list that ends early and a None within it both give the fallback, so a layout can leave out
  // arguments in the middle.
  return index < arguments.size() && !arguments[index].isNone() ? rt::FromValue<T>::get(arguments[index])
                                                                : fallback;
}

rt::Ref<rt::DisplayObject> makeText(const SubObject& entry) {
  const auto field = rt::make<VSTextField>(entry.width, entry.height, "0", "mini", 12.0, 0xFFFFFFu);
  field->setAutoScale(true);
  field->setTouchable(false);
  return field;
}

rt::Ref<rt::DisplayObject> makeImage(const SubObject& entry) {
  // The stretchable kind is tried first. It is null when no row fits the name or the texture is
  // missing; the second case then ends in the warning below.
  rt::Ref<rt::DisplayObject> image = LayoutUtils::createScaleImageByName(entry.textureName);
  if (!image) {
    const rt::Ref<rt::Texture> texture = UiKit::instance().assets.getTexture(entry.textureName);
    if (!texture) {
      rt::logWarning("Unable to load: ", entry.textureName);
      return nullptr;
    }
    image = rt::make<rt::Image>(texture);
  }
  image->setTouchable(false);
  return image;
}

rt::Ref<rt::DisplayObject> makeElement(const SubObject& entry, const rt::Value::List& arguments) {
  const rt::Class* type = rt::Class::find(entry.name);
  // A missing picture is passed over with a warning, but an unregistered class stops the building.
  if (!type) throw std::runtime_error("there is no interface element " + entry.name);
  return dynamic_cast<rt::DisplayObject*>(type->create(arguments).get());
}

// The stage counts in its own size, whatever lies on it.
rt::Point sizeOf(const rt::DisplayObject& container) {
  const auto* stage = dynamic_cast<const rt::Stage*>(&container);
  return stage ? rt::Point{stage->stageWidth(), stage->stageHeight()}
               : rt::Point{container.width(), container.height()};
}

// "Left^20"
void anchor(rt::DisplayObject& asset, std::string_view token) {
  using Anchor = void (*)(const rt::DisplayObject&, rt::DisplayObject&, double);
  static constexpr std::pair<std::string_view, Anchor> sides[] = {
      {"Top", &LayoutUtils::anchorTop},         {"Bottom", &LayoutUtils::anchorBottom},
      {"Left", &LayoutUtils::anchorLeft},       {"Right", &LayoutUtils::anchorRight},
      {"HCenter", &LayoutUtils::anchorHCenter}, {"VCenter", &LayoutUtils::anchorVCenter}};
  const std::vector<std::string_view> parts = StringUtil::split(token, '^');
  const std::string side = StringUtil::firstLetterToUpperCase(parts[0]);
  // "Left^20" gives 20, and "Left" alone gives 0. A fraction is lost, since the padding is a whole
  // number.
  const int padding = parts.size() > 1 ? rt::toInt(rt::leadingNumber(parts[1]).value_or(0)) : 0;
  for (const auto& [name, apply] : sides) {
    // Anchors refer to the stage, whichever layer the asset lies in. A side that isn't in the
    // table does nothing.
    if (name == side) apply(UiKit::stage(), asset, padding);
  }
}

}  // namespace

// Makes the object for one entry, places it in the layer and returns it, or null when the entry or
// the object is missing. With useInstanceName the entry is sought by instanceName instead of name.
rt::Ref<rt::DisplayObject> LayoutUtils::initAsset(std::string_view name, const Layout* layout,
                                                  rt::Container& layer, const rt::Value::List& arguments,
                                                  std::string_view instanceName, bool useInstanceName) {
  const SubObject* entry = entryOf(useInstanceName ? instanceName : name, layout, useInstanceName);
  if (!entry) return nullptr;
  rt::Ref<rt::DisplayObject> made;
  if (entry->type == Layout::TEXT)
    made = makeText(*entry);
  else if (entry->type == Layout::BUTTON)
    made = initButton(entry->name, layout, layer);
  else if (entry->type == Layout::SCALE_BUTTON)
    made = initScaleButton(entry->name, layout, layer, arguments);
  else if (entry->type == Layout::CLASS)
    made = makeElement(*entry, arguments);
  else
    made = makeImage(*entry);
  if (!made) return nullptr;
  // One entry can tell what to make and another where it goes: instanceName, when given, names the
  // second.
  const SubObject* place = instanceName.empty() ? entry : entryOf(instanceName, layout, useInstanceName);
  if (!initAssetWithRaw(place, layout, layer, made)) return nullptr;
  // This follows the placing, which sets the size and could change the scale again.
  if (made->name() == VSButton::EXIT && !UiKit::instance().build.MOBILE_BUILD)
    made->setScale(EXIT_SCALE_WITH_MOUSE);
  return made;
}

// The button is made and wired but not placed; initAsset does that afterwards. A texture that is
// passed in goes before the one of the entry.
rt::Ref<rt::Button> LayoutUtils::initButton(std::string_view name, const Layout* layout, rt::Container& layer,
                                            rt::Ref<rt::Texture> texture) {
  const SubObject* entry = entryOf(name, layout);
  if (!entry) return nullptr;
  if (!texture) texture = UiKit::instance().assets.getTexture(entry->textureName);
  const auto button = rt::make<VSButton>(std::move(texture));
  wire(*button, *entry, layer);
  return button;
}

rt::Ref<rt::Button> LayoutUtils::initScaleButton(std::string_view name, const Layout* layout,
                                                 rt::Container& layer, const rt::Value::List& arguments) {
  const SubObject* entry = entryOf(name, layout);
  if (!entry) return nullptr;
  // The arguments go by position: 0 is the text, 1 the colour, 3 the icon, 4 its padding, 5 its
  // side, 6 its scale and 8 the delay. 2 and 7 aren't read here.
  const VSScaleButton::Look look{.subObject = entry,
                                 .icon = argument<rt::Ref<rt::Texture>>(arguments, 3, nullptr),
                                 .padding = argument<double>(arguments, 4, 0),
                                 .align = argument<std::string>(arguments, 5, "left"),
                                 .iconScale = argument<double>(arguments, 6, 1),
                                 .animDelay = argument<double>(arguments, 8, 0)};
  const auto button =
      rt::make<VSScaleButton>(argument<std::string>(arguments, 0, ""),
                              argument<std::string>(arguments, 1, std::string(LabelButton::GREEN)), look);
  wire(*button, *entry, layer);
  return button;
}

// Unlike initScaleButton, this also places the button in the layer, so the caller mustn't add it
// again.
rt::Ref<VSScaleButtonSquare> LayoutUtils::initScaleButtonSquare(std::string_view name, const Layout* layout,
                                                                rt::Container& layer,
                                                                const std::string& buttonText,
                                                                std::string_view buttonColor,
                                                                const VSScaleButtonSquare::Look& look) {
  const SubObject* entry = entryOf(name, layout);
  if (!entry) return nullptr;
  const auto button =
      rt::make<VSScaleButtonSquare>(buttonColor, buttonText, entry->width, entry->height, look);
  wire(*button, *entry, layer);
  initAssetWithRaw(entry, layout, layer, button);
  return button;
}

rt::Ref<rt::Quad> LayoutUtils::initScaleImage(std::string_view assetName, const Layout* layout,
                                              rt::Container& layer, std::string_view textureName) {
  // The texture may have another name than the entry; the place still comes from the entry.
  const rt::Ref<rt::Quad> image = createScaleImageByName(textureName.empty() ? assetName : textureName);
  if (!image || !initAssetWith(assetName, layout, layer, image)) return nullptr;
  return image;
}

rt::Ref<rt::SlicedTexture> LayoutUtils::slicesByName(std::string_view assetName,
                                                     rt::Ref<rt::Texture> texture) {
  if (!texture) return nullptr;
  // The first row that fits wins, so a narrow pattern must stand before a wide one: "popup_small"
  // after "popup_*" would not be reached. Without a row the result is null, and makeImage falls
  // back to a plain image.
  for (const auto& row : SCALE_IMAGES) {
    if (!fits(row.name, assetName)) continue;
    return row.isNine ? rt::SlicedTexture::nine(std::move(texture), row.kept)
                      : rt::SlicedTexture::three(std::move(texture), row.kept.x, row.kept.width);
  }
  return nullptr;
}

rt::Ref<rt::SlicedImage> LayoutUtils::createScaleImageByName(std::string_view assetName) {
  const rt::Ref<rt::SlicedTexture> slices =
      slicesByName(assetName, UiKit::instance().assets.getTexture(assetName));
  return slices ? rt::make<rt::SlicedImage>(slices) : nullptr;
}

bool LayoutUtils::hasAsset(std::string_view name, const Layout* layout) {
  const SubObject* entry = entryOf(name, layout);
  return entry && UiKit::instance().assets.getTexture(entry->textureName);
}

rt::DisplayObject* LayoutUtils::initAssetWith(std::string_view assetName, const Layout* layout,
                                              rt::Container& layer, rt::Ref<rt::DisplayObject> object,
                                              int displayIndex) {
  return initAssetWithRaw(entryOf(assetName, layout), layout, layer, std::move(object), displayIndex);
}

// Returns a bare pointer to what the layer now holds; it is good as long as the layer keeps the
// child. A negative index adds it on top.
rt::DisplayObject* LayoutUtils::initAssetWithRaw(const SubObject* subObject, const Layout* layout,
                                                 rt::Container& layer, rt::Ref<rt::DisplayObject> object,
                                                 int displayIndex) {
  if (!subObject || !object) return nullptr;
  setAssetProperties(*object, *subObject, layout);
  layer.addChildAt(object, displayIndex < 0 ? layer.childCount() : displayIndex);
  return object.get();
}

// The order counts here: the middle becomes the pivot, then the size is set, then the pivot is
// mended if need be, and the anchors come last. The place in the entry is a share of the parent's
// size, or of the stage's without a parent.
void LayoutUtils::setAssetProperties(rt::DisplayObject& asset, const SubObject& sub,
                                     const Layout* parentSub) {
  asset.setName(sub.name);
  const double width = parentSub ? parentSub->width : stageWidth();
  const double height = parentSub ? parentSub->height : stageHeight();
  // Some places are told by their edges only.
  const auto placeOn = [](double size, double share) {
    // A share that is not a number gives 0, and an anchor may set the place later. Otherwise 0.5
    // of 641 is 320, a whole number.
    return std::isnan(share) ? 0 : std::floor(size * share);
  };
  asset.setPosition(placeOn(width, sub.x), placeOn(height, sub.y));
  asset.setPivot(asset.width() / 2, asset.height() / 2);
  // The scale shows how an object took its new size. One of 100 that is stretched to 200 by its
  // scale keeps its pivot at 50, which is still the middle. One that grew to 200 at the same scale
  // needs 100.
  const rt::Point scale{asset.scaleX(), asset.scaleY()};
  asset.setWidth(sub.width);
  // A text field takes only the width from its entry.
  if (!dynamic_cast<rt::TextField*>(&asset)) asset.setHeight(sub.height);
  // Some take the size as their own and leave the scale alone: their middle has moved.
  if (asset.scaleX() == scale.x) asset.setPivotX(asset.width() / 2);
  if (asset.scaleY() == scale.y) asset.setPivotY(asset.height() / 2);
  // Anchors read the final size and pivot, and replace the x or y set above.
  for (const std::string& token : sub.anchor) anchor(asset, token);
}

// Removes the children named by the layout's entries, which works because setAssetProperties gave
// them those names. Without a layout, the portrait one of layoutName serves; without that either,
// nothing happens.
void LayoutUtils::disposeLayout(rt::Container& owner, const Layout* layout, std::string_view layoutName) {
  if (!layout) {
    const Layouts::Orientations* variants = Layouts::getLayouts(layoutName);
    layout = variants ? variants->portrait.get() : nullptr;
  }
  if (!layout) return;
  for (const rt::Ref<SubObject>& entry : layout->children) disposeLayoutAssetByName(owner, entry->name);
}

void LayoutUtils::disposeLayoutAssetByName(rt::Container& owner, std::string_view assetName) {
  if (rt::DisplayObject* child = owner.child(assetName)) child->removeFromParent(true);
}

double LayoutUtils::stageWidth() {
  return UiKit::stage().stageWidth();
}
double LayoutUtils::stageHeight() {
  return UiKit::stage().stageHeight();
}
double LayoutUtils::lowStageScale() {
  // Stays at 1 from ROOMY_HEIGHT upwards and shrinks in proportion below: half that height gives
  // 0.5.
  return std::min(stageHeight() / ROOMY_HEIGHT, 1.0);
}

double LayoutUtils::contentScaleFactor() {
  return UiKit::stage().contentScale();
}

void LayoutUtils::anchorTop(const rt::DisplayObject& container, rt::DisplayObject& child, double padding) {
  child.setY(container.y() + child.pivotY() + padding);
}
void LayoutUtils::anchorBottom(const rt::DisplayObject& container, rt::DisplayObject& child, double padding) {
  child.setY(sizeOf(container).y - child.height() + child.pivotY() - padding);
}
void LayoutUtils::anchorLeft(const rt::DisplayObject& container, rt::DisplayObject& child, double padding) {
  child.setX(container.x() + child.pivotX() + padding);
}
void LayoutUtils::anchorRight(const rt::DisplayObject& container, rt::DisplayObject& child, double padding) {
  // An object's position is that of its pivot, so the pivot is added back. On a stage 640 wide, a
  // child of 100 with its pivot at 50 and a padding of 20 goes to 570, and its right edge to 620.
  child.setX(sizeOf(container).x - child.width() + child.pivotX() - padding);
}
void LayoutUtils::anchorHCenter(const rt::DisplayObject& container, rt::DisplayObject& child,
                                double padding) {
  // Padding moves the child left here, but right in centerWidth: 640, a child of 100, a pivot of
  // 50 and a padding of 10 give 310, where the middle is 320.
  child.setX((sizeOf(container).x - child.width()) / 2 + child.pivotX() - padding);
}
void LayoutUtils::anchorVCenter(const rt::DisplayObject& container, rt::DisplayObject& child,
                                double padding) {
  child.setY((sizeOf(container).y - child.height()) / 2 + child.pivotY() - padding);
}
void LayoutUtils::centerWidth(const rt::DisplayObject& container, rt::DisplayObject& child, double padding) {
  // The pivot is left out, so this suits a child whose pivot is at its left edge.
  child.setX((container.width() - child.width()) / 2 + padding);
}
void LayoutUtils::centerHeight(const rt::DisplayObject& container, rt::DisplayObject& child, double padding) {
  child.setY((container.height() - child.height()) / 2 + padding);
}
void LayoutUtils::expandWidth(const rt::DisplayObject& container, rt::DisplayObject& child) {
  child.setWidth(container.width());
  child.setX(0);
}
void LayoutUtils::expandHeight(const rt::DisplayObject& container, rt::DisplayObject& child) {
  child.setHeight(container.height());
  child.setY(0);
}

// Puts the bottom at the lower edge and the centre in the middle of what is left; the top stays
// where it is. A missing part counts as 0 high. In 900, with 100 above, 200 below and 300 between,
// the centre goes to 250 and the bottom to 700.
void LayoutUtils::borderLayout(const rt::DisplayObject& container, rt::Control* top, rt::Control* center,
                               rt::Control* bottom) {
  const auto heightOf = [](rt::Control* control) {
    if (!control) return 0.0;
    // A control may not have laid itself out yet, and its height would then be out of date.
    control->validate();
    return control->height();
  };
  const double above = heightOf(top), middle = heightOf(center), below = heightOf(bottom);
  if (bottom) bottom->setY(container.height() - below);
  if (center) center->setY(above + (container.height() - above - below - middle) / 2);
}

// Whole numbers all the way, so that pictures stay sharp.
void LayoutUtils::hCenterDisplayObjects(const Objects& objects, int availableWidth, int start) {
  const int total = std::accumulate(
      objects.begin(), objects.end(), 0,
      [](int sum, const rt::DisplayObject* each) { return static_cast<int>(sum + each->width()); });
  // There is one gap more than objects, for both ends; this also keeps an empty list from dividing
  // by zero. Three objects of 100 in 600 get gaps of 75 and stand at 125, 300 and 475. When they
  // don't fit, the gap is negative and they overlap.
  const int gap = (availableWidth - total) / (static_cast<int>(objects.size()) + 1);
  int place = start;
  for (rt::DisplayObject* object : objects) {
    place = static_cast<int>(place + gap + object->width() / 2);
    // This is the object's middle, so its pivot is expected there.
    object->setX(place);
    place = static_cast<int>(place + object->width() / 2);
  }
}

void LayoutUtils::vCenterObjects(const Objects& objects, double padding) {
  double total = 0;
  for (const rt::DisplayObject* object : objects) total += object->height();
  double y = -(total / 2 + padding * (static_cast<double>(objects.size()) - 1));
  for (rt::DisplayObject* object : objects) {
    object->setY(y);
    y += object->height() + padding;
  }
}

void LayoutUtils::centerFillScreen(rt::DisplayObject& object) {
  const double width = object.width(), height = object.height();
  // An empty object can't be stretched, and would divide by zero below.
  if (width <= 0 || height <= 0) return;
  // The larger ratio covers the whole stage and lets the other direction stick out evenly. An
  // object of 320 by 240 on 640 by 960 takes 4, not 2, becomes 1280 by 960 and starts at x -320.
  const double factor = std::max(stageWidth() / width, stageHeight() / height);
  // Both sizes come from the measures taken at the start, so setting one can't disturb the other.
  object.setWidth(width * factor);
  object.setHeight(height * factor);
  object.setPosition((stageWidth() - width * factor) / 2, (stageHeight() - height * factor) / 2);
}

}  // namespace match
