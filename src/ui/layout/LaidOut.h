#pragma once

#include <string>
#include <string_view>

#include "assets/Layout.h"
#include "runtime/stage/Container.h"
#include "ui/UiKit.h"

namespace match {

// What everything shares that is built from a layout: listeners that come and go, children that the layout
// names, and the order in which it has them.
template <class Base>
class LaidOut : public Base {
 public:
  const std::string& layoutName() const { return _layoutName; }
  std::string toString() const;

 protected:
  LaidOut() : _assetManager(UiKit::instance().assets) {}

  // Subclasses call the first when they are built; the second comes by itself at the end.
  virtual void initListeners() {}
  virtual void removeListeners() {}

  // Takes a layout of entries as one's own, or one entry of it with all that lies in that.
  void useLayout(std::string_view layoutName, std::string_view entry = {});
  // Makes the display tree of a layout and adds it, in place of one that was there before. Its "_names" go to
  // the fields of this class, so the class must be whole: call it in `onCreated`, `init`, or the last
  // constructor. Its motions begin at once.
  void buildLayout(std::string_view layoutName);
  // From their beginning. Stopped, everything stands where the layout has it.
  void playMotions();
  void stopMotions();
  // Listeners and all that the layout has put here go; the subclass may build anew.
  void tearDown();
  // Brings the children into the order of the layout. Those that it doesn't name come before.
  void sortDisplayListFromLayout();
  // -1 when there is none.
  int getIndexOfSubWithName(std::string_view subName) const;

  void onDispose() override;

  rt::Ref<Layout> _layout;
  rt::Ref<rt::Container> _layoutSprite;
  std::string _layoutName;
  // Of its own entry in the layout of its owner.
  std::string _name;
  AssetManager& _assetManager;

 private:
  LayoutNodes _motions;
};

}  // namespace match
