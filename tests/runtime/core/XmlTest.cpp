/*
 * Feeds parseXml one well-formed document, whose attributes, children and text must come back in
 * their written order, and several broken ones, which must yield an error message and a line
 * number.
 */
#include <gtest/gtest.h>

#include "runtime/core/Xml.h"

using namespace rt;

namespace {

TEST(Xml, KeepsOrderAndReadsWhatEntitiesMean) {
  std::optional<XmlElement> root = parseXml(
      "\xEF\xBB\xBF<?xml version='1.0'?>\n<!-- dots --><top b='1' a='x &lt; y'>\n  <dot n='-2.5px'/> <!-- "
      "and -->\n"
      "  <Dot/><line> A &amp; <![CDATA[<B>]]> </line>\n  <dot n='3'/></top>");
  ASSERT_TRUE(root);
  std::string seen;
  for (const auto& [name, value] : root->attributes) seen += name + '=' + value + ' ';
  for (const XmlElement& child : root->children) seen += child.name + ' ';
  EXPECT_EQ(seen, "b=1 a=x < y dot Dot line dot ");
  // Each piece of text loses its outer blanks before the pieces are joined, so no space is left
  // before the CDATA part.
  EXPECT_EQ(root->child("line")->text, "A &<B>");
  ASSERT_EQ(root->all("dot").size(), 2u);
  EXPECT_EQ(root->child("dot")->number("n"), -2.5);
  EXPECT_EQ(root->child("dot")->number("m", 7), 7);
  EXPECT_EQ(root->child("dots"), nullptr);
}

TEST(Xml, ABrokenFileTellsWhere) {
  std::string deep;
  // Nesting this deep must end as an error, not use up the call stack.
  for (int i = 0; i < 100000; ++i) deep += "<a>";
  for (const std::string& text : {std::string(), std::string("no xml"), std::string("<a>\n<b></a>"), deep}) {
    ParseError error;
    EXPECT_FALSE(parseXml(text, &error));
    EXPECT_FALSE(error.message.empty());
    EXPECT_GE(error.line, 1);
  }
}

}  // namespace
