#pragma once

#include <string>
#include <vector>

#include "gs/server/Services.h"

namespace gs::server {

// One turn of a competition, of the boss's group or of a board of scores: its rules, and its time in
// milliseconds since 1970. The rules are rows of "competitions.json"; what doesn't stand there is as in
// `BuiltInContests.cpp`.
struct Contest {
  // An identifier, since the games compile an expression with it: "race_365".
  std::string id;
  rt::Value rules;
  // Turns are counted as "$block" counts them in the game's configs.
  double turn = 0, start = 0, end = 0, expires = 0;

  bool isBoard() const { return rules["type"] == "board"; }
  bool isBoss() const { return rules["type"] == "grulok"; }
  // What a player must have to be ranked.
  double goal() const { return rules["game"]["intermediateRewards"][0]["score"].number(); }
  // As the games read it.
  rt::Value definition() const;
};

// Those that run, those that players may still come back to, and the next one of each.
std::vector<Contest> contestsFor(const Call& call);
// Their rules by name.
rt::Value builtInContests();

// What a place brings in a band from 1 to 10, and the chest that it's drawn with.
rt::Value prizesOf(const Contest& contest, int band);

}  // namespace gs::server
