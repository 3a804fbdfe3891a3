#pragma once

#include "gs/async/AsyncOpHelper.h"
#include "gs/core/ClanRules.h"
#include "runtime/core/EventDispatcher.h"
#include "runtime/core/Numbers.h"

namespace gs {

struct ClanEvent {
  static constexpr std::string_view ON_CHANGE = "on_change";
};

// One clan as this device knows it, kept up to date by the server. What a player does shows here when the
// server has told of it, not when it has agreed. What they mayn't do is refused without asking, by an error
// of `gs::clan`. Callbacks hear once, on a later turn.
class Clan : public rt::EventDispatcher {
 public:
  using Success = AsyncOpHelper::Success;
  using Failure = AsyncOpHelper::Failure;

  virtual const std::string& id() const = 0;
  // The player is a member.
  virtual bool connected() const = 0;
  // All that is known, as the server has it; "players", "pending" and "banned" go by the members' ids.
  virtual const rt::Value& record() const = 0;

  std::string createdBy() const { return record()["createdBy"].text(); }
  double createdAt() const { return record()["createdAt"].number(); }
  std::string updatedBy() const { return record()["updatedBy"].text(); }
  std::string displayName() const { return record()["name"].text(); }
  std::string displayImage() const { return record()["image"].text(); }
  std::string motto() const { return record()["motto"].text(); }
  std::string description() const { return record()["description"].text(); }
  int visibility() const { return record()["visibility"].integer(); }
  int joinPermission() const { return record()["joinPermission"].integer(); }
  std::string language() const { return record()["language"].text(); }
  std::string country() const { return record()["country"].text(); }
  // Whoever changes it sends a text.
  int region() const { return rt::toInt(rt::toNumber(record()["region"])); }
  // Copies, and empty objects where there is nothing.
  rt::Value players() const { return part("players"); }
  rt::Value pending() const { return part("pending"); }
  rt::Value banned() const { return part("banned"); }
  rt::Value data() const { return part("data"); }

  virtual void join(const rt::Value& data, Success success, Failure failure) = 0;
  virtual void leave(Success success, Failure failure) = 0;
  virtual void accept(const std::string& player, const rt::Value& data, Success success, Failure failure) = 0;
  virtual void invite(const std::string& player, const rt::Value& data, Success success, Failure failure) = 0;
  virtual void uninvite(const std::string& player, Success success, Failure failure) = 0;
  virtual void decline(const std::string& player, Success success, Failure failure) = 0;
  virtual void promote(const std::string& player, int rank, Success success, Failure failure) = 0;
  virtual void demote(const std::string& player, int rank, Success success, Failure failure) = 0;
  virtual void kick(const std::string& player, Success success, Failure failure) = 0;
  virtual void ban(const std::string& player, double duration, const rt::Value& data, Success success,
                   Failure failure) = 0;
  virtual void unban(const std::string& player, Success success, Failure failure) = 0;
  // What the clan keeps of a member; without one, of the player.
  virtual void update(const std::string& player, const rt::Value& data, Success success, Failure failure) = 0;
  // What the clan keeps for itself: the whole of it as it shall be.
  virtual void updateData(const rt::Value& data, Success success, Failure failure) = 0;
  virtual void change(const rt::Value& fields, Success success, Failure failure) = 0;

  void changeName(std::string_view value, Success success, Failure failure) {
    changeOne("name", value, std::move(success), std::move(failure));
  }
  void changeImage(std::string_view value, Success success, Failure failure) {
    changeOne("image", value, std::move(success), std::move(failure));
  }
  void changeMotto(std::string_view value, Success success, Failure failure) {
    changeOne("motto", value, std::move(success), std::move(failure));
  }
  void changeDescription(std::string_view value, Success success, Failure failure) {
    changeOne("description", value, std::move(success), std::move(failure));
  }
  void changeVisibility(int value, Success success, Failure failure) {
    changeOne("visibility", value, std::move(success), std::move(failure));
  }
  void changeJoinPermission(int value, Success success, Failure failure) {
    changeOne("joinPermission", value, std::move(success), std::move(failure));
  }
  void changeLanguage(std::string_view value, Success success, Failure failure) {
    changeOne("language", value, std::move(success), std::move(failure));
  }
  void changeCountry(std::string_view value, Success success, Failure failure) {
    changeOne("country", value, std::move(success), std::move(failure));
  }
  void changeRegion(std::string_view value, Success success, Failure failure) {
    changeOne("region", value, std::move(success), std::move(failure));
  }

 private:
  rt::Value part(const char* name) const {
    return record()[name].isObject() ? record()[name].clone() : rt::Value::object();
  }
  void changeOne(const char* field, const rt::Value& value, Success success, Failure failure) {
    change(rt::Value::object({{field, value}}), std::move(success), std::move(failure));
  }
};

}  // namespace gs
