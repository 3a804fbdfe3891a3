#pragma once

#include "runtime/core/Value.h"

namespace gs::server {

// Two states "u" of one player, who plays on several devices: the further of both, with whatever else was
// won or bought on the other one. What is used up as it's played with, such as coins and boosters, is no part
// of them: it stays on its device. `now` is the server's, in milliseconds.
rt::Value joined(const rt::Value& here, const rt::Value& account, double now);

// Of two records that only grow: the higher counts, and whatever either has.
rt::Value more(const rt::Value& mine, const rt::Value& other);

}  // namespace gs::server
