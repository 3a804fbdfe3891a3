#pragma once

#include <vector>

#include "logic/BoardMerger.h"
#include "model/BoardPresenter.h"
#include "model/GameObjectUtil.h"
#include "runtime/effects/ParticleSystem.h"
#include "runtime/stage/Container.h"
#include "runtime/stage/Image.h"
#include "ui/Shop.h"

namespace match {

// Shows a board: tiles, pieces that fall and burst, and what flies over them. Everything that the turn has to
// wait for takes its seconds here; when the last of it has been seen, the board takes its next step.
class BoardShow : public rt::Container, public BoardPresenter {
 public:
  using Call = BoardPresenter::Call;
  static constexpr double CELL = GameObjectUtil::BLOCK_SIZE;

  explicit BoardShow(Shop& shop);

  // The cell under a point of this container; false outside.
  bool cellAt(rt::Point point, int& x, int& y) const;
  rt::Point centreOf(int x, int y) const;
  void advance(double seconds);
  // Marks the cell that a finger has chosen; none takes the mark off.
  void select(const GameObject* piece);

  bool isComplete() const override { return !_busy && !_finishing; }
  void queueEmpty() override { wait(0); }
  void addPosition(GameObject& piece, int x, int y) override;
  void fall(GameObject& piece, const DropPath& path, int distance) override;
  void explode(GameObject& piece) override;
  void play(GameObject& piece, AnimationType type, GameObject* other, Call done) override;
  void delayedCall(double seconds, rt::Object& owner, Call call) override;
  void flyStar(GameObject& piece, Call landed) override;
  void playSound(std::string_view key) override;
  void refuse(GameObject* first, GameObject* second) override;
  void hint(GameObject& first, GameObject& second) override;
  void added(GameObject& piece) override;
  void removed(GameObject& piece) override;
  void changed(GameObject& piece) override;
  void boardBuilt() override;
  void boardReset() override;

 protected:
  void onDispose() override;

 private:
  // A piece on its way down: the points that it passes, and how far it has come.
  struct Fall {
    rt::Ref<rt::Image> sprite;
    std::vector<rt::Point> points;
    double elapsed = 0;
  };

  struct Emitter {
    std::string name;
    MatchColor color;
    rt::Ref<rt::ParticleSystem> system;
  };

  void wait(double seconds) {
    _busy = true;
    _until = std::max(_until, _time + seconds);
  }
  rt::Image* spriteOf(const GameObject& piece) const;
  void layTiles();
  bool isCell(int x, int y) const;
  void moveFall(Fall& fall, double seconds);
  rt::Ref<rt::Texture> texture(std::string_view name) const { return _shop.texture(name); }
  void burst(const GameObject& piece, double delay);
  void showBreak(const GameObject& piece, double delay);
  void beam(const GameObject& piece, double delay, double angle, double width);
  void ring(const GameObject& piece, double delay, double cells);
  rt::ParticleSystem* emitter(std::string_view name, MatchColor color);
  void shake(GameObject* piece);
  void finishStep();

  Shop& _shop;
  rt::Engine& _engine = _shop.engine();
  rt::Ref<rt::Container> _tiles, _pieces, _effects;
  rt::Ref<rt::Image> _mark;
  std::vector<Emitter> _emitters;
  std::vector<Fall> _falls;
  std::vector<rt::Ref<GameObject>> _broken;
  std::vector<Call> _done;
  bool _busy = false;
  // All has been seen, and what waited for it runs.
  bool _finishing = false;
  double _time = 0;
  double _until = 0;
};

}  // namespace match
