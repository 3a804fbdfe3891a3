#pragma once

#include <string>
#include <vector>

#include "runtime/core/Value.h"
#include "runtime/stage/Container.h"
#include "runtime/stage/Image.h"

namespace match {

// Friends who stand at a level: a little pile of their pictures, which a touch spreads out and another one
// puts together again.
class LevelFriendsDisplay : public rt::Container {
 public:
  static constexpr size_t MOST = 4;

  // A list of {photoUrl}, of which the first four are shown.
  explicit LevelFriendsDisplay(const rt::Value& friendsData);
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  bool expanded() const { return _isExpanded; }
  // Not while they move.
  void setExpanded(bool isExpanded);

 private:
  struct Icon {
    std::string photoUrl;
    rt::Ref<rt::Container> face;
    rt::Ref<rt::Image> picture;
  };

  void addIcon(const std::string& photoUrl);
  void showPicture(const std::string& photoUrl, const rt::Value& texture);
  void arrange();
  void onTouch(rt::Event& event);

  std::vector<Icon> _icons;
  bool _isExpanded = false, _isTweening = false;
};

}  // namespace match
