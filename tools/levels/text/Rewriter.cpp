/*
 * Cuts the old text of one level into passages, each headed by a row that is not indented, and
 * changes only those whose topic or board differs between the old and the new value. The
 * constructor does the changing, and its order matters: the legend needs the cell rows of this
 * level before the boards are drawn, and the topics are then edited in place. write() puts the
 * passages, the new topics, the signs and the boards together again.
 */
#include "levels/text/Rewriter.h"

#include <algorithm>
#include <deque>
#include <map>
#include <set>

#include "levels/text/Boards.h"
#include "levels/text/Words.h"

namespace levels {

namespace {

using Rows = std::vector<std::string>;

// The rows of one thing that the level speaks of, or of one board. What says nothing belongs to the row
// before it.
struct Passage {
  std::string topic;
  Rows rows;
};

workshop::Line lineOf(const std::string& row) {
  return workshop::Line({}, 0, row);
}

// "spawn" or "spawn from A".
std::string topicOf(workshop::Line line) {
  const std::string topic = line.word("a word");
  std::string owner;
  // These three can belong to a spawner; a "from" in other rows, such as notes, is plain text. The
  // owner goes through readValue and wordOf to get the spelling that topicsOf uses, since topics
  // are matched by name.
  if (topic != "colours" && topic != "spawn" && topic != "first") return topic;
  while (!line.done()) {
    if (line.word("a word") == "from" && !line.done())
      owner = " from " + wordOf(readValue(line, "a spawner"));
  }
  return topic + owner;
}

// The first row must say something and not be indented. Otherwise there would be no passage yet to
// add it to.
std::vector<Passage> passagesOf(const Rows& rows) {
  std::vector<Passage> passages;
  for (const std::string& row : rows) {
    const workshop::Line line = lineOf(row);
    if (!line.done() && !line.indented()) passages.push_back({topicOf(line), {}});
    passages.back().rows.push_back(row);
  }
  return passages;
}

// Takes one comment from the queue even if it is empty, so that the lines after it still get the
// comments of the rows they replace.
std::string withComment(const std::string& text, std::deque<std::string>& comments) {
  if (comments.empty()) return text;
  const std::string comment = comments.front();
  comments.pop_front();
  return text + (comment.empty() ? "" : "  " + comment);
}

class Rewriter {
 public:
  Rewriter(const Rows& rows, const rt::Value& was, const rt::Value& now, const Legend& legend)
      : _passages(passagesOf(rows)), _legend(legend) {
    for (const Passage& passage : _passages) {
      workshop::Line line = lineOf(passage.rows.front());
      line.word("a word");
      if (passage.topic == "cell") _legend.add(line);
      if (passage.topic == "board") _boards.push_back(drawingOf(passage));
    }
    _drawn = drawLevel(now, _legend, _boards, was);
    rewriteTopics(topicsOf(was), topicsOf(now));
  }

  Rows write() const {
    Rows rows;
    const auto add = [&rows](const Rows& more) { rows.insert(rows.end(), more.begin(), more.end()); };
    // With the passages level, moves, cell, cell, board these are 1 and 3: new topics go behind
    // the moves, new signs behind the second cell.
    const size_t lastTopic = last(false), lastSign = last(true);
    size_t board = 0;
    for (size_t i = 0; i < _passages.size(); ++i) {
      const Passage& passage = _passages[i];
      if (passage.topic == "board") {
        if (board < _drawn.boards.size()) add(rewritten(passage, board));
        // Counts boards that are dropped too, so that the number stays the one that drawingOf gave
        // the board in _boards.
        ++board;
      } else {
        // A sign that no board uses any more loses its own row, while the rows below it in the
        // passage stay.
        const bool isGone = passage.topic == "cell" && !isUsed(passage);
        add({passage.rows.begin() + isGone, passage.rows.end()});
      }
      if (i == lastTopic) addAbove(rows, _further);
      if (i == lastSign) addAbove(rows, _drawn.signs);
    }
    // Boards that the old text didn't have come last, each under a bare heading.
    for (; board < _drawn.boards.size(); ++board) add(rewritten({"board", {"board"}}, board));
    return rows;
  }

 private:
  // Skips the heading and the rows that say nothing, so that row i here is also row i of what
  // rewritten() collects as drawn.
  static Drawing drawingOf(const Passage& passage) {
    Drawing drawing;
    for (size_t i = 1; i < passage.rows.size(); ++i) {
      workshop::Line line = lineOf(passage.rows[i]);
      if (line.done()) continue;
      drawing.emplace_back();
      while (!line.done()) drawing.back().push_back(line.word("a cell"));
    }
    return drawing;
  }

  // Of what stands above the board.
  size_t last(bool isSign) const {
    size_t last = 0;
    for (size_t i = 0; i < _passages.size() && _passages[i].topic != "board"; ++i) {
      if (isSign || _passages[i].topic != "cell") last = i;
    }
    return last;
  }

  // Above the blank rows at the end.
  static void addAbove(Rows& rows, const Rows& more) {
    auto end = rows.end();
    while (end != rows.begin() && end[-1].find_first_not_of(" \t") == std::string::npos) --end;
    rows.insert(end, more.begin(), more.end());
  }

  // A cell of a board can hold several signs at once, so it is taken apart before the sign is
  // looked for.
  bool isUsed(const Passage& cell) const {
    workshop::Line line = lineOf(cell.rows.front());
    line.word("a word");
    const std::string sign = line.word("a sign");
    for (const Drawing& board : _drawn.boards) {
      for (const auto& row : board) {
        for (const std::string& signs : row) {
          const Rows parts = partsOf(signs);
          if (std::find(parts.begin(), parts.end(), sign) != parts.end()) return true;
        }
      }
    }
    return false;
  }

  // A board with the same cells comes back row for row. Otherwise the heading stays, the new rows
  // follow, and rows that say nothing gather below them.
  Rows rewritten(const Passage& passage, size_t number) const {
    const Drawing& board = _drawn.boards[number];
    if (number < _boards.size() && _boards[number] == board) return passage.rows;
    Rows rows = {passage.rows.front()}, drawn, rest;
    for (size_t i = 1; i < passage.rows.size(); ++i)
      (lineOf(passage.rows[i]).done() ? rest : drawn).push_back(passage.rows[i]);
    const Rows fresh = rowsOf(board, drawn.empty() ? "" : drawn.front());
    for (size_t i = 0; i < fresh.size(); ++i) {
      const std::string old = i < drawn.size() ? drawn[i] : "", comment = lineOf(old).comment();
      // Equal cells are not enough: the old row must also begin with the fresh text, or its
      // spacing would no longer fit the columns of the others. A row that fails is written anew
      // and takes over the comment of the old row at the same height.
      const bool isSame = number < _boards.size() && i < _boards[number].size() &&
                          _boards[number][i] == board[i] && old.starts_with(fresh[i]);
      rows.push_back(isSame ? old : fresh[i] + (comment.empty() ? "" : "  " + comment));
    }
    rows.insert(rows.end(), rest.begin(), rest.end());
    return rows;
  }

  void rewriteTopics(const std::vector<Topic>& was, const std::vector<Topic>& now) {
    const auto linesOn = [](const std::vector<Topic>& topics, const std::string& name) {
      const auto topic =
          std::find_if(topics.begin(), topics.end(), [&](const Topic& each) { return each.name == name; });
      return topic == topics.end() ? Rows() : topic->lines;
    };
    // A set, because several passages can share a topic and rewriteTopic handles all of them in
    // one go.
    std::set<std::string> names;
    for (const Passage& passage : _passages) {
      if (passage.topic != "cell" && passage.topic != "board") names.insert(passage.topic);
    }
    for (const std::string& name : names) {
      const Rows before = linesOn(was, name), after = linesOn(now, name);
      if (before != after) rewriteTopic(name, before, after);
    }
    // Topics without a passage are added only if they changed. One that was the same before
    // without being written here stays unwritten.
    for (const Topic& topic : now) {
      if (!names.count(topic.name) && linesOn(was, topic.name) != topic.lines)
        _further.insert(_further.end(), topic.lines.begin(), topic.lines.end());
    }
  }

  // Goes through the passages and the new lines side by side. With a, b, c before and a, x, c
  // after, a stays, b goes and leaves its comment in the queue, and x is put in front of c with
  // that comment.
  void rewriteTopic(const std::string& name, const Rows& before, const Rows& after) {
    std::vector<Passage*> passages;
    for (Passage& passage : _passages) {
      if (passage.topic == name) passages.push_back(&passage);
    }
    std::deque<std::string> comments;
    auto next = after.begin();
    for (size_t i = 0; i < passages.size(); ++i) {
      Rows& rows = passages[i]->rows;
      // Passages and old lines can be paired only if there are equally many. If not, every old row
      // goes, and all new lines stand where the last one was. This also keeps before[i] in range.
      const bool isKnown = passages.size() == before.size();
      // The search starts behind the last match, so the new order holds: a line that moved up past
      // another is written anew.
      const auto same = isKnown ? std::find(next, after.end(), before[i]) : after.end();
      Rows fresh;
      if (same == after.end()) {
        comments.push_back(lineOf(rows.front()).comment());
        rows.erase(rows.begin());
      } else {
        while (next != same) fresh.push_back(withComment(*next++, comments));
        ++next;
      }
      if (i + 1 == passages.size()) {
        // Behind the row that stays, or in the place of the one that went.
        Rows last;
        while (next != after.end()) last.push_back(withComment(*next++, comments));
        rows.insert(same == after.end() ? rows.begin() : rows.begin() + 1, last.begin(), last.end());
      }
      // Comes after the insertion of last, which counts on the row that stays being the first one.
      rows.insert(rows.begin(), fresh.begin(), fresh.end());
    }
  }

  std::vector<Passage> _passages;
  Legend _legend;
  std::vector<Drawing> _boards;
  DrawnLevel _drawn;
  // On what the level didn't speak of before.
  Rows _further;
};

}  // namespace

std::vector<std::string> rewrite(const std::vector<std::string>& rows, const rt::Value& was,
                                 const rt::Value& now, const Legend& legend) {
  return Rewriter(rows, was, now, legend).write();
}

}  // namespace levels
