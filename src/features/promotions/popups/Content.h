#pragma once

#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "runtime/render/Texture.h"

namespace match::promotions {

// A downloaded file, ready to be shown: a picture, or the frames of a movie.
//
// A movie's address has ".frames" in it. Its file begins with a line, "frames 12 4": so many frames, so many
// of them in a row of the picture that follows.
class Content : public rt::Object {
 public:
  static constexpr std::string_view MOVIE = ".frames";
  // Files come from outside.
  static constexpr uint32_t LONGEST_SIDE = 2048;
  static constexpr int MOST_FRAMES = 500;

  static bool isMovie(std::string_view url) { return url.find(MOVIE, 1) != std::string_view::npos; }
  // Throws for what can't be shown.
  static rt::Ref<Content> read(std::string_view url, std::string_view bytes);

  const std::vector<rt::Ref<rt::Texture>>& frames() const { return _frames; }
  const rt::Ref<rt::Texture>& texture() const { return _frames.front(); }
  // As downloaded.
  size_t size() const { return _bytes->size(); }
  // Gives the picture's memory up unless it's to be seen; it comes back when somebody shows it.
  void rest();

 protected:
  void onDispose() override;

 private:
  std::shared_ptr<const std::string> _bytes;
  rt::Ref<rt::Texture> _sheet;
  std::vector<rt::Ref<rt::Texture>> _frames;
};

// By their addresses.
using Contents = std::map<std::string, rt::Ref<Content>, std::less<>>;

}  // namespace match::promotions
