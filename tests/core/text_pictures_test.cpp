#include <gtest/gtest.h>

#include "core/text.h"

namespace {

TEST(Text, PicturesGetOtherAddressesByTheirPlace) {
  const std::string html =
      "<p>a.jpg</p><img alt='a > b' data-src=\"//h/a.jpg\" src=/blank.gif width=5>"
      "<img src='//h/a.jpg?x=1'/><i style=\"background:url('b.png')\">x</i><img alt=none>"
      "<IMG SRC=c.gif style='border:url(d.png)'>";
  EXPECT_EQ(PictureAddresses(html),
            (std::vector<std::string>{"//h/a.jpg", "//h/a.jpg?x=1", "b.png", "c.gif"}));
  EXPECT_EQ(WithPictures(html, {"1", "2", "3", "4"}),
            "<p>a.jpg</p><img src=\"1\" alt='a > b' width=5>"
            "<img src=\"2\"/><i style=\"background:url(3)\">x</i><img alt=none>"
            "<img src=\"4\" style='border:url(d.png)'>");
}

}  // namespace
