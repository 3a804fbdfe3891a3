#pragma once

#include <string_view>
#include <vector>

#include "assets/Layout.h"
#include "runtime/controls/Button.h"
#include "runtime/controls/Control.h"
#include "runtime/stage/SizedImage.h"
#include "ui/buttons/VSScaleButtonSquare.h"

namespace match {

// Makes what the entries of a layout say and puts it where they say. Everywhere `layer` is the one whose
// layout it is: it gets the objects, and its handlers the presses of the buttons.
struct LayoutUtils {
  // ## Making. None, and nothing is added, when the layout has no such entry.
  // A text, a button, an image or an element of the class that the entry names, which gets `arguments`. Of
  // several entries of one class, `instanceName` tells where it goes.
  static rt::Ref<rt::DisplayObject> initAsset(std::string_view name, const Layout* layout,
                                              rt::Container& layer, const rt::Value::List& arguments = {},
                                              std::string_view instanceName = {},
                                              bool useInstanceName = false);
  // The same for those who know what they get: none when it's something else.
  template <class T>
  static rt::Ref<T> initAsset(std::string_view name, const Layout* layout, rt::Container& layer,
                              const rt::Value::List& arguments = {}) {
    return dynamic_cast<T*>(initAsset(name, layout, layer, arguments).get());
  }
  // These two aren't placed yet.
  static rt::Ref<rt::Button> initButton(std::string_view name, const Layout* layout, rt::Container& layer,
                                        rt::Ref<rt::Texture> texture = nullptr);
  // Arguments: text, colour, and in places 3 to 6 and 8 icon, padding, side of the icon, its scale, delay.
  static rt::Ref<rt::Button> initScaleButton(std::string_view name, const Layout* layout,
                                             rt::Container& layer, const rt::Value::List& arguments = {});
  static rt::Ref<VSScaleButtonSquare> initScaleButtonSquare(
      std::string_view name, const Layout* layout, rt::Container& layer, const std::string& buttonText,
      std::string_view buttonColor = LabelButton::GREEN,
      const VSScaleButtonSquare::Look& look = VSScaleButtonSquare::Look());
  static rt::Ref<rt::Quad> initScaleImage(std::string_view assetName, const Layout* layout,
                                          rt::Container& layer, std::string_view textureName = {});
  // An image that keeps its corners at every size; none for a texture that can't do that.
  static rt::Ref<rt::SlicedImage> createScaleImageByName(std::string_view assetName);
  // Which parts of a texture keep their shape. None when nothing is known of one with that name.
  static rt::Ref<rt::SlicedTexture> slicesByName(std::string_view assetName, rt::Ref<rt::Texture> texture);
  // Whether there are both the entry and its texture.
  static bool hasAsset(std::string_view name, const Layout* layout);

  // ## Placing what is there already
  // On top, or at an index. Answers the object, or none when there is no such entry.
  static rt::DisplayObject* initAssetWith(std::string_view assetName, const Layout* layout,
                                          rt::Container& layer, rt::Ref<rt::DisplayObject> object,
                                          int displayIndex = -1);
  static rt::DisplayObject* initAssetWithRaw(const SubObject* subObject, const Layout* layout,
                                             rt::Container& layer, rt::Ref<rt::DisplayObject> object,
                                             int displayIndex = -1);
  // Name, place, size and edges of the stage. Places are shares of `parentSub`, or of the stage without one.
  static void setAssetProperties(rt::DisplayObject& asset, const SubObject& sub,
                                 const Layout* parentSub = nullptr);

  // ## Removing
  // All that the top entries of the layout have put there; without one, that of the layout of this name.
  static void disposeLayout(rt::Container& owner, const Layout* layout, std::string_view layoutName = {});
  static void disposeLayoutAssetByName(rt::Container& owner, std::string_view assetName);

  // ## The stage
  static constexpr std::string_view LANDSCAPE = "landscape", PORTRAIT = "portrait";
  static constexpr std::string_view screenOrientation = PORTRAIT;
  static constexpr bool isLandscape() { return screenOrientation == LANDSCAPE; }
  static double stageWidth();
  static double stageHeight();
  static double contentScaleFactor();
  // Every upright stage is at least so high, and that's what screens are drawn for. In a wide window it is
  // lower: what has to fit into its height is smaller by this factor.
  static constexpr double ROOMY_HEIGHT = 960;
  static double lowStageScale();

  // ## Edges and middles. The pivot of the child counts.
  static void anchorTop(const rt::DisplayObject& container, rt::DisplayObject& child, double padding = 0);
  static void anchorBottom(const rt::DisplayObject& container, rt::DisplayObject& child, double padding = 0);
  static void anchorLeft(const rt::DisplayObject& container, rt::DisplayObject& child, double padding = 0);
  static void anchorRight(const rt::DisplayObject& container, rt::DisplayObject& child, double padding = 0);
  static void anchorHCenter(const rt::DisplayObject& container, rt::DisplayObject& child, double padding = 0);
  static void anchorVCenter(const rt::DisplayObject& container, rt::DisplayObject& child, double padding = 0);
  // For children whose pivot is their corner.
  static void centerWidth(const rt::DisplayObject& container, rt::DisplayObject& child, double padding = 0);
  static void centerHeight(const rt::DisplayObject& container, rt::DisplayObject& child, double padding = 0);
  static void expandWidth(const rt::DisplayObject& container, rt::DisplayObject& child);
  static void expandHeight(const rt::DisplayObject& container, rt::DisplayObject& child);
  // Any of the three may be none. The top one stays where it is.
  static void borderLayout(const rt::DisplayObject& container, rt::Control* top, rt::Control* center,
                           rt::Control* bottom);

  using Objects = std::vector<rt::DisplayObject*>;
  // In a row with equal gaps before, between and behind them; their pivots are their middles.
  static void hCenterDisplayObjects(const Objects& objects, int availableWidth, int start = 0);
  static void vCenterObjects(const Objects& objects, double padding = 0);
  // Covers the stage and keeps its shape.
  static void centerFillScreen(rt::DisplayObject& object);
};

// The same for what lies on the stage's front, which is measured in pixels.
struct FlashLayoutUtils {
  static void layoutLeft(rt::DisplayObject& object, int padding = 0);
  static void layoutBottom(rt::DisplayObject& object, int padding = 0, int customHeight = -1);
  static void layoutBottomLeft(rt::DisplayObject& object, int paddingX = 0, int paddingY = 0,
                               int customHeight = -1);
  static void centerWidth(rt::DisplayObject& object, int padding = 0, int customWidth = -1);
  static void centerHeight(rt::DisplayObject& object, int padding = 0, int customHeight = -1);
};

}  // namespace match
