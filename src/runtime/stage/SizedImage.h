#pragma once

#include <vector>

#include "runtime/stage/Quad.h"

namespace rt {

// A texture that is laid out anew for each size. Writing width or height sets that size and leaves the scale
// alone.
class SizedImage : public Quad {
 public:
  static const Class& type();
  const Class& classInfo() const override { return type(); }

  Texture* texture() const { return _texture.get(); }
  void setTexture(Ref<Texture> texture) { _texture = std::move(texture), _isLaidOut = false; }

  double width() const override { return ownWidth(); }
  double height() const override { return ownHeight(); }
  void setWidth(double width) override { setOwnSize(width, ownHeight()); }
  void setHeight(double height) override { setOwnSize(ownWidth(), height); }
  void setOwnSize(double width, double height) override;
  void setColor(uint32_t color) override;
  void draw(Painter& painter) override;

 protected:
  explicit SizedImage(Ref<Texture> texture);
  virtual void layOut() = 0;
  // Adds the part of the texture's frame that `from` tells, in points, where `to` lies in the own space.
  void add(const Rect& from, const Rect& to);

 private:
  Ref<Texture> _texture;
  std::vector<Vertex> _corners;
  bool _isLaidOut = false;
};

// A texture with the parts that a sliced image keeps or stretches, all in points of the texture.
class SlicedTexture : public Object {
 public:
  // Only the centre stretches, the borders around it stay as they are.
  static Ref<SlicedTexture> nine(Ref<Texture> texture, const Rect& centre);
  // Three parts side by side or, if so asked, one above the other: only the second stretches. The others keep
  // their shape as the image gets thicker.
  static Ref<SlicedTexture> three(Ref<Texture> texture, double first, double second, bool isVertical = false);

 private:
  friend class SlicedImage;
  enum class Way { both, across, down };

  Ref<Texture> _texture;
  Rect _centre;
  Way _way = Way::both;
};

// Shows a sliced texture. Where a size leaves too little room for the borders, they shrink.
class SlicedImage : public SizedImage {
 public:
  explicit SlicedImage(Ref<SlicedTexture> slices);
  static const Class& type();
  const Class& classInfo() const override { return type(); }

 protected:
  void layOut() override;

 private:
  Ref<SlicedTexture> _slices;
};

// Repeats the texture as often as the size has room for it.
class TiledImage : public SizedImage {
 public:
  explicit TiledImage(Ref<Texture> texture = nullptr) : SizedImage(std::move(texture)) {}
  static const Class& type();
  const Class& classInfo() const override { return type(); }

 protected:
  void layOut() override;
};

}  // namespace rt
