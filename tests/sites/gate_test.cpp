// Shops whose items wait behind a log-in, a check or scripts.
#include <gtest/gtest.h>

#include "core/text.h"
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
    const auto open = FindSite(link).open;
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

// Some pages come half finished at first.
TEST(Gate, GivesPagesTimeBeforeTheBrowser) {
  struct SlowShop : SampleShop {
    using SampleShop::SampleShop;
    void FetchAll(const std::vector<Request>& requests, const Taker& take) override {
      if (asked.size() == 2 && !whole.empty()) answers.begin()->second.body = whole;
      SampleShop::FetchAll(requests, take);
    }
    std::string whole;
  };
  for (const std::string link : {"https://item.jd.com/7.html", "https://item.yhd.com/7.html"}) {
    SlowShop shop(std::vector<SampleItem>{});
    shop.answers[link] = {.status = 200, .url = link, .body = "<title></title>"};
    shop.whole = "<title>衬衫</title><ul class='hideBox'>";
    EXPECT_EQ(FindSite(link).open(link, shop).text, shop.whole);
    EXPECT_EQ(shop.asked.size(), 3U);
    shop.whole.clear();
    shop.asked.clear();
    shop.answers[link].body = "<title></title>";
    shop.browser_pages[link] = "from the browser";
    const bool helps = Has(link, "yhd");
    EXPECT_EQ(FindSite(link).open(link, shop).text, helps ? "from the browser" : "<title></title>");
    EXPECT_EQ(shop.asked.size(), helps ? 11U : 3U);
  }
}

}  // namespace
