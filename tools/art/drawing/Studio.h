#pragma once

#include <mutex>
#include <set>

#include "Atlas.h"
#include "Drawing.h"
#include "common/Bench.h"

namespace art {

// Draws the pictures of one scene and keeps them for the next run.
class Studio {
 public:
  Studio(Library& library, workshop::fs::path kept) : _library(library), _kept(std::move(kept)) {}

  // Drawn, or taken from an earlier run that drew the same. May be used from several threads.
  Picture draw(const workshop::fs::path& source, const std::map<std::string, std::string>& values,
               double pixelsPerUnit);

  // Throws away what was kept and isn't asked for any more.
  void tidy();

 private:
  Library& _library;
  const workshop::fs::path _kept;
  std::mutex _mutex;
  std::set<workshop::fs::path> _asked;
};

// The pages of an atlas and what the game reads about them: "game.png", "game.xml", "game-1.png" …
void writeAtlas(const std::string& name, const std::vector<const Picture*>& pictures,
                const workshop::fs::path& folder, workshop::Outcome& outcome);

}  // namespace art
