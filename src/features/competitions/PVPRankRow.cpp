/*
 * Builds one row of a ranking and makes the name fit into it. The constructor sets place, score,
 * badge, chest and face, picks the ground and restyles the texts if the row is the player's own.
 * The name comes last, because it is measured in the font that showOwn may have changed. The
 * helpers cut text by UTF-8 letters instead of bytes, so that none is split.
 */
#include "features/competitions/PVPRankRow.h"

#include "app/display/TextStyle.h"
#include "assets/Fonts.h"
#include "features/competitions/PVPFigures.h"
#include "runtime/core/Log.h"
#include "ui/layout/LayoutUse.h"

namespace match {
namespace {

constexpr int BANNERS = 3;
constexpr uint32_t RISING = 0xFFE9AE;
// More never fit, and each that is too many is measured.
constexpr size_t MOST_LETTERS = 40;

bool isLetterStart(char byte) {
  // In UTF-8 the further bytes of a letter have the form 10xxxxxx, which the mask turns into 0x80;
  // a first byte gives something else.
  return (static_cast<unsigned char>(byte) & 0xC0) != 0x80;
}

// Where so many letters end, however many bytes they have.
size_t endOf(const std::string& text, size_t letters) {
  // Only first bytes use up `letters`; further bytes pass freely. For "aéb" and 2 it passes one
  // byte for a and two for é, and stops at 3, where b starts.
  size_t end = 0;
  while (end < text.size() && (!isLetterStart(text[end]) || letters-- > 0)) ++end;
  return end;
}

void dropLetter(std::string& text) {
  // Takes further bytes off the end until the letter's first byte has gone as well; empty text
  // stays empty.
  while (!text.empty()) {
    const bool isStart = isLetterStart(text.back());
    text.pop_back();
    if (isStart) return;
  }
}

}  // namespace

const rt::Class& PVPRankRow::type() {
  using Me = PVPRankRow;
  static const rt::Class& type =
      rt::Class::define<Me>("match.PVPRankRow", BaseUiElement::type())
          .fields<&Me::_rowItemBg, &Me::_ownBg, &Me::_banner, &Me::_mugshor, &Me::_rankBadge,
                  &Me::_chestImage, &Me::_rankText, &Me::_nameText, &Me::_countText>();
  return type;
}
RT_CLASS(PVPRankRow)
USES_LAYOUT(PVPRankRow, "PVPRankRowItemLayout")

PVPRankRow::PVPRankRow(const PVPEventInstance::Rank& rank, int band) {
  buildLayout("PVPRankRowItemLayout");
  const int number = rank.place + 1;
  const bool hasBanner = number <= BANNERS;
  _banner->setVisible(hasBanner);
  _rankText->setVisible(!hasBanner);
  // Asked for only up to place 3, so just "banner_1" to "banner_3" are needed.
  if (hasBanner) _banner->setTexture(_assetManager.getTexture(rt::join("banner_", number)));
  _rankText->setText(std::to_string(number));
  _countText->setText(std::to_string(rank.progress));
  _rankBadge->setVisible(band > 0);
  if (band > 0) _rankBadge->setTexture(_assetManager.getTexture(rt::join("rank_badge_", band)));
  PVPFigures::showChest(*_chestImage, rank.treasureFrame);
  PVPFigures::showFace(*_mugshor, rank.image);
  _ownBg->setVisible(rank.currentUser);
  _rowItemBg->setVisible(!rank.currentUser);
  // This ground is hidden in the player's own row, so the tint is seen only with others.
  if (rank.rankUp) _rowItemBg->setColor(RISING);
  if (rank.currentUser) showOwn();
  fitName(rank.name);
}

// White letters on the deep ground.
void PVPRankRow::showOwn() {
  for (const rt::Ref<rt::TextField>& text : {_rankText, _nameText, _countText}) {
    text->setFontName(std::string(Fonts::Headline_Size55_StrokeGray));
    TextStyle::dress(*text);
  }
}

// On one line, but for the number of a guest, which may stand below.
void PVPRankRow::fitName(const std::string& name) {
  constexpr double LEAST = 0.8;
  const std::string most = name.substr(0, endOf(name, MOST_LETTERS));
  std::string oneLine;
  for (size_t i = 0; i < most.size(); ++i) {
    // A space becomes a non-breaking one unless a digit follows: "Blue Fox" holds together, while
    // "Guest 42" may break before the 42.
    const bool isBeforeNumber = i + 1 < most.size() && most[i + 1] >= '0' && most[i + 1] <= '9';
    oneLine += most[i] == ' ' && !isBeforeNumber ? "\u00a0" : std::string(1, most[i]);
  }
  _nameText->setText(oneLine);
  // Drops letters while the text is shown at less than 80 percent of its size, such as below 40
  // for a font of 50. `start` is kept without the ellipsis, so that each round removes a letter of
  // the name.
  for (std::string start = oneLine;
       !start.empty() && _nameText->shownFontSize() < LEAST * _nameText->fontSize();) {
    dropLetter(start);
    _nameText->setText(start + "…");
  }
}

}  // namespace match
