#pragma once

#include <vector>

#include "runtime/effects/Armature.h"
#include "runtime/text/BitmapFont.h"

// What the gallery shows is drawn by itself, so that it needs no files.
namespace rt::pictures {

// A round sweet, lit from the upper left, soft at its edge.
Ref<Texture> sweet();
// Single pixels, to see whether they stay sharp.
Ref<Texture> chequers();
// A panel with round corners of 12 and a rim of 4.
Ref<Texture> panel();
// Opaque in the middle, gone at the rim.
Ref<Texture> glow();
Ref<Texture> rainbow();
Ref<Texture> star();
// A coin that turns once.
std::vector<Ref<Texture>> coin();

// Letters that are pictures: the digits from 1 to 6 are the faces of a die.
Ref<BitmapFont> dice();

// A gingerbread man who can "wave".
Ref<Armature> gingerbread();

}  // namespace rt::pictures
