#pragma once

#include <string>
#include <string_view>

namespace rt {

// Text is kept as UTF-8; whoever looks at letters one by one takes them out of it. What is no UTF-8 reads as
// U+FFFD.
std::u32string fromUtf8(std::string_view text);
std::string toUtf8(std::u32string_view letters);

}  // namespace rt
