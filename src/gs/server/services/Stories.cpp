#include "gs/core/DataUtils.h"
#include "gs/server/People.h"
#include "gs/server/Services.h"
#include "runtime/core/Json.h"

// What players think of stories, "stories.json": for each the votes of each kind. Who votes again changes
// their mind.

namespace gs::server {

rt::Value voteForStory(Call& call) {
  const rt::Value& known = call.server.world("stories");
  rt::Value stories = DataUtils::objectOr(known).clone();
  const std::string story = call.body["sid"].text();
  rt::Value votes = DataUtils::objectOr(stories[story]);
  votes.set(People(call.server).idOf(call.player), call.body["type"]);
  stories.set(story, votes);
  call.server.write("stories.json", rt::writeJson(stories, 1));
  return rt::Value::object();
}

rt::Value countVotes(Call& call) {
  rt::Value stories = rt::Value::object();
  for (const rt::Value& id : call.body["sids"].items()) {
    rt::Value counts = rt::Value::object();
    for (const auto& [player, type] : call.server.world("stories")[id.text()].members())
      counts.set(type.text(), counts[type.text()].integer() + 1);
    stories.set(id.text(), counts);
  }
  return rt::Value::object({{"stories", stories}});
}

}  // namespace gs::server
