// A developers' tool and the running library, over real sockets.

#include <gtest/gtest.h>
#include <unistd.h>

#include <chrono>
#include <memory>
#include <thread>

#include "gs/Library.h"
#include "gs/companion/CompanionUtils.h"
#include "gs/services/Configuration.h"
#include "runtime/system/Sockets.h"

namespace gs {
namespace {

using rt::parseJson;
using rt::Value;

constexpr const char* DESCRIPTOR = R"({
  "di": {"com.orvo.gs.backend.Backend": "test.ScriptedBackend",
         "com.orvo.gs.state.StateManager": "test.ScriptedState",
         "com.orvo.gs.companion.CompanionService": "com.orvo.gs.companion.UDPCompanionService"},
  "deviceModel": "Téléphone", "config0": {"a": {"x": 1, "y": "ü"}, "b": 2}})";
constexpr const char *GAME = "127.0.0.1", *ME = "127.0.0.2";

struct Companion : testing::Test {
  Companion() { CompanionUtils::PORT = 20000 + getpid() % 30000; }
  ~Companion() override { CompanionUtils::PORT = portBefore; }

  // Until `call` gives something, or for long enough to know that it won't.
  template <class Call>
  auto await(const Call& call) {
    for (int i = 0; i < 100; ++i) {
      library->pass(0.05);
      if (auto found = call()) return found;
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    return decltype(call())();
  }
  void say(const Value& message) { call->send(SocketDataReader::frame(message), GAME, CompanionUtils::PORT); }
  void invite(const char* address) {
    Value message = CompanionUtils::signedMessage(CompanionCommand::CONNECT);
    message.set("ip", address);
    message.set("port", door.port());
    say(message);
  }
  // What comes back on the line; null for nothing.
  Value hear() {
    const auto text = await([&] {
      std::unique_ptr<std::string> whole;
      reader.read(line->receive(),
                  [&](const std::string& each) { whole = std::make_unique<std::string>(each); });
      return whole;
    });
    return text ? parseJson(*text) : Value();
  }

  const int portBefore = CompanionUtils::PORT;
  std::unique_ptr<Library> library;
  std::unique_ptr<rt::DatagramSocket> call;
  rt::ListeningSocket door{ME};
  std::unique_ptr<rt::StreamSocket> line;
  SocketDataReader reader;
};

TEST_F(Companion, FindsReadsAndChangesTheGame) {
  library = std::make_unique<Library>(DESCRIPTOR);
  call = std::make_unique<rt::DatagramSocket>(CompanionUtils::PORT, ME);
  say(parseJson(R"({"id": "companion"})"));
  EXPECT_FALSE(await([&] { return call->receive(); })) << "nobody has signed that";
  say(CompanionUtils::signedMessage(CompanionCommand::COMPANION_MSG_ANNOUNCE));
  const auto answer = await([&] { return call->receive(); });
  ASSERT_TRUE(answer);
  const Value manifest = parseJson(SocketDataReader::unframe(answer->bytes));
  EXPECT_EQ(manifest["id"], "gs");
  EXPECT_EQ(manifest["device"], "d1");

  invite("127.0.0.3");
  EXPECT_FALSE(await([&] { return door.accept(); })) << "that one hasn't asked";
  invite(ME);
  line = await([&] { return door.accept(); });
  ASSERT_TRUE(line);

  // In pieces, and several at once.
  const std::string update = SocketDataReader::frame(
                        parseJson(R"({"id": "update", "overlay": {"a": {"x": 5}}, "modifyConfig": true})")),
                    more = SocketDataReader::frame(parseJson(R"({"id": "update", "overlay": {"b": "ä"}})")),
                    read = SocketDataReader::frame(parseJson(
                        R"({"id": "readConfiguration", "keyPaths": {"a": {"x": 1}, "b": 1, "c": 1}})"));
  line->send(update.substr(0, 3));
  library->pass(0.05);
  line->send(update.substr(3) + more + read);
  EXPECT_EQ(hear(), parseJson(R"({"id": "configuration", "config": {"a": {"x": 5}, "b": "ä"}})"));
  line->send(SocketDataReader::frame(parseJson(R"({"id": "reset"})")));
  EXPECT_EQ(hear(), parseJson(R"({"id": "configuration", "config": {"a": {"x": 5, "y": "ü"}, "b": 2}})"));
  line->send(SocketDataReader::frame(parseJson(R"({"id": "ping"})")));
  EXPECT_EQ(hear()["id"], "pong");

  line->send("\xFF\xFF\xFF\xFF");
  EXPECT_TRUE(await([&] { return line->receive().empty() && line->isClosed(); })) << "that is no message";

  // What was to stay is there after a restart, though no server has ever sent anything.
  GS::reset();
  GS::init(Library::descriptor(DESCRIPTOR), [](bool) {});
  library->pass();
  EXPECT_EQ(library->get<Configuration>().data(), parseJson(R"({"a": {"x": 5, "y": "ü"}, "b": 2})"));
}

}  // namespace
}  // namespace gs
