/*
 * Plays effects, voices and music in answer to the game's events and to direct calls. After start
 * has handed over the services, init fills three sound groups from the tables, subscribes Ears to
 * the events and applies the player's settings. Effects pass a filter against repeats, if they
 * come through playSound, and cheers take precedence among voices. The music last chosen is kept
 * in resumeMusic, so that it can be taken up again.
 */
#include "assets/Sounds.h"

#include <algorithm>
#include <cstdlib>
#include <map>
#include <random>

#include "app/NotificationType.h"
#include "app/OrvoTimer.h"
#include "config/GameConfig.h"
#include "model/level/LevelDef.h"

namespace match {
namespace {

struct Row {
  Sounds::Key key;
  std::string_view clip;
};

// Where a file has two keys, the later one counts as its own.
constexpr Row effects[] = {
#define SOUND(constant, key, clip) {key, clip},
#include "assets/Sounds.def"
};
constexpr Row voices[] = {
#define VOICE(constant, key, clip) {key, clip},
#include "assets/Sounds.def"
};
// Both macros make rows, so a tune can be listed under a further key that has no constant.
constexpr Row tunes[] = {
#define MUSIC(constant, key, clip) {key, clip},
#define MUSIC_TOO(key, clip) {key, clip},
#include "assets/Sounds.def"
};

// A cheer cuts off other voices and isn't cut off by ordinary ones; playVO sees to that.
constexpr Sounds::Key cheers[] = {Sounds::SOUND_VOICE_TIER1, Sounds::SOUND_VOICE_TIER1a,
                                  Sounds::SOUND_VOICE_TIER2, Sounds::SOUND_VOICE_TIER3,
                                  Sounds::SOUND_VOICE_TIER_BONUS};
constexpr Sounds::Key levelMusic[] = {Sounds::MUSIC_GAME_MUSIC_WAFFLE, Sounds::MUSIC_GAME_MUSIC_DECORATING,
                                      Sounds::MUSIC_GAME_MUSIC_INGREDIENT};
// Music stays behind what happens.
constexpr double musicVolume = 0.25;

Sounds::Key anyLevelMusic() {
  // Seeded once, at the first call; later calls go on in the same sequence.
  static std::minstd_rand chance(std::random_device{}());
  return levelMusic[chance() % std::size(levelMusic)];
}

}  // namespace

// Holds the services and receives the events on behalf of Sounds, whose own functions are static.
// It exists from start to end.
struct Sounds::Ears : rt::Object {
  explicit Ears(Services given) : services(std::move(given)) {}

  template <size_t count>
  void fill(rt::SoundGroup& group, const Row (&rows)[count]) {
    for (const Row& row : rows) {
      // Of rows with the same key the first one with a clip stays. A clip that the assets don't
      // have is left out without a word.
      if (group.has(row.key)) continue;
      if (const rt::Ref<rt::SoundClip> clip = services.assets.sound(row.clip)) group.add(row.key, clip);
    }
  }

  void listen() {
    rt::EventDispatcher& bus = services.bus;
    bus.on<&Ears::onDrag>(NotificationType::TAP, *this);
    bus.on<&Ears::onDrag>(NotificationType::SWAP, *this);
    bus.on<&Ears::onDragFail>(NotificationType::SWAP_BACK, *this);
    bus.on<&Ears::onDragFail>(NotificationType::SWAP_BLOCKED, *this);
    bus.on<&Ears::onLand>(NotificationType::BLOCKS_LAND, *this);
    bus.on<&Ears::onMatch>(NotificationType::BLOCKS_MATCH, *this);
    bus.on<&Ears::onStartGame>(NotificationType::START_GAME, *this);
    bus.on<&Ears::onStartGameMusic>(NotificationType::START_GAME_MUSIC, *this);
    bus.on<&Ears::onMap>(NotificationType::MAP_ACTIVATED, *this);
    bus.on<&Ears::onBonus>(NotificationType::END_GAME_BONUS_START, *this);
    bus.on<&Ears::onComplete>(NotificationType::COMPLETE_GAME, *this);
    bus.on<&Ears::onFail>(NotificationType::FAIL_GAME, *this);
    bus.on<&Ears::onContinued>(NotificationType::CONTINUED, *this);
    services.stage.on<&Ears::onButton>("triggered", *this);
  }

  // These go straight to the group and so aren't held to the limit in isHeard. The button goes
  // through playSound and is.
  void onDrag() { soundManager().play(SOUND_GEM_DRAG); }
  void onDragFail() { soundManager().play(SOUND_GEM_DRAG_FAIL); }
  void onLand() { soundManager().play(SOUND_GEM_FALL); }
  void onButton() { playSound(SOUND_BUTTON_PRESS); }

  // By how many matches the move has made by now. Only what is rare rings.
  void onMatch(rt::Event& event) {
    const int matches = event.data().integer();
    // The third match rings the first sound, the sixth the second, and from the ninth on each
    // rings the third. Counts such as 4 or 8 are silent; one below 1 rings the third too.
    if (matches == 3) soundManager().play(SOUND_GEM_MATCH_1);
    if (matches == 6) soundManager().play(SOUND_GEM_MATCH_2);
    if (matches < 1 || matches >= 9) soundManager().play(SOUND_GEM_MATCH_3);
  }

  // Many pieces break in one moment, and the same sound many times over would only be a louder one.
  bool isHeard(Key key, double delay) {
    constexpr int sameMoment = 40;
    // What counts is when the sound is due, not when it was asked for. Asked for at 1000 with a
    // delay of 0.1 it is due at 1100; another due at 1130 is dropped, one at 1150 is heard.
    const int time = OrvoTimer::now() + static_cast<int>(delay * 1000);
    const auto [last, isNew] = begun.try_emplace(std::string(key), time);
    // The difference is taken without sign, as a later request can be due earlier. A dropped one
    // doesn't move the time, so a steady stream is thinned out rather than silenced.
    if (!isNew && std::abs(time - last->second) < sameMoment) return false;
    last->second = time;
    return true;
  }

  void change(Key music) {
    musicManager().stopAll();
    resumeMusic = music;
    playMusic(music, musicVolume);
  }
  void onStartGame() {
    // Only stops the music; the level's tune comes with START_GAME_MUSIC.
    musicManager().stopAll();
    endBonus();
  }
  // Banners within a level ask for it too, such as the last one before it's lost.
  void onStartGameMusic() {
    const auto isPlaying = [](Key music) { return musicManager().isPlaying(music); };
    if (isPlaying(MUSIC_POPUP_LEVEL_FAILED) || isPlaying(MUSIC_GRULOK_GAMEPLAY) ||
        std::any_of(std::begin(levelMusic), std::end(levelMusic), isPlaying))
      return;
    // The tune is drawn by chance, so without the test above each banner could switch to another
    // one.
    change(LevelDef::inGrulok() ? MUSIC_GRULOK_GAMEPLAY : anyLevelMusic());
  }
  void onMap() {
    endBonus();
    // Set here as well as in change, which isn't called when the map's tune is playing already.
    resumeMusic = mainMusicResume();
    if (!musicManager().isPlaying(resumeMusic)) change(mainMusicResume());
  }
  // A board full of specials goes off within seconds. The fanfare before is heard in full.
  void onBonus() { setEffects(0.5); }
  void endBonus() { setEffects(1); }
  // They are off while the player is elsewhere, and stay so until the player is back.
  void setEffects(double volume) {
    if (soundManager().volume() > 0) soundManager().setVolume(volume);
  }
  void onComplete() {
    change(MUSIC_POPUP_LEVEL_COMPLETE);
    // Until the last fanfare has died away.
    services.timers.after(1, *this, [this] { endBonus(); });
  }
  void onFail() {
    // A second event doesn't start the tune over.
    if (!musicManager().isPlaying(MUSIC_POPUP_LEVEL_FAILED)) change(MUSIC_POPUP_LEVEL_FAILED);
  }
  void onContinued() {
    // Who plays on hears no second beginning.
    if (musicManager().isPlaying(resumeMusic)) return;
    musicManager().stopAll();
    playMusic(resumeMusic, musicVolume);
  }

  void track(std::string_view what, bool isOn) {
    // Tracking is optional.
    if (!services.track) return;
    services.track("APP_CONFIG",
                   rt::Value::object({{"config_id", what}, {"config_val", isOn ? "true" : "false"}}));
  }

  Services services;
  // When each effect was asked for last, in milliseconds.
  std::map<std::string, int, std::less<>> begun;
};

// Null before start and after end; the functions that can be called at such times test it first.
rt::Ref<Sounds::Ears> Sounds::_ears;

void Sounds::start(Services services) {
  _ears = rt::make<Ears>(std::move(services));
}

void Sounds::end() {
  // Disposed of explicitly, as letting go of this reference alone wouldn't end it if another were
  // held.
  if (_ears) _ears->dispose();
  _ears = nullptr;
}

void Sounds::init() {
  if (!_ears) return;
  // The groups are filled before listen, so the first event finds its clips.
  _ears->fill(soundManager(), effects);
  _ears->fill(voManager(), voices);
  _ears->fill(musicManager(), tunes);
  resumeMusic = MUSIC_TITLE_MUSIC;
  _ears->listen();
  soundManager().setMuted(!isSoundOn());
  // Voices have no setting of their own; they follow that of the effects.
  voManager().setMuted(!isSoundOn());
  musicManager().setMuted(!isMusicOn());
}

void Sounds::playSound(Key key, double delay, bool multiple, bool interruptable, double volume) {
  // The call of isHeard must be last, because it notes the time: a request refused for another
  // reason must not block the next one.
  if (!_ears || key.empty() || !_ears->isHeard(key, delay)) return;
  soundManager().playLater(key, delay, {.volume = volume, .overlap = multiple, .restart = interruptable});
}

void Sounds::playVO(Key key, double delay, bool multiple, bool interruptable) {
  if (!_ears || key.empty()) return;
  rt::SoundGroup& group = voManager();
  // With a cheer playing, a second cheer stops it and takes its place, while any other voice is
  // dropped. The stop is immediate, even if the new cheer has a delay.
  if (std::find(std::begin(cheers), std::end(cheers), key) != std::end(cheers)) {
    group.stopAll();
  } else if (std::any_of(std::begin(cheers), std::end(cheers),
                         [&](Key cheer) { return group.isPlaying(cheer); })) {
    return;
  }
  group.playLater(key, delay, {.overlap = multiple, .restart = interruptable});
}

void Sounds::playMusic(Key key, double volume) {
  if (!_ears || !GameConfig::MUSIC_ALLOWED) return;
  // Music loops until something stops it, which is why a change of tune calls stopAll first.
  musicManager().play(key, {.volume = volume, .loop = true, .overlap = false});
}

Sounds::Key Sounds::mainMusicResume() {
  return LevelDef::inGrulok() ? MUSIC_GRULOK_MAP : MUSIC_TITLE_MUSIC;
}

bool Sounds::isMusicOn() {
  return _ears && _ears->services.setting.musicOn();
}

bool Sounds::isSoundOn() {
  return _ears && _ears->services.setting.soundOn();
}

void Sounds::toggleMusic(bool userTrigger) {
  if (!_ears) return;
  // Muted now means on afterwards. The group's state decides, and the setting is written to match,
  // so that init finds it next time.
  const bool isOn = musicManager().isMuted();
  musicManager().setMuted(!isOn);
  _ears->services.setting.setMusicOn(isOn);
  if (userTrigger) _ears->track("game_music", isOn);
}

void Sounds::toggleSound(bool userTrigger) {
  if (!_ears) return;
  // The effects' state decides for both groups, which brings the voices into line with it.
  const bool isOn = soundManager().isMuted();
  soundManager().setMuted(!isOn);
  voManager().setMuted(!isOn);
  _ears->services.setting.setSoundOn(isOn);
  if (userTrigger) _ears->track("game_sound", isOn);
}

rt::SoundGroup& Sounds::soundManager() {
  // These three need _ears to be set and don't test it, so callers must have done so.
  return _ears->services.system.group("sounds");
}

rt::SoundGroup& Sounds::voManager() {
  return _ears->services.system.group("vo");
}

rt::SoundGroup& Sounds::musicManager() {
  return _ears->services.system.group("music");
}

Sounds::Key Sounds::keyOfClip(std::string_view clip) {
  Key key;
  for (const Row& row : effects) {
    // The search doesn't stop at a hit: the last row with the clip wins, and a voice wins over an
    // effect. Tunes aren't searched, and an unknown clip gives an empty key.
    if (row.clip == clip) key = row.key;
  }
  for (const Row& row : voices) {
    if (row.clip == clip) key = row.key;
  }
  return key;
}

}  // namespace match
