// Bakes the font sheets that content/fonts describes and lays the vector fonts beside them.

#include <cstdio>
#include <cstring>
#include <map>
#include <set>

#include "common/Bench.h"
#include "common/Lines.h"
#include "common/png/Png.h"
#include "fonts/baker/Licence.h"
#include "fonts/baker/Sample.h"

namespace fs = workshop::fs;
using workshop::Line;

namespace {

const fs::path installed = "/usr/share/fonts/truetype";

// The lead byte tells how many bytes follow, and the mask keeps its payload. "é" is C3 A9: C3
// leaves 3, and 3 << 6 | 0x29 is 0xE9. Throws when the text ends within a letter.
std::u32string decode(const std::string& text) {
  std::u32string letters;
  for (std::size_t i = 0; i < text.size();) {
    const auto lead = static_cast<unsigned char>(text[i++]);
    const int more = lead < 0x80 ? 0 : lead >> 5 == 6 ? 1 : lead >> 4 == 14 ? 2 : 3;
    char32_t letter = more == 0 ? lead : lead & (0x3F >> more);
    for (int k = 0; k < more; ++k) {
      if (i == text.size()) throw std::runtime_error("\"" + text + "\" isn't UTF-8");
      letter = letter << 6 | (static_cast<unsigned char>(text[i++]) & 0x3F);
    }
    letters += letter;
  }
  return letters;
}

// The way back from decode, for messages and digests: 0xE9 gives C3 A9.
std::string encode(const std::u32string& letters) {
  std::string text;
  for (const char32_t c : letters) {
    if (c < 0x80)
      text += static_cast<char>(c);
    else if (c < 0x800)
      text += {static_cast<char>(0xC0 | c >> 6), static_cast<char>(0x80 | (c & 0x3F))};
    else
      text += {static_cast<char>(0xE0 | c >> 12), static_cast<char>(0x80 | (c >> 6 & 0x3F)),
               static_cast<char>(0x80 | (c & 0x3F))};
  }
  return text;
}

// One sheet as its line describes it, with lengths already multiplied by the density. The line is
// kept so that a letter missing at baking time can still be reported against it.
struct Plan {
  fonts::Style style;
  std::vector<fs::path> faces;
  std::u32string letters;
  Line line;

  fonts::Sheet bake() const {
    std::vector<std::shared_ptr<const fonts::Face>> open;
    // The order of the faces carries over to fonts::bake, where the first one rules.
    for (const fs::path& file : faces) open.push_back(std::make_shared<fonts::Face>(file, style.size));
    fonts::Sheet sheet = fonts::bake(style, open, letters);
    if (!sheet.missing.empty()) line.fail("no face has \"" + encode(sheet.missing) + "\"");
    return sheet;
  }
};

// What content/fonts asks for.
class Catalogue {
 public:
  // Lines take effect as they are read, so a colour, face or set of letters must stand before the
  // sheet that uses it.
  explicit Catalogue(const fs::path& folder) {
    for (const fs::path& file : workshop::filesBelow(folder, ".txt")) {
      for (Line& line : workshop::linesOf(file, workshop::readFile(file))) read(line);
    }
  }

  const std::vector<Plan>& sheets() const { return _sheets; }

  // The sheet jobs keep references to the plans and the bench, so this catalogue must live until
  // the bench has run.
  void addJobs(workshop::Bench& bench) const {
    for (const Plan& plan : _sheets) addSheet(plan, bench);
    addVectors(bench);
    addLicences(bench);
  }

 private:
  void read(Line& line) {
    const std::string kind = line.word("what this line gives");
    const std::string name = line.word("a name");
    if (kind == "colour")
      _colours[name] = colour(line.word("a colour"), line);
    else if (kind == "face")
      _faces[name] = fontFile(line);
    else if (kind == "letters") {
      // Lines with the same name add to one set, whereas a later colour, face or vector font
      // replaces the earlier one.
      std::u32string& letters = _letters[name];
      while (!line.done()) letters += decode(line.word("letters"));
    } else if (kind == "vector") {
      _vectors[name] = fontFile(line);
    } else if (kind == "sans") {
      // The name is itself the first font of the list, so the loop checks it before it reads
      // another word.
      for (std::string face = name;; face = line.word("a vector font")) {
        if (!_vectors.contains(face)) line.fail("there is no vector font \"" + face + "\" above");
        _sans += (_sans.empty() ? "\"" : ", \"") + face + '"';
        if (line.done()) break;
      }
    } else if (kind == "sheet")
      planSheet(name, line);
    else
      line.fail("\"" + kind + "\" is neither colour, face, letters, sheet, vector nor sans");
  }

  fs::path fontFile(Line& line) {
    const fs::path file = installed / line.word("a font file");
    if (!fs::exists(file)) line.fail(file.string() + " isn't there; is its package installed?");
    // Keyed by file, so a font that several names share gets one licence job.
    _packages[file] = line.word("the package that it comes from");
    return file;
  }

  // Six digits, of which a longer name may carry more, or one of the words given by "colour".
  std::uint32_t colour(const std::string& text, const Line& line) const {
    // Names go first, so a colour whose name happens to look like digits still means what its line
    // says.
    if (const auto named = _colours.find(text); named != _colours.end()) return named->second;
    if (text.size() < 6 || text.find_first_not_of("0123456789ABCDEFabcdef") != std::string::npos) {
      line.fail("\"" + text + "\" is no colour");
    }
    // Only the first six digits count: "FF8000CC" gives 0xFF8000.
    return static_cast<std::uint32_t>(std::stoul(text.substr(0, 6), nullptr, 16));
  }

  // Size, colours and fixed width stand in the sheet's name; the line adds what the name doesn't tell.
  void planSheet(const std::string& name, Line& line) {
    fonts::Style style;
    style.name = name;
    // Cuts the name at underscores. "Title_Size30_Stroke000000_FixedWidth" gives size 30, a black
    // stroke and equal digits; parts such as "Title" that match nothing are passed over.
    for (std::size_t at = 0, end; at < name.size(); at = end + 1) {
      end = std::min(name.find('_', at), name.size());
      const std::string part = name.substr(at, end - at);
      if (part.starts_with("Size"))
        style.size = std::stoi(part.substr(4));
      else if (part.starts_with("Color"))
        style.fill = style.shade = colour(part.substr(5), line);
      else if (part.starts_with("Stroke"))
        style.stroke = colour(part.substr(6), line);
      else if (part == "FixedWidth")
        style.fixedWidth = true;
    }
    std::vector<fs::path> files;
    // Both spaces belong to each sheet, whatever sets its line names.
    std::u32string letters = U" \u00a0";
    float density = 2;
    // Read after the name, so a size, stroke or shade given here overrides the one from the name.
    // "Color" sets fill and shade alike, so a sheet has a gradient only if its line gives a
    // different shade.
    while (!line.done()) {
      const std::string setting = line.word("a setting");
      if (setting == "face")
        files.push_back(known(_faces, line, "face"));
      else if (setting == "letters")
        letters += known(_letters, line, "set of letters");
      else if (setting == "size")
        style.size = static_cast<int>(line.number("size"));
      else if (setting == "stroke")
        style.stroke = colour(line.word("a colour"), line);
      else if (setting == "shade")
        style.shade = colour(line.word("a colour"), line);
      else if (setting == "edge")
        style.edge = line.number("edge");
      else if (setting == "depth")
        style.depth = line.number("depth");
      else if (setting == "space")
        style.space = line.number("space");
      else if (setting == "heavier")
        style.heavier = line.number("heavier");
      else if (setting == "density")
        density = line.number("density");
      else
        line.fail("a sheet has no \"" + setting + "\"");
    }
    if (files.empty() || letters.empty()) line.fail("a sheet needs a face and letters");
    // Waits until the whole line is read, because "density" may stand anywhere in it. At density
    // 2, size 46 becomes 92 and an edge of 1.5 becomes 3.
    style.size = static_cast<int>(static_cast<float>(style.size) * density);
    for (float* length : {&style.edge, &style.depth, &style.space, &style.heavier}) *length *= density;

    _sheets.push_back({style, files, letters, line});
  }

  static void addSheet(const Plan& plan, workshop::Bench& bench) {
    const fonts::Style& style = plan.style;
    // Gathers what shapes the picture besides the face files, which the job lists on its own. A
    // new Style field that changes the drawing has to be added here. `fixedWidth` comes from the
    // name alone, and the name is included.
    workshop::Digest settings;
    settings.add(encode(plan.letters)).add(style.name).add(style.fill).add(style.shade).add(style.stroke);
    for (const float value : {style.edge, style.depth, style.space, style.heavier})
      settings.add(std::to_string(value));
    settings.add(static_cast<std::uint64_t>(style.size));
    // Baking waits until the job runs. The picture and its XML come from the same sheet, so their
    // places agree.
    bench.add({style.name, plan.faces, settings.hex(), [&plan, &bench](workshop::Outcome& outcome) {
                 const fonts::Sheet sheet = plan.bake();
                 const std::string base = (bench.output() / "fonts" / plan.style.name).string();
                 outcome.write(base + ".png",
                               workshop::toPng(sheet.width, sheet.height, sheet.pixels.data()));
                 outcome.write(base + ".xml", sheet.xml(plan.style.name + ".png"));
               }});
  }

  // Reads a name and gives a reference into the map. The last line counts on fail not returning,
  // or it would follow the end iterator.
  template <typename Map>
  static const typename Map::mapped_type& known(const Map& map, Line& line, const char* what) {
    const std::string name = line.word(what);
    const auto found = map.find(name);
    if (found == map.end()) line.fail(std::string("there is no ") + what + " \"" + name + "\"");
    return found->second;
  }

  // Beside the sheets, which hold their letters, and the fonts themselves.
  void addLicences(workshop::Bench& bench) const {
    for (const auto& [file, package] : _packages) {
      const std::string name = file.filename().string() + ".licence.txt";
      // `name` is gone when the job runs, so the job holds copies of it and of the package.
      bench.add(
          {name, {fonts::copyrightOf(package)}, "", [&bench, name, package](workshop::Outcome& outcome) {
             outcome.write(bench.output() / "fonts" / name, fonts::licenceOf(package));
           }});
    }
  }

  // The files, and a list that tells the game which name stands for which file.
  void addVectors(workshop::Bench& bench) const {
    // The JSON object stays open here, and the job adds the closing brace. The same text serves as
    // the job's settings, so they change with the list.
    std::string list;
    // Several names may stand for one file, which is then copied only once.
    std::set<fs::path> files;
    for (const auto& [name, file] : _vectors) {
      list += (list.empty() ? "{\n" : ",\n") + ("  \"" + name + "\": \"") + file.filename().string() + '"';
      files.insert(file);
    }
    // Without vector fonts there is no list, and so no rims either.
    if (list.empty()) return;
    if (!_sans.empty()) list += ",\n  \"_sans\": [" + _sans + "]";
    // What runs around the drawn letters, for those that stand in for them.
    std::string rims;
    for (const Plan& plan : _sheets) {
      // Only sheets with "Stroke" in their name are listed; a stroke set just by the line doesn't
      // count. Colours are written as decimal numbers, 0xFF0000 as 16711680.
      if (plan.style.name.find("Stroke") == std::string::npos) continue;
      rims += (rims.empty() ? "\"" : ", \"") + plan.style.name + "\": " + std::to_string(plan.style.stroke);
    }
    if (!rims.empty()) list += ",\n  \"_rims\": {" + rims + "}";
    bench.add({"list of vector fonts", {}, list, [&bench, list](workshop::Outcome& outcome) {
                 outcome.write(bench.output() / "fonts" / "vector" / "fonts.json", list + "\n}\n");
               }});
    for (const fs::path& file : files) {
      bench.add({file.filename().string(), {file}, "", [&bench, file](workshop::Outcome& outcome) {
                   outcome.write(bench.output() / "fonts" / "vector" / file.filename(),
                                 workshop::readFile(file));
                 }});
    }
  }

  // Filled only while the constructor reads. Jobs refer to the elements, so adding one after
  // addJobs could leave them dangling.
  std::vector<Plan> _sheets;
  std::map<std::string, std::uint32_t> _colours;
  std::map<std::string, fs::path> _faces;
  std::map<std::string, std::u32string> _letters;
  std::map<std::string, fs::path> _vectors;
  // Of each font that is used.
  std::map<fs::path, std::string> _packages;
  // Already quoted and parted by commas, ready to go between the brackets of "_sans".
  std::string _sans;
};

}  // namespace

// Returns 2 for wrong arguments, 1 for an exception and otherwise what the bench returns. The try
// spans the whole body, so mistakes in the catalogue end here too.
int main(int count, char** arguments) try {
  const bool sampling = count == 5 && std::strcmp(arguments[3], "--sample") == 0;
  if (count != 3 && !sampling) {
    std::fprintf(stderr, "usage: fonts content/fonts build/content [--sample TEXT]\n");
    return 2;
  }
  const Catalogue catalogue(arguments[1]);
  if (sampling) {
    std::vector<fonts::Sheet> sheets;
    // A sample bakes each sheet directly and writes nothing but the picture; no jobs are made.
    for (const Plan& plan : catalogue.sheets()) sheets.push_back(plan.bake());
    const fs::path picture = fs::path(arguments[2]) / "sheets" / "font sample.png";
    workshop::writeFile(picture, fonts::samplePicture(sheets, decode(arguments[4])));
    std::printf("see %s\n", picture.c_str());
    return 0;
  }
  // Made after the catalogue and so destroyed before it, which suits jobs that refer to its plans.
  workshop::Bench bench("fonts", arguments[2]);
  catalogue.addJobs(bench);
  return bench.run();
} catch (const std::exception& error) {
  std::fprintf(stderr, "%s\n", error.what());
  return 1;
}
