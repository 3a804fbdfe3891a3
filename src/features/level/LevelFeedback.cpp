#include "features/level/LevelFeedback.h"

#include "app/NotificationType.h"
#include "assets/Sounds.h"
#include "config/TextManager.h"
#include "model/MatchManager.h"
#include "ui/popup/TextFieldSlider.h"
#include "view/GameView.h"

namespace match {
namespace {

// By how many matches the move has brought so far. Of two rows with one number, chance takes either.
constexpr struct {
  int matches;
  std::string_view words;
  Sounds::Key voice;
} CHAIN_CHEERS[] = {{3, "text_tier_1", Sounds::SOUND_VOICE_TIER1},
                    {3, "text_tier_1a", Sounds::SOUND_VOICE_TIER1a},
                    {6, "text_tier_2", Sounds::SOUND_VOICE_TIER2},
                    {9, "text_tier_3", Sounds::SOUND_VOICE_TIER3}};
// Above the board, where the chain still runs.
constexpr double CHEER_PLACE = 0.28, CHEER_SCALE = 0.65, ABOVE_BOARD = 42;
// The last pieces land first.
constexpr double BEFORE_BONUS = 1;

void pass(TextSlider& words, BaseGamePopup::Callback passed = {}) {
  words.displayPopUp(std::move(passed), &BaseGamePopup::NoTween, {}, false);
}

}  // namespace

void LevelFeedback::onCreated() {
  _services.bus.on<&LevelFeedback::onGlazeBurst>(NotificationType::GLAZE_BURST, *this);
  _board.events.on<&LevelFeedback::onShuffling>(BoardEventType::SHUFFLING, *this);
}

void LevelFeedback::begin() {
  _services.bus.on<&LevelFeedback::onBlockMatch>(NotificationType::BLOCKS_MATCH, *this);
}

void LevelFeedback::onBlockMatch(rt::Event& event) {
  std::vector<size_t> fitting;
  for (size_t i = 0; i < std::size(CHAIN_CHEERS); ++i) {
    if (CHAIN_CHEERS[i].matches == event.data().integer()) fitting.push_back(i);
  }
  if (fitting.empty()) return;
  const auto& cheer = CHAIN_CHEERS[fitting[_services.random.below(fitting.size())]];
  // The better one takes the place of the one before.
  if (_cheer) _cheer->closePopUp({}, &BaseGamePopup::NoTween);
  const auto words = rt::make<TextSlider>(_services.texture(cheer.words), false);
  const double height = LayoutUtils::stageHeight();
  const double edge = _services.view ? _services.view->container().localToGlobal({0, 0}).y : height;
  words->setPlace(std::min(CHEER_PLACE, (edge - ABOVE_BOARD) / height), CHEER_SCALE);
  _cheer = words;
  pass(*words);
  Sounds::playVO(cheer.voice);
}

// The bonus has its own fireworks.
void LevelFeedback::onGlazeBurst() {
  _services.bus.off<&LevelFeedback::onBlockMatch>(NotificationType::BLOCKS_MATCH, *this);
  // A game in one go moves on the board's own time only.
  rt::Engine& engine = _services.engine;
  rt::Tweens& tweens = _board.flags().aiManyMode ? engine.pausable : engine.plain;
  tweens.after(BEFORE_BONUS, *this, [this] { showGlazeBurst(); });
}

void LevelFeedback::showGlazeBurst() {
  // Nobody watches.
  if (_board.flags().isCounting()) return callbackEndGameBonusStart();
  pass(*rt::make<TextSlider>(_services.texture("text_bonus")), [self = rt::Weak<LevelFeedback>(this)] {
    if (self) self->callbackEndGameBonusStart();
  });
  Sounds::playVO(Sounds::SOUND_VOICE_TIER_BONUS);
  Sounds::playSound(Sounds::SOUND_LEVEL_WIN);
}

void LevelFeedback::callbackEndGameBonusStart() {
  // The level may have been left meanwhile.
  if (_board.rules().gameState() == GameState::GAME_COMPLETE)
    _services.bus.dispatchEventWith(NotificationType::END_GAME_BONUS_START);
}

void LevelFeedback::onShuffling(const BoardEvent& event) {
  _board.registerShuffleAnimationCompleteCallback();
  if (event.number) sayNoMatches();
  _shuffleEffect = rt::make<ShuffleEffect>(_services, _board);
  _shuffleEffect->start();
}

void LevelFeedback::sayNoMatches() {
  constexpr double WIDTH = 440, HEIGHT = 84, SIZE = 70;
  const auto field = rt::make<VSTextField>(WIDTH, HEIGHT, TextManager().getText("no_matches"),
                                           "Headline_Size46_StrokeB75750F", SIZE, 0xFFFFFFu);
  field->setAutoScale(true);
  pass(*rt::make<TextFieldSlider>(field));
}

}  // namespace match
