// Shops whose items wait behind a log-in, a check or scripts.
#include <gtest/gtest.h>

#include "shop/sample_shop.h"
#include "sites/sites.h"

namespace {

TEST(Gate, OpensTheBrowserOnlyWhereItHelps) {
  const struct {
    std::string link, gate, item;
  } cases[] = {
      {"https://www.amazon.com/dp/B01", "<form action='/errors/validateCaptcha'>",
       "<b id='productTitle'>"},
      {"https://www.alibaba.com/product-detail/a_1.html", "location='/_____tmd_____/punish'",
       "detailData"},
      {"https://mobile.yangkeduo.com/goods.html?goods_id=7", "login.html?from=", "{'goodsName':"},
      {"https://item.jd.com/7.html", "passport.jd.com/new/login", "pageConfig"},
      {"https://shop.mogujie.com/detail/1k7", "<script src='page.js'>", "topImages"},
  };
  for (const auto& [link, gate, item] : cases) {
    const auto open = FindSite(link)->open;
    SampleShop shop({});
    shop.browser_pages[link] = "from the browser";
    const std::vector<std::string> once = {link}, twice = {link, link};

    EXPECT_EQ(open(link, shop).text, "") << "a dead link";
    EXPECT_EQ(shop.asked, once);
    shop.asked.clear();
    shop.answers[link] = {.status = 200, .url = link, .body = item + gate};
    EXPECT_EQ(open(link, shop).text, item + gate);
    EXPECT_EQ(shop.asked, once);
    shop.asked.clear();
    shop.answers[link].body = gate;
    EXPECT_EQ(open(link, shop).text, "from the browser");
    EXPECT_EQ(shop.asked, twice);
    shop.answers[link] = {.status = 200, .url = "https://login.shop.com", .body = "<form>"};
    EXPECT_EQ(open(link, shop).text, "from the browser");
  }
}

TEST(Gate, GivesSlowPagesTimeFirst) {
  const std::string link = "https://item.yhd.com/7.html";
  SampleShop shop({});
  shop.answers[link] = {.status = 200, .url = link, .body = "half a page"};
  shop.browser_pages[link] = "hideBox";
  EXPECT_EQ(FindSite(link)->open(link, shop).text, "hideBox");
  EXPECT_EQ(shop.asked, std::vector<std::string>(11, link));
}

}  // namespace
